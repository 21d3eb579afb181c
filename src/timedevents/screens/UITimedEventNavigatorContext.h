#pragma once
// For a player who is stuck: the stages behind him that pay again, and the garage or the exchange.
#include "economy/screens/items/DropRewardPanel.h"
#include "timedevents/screens/EventWidgets.h"

class TimedEventNavigationSourceCardTemplate : public Component
{
public:
    void Link(const TimedEvent& timedEvent, const TimedEventStage& stage);
    void OnClick();                                    // to that stage's day, from wherever the player is

private:
    Ref<Image> m_iconImage{this, "iconImage"};
    Ref<Text> m_nameText{this, "nameText"};
    Ref<TextBadge> m_dayBadge{this, "dayBadge?"}, m_stageBadge{this, "stageBadge?"};
    Ref<DropRewardPanel> m_dropRewardPanel{this, "dropRewardPanel"};
    int m_dayNumber = -1, m_stageNumber = -1;
};

class UITimedEventNavigatorContext : public BaseContext
{
public:
    void Link(TimedEventPtr timedEvent, bool showGarageButton, bool showExchangeButton, std::string_view caption);

    ContextPreferredOrder preferredDisplayOrder() const override { return ContextPreferredOrder::ModalWindow; }
    BackButtonDisplayMode backButtonDisplayMode() const override { return BackButtonDisplayMode::Show; }
    bool shouldPauseMainRender() const override { return true; }

private:
    DESCRIBED;
    void OnClose() { Back(); }
    void OnGarageButton();
    void OnExchangeButton();

    Ref<WindowFrame> m_window{this, "window"};
    Ref<ItemList> m_sources{this, "sources"};
    Ref<SceneObject> m_garageButton{this, "garageButton"}, m_exchangeButton{this, "exchangeButton"};
    TimedEventPtr m_timedEvent;
};
