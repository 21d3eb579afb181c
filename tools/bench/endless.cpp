// A long drive on an endless road, in the real game with its traffic: bench_endless [minutes] [draw]
// The player's car is held at 250 km/h on the hard shoulder, where it meets nobody.
#include "app/Program.h"
#include "app/ProgramOptions.h"
#include "app/StartGame.h"
#include "campaign/StageMetaWrapper.h"
#include "data/records/StageRecords.h"
#include "driving/Driving.h"
#include "engine/Loop.h"
#include "engine/Time.h"
#include "engine/physics/Physics.h"
#include "race/Checkpoints.h"
#include "race/RaceManager.h"
#include "raceui/RaceFlow.h"
#include "track/road/CurveTrack.h"
#include <ctime>
#include <malloc.h>

namespace
{
constexpr float speed = 250 / 3.6f;            // m/s

void StartEndlessRace()
{
    MakeGame();
    // A copy, so that the changes below leave the record in the table as it is; static, because
    // the race goes on long after this function has returned.
    static StageMetaVask stage = *BaseModel::GetById<StageMetaVask>(500011);
    stage.levelResourcePath = "Levels/TexasHills";
    stage.finishDistance = 0;
    stage.rivalsData.clear();
    stage.policeSpawnPoints.clear();
    RaceContextData::RememberRace(std::make_shared<StageMetaWrapper>(stage),
                                  CampaignsIds::ChapterIdToCampaignIdFast(stage.raceChainId));
    LoadRace();
}

// Overwrites the car's velocities and has to be called before every step. It needs a valid place
// on the track, which the caller checks.
void HoldOnShoulder(BaseCar& car)
{
    const PositionOnTrack& place = *car.positionOnTrack;
    const float shoulder = place.trackItem->fwdRightBorder->GetLocalPoint(0).x + 0.7f;
    // Ten times the error, in m/s: 0.1 m off is corrected at 1 m/s, and from 0.3 m on the limit of
    // 3 holds.
    const float sideways = std::clamp((shoulder - place.pos2dX) * 10, -3.0f, 3.0f);
    // Speed away from the road is dropped, so that no bump throws the car up; speed towards it
    // stays, so that the car can still settle.
    const float sinking = std::min(Dot(car.cachedRigidbody->velocity(), place.basisNormal), 0.0f);
    car.cachedRigidbody->SetVelocity(place.basisFront * speed + place.basisRight * sideways + place.basisNormal * sinking);
    // Each cross product is the axis that turns the car's direction into the road's, as long as
    // the sine of the angle between them. An error of 0.1 rad is turned back at about 2 rad/s.
    car.cachedRigidbody->SetAngularVelocity((Cross(car.state.front, place.basisFront) + Cross(car.state.up, place.basisNormal)) *
                                            20.0f);
}

// Compares the last point of each border with the first one of the next piece, in world
// coordinates. The track needs at least one piece.
float WidestJoint(const IBaseTrack& track)     // metres
{
    float widest = 0;
    for (const TrackItem* item = track.GetFirstTrackItem(); item->next; item = item->next)
        for (const auto border : {&TrackItem::invLeftBorder, &TrackItem::fwdRightBorder})
            widest = std::max(widest, Distance((item->*border)->worldPoints().back(), (item->next->*border)->GetWorldPoint(0)));
    return widest;
}

// Right after the world has moved: how far the cars are from where they were on the road before it did, in metres.
struct ShiftWatch : FloatingBlocker
{
    mutable std::vector<std::pair<const BaseCar*, Vector3>> before;

    // The place as the piece of road under the car sees it. It stays the same if car and road are
    // moved by the same amount.
    static Vector3 OnRoad(const BaseCar& car)
    {
        return car.positionOnTrack->trackItem->transform().PointFromWorld(car.cachedRigidbody->position());
    }
    bool IsFloatingBlocked() const override    // asked just before every shift
    {
        // The question serves as a hook for taking down the places, which is why the list is
        // mutable; the answer lets every shift pass. Clearing first leaves the list empty in
        // frames without a shift.
        before.clear();
        const CarsManager& cars = *RaceGameCtx::instance->carsManager;
        if (Length(FloatingOrigin::instance()->anchor->transform().position()) > FloatingOrigin::instance()->distanceThreshold)
            for (int i = 0; i < cars.allCarsCount(); ++i)
                if (const BaseCar* car = cars.GetBaseCar(i); car->positionOnTrack->valid)
                    before.emplace_back(car, OnRoad(*car));
        return false;
    }
    // To be read right after the step that shifted, since the next question clears the list.
    float Error() const
    {
        float most = 0;
        for (const auto& [car, place] : before)
            most = std::max(most, Length(OnRoad(*car) - place));
        return most;
    }
};

double Milliseconds(clockid_t clock)
{
    timespec now;
    clock_gettime(clock, &now);
    return double(now.tv_sec) * 1e3 + double(now.tv_nsec) / 1e6;
}

// Sorts the caller's list and needs at least one time in it. Of 3000 times it prints those at
// 1500, 2970 and the last.
void PrintTimes(const char* name, std::vector<double>& times)
{
    std::ranges::sort(times);
    fmt::print("{:32} {:6} frames: median {:.2f}, 99 % {:.2f}, longest {:.2f} ms of the main thread\n", name, times.size(),
               times[times.size() / 2], times[times.size() * 99 / 100], times.back());
}
}

int main(int argc, char** argv)
{
    // Text that is no number counts as one minute. Any second argument, whatever it says, turns
    // drawing on.
    const int minutes = argc > 1 ? std::max(std::atoi(argv[1]), 1) : 30;
    if (!OpenProgram({.window = {.width = 320, .height = 180, .offscreen = true, .headless = argc < 3}, .autopilot = true}))
        return 1;
    // The game's time advances by one fixed step a frame, however long the frame really takes.
    FakeClocks clocks;
    Time::UseClocks(&clocks);
    const auto step = [&clocks]
    {
        clocks.Advance(Time::FixedStep);
        RunFrame();
    };
    StartEndlessRace();
    while (!RaceGameCtx::instance)
        step();
    for (CheckpointManager* gates : FindComponents<CheckpointManager>())
        gates->Cleanup();                      // no finish
    while (!RaceGameCtx::instance->isPlaying)
        step();

    IBaseTrack& track = *CurrentTrack();
    BaseCar& car = *RaceGameCtx::SafeGetPlayerCar()->baseCar;
    ShiftWatch watch;
    FloatingOrigin::instance()->RegisterBlocker(watch);
    constexpr int framesPerMinute = 3000;
    std::vector<double> plain, growing, shifting;
    // Room for all times at once, so that the lists do not grow during the drive and blur the
    // memory printed below.
    for (std::vector<double>* times : {&plain, &growing, &shifting})
        times->reserve(size_t(minutes * framesPerMinute));
    float joint = 0, shiftError = 0, leastAhead = 1e9f;
    int lost = 0, framesSinceGrowth = 0;
    // A change during a step sets the count to 0 for that frame and 1 for the next, so both are
    // counted as growing below.
    const Subscription grown = track.TrackChanged.Subscribe([&] { framesSinceGrowth = 0; });
    for (int frame = 1; frame <= minutes * framesPerMinute; ++frame, ++framesSinceGrowth)
    {
        if (car.positionOnTrack->valid)
            HoldOnShoulder(car);
        else
            ++lost;
        const bool wasBending = Track::instance()->isWrapping();
        // The thread's own processor time: waiting for other threads or being suspended does not
        // count.
        const double start = Milliseconds(CLOCK_THREAD_CPUTIME_ID);
        step();
        const double time = Milliseconds(CLOCK_THREAD_CPUTIME_ID) - start;
        const bool shifted = FloatingOrigin::wasOriginChanged() != Vector3();
        const bool grows = framesSinceGrowth < 2 || wasBending != Track::instance()->isWrapping();
        (shifted ? shifting : grows ? growing : plain).push_back(time);
        if (shifted)
        {
            shiftError = std::max(shiftError, watch.Error());
            joint = std::max(joint, WidestJoint(track));
        }
        const TrackItem& last = *track.GetLastTrackItem();
        const float distance = car.positionOnTrack->distanceFromStart;
        leastAhead = std::min(leastAhead, last.distanceFromStart + last.length - distance);
        if (frame == framesPerMinute || frame % (5 * framesPerMinute) == 0)
            fmt::print("minute {:2}: {:5.1f} km, {:2} cars, {:.2f} MB in use\n", frame / framesPerMinute, distance / 1000,
                       RaceGameCtx::instance->carsManager->allCarsCount(), double(mallinfo2().uordblks) / 1e6);
    }
    PrintTimes("plain", plain);
    PrintTimes("a piece is begun or shown", growing);
    PrintTimes("the world shifts", shifting);
    fmt::print("a shift moved a car on the road by at most {:.3f} mm; widest joint {:.3f} mm\n", shiftError * 1000, joint * 1000);
    fmt::print("least road ahead {:.0f} m; steps without a place on it: {}\n", leastAhead, lost);
    // _Exit ends the program without destructors and need not write out what is still buffered, so
    // this comes first.
    std::fflush(stdout);
    std::_Exit(0);
}
