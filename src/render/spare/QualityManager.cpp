/*
 * Answers two questions: the resolution scale now in force, and how the device performs for its
 * number of pixels.
 */
#include "render/QualityManager.h"
#include "engine/Resources.h"
#include "engine/device/Device.h"
#include "render/QualityDatabase.h"

int QualityManager::GetResolutionScale()
{
    QualitySettings now;
    // Relies on the handler being called during Subscribe; the subscription ends before the
    // variable it writes to.
    const Subscription once = Subscribe([&now](const QualitySettings& settings) { now = settings; }, true);
    return now.mainRender.resolutionScale;
}

float QualityManager::GetDevicePerformanceLevel()
{
    const std::shared_ptr<const QualityDatabase> database = LoadResource<QualityDatabase>("QualityDatabase");
    return database ? database->GetPerformanceFactorByPixels(int(ScreenSize().x) * int(ScreenSize().y)) : 0;
}
