/*
 * Pins how numbers, texts and tables turn into campaigns, chapters and stages. The first cases are
 * plain arithmetic and parsing and need no game; the later ones run inside a Game and read its
 * tables. There the chapters' order is worked out from their links, and a wrapper lays a kind of
 * race over a stage's record without changing it. The case that fills the chapters' table with its
 * own records puts the real ones back at its end.
 */
#include "campaign/CampaignEvents.h"
#include "campaign/StageMetaWrapper.h"
#include "campaign/StageUtils.h"
#include "campaign/model/CampaignModel.h"
#include "campaign/model/XRace.h"
#include "core/Service.h"
#include "flow/Game.h"
#include "support/Stages.h"

TEST_CASE("a chapter's number tells its campaign")
{
    // Most chapters fall to their thousand, as 5012 to 5000, but 1100 and 4020 are campaigns
    // themselves while 1101 and 4500 are not. A number that belongs to none gives -1.
    const struct { int chapter, campaign; } cases[] = {
        {5012, 5000}, {1100, 1100}, {1101, 1000}, {4020, 4020}, {4500, 4000}, {7995, 7000}, {10005, 10000}, {999, -1}, {6000, -1},
    };
    for (const auto& [chapter, campaign] : cases)
        CHECK(CampaignsIds::ChapterIdToCampaignIdFast(chapter) == campaign);
    // The last two digits of a stage count within its chapter, so 500312 lies in 5003. By that
    // rule 99903 would lie in 999, but it is counted to 5000.
    CHECK(CampaignsIds::GetChapterIdFromStageId(99903) == 5000);
    CHECK(CampaignsIds::GetChapterIdFromStageId(500312) == 5003);
    CHECK(CampaignsIds::IsSpecialRaceStageId(300105));
    CHECK_FALSE(CampaignsIds::IsSpecialRaceStageId(500105));
}

TEST_CASE("a campaign is called by its kind of race")
{
    const struct { int campaign; std::string name, tag; } cases[] = {
        {5000, "Story", "#story_race"}, {3000, "RandomRace", "#random_race"},
        {CampaignsIds::X_ID(51), "XRace", "#xrace"}, {CampaignsIds::MONO_ID(36), "MonoRace", "#mono_race"},
        {9000, "FreeRace", "#free_race"}, {10000, "FreeRide", "#free_ride"},
        {7001, "TimedEvent", "#timed_event"}, {8000, "Multiplayer", "#multiplayer"},
        {999, "Tutorial", "Invalid"}, {6000, "Invalid", "Invalid"},
    };
    for (const auto& [campaign, name, tag] : cases)
    {
        CHECK(CampaignsIds::GetName(campaign) == name);
        CHECK(CampaignsIds::GetTag(campaign) == tag);
    }
}

TEST_CASE("stages named in texts")
{
    // Chapter and order join as 5003 * 100 + 2 = 500302, and spaces or a plus sign do no harm. In
    // "[2:5]" the chapter counts from one, hence 105. The last text has well-formed numbers, but
    // their product would overflow an int, so it must give -1 too.
    const struct { const char* text; int id; } cases[] = {
        {"5003_2", 500302}, {" 5003 _ +2", 500302}, {"[2:5]", 105}, {"[[105]]", 105}, {"1_2_3", -1}, {"", -1}, {"[]", -1}, {"12x", -1},
        {"2000000000_1", -1},
    };
    for (const auto& c : cases)
    {
        INFO(std::string(c.text));
        CHECK(StageUtils::ParseStageId(c.text) == c.id);
    }
    // The numbers are compared as numbers: 10 comes after 9, though as text it would come before.
    // Words in front and doubled spaces do not count.
    CHECK(StageUtils::GetStageFileSortKey("Stage 2-10.json") > StageUtils::GetStageFileSortKey("Old Stage  2-9"));
    CHECK(StageUtils::GetStageFileSortKey("Stage 1-10") < StageUtils::GetStageFileSortKey("Stage 2-9"));
    CHECK_FALSE(StageUtils::GetStageFileSortKey("Stage1-1"));
}

TEST_CASE_FIXTURE(Game, "chapters follow their links, not the table")
{
    // Makes a record with no more than the links need: its id, its campaign, and the chapter and
    // stage that unlock it.
    const auto chain = [](int id, int after, int stage = 0)
    {
        RaceChainMetaVask record;
        record.m_id = id;
        record.campaignId = CampaignsIds::ChapterIdToCampaignIdFast(id);
        record.unlock = {after, stage};
        return record;
    };
    const std::vector<RaceChainMetaVask> real = BaseModel::QueryAll<RaceChainMetaVask>();
    // The rows are out of order, so that the table's order cannot pass for the links'. 5000, 5003
    // and 5001 form the circle, which is cut before 5000: that one has no predecessor, and 5001 is
    // the third of 3. 5002 waits for a stage as well and stays outside the chain, at 0 of 3.
    TableOf<RaceChainMetaVask>().Fill({chain(5001, 5003), chain(5002, 5003, 500305), chain(5003, 5000), chain(5000, 5001),
                                       chain(4009, 4002), chain(4005, -1), chain(4002, 4005)});
    const CampaignModel story(CampaignsIds::STORY);    // whose links run in a circle
    CHECK(story.GetChaptersProgressString(5001) == "3/3");
    CHECK(story.GetChaptersProgressString(5002) == "0/3");
    CHECK(story.GetNextChapterId(5000) == 5003);
    CHECK(story.GetPrevChapterId(5000) == -1);
    CHECK(story.GetNextChapterId(5002) == -1);
    CHECK(NewObject("x").Add<XRace>().GetXRaceCarIds() == std::vector{5, 2, 9});
    TableOf<RaceChainMetaVask>().Fill(real);
}

TEST_CASE_FIXTURE(Game, "the same stage, offered in two ways")
{
    const StageMetaVask& stage = *StageUtils::GetStageMeta(103701);
    const CarClassAcceptance inTable = stage.carClassAcceptance;
    const auto plain = std::make_shared<StageMetaWrapper>(stage);
    // The kind of race and the car belong to this wrapper. The record in the table is shared, so
    // it must read the same afterwards.
    const auto mono = std::make_shared<StageMetaWrapper>(stage, RaceType::MonoRace, 3);
    CHECK(plain->IsLocked());
    CHECK(plain->hardcodedCarId() == -1);
    CHECK_FALSE(mono->IsLocked());
    CHECK(mono->hardcodedCarId() == 3);
    CHECK(mono->campaignId() == 1003);
    CHECK(stage.carClassAcceptance == inTable);
    CHECK(stage.hardcodedCarId != 3);
    // Here the car comes from the campaign's number, 1037 - 1000 = 37.
    CHECK(CampaignsManager::CreateRaceMetaWrapper(1037, stage)->hardcodedCarId() == 37);
    CHECK(mono->showEasyDrive());
    for (const auto& [type, isOffered] : {std::pair(StageType::Police, false), {StageType::Elimination, false}, {StageType::Drift, true}})
        CHECK(StageMetaWrapper(*StageUtils::GetStageMeta(FirstStage(type)), RaceType::RandomRace).showEasyDrive() == isOffered);

    int announced = 0;
    const Subscription selected = GlobalEventSystem<StageSelectedEvent>::Subscribe([&announced](auto&) { ++announced; });
    plain->Select();
    CHECK(announced == 1);
    CampaignsManager::SelectRace(plain);
    // The count goes on from 1, so SelectRace announces the stage twice.
    CHECK(announced == 3);
}

TEST_CASE_FIXTURE(Game, "what the tables say of stages")
{
    CHECK(StageUtils::GetStageCaptionForNavigation(1037, 2) == "One-make race - Kestrel");
    CHECK(StageUtils::GetFirstStage(CampaignsIds::STORY, StageType::Police, true)->id() == FirstStage(StageType::Police));
    const StageUtils::CountryFilters roads = StageUtils::GetCurrentCountryFilters().value();
    CHECK(roads.at(CountryPointType::Canada).size() > roads.at(CountryPointType::Texas).size());
    CHECK(roads.at(CountryPointType::Canada).back() == roads.at(CountryPointType::Texas).back());
    CHECK(XRace::GetNextStage(*StageUtils::GetStageMeta(405101)) == StageUtils::GetStageMeta(405102));
    // The last stage has no next one, and the search must not run on beyond it.
    CHECK_FALSE(XRace::GetNextStage(*StageUtils::GetStageMeta(405114)));
    CHECK(errors == 0);
}
