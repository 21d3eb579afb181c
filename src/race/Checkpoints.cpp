/*
 * Builds the gates of a race, with their ground lines, smoke and arches, as children of the
 * manager's object. Init makes a hidden gate for each entry, in order of distance. The road may
 * not reach a gate yet, so gates are placed and shown only when there is track under them: first
 * in Init, then at each TrackChanged until none is waiting. The start arch stands apart from the
 * list and is no checkpoint.
 */
#include "race/Checkpoints.h"
#include "data/records/StageRecords.h"
#include "engine/Resources.h"
#include "engine/Template.h"
#include "engine/render/MeshRenderer.h"
#include "track/Track.h"
#include "track/seasons/Gates.h"

DESCRIBE(CheckpointManager, BASE(Component));
TEMPLATE_COMPONENT(CheckpointManager);

// A gate

// A chequered band from border to border, or a plain one.
static std::shared_ptr<const Mesh> GroundLine(float left, float right, bool chequered)
{
    constexpr float length = 0.9f, height = 0.02f;             // metres, of one square and above the road
    const Color32 white{236, 236, 230, 235}, black{24, 24, 26, 235}, amber{255, 176, 32, 200};
    // Rounded down, and the columns are then stretched to fill the width: 10 m gives 11 columns of
    // about 0.91 m each.
    const int columns = chequered ? int((right - left) / length) : 1;
    auto mesh = std::make_shared<Mesh>();
    std::vector<uint32_t>& indices = mesh->subMeshes.emplace_back();
    for (int row = 0; row < (chequered ? 2 : 1); ++row)
        for (int column = 0; column < columns; ++column)
        {
            // Each square has four corners of its own, so neighbours can differ in colour. Its
            // indices count from here.
            const uint32_t first = uint32_t(mesh->positions.size());
            for (const Vector2& corner : {Vector2(0, 0), Vector2(0, 1), Vector2(1, 1), Vector2(1, 0)})
            {
                mesh->positions.push_back(
                    {Lerp(left, right, (float(column) + corner.x) / float(columns)), height, (float(row) + corner.y) * length});
                mesh->colors.push_back(!chequered ? amber : (row + column) % 2 ? black : white);
                mesh->uvs[0].push_back({0.5f, 0.5f});
            }
            for (const uint32_t corner : {0, 1, 2, 0, 2, 3})
                indices.push_back(first + corner);
        }
    mesh->Changed();
    return mesh;
}

void Checkpoint::Setup(float leftBorder, float rightBorder, bool isFinish)
{
    MeshRenderer& line = object().Add<MeshRenderer>();
    line.mesh = GroundLine(leftBorder, rightBorder, isFinish);
    // Made at the first gate and shared by all later ones. It is never deleted, so it cannot be
    // torn down before something that still uses it at exit.
    static const auto& paint = *new std::shared_ptr<const Material>(std::make_shared<Material>("Decal", RenderQueue::Decal));
    line.materials = {paint};
    line.castsShadow = false;

    // The smoke is optional: without the prefab the gate still has its line. Otherwise it rises at
    // both borders and in the middle, in the gate's own space.
    if (const auto smoke = LoadResource<SceneObject>(isFinish ? "Prefabs/Race/FinishlineSmoke" : "Prefabs/Race/CheckpointSmoke"))
        for (const float x : {leftBorder, 0.0f, rightBorder})
            Instantiate(*smoke, &object()).transform().SetLocalPosition({x, 0, 0});
}

void Checkpoint::OnChangeWorldOrigin(Vector3 originOffset)
{
    transform().SetPosition(transform().position() - originOffset);
}

// All gates of a race

void CheckpointManager::Init(std::vector<CheckPointInfo>& checkPointInfos, float finishDistance)
{
    // Makes a second Init start from nothing instead of adding to the gates of the first.
    Cleanup();
    // Sorts the caller's own vector, which stays sorted afterwards.
    std::ranges::stable_sort(checkPointInfos, {}, &CheckPointInfo::distanceRatio);
    for (const CheckPointInfo& info : checkPointInfos)
    {
        SceneObject& object = NewObject("checkpoint", &this->object());
        // Inactive also means not yet placed: TryEnableCheckpoints goes by this flag.
        object.SetActive(false);
        Checkpoint& gate = object.Add<Checkpoint>();
        // A ratio of 0.5 in a race of 3000 m puts the gate at 1500 m.
        gate.distanceFromStart = info.distanceRatio * finishDistance;
        gate.index = checkpointCount();
        m_checkpoints.push_back(gate);
    }
    // Subscribed before the first attempt, because that attempt ends the subscription if it can
    // place all the gates. The other way round it would stay on for nothing.
    if (IBaseTrack* track = CurrentTrack())
        m_trackChanged = track->TrackChanged.Subscribe([this] { TryEnableCheckpoints(); });
    TryEnableCheckpoints();
    AddStartArch();
}

// Only for the eye. Cars roll through the countdown; this is about where they are when it ends.
constexpr float startArchDistance = 128;                       // metres

// Tried once, from Init; if the track has no item to offer then, the race goes without this arch.
void CheckpointManager::AddStartArch()
{
    const IBaseTrack* track = CurrentTrack();
    const TrackItem* item = track ? BaseTrackExtensions::GetNearestTrackItem(*track, startArchDistance) : nullptr;
    if (!item)
        return;
    TrackSpline::SampleCache cache;
    // The item wants a distance from its own beginning: if it starts at 100 m, the arch stands 28
    // m into it.
    const RoadFrame road = item->GetBasisVectors(startArchDistance - item->distanceFromStart, cache);
    m_startArch = NewObject("start", &object());
    m_startArch->transform().SetPose(road.origin, LookRotation(road.front, road.normal));
    m_startArch->Add<SimpleFloatingObject>();
    AddGateArch(GateArch::Start, *item, *m_startArch);
}

bool CheckpointManager::IsArchAhead(float distanceFromStart, float reach) const
{
    // Both ends are excluded: the arch at 128 m is ahead of a car at 100 m with a reach of 50, but
    // not of one at 128 m. Gates still waiting for their road count too.
    const auto isAhead = [&](float arch) { return arch > distanceFromStart && arch < distanceFromStart + reach; };
    return isAhead(startArchDistance) ||
           std::ranges::any_of(m_checkpoints, isAhead, [](const Ref<Checkpoint>& gate) { return gate->distanceFromStart; });
}

void CheckpointManager::Cleanup()
{
    if (m_startArch)
        Destroy(*m_startArch);
    // Ended before the gates go, so a change of the track cannot reach for one that is gone.
    m_trackChanged.End();
    for (const Ref<Checkpoint>& gate : m_checkpoints)
        if (gate)
            Destroy(gate->object());
    m_checkpoints.clear();
}

void CheckpointManager::TryEnableCheckpoints()
{
    bool all = true;
    // Gates already shown are skipped, so nothing is built twice, and a failure does not keep the
    // later ones from being tried.
    for (const Ref<Checkpoint>& gate : m_checkpoints)
        if (!gate->object().activeSelf() && !TryEnableCheckpoint(*gate))
            all = false;
    if (all)
        m_trackChanged.End();
}

bool CheckpointManager::TryEnableCheckpoint(Checkpoint& gate)
{
    const IBaseTrack* track = CurrentTrack();
    const TrackItem* item = track ? BaseTrackExtensions::GetNearestTrackItem(*track, gate.distanceFromStart) : nullptr;
    // The nearest item may end short of the gate: with track up to 1400 m, a gate at 1500 m has to
    // wait for more.
    if (!item || gate.distanceFromStart > item->distanceFromStart + item->length)
        return false;
    TrackSpline::SampleCache cache;
    const RoadFrame road = item->GetBasisVectors(gate.distanceFromStart - item->distanceFromStart, cache);
    gate.transform().SetPose(road.origin, LookRotation(road.front, road.normal));
    gate.Setup(item->invLeftBorder->GetLocalPoint(0).x, item->fwdRightBorder->GetLocalPoint(0).x, IsFinish(gate.index));
    AddGateArch(IsFinish(gate.index) ? GateArch::Finish : GateArch::Checkpoint, *item, gate.object());
    // Comes last, since from now on the gate counts as done and is not set up again.
    gate.object().SetActive(true);
    return true;
}
