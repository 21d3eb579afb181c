/*
 * Starts as a single clear pixel while a job decodes the picture, and takes on the real pixels
 * when Finish first meets it. After the pixels are freed, Begin starts the decoding again. Finish
 * also notes the frame, from which FreeUnlessShown later tells whether the picture is still in
 * use.
 */
#include "engine/ui/LateTexture.h"
#include "engine/Log.h"
#include "engine/Resources.h"
#include "engine/Time.h"

static const Picture clear{1, 1, {{0, 0, 0, 0}}};

static LateTexture* AsLate(const Texture* texture)
{
    auto* late = const_cast<LateTexture*>(dynamic_cast<const LateTexture*>(texture));
    return late && late->handle() ? late : nullptr;
}

LateTexture::LateTexture(int width, int height, const TextureOptions& options, std::function<Picture()> decode)
    : Texture(1, 1, options, std::as_bytes(std::span(clear.pixels))), m_decode(std::move(decode)), m_decoding(RunJob(m_decode)),
      m_forgetting(ForgettingResources().Subscribe([this] { FreeUnlessShown(); }))
{
    m_width = width;
    m_height = height;
}

void LateTexture::Show(const Picture& picture)
{
    Texture pixels(picture.width, picture.height, options(), std::as_bytes(std::span(picture.pixels)));
    SwapPixels(pixels);
}

void LateTexture::Begin(const Texture* texture)
{
    if (LateTexture* late = AsLate(texture); late && !late->m_isWhole && !late->m_decoding)
        late->m_decoding = RunJob(late->m_decode);
}

void LateTexture::Finish(const Texture* texture)
{
    LateTexture* late = AsLate(texture);
    if (!late)
        return;
    late->m_shownAt = Time::FrameCount();
    // Marked before the result is known, so a picture that fails to decode is logged once and not
    // tried again in the next frame.
    if (std::exchange(late->m_isWhole, true))
        return;
    try
    {
        late->Show(std::exchange(late->m_decoding, {}).Result());
    }
    catch (const std::runtime_error& error)            // it stays clear
    {
        LogError(error.what());
    }
}

void LateTexture::FreeUnlessShown()
{
    // In frame 10, a picture shown in frame 9 stays and one last shown in frame 8 is freed.
    if (m_isWhole && handle() && m_shownAt < Time::FrameCount() - 1)
    {
        m_isWhole = false;
        Show(clear);
    }
}
