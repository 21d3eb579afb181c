/*
 * Runs a real race at dusk and measures the light of the player's headlamps with a small camera.
 * The two cars are set down along the track, 16 m apart, and two points are looked at from the
 * side: the rear tyre of the car ahead, which must stay dark, and the road beside it, which must
 * be lit. A point's light is the difference between two pictures, with the lamps off and on.
 */
#include "carmodel/CarShape.h"
#include "carmodel/effects/CarLights.h"
#include "data/records/StageRecords.h"
#include "driving/RacerCar.h"
#include "engine/render/Camera.h"
#include "flow/Game.h"
#include "race/StartPositions.h"
#include "raceui/RaceStates.h"
#include "vehicle/Car.h"

TEST_CASE("headlamps light the road on hills and in bends, and not the wheels of the car ahead")
{
    static constexpr int pass = 500108;
    // The record is changed while the tables are being edited, that is before the race reads its
    // light preset.
    const auto atDusk = [] { const_cast<StageMetaVask*>(BaseModel::GetById<StageMetaVask>(pass))->lightPresets = {"CanadaDusk"}; };
    Game game({.display = Display::Pictures, .width = 160, .height = 90, .autopilot = true, .stage = pass, .seed = 7, .editTables = atDusk});
    REQUIRE(game.RunUntil<RacePlayState>(20));
    BaseCar& player = *RaceGameCtx::SafeGetPlayerCar()->baseCar;
    // The other car is racer 0, or racer 1 if the player himself is 0.
    BaseCar& ahead = *RaceGameCtx::GetRacerCar(RaceGameCtx::IsPlayerCar(*RaceGameCtx::GetRacerCar(0)) ? 1 : 0)->baseCar;
    CarLights& lamps = *player.object().GetInChildren<CarLights>();
    Camera& camera = NewObject("eye").Add<Camera>();
    // Ten degrees over 16 pixels make the middle one cover about 3 cm at the 2.5 m from which the
    // points are seen.
    camera.fieldOfView = 10;
    camera.target = std::make_shared<RenderTexture>(16, 16);

    const auto lightAt = [&](Vector3 point, Vector3 from)          // how much brighter the player's lamps make that point
    {
        camera.transform().SetPose(from, LookRotation(point - from));
        int brightness[2];
        for (const bool isOn : {false, true})
        {
            lamps.SetActiveHeadlightsProjection(isOn);
            camera.Render();
            // Row 8, column 8 of the 16 by 16 picture, which is the point aimed at. The last round
            // leaves the lamps on.
            brightness[isOn] = camera.target->Read()[8 * 16 + 8].g;
        }
        return brightness[true] - brightness[false];
    };
    const auto shape = LoadCarShape(ahead.object().name);          // whichever is drawn has wheels of its own size
    const StartPositionGenerator places(*RaceGameCtx::instance->track);
    int litPlaces = 0;
    for (float distance = 300; distance < 1000; distance += 50)
    {
        INFO(distance);
        places.CreateStartPosition(distance, 0.5f).Apply(player);
        places.CreateStartPosition(distance + 16, 0.5f).Apply(ahead);
        // Gives both cars a moment to settle on the slope before their wheels are measured.
        game.Run(0.1f);
        const Vector3 hub = ahead.car->GetWheelObject(WheelIndex::RearLeft)->transform().position();
        const Vector3 left = -ahead.transform().right(), up = ahead.transform().up();
        // A point on the outer side of the tyre, half way down from the hub to the road.
        const Vector3 tyre = hub + left * (shape->wheelWidth / 2) - up * (shape->wheelRadius / 2), eye = tyre + left * 2.5f + up * 0.5f;
        CHECK(lightAt(tyre, eye) == 0);
        // The road 0.9 m outside the hub, one wheel radius below it, seen from the same eye.
        litPlaces += lightAt(hub + left * 0.9f - up * shape->wheelRadius, eye) > 2;
    }
    // From 300 to 950 m in steps of 50 there are 14 places, and two of them may stay dark.
    CHECK(litPlaces >= 12);                            // of 14
}
