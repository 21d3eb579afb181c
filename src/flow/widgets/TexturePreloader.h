#pragma once
// The graphics card gets meshes, textures and shaders when they are first drawn, which can cost a frame. So what is made
// behind a loading picture is drawn once right then, into four by four pixels that nobody sees.
#include "engine/Object.h"

class RenderTexture;

class TexturePreloader : public Component
{
public:
    // Also what is hidden in it; nothing of it is woken. Does nothing in a game without a preloader.
    static void PreloadObject(const SceneObject& root);

    void Awake() override;

private:
    static inline Ref<TexturePreloader> s_instance;
    std::shared_ptr<RenderTexture> m_target;
};
