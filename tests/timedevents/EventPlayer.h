#pragma once
// A player to whom events are open. He goes through the real states and the real server, and wins without driving.
#include "campaign/screens/WorldMapRootState.h"
#include "data/tuning/GlobalParams.h"
#include "economy/Customer.h"
#include "economy/upgrades/UpgradePurchase.h"
#include "economy/upgrades/UpgradeService.h"
#include "race/RaceSummary.h"
#include "server/events/EventCalendar.h"
#include "services/Statistics.h"
#include "timedevents/TimedEventManager.h"
#include "timedevents/screens/TimedEventStates.h"

struct EventPlayer : Customer
{
    static constexpr int hour = 3600, day = 24 * hour;
    static constexpr int sidewinder = 6, aurora = 7;

    // A minute after that event has opened. There are two, whatever the table has by now.
    explicit EventPlayer(int eventId = 1, DriverOptions options = {.autopilot = true, .editTables = ForgetRowsAfter<TimedEventMetaVask, 2>})
        : Customer(std::move(options))
    {
        const int64_t now = clocks.utcTicks / DateTime::TicksPerSecond;
        EventTurn turn = EventTurn::At(now)->Next();
        while (turn.meta->id != eventId)
            turn = turn.Next();
        Statistics::CommitRaceResult(GlobalParams::instance().general.timedEventUnlockStageId, StageResultType::Win);
        Wait(double(turn.opensAt - now + 60));
    }

    static TimedEventManager& manager() { return Service<TimedEventManager>(); }
    static TimedEventPtr event() { return TimedEventManager::currentEventData(); }
    static const TimedEventResources& resources() { return event()->resources; }
    static TimedEventStageMeta StageOf(int id) { return *event()->GetStage(id)->meta; }

    // Hands two callbacks to an action, and waits for one. Empty for a success, else the error's code or "lost".
    template<class Action>
    std::string Do(Action action)
    {
        std::optional<std::string> outcome;
        action([&outcome](const auto&...) { outcome = ""; },
               [&outcome](const ServerError& error) { outcome = error.restError ? error.restError->code : "lost"; });
        REQUIRE(!outcome);
        REQUIRE(RunUntil([&outcome] { return outcome.has_value(); }, 60));
        Run(0.2f);                                     // what the manager sends by itself is answered too
        return *outcome;
    }

    void Wait(double seconds)                          // away from the window
    {
        Later(seconds);
        Do([](auto done, auto failed) { manager().EventState(done, failed); });
    }

    // To the event's map, through its first entry if that is due. Elsewhere if it has ended, or the server fails.
    void Enter()
    {
        for (int i = 0; i == 0 || (i < 2 && States::IsCurrent<TimedEventEntryState>()); ++i)
        {
            WorldMapRootState::OpenWorldMap([] { WorldMapRootState::OpenTimedEvent(); });
            Run(0.1f);
            REQUIRE(RunUntil([] { return !GameUI::IsLocked(); }, 60));
            Run(0.5f);
            REQUIRE(RunUntil([] { return !GameUI::IsLocked(); }, 60));
        }
    }

    std::string StartRace(int stageId)
    {
        return Do([stageId](auto done, auto failed) { manager().RaceStart(StageOf(stageId), done, failed); });
    }

    std::string FinishRace(RaceSummary summary = {.isCompletionSuccessful = true})
    {
        manager().RaceFinishAndSaveResult(summary);
        return Do([](auto done, auto failed) { manager().GetRaceFinishResults(done, failed); });
    }

    std::string BuyPart(UpgradeName kind)
    {
        const int car = event()->carId(), level = Service<UpgradeService>().GetInstalledUpgradeLevel(car, kind) + 1;
        const int price = Service<UpgradeService>().GetUpgradeCost(kind, level, car);
        return Do([=](auto done, auto failed) { manager().RequestCarUpgrade(price, [=] { BuyUpgrade(car, kind); }, done, failed); });
    }

    static UpgradeName WeakestPart()
    {
        const auto levelOf = [](UpgradeName kind) { return Service<UpgradeService>().GetInstalledUpgradeLevel(event()->carId(), kind); };
        return std::ranges::min(TimedEventManager::GetCurrentlyAvailableUpgrades(), {}, levelOf);
    }

    // Waits for the current stage's day and a ticket, and buys the parts that it asks for.
    void PrepareStage()
    {
        if (const int64_t lock = event()->FindDay(event()->currentDay)->lockedTimeLeft; lock > 0)
            Wait(double(lock + 1));
        if (resources().tickets == 0)
            Wait(double(resources().ticketsTimeLeftSeconds + 1));
        while (event()->GetCarRating() < StageOf(event()->GetCurrentStageId()).carRatingMin)
        {
            const int before = event()->GetCarRating();
            REQUIRE(BuyPart(WeakestPart()) == "");
            REQUIRE(event()->GetCarRating() > before);
        }
    }

    void WinStages(int count)
    {
        for (int i = 0; i < count; ++i)
        {
            PrepareStage();
            REQUIRE(StartRace(event()->GetCurrentStageId()) == "");
            REQUIRE(FinishRace() == "");
        }
    }
};
