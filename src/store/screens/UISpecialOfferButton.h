#pragma once
// Leads to the shop's offers, from the map and the garage. Now and then a teaser slides out beside it. Style "offersButton".
#include "flow/kit/Kit.h"

class UISpecialOfferButton : public Component
{
public:
    static constexpr const char* BANNER_SP = "BANNER_SP";              // its tag among the seller's banners

    void OnClick();
    void ShowTeaser();

    void OnEnable() override;
    void OnDisable() override { m_subscriptions.clear(); }

private:
    static bool IsValidState();
    Task TeaseNowAndThen();
    Task Tease();
    void HideTeaser();

    Ref<SceneObject> m_button{this, "toOffers"}, m_bannerImages{this, "teaserPictures"};
    Ref<CanvasGroup> m_banner{this, "teaser"};
    int m_currentImageIndex = -1;
    Task m_showTask;
    Subscriptions m_subscriptions;
};
