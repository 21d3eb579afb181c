/*
 * Draws a strip of road across the window anew each frame, from the race's present state and
 * without keeping any of its own. The stretch shown is tied to the player's distance, and one
 * mapping from road metres to pixels places the marks and the cars alike. Background and lines
 * come first, then the generator's marks and texts, and the cars last so that they lie on top.
 */
#include "devtools/DebugTrafficViewer.h"
#include "devtools/DebugDraw.h"
#include "driving/BaseCar.h"
#include "driving/CopCar.h"
#include "engine/device/Window.h"
#include "race/CarsManager.h"
#include "race/Race.h"
#include "track/PositionOnTrack.h"

void DebugTrafficViewer::Update()
{
    constexpr float shownWidth = 24;                   // metres across the road
    const RaceGameCtx* race = RaceGameCtx::instance;
    if (!race || !race->carsManager || !race->carsManager->playerCar)
        return;
    const CarsManager& cars = *race->carsManager;
    const Vector2 size = WindowSize() * Vector2(1, windowHeightPercent / 100);
    // With the defaults, a player at 1000 m gives 1000 - 2000 * 10 / 100 = 800, so the strip runs
    // from 800 m to 2800 m and the player stays a tenth of the way in.
    const float leftEnd = cars.GetPlayerDistance() - windowViewDistance * playerPosWindowPercent / 100;
    const auto place = [&](float along, float across)
    {
        // Across the road 0 is the middle: -12 m gives y = 0 and 12 m the full height of the
        // strip. Whatever lies outside the stretch gets an x below 0 or beyond the width.
        return size * Vector2((along - leftEnd) / windowViewDistance, 0.5f + across / shownWidth);
    };
    const auto mark = [&](float along, Color color, const std::string& label)
    {
        DebugDraw::DrawLine(place(along, -shownWidth / 2), place(along, shownWidth / 2), color, 2);
        DebugDraw::DrawText(place(along, shownWidth / 2) + Vector2(5, -20), label, labelsColor, true);
    };

    DebugDraw::DrawQuad({}, size, {wndFoneColor.r * 0.2f, wndFoneColor.g * 0.2f, wndFoneColor.b * 0.2f, 0.7f});
    DebugDraw::DrawLine({0, size.y}, size, wndLineColor, 1);
    // The width is turned from metres into pixels: a strip 216 pixels high has 9 per metre, so 0.2
    // m becomes 1.8 pixels.
    DebugDraw::DrawLine({0, size.y / 2}, {size.x, size.y / 2}, laneColor, middleLineFactor * middleLineWidth * size.y / shownWidth);
    if (race->finishDistance > 0)
        mark(race->finishDistance, wndLineColor, "finish");
    if (const NeoTrafficGenerator* generator = cars.trafficGenerator())
    {
        mark(generator->curSectorRange().min, sectorsColor, fmt::format("sector {}", generator->currentSectorIndex()));
        for (const NeoTrafficGenerator::PoliceSpawnPoint& point : generator->policeSpawnPoints())
            mark(point.distance, carPoliceColor, point.ToString());
        DebugDraw::DrawText({5, 0}, generator->GetCurrentSpawnDebugString(), labelsColor, true);
        for (const bool forward : {true, false})
            DebugDraw::DrawText({5, size.y * (forward ? 0.15f : 0.3f)},
                                fmt::format("lane {} is free of new cars; on the others: {}", generator->GetCurrentFreeLaneId(forward),
                                            TrafficData::ToString(generator->GetCarsMask(forward))),
                                labelsColor, true);
    }
    // Backwards, so that the player, who is car 0, is drawn last and no other car covers it.
    for (int i = cars.allCarsCount() - 1; i >= 0; --i)
    {
        const BaseCar& car = *cars.GetBaseCar(i);
        // The order of the tests matters: a car among the racers is coloured as a rival before
        // anything asks whether it is a CopCar.
        const Color color = i == 0 ? carPlayerColor : i < cars.racerCarsCount() ? carRivalColor : car.Get<CopCar>() ? carPoliceColor : carTrafficColor;
        const Vector2 middle = place(car.positionOnTrack->distanceFromStart, car.positionOnTrack->pos2dX);
        DebugDraw::DrawQuad(middle - viewCarSize / 2.0f, middle + viewCarSize / 2.0f, color);
    }
}
