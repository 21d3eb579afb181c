/*
 * Gives tests a scene whose pixels they can compare. The constructor clears the loaded scenes and
 * sets the global light, Add places boxes that share one mesh and one material, and At renders and
 * reads a pixel back. Scenes and light are global, so two of these alive at once would disturb
 * each other.
 */
#pragma once
#include "engine/render/Screen.h"
#include "engine/Scene.h"
#include "engine/render/MeshRenderer.h"

constexpr Color32 black{0, 0, 0}, red{255, 0, 0}, green{0, 255, 0}, blue{0, 0, 255};

// A camera at the origin that looks along z, light that shows plain colours, and a picture of 32 x 32.
struct Stage
{
    std::shared_ptr<RenderTexture> picture;
    Camera* camera;
    std::shared_ptr<Material> paint = std::make_shared<Material>("Lit");
    std::shared_ptr<Mesh> box = Shapes::Box();

    Stage()
    {
        OpenTestScreen();
        UnloadAllScenes();
        Light() = {.sun = {0, 0, 0}, .sky = {1, 1, 1}, .ground = {1, 1, 1}, .fogMode = FogMode::None};
        picture = std::make_shared<RenderTexture>(32, 32);
        camera = &NewObject("camera").Add<Camera>();
        camera->clearMode = ClearMode::Color;
        camera->target = picture;
    }

    ~Stage()
    {
        UnloadAllScenes();
        Light() = {};
    }

    MeshRenderer& Add(Vector3 position, const Color& color, Vector3 size = {1, 1, 1})
    {
        SceneObject& object = NewObject("box");
        object.transform().SetLocalPosition(position);
        object.transform().SetLocalScale(size);
        MeshRenderer& renderer = object.Add<MeshRenderer>();
        renderer.mesh = box;
        renderer.materials = {paint};
        // The colour belongs to the renderer, since the boxes share one paint.
        renderer.Properties().SetColor("_Color", color);
        return renderer;
    }

    Color32 At(int x, int y)
    {
        // Renders on each call, so changes since the last one show; At(3, 2) reads element 2 * 32
        // + 3 = 67.
        RenderCameras();
        return picture->Read()[size_t(y * 32 + x)];
    }
};
