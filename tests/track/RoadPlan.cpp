/*
 * Plans the roads of the stages as bare curves and measures whether they keep clear of themselves.
 * A Course chains the curves that a TrackDataProvider hands out, each starting where the last one
 * ended, and keeps points of the middle line for comparing distances. The same data and seed go in
 * as for the stage itself. The last case uses the curves directly, to see where the land beside
 * them comes to lie.
 */
#include "data/Database.h"
#include "data/records/StageRecords.h"
#include "data/rules/StageRules.h"
#include "engine/Scene.h"
#include "track/level/LevelTrack.h"
#include "track/road/TrackDataProvider.h"
#include <doctest/doctest.h>

// Roads are laid here without anything to see or to drive on, so that there can be thousands of kilometres.
namespace
{
struct Course
{
    std::vector<std::shared_ptr<const BentCurve>> curves;
    std::vector<Vector2> middle;               // seen from above, each 25 m
    float landReach = 0;                       // metres

    Course(const TrackData& data, float length)
    {
        TrackDataProvider provider(data);
        // Whole curves are laid, so the road may end somewhat beyond the length that was asked
        // for.
        for (float laid = 0; laid < length;)
        {
            const TrackDataProvider::Curve next = provider.GetNext();
            const CurveEnd start = curves.empty() ? CurveEnd() : curves.back()->end();
            curves.push_back(std::make_shared<BentCurve>(start, next.shape, next.length, BendSettings{.room = next.room}));
            // Segments are 0.25 m apart, so every hundredth is 25 m from the last.
            for (size_t i = 0; i < curves.back()->segments().size(); i += 100)
                middle.push_back(FromAbove(curves.back()->segments()[i].position));
            laid += next.length;
            landReach = next.room.reach;
        }
    }

    static Vector2 FromAbove(Vector3 point) { return {point.x, point.z}; }

    // Metres between the nearest places that are at least `apart` from each other along the road.
    float Nearest(float apart) const
    {
        // 200 m make 8 steps: points fewer than 8 apart in the list are not compared, as
        // neighbours on the road are of course near each other.
        const size_t steps = size_t(apart / 25);
        // Squares are compared and the root is taken once at the end, since 100 km give 4000
        // points and some 8 million pairs. A road shorter than `apart` has no pairs and yields a
        // huge number, which passes the checks.
        float nearest = std::numeric_limits<float>::max();
        for (size_t i = steps; i < middle.size(); ++i)
            for (size_t k = 0; k + steps <= i; ++k)
                nearest = std::min(nearest, Dot(middle[i] - middle[k], middle[i] - middle[k]));
        return std::sqrt(nearest);
    }

    void CheckThatItIsClear() const
    {
        constexpr float hairpin = 200, sampling = 12;          // metres
        CHECK(Nearest(hairpin) > 50);
        // With a reach of 100 m, places 700 m or more apart along the road must be over 188 m from
        // each other. The 12 m allow for the nearest spot falling between two samples.
        CHECK(Nearest(7 * landReach) > 2 * landReach - sampling);              // neither's land reaches the other's
    }
};
}

TEST_CASE("no stage's road comes near itself")
{
    REQUIRE(LoadTables());
    std::map<std::string, std::optional<TrackData>> levels;
    int planned = 0;
    for (const StageMetaVask& stage : BaseModel::QueryAll<StageMetaVask>())
    {
        INFO(stage.id(), " on ", stage.levelResourcePath);
        // Stages may share a level, so it is loaded once. An empty result is remembered too, and
        // sends each stage of that level to the TrackBuilder below.
        const auto [level, isNew] = levels.try_emplace(stage.levelResourcePath);
        if (isNew)
            level->second = TrackData::Load(stage.levelResourcePath);
        if (std::optional<TrackData>& data = level->second)
        {
            // The data is shared by the stages of the level, so the seed has to be set anew before
            // each Course.
            data->seed = stage.levelSeed;
            Course(*data, GetTrackLength(stage).value_or(10'000)).CheckThatItIsClear();
            continue;
        }
        LimitedTrack::TrackBuilder& road = NewObject("road").Add<LimitedTrack::TrackBuilder>();
        CHECK(road.Init(stage, {}));           // it lays no other
        DestroyNow(road.object());
        ++planned;
    }
    // Guards against the branch above being skipped without notice, as when each level came to
    // load as TrackData.
    CHECK(planned > 10);
}

TEST_CASE("a free ride never comes near itself, wherever its sliders stand")
{
    REQUIRE(LoadTables());
    for (const StageMetaVask& stage : BaseModel::QueryAll<StageMetaVask>())
    {
        if (stage.stageType != StageType::FreeRide)
            continue;
        TrackData data = *TrackData::Load(stage.levelResourcePath);
        data.seed = stage.levelSeed;
        for (int corner = 0; corner < 8; ++corner)             // the fourth slider is for traffic
        {
            INFO(stage.levelResourcePath, " with sliders ", corner);
            // The bits of corner are the sliders at their ends: 5 is binary 101, so slope and
            // banking are at 1 and turn is at 0.
            data.Patch({.scaleSlope = float(corner & 1), .scaleTurn = float(corner >> 1 & 1), .scaleBanking = float(corner >> 2)});
            const Course road(data, 100'000);
            road.CheckThatItIsClear();
            // On a straight road places 1000 m apart along it are 1000 m apart in the air as well,
            // so less than 950 means bends. The comparison holds both ways: turns must bend the
            // road, and without them it must not.
            CHECK((road.Nearest(1000) < 950) == (data.scaleTurn > 0));         // without bends it is straight
        }
    }
}

TEST_CASE("the land beside a sharp bend neither folds nor lies on the road")
{
    for (const char* level : {"Levels/CanadaPass", "Levels/TexasBadlands", "Levels/RussiaBlocks"})
    {
        INFO(level);
        const Course road(*TrackData::Load(level), 6000);
        for (size_t i = 0; i < road.curves.size(); ++i)
            for (const float across : {-1.0f, -0.6f, -0.25f, 0.25f, 0.6f, 1.0f})
                for (float along = 0; along <= 100; along += 10)
                {
                    // Across runs from one end of the land to the other, along from 0 to 100
                    // through the curve. On the inside of a bend such points crowd together, and
                    // that is where land could fold over.
                    const BentCurve::Place place = road.curves[i]->PlaceOf({across * road.landReach, 0, along});
                    const Vector2 point = Course::FromAbove(place.Position());
                    float nearest = std::numeric_limits<float>::max();
                    for (const Vector2& middle : road.middle)
                        nearest = std::min(nearest, Distance(point, middle));
                    // Measured against the x that PlaceOf gave, which need not be the one asked
                    // for. A point 50 m aside may have no road within 45 m; if it has, it lies by
                    // another stretch.
                    REQUIRE(nearest > 0.9f * std::abs(place.point.x));         // its own stretch is the nearest
                }
        for (size_t i = 1; i < road.curves.size(); ++i)
            for (const float across : {-1.0f, -0.3f, 0.3f, 1.0f})
                CHECK(Distance(road.curves[i - 1]->PlaceOf({across * road.landReach, 0, 100}).Position(),
                               road.curves[i]->PlaceOf({across * road.landReach, 0, 0}).Position()) < 0.002f);     // no crack
    }
}
