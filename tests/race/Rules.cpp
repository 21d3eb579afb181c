// Rules of races that need no road.
#include "PlainTuning.h"
#include "data/records/CarRecords.h"
#include "race/CurrentLevelData.h"
#include "race/RaceManager.h"
#include "race/RivalSelection.h"
#include "race/RubberBanding.h"
#include "race/modes/BaseRace.h"
#include "support/Profile.h"
#include <doctest/doctest.h>

TEST_CASE("who is ahead")
{
    // Half a centimetre counts as side by side, and then the places held so far decide. Without
    // this margin two cars abreast would swap places at every tremor.
    const struct { const char* name; int placeA; float a; int placeB; float b; bool ahead; } cases[] = {
        {"further along the road",     2, 900, 1, 850,      true},
        {"further back",               1, 850, 2, 900,      false},
        {"side by side keeps places",  1, 900, 2, 900.005f, true},
        {"two centimetres are enough", 1, 900, 2, 900.02f,  false},
    };
    for (const auto& c : cases)
    {
        INFO(c.name);
        CHECK(IsAhead({.position = c.placeA}, c.a, {.position = c.placeB}, c.b) == c.ahead);
    }
}

TEST_CASE("a rival who leads by too much waits less when the player closes in, but only who is hunted flees")
{
    // The base is the first number less the second, 20 - 60 = -40, and below zero means too far
    // ahead. Closing in at -3 shrinks this to -22, and at -10 it ends at 0 instead of turning into
    // flight.
    CHECK(GetBehindPlan(20, 60, 0, false) == -40);
    CHECK(GetBehindPlan(20, 60, -3, false) == -22);
    CHECK(GetBehindPlan(20, 60, -10, false) == 0);
    // The same approach with the last argument set: the result jumps to 180, as if the rival were
    // far behind its plan, and so it flees.
    CHECK(GetBehindPlan(20, 40, -10, true) == 180);
    CHECK(GetBehindPlan(20, 150, -10, true) == 0);     // or nobody who fell back would see him again
    // Already behind its plan, -30 + 60 = 30, so the player's approach changes nothing.
    CHECK(GetBehindPlan(-30, -60, -10, false) == 30);
}

TEST_CASE("a rival ahead of its plan loses throttle, but not at the end of the race")
{
    const PlainTuning tuning;
    // The loss grows evenly up to half the throttle at 70 m too far ahead: 35 m cost 0.25, and 200
    // m no more than 70 do. At 0.8 of the race the correction is off, however far ahead the rival
    // is.
    const struct { float behindPlan, progress, lost; } cases[] = {
        {10, 0.5f, 0}, {0, 0.5f, 0}, {-35, 0.5f, 0.25f}, {-70, 0.5f, 0.5f}, {-200, 0.5f, 0.5f}, {-70, 0.8f, 0},
    };
    for (const auto& c : cases)
    {
        INFO(c.behindPlan, " m behind at ", c.progress);
        CHECK(ThrottleCorrection(c.behindPlan, c.progress) == doctest::Approx(c.lost));
    }
}

TEST_CASE("a rival far behind its plan finds more power")
{
    // Being ahead never weakens the engine here, since ThrottleCorrection sees to that side. The
    // power starts to grow only beyond 0, and goes on growing past 30.
    CHECK(CatchUpPower(-50) == 1);
    CHECK(CatchUpPower(0) == 1);
    CHECK(CatchUpPower(30) > 1.2f);
    CHECK(CatchUpPower(500) > CatchUpPower(30));
}

TEST_CASE("rubber banding by a table: the last row that applies, blended towards the next")
{
    // A row applies once both its lead and its progress are reached. A lead of 3 s is half way
    // from the second row to the third, so the throttle is (1 + 0.6) / 2 = 0.8 and the nitro is
    // off already. At progress 0.3 the third row is not open yet, and the second holds unblended.
    const std::vector<RubberBandingTableData> table{
        {.fromPercent = 0, .fromSeconds = 0, .maxThrottle = 1, .useNitro = true},
        {.fromPercent = 0.1f, .fromSeconds = 2, .maxThrottle = 1, .useNitro = true},
        {.fromPercent = 0.5f, .fromSeconds = 4, .maxThrottle = 0.6f, .useNitro = false},
    };
    const struct { const char* name; float lead, progress; std::optional<float> throttle; bool nitro; } cases[] = {
        {"behind the player no row applies",   -1, 0.9f, {},   false},
        {"half way between two rows",          3,  0.9f, 0.8f, false},
        {"the next row is for later",          3,  0.3f, 1,    true},
        {"beyond the last row",                9,  0.9f, 0.6f, false},
    };
    for (const auto& c : cases)
    {
        INFO(c.name);
        const auto data = TableBasedRubberBanding::GetCurrentData(table, c.lead, c.progress);
        // REQUIRE, because the code below reads both optionals and may do so only if they agree.
        REQUIRE(data.has_value() == c.throttle.has_value());
        if (data)
        {
            CHECK(data->maxThrottle == doctest::Approx(*c.throttle));
            CHECK(data->useNitro == c.nitro);
        }
    }
}

TEST_CASE("a strong car meets rivals who plan to stay behind, a weak one rivals who wait far ahead")
{
    const PlainTuning tuning;
    const RivalsBehaviourModelMeta model{.targetCurve = AnimationCurve::Linear(0, 10, 1, 20)};
    // The curve begins at 10, and the shift is added to it. Ten points too few raise it by 40, ten
    // too many lower it by just 5, and it stays between 30 down and 300 up for any difference,
    // however large.
    const struct { int ratingDelta; float shift; } cases[] = {{0, 0}, {-10, 40}, {10, -5}, {1000, -30}, {-1000, 300}};
    for (const auto& c : cases)
    {
        INFO(c.ratingDelta);
        CHECK(RatingUtility::GetTunedRubberTargetCurve(model, c.ratingDelta).Evaluate(0) == doctest::Approx(10 + c.shift));
    }
}

TEST_CASE("rivals drive cars that fit the stage")
{
    REQUIRE(LoadTables());
    StageMetaVask stage{.requiredRating = 100};                // takes cars from 66 to 133
    const auto ids = [&](bool restrict) { return RivalCarsSpawnFilter(stage).GetFilteredIds(restrict); };
    const std::vector<int> fitting = ids(false);
    CHECK(fitting.size() > 2);
    for (const RivalCarMetaVask& car : BaseModel::QueryAll<RivalCarMetaVask>())
    {
        INFO(car.name);
        // It is enough that the two ranges touch: a car for 40 to 70 fits, since 70 reaches 66.
        CHECK((std::ranges::find(fitting, car.id()) != fitting.end()) == (car.minRating <= 133 && car.maxRating >= 66));
    }
    stage.acceptedRivalCarBodyTypes = {CarBodyType::Muscle};
    // The body types count only when the filter is asked to restrict.
    CHECK(ids(false) == fitting);
    CHECK(ids(true).size() < fitting.size());
    stage.acceptedRivalCarBodyTypes = {CarBodyType::SUV};      // there are none
    // When no car has an accepted body the restriction is dropped, since a stage without rivals
    // could not be raced.
    CHECK(ids(true) == fitting);
    // A forced car replaces the whole choice, even with the body types above still set.
    stage.aiForceCarId = 3;
    CHECK(ids(true) == std::vector{3});
}

TEST_CASE("who has to race in a certain way is dealt anew at each try, but in order in a knockout")
{
    REQUIRE(LoadTables());
    ForceRivalsBehaviourModelMeta forced;
    // Eight models for five rivals, so a deal can differ in who is left out as well as in the
    // order.
    for (int model = 1; model <= 8; ++model)
        forced.rivals.emplace_back().recordId = model;
    const auto deal = [&](StageType kind, int attempt)
    {
        forced.stageType = kind;
        TableOf<ForceRivalsBehaviourModelMeta>().Fill({forced});
        // The same seed before each deal, so a difference between two tries can come only from the
        // attempt number.
        Random::Seed(1);                               // of the stage
        CurrentLevelData::attempt = attempt;
        StageMetaVask stage{.stageType = kind, .rivalsData = std::vector<RivalData>(5)};
        ForceBehaviourModels(stage);
        std::vector<int> models;
        for (const RivalData& rival : stage.rivalsData)
            models.push_back(rival.modelMeta.recordId);
        return models;
    };
    CHECK(deal(StageType::Race, 1) != deal(StageType::Race, 2));
    CHECK(deal(StageType::Knockout, 1) == std::vector{1, 2, 3, 4, 5});
    // The attempt and the table are global. Both are put back, or later tests would meet the
    // single row that Fill has left.
    CurrentLevelData::attempt.reset();
    REQUIRE(LoadTables());
}

TEST_CASE("only a car that the player owns has a rating")
{
    REQUIRE(LoadTables());
    // Has to live through the checks: the ratings are looked up among the cars that this profile
    // owns.
    const TestProfile profile;
    const int first = BaseModel::GetById<PlayerCarMetaVask>(36)->baseRating;
    CHECK(RatingUtility::GetCarRating(36) == first);
    // -1 stands for no rating, so callers must not reckon with it as if it were a very weak car.
    CHECK(RatingUtility::GetCarRating(52) == -1);              // only ever lent
    CHECK(RatingUtility::GetBestCarRating() == first);
}

TEST_CASE("a stage that is no race")
{
    // The whole message is compared, so it has to name the stage type in words and not as a
    // number.
    CHECK_THROWS_WITH(MakeRace(StageType::TimedEvent), "Cannot find race type for stage TimedEvent");
}
