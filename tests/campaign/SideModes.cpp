// Special races, free races and the way to an item, in the hands of a player.
#include "campaign/SideModesSaveData.h"
#include "campaign/StageMetaWrapper.h"
#include "campaign/StageUtils.h"
#include "campaign/model/CampaignModel.h"
#include "campaign/screens/CampaignViews.h"
#include "campaign/screens/MapSamples.h"
#include "campaign/screens/WorldMapRootState.h"
#include "campaign/screens/sidemodes/UIStoryChapter.h"
#include "campaign/sidemodes/FreeRaceInfo.h"
#include "campaign/sidemodes/TimedSpecialRaces.h"
#include "core/Service.h"
#include "data/records/SideModeRecords.h"
#include "data/tuning/GlobalParams.h"
#include "economy/Economy.h"
#include "economy/RewardManager.h"
#include "economy/boosters/BoostersManager.h"
#include "economy/items/Inventory.h"
#include "economy/items/InventoryUtils.h"
#include "economy/money/MoneyManager.h"
#include "engine/ui/layout/LayoutFile.h"
#include "flow/Game.h"
#include "foundation/Lists.h"
#include "persistence/Persistence.h"
#include "race/RaceSummary.h"
#include "race/modes/FreeRace.h"
#include "raceui/RaceFlow.h"
#include "raceui/RaceStates.h"
#include "services/Statistics.h"

namespace
{
// A test sets the device in a SUBCASE, and doctest runs the body anew with a fresh fixture for
// each of them, so one scenario is played through by keys, pad and mouse. Helpers that ignore the
// device say so by typing keys outright.
struct SideRacer : Game
{
    MenuDevice device = MenuDevice::Keys;

    static IGameMoney& wallet() { return MoneyManager::main(); }
    // The result is tested for null where the whole story is walked, since a chapter may have no
    // draw. DrawnIds makes no such test, so chapter 5000 must be open and drawn before it is
    // called.
    static const GeneratedSpecialStages* Draw(int chapterId = 5000) { return Service<TimedSpecialRaces>().GetStages(chapterId); }
    static std::vector<int> DrawnIds() { return Map(Draw()->all(), [](const auto& stage) { return stage->id(); }); }

    // The half second lets the closing window do its work, such as giving back the price of a
    // booster, before the caller looks at the wallet.
    void Back()
    {
        device == MenuDevice::Gamepad ? Pad("buttonEast") : Type("escape");
        Run(0.5f);
    }

    void OpenChapter()
    {
        WorldMapRootState::OpenStory();
        Run(1);
    }

    // Goes through the menus as a player would, and stops the test if the race is not in play
    // within 20 seconds. The reference is to the race that runs now, so each start needs a fresh
    // one.
    FreeRace& StartFreeRace()
    {
        // The widgets count from 0 and the race infos from 1: "freeRace0" is the run that the
        // tests look up as GetFreeRaceInfo(1).
        for (const char* widget : {"freeRaces", "freeRace0", "start"})
            Press(widget, device);
        REQUIRE(RunUntil<RacePlayState>(20));
        return *FreeRace::instance();
    }

    void LeaveFreeRace()
    {
        Type("escape");
        Press("exit", device);
        REQUIRE(RunUntil<RaceResultState>(20));
    }

    // A short press, which must not be enough to buy. The mouse branch only tries, because the
    // button is absent when he cannot pay, and the cast to void drops its result so that the
    // branches agree in type.
    void TapToBuy()
    {
        device == MenuDevice::Gamepad ? Pad("select") : device == MenuDevice::Keys ? Type("enter") : void(TryPress("buyTime"));
    }

    // Sends one half of a press, down or up, so that the caller decides how much time passes
    // between them. A finger needs a point on the screen: the middle of the button, or the zero
    // point if the button is gone by then.
    void Hold(bool isDown)
    {
        SceneObject* button = Shown("buyTime");
        if (device == MenuDevice::Mouse)
            FeedInput({isDown ? InputEvent::Kind::FingerDown : InputEvent::Kind::FingerUp, 0, {},
                       button ? PixelsOf(*button).Center() : Vector2()});
        else if (device == MenuDevice::Gamepad)
            FeedInput({InputEvent::Kind::Key, Input::Gamepad()->id, "select", {float(isDown), 0}});
        else
            FeedInput({InputEvent::Kind::Key, KeyboardId, "enter", {float(isDown), 0}});
    }

    // Down for 0.8 seconds, which must suffice to buy, then up for another 0.8, so that the next
    // press starts from a released button.
    void HoldToBuy()
    {
        for (const bool isDown : {true, false})
        {
            Hold(isDown);
            Run(0.8f);
        }
    }

    static float RaceTime() { return RaceGameCtx::instance->raceManager->raceTime(); }
    // The scene is shifted back towards its origin on long drives, so bare positions jump. With
    // the offset added, places from different moments or different runs can be compared.
    static Vector3 TruePlaceOf(const BaseCar& car) { return car.transform().position() + FloatingOrigin::floatingOffset(); }
    static const BaseCar& Player() { return *RaceGameCtx::SafeGetPlayerCar()->baseCar; }
};
}

// One long path on purpose, as each step builds on the one before: the draw appears with the
// fourth win, survives a restart, takes a booster into a race, loses the card that was won, and is
// replaced for gold.
TEST_CASE_FIXTURE(SideRacer, "special races come with their stage, take boosters, pay, and are renewed for gold")
{
    SUBCASE("keys") { device = MenuDevice::Keys; }
    SUBCASE("gamepad") { device = MenuDevice::Gamepad; }
    SUBCASE("mouse") { device = MenuDevice::Mouse; }

    WinSampleStages(3);
    OpenChapter();
    CHECK_FALSE(Shown("special"));
    WinSampleStages(4);
    Run(1);
    REQUIRE(Shown("special#4"));
    const std::vector<int> drawn = DrawnIds();
    // Kept until the first card has been won: the cards behind it must then move up, so that the
    // new first one stands where the second stood.
    const Vector2 placeOfSecond = RectOf(*Shown("special#2")).anchoredPosition();
    Restart(60);
    GameNotifyManager::ClearAllEvents(typeid(GameEvent_LevelUp));      // a start offers the unpaid level again
    OpenChapter();
    CHECK(DrawnIds() == drawn);

    // A round sum to measure by: choosing the booster must take the gold below 30, and going back
    // without starting must restore exactly 30.
    wallet().SetHard(30);
    while (Service<Inventory>().GetBooster(BoosterType::RPM))          // the story may have given one
        Service<Inventory>().SpendBooster(BoosterType::RPM, 1);
    for (const char* widget : {"special#1", "booster0"})
        Press(widget, device);
    CHECK(wallet().totalHard() < 30);
    Back();
    CHECK(wallet().totalHard() == 30);

    for (const char* widget : {"special#1", "booster0", "start"})
        Press(widget, device);
    REQUIRE(RunUntil<RacePlayState>(20));
    CHECK(BoostersManager::activeBoosters().size() == 1);
    // Both bounds are shifted by the 3 points that the booster adds, so whole leads from 10 to 17
    // pass. Without a booster that would be 7 to 14.
    const int lead = Economy::GetOveralCarRating(RaceGameCtx::playerCarId()) - RaceGameCtx::instance->stageMeta->requiredRating;
    CHECK((lead > 6 + 3 && lead <= 14 + 3));           // an easy one, and one booster
    // The drawn stage carries its own kind and rating on a copy. If the draw wrote into the shared
    // table, the same stage in the story would turn into a special race.
    CHECK(StageUtils::GetStageMeta(drawn[0])->raceSubType == SpecialRaceSubType::None);    // the table is as it was

    const int coins = wallet().totalSoft();
    RaceManager& race = *RaceGameCtx::instance->raceManager;
    race.GetPlayerCarRaceInfo()->position = 1;         // how well the autopilot drives is not the question here
    race.EndRaceForOneCar(*race.cars.playerCar->racerCar);
    REQUIRE(RaceSummary::current->isCompletionSuccessful);
    CHECK(wallet().totalSoft() >= coins + 1500);
    GameNotifyManager::ClearAllEvents(typeid(GameEvent_LevelUp));
    OpenChapter();
    CHECK_FALSE(Shown("special#4"));
    CHECK(RectOf(*Shown("special#1")).anchoredPosition() == placeOfSecond);

    // Read only now, after the race and its pay, so that the price of the renewal is the one thing
    // that can change it.
    const int gold = wallet().totalHard();
    Shown("special#1")->Get<SpecialRaceCard>()->OnFocus(true);
    CHECK(Words("stageKind").starts_with("Special race"));
    for (const char* widget : {"newRaces", "ok"})
        Press(widget, device);
    Run(0.5f);
    CHECK_FALSE(Words("stageKind").starts_with("Special race"));    // that one is gone
    CHECK(wallet().totalHard() == gold - TimedSpecialRaces::resetCost());
    CHECK(Shown("special#4"));
    // He has driven and won this stage, so it had a try on record. The renewal must wipe that, or
    // the stage would come back in a later draw as one already driven.
    CHECK(Statistics::GetNumberOfStageTries(drawn[0]) == 0);
    CHECK(errors == 0);
}

TEST_CASE_FIXTURE(SideRacer, "special races that fall due while he is asked whether to pay for them are free")
{
    WinSampleChapters(1);
    wallet().SetHard(100);
    OpenChapter();
    const int64_t wait = TimedSpecialRaces::timeLeft();
    REQUIRE(wait > 0);
    Press("newRaces");
    // Moves the clock one second past the due time while the question is still open, so the answer
    // arrives when the races are to be renewed anyway.
    Later(double(wait + 1));
    Press("ok");
    Run(0.5f);
    CHECK(wallet().totalHard() == 100);
    // The draw was fresh when wait was read, so a new period must again be about as long. The 10
    // seconds allow for the time that the test itself uses up.
    CHECK(TimedSpecialRaces::timeLeft() > wait - 10);
    // The same two presses with time left on the clock do cost gold, which shows that the first
    // answer was free because of the due time and not because paying failed.
    Press("newRaces");
    Press("ok");
    CHECK(wallet().totalHard() == 100 - TimedSpecialRaces::resetCost());
}

TEST_CASE_FIXTURE(SideRacer, "new special races cost more where they bring more gold")
{
    const int least = GlobalParams::instance().specialRacesParams.timedResetCostHards;
    int chapters = 1;
    // An empty SUBCASE still gets a run of its own, here with chapters left at 1, where the price
    // must be exactly the least one.
    SUBCASE("at the beginning") {}
    SUBCASE("at the end") { chapters = 7; }
    WinSampleChapters(chapters);
    Run(0.1f);
    const int cost = TimedSpecialRaces::resetCost();
    CHECK((chapters == 1 ? cost == least : cost > 5 * least));
}

TEST_CASE_FIXTURE(SideRacer, "special races are drawn from the roads of their chapter, and anew only on the chapter map")
{
    WinSampleChapters(2);
    Run(0.1f);
    using enum SpecialRaceSubType;
    const auto kindsOf = [](int chapterId) { return Map(Draw(chapterId)->all(), [](const auto& stage) { return stage->raceSubType; }); };
    // Compared as whole vectors, so the order counts as well as the number: the random ones by
    // rising difficulty, then the single kinds. The first chapter gets four cards, the third gets
    // six.
    CHECK(kindsOf(5000) == std::vector{RandomEasy, RandomEasy, RandomNormal, Mono});
    CHECK(kindsOf(5002) == std::vector{RandomNormal, RandomNormal, RandomHard, RandomHard, Mono, X});
    for (const auto& stage : Draw(5000)->all())
        CHECK(stage->levelResourcePath.starts_with("Levels/Texas"));
    CHECK(StageMetaWrapper(Draw(5000)->mono.at(0)).hardcodedCarId() == 36);                // his only car
    CHECK(SpecialRaceMapNodeNotifier::HasNews(RaceType::MonoRace));
    // With two chapters won, three are open, and the news is about a type of race and not about
    // one chapter. A try is therefore put on the mono races of all three.
    for (const int chapterId : {5000, 5001, 5002})
        for (const auto& stage : Draw(chapterId)->mono)
            Statistics::stageSaves().AddOneTry(stage->id());
    CHECK_FALSE(SpecialRaceMapNodeNotifier::HasNews(RaceType::MonoRace));                  // though he has not looked at its card

    // Holding the pointer keeps the old stage alive, so a new one cannot be given the same
    // address. That makes comparing the pointers a sound test for a new draw.
    const std::shared_ptr<StageMetaVask> before = Draw()->random.at(0);
    // One gold short of the price: the purchase must be refused, and the comparison below also
    // shows that the refusal left the draw alone.
    wallet().SetHard(TimedSpecialRaces::resetCost() - 1);
    CHECK(Service<TimedSpecialRaces>().BuyReset() == SpecialRacesResetRefusal::NotEnoughHard);
    Later(GlobalParams::instance().specialRacesParams.timedlifeTimeSeconds + 1);
    // Two seconds pass outside the chapter map with the races overdue, and they must stay as they
    // are. Only opening the chapter may replace them.
    Run(2);
    CHECK(Draw()->random.at(0) == before);
    OpenChapter();
    CHECK(Draw()->random.at(0) != before);
    CHECK(TimedSpecialRaces::timeLeft() > 3600);
    CHECK(errors == 0);
}

TEST_CASE_FIXTURE(SideRacer, "no special race lies beside two chapters, or a win here would take its reward away there")
{
    // Counts the stages that lie on more than one card. With cards for stages 1, 2 and 2 the map
    // holds {1: 1, 2: 2}, and the result is 1. Chapters without a draw are skipped.
    const auto doubles = []
    {
        std::map<int, int> cards;
        for (const RaceChainMetaVask* chapter : ChapterManager::Story().GetChaptersChain())
            if (const GeneratedSpecialStages* drawn = Draw(chapter->id()))
                for (const auto& stage : drawn->all())
                    ++cards[stage->id()];
        return std::ranges::count_if(cards, [](const auto& card) { return card.second > 1; });
    };
    const auto cardsOf = [](int chapterId) { return Draw(chapterId)->all().size(); };
    WinSampleChapters(6);
    Run(0.1f);
    // The draw is random, so a single one could be free of doubles by luck. The card counts are
    // checked along with it, since leaving out cards would also avoid doubles.
    for (int draw = 0; draw < 20; ++draw)
    {
        Service<TimedSpecialRaces>().ResetAndReGenerateAll();
        REQUIRE(doubles() == 0);
        REQUIRE(cardsOf(5000) == 4);
        REQUIRE(cardsOf(5006) == 6);
    }

    auto& saved = Record<SpecialRacesSaveData>();
    const std::vector<int> others = Map(Draw(5003)->all(), [](const auto& stage) { return stage->id(); });
    // Leaves a gap among chapters that keep their cards. The next start must fill it with six
    // stages that none of the others holds, and must not draw the others again. The save has to
    // come before the restart, or the gap would be lost.
    saved.specialRacesDatas.erase(5002);                               // that chapter has none yet
    saved.Save();
    Restart();
    CHECK(doubles() == 0);
    CHECK(cardsOf(5002) == 6);
    CHECK(Map(Draw(5003)->all(), [](const auto& stage) { return stage->id(); }) == others);
    CHECK(errors == 0);
}

TEST_CASE_FIXTURE(SideRacer, "each chapter of the story raises what special races pay, and what duels are driven for")
{
    std::map<SpecialRaceSubType, int> paid;
    for (int chaptersWon = 0; chaptersWon < ChapterManager::Story().chaptersCount(); ++chaptersWon)
    {
        WinSampleChapters(chaptersWon);
        CHECK(FreeRideManager::RandomizeDifficultyMeta()->chapterId == 5000 + chaptersWon);
        for (const SpecialRaceSubType kind : {SpecialRaceSubType::RandomEasy, SpecialRaceSubType::RandomNormal, SpecialRaceSubType::RandomHard,
                                              SpecialRaceSubType::Mono, SpecialRaceSubType::X})
        {
            const int coins = RewardManager::GetSpecialRaceReward(kind)->reward.actualCoins();
            // The exchange stores the new pay and hands back that of the chapter before. A kind
            // seen for the first time starts from 0: if it pays 1500, then 1500 >= 0 passes and
            // 1500 becomes the mark for the next chapter.
            CHECK(coins >= std::exchange(paid[kind], coins));
        }
    }
    CHECK(paid[SpecialRaceSubType::RandomHard] > 30000);
}

TEST_CASE_FIXTURE(SideRacer, "a free race leaves a ghost that drives the same way after a restart")
{
    FreeRace& first = StartFreeRace();
    CHECK_FALSE(first.ghostCar());
    std::map<float, Vector3> way;
    // Drives past the first checkpoint and to within 800 of the next. The time limit is renewed at
    // each step so that the race cannot end on the way, and 120 seconds of race time stop a car
    // that gets nowhere.
    for (; first.lastCheckPointNumber() < 1 || first.GetDistanceToNextCheckpoint() > 800; Step())
    {
        way[RaceTime()] = TruePlaceOf(Player());
        first.SetTimeLimit(20, true);
        REQUIRE(RaceTime() < 120);
    }
    // The run must be long enough for the origin to have moved, or the test would say nothing
    // about a ghost recorded across such a shift.
    REQUIRE(FloatingOrigin::floatingOffset() != Vector3());
    LeaveFreeRace();
    CHECK(RaceSummary::current->finishRank == -1);
    CHECK(RaceSummary::current->checkpointsReachedValue == 200);
    CHECK(FreeRaceManager::GetFreeRaceInfo(1)->isNewRecord);

    Restart();
    Run(1);
    CHECK(FreeRaceManager::GetFreeRaceInfo(1)->progressValue == 1);
    FreeRace& second = StartFreeRace();
    REQUIRE(second.ghostCar());
    const float endOfRun = way.rbegin()->first;
    float farthestOff = 0;
    for (Step(); RaceTime() < endOfRun; Step())
    {
        // Finds the place recorded at the same race time. The thousandth of a second absorbs
        // rounding: a sample at 9.9999 would otherwise be passed over at 10.0 for the next one, a
        // whole step further on. The loop ends before endOfRun, so there is always a sample to
        // find.
        farthestOff = std::max(farthestOff, Distance(TruePlaceOf(*second.ghostCar()), way.lower_bound(RaceTime() - 0.001f)->second));
        second.SetTimeLimit(20, true);
        CHECK_FALSE(second.ghostCar()->positionOnTrack->laneEntry.lane);
    }
    CHECK(farthestOff < 0.3f);
    // Past the end of its recording the ghost must come to a stand and not drive on.
    Run(3);
    CHECK(second.ghostCar()->state.speedMPS < 0.5f);
    CHECK(errors == 0);
}

TEST_CASE_FIXTURE(SideRacer, "only a better run takes the place of the ghost, however soon the race is left")
{
    // Drives for the given time, quits, and returns the distance of the ghost that is on disk
    // after a restart. That is the best run so far, which need not be the one just driven.
    const auto driveAndQuit = [this](float seconds)
    {
        StartFreeRace();
        Run(seconds);
        Type("escape");
        Press("exit");
        Restart();                                     // before the second that is recorded behind the end
        Run(1);
        return GhostData::LoadFromFile(1, RaceType::FreeRace).value().distance;
    };
    const int best = driveAndQuit(3);
    CHECK(driveAndQuit(1) == best);
    CHECK(driveAndQuit(5) > best);
    CHECK(errors == 0);

    const std::filesystem::path file = GhostData::GetBestGhostFilePath(1, RaceType::FreeRace);
    // The run of 5 seconds holds the record by now, so best, from the run of 3 seconds, is no
    // longer the figure to expect.
    const int farthest = GhostData::LoadFromFile(1, RaceType::FreeRace)->distance;
    WriteFileWhole(file, "no ghost at all");
    CHECK(driveAndQuit(1) == farthest);                // it has a copy
    std::filesystem::remove(file);
    CHECK(driveAndQuit(1) == farthest);
    // With the file and its copy both spoiled there is no record left to beat, so even a run of
    // one second is stored, though it is shorter than the first.
    for (const char* ending : {"", ".good"})
        WriteFileWhole(file.string() + ending, "no ghost at all");
    CHECK(driveAndQuit(1) < best);
    CHECK(errors == 0);
}

TEST_CASE_FIXTURE(SideRacer, "a ghost stays away once the road that it was driven along has been changed")
{
    StartFreeRace();
    Run(3);
    LeaveRace();
    REQUIRE(RunUntil<WorldMapState>(2));
    bool isChanged = false;
    // The counterpart to the changed road: without it, a ghost that never appeared at all would
    // pass this test.
    SUBCASE("the same road") {}
    SUBCASE("another road")
    {
        isChanged = true;
        GhostData run = GhostData::LoadFromFile(1, RaceType::FreeRace).value();
        // Takes the recorded places out, leaving an empty stream, and writes them back at the same
        // times but 60 further along x. The road stays and the run moves, which to the ghost is
        // the same as a changed road.
        const Vector3ReplayStream driven = std::exchange(run.position, {});
        for (const auto& key : driven.keys())
            run.position.WriteValue(key.time, key.value + Vector3(60, 0, 0), 0);
        REQUIRE(run.SaveToFile(1, RaceType::FreeRace));
    }
    Restart();
    Run(1);
    CHECK(bool(StartFreeRace().ghostCar()) == !isChanged);
    CHECK(errors == 0);
}

TEST_CASE_FIXTURE(SideRacer, "a run that is left straight for the map keeps its ghost")
{
    StartFreeRace();
    Run(3);
    // This way goes to the map without the result state that LeaveFreeRace waits for, so saving
    // the ghost must not depend on that state.
    LeaveRace();
    REQUIRE(RunUntil<WorldMapState>(2));
    CHECK(GhostData::LoadFromFile(1, RaceType::FreeRace));
    CHECK(errors == 0);
}

TEST_CASE_FIXTURE(SideRacer, "a special race against the clock leaves a fast car more time for traffic, once")
{
    constexpr int firecrest = 12, timeTrial = 300004;
    Economy::RestoreCar(*Service<SaveDataProxy>().saveDataManager, firecrest, {});
    // A copy, so that the changes below stay out of the shared table.
    StageMetaVask stage = *BaseModel::GetById<StageMetaVask>(timeTrial);
    const int before = stage.raceTimeSetup.deltaTime;
    // The same stage is rated three times, as can happen when ratings are refreshed. The extra
    // time must be added once: 8 to 10 seconds in all, where adding it each time would give at
    // least 24.
    for (int tries = 0; tries < 3; ++tries)
        TimedSpecialRaces::UpdateRandomStageRating(stage, firecrest, 0);
    CHECK(stage.raceTimeSetup.deltaTime >= before + 8);
    CHECK(stage.raceTimeSetup.deltaTime <= before + 10);
}

TEST_CASE_FIXTURE(SideRacer, "when the time is over, gold buys more of it until the race ends")
{
    SUBCASE("keys") { device = MenuDevice::Keys; }
    SUBCASE("gamepad") { device = MenuDevice::Gamepad; }
    SUBCASE("mouse") { device = MenuDevice::Mouse; }

    wallet().SetHard(2 + 4 + 7);
    FreeRace& race = StartFreeRace();
    // From 13 gold the first purchase costs 2 and leaves 11, the second costs 4 and leaves 7. The
    // third pass expects 7 again, so canPay is false there: no button, no purchase, and the race
    // ends.
    for (const int goldLeft : {11, 7, 7})
    {
        const bool canPay = goldLeft != wallet().totalHard();
        race.SetTimeLimit(0.1f, true);
        Run(1);
        REQUIRE(race.isTimeOver());
        CHECK(bool(Shown("buyTime")) == canPay);
        const int gold = wallet().totalHard();
        device == MenuDevice::Gamepad ? Pad("buttonSouth") : Type("leftShift");        // he still wants nitro
        CHECK(wallet().totalHard() == gold);
        for (int i = 0; i < 3; ++i, Run(0.5f))         // and would like to get on
            TapToBuy();
        // Held for half a second, then kept down while the time is renewed and runs out again. The
        // second offer thus sees the key down for about 0.9 seconds, longer than HoldToBuy needs,
        // and still must not sell: a hold counts only if it began with the offer.
        Hold(true);
        Run(0.5f);
        race.SetTimeLimit(0.1f, true);                 // a checkpoint, and soon the time is over again
        Run(1);
        Hold(false);
        Run(0.1f);
        CHECK(wallet().totalHard() == gold);
        HoldToBuy();
        CHECK(wallet().totalHard() == goldLeft);
        // Looks into the stored profile itself: the gold must be written at the moment of buying,
        // not only when the race is over.
        CHECK(ProfileStore().GetText("SaveData.MoneySaveData").find(fmt::format(R"("gold":"{}")", goldLeft)) != std::string::npos);
        // The 0.8 seconds after the release have already been taken from the time bought, and more
        // than 9 must still be left.
        CHECK((race.GetPlayerTime() > 9) == canPay);
    }
    REQUIRE(RunUntil<RaceResultState>(20));
    CHECK_FALSE(RaceSummary::current->isCompletionSuccessful);
    Run(0.3f);
    Press("skip", device);
    Run(0.5f);
    CHECK(Words("verdict") == "Race over");
    CHECK(Words("remark").starts_with("Time is up: 0."));
    CHECK_FALSE(Shown("freeRacePicture/flag"));
    CHECK(errors == 0);
}

TEST_CASE_FIXTURE(SideRacer, "a checkpoint pays its items and experience once, and a locked run is bought for good")
{
    FreeRaceManager::SaveResult(1, 2);
    // A worse result after a better one must not lower the progress, or the second checkpoint
    // would be paid in full again below.
    FreeRaceManager::SaveResult(1, 1);
    const float again = GlobalParams::instance().stageFarmingRewardRatio.freeRaceSecond;
    const DropReward sum = FreeRaceManager::GetDropRewardSummary(1, 4, false);
    // Checkpoints 1 and 2 have been reached before and pay only the reduced share, 3 and 4 pay in
    // full. With a share of 0.5 that would be 300 + 1400 = 1700. The tolerance of one percent
    // allows for rounding to whole coins.
    CHECK(sum.actualCoins() == doctest::Approx((200 + 400) * again + 600 + 800).epsilon(0.01));
    CHECK(sum.actualExperience() == 20 + 25);
    CHECK(FreeRaceManager::GetGachaRewards(1, 4).size() == 1);         // of the fourth; the second has given its own

    const FreeRaceInfo& second = *FreeRaceManager::GetFreeRaceInfo(2);
    // One coin short must be refused. The one added next makes the sum exact, so a balance of 0
    // after the restart proves both the price and that the purchase was saved.
    wallet().SetSoft(second.raceMeta.costValue - 1);
    CHECK(FreeRaceManager::Buy(second) == FreeRaceRefusal::NotEnoughSoft);
    wallet().AddSoft(1);
    for (const char* widget : {"freeRaces", "freeRace1", "ok"})
        Press(widget, device);
    Restart();
    CHECK(wallet().totalSoft() == 0);
    CHECK_FALSE(FreeRaceManager::GetFreeRaceInfo(2)->IsLocked());
    CHECK(FreeRaceManager::GetFreeRaceInfo(3)->IsLocked());
}

TEST_CASE_FIXTURE(SideRacer, "a run or a road that was driven while it was free stays open when it has a price")
{
    // Run 3 has a result and road 3 has driven statistics, but neither was bought. Number 4 has
    // nothing on record and shows that the rest stay locked.
    FreeRaceManager::SaveResult(3, 1);
    FreeRideManager::AddRaceTotalStatistics(0.5f, 3, 90);
    Restart();
    CHECK_FALSE(FreeRaceManager::GetFreeRaceInfo(3)->IsLocked());
    CHECK(FreeRaceManager::GetFreeRaceInfo(4)->IsLocked());
    CHECK_FALSE(FreeRideManager::IsLocked(3));
    CHECK(FreeRideManager::IsLocked(4));
}

TEST_CASE_FIXTURE(SideRacer, "the map tells of special races until the player has looked at one, and one that he lost is marked")
{
    WinSampleStages(4);
    Run(1.5f);
    CHECK(Shown("specialNews/notifier"));
    // A try without a win is what a loss leaves behind. It goes to the first card only, so the
    // second must stay unmarked.
    Statistics::stageSaves().AddOneTry(DrawnIds().front());
    OpenChapter();
    CHECK(Shown("special#1/failed"));
    CHECK_FALSE(Shown("special#2/failed"));
    // Putting the focus on a single card counts as having looked, and that is enough to silence
    // the notice on the map.
    Focus::Set(Shown("special#2"));
    Back();
    Run(1.5f);
    CHECK_FALSE(Shown("specialNews/notifier"));
    Later(GlobalParams::instance().specialRacesParams.timedlifeTimeSeconds + 1);
    Restart();
    Run(1.5f);
    CHECK(Shown("newRandomRace/notifier"));            // there are others now
    CHECK(errors == 0);
}

TEST_CASE_FIXTURE(SideRacer, "missing drawings lead to the containers that have them")
{
    ItemNavigation::ShowDrawing(*ContextOwner::current(), 4);
    Run(0.5f);
    CHECK(Words("source0").find('%') != std::string::npos);
    Press("source0", device);
    Run(0.5f);
    CHECK(IsOpen("UIContainersMenuContext"));
    CHECK_FALSE(IsOpen("UINavigatorContext"));
    // Added while the containers are in front, so the window that he comes back to has to count
    // again and not show what it knew when it was left.
    Service<Inventory>().AddItems({InventoryUtils::Create(InventoryIDs::GetCarDrawingStringId(4), 3)});
    Back();
    CHECK(Words("held").starts_with("3/"));            // what he has got there is counted
    Back();
    CHECK_FALSE(IsOpen("UINavigatorContext"));

    ItemNavigation::ShowDrawing(*ContextOwner::current(), 36);         // which is bought for coins
    Run(0.5f);
    CHECK_FALSE(Shown("source0"));
    Back();
    CHECK(errors == 0);
}

TEST_CASE_FIXTURE(SideRacer, "a view of cards that is filled anew keeps none of the old ones")
{
    // Stands in for a real source of cards. Fill reaches the view through the pointer, so that
    // must be set before the provider is linked.
    struct Days : ICampaignViewProvider
    {
        UICampaignChaptersView* view = nullptr;
        int count = 3;

        void Fill() override
        {
            for (int i = 0; i < count; ++i)
                view->AddCard<UICampaignCardTemplateBase>();
        }
    } days;
    const auto layout = ReadLayout(R"({"UICampaignChaptersView": {}, "children": [{"name": "content", "children": [
                                           {"name": "cardTemplate", "UICampaignCardTemplateBase": {}}]}]})", "days");
    SceneObject& list = Instantiate(*layout, &ContextOwner::current()->canvas->object());
    days.view = list.Get<UICampaignChaptersView>();
    days.view->Link(&days);
    // Fewer cards than the 3 that it began with: any left over from an earlier filling would push
    // the count above 2.
    days.count = 2;
    days.view->UpdateState();
    CHECK(days.view->GetCards().size() == 2);
    // The template is a child of the same node, so this also requires that it stays hidden and
    // that no old card is merely dropped from the list.
    CHECK(std::ranges::count_if(list.Find("content")->children(), &SceneObject::activeSelf) == 2);
    CHECK(errors == 0);
}
