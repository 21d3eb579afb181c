// The stages' roads as they are laid: who starts on them, and what stands on them and beside them.
#include "core/Layers.h"
#include "data/Database.h"
#include "data/records/SideModeRecords.h"
#include "data/records/StageRecords.h"
#include "data/rules/StageKinds.h"
#include "data/rules/StageRules.h"
#include "data/tuning/Tuning.h"
#include "engine/Scene.h"
#include "engine/physics/Physics.h"
#include "engine/render/DrawList.h"
#include "engine/render/MeshRenderer.h"
#include "race/StartPositions.h"
#include "track/level/LevelTrack.h"
#include "track/road/CurveTrack.h"
#include "track/scenery/Roadside.h"
#include "track/seasons/Gates.h"
#include <doctest/doctest.h>
#include <set>

namespace
{
// Lays a stage's road and holds it while the checks run. Track is tried first; if its Init refuses
// the stage, a LimitedTrack::TrackBuilder on the same object must take it. `road` points at the
// one that succeeded, and the destructor removes the object with both, so that the next level is
// laid without this one in the scene.
struct LaidStage
{
    Track& object = NewObject("road").Add<Track>();
    const IBaseTrack* road = &object;

    explicit LaidStage(const StageMetaVask& stage)
    {
        if (object.Init(stage, {}))
            return;
        auto& planned = object.object().Add<LimitedTrack::TrackBuilder>();
        REQUIRE(planned.Init(stage, {}));
        road = &planned;
    }
    ~LaidStage() { DestroyNow(object.object()); }

    float length() const { return road->length().value_or(1e9f); }         // an endless one grows
    const TrackItem& PieceAt(float distance) const { return *BaseTrackExtensions::GetNearestTrackItem(*road, distance); }
    // Where the road is at a distance and how it is turned: x across, y up from the surface, z
    // ahead. Its inverse brings a world position into these axes, which is how cars and gates are
    // measured.
    Matrix4 FrameAt(float distance) const
    {
        const TrackItem& item = PieceAt(distance);
        TrackSpline::SampleCache cache;
        // The piece counts from its own start: 250 m on a piece that begins at 200 is asked for as
        // 50.
        const RoadFrame frame = item.GetBasisVectors(distance - item.distanceFromStart, cache);
        return Pose(frame.origin, LookRotation(frame.front, frame.normal));
    }
};

// Picks the generator's method by the kind of stage, rivals first and the player last. The
// multiplayer grid already includes the player, so it returns before one is added.
std::vector<StartPosition> GridOf(const StageMetaVask& stage, const IBaseTrack& road)
{
    const StartPositionGenerator grid(road);
    if (stage.stageType == StageType::Multiplayer)             // nine are the most; the player has one of them
        return grid.GenerateMPStartPosition(9, BaseTrackExtensions::GetLanesCount(road, true));
    std::vector<StartPosition> places;
    if (Info(stage.stageType).isPolice || stage.stageType == StageType::Elimination)
        places = grid.GenerateRivalStartPositionForPolice(stage.policeMode.rivalData);
    else if (stage.stageType == StageType::Duel)
        places = {grid.GenerateRivalStartPosition()};
    else if (stage.stageType != StageType::FreeRide)           // whose rivals come later, where the road is free
        places = grid.GenerateRivalsStartPositions(GetRivalsCount(stage));
    places.push_back(grid.GeneratePlayerStartPosition());
    return places;
}

void CheckGrid(const StageMetaVask& stage, const LaidStage& laid)
{
    constexpr float carWidth = 2.1f, carLength = 5.2f;         // metres, of the largest
    const float behind = stage.stageType == StageType::Multiplayer ? 0 : 2;            // ghosts only must not stand in each other
    std::vector<Vector3> places;                               // across, up and along
    for (const StartPosition& car : GridOf(stage, *laid.road))
    {
        const TrackItem& piece = laid.PieceAt(car.distanceFromStart);
        const Vector3 place = TransformPoint(InverseOf(laid.FrameAt(car.distanceFromStart)), car.position);
        CHECK(std::abs(place.y) < 0.05f);
        CHECK(place.x - carWidth / 2 > piece.fwdLeftBorder->GetLocalPoint(0).x - 0.5f);       // not in the oncoming traffic
        CHECK(place.x + carWidth / 2 < piece.Get<TrackItemGenParams>()->roadEdge);
        // The distance along the road is kept instead of place.z, which is measured from the car's
        // own frame and so cannot tell how far two cars are apart.
        places.push_back({place.x, 0, car.distanceFromStart});
    }
    for (size_t i = 0; i < places.size(); ++i)
        for (size_t k = 0; k < i; ++k)
        {
            const Vector3 gap = glm::abs(places[i] - places[k]);
            CHECK((gap.x > carWidth + 0.3f || gap.z > carLength + behind));
        }
}

std::vector<float> GatesOf(const StageMetaVask& stage)         // metres from the start
{
    std::vector<float> gates{128};                             // the arch that all drive through as they set off
    const float finish = float(stage.finishDistance);
    // A knockout has a gate for each rival, evenly spread with the last at the finish: three over
    // 3000 m stand at 1000, 2000 and 3000. Other kinds get one at the finish, or none if the stage
    // has no finish.
    const int count = stage.stageType == StageType::Knockout ? GetRivalsCount(stage) : finish > 0 ? 1 : 0;
    for (int i = 1; i <= count; ++i)
        gates.push_back(finish * float(i) / float(count));
    if (stage.stageType == StageType::Free)
        for (const FreeRaceMetaVask& race : BaseModel::QueryAll<FreeRaceMetaVask>())
            for (size_t i = 0; race.order == stage.order && i < race.checkPoints.size(); ++i)
                gates.push_back(finish * race.checkPoints[i].distanceRatio);
    return gates;
}

// Whose picture a post of an arch would go through above its foot, which may stand in snow or grass; empty: nobody's.
std::string WhatIsAt(const TrackItem& piece, const Matrix4& toGate, Vector2 post)
{
    const std::set<std::string> ground{"ground", "grass", "road", "far road", "water"};
    for (const MeshRenderer* part : piece.object().GetAllInChildren<MeshRenderer>())
    {
        if (!part->mesh || ground.contains(part->object().name))
            continue;
        // Corners go from the part's own space through the world into the gate's, where a post is
        // just an x and a z.
        const Matrix4 place = toGate * part->transform().ToWorld();
        const Bounds all = MoveBounds(part->mesh->bounds(), place);
        if (std::abs(all.center.x - post.x) > all.extents.x || std::abs(all.center.z - post.y) > all.extents.z)
            continue;
        for (const std::vector<uint32_t>& corners : part->mesh->subMeshes)
            for (size_t i = 0; i + 2 < corners.size(); i += 3)
            {
                Vector3 face[3];                               // as seen from the post
                for (size_t k = 0; k < 3; ++k)
                    face[k] = TransformPoint(place, part->mesh->positions[corners[i + k]]) - Vector3(post.x, 0, post.y);
                // Twice the signed area, seen from above, of the triangle between the post and two
                // corners. The area opposite a corner, divided by the sum of the three, is that
                // corner's weight at the post.
                const auto area = [&](int a, int b) { return face[a].x * face[b].z - face[b].x * face[a].z; };
                const Vector3 shares(area(1, 2), area(2, 0), area(0, 1));
                const float sum = shares.x + shares.y + shares.z;
                // Dividing by the sum makes the test the same for either winding; a negative
                // weight means that the post is outside the face. A sum of 0 is a face seen on
                // edge, which has no single height here and cannot be divided by.
                if (sum == 0 || std::min({shares.x / sum, shares.y / sum, shares.z / sum}) < 0)
                    continue;
                // The weighted mean of the corners' heights: with areas 3, 3 and 3 and heights 0,
                // 3 and 6 the face is 3 m up at the post, and so in its way.
                const float height = Dot(shares, {face[0].y, face[1].y, face[2].y}) / sum;
                if (height > 1 && height < 8.5f)
                    return part->object().name + " of " + piece.object().name;
            }
    }
    return {};
}

void CheckGate(const LaidStage& laid, float distance)
{
    const TrackItem& piece = laid.PieceAt(distance);
    const Matrix4 frame = laid.FrameAt(distance);
    SceneObject& gate = NewObject("gate");
    gate.transform().SetPose(Vector3(frame[3]), LookRotation(Vector3(frame[2]), Vector3(frame[1])));
    AddGateArch(GateArch::Finish, piece, gate);
    const float edge = piece.Get<TrackItemGenParams>()->roadEdge;
    // Scenery near a joint may belong to the neighbouring piece, so both neighbours are searched
    // too; at an end of the road one of them is null.
    for (const TrackItem* beside : std::initializer_list<const TrackItem*>{piece.prev, &piece, piece.next})
        for (const float side : {1.0f, -1.0f})
            for (const float away : {1.1f, 1.6f, 2.1f})
                for (const float along : {0.2f, 0.6f, 1.0f})
                    if (beside)
                        CHECK(WhatIsAt(*beside, InverseOf(frame), {side * (edge + away), along}) == "");
    DestroyNow(gate);
}

// Measured on the ground plan to the nearest point of the spline, not to the line between points,
// so it comes out a little large in between: 12 m beside the middle of two points 10 m apart
// counts as 13, before the edge is taken off. Below 0 is over the road.
float DistanceToRoad(const TrackItem& piece, Vector3 place)      // from its edge
{
    float nearest = 1e9f;
    for (int i = 0; i < piece.trackSpline->pointCount(); ++i)
    {
        const Vector3 way = piece.trackSpline->GetWorldPoint(i) - place;
        nearest = std::min(nearest, std::hypot(way.x, way.z));
    }
    return nearest - piece.Get<TrackItemGenParams>()->roadEdge;
}

// How far a thing's lowest corners are above the ground that is seen or felt; below 0 they are in it.
float GapBelow(const Mesh& mesh, const Transform& thing)
{
    const float lowest = std::ranges::min(mesh.positions, {}, &Vector3::y).y;
    float gap = -100;
    for (const Vector3& point : mesh.positions)
    {
        if (point.y > lowest + 0.05f)
            continue;
        const Vector3 foot = thing.PointToWorld(point);
        // The ray starts 30 m above the foot and reaches 50 m below it, so a foot sunk into a
        // slope still finds the ground above it and gives a negative gap. The largest gap counts:
        // one corner in the air is enough.
        if (const RayHit ground = CastRay({foot + Up * 30.0f, -Up, 80, MaskOf(LayerRoad)}); ground.collider)
            gap = std::max(gap, foot.y - ground.point.y);
    }
    return gap;
}
}

TEST_CASE("the cars and gates of every stage have their places on its road")
{
    REQUIRE(LoadTables());
    LoadTuning();
    std::map<std::string, std::vector<const StageMetaVask*>> levels;
    for (const StageMetaVask& stage : BaseModel::QueryAll<StageMetaVask>())
        levels[stage.levelResourcePath].push_back(&stage);
    for (const auto& [level, stages] : levels)
    {
        // The longest stage gives a road that reaches the gates of the shorter ones too, so a
        // level is laid once.
        const LaidStage laid(*std::ranges::max(stages, {}, &StageMetaVask::finishDistance));       // the others see no difference
        for (const StageMetaVask* stage : stages)
        {
            INFO(stage->id(), " on ", level);
            CheckGrid(*stage, laid);
            CHECK(laid.length() > float(stage->finishDistance) + 30);
            for (const float gate : GatesOf(*stage))
            {
                INFO("gate at ", gate);
                CheckGate(laid, gate);
            }
        }
    }
    UnloadAllScenes();
}

TEST_CASE("nothing beside a road hangs in the air")
{
    constexpr float reach = 32, gap = 0.8f;                    // metres; no car gets further
    REQUIRE(LoadTables());
    std::set<std::string> levels;
    int things = 0;
    for (const StageMetaVask& stage : BaseModel::QueryAll<StageMetaVask>())
    {
        // The order matters: an endless stage must be skipped before its level is noted, or a
        // finite stage on the same level would be passed over as well.
        if (stage.finishDistance <= 0 || !levels.insert(stage.levelResourcePath).second)
            continue;
        INFO(stage.levelResourcePath);
        const LaidStage laid(stage);
        StepPhysics();
        for (const LevelObjectCategory* thing : laid.object.object().GetAllInChildren<LevelObjectCategory>(true))
        {
            const MeshRenderer* renderer = thing->Get<MeshRenderer>();
            const TrackItem* piece = thing->object().GetInParents<TrackItem>();
            if (!piece || !renderer || !renderer->mesh || renderer->mesh->positions.empty())
                continue;
            // Extents are half sizes, so this is a mesh more than 20 m long.
            if (renderer->mesh->bounds().extents.z > 10)       // a wood stands on several slopes
                continue;
            const float away = DistanceToRoad(*piece, thing->transform().position());
            if (away < 1 || away > reach)      // over the road, or on a parapet
                continue;
            ++things;
            CHECK_MESSAGE(GapBelow(*renderer->mesh, thing->transform()) < gap, thing->object().name, " of ", piece->object().name);
        }
    }
    // Guards against passing with hardly anything looked at, should the filters above or the
    // tables leave too few things.
    CHECK(things > 10'000);
    UnloadAllScenes();
}
