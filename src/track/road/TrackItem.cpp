/*
 * Turns a template of a road piece into something that cars and neighbouring pieces can use.
 * Centre line, borders and lanes are found once by object name, and the later steps rely on these
 * references. After placing, the splines are refreshed first, because the direction vectors at the
 * points of the centre line come from their world positions; the frame at a distance along the
 * road is then blended from those vectors. Pieces are joined and separated together with their
 * lanes, so both chains have the same seams.
 */
#include "track/road/TrackItem.h"
#include "engine/Log.h"
#include "engine/Random.h"
#include "engine/physics/Physics.h"
#include "foundation/Lists.h"
#include "render/Render.h"
#include "track/scenery/ObjectRandomView.h"
#include "track/scenery/Roadside.h"
#include "vehicle/Surfaces.h"

// Preparing a template

void TrackItem::CreateFromGenParams()
{
    // Missing parameters are only logged, because the later steps can do without them; a missing
    // connect point or spline throws.
    if (!Get<TrackItemGenParams>())
        LogError(fmt::format("{}: required component not found: TrackItemGenParams", object().name));
    connectPoint = object().Find("connect_point");
    if (!connectPoint)
        throw std::runtime_error("Object not found: " + object().name + "/connect_point");
    const auto spline = [this](const char* name) -> TrackSpline&
    {
        const SceneObject* child = object().Find(name);
        TrackSpline* found = child ? child->Get<TrackSpline>() : nullptr;
        if (!found)
            throw std::runtime_error("Spline not found: " + object().name + "/" + name);
        return *found;
    };
    trackSpline = spline("trackspline");
    fwdLeftBorder = spline("fwd_left_border");
    fwdRightBorder = spline("fwd_right_border");
    invLeftBorder = spline("inv_left_border");
    invRightBorder = spline("inv_right_border");
    PopulateLanes();
    length = initialLength = trackSpline->length();
}

void TrackItem::PopulateLanes()
{
    std::vector<TrackLane*> found = object().GetAllInChildren<TrackLane>(true);
    // The order of the names decides which lane counts as next to the centre line, whatever order
    // the children come in.
    std::sort(found.begin(), found.end(),
              [](const TrackLane* a, const TrackLane* b) { return a->object().name < b->object().name; });
    std::vector<Ref<TrackLane>> forward, reverse;              // "lane_f_1", "lane_r_1"
    for (TrackLane* lane : found)
    {
        // A name without an underscore throws here, and a second part other than "f" makes the
        // lane a reverse one.
        const bool isForward = Split(lane->object().name, "_").at(1) == "f";
        (isForward ? forward : reverse).push_back(lane);
    }
    for (std::vector<Ref<TrackLane>>* direction : {&forward, &reverse})
        for (size_t i = 0; i < direction->size(); ++i)
        {
            TrackLane& lane = *(*direction)[i];
            // An id of 0 means that the template set none; one that is already set stays. GetLane
            // goes by the place in the list, not by this id.
            if (lane.laneId == 0)
                lane.laneId = int(i) + 1;
            lane.parent = *this;
            lane.spline = lane.Get<TrackSpline>();
            lane.isInverseMove = direction == &reverse;
            if (i == 0)
                continue;
            // The lane before in the list is nearer the centre line, so the first lane has no left
            // neighbour and the last no right one.
            lane.leftLane = (*direction)[i - 1];
            lane.leftLane->rightLane = lane;
        }
    forwardLanes = int(forward.size());
    lanes = std::move(forward);
    lanes.insert(lanes.end(), reverse.begin(), reverse.end());
}

// Placing

void TrackItem::OnUpdateTransform()
{
    for (const Ref<TrackLane>& lane : lanes)
        lane->spline->OnUpdateWorldTransform();
    for (const Ref<TrackSpline>& spline : {trackSpline, fwdLeftBorder, fwdRightBorder, invLeftBorder, invRightBorder})
        spline->OnUpdateWorldTransform();
    // Sampled last, because it needs the refreshed centre line.
    m_middle = trackSpline->SamplePoint(trackSpline->length() / 2);
}

void TrackItem::OnAfterSpawned()
{
    length = trackSpline->length();
    CalcBasisVectors();
    if (const TrackItemGenParams* params = Get<TrackItemGenParams>(); params && !params->treeVariants.empty())
    {
        const int shown = Random::RangeInt(0, int(params->treeVariants.size()));
        // The variants that were not drawn are switched off explicitly. Null entries are skipped
        // here but still count in the draw.
        for (int i = 0; i < int(params->treeVariants.size()); ++i)
            if (const Ref<SceneObject>& trees = params->treeVariants[size_t(i)])
                trees->SetActive(i == shown);
    }
    for (ObjectRandomView* view : object().GetAllInChildren<ObjectRandomView>())
        view->Show(this, false);
    PrepareColliders();
    // Raised once the direction vectors and grounds are ready, so that listeners can already ask
    // for frames.
    spawned.Raise(*this);
    StartCullingTrackPiece(object());
}

void TrackItem::OnBeforeDespawned()
{
    StopCullingTrackPiece(object());
}

void TrackItem::PrepareColliders()
{
    const TrackItemGenParams* params = Get<TrackItemGenParams>();
    for (MeshCollider* collider : object().GetAllInChildren<MeshCollider>())
    {
        const auto isCalled = [&](const char* name) { return collider->object().name.find(name) != std::string::npos; };
        const std::string ground = isCalled("roadside_col") ? (params ? params->roadside : "gravel")
                                 : isCalled("middle_col")   ? (params ? params->middle : "grass")
                                 : isCalled("road_col")     ? "asphalt"
                                 : isCalled("water_col")    ? "water"
                                                            : "";
        // Colliders with other names keep their tag and surface, and so do those for which the
        // parameters give an empty ground.
        if (ground.empty())
            continue;
        collider->object().tag = "Road";
        hasSoftMiddle |= isCalled("middle_col");
        REZOSurface* surface = collider->Get<REZOSurface>();
        (surface ? *surface : collider->object().Add<REZOSurface>()).SetTemplate(ground);
    }
}

void TrackItem::CalcBasisVectors()
{
    // The borders are read with the point numbers of the centre line, so they need a point for
    // each of its points. The results are world directions: moving the piece leaves them valid,
    // turning it does not.
    const size_t count = size_t(trackSpline->pointCount());
    m_normalVectors.resize(count);
    m_rightVectors.resize(count);
    m_frontVectors.resize(count);
    for (size_t i = 0; i < count; ++i)
    {
        const int point = int(i);
        m_rightVectors[i] = Normalize(fwdRightBorder->GetWorldPoint(point) - invLeftBorder->GetWorldPoint(point));
        m_frontVectors[i] = Normalize(trackSpline->GetWorldVelocity(point));
        m_normalVectors[i] = Normalize(Cross(m_frontVectors[i], m_rightVectors[i]));
    }
}

RoadFrame TrackItem::GetBasisVectors(float distance, TrackSpline::SampleCache& cache) const
{
    RoadFrame frame;
    Vector3 vel, acc;
    frame.origin = trackSpline->SamplePoint(distance, cache, vel, acc);
    const size_t end = size_t(cache.index);
    // The share of the later point. Between points at 20 m and 30 m, with dInv 0.1, a distance of
    // 24 gives 0.4: the frame takes 0.6 of the earlier vectors and 0.4 of the later ones.
    const float t = Clamp01((distance - trackSpline->GetDistanceAt(cache.index - 1)) * cache.dInv);
    const auto mix = [&](const std::vector<Vector3>& vectors)
    { return Normalize(vectors[end - 1] * (1 - t) + vectors[end] * t); };
    frame.normal = mix(m_normalVectors);
    frame.front = mix(m_frontVectors);
    frame.right = mix(m_rightVectors);
    frame.radiusInv = 1 / TrackSpline::CalcCurvature(vel, acc);
    return frame;
}

// Widths, by the first point of each border

TrackItemMetrics TrackItem::GetTrackMetrics() const
{
    const float center = trackSpline->GetLocalPoint(0).x;
    return {.length = length,
            .fwdLanesWidth = std::abs(center - fwdRightBorder->GetLocalPoint(0).x),
            .revLanesWidth = std::abs(center - invLeftBorder->GetLocalPoint(0).x)};
}

float TrackItem::GetRoadWidth() const
{
    return fwdRightBorder->GetLocalPoint(0).x - invLeftBorder->GetLocalPoint(0).x;
}

TrackLane& TrackItem::GetLane(int signedLaneId) const
{
    if (!HasLane(signedLaneId))
        throw std::out_of_range(fmt::format("{} has no lane {}", object().name, signedLaneId));
    // Reverse lanes follow the forward ones in the list. With two forward lanes, +2 gives index 1,
    // -1 gives 2 + 1 - 1 = 2, and -2 gives 3.
    return *lanes[size_t(signedLaneId > 0 ? signedLaneId - 1 : forwardLanes - signedLaneId - 1)];
}

// Neighbours

void TrackItem::LinkNext(TrackItem& item)
{
    // An existing link on either side is kept; the pieces must be unlinked before they can be
    // joined differently.
    if (next || item.prev)
        return;
    for (size_t i = 0; i < lanes.size(); ++i)
    {
        // Lanes are paired by index, so the next piece needs the same layout; with fewer lanes,
        // at() throws. A reverse lane runs from the next piece into this one, which swaps the
        // roles of before and after.
        TrackLane& before = lanes[i]->isInverseMove ? *item.lanes.at(i) : *lanes[i];
        TrackLane& after = lanes[i]->isInverseMove ? *lanes[i] : *item.lanes.at(i);
        before.next = &after;
        after.prev = &before;
    }
    next = &item;
    item.prev = this;
}

void TrackItem::Unlink()
{
    const auto separate = [](TrackItem* before, TrackItem* after)
    {
        if (!before || !after)
            return;
        // Only the lane ends at this seam are cleared, so the links at the far side of each
        // neighbour survive. For a reverse lane of the earlier piece, the end at the seam is its
        // start.
        for (const Ref<TrackLane>& lane : before->lanes)
            (lane->isInverseMove ? lane->prev : lane->next) = nullptr;
        for (const Ref<TrackLane>& lane : after->lanes)
            (lane->isInverseMove ? lane->next : lane->prev) = nullptr;
        before->next = nullptr;
        after->prev = nullptr;
    };
    separate(prev, this);
    separate(this, next);
}

// The mirror image

// Only of what stands beside the road: a road with two lanes there and one back must not become one with one and two.
void TrackItem::MakeMirrored()
{
    const Vector3 end = connectPoint->transform().localPosition();
    for (SceneObject* child : object().children())
    {
        // The connect point and the splines stay, so lanes and neighbours fit as before.
        if (connectPoint == child || child->Get<TrackSpline>() || child->name == "road")
            continue;
        Transform& part = child->transform();
        const Vector3 there = part.localPosition();
        // A half turn about the middle of the piece, not a reflection, so meshes are not turned
        // inside out. With the end at z = 100, a part at x = 8, z = 30 goes to x = -8, z = 70.
        part.SetLocalPose({-there.x, there.y, end.z - there.z}, AngleAxis(180, Up) * part.localRotation());
    }
    // Undoes the half turn for single things, which keep their new place but face as they did
    // before.
    const auto turnBack = [](Transform& thing) { thing.SetRotation(AngleAxis(-180, Up) * thing.rotation()); };
    for (const ttGizmoRef* place : object().GetAllInChildren<ttGizmoRef>(true))                     // signs still face the driver
        if (!place->enableDirectionMirroring)
            turnBack(place->transform());
    for (const LevelObjectCategory* thing : object().GetAllInChildren<LevelObjectCategory>(true))
        if (!thing->turnsWithPiece)
            turnBack(thing->transform());
}
