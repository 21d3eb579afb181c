#pragma once
// Small things that several screens of a timed event show. Their styles are in Layouts/timedevents/Styles.json.
#include "flow/kit/Kit.h"
#include "flow/widgets/Badges.h"
#include "garage/screens/UITopGarageRowContext.h"
#include "timedevents/TimedEvent.h"

struct EventPrice                                      // red when the current event cannot pay it
{
    static ShownPrice Coins(int amount);
    static ShownPrice Gold(int amount);
    static ShownPrice Tickets(int amount);

    static void ShowSkip(PriceButton& button, int gold);       // hidden for what cannot be skipped
};

void ShowEventPicture(Image& image, SpriteRef picture);        // null hides the image
std::string EventStoryLine(const std::string& nameTag, std::string_view moment);       // the text "<nameTag>_<moment>"; empty without one

// Tickets, coins and gold, in three chips of a top bar.
class UITimedEventResourcesPanel : public Component
{
public:
    void UpdateState();

private:
    void OnEnable() override;
    void OnDisable() override { m_subscriptions.clear(); }
    void UpdateTickets(int value, int max);

    Ref<BarChip> m_softBadge{this, "eventCoins"}, m_hardBadge{this, "eventGold"}, m_ticketsBadge{this, "tickets"};
    Subscriptions m_subscriptions;
};

// A mark for as long as the event's coins would pay for a part.
class UITimedEventCarUpgradesNotifier : public Component
{
public:
    void UpdateState();

private:
    void OnEnable() override;
    void OnDisable() override { m_eventUpdated.End(); }

    Ref<SceneObject> m_availableUpgradesBody{this, "availableUpgradesBody"};
    Subscription m_eventUpdated;
};

class TimedEventSecondAttemptImage : public SpriteArrayComponent
{
public:
    void SetState(bool active);                        // whether the attempt is still to be had
};

// A mark for each time that a won stage can be raced for money, and the wait once all are used.
class UITimedEventStageSecondRaces : public Component
{
public:
    void SetActive(bool value) { object().SetActive(value); }
    void Set(int maxCount, int attemptsLeft);

private:
    void OnEnable() override;
    void OnDisable() override { m_clock.End(); }
    void UpdateRecoveryTime(int64_t seconds);

    Ref<SceneObject> m_attempts{this, "attempts"};     // its first child is the pattern
    Ref<TextBadge> m_recoveryTimerBadge{this, "recoveryTimerBadge"};
    Subscription m_clock;
};
