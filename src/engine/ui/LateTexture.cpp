#include "engine/ui/LateTexture.h"
#include "engine/Log.h"

LateTexture::LateTexture(const Picture& picture, const TextureOptions& options)
    : Texture(picture.width, picture.height, options, std::as_bytes(std::span(picture.pixels)))
{
}

LateTexture::LateTexture(int width, int height, const TextureOptions& options, Job<Picture> decoding)
    : LateTexture(Picture{1, 1, {{0, 0, 0, 0}}}, options)
{
    m_width = width;
    m_height = height;
    m_decoding = std::move(decoding);
}

void LateTexture::Finish(const Texture* texture)
{
    auto* late = const_cast<LateTexture*>(dynamic_cast<const LateTexture*>(texture));
    if (!late || !late->m_decoding || !late->handle())
        return;
    try
    {
        LateTexture whole(std::exchange(late->m_decoding, {}).Result(), late->options());
        late->SwapPixels(whole);
    }
    catch (const std::runtime_error& error)            // it stays clear
    {
        LogError(error.what());
    }
}
