#pragma once
#include "engine/Signal.h"
#include "engine/jobs/Jobs.h"
#include "engine/render/Texture.h"

// A picture of the interface that is decoded in the background. Only the first frame that shows it waits for what is left
// of that work, so a screen pays nothing for the pictures that it has and does not show. A scene that no longer shows it frees its
// pixels until somebody does: styles and templates hold the pictures of screens that are long closed.
class LateTexture : public Texture
{
public:
    LateTexture(int width, int height, const TextureOptions& options, std::function<Picture()> decode);

    // Before it is drawn: first Begin for all textures, then Finish. Those of other kinds are left alone.
    static void Begin(const Texture* texture);
    static void Finish(const Texture* texture);

private:
    void Show(const Picture& picture);
    void FreeUnlessShown();

    std::function<Picture()> m_decode;
    Job<Picture> m_decoding;
    bool m_isWhole = false;
    int m_shownAt = 0;                                 // frame
    Subscription m_forgetting;
};
