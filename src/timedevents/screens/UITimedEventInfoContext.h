#pragma once
// What most screens of a timed event are made from: it follows the event, shows its name, pictures and car in whichever of
// these widgets the layout has, and carries the event's top bar.
#include "flow/ContextOwner.h"
#include "garage/screens/CarWidgets.h"
#include "timedevents/screens/EventWidgets.h"

class UITimedEventTopPanelContext;

class UITimedEventInfoContext : public BaseContext
{
public:
    void Link(TimedEventPtr timedEvent);               // may be null
    void UpdateLink();                                 // with the current event
    virtual void UpdateState();

    ContextPreferredOrder preferredDisplayOrder() const override { return ContextPreferredOrder::AlwaysOnTop; }

protected:
    virtual bool showTopPanel() const { return true; }
    virtual bool updateStateOnEventUpdated() const { return true; }
    virtual void OnOpenGarage();
    virtual void OnOpenReward();

    void OnActivate() override;
    void OnDeactivate() override { m_subscriptions.clear(); }
    void FollowEvent();
    void Keep(Subscription subscription) { m_subscriptions.push_back(std::move(subscription)); }   // while it is shown
    void SetTitle(std::string_view title);             // under the event's name

    TimedEventPtr m_timedEvent;

private:
    DESCRIBED;
    void OnGarageButton() { OnOpenGarage(); }
    void OnRewardButton() { OnOpenReward(); }
    void OnBackButton() { Back(); }

    Ref<TextBadge> m_nameBadge{this, "eventName?"}, m_progressBadge{this, "progressBadge?"};
    Ref<TextBadge> m_carRoleBadge{this, "eventCarRole?"}, m_carNameBadge{this, "eventCarName?"}, m_storyBadge{this, "storyBadge?"};
    Ref<SceneObject> m_heading{this, "heading?"}, m_progressBar{this, "progressBar?"};
    Ref<Image> m_coverImage{this, "eventCover?"}, m_coverSmallImage{this, "eventCoverSmall?"};
    Ref<Image> m_backgroundImage{this, "backgroundImage?"};
    Ref<CarHardcodedImage> m_car{this, "eventCar?"};
    Ref<UITimedEventTopPanelContext> m_topPanel;
    Subscriptions m_subscriptions;
};

// The way back, the time that is left, and the event's wallet. It is a child of its screen, and never on the stack.
class UITimedEventTopPanelContext : public UITimedEventInfoContext
{
public:
    void UpdateState() override;

private:
    DESCRIBED;
    bool showTopPanel() const override { return false; }
    void OnEnable() override;
    void OnDisable() override { OnDeactivate(); }
    void OnSeasonTimeLeft(int64_t seconds);

    void OnTicketsButton();
    void OnHardButton();
    void OnSoftButton();

    Ref<TextBadge> m_timeLeftBadge{this, "timeLeftBadge"};
};
