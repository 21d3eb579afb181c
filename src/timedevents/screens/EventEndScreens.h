#pragma once
// When an event is over and paid: what it has brought, and a last chance to buy its car. Both keep the event that they were given.
#include "economy/screens/items/DropRewardPanel.h"
#include "store/screens/ShopItemCard.h"
#include "timedevents/screens/UITimedEventInfoContext.h"

struct TimedEventConversion;

class UITimedEventEndedContext : public UITimedEventInfoContext
{
public:
    void Link(TimedEventPtr eventData, const DropReward& reward, const TimedEventConversion& money);

    bool IsBlockingGoingBack(bool) override { return true; }
    bool TryGoBack() override;

private:
    DESCRIBED;
    bool showTopPanel() const override { return false; }
    bool updateStateOnEventUpdated() const override { return false; }
    void OnOkButton();

    Ref<DropRewardPanel> m_dropReward{this, "dropReward"};
    Ref<Text> m_eventHardText{this, "eventHardText"}, m_eventSoftText{this, "eventSoftText"};
    Ref<Text> m_mainHardText{this, "mainHardText"}, m_mainSoftText{this, "mainSoftText"};
    Ref<Text> m_verdict{this, "verdict"}, m_story{this, "endStory"};
    Ref<SceneObject> m_confetti{this, "confetti"};
};

class UITimedEventEndedOfferContext : public UITimedEventInfoContext
{
public:
    void Link(TimedEventPtr timedEvent, std::shared_ptr<const StoreItemMetaVask> storeItem);

    bool IsBlockingGoingBack(bool) override { return true; }

private:
    DESCRIBED;
    bool showTopPanel() const override { return false; }
    bool updateStateOnEventUpdated() const override { return false; }
    Task ShowCloseButtonLater();
    void OnExitButton();

    Ref<ShopItemCard> m_offerCard{this, "offerCard"};
    Ref<SceneObject> m_closeButton{this, "closeButton"};
    std::shared_ptr<const StoreItemMetaVask> m_storeItem;              // the card only points to it
};
