/*
 * Checks the game's rules on data small enough to work out by hand, from stage difficulty and
 * rewards to upgrades, timers and offers. Where a rule looks something up in a table, a test can
 * swap that table for a few JSON rows through TestTable, and the rule then finds them by its
 * normal lookup. The tables, the tuning and the last race type are shared state, so a swapped
 * table must be reloaded before other tests use it. Other tests work on the loaded game tables, on
 * plain structs or on a TestProfile. Many are lists of cases run in a loop, where INFO or CAPTURE
 * names the case that failed.
 */
#include "core/Service.h"
#include "core/TimeTracker.h"
#include "data/records/CustomisationRecords.h"
#include "data/records/EconomyRecords.h"
#include "data/records/StoryRecords.h"
#include "data/records/UpgradeRecords.h"
#include "data/rules/StageRules.h"
#include "data/texts/LocDB.h"
#include "data/tuning/GlobalParams.h"
#include "data/tuning/Tuning.h"
#include "economy/Economy.h"
#include "persistence/LocalNotificationsSaveData.h"
#include "persistence/RestReward.h"
#include "race/Race.h"
#include "race/StageModifiers.h"
#include "race/spare/GoldTime.h"
#include "support/Profile.h"
#include "vehicle/CarBaseDesc.h"
#include <doctest/doctest.h>

// Fills a table for one test; the game's own comes back at the end.
template<class T>
struct TestTable
{
    explicit TestTable(std::string_view rows)
    {
        std::string error;
        // The rows come without the outer object, which is added here; the doubled braces are how
        // fmt writes a single one. Rows that can't be taken end the test at once with the error
        // text, so no check runs against the wrong data.
        REQUIRE_MESSAGE(TableOf<T>().Overwrite(fmt::format(R"({{"m_database":[{}]}})", rows), error), error);
    }
    // Reloads all tables, not just T, and runs on a failed REQUIRE too, because the stack unwinds.
    // Two TestTables can live side by side, but when one goes out of scope the rows of the other
    // are gone as well.
    ~TestTable() { LoadTables(); }
};

TEST_CASE("rivals grow weaker when the player's car is better than the stage asks for")
{
    TestTable<RivalsDifficultyMultiplierMeta> table(R"({"ratingDeltaMin":1,"ratingDeltaMax":10,"multiplierPerPoint":0.5},
        {"ratingDeltaMin":11,"ratingDeltaMax":50,"multiplierPerPoint":0.2}, {"ratingDeltaMin":-20,"ratingDeltaMax":-1,"multiplierPerPoint":1})");
    // Each point of difference earns the multiplier of the band it lies in, and the sum is a
    // percentage. For 20, ten points at 0.5 and ten at 0.2 make 7, so 0.07. For 80 the points past
    // 50 add nothing: 5 + 40 * 0.2 = 13. Negative differences count from zero downwards and also
    // give a positive result, with -30 stopping at the 20 points of its band.
    const struct { int difference; float weakness; } cases[] = {
        {0, 0}, {5, 0.025f}, {20, 0.07f}, {80, 0.13f}, {-5, 0.05f}, {-30, 0.2f},
    };
    for (const auto& c : cases)
    {
        INFO(c.difference);
        CHECK(CalculateRivalsWeaknessModifier(c.difference) == doctest::Approx(c.weakness));
    }
}

TEST_CASE("a stage is called easy or hard by the difference of ratings")
{
    // The last two cases list the high band first, so they show that a difference outside all
    // bands goes to the nearest end by range and not by place in the table: -900 gets row 2, which
    // holds -100 to 9.
    const struct { const char* name; const char* bands; int difference; int band; } cases[] = {
        {"inside",      R"({"m_id":1,"ratingDeltaMin":-100,"ratingDeltaMax":-10},{"m_id":2,"ratingDeltaMin":10,"ratingDeltaMax":100})", 12, 2},
        {"in a gap",    R"({"m_id":1,"ratingDeltaMin":-100,"ratingDeltaMax":-10},{"m_id":2,"ratingDeltaMin":10,"ratingDeltaMax":100})", 0, 1},
        {"far below",   R"({"m_id":1,"ratingDeltaMin":10,"ratingDeltaMax":100},{"m_id":2,"ratingDeltaMin":-100,"ratingDeltaMax":9})", -900, 2},
        {"far above",   R"({"m_id":1,"ratingDeltaMin":10,"ratingDeltaMax":100},{"m_id":2,"ratingDeltaMin":-100,"ratingDeltaMax":9})", 900, 1},
    };
    for (const auto& c : cases)
    {
        INFO(c.name);
        // Made inside the loop, so each case gets its own bands and the tables are reloaded before
        // the next one.
        TestTable<StageDifficultyMeta> table(c.bands);
        CHECK(GetDifficulty(500 + c.difference, 500)->id() == c.band);
        // A third argument that is the id of a row wins over the ratings. The 3 below matches no
        // row, and the choice falls back to the bands.
        CHECK(GetDifficulty(500 + c.difference, 500, 2)->id() == 2);
        CHECK(GetDifficulty(500 + c.difference, 500, 3)->id() == c.band);
    }
}

TEST_CASE("a stage without a rating takes it from its chain and the next one")
{
    TestTable<RaceChainMetaVask> chains(R"({"m_id":5000,"requiredRating":20},{"m_id":5001,"requiredRating":42})");
    // The step to the next chain is shared out in whole numbers, and a stage gets it once for each
    // stage before it: order 4 in chain 5000 is 20 + 3 * 4 = 32. Chain 5001 has no next one, so
    // its stages keep 42. A stage's own rating wins, here 77, while -1 stands for none; XRace
    // hands that -1 back as it is, and a chain that isn't in the table gives 0.
    const struct { int chain, order, own; RaceType race; int rating; } cases[] = {
        {5000, 1, -1, RaceType::Race, 20},     {5000, 4, -1, RaceType::Race, 32},   // 22 / 5 is 4 for each stage
        {5001, 4, -1, RaceType::Race, 42},     {5000, 4, 77, RaceType::Race, 77},
        {5000, 4, -1, RaceType::XRace, -1},    {4999, 2, -1, RaceType::Race, 0},
    };
    for (const auto& c : cases)
    {
        CAPTURE(c.chain);
        CAPTURE(c.order);
        const StageMetaVask stage{.order = c.order, .raceChainId = c.chain, .requiredRating = c.own};
        CHECK(GetValidRequiredRating(&stage, c.race) == c.rating);
    }
}

TEST_CASE("which stages are open from the start")
{
    // Chain and order decide together: in chain 1050 the first stage is open and the second is
    // not, while chain 3010 is open even at order 5. Being first is not enough either, as 5000 and
    // 4001 show.
    const struct { int chain, order; bool open; } cases[] = {
        {0, 1, true}, {1050, 1, true}, {1050, 2, false}, {3010, 5, true}, {5000, 1, false}, {4001, 1, false},
    };
    for (const auto& c : cases)
    {
        INFO(c.chain);
        CHECK(StageMetaVask{.order = c.order, .raceChainId = c.chain}.isInitiallyUnlocked() == c.open);
    }
}

TEST_CASE("ranks for time and drifting")
{
    StageMetaVask stage;
    stage.raceTimeSetup = {.goldTime = 60, .deltaTime = 5, .m_extraTime = 2};
    // The limit is the sum of all three times, 60 + 5 + 2 = 67, and reaching it exactly still
    // counts. -1 means no rank.
    CHECK(GetFinishRankForTime(stage, 67) == 1);
    CHECK(GetFinishRankForTime(stage, 67.01f) == -1);
    // Pushes the limit below zero, to 60 + 5 - 100 = -35, so no finish can be quick enough.
    stage.raceTimeSetup.m_extraTime = -100;
    CHECK(GetFinishRankForTime(stage, 0.1f) == -1);

    stage.driftScoreSetup = {.goldScore = 300, .silverScore = 200, .bronzeScore = 100};
    // Each threshold belongs to the better rank, and points are compared unrounded: 299.5 is still
    // silver.
    const std::pair<float, int> ranks[] = {{99, -1}, {100, 3}, {199, 3}, {200, 2}, {299.5f, 2}, {300, 1}};
    for (const auto& [points, rank] : ranks)
        CHECK(GetFinishRankForDriftPoints(stage, points) == rank);

    // 12 * 0.5 would be 6, but the last argument caps the size of the change at 4.
    CHECK(GetModifiedValue(-12, 0, 0.5f, 4) == 4);      // the sign is the step's, not the difference's
    CHECK(GetModifiedValue(-12, 0, -0.5f, 4) == -4);
}

TEST_CASE("a stage gives time and takes traffic by how the car compares with it")
{
    REQUIRE(LoadTuning());
    const TestTable<PlayerCarMetaVask> cars(R"({"m_id":1,"baseRating":100})");
    // One row, for the solo stages of the cases below. The penalty steps apply when the car is
    // rated below the stage, the bonus steps when it is above.
    const TestTable<SoloStagesDifficultyModsMeta> mods(R"({"stageType":2,"bonusTimeModStep":-0.25,"penaltyTimeModStep":0.5,
                                                           "bonusTrafficModStep":0.002,"penaltyTrafficModStep":-0.002})");
    // Static state that stays set after this test. GetModifiedTrafficSectors is given no race
    // type, unlike GetGoldTimeWithExtra.
    RaceContextData::lastRaceType = RaceType::Race;
    // The car is rated 100. Against 103 it is 3 points short: 60 + 3 * 0.5 = 61.5 gives 61, and
    // traffic is 0.015 - 3 * 0.002 = 0.009. Against 95 it is 5 ahead: 60 - 5 * 0.25 = 58.75 gives
    // 58, and traffic rises to 0.025. Against 300 the time would grow by 100 but stops at 60 more.
    const struct { const char* name; StageType type; int rating, goldTime; float density; } cases[] = {
        {"a weak car", StageType::SoloRace, 103, 61, 0.009f},
        {"a strong car, rounded down", StageType::SoloRace, 95, 58, 0.025f},
        {"far too weak: within bounds, and half of the traffic stays", StageType::SoloRace, 300, 120, 0.0075f},
        {"far too strong: within bounds", StageType::SoloRace, 10, 37, 0.035f},
        {"a kind of stage that stays as it is", StageType::Race, 300, 60, 0.015f},
    };
    for (const auto& c : cases)
    {
        INFO(c.name);
        StageMetaVask stage{.requiredRating = c.rating, .stageType = c.type, .raceTimeSetup = {.goldTime = 60}};
        stage.trafficSectors = {{.oppositeSide = {.trafficDensity = 0.015f}}};
        CHECK(GetGoldTimeWithExtra(stage, 1, RaceType::Race) == c.goldTime);
        CHECK(GetModifiedTrafficSectors(stage, 1).at(0).oppositeSide.trafficDensity == doctest::Approx(c.density));
    }
}

TEST_CASE("the best stage by any measure")
{
    // The rows carry no id of their own; it follows from chain and order as chain * 100 + order,
    // so chain 8, order 1 is 801.
    const TestTable<StageMetaVask> stages(R"({"raceChainId":7,"order":2,"finishDistance":30},
                                             {"raceChainId":8,"order":1,"finishDistance":90},
                                             {"raceChainId":7,"order":1,"finishDistance":50})");
    const auto longer = [](auto* a, auto* b) { return b->finishDistance > a->finishDistance ? b : a; };
    // The inner lambda copies id, because the outer call has already returned when the filter
    // runs.
    const auto ofChain = [](int id) { return [id](const StageMetaVask& stage) { return stage.raceChainId == id; }; };
    CHECK(BaseModel::Aggregate<StageMetaVask>(longer)->id() == 801);
    CHECK(BaseModel::FilteredAggregate<StageMetaVask>(ofChain(7), longer)->id() == 701);
    // With no stage left by the filter there is nothing to compare, and the result is null, which
    // callers have to expect.
    CHECK(BaseModel::FilteredAggregate<StageMetaVask>(ofChain(9), longer) == nullptr);
}

TEST_CASE("a part without its level is left out")
{
    REQUIRE(LoadTables());
    // The ids are read from the game's own tables, so this must come before the wheels are
    // replaced.
    const int first = UpgradeData().wheels.at(0).recordId, second = UpgradeData().wheels.at(1).recordId;
    // The first wheel gets a baseRef for which no level is found, and the second keeps its real
    // one. The arguments are worked out before the constructor runs, so that baseRef still comes
    // from the old table.
    const TestTable<WheelsUpgradeMetaVask> wheels(fmt::format(R"({{"m_id":{},"baseRef":4711}}, {{"m_id":{},"baseRef":{}}})",
                                                              first, second, UpgradeData().wheels.at(1).Get()->baseRef));
    CHECK(!UpgradeData().Get(UpgradeName::Wheels, first));
    CHECK(!UpgradeData().GetByLevel(UpgradeName::Wheels, 1));
    // The second part stays at level 2 and doesn't move up into the gap left by the first.
    CHECK(UpgradeData().Get(UpgradeName::Wheels, second)->upgradeLevel() == 2);
}

TEST_CASE("rewards are scaled, added and cut without touching the tables")
{
    DropReward reward = DropReward::Create(1000, 5, 100, {{"a", 3}});
    reward.SetFarmingRatio(0.5f);
    CHECK(reward.actualCoins() == 500);
    CHECK(reward.actualGold() == 2);                    // halves go to the even number
    // Sets the amount before scaling: 3 * 0.5 = 1.5, which again rounds to the even 2.
    reward.SetGold(3);
    CHECK(reward.actualGold() == 2);

    const DropReward other = DropReward::Create(10, 1, 5, {{"a", 2}, {"b", 1}});
    // Adds the unscaled amounts, and the ratio then applies to the sums: (1000 + 10) * 0.5 = 505
    // coins and (3 + 1) * 0.5 = 2 gold. Experience and items are not scaled, and items of the same
    // name are merged, so a is 3 + 2 = 5.
    reward.Add(other);
    CHECK(reward.ToString() == "DropReward: gold = 2, coins = 505, experience = 105, DropItems[2]]: a[5]b[1], farmingRatio: 0.5");
    // The merge must not write into the reward it reads from.
    CHECK(other.dropItems.items[0].count == 2);

    // A later try keeps its coins but loses experience and items. The items are gone from the
    // reward itself, so anything that needs them has to come first.
    reward.SetFirstTry(false);
    CHECK(reward.actualExperience() == 0);
    CHECK(reward.dropItems.isEmpty());
    CHECK(reward.dropCoins.amount == 1010);

    // Works on the unscaled 1010 coins and rounds up to a multiple of 50, while gold is dropped.
    // The farming ratio comes on top: 350 * 0.5 = 175.
    reward.SetSoftRewardOnly(0.3f);                     // 303, rounded up
    CHECK(reward.dropCoins.amount == 350);
    CHECK(reward.dropGold.amount == 0);
    CHECK(reward.actualCoins() == 175);                 // still scaled, and still a later try
    CHECK(!reward.isFirstTry());
    CHECK(DropReward::Create(10, 1, 0, {{"", 1}, {"fuel", 2}, {"none", 0}}).GetInventoryItems(true).size() == 1);

    // Soft becomes coins and hard becomes gold; drawings and items end up in one list, drawings
    // first.
    const RestReward answer{.soft = 10, .hard = 1, .carDrawings = {{"car_drawing_2", 4}, {"", 1}}, .dropItems = {{"fuel", 2}}};
    CHECK(DropReward::Create(&answer, true).ToString() ==
          "DropReward: gold = 1, coins = 10, experience = 0, DropItems[2]]: car_drawing_2[4]fuel[2], farmingRatio: 1");
    // No answer gives an empty reward, not a failure.
    CHECK(DropReward::Create(nullptr, true).IsEmpty());
}

TEST_CASE("a part moves the car from its weakest form towards its strongest")
{
    REQUIRE(LoadTables());
    CarBaseDesc weakest, strongest;
    weakest.rezoDesc.engine.maxTorque = 100;
    strongest.rezoDesc.engine.maxTorque = 300;
    weakest.rezoDesc.frontSuspension.frontLock = 30;
    strongest.rezoDesc.frontSuspension.frontLock = 40;
    // Set only on the strongest car, to show further down that no part touches this value.
    strongest.rezoDesc.rear1Suspension.stiffness = 1;
    weakest.frontBaseWidth = 1.5f;
    strongest.frontBaseWidth = 1.6f;

    // Starts as a copy of the weakest, since each part adds its own share of the way on top of
    // what is already there.
    CarBaseDesc car = weakest;
    for (const UpgradeName kind : {UpgradeName::Turbo, UpgradeName::Ecu, UpgradeName::PistonBlock, UpgradeName::Exhaust, UpgradeName::Crankshaft,
                                   UpgradeName::Clutch, UpgradeName::Differential, UpgradeName::Gearbox, UpgradeName::Dampers, UpgradeName::AntiRoll,
                                   UpgradeName::Wheels})
    {
        // Level 5 of each kind, so that the shares add up to the whole way from 100 to 300 torque.
        // A missing one stops the test before the pointer is used.
        const IUpgrade* best = UpgradeData().GetByLevel(kind, 5);
        REQUIRE(best);
        best->Apply(car, weakest, strongest);
    }
    CHECK(car.rezoDesc.engine.maxTorque == doctest::Approx(300));        // all kinds together reach it
    CHECK(car.rezoDesc.frontSuspension.frontLock == doctest::Approx(40));
    CHECK(car.rezoDesc.rear1Suspension.stiffness == weakest.rezoDesc.rear1Suspension.stiffness);
    CHECK(car.frontBaseWidth == doctest::Approx(1.6f));
    CHECK(UpgradeData().Get(UpgradeName::Packers).empty());
}

TEST_CASE("an item is on sale for a time")
{
    TestProfile profile;
    StoreItemMetaVask item;
    item.name = "crate";
    item.timeOutMinutes = 90;
    // Called before the timer service exists, to show that this starts nothing and doesn't crash.
    item.StartTimeOutTimer();
    CHECK(!item.DoesTimerExist());                      // without the timer service nothing runs
    NewObject("timers").Add<TimeTracker>();
    // With the service there but no timer started yet, the offer does not count as over.
    CHECK(!item.IsTimeOver());
    item.TryAutoStartTimeOutTimer();
    // Time left is in seconds, 90 * 60 = 5400, under a key made from the item's name. The clock
    // below counts milliseconds, hence 5400'000.
    CHECK(Service<TimeTracker>().GetTimeLeft("StoreItem_crate") == 5400);
    profile.clocks.uptimeMs += 5400'000;
    CHECK(item.IsTimeOver());
}

TEST_CASE("what a record says has its numbers in place")
{
    BoosterMetaVask booster;
    booster.name = "increased_damage";
    booster.type = BoosterType::IncreasedDamageToRivals;
    booster.value = 1.5f;
    // The value is a factor and the text shows the gain in percent: 1.5 reads as 50.
    CHECK(booster.GetDescription().find("50") != std::string::npos);

    PushNoteMetaVask note;
    note.locTitleKey = "ui_low_fuel";                   // no "#": not a key
    // A title always has something to show, so it falls back to the default; a message without a
    // key stays empty.
    CHECK(note.SafeGetTitleString() == LocDB::Get("#locnot_default_title"));
    CHECK(note.SafeGetMessageString().empty());
}

TEST_CASE("offers open when all is as they ask")
{
    const OfferFacts player{.level = 5, .hasSuccessfulPurchases = true, .hasPassedStage = [](int stage) { return stage == 500003; }};
    using Type = SpecialOfferStateConditionType;
    // Values are stored as float but compared as whole numbers, so 5.9 asks for level 5. Stage ids
    // of this size still fit a float exactly, which keeps 500003 and 500004 apart. A type that
    // isn't known doesn't hold the offer back.
    const struct { Type type; float value; bool open; } cases[] = {
        {Type::ExpLevelReached, 5.9f, true}, {Type::ExpLevelReached, 6, false}, {Type::NoSuccessfulPurchases, 0, false},
        {Type::StageIdPassed, 500003, true}, {Type::StageIdPassed, 500004, false}, {Type(77), 0, true},
    };
    for (const auto& c : cases)
    {
        CAPTURE(int(c.type));
        CAPTURE(c.value);
        CHECK(SpecialOfferStateCondition{c.type, c.value}.IsSatisfied(player) == c.open);
    }
}

TEST_CASE("kinds of special races are remembered for this run and the one before")
{
    TestProfile profile;
    auto& races = profile.Get<LocalNotificationsSaveData>();
    races.AddPlayedRaceType(RaceType::XRace);
    // Played twice but kept once, as the size below shows.
    races.AddPlayedRaceType(RaceType::XRace);
    CHECK(races.specialRacesPlayedLastSession.size() == 1);
    // Moves what was played so far to the run before and starts an empty one. XRace is therefore
    // still reported after the first call and gone after the second, when MonoRace takes its
    // place.
    races.NewSession();
    races.AddPlayedRaceType(RaceType::MonoRace);
    CHECK(races.GetUniqueRacesPlayed() == std::set{RaceType::XRace, RaceType::MonoRace});
    races.NewSession();
    CHECK(races.GetUniqueRacesPlayed() == std::set{RaceType::MonoRace});
}

TEST_CASE("the nitro bar's bands")
{
    const auto band = [](float from, float to, float power) { NitroSetupMeta b; b.fromPercent = from; b.toPercent = to; b.nitroPower = power; return b; };
    // The last two bands overlap on purpose: 0.95 lies in both, and the one with power 3 has to
    // win. Between 0.3 and 0.5 there is a gap.
    const std::vector<NitroSetupMeta> bands{band(0, 0.3f, 1), band(0.5f, 1, 2), band(0.9f, 1, 3)};
    CHECK(GetMaxSetupForRatio(bands, 0.95f).nitroPower == 3);
    CHECK(GetMaxSetupForRatio(bands, 0.6f).nitroPower == 2);
    CHECK(GetMaxSetupForRatio(bands, 0.4f).nitroPower == 1);             // in no band: the first
}

TEST_CASE("which parts fit on the car")
{
    BodyPartItem part;
    part.partType = BodyPartType::Spoiler;
    part.exceptedParts = {12};
    // Has the id that the spoiler excludes, so the spoiler fits on a bare car but not next to this
    // roof. It is passed as a pointer and a count of one, and has to outlive the call.
    const BodyPartHolder roof{BodyPartType::Roof, 12};
    CHECK(part.IsSuitableForCurrentType(BodyPartType::Spoiler, {}));
    CHECK(!part.IsSuitableForCurrentType(BodyPartType::Spoiler, {&roof, 1}));
    // A manual blocker rules the part out even with nothing else on the car.
    part.blocker = Blocker{.blockType = BlockType::Manual};
    CHECK(!part.IsSuitableForCurrentType(BodyPartType::Spoiler, {}));
    // A changed hash would no longer match the stored models, so this value has to stay.
    CHECK(TypeID("A").id == 0xca2e9442);                // the hash that car models were stored with
}
