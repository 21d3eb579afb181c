#include "track/road/TrackItem.h"
#include "engine/Random.h"
#include "engine/physics/Physics.h"
#include "foundation/Console.h"
#include "foundation/Lists.h"
#include "render/Render.h"
#include "track/scenery/ObjectRandomView.h"
#include "track/scenery/Roadside.h"
#include "vehicle/Surfaces.h"

// Preparing a template

void TrackItem::CreateFromGenParams()
{
    if (!Get<TrackItemGenParams>())
        Trace::LogErrorFormat("{}: required component not found: TrackItemGenParams", object().name);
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
    std::sort(found.begin(), found.end(),
              [](const TrackLane* a, const TrackLane* b) { return a->object().name < b->object().name; });
    std::vector<Ref<TrackLane>> forward, reverse;              // "lane_f_1", "lane_r_1"
    for (TrackLane* lane : found)
    {
        const bool isForward = Split(lane->object().name, "_").at(1) == "f";
        (isForward ? forward : reverse).push_back(lane);
    }
    for (std::vector<Ref<TrackLane>>* direction : {&forward, &reverse})
        for (size_t i = 0; i < direction->size(); ++i)
        {
            TrackLane& lane = *(*direction)[i];
            if (lane.laneId == 0)
                lane.laneId = int(i) + 1;
            lane.parent = *this;
            lane.spline = lane.Get<TrackSpline>();
            lane.isInverseMove = direction == &reverse;
            if (i == 0)
                continue;
            lane.leftLane = (*direction)[i - 1];
            lane.leftLane->rightLane = lane;
        }
    if (reverse.size() < forward.size())
        throw std::runtime_error("Fewer reverse lanes than forward ones: " + object().name);
    lanesPerDirection = int(forward.size());
    reverse.resize(forward.size());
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
    m_middle = trackSpline->SamplePoint(trackSpline->length() / 2);
}

void TrackItem::OnAfterSpawned()
{
    length = trackSpline->length();
    CalcBasisVectors();
    if (const TrackItemGenParams* params = Get<TrackItemGenParams>(); params && !params->treeVariants.empty())
    {
        const int shown = Random::RangeInt(0, int(params->treeVariants.size()));
        for (int i = 0; i < int(params->treeVariants.size()); ++i)
            if (const Ref<SceneObject>& trees = params->treeVariants[size_t(i)])
                trees->SetActive(i == shown);
    }
    for (ObjectRandomView* view : object().GetAllInChildren<ObjectRandomView>())
        view->Show(this, false);
    PrepareColliders();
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
                                 : isCalled("road_col")     ? "asphalt"
                                 : isCalled("water_col")    ? "water"
                                                            : "";
        if (ground.empty())
            continue;
        collider->object().tag = "Road";
        REZOSurface* surface = collider->Get<REZOSurface>();
        (surface ? *surface : collider->object().Add<REZOSurface>()).SetTemplate(ground);
    }
}

void TrackItem::CalcBasisVectors()
{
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

void TrackItem::GetRoadWidth(float& leftWidth, float& leftCenterOffset, float& rightWidth, float& rightCenterOffset) const
{
    const auto x = [](const Ref<TrackSpline>& border) { return border->GetLocalPoint(0).x; };
    leftWidth = x(invRightBorder) - x(invLeftBorder);
    rightWidth = x(fwdRightBorder) - x(fwdLeftBorder);
    leftCenterOffset = x(invRightBorder) - leftWidth / 2;
    rightCenterOffset = x(fwdLeftBorder) + rightWidth / 2;
}

TrackLane& TrackItem::GetLane(int signedLaneId) const
{
    const int number = std::abs(signedLaneId);
    if (number < 1 || number > lanesPerDirection)
        throw std::out_of_range(fmt::format("{} has no lane {}", object().name, signedLaneId));
    return *lanes[size_t(number - 1 + (signedLaneId < 0 ? lanesPerDirection : 0))];
}

// Neighbours

void TrackItem::LinkNext(TrackItem& item)
{
    if (next || item.prev)
        return;
    for (int k = 1; k <= lanesPerDirection; ++k)
    {
        GetLane(k).next = &item.GetLane(k);
        item.GetLane(k).prev = &GetLane(k);
        item.GetLane(-k).next = &GetLane(-k);
        GetLane(-k).prev = &item.GetLane(-k);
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
        for (int k = 1; k <= before->lanesPerDirection; ++k)
        {
            before->GetLane(k).next = nullptr;
            before->GetLane(-k).prev = nullptr;
            after->GetLane(k).prev = nullptr;
            after->GetLane(-k).next = nullptr;
        }
        before->next = nullptr;
        after->prev = nullptr;
    };
    separate(prev, this);
    separate(this, next);
}

// The mirror image

static void SwapPoints(TrackSpline& a, TrackSpline& b)
{
    const std::vector<Vector3> points = a.localPoints();
    a.SetLocalPoints(b.localPoints());
    b.SetLocalPoints(points);
}

void TrackItem::MakeMirrored()
{
    Transform& connect = connectPoint->transform();
    const Vector3 connectPlace = connect.localPosition();
    const Vector3 place = transform().position();
    const float depth = connect.position().z - place.z;
    connect.SetLocalPosition({-connectPlace.x, connectPlace.y, connectPlace.z});

    for (TrackSpline* spline : object().GetAllInChildren<TrackSpline>(true))
    {
        std::vector<Vector3> points = spline->localPoints();
        for (Vector3& point : points)
            point = {-point.x, point.y, depth - point.z};
        if (!spline->Get<TrackLane>())         // a lane changes sides instead, below, and so keeps its direction
            std::reverse(points.begin(), points.end());
        spline->SetLocalPoints(points);
    }
    SwapPoints(*fwdLeftBorder, *invRightBorder);
    SwapPoints(*fwdRightBorder, *invLeftBorder);
    for (int k = 1; k <= lanesPerDirection; ++k)
        SwapPoints(*GetLane(k).spline, *GetLane(-k).spline);

    for (SceneObject* child : object().children())
    {
        if (connectPoint == child)
            continue;
        if (TrackSpline* spline = child->Get<TrackSpline>())
        {
            if (std::abs(connectPlace.x) <= 0.0001f)
                continue;
            std::vector<Vector3> points = spline->localPoints();
            for (Vector3& point : points)
                point.x -= connectPlace.x;
            spline->SetLocalPoints(points);
            continue;
        }
        const Vector3 there = child->transform().position();
        child->transform().SetPose({2 * place.x - there.x, there.y, 2 * place.z + depth - there.z},
                                   AngleAxis(180, Up) * child->transform().rotation());
    }
    const auto turnBack = [](Transform& thing) { thing.SetRotation(AngleAxis(-180, Up) * thing.rotation()); };
    for (const ttGizmoRef* place : object().GetAllInChildren<ttGizmoRef>(true))                     // signs still face the driver
        if (!place->enableDirectionMirroring)
            turnBack(place->transform());
    for (const LevelObjectCategory* thing : object().GetAllInChildren<LevelObjectCategory>(true))
        turnBack(thing->transform());
}
