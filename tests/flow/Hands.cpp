// The first race, driven through the controls by somebody with a human's reaction time.
#include "driving/BaseCar.h"
#include "driving/input/InputControlManager.h"
#include "flow/Game.h"
#include "race/RaceManager.h"
#include "raceui/RaceStates.h"
#include <deque>

namespace
{
using Fed = InputEvent::Kind;
constexpr int pad = 56;

// Feeds both keys at each call, so a change of side lets one go as it presses the other. Between
// -0.3 and 0.3 neither is held: 0.2 sends 0 for both.
void SteerWithKeys(float right)
{
    FeedInput({Fed::Key, KeyboardId, "leftArrow", {right < -0.3f, 0}});
    FeedInput({Fed::Key, KeyboardId, "rightArrow", {right > 0.3f, 0}});
}

// One finger has to leave a button before it can press the other, so a change of side takes two
// calls: the first lifts it, the second puts it down. What is held and where outlives the call,
// because the finger must be lifted at the place where it went down.
void SteerWithMouse(float right)
{
    static const char* held = nullptr;
    static Vector2 place;
    const char* wanted = right < -0.3f ? "leftSteering" : right > 0.3f ? "rightSteering" : nullptr;
    if (held && held != wanted)
    {
        held = nullptr;
        return FeedInput({Fed::FingerUp, 0, {}, place});
    }
    SceneObject* button = wanted && !held ? FindObject(wanted) : nullptr;
    if (!button)
        return;
    held = wanted;
    const auto corners = RectOf(*button).WorldCorners();
    place = button->GetInParents<Canvas>()->ToPixels((corners[0] + corners[2]) / 2.0f);
    FeedInput({Fed::FingerDown, 0, {}, place});
}

// The stick passes the value on as it is, so small corrections that the keys swallow take effect
// here.
void SteerWithStick(float right)
{
    FeedInput({Fed::Axis, pad, "leftStick/x", {right, 0}});
    FeedInput({Fed::Axis, pad, "rightTrigger", {1, 0}});
}

float MiddleOf(const TrackItem& road, int lane)         // metres right of the road's middle
{
    return road.GetLane(lane).spline->GetLocalPoint(0).x;
}

// Of the lanes beside his own the one with most room ahead.
int ChooseLane(const BaseCar& me, int lane)
{
    constexpr float farSight = 70;                     // metres
    const TrackItem& road = *me.positionOnTrack->trackItem;
    const CarsManager& cars = *RaceGameCtx::instance->carsManager;
    // Metres to the nearest car ahead in the lane, at most 70. A car up to 6 m behind counts too,
    // as a negative number, so a lane with somebody alongside is not chosen over a free one.
    const auto room = [&](int laneId)
    {
        const float middle = MiddleOf(road, laneId);
        float nearest = farSight;
        for (int i = 0; i < cars.allCarsCount(); ++i)
        {
            const PositionOnTrack& other = *cars.GetBaseCar(i)->positionOnTrack;
            const float ahead = other.pos2dZ - me.positionOnTrack->pos2dZ;
            if (other.car() != &me && ahead > -6 && std::abs(other.pos2dX - middle) < 2.5f)
                nearest = std::min(nearest, ahead);
        }
        return nearest;
    };
    // The gain has to exceed 15 m, which stops him from swinging between lanes that are nearly
    // alike: with 30 m ahead he stays for 44 beside him and goes for 46.
    for (const int beside : {lane - 1, lane + 1})
        if (beside > 0 && beside <= road.forwardLanes && room(beside) > room(lane) + 15)
            return beside;
    return lane;
}
}

TEST_CASE("who starts a race with a gamepad steers with it, and it pauses any race")
{
    // A gamepad is plugged in both times, but it steers only if the race was started with it. Its
    // start button opens the menu in either case.
    for (const MenuDevice device : {MenuDevice::Gamepad, MenuDevice::Keys})
    {
        Driver game;
        game.PlugGamepad(true);
        game.Run(0.1f);
        game.StartStage(device);
        REQUIRE(game.RunUntil<RacePlayState>(6));
        CHECK((InputControlManager::currentSteeringType() == SteeringType::Gamepad) == (device == MenuDevice::Gamepad));
        game.Run(0.1f);
        game.Pad("start");
        game.Run(0.5f);
        CHECK(game.IsOpen("UIInGameMenuWindowContext"));
    }
}

TEST_CASE("the first race can be driven with keys, with the mouse and with a gamepad")
{
    const struct { std::string name; void (*steer)(float right); } hands[] = {
        {"keys", SteerWithKeys}, {"mouse", SteerWithMouse}, {"gamepad", SteerWithStick}};
    for (const auto& hand : hands)
    {
        INFO(hand.name);
        Driver game;
        if (hand.steer == SteerWithStick)
            FeedInput({Fed::DeviceAdded, pad, "pad"});
        game.Run(0.1f);
        game.StartStage();
        REQUIRE(game.RunUntil<RacePlayState>(6));

        const BaseCar& car = *RaceGameCtx::SafeGetPlayerCar()->baseCar;
        std::deque<float> decided(8, 0.0f);            // 0.16 s from the eye to the hand
        int lane = 1;
        float offRoad = 0;
        for (int step = 0; step < 5000 && States::IsCurrent<RacePlayState>(); ++step)
        {
            const PositionOnTrack& place = *car.positionOnTrack;
            // A new lane is chosen only within 1 m of the present one's middle, so one change is
            // finished before another begins.
            if (std::abs(place.pos2dX - MiddleOf(*place.trackItem, lane)) < 1)
                lane = ChooseLane(car, lane);
            // Aims from where the car will be in 0.9 s, which damps the swing. At 2 m left of the
            // middle and drifting right at 3 m/s it will be 0.7 m beyond, so he already steers
            // back by 0.14.
            const float soon = place.pos2dX + place.speed2dX * 0.9f;
            // Bends need more steering the faster he goes: at 30 m/s and a radius of 300 m this
            // adds a third of the full turn.
            const float forBend = place.radiusInv * Square(place.speed2dZ) / 9;
            decided.push_back(std::clamp((MiddleOf(*place.trackItem, lane) - soon) * 0.2f + forBend, -1.0f, 1.0f));
            // The queue holds eight decisions between steps. The newest goes in at the back, and
            // the one made eight steps ago is carried out.
            hand.steer(decided.front());
            decided.pop_front();
            offRoad += std::abs(place.pos2dX) > place.trackItem->GetRoadWidth() / 2 ? Time::FixedStep : 0;
            game.Run(Time::FixedStep);
        }
        // Lets go of the keys, the finger or the stick, because what is held would otherwise last
        // into the next round.
        hand.steer(0);
        FeedInput({Fed::DeviceRemoved, pad});
        game.Run(0.1f);
        CHECK(States::IsCurrent<RaceEndState>());
        CHECK(offRoad < 14);                           // seconds; 43 when nothing steers
        CHECK(game.errors == 0);
    }
}
