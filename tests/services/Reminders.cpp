/*
 * Checks which reminders the platform holds when the player leaves, comes back or has not finished
 * the lessons. SetGameFocus passes the change to the manager, and PendingReminders then reads the
 * platform's own list, so a case changes the focus first and reads afterwards. The last case swaps
 * the global content folders for a while and has to put them back.
 */
#include "app/PushNotes.h"
#include "campaign/screens/WorldMapRootState.h"
#include "economy/fuel/FuelService.h"
#include "economy/screens/upgrades/UpgradeSamples.h"
#include "guidance/Guidance.h"
#include "persistence/PersistenceEvents.h"
#include "services/DeviceHelpers.h"
#include "services/Observed.h"
#include "store/StoreEvents.h"

namespace
{
void SetGameFocus(bool focus)
{
    Service<PushNotificationsManager>().SetFocus(focus);
}

// Times are in ticks of 100 ns, so a note 200'000'000 ticks ahead comes out as 20; the division
// drops fractions.
std::map<int, int64_t> PendingReminders()              // seconds, by id
{
    std::map<int, int64_t> pending;
    for (const Notification& note : PlatformServices::Get().notifications->Scheduled())
        pending[note.id] = (note.time - Time::UtcTicks()) / 10'000'000;
    return pending;
}
}

TEST_CASE_FIXTURE(Observed, "reminders are scheduled while the player is away, shown when due, and gone when he is back")
{
    Run(1);
    Lines shown;
    PlatformServices::answers().showNotification = [&](const Notification& due) { shown.push_back(due.title); };
    const int carId = UpgradeSamples::TuneStarter(), partId = 100'000 + carId * 1000 + 3;
    UpgradeSamples::StartFitting(carId, UpgradeName::Turbo, 20);
    Service<FuelService>().ChangeFuel(-2);
    GlobalEventSystem<PurchasesNowAvailable>::Raise({});
    CHECK(PendingReminders().empty());

    SetGameFocus(false);
    // Not const, because operator[] inserts 0 for an id that is missing, and such a reminder then
    // fails its comparison.
    std::map<int, int64_t> pending = PendingReminders();
    // Two units of fuel were spent, and each takes one period to come back.
    CHECK(pending[PushNotificationIds::REFUEL] == 2 * Service<FuelService>().GetFuelAddPeriodInSeconds());
    CHECK(pending[partId] == 20);
    CHECK(pending[1001] == 3 * 24 * 3600);
    CHECK_FALSE(pending.contains(PushNotificationIds::CASH_FOR_FREE));
    // Takes what was told so far out of the way, so that the next check hears only the second
    // update.
    Told();
    Service<PushNotificationsManager>().UpdateSheduledNotes();         // a quit in the same frame
    CHECK(Told("notifications").empty());

    Run(23);
    REQUIRE(shown.size() == 1);
    CHECK(Has(shown[0], "level 3, is ready"));
    SetGameFocus(true);
    CHECK(PendingReminders().empty());
    // Far beyond the three days of reminder 1001, which would show here if the return had not
    // cancelled it.
    Later(8 * 24 * 3600);
    Run(2);
    CHECK(shown.size() == 1);
}

TEST_CASE("nothing is scheduled or subscribed to before the lessons are over")
{
    Observed game({.autopilot = true, .guided = true});
    SetGameFocus(false);
    CHECK(PendingReminders().empty());
    CHECK(game.Told("topics").empty());
    SetGameFocus(true);
    game.PlayTutorials();
    const Observed::Lines topics = game.Told("topics");
    // Counted rather than searched for, so that subscribing twice to the same topic fails too.
    CHECK(std::ranges::count(topics, "+ general") == 1);
    CHECK(std::ranges::count(topics, "+ EN_general") == 1);
}

TEST_CASE("a profile from the server that is past the lessons brings reminders")
{
    Observed game({.autopilot = true, .interruptions = true, .guided = true});
    REQUIRE(game.RunUntil([&] { return game.Shown("steerByKeys") || (game.FollowGuide() && game.Shown("steerByKeys")); }, 60));
    TutorialHelper::GetSaveData().SetAllTutorialsShown();
    GlobalEventSystem<PlayerDataHasAppliedFromServerEvent>::Raise({});
    REQUIRE(game.RunUntil<WorldMapState>(20));
    SetGameFocus(false);
    CHECK_FALSE(PendingReminders().empty());
}

TEST_CASE_FIXTURE(Observed, "a timer without end reminds some day, not at once")
{
    // A delay this large overflows when it is added to the present time, and a wrapped time would
    // lie in the past.
    PushNotificationsManager::SendNotification(1, "a", "b", INT64_MAX);
    CHECK(PendingReminders().contains(1));
}

TEST_CASE_FIXTURE(Observed, "the game notices that its pictures are missing")
{
    CHECK(ContentCheck::IsContentAvailable());
    const Folders whole = GetFolders();
    SetFolders({whole.content, whole.data / "nothing", whole.data});
    CHECK_FALSE(ContentCheck::IsContentAvailable());
    SetFolders(whole);
}
