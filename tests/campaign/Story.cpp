/*
 * Follows a player through the story: stages won, chapters paid, side campaigns opened, and a
 * difficulty that reacts to his results. Most tests skip the driving and write a win straight into
 * the records through the fixture. Winning the last open stage of a chapter puts a reward into a
 * saved queue; as the game runs on, it is paid, shown in a window, and the next chapter opens.
 * Restarts between the steps show what the save holds and what a start works out again from the
 * recorded wins.
 */
#include "campaign/CampaignEvents.h"
#include "campaign/ProgressSaveData.h"
#include "campaign/StageMetaWrapper.h"
#include "campaign/StageUtils.h"
#include "campaign/model/CampaignModel.h"
#include "economy/Customer.h"
#include "economy/RewardManager.h"
#include "economy/player/PlayerManager.h"
#include "guidance/Guidance.h"
#include "persistence/PersistenceEvents.h"
#include "race/DifficultyCompensator.h"
#include "race/RaceSummary.h"
#include "raceui/RaceFlow.h"
#include "raceui/RaceStates.h"
#include "services/Statistics.h"

namespace
{
struct Story : Customer
{
    static const StageMetaVask& Stage(int id) { return *StageUtils::GetStageMeta(id); }
    static const CampaignModel& story() { return ChapterManager::Story(); }
    static int lastOfFirstChapter() { return story().GetStages(5000).back()->id(); }
    static int Queued() { return int(Record<GameNotifySaveData>().dataBlocks.size()); }

    // Keeps the order of a real race: the try, the result, then the campaign, which looks at the
    // recorded wins to see whether the chapter is done. Tests that call CommitRaceResult alone
    // leave out that last step on purpose.
    static void Win(int stageId)                       // all that a win records, without its pay
    {
        Statistics::stageSaves().AddOneTry(stageId);
        Statistics::CommitRaceResult(stageId, StageResultType::Win);
        ChapterManager::OnStageComplete(CampaignsIds::STORY, stageId);
    }

    static void WinChapter(int chapterId)
    {
        for (const StageMetaVask* stage : story().GetStages(chapterId))
            Win(stage->id());
    }

    // One reward can bring another, such as a new level, so a second passes after each press to
    // let the next window open. It ends when none has.
    void CloseRewards()
    {
        for (Run(1); IsOpen("UIRewardContext"); Run(1))
            Press("UIRewardContext/ok", MenuDevice::Keys);
    }
};
}

TEST_CASE_FIXTURE(Story, "a won race completes its stage and opens the next, for good")
{
    CHECK(StagesAvailability::IsNew(Stage(500001)));
    CHECK(StagesAvailability::IsLocked(Stage(500002)));
    // Here the race is really driven, by the autopilot, to show that it leads to the same records
    // as Win.
    CampaignsManager::CreateRaceMetaWrapper(CampaignsIds::STORY, Stage(500001))->StartRace();
    REQUIRE(RunUntil<RaceResultState>(200));
    REQUIRE(RaceSummary::current->isCompletionSuccessful);
    Restart();
    CHECK(StagesAvailability::IsCompleted(Stage(500001)));
    CHECK(Statistics::stageSaves().GetFinishRankOnStage(500001) == 1);
    CHECK(story().GetFirstAvaliableStage() == &Stage(500002));
    CHECK(StagesAvailability::IsLocked(Stage(500003)));
    CHECK(story().GetStagesProgressString(5000) == fmt::format("1/{}", story().GetStages(5000).size()));
    CHECK(DifficultyCompensatorProxy::CompensateAICopyRatio(RaceType::Race, Stage(500003)) > 1);
    CHECK(errors == 0);
}

TEST_CASE_FIXTURE(Story, "a chapter is paid once, and the next opens when it is claimed")
{
    // Copied before anything is won, as are the balances, so that the sums below show exactly one
    // payment.
    const ChapterRewardMeta reward = *RewardManager::GetChapterReward(5000);
    const int gold = wallet().totalHard(), coins = wallet().totalSoft();
    WinChapter(5000);
    // Winning the last stage a second time must not queue a second reward.
    Win(lastOfFirstChapter());
    CHECK(Queued() == 1);
    CHECK_FALSE(story().IsChapterUnlocked(5001));
    CHECK(GetChapterCurrentLockType(*story().FindChapter(5002)) == RaceChainUnlockData::LockType::LockedByPrevChapter);

    SUBCASE("at once") {}
    SUBCASE("after a restart") { Restart(); }
    SUBCASE("though the queue was lost, and lost again once the next chapter was open")
    {
        for (int losses = 0; losses < 2; ++losses)
        {
            // Empties the queue as a save from the server could, then reports that such data has
            // arrived. Each time the unpaid reward must be queued again, and the sums below show
            // that it is still paid only once.
            Record<GameNotifySaveData>().dataBlocks.clear();
            GlobalEventSystem<PlayerDataHasAppliedFromServerEvent>::Raise({});
        }
    }
    REQUIRE(RunUntil([] { return IsOpen("UIRewardContext"); }, 2));
    CHECK(wallet().totalHard() == gold + reward.gold());
    CHECK(wallet().totalSoft() == coins + reward.money());
    CHECK(story().GetFirstAvaliableStage() == &Stage(500101));
    CHECK(RunUntil([] { return Says("UIRewardContext", "8/18"); }, 5));                // all his drawings, with the new ones

    Restart();                                         // with the window still open
    CloseRewards();                                    // of the level that it brought
    // Taken after the windows are closed, so that the pay for the new level is already in it. From
    // here on, neither another win nor finishing the chapter directly may add anything.
    const int paid = wallet().totalSoft();
    Win(lastOfFirstChapter());
    ChapterManager::FinishChapter(CampaignsIds::STORY, 5000, GameSpaceType::Main);
    CHECK(Queued() == 0);
    CHECK(wallet().totalSoft() == paid);
    CHECK(inventory().GetCount("car_drawing_4") == 8);
    CHECK(errors == 0);
}

TEST_CASE_FIXTURE(Story, "the reward that lifts him to the top level shows the experience that he gets")
{
    // Leaves room for a single point. The window must show that 1 and not the full experience of
    // the chapter reward.
    Service<PlayerManager>().AddExperience(PlayerManager::GetMaxExperience() - 1);
    GameNotifyManager::ClearAllEvents(typeid(GameEvent_LevelUp));
    WinChapter(5000);
    REQUIRE(RunUntil([] { return IsOpen("UIRewardContext"); }, 2));
    CHECK(Service<PlayerManager>().IsMaxLevelReached());
    CHECK(RunUntil([] { return Words("UIRewardContext/experience") == "Experience 1"; }, 5));
}

TEST_CASE_FIXTURE(Story, "a chapter with a stage that was never won pays nothing")
{
    const int coins = wallet().totalSoft();
    Win(lastOfFirstChapter());
    Run(1);
    CHECK_FALSE(IsOpen("UIRewardContext"));
    CHECK(wallet().totalSoft() == coins);
    CHECK_FALSE(story().IsChapterUnlocked(5001));
}

TEST_CASE_FIXTURE(Story, "a start opens the stage that the wins lead up to")
{
    // Only the results are recorded, and the campaign is not told. The start has to work out from
    // three wins that the fourth stage is open and the fifth is not.
    for (const int stageId : {500001, 500002, 500003})
        Statistics::CommitRaceResult(stageId, StageResultType::Win);
    Restart();
    CHECK(story().GetFirstAvaliableStage() == &Stage(500004));
    CHECK(StagesAvailability::IsLocked(Stage(500005)));
}

TEST_CASE_FIXTURE(Story, "a chapter whose last races were won on another server ends with whichever is won last, and all of them can be driven")
{
    for (const StageMetaVask* stage : story().GetStages(5000))
        if (stage->order > 3)
            Statistics::CommitRaceResult(stage->id(), StageResultType::Win);
    Win(500001);
    Win(500002);
    // Stage 4 has a win on record but is still locked, because the third has not been won. Winning
    // that closes the gap and ends the chapter, though it is not the last stage in order.
    CHECK(StagesAvailability::IsLocked(Stage(500004)));
    Win(500003);
    CHECK(Queued() == 1);
    SUBCASE("at once") { CHECK(RunUntil([] { return IsOpen("UIRewardContext"); }, 2)); }
    SUBCASE("after a restart") { Restart(); }
    for (const StageMetaVask* stage : story().GetStages(5000))
        CHECK_FALSE(StagesAvailability::IsLocked(*stage));
}

TEST_CASE_FIXTURE(Story, "the three senses of completed stay apart")
{
    Win(500001);
    Win(500002);
    // Puts third place on a stage that was won. Its availability does not change, but
    // IsStageCompleted goes by the place and now says no.
    Statistics::stageSaves().SetFinishRankOnStage(500001, 3);
    CHECK(StagesAvailability::IsCompleted(Stage(500001)));
    CHECK_FALSE(StageUtils::IsStageCompleted(500001));
    CHECK(StageUtils::IsStageCompleted(500002));
    CHECK(Statistics::stageSaves().GetFinishRankOnStage(500002) == 1);

    WinChapter(5000);
    CloseRewards();
    Statistics::stageSaves().ClearEntry(500004, true);
    CHECK(StagesAvailability::IsCompleted(Stage(500004)));
    CHECK_FALSE(story().IsChapterCompleted(5000));
}

TEST_CASE_FIXTURE(Story, "the best place stays")
{
    // Place driven, then place kept: -1 stands for no place and never replaces one, 4 does not
    // replace 3, but 2 does. Before any finish, 0 is kept.
    const struct { int place, kept; } races[] = {{-1, 0}, {3, 3}, {4, 3}, {2, 2}, {-1, 2}};
    for (const auto& [place, kept] : races)
    {
        ChapterManager::UpdateFinishRank(place, 500001);
        CHECK(Statistics::stageSaves().GetFinishRankOnStage(500001) == kept);
    }
}

TEST_CASE_FIXTURE(Story, "a side campaign opens with its stage of the story")
{
    CHECK(CampaignsManager::IsEnabled(CampaignsIds::FREE));
    CHECK(CampaignsManager::GetCampaignLockDescription(CampaignsIds::RANDOM) == "Win race 4 of chapter 1");
    CHECK_FALSE(CampaignsManager::IsEnabled(CampaignsIds::RANDOM));
    Win(500004);
    CHECK(CampaignsManager::IsEnabled(CampaignsIds::RANDOM));
    CHECK_FALSE(CampaignsManager::IsEnabled(CampaignsIds::MONO_ID(pico)));
}

TEST_CASE_FIXTURE(Story, "losses make the newest chapter easier, and nothing else")
{
    const auto ratio = [](int stageId, RaceType type = RaceType::Race)
    {
        return DifficultyCompensatorProxy::CompensateAICopyRatio(type, Stage(stageId));
    };
    CampaignsManager::CreateRaceMetaWrapper(CampaignsIds::STORY, Stage(500001))->StartRace();
    // Each restart of the race counts as a loss, yet the ratio must stay at 1 while the race is
    // being repeated. The easier 0.85 shows once the game has been started again.
    for (int restarts = 0; restarts < 3; ++restarts)
    {
        REQUIRE(RunUntil<RacePlayState>(10));
        CHECK(ratio(500001) == 1);
        RestartRace();
    }
    Restart();
    CHECK(ratio(500001) == doctest::Approx(0.85));
    CHECK(ratio(500005) == 1);                         // a knockout
    CHECK(ratio(500101) == 1);
    CHECK(ratio(500001, RaceType::RandomRace) == 1);

    // Works on the live coefficient, so losses and wins can be counted without driving. Twenty
    // losses give 15 extra seconds, the first win takes them all back, and the next one makes the
    // limit a second shorter.
    DifficultyCompensatorCoeff& solo = Service<DifficultyCompensatorProxy>().coeffs.at(StageType::SoloRace);
    const auto seconds = [] { return DifficultyCompensatorProxy::CompensateRaceTime(RaceType::Race, Stage(500002)); };
    for (int losses = 0; losses < 20; ++losses)
        solo.Fail();
    CHECK(seconds() == 15);
    solo.Win();
    CHECK(seconds() == 0);
    solo.Win();
    CHECK(seconds() == -1);
}

TEST_CASE_FIXTURE(Story, "each kind of race keeps its own difficulty, always in the same place")
{
    // Returns a reference, so that the values set below reach the service itself, and asks for the
    // service on each call, since a restart comes in between.
    const auto coeffs = []() -> auto& { return Service<DifficultyCompensatorProxy>().coeffs; };
    for (const auto& row : BaseModel::QueryAll<CompensatorCoeffMetaVask>())
        CHECK_MESSAGE(coeffs().contains(row.stageType), ToString(row.stageType), " has no place in DifficultyCompensatorSaveData::stageTypes");
    float value = 0;
    // Each type gets a value of its own, -1, -2 and so on in the order of the container. Counting
    // down again in that order after the restart shows any two that were swapped.
    for (auto& [type, coeff] : coeffs())
        coeff.SetState({.value = --value, .counter = 1});
    Service<DifficultyCompensatorProxy>().Save();
    Restart();
    value = 0;
    for (const auto& [type, coeff] : coeffs())
        CHECK_MESSAGE(coeff.GetState().value == --value, ToString(type));

    using enum StageType;
    const auto& stored = Record<DifficultyCompensatorSaveData>().states;
    // The place in the stored list is all that tells the types apart: SoloRace is 0 and Points is
    // 5. Changing this order would hand the values in existing saves to the wrong kinds of race. A
    // type without a place must throw, not share one.
    for (size_t place = 0; const StageType type : {SoloRace, Race, Knockout, Duel, CleanRide, Points})
        CHECK_MESSAGE(stored.at(place++).value == coeffs().at(type).GetState().value, ToString(type));
    CHECK_THROWS(DifficultyCompensatorSaveData::StageTypeToIndex(Drift));
}
