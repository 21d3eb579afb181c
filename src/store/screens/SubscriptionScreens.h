/*
 * Puts the subscription on screen in three ways: a shop card that sells the plans, a component
 * that can sit on other screens and sort their objects by the subscription, and a modal window for
 * the reward. On the card each plan's button fetches its store item from SubscriptionManager and
 * hands it to BuyPlan, so the three purchases take one path. The card and the component keep their
 * event subscriptions in members and end them in OnDisable.
 */
#pragma once
// The subscription as the player sees it: the card that sells it, and the window of its daily reward.
#include "flow/BaseContext.h"
#include "flow/widgets/Badges.h"
#include "store/screens/ShopItemCard.h"

// The three plans and all that they bring. Style "subscriptionCard".
class ShopItemSubscriptionCard : public ShopItemCard
{
public:
    void OnBuyWeekly() { BuyPlan(SubscriptionManager::GetWeeklyStoreItem()); }
    void OnBuyMonthly() { BuyPlan(SubscriptionManager::GetMonthlyStoreItem()); }
    void OnBuyAnnual() { BuyPlan(SubscriptionManager::GetAnnualStoreItem()); }
    void OnClose() { SetActive(false); }
    void OnPrivacyPolicyButton();
    void OnTermsOfUseButton();

    // Until the player is subscribed, this answers that going back is blocked. OnClose does not
    // ask it and simply deactivates the card, so that remains a way out.
    bool IsBlockingGoingBack() const override { return !SubscriptionManager::IsSubscribed(); }
    void OnBuy() override;

    void OnEnable() override;
    void OnDisable() override { m_subscriptions.clear(); }

protected:
    void FillInfo() override;
    std::string Description() const override;
    void OnBuySuccess() override;

private:
    void BuyPlan(const StoreItemMetaVask* plan);
    Task ShowCloseButton();
    void ShowRemainingTime();

    Ref<SceneObject> m_closeButton{this, "closeOffer"}, m_advantages{this, "advantages"};
    Ref<SceneObject> m_privacyPolicy{this, "privacyPolicy"}, m_termsOfUse{this, "termsOfUse"};
    Ref<Text> m_featuresText{this, "features"}, m_storeText{this, "storeNote"}, m_remainingTimeText{this, "remainingTime"};
    Ref<PriceButton> m_weekly{this, "weekly"}, m_monthly{this, "monthly"}, m_annual{this, "annual"};
    Subscriptions m_subscriptions;
};

// Numbered from 0, so Any is 0 and FreePartsDelivery is 4. A value put in the middle would shift
// the numbers of those after it.
enum class SubscribeAdvantageType : int { Any, NoAds, FreeFuel, FreeBoosters, FreePartsDelivery };

// Shows and hides parts of any screen by the subscription.
class SubscriptionStatesCustomizer : public Component
{
public:
    std::vector<Ref<SceneObject>> subscribedObjects, notSubscribedObjects;
    std::vector<Ref<SceneObject>> hideObjects;         // of no use to who has this advantage:
    SubscribeAdvantageType advantageType = SubscribeAdvantageType::Any;

    void OnEnable() override;
    void OnDisable() override { m_changed.End(); }

private:
    void Apply();

    Subscription m_changed;
};

class UISubscriptionRewardContext : public BaseContext
{
public:
    // The two texts are views, so they hold only as long as the caller's strings do; what must
    // outlast the call has to be copied.
    void Link(int soft, int hard, std::string_view windowTitle, std::string_view windowMessage, std::function<void()> onOk = {});

    ContextPreferredOrder preferredDisplayOrder() const override { return ContextPreferredOrder::ModalWindow; }

    // Spare: store/screens/spare/SubscriptionReward.cpp
    static UISubscriptionRewardContext* Show(int soft, int hard, std::string_view titleTag, std::string_view messageTag,
                                             std::function<void()> onOk);
    static void Hide();

private:
    DESCRIBED;
    void OnOkButton();

    Ref<TextBadge> m_titleText{this, "title"}, m_messageText{this, "message"}, m_softBadge{this, "soft"}, m_hardBadge{this, "hard"};
    Ref<SceneObject> m_advantages{this, "advantages"};
    // May be empty, since Link lets its callback be left out. Calling an empty std::function
    // throws, so it needs a test first.
    std::function<void()> m_okCallback;
};
