/*
 * Checks how the road, its pieces and its lanes know each other, and how cars find their place
 * among them. A car's state is set by hand, then its PositionOnTrack looks up the piece and the
 * lane and enters itself in that lane's ordered list. Later cases move or turn whole pieces, and
 * shift the world back to a player who has gone far. Scenes are shared by the whole program, so
 * each case unloads them when it is done.
 */
#include "TestRoad.h"
#include "core/FloatingOrigin.h"
#include "engine/Loop.h"
#include "engine/Time.h"
#include "track/scenery/Roadside.h"
#include <doctest/doctest.h>

namespace
{
struct Car                                     // only what the road knows of one
{
    CarState state;
    CarDimensions dimensions;
    // Built from the two members above, which therefore have to be declared first. It goes on
    // reading the state it was given, so Drive passes nothing to FixedUpdate.
    PositionOnTrack position{nullptr, state, dimensions};

    void Drive(Vector3 to)
    {
        // The velocity has to be worked out while state still holds the old place; after the next
        // line the difference would be zero.
        state.velocity = (to - state.position) / Time::FixedStep;
        state.position = to;
        position.FixedUpdate();
    }
};

struct RoadModelFixture
{
    TestRoad road;
    // Runs after the test body has returned, so cars declared there have gone before the scenes
    // are unloaded.
    ~RoadModelFixture() { UnloadAllScenes(); }
};
}

TEST_CASE_FIXTURE(RoadModelFixture, "pieces know their widths, lanes and neighbours")
{
    TrackItem& first = *road.GetFirstTrackItem();
    CHECK(first.GetRoadWidth() == 14);
    CHECK(first.GetTrackMetrics().fwdLanesWidth == 7);
    CHECK(first.forwardLanes == 2);
    CHECK(first.GetLane(2).laneIdDirected() == 2);
    CHECK(first.GetLane(-1).isInverseMove);
    // A piece with two forward lanes has no third, and asking for it throws instead of giving
    // null.
    CHECK_THROWS(first.GetLane(3));

    TrackItem& second = *first.next;
    CHECK(first.GetLane(1).next == &second.GetLane(1));
    CHECK(second.GetLane(-2).next == &first.GetLane(-2));      // a reverse lane goes on against the road
    CHECK(BaseTrackExtensions::GetNearestTrackItem(road, 100) == &second);
    CHECK(BaseTrackExtensions::GetNearestTrackItem(road, -5) == road.GetLastTrackItem());
    CHECK(BaseTrackExtensions::GetLanesCount(road, false) == 2);
    // Cuts the piece off on both sides: the first piece loses its way forward, and the second's
    // own lane 2 no longer leads to the piece after it.
    second.Unlink();
    CHECK_FALSE(first.next);
    CHECK_FALSE(first.GetLane(1).next);
    CHECK_FALSE(second.GetLane(2).next);
}

TEST_CASE_FIXTURE(RoadModelFixture, "a car knows its piece, lane, place and speed")
{
    Car car;
    car.Drive({1.9f, 0, 95});
    CHECK(car.position.valid);
    car.Drive({1.9f, 0.5f, 96});
    CHECK(car.position.distanceFromStart == doctest::Approx(96));
    CHECK(car.position.pos2dX == doctest::Approx(1.9));
    // One metre in a step of 0.02 s makes 50 m/s.
    CHECK(car.position.speed2dZ == doctest::Approx(50));
    CHECK(car.position.GetHeightAboveTrack() == doctest::Approx(0.5));
    CHECK(car.position.laneEntry.lane->laneIdDirected() == 1);

    car.Drive({3.2f, 0, 101});                 // still within 0.4 lane widths of its line
    CHECK(car.position.trackItem.get() == road.GetFirstTrackItem()->next);
    CHECK(car.position.distanceFromStart == doctest::Approx(101));
    CHECK(car.position.laneEntry.lane->laneIdDirected() == 1);
    // Two lanes share 7 m, so a lane is 3.5 m wide and 0.4 of it is 1.4 m. At 3.2 the car was
    // still that near to the line of lane 1; 3.8 is past it, so the lane changes.
    car.Drive({3.8f, 0, 102});
    CHECK(car.position.laneEntry.lane->laneIdDirected() == 2);
    car.Drive({-2, 0, 103});
    CHECK(car.position.isInOppositeWay());
    car.Drive({0, 0, 5000});
    CHECK_FALSE(car.position.valid);
    // After 5000 m, where there is no road, the place is cleared and looked up afresh. 250 m is in
    // the third piece, far from where the car was last found.
    car.position.Reset();
    car.Drive({2, 0, 250});
    CHECK(car.position.distanceFromStart == doctest::Approx(250));
}

TEST_CASE_FIXTURE(RoadModelFixture, "lanes keep their cars in order")
{
    Car cars[4];
    const float places[] = {50, 20, 80, 20};
    for (int i = 0; i < 4; ++i)
        cars[i].Drive({1.9f, 0, places[i]});
    TrackLane& lane = road.GetFirstTrackItem()->GetLane(1);
    const auto order = [&lane]
    {
        std::vector<float> result;
        for (LaneEntry* entry = lane.firstEntry(); entry; entry = entry->next)
            result.push_back(entry->alongLane);
        return result;
    };
    CHECK(order() == std::vector<float>{20, 20, 50, 80});
    // The car leaves from among the two at 20 and passes the one at 50, so its entry has to move
    // within the list. From here on the one at 20 is cars[3].
    cars[1].Drive({1.9f, 0, 60});
    CHECK(order() == std::vector<float>{20, 50, 60, 80});
    LaneEntry *before, *after;
    // cars[0] stands at exactly 50 and is neither before nor after: the answer is the neighbours
    // at 20 and 60.
    lane.GetClosestEntries(50, before, after);
    CHECK(before == &cars[3].position.laneEntry);
    CHECK(after == &cars[1].position.laneEntry);
    CHECK(lane.GetForwardEntry(55, 500) == &cars[1].position.laneEntry);
    // The second number is a place on the lane and not a distance from the first: the car at 60 is
    // beyond 58, though it would be well within 55 + 58.
    CHECK(lane.GetForwardEntry(55, 58) == nullptr);

    TrackLane* free;
    float offset;
    CHECK(BaseTrackExtensions::FindFreePosition(road, 20, 10, 200, free, offset));
    CHECK(free->vehiclesCount() == 0);
    // Clearing works both ways: the list is emptied and the entries forget the lane, so no car
    // goes on pointing into a list that it has left.
    lane.Clear();
    CHECK(cars[0].position.laneEntry.lane == nullptr);
    CHECK(lane.vehiclesCount() == 0);
}

TEST_CASE("between two pieces of a bend a car stays on its stretch of road, also where another one crosses it")
{
    TestRoad road(4);
    const auto place = [&](int index, Vector3 position, float yaw)
    {
        TrackItem& item = *BaseTrackExtensions::GetNearestTrackItem(road, float(index) * 100 + 50);
        item.transform().SetPose(position, Euler(0, yaw, 0));
        item.OnUpdateTransform();
        return &item;
    };
    TrackItem* bend = place(1, {0, 0, 100}, 20);
    place(3, {-5, 4, 60}, 0);                                  // comes past on a bridge
    TrackItem* item = road.GetFirstTrackItem();
    float along, across;
    // The point is 0.5 m past the end of the first piece, yet about 1.2 m short of the turned one:
    // 5 * sin 20° - 0.5 * cos 20° = 1.24. On the map it lies within the bridge, 40.5 m along it,
    // so a search by plan alone would jump there. item goes in as the piece to start from and
    // comes out as the one found.
    CHECK(BaseTrackExtensions::FindTrackItem(road, item, {-5, 0, 100.5f}, along, across));
    CHECK(item == bend);
}

TEST_CASE("a mirrored piece has its roadside the other way round, and the same road")
{
    TrackItem& item = TestRoad::MakePiece(100);
    SceneObject& hill = NewObject("hill", &item.object());
    hill.transform().SetLocalPosition({30, 5, 20});
    SceneObject& sign = NewObject("sign", &hill);
    sign.Add<LevelObjectCategory>();
    SceneObject& lamp = NewObject("lamp", &hill);
    lamp.Add<LevelObjectCategory>().turnsWithPiece = true;
    const Vector3 lane = item.GetLane(-1).spline->GetLocalPoint(0);
    item.MakeMirrored();
    // Mirroring is a half turn about the middle of the piece: x changes its sign and 20 m from the
    // start become 100 - 20 = 80.
    CHECK(Distance(hill.transform().localPosition(), {-30, 5, 80}) < 1e-4f);
    CHECK(Distance(sign.transform().forward(), Forward) < 1e-4f);              // it still faces the driver
    CHECK(Distance(lamp.transform().forward(), -Forward) < 1e-4f);                 // its arm reaches over the road from either side
    CHECK(item.GetLane(-1).spline->GetLocalPoint(0) == lane);
    UnloadAllScenes();
}

TEST_CASE("the world moves back under a far player, unless someone holds it")
{
    struct Blocker : FloatingBlocker
    {
        bool blocks = true;
        bool IsFloatingBlocked() const override { return blocks; }
    } blocker;
    FloatingOrigin& origin = NewObject("origin").Add<FloatingOrigin>();
    SceneObject& anchor = NewObject("anchor");
    anchor.Add<FloatingAnchor>();
    SceneObject* things[3];
    for (SceneObject*& thing : things)
    {
        thing = &NewObject("thing");
        thing->transform().SetPosition({0, 0, 1500});
        thing->Add<SimpleFloatingObject>();
    }
    CHECK(FloatingOrigin::instance() == &origin);
    for (SceneObject* thing : things)                          // enabled before the origin was found
        origin.Register(*thing->Get<SimpleFloatingObject>());
    // Being registered is not enough: what is inactive when the world moves stays at 1500, while
    // the others come to 1500 - 1200 = 300.
    things[0]->SetActive(false);
    anchor.transform().SetPosition({0, 0, 1000});
    RunFrame();
    CHECK(things[1]->transform().position().z == 1500);
    anchor.transform().SetPosition({0, 0, 1200});
    // The origin keeps a reference to the blocker and asks it again in later frames, so the scenes
    // are unloaded while the blocker still lives.
    origin.RegisterBlocker(blocker);
    RunFrame();
    CHECK(FloatingOrigin::floatingOffset() == Vector3());
    blocker.blocks = false;
    RunFrame();
    CHECK(things[1]->transform().position().z == 300);
    CHECK(things[0]->transform().position().z == 1500);
    CHECK(anchor.transform().position() == Vector3());
    CHECK(FloatingOrigin::floatingOffset().z == 1200);
    CHECK(FloatingOrigin::wasOriginChanged().z == 1200);
    RunFrame();
    // The shift is reported for the one frame in which it happened.
    CHECK(FloatingOrigin::wasOriginChanged() == Vector3());
    UnloadAllScenes();
    CHECK(FloatingOrigin::instance() == nullptr);
}
