// What passes between the server's event and the player's profile. Each thing is noted in the profile before the server hears of
// it, and struck out in the same frame in which it is granted. So a lost answer or a kill neither loses nor doubles it.
#include "account/Account.h"
#include "core/Service.h"
#include "data/tuning/GlobalParams.h"
#include "economy/Economy.h"
#include "economy/RewardManager.h"
#include "economy/cars/CarDrawingsAndPartsUtils.h"
#include "economy/cars/CarServiceManager.h"
#include "economy/items/InventoryUtils.h"
#include "economy/upgrades/UpgradeService.h"
#include "engine/Random.h"
#include "flow/UIModalWindowContext.h"
#include "garage/Garage.h"
#include "persistence/Persistence.h"
#include "store/PurchaseMetaInfo.h"
#include "store/Store.h"
#include "timedevents/TimedEventManager.h"
#include "timedevents/TimedEventPlace.h"
#include "timedevents/TimedEventSaveData.h"
#include "timedevents/TimedEventView.h"

// Days

static bool IsRewardOfDay(const RestTeRewardDescribed& reward)
{
    return reward.reason == ToString(RestTeRewardReason::DAY);
}

// Works in two passes: the first notes new day rewards in the profile, the second asks the server
// to confirm whatever stands there. The second pass runs without an event too, so rewards left
// over from an earlier run are taken up again.
void TimedEventManager::ConfirmDayRewards()
{
    std::vector<RestTeRewardDescribed>& unconfirmed = Saved().unconfirmedRewards;
    if (const TimedEventPtr event = m_eventData)
        for (const RestTeRewardDescribed& reward : event->lastObtainedRewards)
        {
            const DropReward drop = AsDropReward(reward.reward);
            // The insert stands last, so only a day reward with something in it is marked as seen.
            // If reward 7 comes in two answers, the first insert succeeds and the second fails,
            // which skips it.
            if (!IsRewardOfDay(reward) || drop.IsEmpty() || !m_rewardsSeen.insert(reward.rewardId).second)
                continue;
            // If the answer lists several day rewards, only the one that FindReward picks gets a
            // notice; the others are still noted and granted. Days count from 0 here, so dayId 2
            // is announced as day 3.
            if (&reward == event->FindReward(RestTeRewardReason::DAY))
                TimedEventView::QueueDayComplete(event, reward.dayId + 1, drop);
            // m_rewardsSeen lives only in memory, so after a restart the server may name a reward
            // that the profile already holds. A second entry with its id must not arise.
            if (std::ranges::count(unconfirmed, reward.rewardId, &RestTeRewardDescribed::rewardId) == 0)
                unconfirmed.push_back(reward);
            Saved().Save();
        }
    // An id stays in m_rewardsBeingConfirmed until its answer is settled, so repeated calls send
    // one request for it at a time. The reward is captured by value because the list may change
    // before the profile is written.
    for (const RestTeRewardDescribed& reward : unconfirmed)
        if (m_rewardsBeingConfirmed.insert(reward.rewardId).second)
            Service<SaveDataProxy>().AfterWriting([this, reward](bool) { ConfirmRewardClaimed(reward); });
}

// Its money comes with the answer; only its items are the game's to grant.
void TimedEventManager::ConfirmRewardClaimed(const RestTeRewardDescribed& reward)
{
    const auto settle = [this, reward](bool isConfirmed)
    {
        // Released on failure as well, so that the next ConfirmDayRewards can ask again.
        m_rewardsBeingConfirmed.erase(reward.rewardId);
        const auto isIt = [&reward](const RestTeRewardDescribed& owed) { return owed.rewardId == reward.rewardId; };
        // The erased entry is the right to the grant: when none is found, the items have been
        // given already and nothing more happens.
        if (!isConfirmed || std::erase_if(Saved().unconfirmedRewards, isIt) == 0)
            return;
        // A reward read from the profile after a restart may not be in this set yet. Without this,
        // an event that still lists it would be noted and granted a second time.
        m_rewardsSeen.insert(reward.rewardId);
        RewardManager::AddInventoryItems(AsDropReward(reward.reward));
        Saved().Save();
    };
    const auto onConfirmed = [=, this](const TimedEvent& event)
    {
        // Settled before the new state is taken over, so the reward is already marked as seen when
        // that event's rewards are looked at.
        settle(true);
        UpdateStateFromRequest(std::make_shared<TimedEvent>(event), {}, {});
    };
    const auto onFailed = [=, this](const ServerError& error)
    {
        const bool isEventClosed = error.Is(GameErrors::TE_NO_ACTIVE_EVENT);           // which has confirmed all that it had
        // A closed event counts as a confirmation and grants the items. After another error the
        // entry stays in the profile for a later attempt.
        settle(isEventClosed);
        if (!isEventClosed)
            OnRequestFailed(error);
    };
    Protocol::GetProtocol().Ask<TimedEvent>(Requests::TE_CONFIRM_REWARD_CLAIMED, {FormField("rewardId", reward.rewardId)}, onConfirmed,
                                            onFailed);
}

// Gold for money

void TimedEventManager::AddHardReward(int value, const std::string& transaction)
{
    // The request id is drawn here and saved with the purchase, so a repeat after a lost answer or
    // a restart carries the same id.
    Saved().boughtGold.push_back({value, RandomId(), transaction});
    Saved().Save();
    SendBoughtGold();
}

// One loop at most is running. It reads the list anew each round, so it also finds gold that is
// added while it waits.
void TimedEventManager::SendBoughtGold()
{
    if (!m_sendingGold.IsRunning())
        m_sendingGold = HardAdd();
}

// Sends the oldest purchase first and waits for its answer before the next. It ends when the list
// is empty or no started event is there; what remains stays in the profile until SendBoughtGold is
// called again.
Task TimedEventManager::HardAdd()
{
    constexpr double retrySeconds = 10;
    std::vector<TimedEventSaveData::BoughtGold>& bought = Saved().boughtGold;
    while (!bought.empty() && m_eventData && m_eventData->IsState(TimedEvent::State::STARTED))
    {
        // A copy, because AddHardReward may lengthen the list during the wait and move its
        // entries. For the same reason the entry is looked up by its id afterwards.
        const TimedEventSaveData::BoughtGold gold = bought.front();
        const AwaitedAnswer answer;
        const WebForm form = {FormField(Requests::FIELD_REQUEST_ID, gold.requestId), FormField("value", gold.value),
                              FormField("transactionId", gold.transaction)};
        // Both outcomes go to the same receiver; whether the gold was added is then read from the
        // body, which must hold an event.
        Protocol::GetProtocol().Send(Requests::TE_HARD_ADD, form, answer.Receiver(), answer.Receiver());
        co_await answer.Arrival();

        const bool isAdded = GameErrors::ReadResult<TimedEvent>(answer->body).has_value();
        const ServerError error = isAdded ? ServerError() : GameErrors::HandleSystemError(*answer);
        const bool isSettled = isAdded || error.Is(GameErrors::TE_HARD_NOT_ENOUGH);    // its purchase was used before
        const bool cameTooLate = error.Is(GameErrors::TE_STAGE_WRONG) || error.Is(GameErrors::TE_NO_ACTIVE_EVENT);
        if (const auto sent = std::ranges::find(bought, gold.requestId, &TimedEventSaveData::BoughtGold::requestId); sent != bought.end())
        {
            if (isSettled)
                bought.erase(sent);
            else if (cameTooLate)
                sent->requestId = RandomId();          // for the next event: the old id would get this refusal again
            Saved().Save();
        }
        if (isSettled || cameTooLate)
            EventState({}, {});                        // the answer to a repeated id is the old one, and its event out of date
        // A settled purchase leads straight to the next one. A refused or unanswered one waits ten
        // seconds, and then the loop's condition looks at the event again.
        if (!isSettled)
            co_await RealSeconds(retrySeconds);
    }
}

// The end

static DropReward RewardOfEvent(const TimedEvent& event)
{
    const RestTeRewardDescribed* reward = event.FindReward(RestTeRewardReason::EVENT);
    return reward ? AsDropReward(reward->reward) : DropReward();
}

// Asks for the fresh state, writes the ended event to the profile, and only then tells the server
// to close it. If the fresh event is missing or has not ended, onSuccess gets null and an empty
// reward, and nothing is closed.
void TimedEventManager::EventEnded(std::function<void(const TimedEventPtr&, const DropReward&)> onSuccess, OnServerError onFailed)
{
    // Cleared first, so that after a failure no earlier event lends its car to an offer.
    m_eventDataEnded = nullptr;
    EventState([=, this](const TimedEventWrapper& state)
    {
        const TimedEventPtr event = state.eventData;
        if (!event || !event->IsState(TimedEvent::State::ENDED))
            return onSuccess(nullptr, {});
        m_eventDataEnded = event;
        // The day rewards are taken out of a copy, so the event that the caller receives keeps its
        // full list.
        const auto closing = std::make_shared<TimedEvent>(*event);
        std::erase_if(closing->lastObtainedRewards, IsRewardOfDay);    // they are noted already
        Saved().SetClosingEvent(closing);

        const auto onAnswer = [=](const ServerPostResponse& answer)
        {
            if (answer.IsConfirm())
                onSuccess(event, RewardOfEvent(*event));
            else if (onFailed)
                onFailed({"unknown_error"});
        };
        Service<SaveDataProxy>().AfterWriting([=, this](bool)
        {
            Protocol::GetProtocol().Ask<ServerPostResponse>(Requests::TE_ENDED, {}, onAnswer, Failing(Requests::TE_ENDED, onFailed));
        });
    }, onFailed);
}

std::optional<TimedEventConversion> TimedEventManager::EndEventAndConvertMoney(const TimedEventPtr& event, const DropReward& reward)
{
    if (!event)
        return {};
    const TimedEventMoneyMeta rates = event->meta ? event->meta->money : TimedEventMoneyMeta();
    // Fractions are cut off: 25 at a rate of 0.5 gives 12. The cap of 2,000,000,000 keeps the
    // product within an int, and a rate of 0 or less gives nothing.
    const auto convert = [](float rate, int amount) { return rate > 0 ? int(std::min(rate * float(amount), 2e9f)) : 0; };
    const int hard = event->resources.hard, soft = event->resources.soft;
    const TimedEventConversion money{hard, soft, convert(rates.exchangeRateEventHardToMainHard, hard),
                                     convert(rates.exchangeRateEventSoftToMainSoft, soft)};
    AddEventEndedReward(reward, &event->carProfile);
    MoneyManager::main().AddHard(money.mainHard);
    MoneyManager::main().AddSoft(money.mainSoft);
    // No wait lies between the grants and this line. Once it is cleared, PayForgottenEvent has
    // nothing left to pay a second time.
    Saved().SetClosingEvent(nullptr);
    Service<SaveDataProxy>().WriteSoon();
    TimedEventView::RemoveDayNotices();
    if (GlobalParams::instance().general.timedEventSyncOnEventEnded)
        ProfileSync::Request();
    return money;
}

// Nobody can say any more how it was set up, so it gets no screen of its own. What it owes stands in the profile.
void TimedEventManager::PayForgottenEvent()
{
    // Needs a closing event, since it is dereferenced unchecked. The local pointer keeps it alive
    // while EndEventAndConvertMoney clears the one in the profile.
    const TimedEventPtr event = Saved().closingEvent;
    EndEventAndConvertMoney(event, RewardOfEvent(*event));
    if (ContextOwner::current())
        UIModalWindowContext::Show("#te_over", "#te_over_paid", "#ui_ok");
}

// The car keeps the parts that it has got in the event, and comes with the best of the kinds that the event did not offer. Steps
// that a server calls locked, or on their way, would stay so for ever.
static void CarryPartsOver(const TimedEventEventCarProfile& car)
{
    UpgradeService& upgrades = Service<UpgradeService>();
    CarUpgrades& table = upgrades.main.GetCarPrefs(car.carId).upgrades;
    const CarUpgrades driven = car.AsCarUpgrades();
    for (const UpgradeName kind : availableUpgradeNames)
        table.SetInstalledUpgradeLevel(kind, driven.GetInstalledUpgradeLevel(kind), true);
    // Runs after the copying, so it overrides those levels. If the main game offers kinds A, B and
    // C and the event only A and B, then C is raised to the maximum while A and B stay as driven.
    for (const UpgradeName kind : upgrades.main.currentlyAvailableUpgrades())
        if (std::ranges::count(upgrades.Get(GameSpaceType::TimedEvent).currentlyAvailableUpgrades(), kind) == 0)
            table.SetInstalledUpgradeLevel(kind, CarServiceUpgradeInfo::LEVEL_MAX);
    upgrades.main.SaveCarPrefs(car.carId);
}

void TimedEventManager::AddEventEndedReward(const DropReward& reward, const TimedEventEventCarProfile* carProfile)
{
    // This and the ownership below must be read before AddReward, which can change both.
    const int drivenCar = Economy::lastSelectedCarId();
    const bool mayWinCar = carProfile && !CarServiceManager::IsCarOwned(carProfile->carId);
    const GameSpaceType space = std::exchange(GameSpace::current, GameSpaceType::Main);    // for all who hear of the new car
    RewardManager::AddReward(reward);
    if (carProfile && reward.dropItems.FindFirstCarDrawings() &&
        CarDrawingsAndPartsUtils::GetCarForDrawings(carProfile->carId) == CarForDrawingsRefusal::None)
        CarryPartsOver(*carProfile);
    // The new car stays selected only if it was not owned before, is owned now and is the best.
    // Without a profile mayWinCar is false, so the pointer is not touched.
    const bool hasWonBestCar = mayWinCar && CarServiceManager::IsCarOwned(carProfile->carId) && CarServiceManager::IsBestCar(carProfile->carId);
    if (!hasWonBestCar && CarServiceManager::IsCarOwned(drivenCar))
        CarSelection::SetRaceSelectedCarId(drivenCar); // a slower one waits in the garage
    GameSpace::SetSpace(space);
}

// Returns false, with nothing granted, when the offer has no store item or its car is unknown.
bool TimedEventManager::AddEventEndedReward(const PurchaseableStoreItem& carOffer)
{
    PurchaseMetaInfo bought = PurchaseMetaInfo::Parse(carOffer.metaInfo).value_or(PurchaseMetaInfo{.carId = -1});
    // The purchase's own data comes first and the ended event only fills gaps, so an offer that
    // names its car works even when no ended event is remembered.
    if (m_eventDataEnded && !bought.timedEventCarProfile)
        bought.timedEventCarProfile = m_eventDataEnded->carProfile;
    if (m_eventDataEnded && bought.carId < 0)
        bought.carId = m_eventDataEnded->carId();
    const PlayerCarMetaVask* car = BaseModel::GetById<PlayerCarMetaVask>(bought.carId);
    if (!carOffer.storeItem || !car)
        return false;

    const DropReward drawings = DropReward::Create(0, 0, 0, {{InventoryIDs::GetCarDrawingStringId(car->id()), car->drawingsCount}});
    AddEventEndedReward(drawings, bought.timedEventCarProfile ? &*bought.timedEventCarProfile : nullptr);
    // Without a profile the call above adds the drawings but does not turn them into a car, so the
    // purchase is marked here in either case.
    CarServiceManager::TrySetCarPurchased(car->id(), true);
    TimedEventPlace::LeaveEndedEvent();
    return true;
}
