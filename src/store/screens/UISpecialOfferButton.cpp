/*
 * Keeps a button to the special offers and, at intervals, fades a teaser picture beside it.
 * OnEnable starts an endless task that waits for a fitting moment and then counts down a pause
 * kept in SalesService, so the countdown outlives this button and is shared with others like it.
 * ShowTeaser picks the picture, refills the pause, announces its tag and starts Tease. A click or
 * a banner with another tag hides the teaser early.
 */
#include "store/screens/UISpecialOfferButton.h"
#include "campaign/screens/UICampaignMapContext.h"
#include "campaign/screens/UIMapContext.h"
#include "core/Service.h"
#include "data/records/EconomyRecords.h"
#include "data/tuning/GlobalParams.h"
#include "engine/Random.h"
#include "engine/Template.h"
#include "garage/screens/GaragePanels.h"
#include "guidance/GuidanceEvents.h"
#include "persistence/Career.h"
#include "store/Store.h"
#include "store/StoreEvents.h"

DESCRIBE(UISpecialOfferButton, STORED_AS("UISpecialOfferButton"));
TEMPLATE_COMPONENT(UISpecialOfferButton);
HANDLERS(UISpecialOfferButton, HANDLER(OnClick));

void UISpecialOfferButton::OnEnable()
{
    m_button->SetActive(UIShopContext::IsAvailable());
    m_subscriptions += GlobalEventSystem<TutorialFullyCompletedEvent>::Subscribe([this](auto&) { m_button->SetActive(true); });
    m_subscriptions += GlobalEventSystem<ShowingSellerBannerEvent>::Subscribe([this](const ShowingSellerBannerEvent& banner)
    {
        if (banner.tag != BANNER_SP)
            HideTeaser();
    });
    HideTeaser();
    // Without pictures no teasing starts. ShowTeaser relies on this, as it takes a remainder by
    // their number and would divide by zero.
    if (!m_bannerImages->children().empty())
        TeaseNowAndThen();
}

void UISpecialOfferButton::OnClick()
{
    HideTeaser();
    UIShopContext::Show(StoreItemType::Special, ShopEnteredReasonType::SPTimerBanner);
}

bool UISpecialOfferButton::IsValidState()
{
    if (!Service<SalesService>().interrupts || Career::IsAway() || !UIShopContext::IsAvailable() ||
        ShopManager::GetStoreItems(StoreItemType::Special).size() < 2)
        return false;
    // With no screen stack the top is null, all three casts give null, and the answer is false.
    const BaseContext* top = ContextOwner::ofState() ? ContextOwner::ofState()->GetTopContextItem(false) : nullptr;
    return dynamic_cast<const UIMapContext*>(top) || dynamic_cast<const UICampaignMapContext*>(top) || dynamic_cast<const UIGarageContext*>(top);
}

Task UISpecialOfferButton::TeaseNowAndThen()
{
    const auto& tuning = GlobalParams::instance().specOffers;
    // A reference, so that what is subtracted here and refilled in ShowTeaser is the same number.
    float& pause = Service<SalesService>().globalTimerBetweenBannerShows;
    co_await NextFrame();                              // its screen is on the stack by then
    while (!IsValidState())
        co_await RealSeconds(5);
    const float spread = tuning.buttonBannerPreShowDelayRandomRange;
    // A delay of 20 with a range of 5 gives 15 to 25 seconds; a result of 3 is raised to 5.
    const float firstWait = std::max(tuning.buttonBannerPreShowDelay + Random::RangeFloat(-spread, spread), 5.0f);
    co_await RealSeconds(firstWait);
    // The first wait counts towards the pause: with 30 left and 20 waited, 10 remain.
    pause -= firstWait;
    for (;;)
    {
        for (; pause > 0; --pause)
            co_await RealSeconds(1);
        // If the moment is wrong, the pause stays used up and the next try comes after one show
        // time. After a teaser the full pause follows that time.
        if (IsValidState())
            ShowTeaser();
        co_await RealSeconds(tuning.buttonBannerShowTime);
    }
}

void UISpecialOfferButton::ShowTeaser()
{
    const std::vector<SceneObject*>& pictures = m_bannerImages->children();
    const int count = int(pictures.size());
    // With 4 pictures, a step of 3 from picture 2 gives 5 % 4 = 1. The max keeps the range from
    // being empty when there is one picture, which is then shown each time.
    m_currentImageIndex = (m_currentImageIndex + Random::RangeInt(1, std::max(count, 2))) % count;      // never the same one twice
    for (int i = 0; i < count; ++i)
        pictures[size_t(i)]->SetActive(i == m_currentImageIndex);
    Service<SalesService>().globalTimerBetweenBannerShows = GlobalParams::instance().specOffers.buttonBannerShowWaitingTime;
    GlobalEventSystem<ShowingSellerBannerEvent>::Raise({BANNER_SP});
    // Ends a teaser still fading, whose old tween would otherwise pull down the alpha of the new
    // one.
    HideTeaser();
    m_showTask = Tease();
}

Task UISpecialOfferButton::Tease()
{
    m_banner->alpha = 1;
    m_banner->object().SetActive(true);
    co_await TweenAlpha(*m_banner, 0, 0.3f).Delay(GlobalParams::instance().specOffers.buttonBannerShowTime).Unscaled();
    m_banner->object().SetActive(false);
}

void UISpecialOfferButton::HideTeaser()
{
    m_showTask.Stop();
    KillTweens(*m_banner);
    m_banner->object().SetActive(false);
}
