/*
 * Puts notifications into the game's queue, lets time pass and looks at what came, in which order,
 * and what it paid. Simple notes that write letters into one string show the order of the queue
 * itself, while the game's own events are recognised by the screens that they open. Nothing starts
 * until the game runs, so a test has to let time pass between queueing and checking. Many tests
 * restart the game in the middle, because a saved event must survive that and still pay no more
 * than once. The fixture is a customer with a wallet, an inventory and a fresh string for each
 * test.
 */
#include "campaign/screens/WorldMapRootState.h"
#include "data/tuning/GlobalParams.h"
#include "economy/Customer.h"
#include "economy/cars/CarServiceManager.h"
#include "economy/fuel/FuelService.h"
#include "economy/player/ExperienceSaveData.h"
#include "economy/player/PlayerManager.h"
#include "economy/upgrades/UpgradeService.h"
#include "engine/Resources.h"
#include "engine/ui/text/Text.h"
#include "flow/GameUI.h"
#include "garage/Garage.h"
#include "guidance/Guidance.h"
#include "persistence/PersistenceEvents.h"
#include "raceui/RaceStates.h"
#include "services/UserProfileSaveData.h"
#include "store/Store.h"
#include "store/StoreEvents.h"
#include "store/StoreNotifications.h"
#include <regex>

namespace
{
// The tests keep a pointer to the note and turn its flags while the manager holds it: canShow
// makes it wait in the queue, starts makes it refuse when its turn has come, and isDone keeps it
// open.
struct Note : GameNotifyEvent                          // writes its letter when it starts
{
    Note(std::string* shown, char letter, int priority) : shown(shown), letter(letter), priority(priority) {}

    int GetPriority() const override { return priority; }
    bool IsCanShowNow(const Place&) override { return canShow; }
    bool IsShowDone() const override { return isDone; }
    void Release() override { ++releases; }

    // The letter is written and the follower queued even when the note then refuses, so a refusal
    // leaves a trace. The follower enters the queue while the manager is busy starting this note,
    // which is a case of its own.
    bool StartShow(ContextOwner&) override
    {
        *shown += letter;
        if (follower)
            GameNotifyManager::AddGameEvent(follower);
        return starts;
    }

    // Belongs to the fixture, so that several notes write into one string and their letters give
    // the order of starting.
    std::string* shown;
    char letter;
    int priority, releases = 0;
    bool canShow = true, starts = true, isDone = true;
    std::shared_ptr<Note> follower;
};

struct Notified : Customer
{
    std::string shown;

    // The caller shares the note with the manager and can still read its count of releases when
    // the queue has dropped it.
    std::shared_ptr<Note> Queue(char letter, int priority)
    {
        const auto note = std::make_shared<Note>(&shown, letter, priority);
        GameNotifyManager::AddGameEvent(note);
        return note;
    }

    // Returns as soon as the screen is open and gives up after two seconds. Where a test expects
    // false, those two seconds are also play time in which the screen had its chance.
    bool Comes(const char* screen) { return RunUntil([screen] { return IsOpen(screen); }, 2); }
};
}

// It would be lost with whatever it still owes.
TEST_CASE("each notification that is saved is known at the next start")
{
    // Reads the sources themselves, which have to lie beside the content folder.
    const std::filesystem::path source = GetFolders().content / "../src";
    const std::string known = ReadFile(source / "guidance/notify/GameNotifyEventFabric.cpp").value();
    // The class has to begin in the first column, so nested classes are not found.
    static const std::regex event("\\nclass (GameEvent_\\w+)");
    for (const auto& file : std::filesystem::recursive_directory_iterator(source))
    {
        const std::string text = file.path().extension() == ".h" ? ReadFile(file.path()).value() : "";
        for (std::sregex_iterator found(text.begin(), text.end(), event), end; found != end; ++found)
        {
            const size_t begin = size_t(found->position());
            // The body is taken up to the next closing brace in the first column. An event counts
            // as saved if it overrides GetSaveData in there.
            const bool isSaved = text.substr(begin, text.find("\n};", begin) - begin).find("GetSaveData() const override") != text.npos;
            // Searched for with its quotation marks, so that GameEvent_Subscription is not taken
            // as known because GameEvent_SubscriptionReward is.
            CHECK_MESSAGE((!isSaved || known.find("\"" + (*found)[1].str() + "\"") != known.npos), (*found)[1].str(),
                          " needs a line in GameNotifyEventFabric.cpp");
        }
    }
}

TEST_CASE_FIXTURE(Notified, "notifications come by priority, one at a time, each where it can")
{
    // Queued as e, f, a, b, d with priorities 9, 1, 2, 5, 5, and the lower number goes first. f
    // has to wait, a refuses and is passed over, and b stays open, which gives "ab". Then c, d and
    // e follow: c was queued during a's start and comes after b in spite of its priority 0, and b
    // precedes d because it was queued earlier.
    const auto late = Queue('e', 9), elsewhere = Queue('f', 1), refusing = Queue('a', 2), open = Queue('b', 5), equal = Queue('d', 5);
    elsewhere->canShow = refusing->starts = open->isDone = false;
    refusing->follower = std::make_shared<Note>(&shown, 'c', 0);
    Run(2);
    CHECK(shown == "ab");
    {
        // The lock holds back the next note but not the end of the open one: b finishes, the
        // manager is idle, and still no letter is added until the block ends.
        const InterfaceLock lock = GameUI::Lock();
        open->isDone = true;
        Run(2);
        CHECK(shown == "ab");
        CHECK_FALSE(GameNotifyManager::IsBusy());
    }
    Run(1);
    CHECK(shown == "abcde");
    elsewhere->canShow = true;
    // Makes the manager look at the queue again at once, so that a single frame is enough for f.
    GameNotifyManager::ForceUpdateEvents();
    Step();
    CHECK(shown == "abcdef");
    for (const auto& note : {late, elsewhere, refusing, open, equal})
        CHECK(note->releases == 1);
}

TEST_CASE_FIXTURE(Notified, "a new level waits for the map, outlasts a restart, and pays once")
{
    WorldMapRootState::OpenGarage();
    REQUIRE(RunUntil(Garage::IsOpen, 2));
    const int coins = wallet().totalSoft();
    // With less than full fuel, the full tank further down proves that the new level refilled it.
    Service<FuelService>().ChangeFuel(-3);
    Service<PlayerManager>().AddExperience(*PlayerManager::GetRequiredExperienceForLevel(2));
    Run(2);
    CHECK(wallet().totalSoft() == coins);
    // The level was reached in the garage and nothing has been paid so far, so the debt has to
    // come back from the saved profile.
    Restart();
    REQUIRE(Comes("UIRewardContext"));
    const int paid = wallet().totalSoft();
    CHECK(paid == coins + BaseModel::GetById<PlayerLevelUpDropMetaVask>(2)->dropReward.actualCoins());
    CHECK(Service<FuelService>().isFuelFull());
    Restart();
    // Queued by hand for a level that has been rewarded: neither the window nor the coins may come
    // again.
    GameNotifyManager::Add<GameEvent_LevelUp>(2);
    CHECK_FALSE(Comes("UIRewardContext"));
    CHECK(wallet().totalSoft() == paid);
    CHECK(errors == 0);
}

TEST_CASE_FIXTURE(Notified, "whoever rises two levels at once is paid for both")
{
    Service<PlayerManager>().AddExperience(*PlayerManager::GetRequiredExperienceForLevel(3));
    const auto& saved = Record<ExperienceSaveData>();
    REQUIRE(Comes("UIRewardContext"));
    CHECK((saved.IsLevelRewarded(2) && !saved.IsLevelRewarded(3)));
    // How many presses the first reward takes is left open. Eight rounds of a second each are the
    // limit, and the loop ends as soon as the second level is paid.
    for (int i = 0; i < 8 && !saved.IsLevelRewarded(3); ++i)
    {
        Type("enter");
        Run(1);
    }
    CHECK(saved.IsLevelRewarded(3));
}

TEST_CASE_FIXTURE(Notified, "drawings of a car that the player gets are sold once he is back, after what the way back shows him")
{
    Give("car_drawing_4", 2);
    const int coins = wallet().totalSoft();
    // The test case runs once for each subcase, from the top and with a new fixture, so the
    // drawings are given and the coins counted afresh each time.
    SUBCASE("at once") { CarServiceManager::TrySetCarPurchased(vanta, true); }
    SUBCASE("at the next start")
    {
        CarServiceManager::TrySetCarPurchased(vanta, true);
        Restart();
    }
    SUBCASE("after a race")
    {
        // Queued before the purchase: the campaign map has to come first and the sale of the
        // drawings after it.
        GameNotifyManager::Add<GameEvent_ShowRaceChainWindow>(-1, 5000);
        CarServiceManager::TrySetCarPurchased(vanta, true);
        REQUIRE(Comes("UICampaignMapContext"));
    }
    REQUIRE(Comes("UIModalWindowContext"));
    CHECK(wallet().totalSoft() == coins + 2 * GlobalParams::instance().general.ownedCarDrawingCompensation);
    CHECK(inventory().GetCount("car_drawing_4") == 0);
}

TEST_CASE_FIXTURE(Notified, "the mechanics are shown once, and only while they have work")
{
    // Nothing is being built yet, so the event has to pass without a window.
    GameNotifyManager::Add<GameEvent_UpgradeComplete>();
    CHECK_FALSE(Comes("UIMechanicsWorkshopContext"));
    REQUIRE(Service<UpgradeService>().SetUpgradeInProcess(pico, UpgradeName::Turbo, 1, 600));
    // Asked for twice before the window and once while it is open, and yet closing it must not
    // bring up a second one.
    Service<UpgradeService>().ShowProcessUpgrades();
    Service<UpgradeService>().ShowProcessUpgrades();
    REQUIRE(Comes("UIMechanicsWorkshopContext"));
    Service<UpgradeService>().ShowProcessUpgrades();
    Type("escape");
    CHECK_FALSE(Comes("UIMechanicsWorkshopContext"));
}

TEST_CASE_FIXTURE(Notified, "a profile from the server brings its own queue")
{
    const auto older = Queue('a', 1);
    // Of these five, the reward alone is left at the end. The unknown name costs one error, the
    // window for 500001 gives way to that for 500002, VIPEnd goes with level 2, and the event day
    // is not kept either.
    Record<GameNotifySaveData>().dataBlocks = {
        {"GameEvent_ShowRaceChainWindow", 500001, 5000}, {"GameEvent_TimedEventOpenDay"}, {"GameEvent_Unknown"}, {"GameEvent_VIPEnd", 2},
        {"GameEvent_SubscriptionReward", 100, 5},
    };
    GlobalEventSystem<PlayerDataHasAppliedFromServerEvent>::Raise({});
    CHECK(older->releases == 1);
    CHECK(errors == 1);

    GameNotifyManager::Add<GameEvent_ShowRaceChainWindow>(500002, 5000);
    for (const int level : {1, 2})
    {
        // Asked before each change, so the second round shows that level 1 left the event, which
        // was saved with a 2, in place.
        CHECK(GameNotifyManager::ContansEvent<GameEvent_VIPEnd>());
        GlobalEventSystem<VIPLevelChangedEvent>::Raise({BaseModel::GetById<VIPLevelsMetaVask>(level), nullptr});
    }
    const std::vector<GameEventSaveData>& saved = Record<GameNotifySaveData>().dataBlocks;
    REQUIRE(saved.size() == 2);
    CHECK(saved[0].eventType == "GameEvent_SubscriptionReward");
    CHECK(saved[1].intData1 == 500002);

    const int gold = wallet().totalHard();
    // Adds to the reward that is waiting and pays nothing yet. After the restart the 5 from the
    // profile and these 5 arrive together as 10.
    GameNotifyManager::Find<GameEvent_SubscriptionReward>()->Add(100, 5);
    CHECK(wallet().totalHard() == gold);
    Restart();
    Run(1);
    CHECK(wallet().totalHard() == gold + 10);
}

TEST_CASE_FIXTURE(Notified, "a purchase that arrived as the player quit is told of at the next start")
{
    GameNotifyManager::Add<GameEvent_ShowPurchaseConfirm>(std::vector<std::string>{"racing.hard_2"});
    Restart();
    REQUIRE(Comes("UIModalWindowContext"));
    CHECK(Shown("message")->Get<Text>()->text().find("100 <sprite") != std::string::npos);
    CHECK(errors == 0);
}

TEST_CASE_FIXTURE(Notified, "a banner waits until the player has stayed for a second")
{
    AppearDelay delay;
    // The scans are 0.6 seconds apart. The third one is out of place and starts the wait again;
    // from the fourth, 0.6 seconds have passed at the fifth and 1.2 at the sixth, which is the
    // first over a second. Having answered yes once, it begins anew.
    const struct { bool isInPlace, appears; } scans[] = {
        {true, false}, {true, false}, {false, false}, {true, false}, {true, false}, {true, true}, {true, false},
    };
    for (const auto& [isInPlace, appears] : scans)
    {
        CHECK(delay.HasHeld(isInPlace) == appears);
        Run(0.6f);
    }
}

TEST_CASE_FIXTURE(Notified, "a banner does not come in the moment in which another window closes")
{
    GameNotifyManager::Add<GameEvent_Subscription>(SubscriptionManager::GetWeeklyStoreItem());
    // More than half of the banner's second is over when the window opens. If that time still
    // counted, another 0.6 seconds after the closing would be enough; the check below wants the
    // full second again.
    Run(0.6f);
    const auto window = Queue('a', 1);
    window->isDone = false;
    Run(2);
    REQUIRE(shown == "a");
    window->isDone = true;
    Run(0.6f);
    CHECK(!IsOpen("UISpecialOfferBannerContext"));
    CHECK(Comes("UISpecialOfferBannerContext"));
}

TEST_CASE_FIXTURE(Notified, "what is new is told after an update, until the player has read it")
{
    Record<UserProfileSaveData>().SetGameUpdatedState(true);
    GameNotifyManager::Add<GameEvent_WhatsNew>();
    REQUIRE(Comes("UIWhatsNewContext"));
    Type("escape");
    Press("go", MenuDevice::Gamepad);
    GameNotifyManager::Add<GameEvent_WhatsNew>();
    CHECK_FALSE(Comes("UIWhatsNewContext"));
}

TEST_CASE_FIXTURE(Notified, "the garage's button wears one mark at a time")
{
    wallet().SetSoft(1'000'000);
    Run(4);
    CHECK(Shown("newCarsBody"));
    CHECK_FALSE(Shown("availableUpgradesBody"));
    // A visit to the garage is what takes the mark for new cars away and makes room for the one
    // for upgrades.
    WorldMapRootState::OpenGarage();
    REQUIRE(RunUntil(Garage::IsOpen, 2));
    WorldMapRootState::OpenWorldMap();
    Service<UpgradeService>().FastInstallUpgradeForCar(pico, UpgradeName::Turbo, 1);       // so the second one is news
    Run(4);
    CHECK_FALSE(Shown("newCarsBody"));
    CHECK(Shown("availableUpgradesBody"));
}
