// What each road is like to drive, as the table of docs/roads.md shows it: the roads are laid and measured, and a good driver in a
// sports car goes along each as fast as its bends allow, alone.
//
//     bench_roads                      all of them
//     bench_roads TexasPlain           one
#include "../../tests/vehicle/TestCar.h"
#include "data/Database.h"
#include "data/records/StageRecords.h"
#include "engine/Scene.h"
#include "track/course/SpeedMap.h"
#include "track/level/LevelTrack.h"
#include "track/road/CurveTrack.h"

namespace
{
constexpr int kilometres = 4;                  // of each of the roads
constexpr int roadsOfEach = 5;

struct Character
{
    float width = 0;                           // metres
    int lanes = 0, lanesBack = 0;
    float tightest = 10'000;                   // radius, metres
    float inBends = 0;                         // metres
    float climb = 0;                           // metres
    float driven = 0, time = 0;                // metres, seconds
    int brakes = 0;
};

void MeasureShape(const IBaseTrack& track, Character& road)
{
    constexpr float step = 20, gentle = 600;   // metres; a wider curve is no bend to a driver
    const TrackItem* item = track.GetFirstTrackItem();
    road.width = item->GetRoadWidth();
    road.lanes = BaseTrackExtensions::GetLanesCount(track, true);
    road.lanesBack = BaseTrackExtensions::GetLanesCount(track, false);
    Vector3 last = item->trackSpline->GetWorldPoint(0), way = Forward;         // the road begins straight on
    for (float distance = 0; distance < 1000 * kilometres; distance += step)
    {
        while (item->next && distance >= item->next->distanceFromStart)
            item = item->next;
        const Vector3 here = item->trackSpline->SamplePoint(distance - item->distanceFromStart);
        const Vector3 before = std::exchange(way, here - std::exchange(last, here));
        const float turned = std::abs(std::atan2(way.x * before.z - way.z * before.x, way.x * before.x + way.z * before.z));
        const float radius = step / std::max(turned, 1e-5f);
        road.tightest = std::min(road.tightest, radius);
        road.inBends += radius < gentle ? step : 0;
        road.climb += std::max(way.y, 0.0f);
    }
}

void Drive(const IBaseTrack& track, const StageMetaVask& stage, const Car& car, Character& road)
{
    constexpr float step = 20, tap = 10 / 3.6f; // metres; m/s: whoever loses less has only lifted his foot
    SpeedMapCalculator calculator;
    calculator.Init(track, stage);
    const SpeedMap map = calculator.GetSpeedMap(car);
    const float length = float(stage.finishDistance);
    road.driven += length;
    float time = 0, speed = 0, fastest = 0;    // the latter since he last sped up
    for (float distance = step; distance <= length; distance += step)
    {
        const float now = *calculator.GetDistanceTravelTime(car, map, 0, distance);
        const float last = std::exchange(speed, step / (now - std::exchange(time, now)));
        if (speed < last)
            fastest = std::max(fastest, last);
        else if (std::exchange(fastest, 0.0f) > last + tap)
            ++road.brakes;
    }
    road.time += time;
}

Character Measure(StageMetaVask stage)
{
    Character road;
    stage.stageType = StageType::SoloRace;
    stage.finishDistance = 1000 * kilometres;
    for (stage.levelSeed = 1; stage.levelSeed <= roadsOfEach; ++stage.levelSeed)
    {
        SceneObject& place = NewObject("road");
        IBaseTrack* track = &place.Add<Track>();
        if (!track->Init(stage, {}))
        {
            track = &place.Add<LimitedTrack::TrackBuilder>();
            if (!track->Init(stage, {}))
                throw std::runtime_error("No road: " + stage.levelResourcePath);
        }
        MeasureShape(*track, road);
        Drive(*track, stage, MakeCar({}, SportsCar()), road);
        UnloadAllScenes();
    }
    return road;
}
}

int main(int count, char** arguments)
{
    LoadTables();
    fmt::print("| Road | Width | Lanes | Tightest bend | In bends | Climb | Mean speed | Brakes |\n"
               "|---|---|---|---|---|---|---|---|\n");
    std::set<std::string> done;
    for (const StageMetaVask& stage : BaseModel::QueryAll<StageMetaVask>())
    {
        const std::string name = stage.levelResourcePath.substr(stage.levelResourcePath.rfind('/') + 1);
        if ((count > 1 && name != arguments[1]) || !done.insert(name).second)
            continue;
        const Character road = Measure(stage);
        fmt::print("| {} | {:.1f} m | {} + {} | {:.0f} m | {:.0f}% | {:.0f} m/km | {:.0f} km/h | {:.1f} a minute |\n", name, road.width,
                   road.lanes, road.lanesBack, road.tightest, 100 * road.inBends / road.driven, 1000 * road.climb / road.driven,
                   3.6f * road.driven / road.time, 60 * float(road.brakes) / road.time);
        std::fflush(stdout);
    }
}
