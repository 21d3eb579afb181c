/*
 * Gathers short members of several services that share no state; each goes straight to the timers,
 * the platform or the renderer it needs.
 */
#include "core/Service.h"
#include "core/TimeTracker.h"
#include "engine/device/Window.h"
#include "engine/render/Graphics.h"
#include "render/MainRender.h"
#include "services/AdsManager.h"
#include "services/AppRatingManager.h"
#include "services/PlatformServices.h"
#include "services/PushNotificationsManager.h"
#include "services/ScreenshotUtils.h"
#include <fmt/format.h>

int64_t AdsManager::GetAfterPurchaseNoAdsTimeLeft()
{
    const TimeTracker& timers = Service<TimeTracker>();
    // -1 means that there is no timer, 0 that one exists but has run out: a time left of -5
    // becomes 0.
    return timers.HasTimer(TimerNames::NO_ADS) ? std::max<int64_t>(timers.GetTimeLeft(TimerNames::NO_ADS), 0) : -1;
}

void AppRatingManager::ClearRating()
{
    // The stars are cleared first; the triggers are checked only from Send's callback.
    SetAppRating(0, {}, false);
    Send({}, [this] { CheckTriggerActivation(); });
}

void PushNotificationsManager::DismissNotification(int id)
{
    PlatformServices::Get().notifications->Cancel(id);
}

std::shared_ptr<RenderTexture> ScreenshotUtils::TakeRenderScreenshot(float scale)
{
    // Sizes are cut to whole pixels: a window 1365 wide at scale 0.5 gives 682.
    const auto copy = RenderTexture::Temporary(int(WindowSize().x * scale), int(WindowSize().y * scale), {}, 24);
    MainRender::RenderScreenshot(copy);
    return copy;
}

std::shared_ptr<RenderTexture> ScreenshotUtils::TakeTemporaryScreenshot(const Texture& source, int width, int height)
{
    const auto copy = RenderTexture::Temporary(width, height);
    CopyPicture(source, copy.get());
    return copy;
}

std::string AppRatingData::ToString() const
{
    return fmt::format("Version: {}, rating: {}, userResponse: {}", version, rating, userResponse);
}
