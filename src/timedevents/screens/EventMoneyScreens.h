#pragma once
// Where the event's tickets, coins and gold come from when they run out. The three chips of its top bar open them.
#include "persistence/server/GameErrors.h"
#include "store/screens/ShopCardRows.h"
#include "timedevents/screens/UITimedEventInfoContext.h"

class UITimedEventTicketsContext : public UITimedEventInfoContext
{
public:
    void UpdateState() override;

private:
    DESCRIBED;
    void OnActivate() override;
    void UpdateTickets(int current, int max);
    void SetTicketsTimeLeft(int64_t seconds);
    void UpdateSubscriptionButtonState();

    void OnRepairToFullButton();
    void OnReduceTimeLeftButton();
    void ReduceTimeLeft();
    void OnSubscriptionButton();

    Ref<TextBadge> m_currentTicketsBadge{this, "currentTicketsBadge"}, m_ticketsTimeLeftBadge{this, "ticketsTimeLeftBadge"};
    Ref<PriceButton> m_repairToFullCostBadge{this, "repairToFull"};
    Ref<TextBadge> m_reduceTimeLeftValueBadge{this, "reduceTimeLeftValueBadge"};
    Ref<TextBadge> m_reduceTimeLeftAttemptsBadge{this, "reduceTimeLeftAttemptsBadge"};
    Ref<SceneObject> m_reduceTimeLeftButton{this, "reduceTimeLeftButton"}, m_subscriptionButton{this, "subscriptionButton"};
    Ref<Text> m_subscriptionDescription{this, "subscriptionDescription"};
};

class UITimedEventExchangeContext : public UITimedEventInfoContext     // gold into coins
{
public:
    static UITimedEventExchangeContext* Open(const TimedEventPtr& timedEvent, int hard);       // null without an event

    void Link(TimedEventPtr timedEvent, int hard, int exchangeRate, std::function<void()> exchangeAction);
    void UpdateState() override;

private:
    DESCRIBED;
    bool showTopPanel() const override { return false; }
    void ChangeHard(int amount);

    void OnPlusButton(int value) { ChangeHard(m_hard + value); }
    void OnMinusButton(int value) { ChangeHard(std::max(1, m_hard - value)); }
    void OnExchangeButton();
    void OnCancelButton() { owner->Hide(*this); }

    Ref<Text> m_softCountText{this, "softCountText"}, m_hardCountText{this, "hardCountText"};
    int m_hard = 0;                                    // never more than the player has
    int m_exchangeRate = 0;                            // coins for one gold
    std::function<void()> m_exchangeAction;
};

class UITimedEventShopContext : public UITimedEventInfoContext         // gold for real money
{
public:
    static void ExplainRefusal(const ServerError& refusal);            // opens only where gold is short

    void UpdateState() override;

private:
    void OnActivate() override;

    Ref<TextBadge> m_currentHardBadge{this, "currentHardBadge"};
    Ref<ShopContent> m_shopContent{this, "shopContent"};
};
