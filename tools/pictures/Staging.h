/*
 * Moves a scene forward by fixed steps of an artificial clock and fills it with plain coloured
 * shapes.
 */
#pragma once
// What the programs of this folder share.
#include "engine/Loop.h"
#include "engine/Time.h"
#include "engine/render/MeshRenderer.h"

inline FakeClocks clocks;                              // for Time::UseClocks

inline void Run(float seconds)
{
    // Rounds to the nearest whole number of steps.
    for (int i = 0; i < int(seconds / Time::FixedStep + 0.5f); ++i)
    {
        clocks.Advance(Time::FixedStep);
        RunFrame();
    }
}

// A plain shape in one colour.
inline SceneObject& Show(SceneObject& parent, const std::shared_ptr<Mesh>& mesh, Color32 color, Vector3 position = {},
                         Quaternion rotation = {})
{
    static const auto paint = std::make_shared<Material>("Lit");
    // Colours the mesh itself, so shapes that share one all take the last colour.
    mesh->colors.assign(mesh->positions.size(), color);
    mesh->Changed();
    SceneObject& object = NewObject("part", &parent);
    object.transform().SetLocalPose(position, rotation);
    MeshRenderer& renderer = object.Add<MeshRenderer>();
    renderer.mesh = mesh;
    renderer.materials = {paint};
    return object;
}
