#pragma once
// Pictures of the whole screen, or of the scene without the interface. Whoever asks owns what he gets.
#include "engine/render/Texture.h"
#include <functional>

struct ScreenshotUtils
{
    // When this frame is complete; no side is longer than `largestSide` pixels.
    static Task TakeScreenshot(TaskOwner& owner, int largestSide, std::function<void(Picture)> onTaken);

    // Spare: spare/Services.cpp
    static std::shared_ptr<RenderTexture> TakeRenderScreenshot(float scale);           // of the window's size
    static std::shared_ptr<RenderTexture> TakeTemporaryScreenshot(const Texture& source, int width, int height);
};

// For developers: K saves screenshot1.png in the data folder, or the next number that is free.
class TakeScreenshot : public Component
{
    void Update() override;

    int m_screenshotCount = 0;
};
