#pragma once
// The graphics card gets meshes, textures and shaders when they are first drawn, which can cost a frame. So what is made
// behind a loading picture is drawn once right then: onto the screen, since a shader is compiled for where it draws, but out of
// sight.
#include "engine/Object.h"

class TexturePreloader : public Component
{
public:
    // Also what is hidden in it; nothing of it is woken. Does nothing in a game without a preloader.
    static void PreloadObject(const SceneObject& root);

    // What needs no object: a shape of the interface that stands alone, the background of a mirror, and the scene of a pause.
    static void PreloadScreen();

    void Awake() override;

private:
    static inline Ref<TexturePreloader> s_instance;
};
