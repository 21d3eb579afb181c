#include "render/QualityManager.h"

int QualityManager::GetResolutionScale()
{
    QualitySettings now;
    const Subscription once = Subscribe([&now](const QualitySettings& settings) { now = settings; }, true);
    return now.mainRender.resolutionScale;
}
