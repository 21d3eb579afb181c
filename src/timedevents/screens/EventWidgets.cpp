/*
 * Fills the small parts that the screens of a timed event share: prices, story lines, the balance
 * chips, the upgrade mark and the second race marks. The components subscribe in OnEnable and end
 * that in OnDisable, so they miss what changes while disabled. The balance panel and the upgrade
 * mark therefore read the current event again on enabling. Their common source is
 * TimedEventManager::currentEventData(), which may be null and is tested wherever it is used.
 */
#include "timedevents/screens/EventWidgets.h"
#include "core/Service.h"
#include "data/texts/LocDB.h"
#include "engine/Template.h"
#include "engine/ui/layout/LayoutFile.h"
#include "flow/UIUtils.h"
#include "foundation/Numbers.h"
#include "timedevents/TimedEventManager.h"

DESCRIBE(UITimedEventResourcesPanel, BASE(Component));
TEMPLATE_COMPONENT(UITimedEventResourcesPanel);
DESCRIBE(UITimedEventCarUpgradesNotifier, BASE(Component));
TEMPLATE_COMPONENT(UITimedEventCarUpgradesNotifier);
DESCRIBE(TimedEventSecondAttemptImage, FIELD(sprites));
TEMPLATE_COMPONENT(TimedEventSecondAttemptImage);
DESCRIBE(UITimedEventStageSecondRaces, BASE(Component));
TEMPLATE_COMPONENT(UITimedEventStageSecondRaces);

// The member pointer picks the balance to compare, so one function serves three currencies.
// Holding exactly the price is enough: 50 held pays 50, 49 does not. Without a current event the
// price counts as not payable.
static ShownPrice PriceInEvent(const char* icon, int amount, int TimedEventResources::*held, bool isMoney = true)
{
    const TimedEventPtr event = TimedEventManager::currentEventData();
    return {FindTextSprite(icon), FormatCash(amount), event && event->resources.*held >= amount, isMoney};
}

ShownPrice EventPrice::Coins(int amount) { return PriceInEvent("event_soft", amount, &TimedEventResources::soft); }
ShownPrice EventPrice::Gold(int amount) { return PriceInEvent("event_hard", amount, &TimedEventResources::hard); }
ShownPrice EventPrice::Tickets(int amount) { return PriceInEvent("event_ticket", amount, &TimedEventResources::tickets, false); }

void EventPrice::ShowSkip(PriceButton& button, int gold)
{
    button.object().SetActive(gold > 0);
    button.SetPrice(Gold(gold));
}

void ShowEventPicture(Image& image, SpriteRef picture)
{
    // Test before the move: afterwards picture may be empty, and the image would be hidden
    // although it has a sprite.
    image.SetEnabled(picture != nullptr);
    image.sprite = std::move(picture);
}

std::string EventStoryLine(const std::string& nameTag, std::string_view moment)
{
    const std::string key = fmt::format("{}_{}", nameTag, moment);
    const std::string line = LocDB::Get(key);
    // A lookup that gives back the key itself counts as no text, so the raw key is not shown to
    // the player.
    return line == key ? "" : line;
}

// The wallet

void UITimedEventResourcesPanel::OnEnable()
{
    m_subscriptions += GlobalEventSystem<TimedEventUpdatedEvent>::Subscribe([this](auto&) { UpdateState(); });
    m_subscriptions += GlobalEventSystem<TimedEventResourcesSoftChangedEvent>::Subscribe([this](auto& e) { m_softBadge->amount().Set(e.value); });
    m_subscriptions += GlobalEventSystem<TimedEventResourcesHardChangedEvent>::Subscribe([this](auto& e) { m_hardBadge->amount().Set(e.value); });
    m_subscriptions += GlobalEventSystem<TimedEventResourcesTicketsChangedEvent>::Subscribe([this](auto& e) { UpdateTickets(e.value, e.max); });
    if (const TimedEventPtr event = TimedEventManager::currentEventData())     // only a change is counted up to
    {
        m_softBadge->amount().SetAtOnce(event->resources.soft);
        m_hardBadge->amount().SetAtOnce(event->resources.hard);
    }
    // Comes after SetAtOnce, so coins and gold already stand at their values and do not count up
    // on opening. The tickets have no counter and get their text here.
    UpdateState();
}

void UITimedEventResourcesPanel::UpdateState()
{
    const TimedEventPtr event = TimedEventManager::currentEventData();
    // Without an event the chips keep their last values.
    if (!event)
        return;
    m_softBadge->amount().Set(event->resources.soft);
    m_hardBadge->amount().Set(event->resources.hard);
    UpdateTickets(event->resources.tickets, event->resources.ticketsMax);
}

void UITimedEventResourcesPanel::UpdateTickets(int value, int max)
{
    m_ticketsBadge->text().SetText(fmt::format("{}/{}", value, max));
}

void UITimedEventCarUpgradesNotifier::OnEnable()
{
    m_eventUpdated = GlobalEventSystem<TimedEventUpdatedEvent>::Subscribe([this](auto&) { UpdateState(); });
    UpdateState();
}

void UITimedEventCarUpgradesNotifier::UpdateState()
{
    const TimedEventPtr event = TimedEventManager::currentEventData();
    m_availableUpgradesBody->SetActive(event && event->HasAnyAvailableCarUpgrade());
}

// Second races

void TimedEventSecondAttemptImage::SetState(bool active)
{
    SetImageByIndex(active ? 1 : 0);
    image()->SetColor(StyleColor(active ? "gain" : "muted"));
}

void UITimedEventStageSecondRaces::OnEnable()
{
    m_clock = TimedEventTime::SecondRacesRecoveryTimeLeftEvent.Subscribe([this](int64_t seconds) { UpdateRecoveryTime(seconds); });
}

void UITimedEventStageSecondRaces::Set(int maxCount, int attemptsLeft)
{
    constexpr int mostMarks = 5;                       // that a card has room for
    SetActive(maxCount > 0);
    // A reference, not a copy: the loop below ends because each new mark under m_attempts shows up
    // in this list. The layout must supply at least one child to copy.
    const std::vector<SceneObject*>& marks = m_attempts->children();
    while (int(marks.size()) < std::min(maxCount, mostMarks))
        Instantiate(*marks.front(), m_attempts.get());
    // Marks are kept for later calls and merely hidden when surplus. With maxCount 3 and
    // attemptsLeft 1, marks 0 to 2 are visible and only mark 0 is drawn as available.
    for (int i = 0; i < int(marks.size()); ++i)
    {
        marks[size_t(i)]->SetActive(i < maxCount);
        marks[size_t(i)]->Get<TimedEventSecondAttemptImage>()->SetState(i < attemptsLeft);
    }
    m_recoveryTimerBadge->SetActive(attemptsLeft == 0);
    // Writes the time at once, since the clock subscription brings nothing until its next event.
    UpdateRecoveryTime(int64_t(Service<TimedEventManager>().timeManager.secondRacesRecoveryTimeLeft()));
}

void UITimedEventStageSecondRaces::UpdateRecoveryTime(int64_t seconds)
{
    m_recoveryTimerBadge->Set(seconds < 0 ? "" : UIUtils::FormatTimeWithLetters(seconds), false);
}
