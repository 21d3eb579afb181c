/*
 * Closes an event in up to two steps. The result screen shows verdict, reward and converted money;
 * its OK button then pushes the offer if the event has one, or leaves at once. Refusing the offer
 * asks for confirmation first. Both ways end in LeaveEndedEvent, which clears the screens, returns
 * to the world map and asks the manager for a new state.
 */
#include "timedevents/screens/EventEndScreens.h"
#include "campaign/screens/WorldMapRootState.h"
#include "core/Service.h"
#include "data/texts/LocDB.h"
#include "economy/items/InventoryUtils.h"
#include "flow/UIModalWindowContext.h"
#include "foundation/Numbers.h"
#include "store/PurchaseMetaInfo.h"
#include "timedevents/TimedEventManager.h"
#include "timedevents/screens/UITimedEventContext.h"

HANDLERS(UITimedEventEndedContext, HANDLER(OnOkButton));
HANDLERS(UITimedEventEndedOfferContext, HANDLER(OnExitButton));

static void LeaveEndedEvent()
{
    // The offer lies above the result screen and goes first. This also runs when no offer was ever
    // pushed. The new state is requested last, once the screens of the old event are gone.
    ContextOwner::current()->UnsafeRemove<UITimedEventEndedOfferContext>();
    ContextOwner::current()->UnsafeRemove<UITimedEventEndedContext>();
    WorldMapRootState::OpenWorldMap();
    Service<TimedEventManager>().RequestState();
}

void UITimedEventEndedContext::Link(TimedEventPtr eventData, const DropReward& reward, const TimedEventConversion& money)
{
    // The base takes over eventData, which is empty after the move. From here on only m_timedEvent
    // may be read.
    UITimedEventInfoContext::Link(std::move(eventData));
    const bool isWon = m_timedEvent->currentProgress >= 100;
    const std::string drawing = InventoryIDs::GetCarDrawingStringId(m_timedEvent->carId());
    // A win whose reward holds no drawing of the event's car is told as a repeated one. With
    // progress 100 and the drawing among the items the story is "won", without it "won_again", and
    // with progress 99 "over" in either case.
    const bool isWonAgain = isWon && std::ranges::count(reward.dropItems.items, drawing, &DropItem::stringId) == 0;
    m_verdict->SetText(LocDB::Get(isWon ? "#te_won" : "#te_over"));
    m_story->SetText(EventStoryLine(m_timedEvent->meta->nameTag, isWonAgain ? "won_again" : isWon ? "won" : "over"));
    m_confetti->SetActive(isWon);

    m_dropReward->object().SetActive(!reward.IsEmpty());
    m_dropReward->Link(reward);
    m_eventHardText->SetText(FormatCash(money.eventHard));
    m_eventSoftText->SetText(FormatCash(money.eventSoft));
    m_mainHardText->SetText(FormatCash(money.mainHard));
    m_mainSoftText->SetText(FormatCash(money.mainSoft));
}

bool UITimedEventEndedContext::TryGoBack()
{
    return TryLeaveEventMap();
}

void UITimedEventEndedContext::OnOkButton()
{
    if (auto offer = m_timedEvent->GetEndedOffer())
        owner->Push<UITimedEventEndedOfferContext>().Link(m_timedEvent, std::move(offer));
    else
        LeaveEndedEvent();
}

// The offer

void UITimedEventEndedOfferContext::Link(TimedEventPtr timedEvent, std::shared_ptr<const StoreItemMetaVask> storeItem)
{
    UITimedEventInfoContext::Link(std::move(timedEvent));
    SetTitle(FormatText(LocDB::Get("#te_offer_title"), m_timedEvent->GetCarName()));
    // The item is stored before the card gets its raw pointer, so that it lives as long as this
    // screen does.
    m_storeItem = std::move(storeItem);
    // The purchase is tied to the event's car, id and parts, so the car can be sold as the player
    // has built it up. A card that refuses the item is not linked.
    if (m_offerCard->Init(m_storeItem.get()))
        m_offerCard->Link(PurchaseMetaInfo::Create(m_timedEvent->carId(), m_timedEvent->id, m_timedEvent->carProfile));
    ShowCloseButtonLater();
}

// The press that has closed the screen before must not refuse an offer that never comes back.
Task UITimedEventEndedOfferContext::ShowCloseButtonLater()
{
    m_closeButton->SetActive(false);
    co_await RealSeconds(2);
    m_closeButton->SetActive(true);
}

void UITimedEventEndedOfferContext::OnExitButton()
{
    // LeaveEndedEvent is handed over as the action for OK, so a cancelled question leaves the
    // offer standing.
    UIModalWindowContext::Show("#te_ended_offer_rejection_title", "#te_ended_offer_rejection_message", "#ui_ok", "#ui_cancel",
                               LeaveEndedEvent)->SuggestOk(false);
}
