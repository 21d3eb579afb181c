/*
 * Measures the frame rate for a debug display and sets how far a finger must move before a drag
 * begins. Update gathers frames and unscaled time until a measurement is long enough, then
 * CloseMeasurement turns them into a rate and refreshes the texts. All the sums sit in one struct,
 * so a reset simply replaces it, and the loading of a scene triggers one.
 */
#include "flow/widgets/DeviceAids.h"
#include "engine/Scene.h"
#include "engine/Template.h"
#include "engine/Time.h"
#include "engine/device/Device.h"
#include "engine/ui/controls/Touches.h"
#include "engine/ui/layout/LayoutFile.h"
#include "flow/ScreenSample.h"
#include "flow/States.h"
#include "persistence/UserSettings.h"

DESCRIBE(FPSCounter, FIELD(updateRate), FIELD(rateCountStartingTime), FIELD(currentFps), FIELD(averageFps), FIELD(minFps),
         FIELD(maxFps), FIELD(commonParent));
TEMPLATE_COMPONENT(FPSCounter);
DESCRIBE(DPIDragThresholdFixer, FIELD(fixerValueMultiplier), FIELD(defaultDeviceDPI));
TEMPLATE_COMPONENT(DPIDragThresholdFixer);

void FPSCounter::Create()
{
    if (const auto layout = FindLayout("FPSCounter"))
        KeepAcrossLoads(Instantiate(*layout));
}

void FPSCounter::OnAwake()
{
    m_sceneLoading = States::SceneLoadingEvent.Subscribe([this] { ResetAllToDefault(); });
}

void FPSCounter::Update()
{
    const bool isOn = UserSettings::showDebugFPS;
    if (commonParent)
        commonParent->SetActive(isOn);
    if (!isOn)
        return;
    m_count.sinceReset += Time::UnscaledDelta();
    if (m_count.sinceReset < rateCountStartingTime)
        return;
    ++m_count.frames;
    m_count.time += Time::UnscaledDelta();
    if (m_count.time > updateRate)
        CloseMeasurement();
}

void FPSCounter::CloseMeasurement()
{
    const int rate = int(float(m_count.frames) / m_count.time);
    m_count.frames = 0;
    m_count.time = 0;
    // A running mean that needs no list of rates: after 60 and then 30 it goes from 60 to 60 + (30
    // - 60) / 2 = 45. Rates of 3 or less count here, but not in the minimum and maximum.
    m_count.average += (float(rate) - m_count.average) / float(++m_count.measurements);
    if (rate > 3)                                      // below that the game was not running at all
    {
        m_count.min = std::min(m_count.min, rate);
        m_count.max = std::max(m_count.max, rate);
    }
    const auto show = [](const Ref<Text>& text, int value)
    {
        // Two digits at most: a rate of 144 reads 99, and so does the minimum while it still has
        // its starting value.
        if (text)
            text->SetText(fmt::format("{:02}", std::clamp(value, 0, 99)));
    };
    show(currentFps, rate);
    show(averageFps, int(m_count.average));
    show(minFps, m_count.min);
    show(maxFps, m_count.max);
}

float DPIDragThresholdFixer::GetOptimalPixelDragThreshold() const
{
    const float density = ScreenDensity();
    // A density of 180 gives 180 / 90 * 5 = 10 pixels; a screen that reports none gets 130 / 90 *
    // 5, about 7.2, which Start rounds up to 8.
    return (density > 0 ? density : defaultDeviceDPI) / DEFAULT_DPI * DEFAULT_PIXEL_DRAG_THRESOLD;
}

void DPIDragThresholdFixer::Start()
{
    SetDragThreshold(std::ceil(std::max(MIN_PIXEL_DRAG_THRESOLD, fixerValueMultiplier * GetOptimalPixelDragThreshold())));
}

SCREEN_SAMPLE(FPSCounter, Counting)
{
    const bool wasDevBuild = std::exchange(OnlyDevBuildBase::isDevBuild, true);
    FPSCounter::Create();
    OnlyDevBuildBase::isDevBuild = wasDevBuild;
    UserSettings::showDebugFPS = true;
    // Longer than the default 2 seconds of waiting plus one measurement of 0.5, so there are
    // numbers to see.
    sample.settleSeconds = 3;
    sample.hasWayBack = false;
}
