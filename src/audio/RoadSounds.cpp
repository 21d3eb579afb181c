/*
 * Turns the state of the wheels and the contacts of the body into FMOD events. For the tyres, each
 * frame first lets the wheels mark the sounds they want in a table of surfaces, then a pass over
 * the table starts, stops and shapes them. Crashes follow the car's collision events: a hit starts
 * the impact unless the last one still drowns it, and lasting contact drives one sliding sound.
 * Both components make or look up their nodes only while enabled and end their subscriptions when
 * disabled.
 */
#include "audio/RoadSounds.h"
#include "driving/BaseCar.h"
#include "driving/CollisionResponses.h"
#include "driving/DrivingEvents.h"
#include "driving/PlayerCar.h"
#include "driving/nitro/TrickDetector.h"
#include "engine/Template.h"
#include "engine/physics/Physics.h"
#include "vehicle/Surfaces.h"

DESCRIBE(FMODTyreSound, STORED_AS("FMODTyreSound"));
DESCRIBE(FMODCarCollideSound, FIELD(crashVelocityFactor), FIELD(exclude));
TEMPLATE_COMPONENT(FMODTyreSound);
TEMPLATE_COMPONENT(FMODCarCollideSound);

// Tyres

float FMODTyreSound::GetSkidParams(float sTime, float saVol, float srVol, float load)
{
    // The tremor moves the first factor from 0.9 to about 1. Slip counts above 1.4 and 0.6, each
    // part adding 1 at most, and the load factor stops at 2, near 6700 newtons. With time 0, saVol
    // 1.9, srVol 0.6 and a load of 4000 the result is 0.9 * 0.5 * 1.2 = 0.54.
    return (sTime * 0.67f + 0.9f) * (Clamp01(saVol - 1.4f) + Clamp01(srVol - 0.6f)) * std::min(load * 0.0003f, 2.0f);
}

bool FMODTyreSound::MaterialSound::PlayIfAsked()
{
    // Reading the request also clears it, so a wheel has to ask again in the next frame or the
    // sound stops.
    const bool isAsked = node && std::exchange(playingState, false);
    // Only a change acts on the node, or a steady sound would begin anew in each frame. Without a
    // node neither state can be true, so there is no change and no null is used.
    if (std::exchange(lastPlayingState, isAsked) != isAsked)
        isAsked ? node->Start() : node->Stop(StopMode::Immediate);
    return isAsked;
}

bool FMODTyreSound::OnEnableHandler()
{
    // The number of a surface is its index here; the nodes follow in SoundsOf.
    m_surfaces.resize(size_t(RezoSurfaceManager::allTemplatesCount()));
    if (raceCar().Get<PlayerCar>())
        m_slipStream = GlobalEventSystem<PlayerCarSlipStreamTrickEvent>::Subscribe([this](const PlayerCarSlipStreamTrickEvent& event)
        {
            m_isInSlipStream |= event.trickInfo->type == TrickType::SlipStream;        // not each trick that pays while it lasts
        });
    return FMODBaseScript::OnEnableHandler();
}

void FMODTyreSound::OnDisableHandler()
{
    // The marks of touched surfaces go with the nodes, so the next enabling makes new ones.
    m_surfaces.clear();
    m_slipStream.End();
    FMODBaseScript::OnDisableHandler();
}

FMODTyreSound::SurfaceSounds* FMODTyreSound::SoundsOf(int surface)
{
    // Only the upper end is checked, as UpdateHandler raises a negative surface to 0.
    if (surface >= int(m_surfaces.size()))
        return nullptr;
    SurfaceSounds& sounds = m_surfaces[size_t(surface)];
    // Marked before the nodes are made, so each surface is tried once, even if it has no event.
    if (!std::exchange(sounds.isTouched, true))
    {
        const REZOWheelsSoundEffects& events = RezoSurfaceManager::Get(surface)->wheelSfxData;
        sounds.roll.node = CreateNode(events.rollSoundEvent);
        sounds.skid.node = CreateNode(events.skidSoundEvent);
    }
    return &sounds;
}

void FMODTyreSound::UpdateHandler(float dt)
{
    m_sTime.Advance(dt);
    // The flag is used up here, so the event must keep coming for the shelter to last. At 60
    // frames a second a step is 0.11, and the whole way takes nine frames.
    m_shelter = MoveTowards(m_shelter, std::exchange(m_isInSlipStream, false) ? 1 : 0, dt / 0.15f);
    const bool isRolling = car().speedKMH() > 3;
    float maxSkid = 0, maxSlip = 0;                    // of the wheels so far: one that skids sets off those after it too
    float rearSR = 0, rearSA = 0;
    int rearCount = 0;
    for (int index = WheelIndex::FrontLeft; index <= WheelIndex::RearRight; ++index)
    {
        const Wheel wheel = car().GetWheel(index);
        if (!wheel.enabled())
            continue;
        // Stands before the check for a surface, so an enabled rear wheel counts in the averages
        // without one too.
        if (!WheelIndex::IsFront(index))
        {
            rearSR += wheel.sr();
            rearSA += wheel.sa();
            ++rearCount;
        }
        const std::optional<int> surface = wheel.GetUserData();
        if (!surface)
            continue;
        maxSkid = std::max(maxSkid, GetSkidParams(m_sTime.time, wheel.saVol(), wheel.srVol(), wheel.vertForce().y));
        maxSlip = std::max(maxSlip, std::abs(wheel.w() - wheel.w0()));
        if (SurfaceSounds* sounds = SoundsOf(std::max(*surface, 0)))
        {
            sounds->roll.playingState = isRolling;
            sounds->skid.playingState = maxSkid > 0.01f;
        }
    }
    for (SurfaceSounds& sounds : m_surfaces)
    {
        if (sounds.skid.PlayIfAsked())
        {
            FMODEventNode& skid = *sounds.skid.node;
            skid.SetParameter("Velocity", maxSkid * 100);
            skid.SetParameter("RPM", car().rpm());
            skid.SetParameter("Pitch", maxSlip * 0.005f + 0.75f);
            // The lower bound of 1 keeps a car with no enabled rear wheel from dividing by zero.
            skid.SetParameter("SR", rearSR / float(std::max(rearCount, 1)));
            skid.SetParameter("SA", rearSA / float(std::max(rearCount, 1)));
        }
        if (sounds.roll.PlayIfAsked())
        {
            // Grows up to 20 m/s: 10 m/s gives 50, and from 20 on it stays at 100.
            sounds.roll.node->SetParameter("Velocity", Clamp01(car().speedMPS() * 0.05f) * 100);
            sounds.roll.node->SetParameter("RPM", car().rpm());
            sounds.roll.node->SetParameter("Shelter", m_shelter);
        }
    }
    FMODBaseScript::UpdateHandler(dt);                 // last, so that the nodes of this frame have their place
}

// Crashes

bool FMODCarCollideSound::OnEnableHandler()
{
    // Made before the subscriptions, because the handlers use the nodes without a check.
    m_collisionHitNode = CreateNode(DefaultImpact);
    m_collisionSlideNode = CreateNode(DefaultSlide);
    m_entered = raceCar().CollisionEnterEvent.Subscribe(Bind<&FMODCarCollideSound::OnHit>(this));
    m_stayed = raceCar().CollisionStayEvent.Subscribe(Bind<&FMODCarCollideSound::OnScrape>(this));
    m_exited = raceCar().CollisionExitEvent.Subscribe([this](const Collision&) { m_collisionSlideNode->Stop(StopMode::FadeOut); });
    return FMODBaseScript::OnEnableHandler();
}

void FMODCarCollideSound::OnDisableHandler()
{
    for (Subscription* subscription : {&m_entered, &m_stayed, &m_exited})
        subscription->End();
    FMODBaseScript::OnDisableHandler();
}

bool FMODCarCollideSound::IsSmallObjectCollision(const Collision& collision)
{
    return collision.body && collision.mass < 30;      // kg
}

bool FMODCarCollideSound::IsHeard(const Collision& collision) const
{
    // True up to a lean of 60 degrees, whose cosine is 0.5. A car further over is heard when its
    // body strikes the ground.
    const bool isOnWheels = raceCar().transform().up().y > 0.5f;
    // OnHit and ForceOf read the first contact point after this, so a collision without points has
    // to fail here.
    return !collision.points.empty() && !(isOnWheels && IsGround(collision)) &&
           std::ranges::find(exclude, collision.layer) == exclude.end();
}

void FMODCarCollideSound::UpdateHandler(float dt)
{
    constexpr float fade = 0.7f;                       // seconds in which a crash falls to a third
    // The exponential makes the decay independent of the frame rate: two steps of 0.1 seconds
    // leave as much as one of 0.2.
    m_ringing *= std::exp(-dt / fade);
    FMODBaseScript::UpdateHandler(dt);
}

// By how many m/s such a hit can change the speed of a usual car.
static float ForceOf(const Collision& collision)
{
    constexpr float usualCar = 1300;                   // kg
    // Only the speed along the normal counts, so brushing along a wall is weak however fast the
    // car is.
    const float closing = std::abs(Dot(collision.relativeVelocity, collision.points.front().normal));
    // At 10 m/s a body of 1300 kg gives 5, one of 100 kg about 0.7, and something without a body
    // the full 10.
    return collision.body ? closing * collision.mass / (collision.mass + usualCar) : closing;
}

// A hit that the last one still drowns changes nothing: a car that rattles along a wall would stutter. A clearly harder one
// begins anew, or the touch before a crash would silence it.
void FMODCarCollideSound::OnHit(const Collision& collision)
{
    if (!IsHeard(collision))
        return;
    FMODEventNode& hit = *m_collisionHitNode;
    const float force = ForceOf(collision);
    // After a hit of 6 the next needs at least 10 at once, but only about 4.3 when 0.7 seconds
    // have passed.
    if (hit.IsPlaying() && force < 1.5f * m_ringing + 1)
        return;
    const float speed = Length(collision.relativeVelocity);
    // Also keeps the division by speed below from meeting zero. A factor of 0 or less mutes the
    // crashes; any other size changes nothing here.
    if (speed * crashVelocityFactor <= 0)
        return hit.SetParameter("Velocity", 0);
    constexpr float immovable = 99999;                 // kg
    hit.SetParameter("Velocity", speed);
    hit.SetParameter("Mass", collision.body ? collision.mass : immovable);
    // 1 when the car strikes straight on, near 0 when it grazes.
    hit.SetParameter("HeadOn", std::abs(Dot(collision.relativeVelocity / speed, collision.points.front().normal)));
    hit.Start();
    // Set only by a hit that sounds, so the drowned ones do not prolong the ringing.
    m_ringing = force;
}

void FMODCarCollideSound::OnScrape(const Collision& collision)
{
    const bool isHeard = IsHeard(collision) && !IsSmallObjectCollision(collision);
    if (!isHeard && collision.object != m_scraped)     // the ground ends a scrape along its own rocks, not one along a rail
        return;
    const float speed = Length(collision.relativeVelocity);
    const bool isGlancing = std::abs(Dot(Normalize(collision.relativeVelocity), collision.points.front().normal)) < 1;
    m_collisionSlideNode->SetParameter("Velocity", speed);
    if (isHeard && speed > 4 && isGlancing)
    {
        // Remembered so that a later contact with the same object can still end the slide when it
        // is no longer heard itself.
        m_scraped = collision.object;
        m_collisionSlideNode->StartUnlessPlaying();
    }
    else
        m_collisionSlideNode->Stop(StopMode::FadeOut);
}
