// What a road costs: one piece of 100 m bent on one core, against merely copying its points, and a whole stage.
#include "data/records/StageRecords.h"
#include "engine/Scene.h"
#include "engine/jobs/Jobs.h"
#include "engine/render/Mesh.h"
#include "track/PositionOnTrack.h"
#include "track/level/LevelTrack.h"
#include "track/road/CurveTrack.h"
#include "track/road/TrackSegmentList.h"
#include <benchmark/benchmark.h>

namespace
{
// The piece is a function static, so the first call loads and instantiates the segment and later
// calls work on that same object. Callers take it before their timed loops, which keeps loading
// out of the results.
TrackTemplate& MakePiece()
{
    static SceneObject& piece = Instantiate(*TrackSegmentList::LoadSeason("Texas")->LoadSegment("texas_ranch"));
    piece.SetActive(false);
    TrackTemplate* shape = piece.Get<TrackTemplate>();
    // A segment that comes without a TrackTemplate gets one here, so that Prepare has something to
    // work on either way.
    TrackTemplate& made = shape ? *shape : piece.Add<TrackTemplate>();
    made.Prepare();
    return made;
}

// The yardstick for BendPiece: it copies the positions and normals of the same shapes into new
// vectors, so allocating them is part of the time.
void CopyPiece(benchmark::State& state)
{
    const StraightPiece& piece = MakePiece().straight();
    for (auto _ : state)
        for (const StraightPiece::Shape& shape : piece.shapes)
        {
            std::vector<Vector3> positions = shape.mesh->positions, normals = shape.mesh->normals;
            benchmark::DoNotOptimize(positions.data());
            benchmark::DoNotOptimize(normals.data());
        }
}

void BendPiece(benchmark::State& state)
{
    const StraightPiece& piece = MakePiece().straight();
    for (auto _ : state)
    {
        // The curve is made anew in each round, so its cost counts as part of bending.
        const BentCurve curve({}, {0.5f, {3, 25, -6}}, 100, {});
        benchmark::DoNotOptimize(Bend(piece, curve));
    }
    size_t points = 0;
    for (const StraightPiece::Shape& shape : piece.shapes)
        points += shape.mesh->positions.size();
    state.counters["points"] = double(points);
}

void ShowPiece(benchmark::State& state)        // what the main thread does for it
{
    // Bending is done once before the loop. What is timed is making a copy, showing the bent piece
    // on it and removing it again.
    TrackTemplate& piece = MakePiece();
    const BentCurve curve({}, {0.5f, {3, 25, -6}}, 100, {});
    const BentPiece bent = Bend(piece.straight(), curve);
    for (auto _ : state)
    {
        TrackTemplate& copy = Instantiate(piece);
        copy.Show(bent, curve.start());
        DestroyNow(copy.object());
        FreeDestroyed();
    }
}

void LayStage(benchmark::State& state)         // 3.4 km
{
    // The thread count is not set back afterwards. LayStage is registered last, so in the usual
    // order no other benchmark runs with its count.
    SetJobThreads(int(state.range(0)));
    StageMetaVask stage;
    stage.levelResourcePath = "Levels/TexasPlain";
    stage.levelSeed = 500001;
    stage.finishDistance = 2000;
    for (auto _ : state)
    {
        Track& track = NewObject("track").Add<Track>();
        track.Init(stage, {});
        DestroyNow(track.object());
        FreeDestroyed();
    }
}

// Piece, lane, distance and speed of a car that drives on (0), and of one that was put down anywhere and knows nothing (1).
void FindPosition(benchmark::State& state)
{
    StageMetaVask stage;
    stage.levelResourcePath = "Levels/TexasCanyon";
    stage.levelSeed = 500001;
    stage.finishDistance = 3000;
    Track& track = NewObject("track").Add<Track>();
    track.Init(stage, {});
    SetCurrentTrack(&track);
    std::vector<Vector3> way;                  // at 250 km/h, weaving through all lanes
    // 250 km/h is 69.4 m/s, so 1.4 m is the way of 0.02 s, and 4000 / 1.4 makes about 2,858
    // points.
    for (float distance = 0; distance < 4000; distance += 1.4f)
    {
        const TrackItem& item = *BaseTrackExtensions::GetNearestTrackItem(track, distance);
        TrackSpline::SampleCache cache;
        const RoadFrame road = item.GetBasisVectors(distance - item.distanceFromStart, cache);
        // The sine swings the point up to 10 m to either side of the origin, once in about 628 m.
        way.push_back(road.origin + road.right * (10 * std::sin(distance / 100)));
    }
    const bool jumps = state.range(0) != 0;
    CarState car;
    const CarDimensions dimensions;
    PositionOnTrack position(nullptr, car, dimensions);
    size_t i = 0;
    for (auto _ : state)
    {
        if (jumps)
            position.Reset();
        // The index moves on before it is used and wraps at the end. A stride of 1 drives along
        // the road, with one leap back to the start per lap. A stride of 997 leaps about 1,396 m;
        // as 997 is prime and does not divide the number of points, every point comes up once
        // before one repeats.
        car.position = way[i = (i + (jumps ? 997 : 1)) % way.size()];
        position.FixedUpdate();
        benchmark::DoNotOptimize(position.distanceFromStart);
    }
    // The position is still in scope when the track goes, so it is reset and the current track
    // cleared first; otherwise a pointer to a destroyed track would remain.
    position.Reset();
    SetCurrentTrack(nullptr);
    DestroyNow(track.object());
}

void LayPlannedStage(benchmark::State& state)  // 3.8 km
{
    StageMetaVask stage;
    stage.levelResourcePath = "Levels/TexasRanchRoad";
    stage.finishDistance = 2400;
    // This stage gets radii for its turns and heights where LayStage gets a seed.
    stage.turn1Radius = stage.turn2Radius = stage.turn3Radius = 500;
    stage.verticalRadius = 2000;
    for (auto _ : state)
    {
        auto& track = NewObject("track").Add<LimitedTrack::TrackBuilder>();
        track.Init(stage, {});
        DestroyNow(track.object());
        FreeDestroyed();
    }
}
}

BENCHMARK(FindPosition)->Arg(0)->Arg(1);
BENCHMARK(LayPlannedStage)->Unit(benchmark::kMillisecond);
BENCHMARK(CopyPiece)->Unit(benchmark::kMicrosecond);
BENCHMARK(BendPiece)->Unit(benchmark::kMicrosecond);
BENCHMARK(ShowPiece)->Unit(benchmark::kMicrosecond);
BENCHMARK(LayStage)->Arg(1)->Arg(8)->Unit(benchmark::kMillisecond);
BENCHMARK_MAIN();
