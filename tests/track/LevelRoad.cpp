/*
 * Checks roads laid from a level's plan, the shapes into which pieces are bent, and the reversal
 * of a plan. The fixture holds one builder, on which Init may be called again, and the new road
 * then replaces the old one. Seeds, joints and the shift of the world origin are tried on that
 * road, while the bends and the reversed plan need no scene.
 */
#include "data/records/StageRecords.h"
#include "engine/Scene.h"
#include "track/level/LevelTrack.h"
#include "track/road/TrackData.h"
#include <doctest/doctest.h>

using namespace LimitedTrack;

namespace
{
// Seed 0 leaves the choice to the level, which here gives 11. The radii decide several of the
// angles expected in the bend test.
StageMetaVask Stage(int seed = 0)
{
    StageMetaVask stage;
    stage.levelResourcePath = "Levels/TexasRanchRoad";
    stage.levelSeed = seed;
    stage.finishDistance = 1500;
    stage.turn1Radius = 1000;
    stage.turn2Radius = 500;
    stage.turn3Radius = 250;
    stage.verticalRadius = 2000;
    stage.verticalRadius2 = 1200;
    return stage;
}

struct LevelRoadFixture
{
    LimitedTrack::TrackBuilder& road = NewObject("road").Add<LimitedTrack::TrackBuilder>();
    ~LevelRoadFixture() { UnloadAllScenes(); }

    std::vector<Vector3> Middle() const
    {
        std::vector<Vector3> points;
        for (const Ref<TrackItem>& item : road.trackItems())
            points.insert(points.end(), item->trackSpline->worldPoints().begin(), item->trackSpline->worldPoints().end());
        return points;
    }
};
}

TEST_CASE_FIXTURE(LevelRoadFixture, "a level's road reaches past the finish without a gap, the same for each seed")
{
    REQUIRE(road.Init(Stage(), {}));
    CHECK(road.seed() == 11);
    CHECK(road.GetFirstTrackItem()->distanceFromStart <= -150);
    const TrackItem& last = *road.GetLastTrackItem();
    CHECK(last.distanceFromStart + last.length >= 1500 + 1250);
    // The middle line and both borders are followed, as two pieces may meet in the middle and
    // still gape at the edges.
    for (const TrackItem* item = road.GetFirstTrackItem(); item->next; item = item->next)
        for (const Ref<TrackSpline> TrackItem::*line :
             {&TrackItem::trackSpline, &TrackItem::invLeftBorder, &TrackItem::fwdRightBorder})
            CHECK(Distance((item->*line)->worldPoints().back(), (item->next->*line)->worldPoints().front()) < 0.02f);
    float along, across;
    const TrackItem& third = *road.trackItems()[2];
    CHECK(road.GetNearestTrackItem(third.trackSpline->GetWorldPoint(5), along, across) == &third);

    const std::vector<Vector3> first = Middle();
    // The level's own seed, given explicitly, must lead to exactly the same points as 0 did.
    REQUIRE(road.Init(Stage(11), {}));
    CHECK(Middle() == first);
    REQUIRE(road.Init(Stage(12), {}));
    CHECK(Middle() != first);

    // Taken before the shift, because the road then moves by the new origin with its sign
    // reversed.
    const Vector3 place = road.GetLastTrackItem()->trackSpline->GetWorldPoint(0);
    road.OnChangeWorldOrigin({10, 0, 1000});
    CHECK(Distance(road.GetLastTrackItem()->trackSpline->GetWorldPoint(0), place - Vector3(10, 0, 1000)) < 0.001f);
}

TEST_CASE_FIXTURE(LevelRoadFixture, "behind a start in the city lies a street")
{
    StageMetaVask city = Stage();
    city.levelResourcePath = "Levels/NewYorkBridges";
    REQUIRE(road.Init(city, {}));
    CHECK(road.GetFirstTrackItem()->object().name.starts_with("newyork_street"));
}

TEST_CASE_FIXTURE(LevelRoadFixture, "a level without a road says so")
{
    StageMetaVask endless = Stage(), unknown = Stage();
    // A finish of 0 means an endless road, which this builder refuses; after either failure it
    // holds no items.
    endless.finishDistance = 0;
    unknown.levelResourcePath = "Levels/NotThere";
    CHECK_FALSE(road.Init(endless, {}));
    CHECK_FALSE(road.Init(unknown, {}));
    CHECK(road.GetFirstTrackItem() == nullptr);
}

TEST_CASE("bent pieces turn, climb and lean as their kind says")
{
    const TrackItemMetrics piece{.length = 100, .fwdLanesWidth = 10, .revLanesWidth = 10};
    // Some angles come from length over radius: L1 has atan(100 / 1000) = 5.71, U1 atan(100 /
    // 2000) = 2.86 and D2 atan(100 / 1200) = 4.76. The turn is positive to the left, where x is
    // negative, and the pitch is negative uphill.
    const struct { SegmentType type; float tilt, turn, pitch, x, y; } cases[] = {
        {SegmentType::Direct, 0, 0, 0, 0, 0},
        {SegmentType::L1, 0, 5.71f, 0, -4.98f, 0},
        {SegmentType::R1, 0, -5.71f, 0, 4.98f, 0},
        {SegmentType::U1, 0, 0, -2.86f, 0, 2.5f},
        {SegmentType::D2, 0, 0, 4.76f, 0, -4.16f},
        {SegmentType::UR1, 0, -5.71f, 0, 4.98f, 5.23f},
        {SegmentType::CL1, 0, 90, 0, -63.7f, 0},
        {SegmentType::GR1, 0, -84.7f, 0, 50.8f, 0},
        {SegmentType::EL2, 0, 60.6f, 0, -46.5f, 0},
        {SegmentType::IR1, 0, -41.2f, 0, 32.5f, 0},
    };
    for (const auto& c : cases)
    {
        INFO(int(c.type));
        const SegmentCurve curve(c.type, piece, Stage(), {}, c.tilt);
        CHECK(curve.turnAngleDeg() == doctest::Approx(c.turn).epsilon(0.005));
        const Matrix4 end = curve.FrameAt({0, 0, 100});
        CHECK(end[3].x == doctest::Approx(c.x).epsilon(0.01));
        CHECK(end[3].y == doctest::Approx(c.y).epsilon(0.01));
        // Column 2 of the frame points forward and column 1 up. The heading counts the other way
        // round from the turn, hence the minus in the next check.
        const Vector3 angles = EulerAngles(LookRotation(Vector3(end[2]), Vector3(end[1])));
        CHECK(std::abs(DeltaAngle(angles.y, -c.turn)) < 0.5f);
        CHECK(std::abs(DeltaAngle(angles.x, c.pitch)) < 0.1f);
        CHECK(std::abs(DeltaAngle(angles.z, 0)) < 0.1f);
        CHECK(Distance(curve.Move({7, 1, 0}), {7, 1, 0}) < 0.001f);            // fits what came before
    }
    const SegmentCurve left(SegmentType::EL1, piece, Stage(), {}, 0);
    CHECK(left.Move({9, 0, 50}).y > left.Move({-9, 0, 50}).y + 2);             // leans into the bend
    // At 16 m the point is beside the lanes, which are 10 m wide, and the lean no longer lifts it.
    CHECK(left.Move({16, 0, 50}).y == 0);
    // A tilt of 2 degrees lifts a point 10 m to the side by 10 x sin(2) = 0.349.
    CHECK(SegmentCurve(SegmentType::Direct, piece, Stage(), {}, 2).Move({10, 0, 100}).y == doctest::Approx(0.349).epsilon(0.01));
}

TEST_CASE("a level driven backwards")
{
    LevelData level;
    level.segments = {{.name = "a", .items = {{.type = SegmentType::L1}, {.type = SegmentType::U2}}}};
    level.structure = {{.name = "a", .distance = 300, .reversedDistance = 900}};
    // Driven backwards, the last item comes first, a climb is a descent and a left bend a right
    // one. The old L1 therefore ends up at index 1 as R1, and distance takes the value of
    // reversedDistance.
    level.Reverse();
    CHECK(level.segments[0].items[0].type == SegmentType::D2);
    CHECK(level.segments[0].items[1].type == SegmentType::R1);
    CHECK(level.segments[0].items[1].mirror == MirrorType::Both);
    CHECK(level.structure[0].distance == 900);
}
