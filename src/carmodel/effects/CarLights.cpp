/*
 * Switches a car's lamps and lays its headlight pool on the road, then does the same for the
 * flashing of a police bar. CarLights sorts the flares below it into groups by name once, in
 * Start; from then on wheel updates drive the brake and reversing lights, and car updates move the
 * pool. CopSirenControl passes the pursuit state to CopSirenLights, which alternates red and blue
 * in its own Update.
 */
#include "carmodel/effects/CarLights.h"
#include "driving/CopCar.h"
#include "engine/Optimizations.h"
#include "engine/Time.h"
#include "engine/render/MeshRenderer.h"
#include "render/Flare.h"
#include "track/Track.h"
#include "track/scenery/Environment.h"
#include "vehicle/Car.h"

// Whole objects are switched: a car that blinks after a crash switches its renderers, and would light what has gone out meanwhile.
void CarLights::Group::SetActive(bool on)
{
    // The exchange yields the previous state, so a call that changes nothing touches no object.
    // That matters because the wheel updates call this again and again.
    if (std::exchange(isOn, on) != on)
        for (const Ref<SceneObject>& member : members)
            if (member)
                member->SetActive(on);
}

bool CarLights::SortFlares()
{
    const std::pair<const char*, Group*> groups[] = {{"headlight", &m_headlights}, {"taillight", &m_taillights},
                                                     {"brakelight", &m_brakelights}, {"reverselight", &m_reverselights}};
    bool hasAny = false;
    for (Flare* flare : object().GetAllInChildren<Flare>())
    {
        SceneObject& lamp = flare->object();
        // The name need just contain the group's word, and the first group that fits takes the
        // lamp.
        const auto group = std::ranges::find_if(groups, [&](const auto& one) { return lamp.name.find(one.first) != lamp.name.npos; });
        if (group != std::end(groups))
            group->second->members.emplace_back(lamp);
        hasAny |= group != std::end(groups);
        // A flare that fits no group is switched off too, and no group will light it again.
        lamp.SetActive(false);
    }
    return hasAny;
}

void CarLights::Start()
{
    constexpr float leastBrake = 0.05f, rayHeight = 10;        // of the pedal; metres
    Car* car = object().GetInParents<Car>();
    // Without a sorted flare or a Car above, the component turns itself off before it subscribes
    // to anything.
    if (!SortFlares() || !car)
        return SetEnabled(false);
    m_wheelsUpdated = car->OnUpdateWheelsEvent.Subscribe([this](Car& updated)
    {
        SetActiveBrakelights(updated.brake() > leastBrake);
        SetActiveReverselights(updated.gear() == -1);
    });
    m_baseCar = object().GetInParents<BaseCar>();
    if (SceneObject* projection = m_baseCar ? object().FindInChildren("headlight_projection") : nullptr)
    {
        projection->SetActive(false);
        m_projection.members = {Ref<SceneObject>(*projection)};
        // Kept in this object's own space, 10 metres above where the projection was built. The
        // projection itself is moved at each update, so its later position could not serve as a
        // start.
        m_rayStart = transform().PointFromWorld(projection->transform().position()) + Up * rayHeight;
        m_carUpdated = m_baseCar->PostUpdateEvent.Subscribe([this] { LayProjectionOnRoad(); });
    }
    // Outside night mode the projection stays off, and LayProjectionOnRoad then returns at once.
    if (const Environment* scene = Environment::instance(); scene && scene->nightCarLightsMode)
    {
        SetActiveHeadlights(true);
        SetActiveHeadlightsProjection(!scene->disableProjectedCarLights);
        SetActiveTaillights(true);
    }
}

// Metres from a flat pool up to the road, at this z of its middle line, and how many more at its right edge.
static Vector2 RiseOfRoad(const PositionOnTrack& car, const Transform& pool, float z)
{
    // These are the pool's local units, scaled with it: x = 0.5 is its right edge, and z = 0.5 its
    // far end, 17 metres past the middle.
    const Vector3 middle = pool.PointToWorld({0, 0, z}), toEdge = pool.PointToWorld({0.5f, 0, z}) - middle;
    TrackItem* item = car.trackItem.get();
    float along = 0, across = 0;
    // Where no piece of track is found the rise counts as zero, and the pool stays flat there.
    if (!CurrentTrack() || !BaseTrackExtensions::FindTrackItem(*CurrentTrack(), item, middle, along, across))
        return {};
    TrackSpline::SampleCache cache;
    const RoadFrame road = item->GetBasisVectors(along, cache);
    // Distances along the road's normal are divided by the cosine between that normal and the
    // pool's up, to measure them along the pool's up. If the right edge stands 0.1 higher over a
    // parallel road than the middle does, the second value is -0.1.
    return Vector2(Dot(road.origin - middle, road.normal), -Dot(toEdge, road.normal)) / Dot(pool.up(), road.normal);
}

void CarLights::LayProjectionOnRoad()
{
    // Exactly one member is present whenever this runs, since Start fills the group just before it
    // subscribes.
    const Ref<SceneObject>& projection = m_projection.members.front();
    const PositionOnTrack& road = *m_baseCar->positionOnTrack;
    if (!projection || !m_projection.isOn || !road.valid)
        return;
    const Vector3 from = transform().PointToWorld(m_rayStart), down = -transform().up();
    float distance = 0;
    const bool meetsRoad = Optimizations::FastRaycast(road.basisNormal, road.basisOrigin, from, down, distance);
    // If the ray finds no road plane, the road's own origin has to do. The projection looks
    // against the normal, with its up towards the car's front.
    projection->transform().SetPose(meetsRoad ? from + down * distance : road.basisOrigin,
                                    LookRotation(-road.basisNormal, transform().forward()));
    if (MeshRenderer* pool = projection->GetInChildren<MeshRenderer>())
    {
        // Sampled after the projection has been placed, because the pool's transform hangs on it.
        // The vector holds the two rises of the middle line first, then the two differences at the
        // edge.
        const Vector2 halfway = RiseOfRoad(road, pool->transform(), 0), end = RiseOfRoad(road, pool->transform(), 0.5f);
        pool->Properties().SetVector("_Road", {halfway.x, end.x, halfway.y, end.y});
    }
}

// The police

CopSirenLights& CopSirenLights::AddTo(SceneObject& bar, Vector3 red, Vector3 blue)
{
    // Show puts these names together again from "red" or "blue" and " flash", so they must stay as
    // they are.
    for (const auto& [name, flare, at] : {std::tuple("red flash", "Flares/SirenRed", red), {"blue flash", "Flares/SirenBlue", blue}})
    {
        SceneObject& flash = NewObject(name, &bar);
        flash.SetActive(false);
        flash.SetLayer(bar.layer());
        flash.transform().SetLocalPosition(at);
        flash.Add<Flare>().SetFlareData(LoadResource<FlareData>(flare));
    }
    return bar.Add<CopSirenLights>();
}

void CopSirenLights::Start()
{
    if (playsAtOnce)
        StartBlinking();
}

void CopSirenLights::SetPlaying(bool playing)
{
    // Being told the same state twice must not start the rhythm afresh.
    if (std::exchange(m_isPlaying, playing) == playing)
        return;
    m_played = 0;
    // Shown at once, because Update does nothing while stopped and would leave the last colour
    // burning.
    Show(playing ? Burning::Red : Burning::Neither);
}

void CopSirenLights::Update()
{
    constexpr float turn = 0.35f;              // seconds for each colour: under three flashes a second, for sensitive eyes
    if (!m_isPlaying)
        return;
    // The time wraps after 0.7 seconds: 0.3 is red, 0.4 is blue, and 0.72 becomes 0.02, which is
    // red again.
    m_played = Repeat(m_played + Time::Delta(), 2 * turn);
    if (const Burning due = m_played < turn ? Burning::Red : Burning::Blue; due != m_burning)
        Show(due);
}

void CopSirenLights::Show(Burning burning)
{
    m_burning = burning;
    for (const auto& [color, name] : {std::pair(Burning::Red, "red"), {Burning::Blue, "blue"}})
    {
        // While one lamp burns the other is dimmed below its resting brightness of 1.25, which
        // makes the change plainer.
        const float brightness = burning == color ? 2.4f : burning == Burning::Neither ? 1.25f : 0.55f;
        if (SceneObject* flash = object().Find(name + std::string(" flash")))
            flash->SetActive(burning == color);
        if (const SceneObject* lamp = object().Find(name); lamp && lamp->Get<MeshRenderer>())
            lamp->Get<MeshRenderer>()->Properties().SetColor("_Color", {brightness, brightness, brightness, 1});
    }
}

void CopSirenControl::OnEnable()
{
    if (CopCar* cop = Get<CopCar>())
        m_pursuit = cop->OnPursuitStateChagnedEvent.Subscribe([this](CopCar& changed) { SetSirenActive(changed.pursuitActive()); });
    SetSirenActive(false);
}

void CopSirenControl::OnDisable()
{
    // The subscription ends first, so no later change of the pursuit can light the siren of a
    // disabled control.
    m_pursuit.End();
    SetSirenActive(false);
}

void CopSirenControl::SetSirenActive(bool active)
{
    // Inactive objects are searched as well. A car without a light bar is left as it is.
    if (CopSirenLights* lights = object().GetInChildren<CopSirenLights>(true))
        lights->SetPlaying(active);
}
