#pragma once
// More small components for whoever writes a scene or the template of a thing.
#include "engine/Object.h"

class Mesh;

// Stays upright and looks north, however its parent turns.
class SkyDome : public Component
{
public:
    void LateUpdate() override { transform().SetRotation({}); }
};

// Beside a MeshRenderer: a cheaper mesh and shader far from the main camera. For many equal things take a LodGroup,
// which leaves their material shared.
class LODSwitcher : public Component
{
public:
    std::shared_ptr<const Mesh> lodMesh;
    std::string lodShader;                     // empty: the same
    float distance = 0;                        // metres

    void LateUpdate() override;

private:
    bool m_usingLOD = false;
};

// On what only helps to write a template and must not be in the game.
class ttDestroyOnStart : public Component
{
public:
    void Awake() override { Destroy(object()); }
};

// Beside a trigger: a cabin that sets off when a racer comes by, and turns back at its target.
class FunicularCabinMover : public Component
{
public:
    float movementSpeed = 5;                   // m/s
    Ref<SceneObject> cabin, startingPoint, targetPoint;

    void OnEnable() override;
    void OnTriggerEnter(Collider& collider) override;
    void Update() override;

private:
    bool m_isMoving = false, m_isReturning = false;
};

// Beside a ClipPlayer, so that equal things do not move in step.
class AnimationOffsetRandomizer : public Component
{
public:
    void OnEnable() override;
};
