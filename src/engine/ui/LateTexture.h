#pragma once
#include "engine/jobs/Jobs.h"
#include "engine/render/Texture.h"

// A picture of the interface that is decoded in the background. Only the first frame that shows it waits for what is left
// of that work, so a screen pays nothing for the pictures that it has and does not show.
class LateTexture : public Texture
{
public:
    LateTexture(int width, int height, const TextureOptions& options, Job<Picture> decoding);

    static void Finish(const Texture* texture);        // before it is drawn; any other texture is left alone

private:
    LateTexture(const Picture& picture, const TextureOptions& options);

    Job<Picture> m_decoding;
};
