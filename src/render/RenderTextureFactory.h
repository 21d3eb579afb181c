#pragma once
// Borrows textures from the engine's pool for an effect that keeps them over many frames, and gives all back when it ends.
#include "engine/render/Texture.h"

class RenderTextureFactory
{
public:
    std::shared_ptr<RenderTexture> Get(int width, int height, int depth, TextureFormat format, TextureFilter filter,
                                       TextureWrap wrap)
    {
        const TextureOptions options{format, filter, wrap, filter == TextureFilter::Trilinear};
        return m_renderTextures.emplace_back(RenderTexture::Temporary(width, height, options, depth));
    }

    // It is back in the pool once no material holds it either. One from elsewhere is left alone.
    void Release(const RenderTexture* texture)
    {
        std::erase_if(m_renderTextures, [texture](const auto& mine) { return mine.get() == texture; });
    }
    void ReleaseAll() { m_renderTextures.clear(); }

private:
    std::vector<std::shared_ptr<RenderTexture>> m_renderTextures;
};
