/*
 * Changes the screen's resolution by a share of its native size, which it adds up from the steps
 * it is given.
 */
#include "settings/spare/ResolutionSlider.h"
#include "engine/Template.h"
#include "engine/device/Device.h"
#include "engine/device/Resolution.h"
#include "engine/ui/layout/Handlers.h"

DESCRIBE(ResolutionSlider, STORED_AS("ResolutionSlider"));
TEMPLATE_COMPONENT(ResolutionSlider);
HANDLERS(ResolutionSlider, HANDLER(SliderValueChanged));

void ResolutionSlider::SliderValueChanged(float relativeValue)
{
    constexpr float smallestRatio = 0.05f;
    constexpr int refreshRate = 60;                    // Hz
    // The value is a step, not a position: from 1, a step of -0.25 gives 0.75, and 1920 x 1080
    // becomes 1440 x 810.
    m_currentRatio = std::clamp(m_currentRatio + relativeValue, smallestRatio, 1.0f);
    // Read once; measured again after a change, the steps could multiply.
    if (!m_nativeResolution)
        m_nativeResolution = ScreenSize();
    m_factorValue->SetText(fmt::format("{:.2f}", m_currentRatio));
    const Vector2 pixels = *m_nativeResolution * m_currentRatio;
    SetScreenResolution(int(std::lrint(pixels.x)), int(std::lrint(pixels.y)), refreshRate);
}
