/*
 * Creates the event nodes of a car's sound scripts, keeps them at the car's place and feeds them
 * speed and camera view. Enabling finds the car first, since making nodes needs its name and
 * whether it is the player's. Derived scripts then make their nodes and hand over to the base
 * handler, which refuses if one of them failed. Disabling destroys the nodes, which silences them.
 */
#include "audio/EventScript.h"
#include "driving/PlayerCar.h"
#include "engine/physics/Physics.h"
#include "render/CameraSwitch.h"

void FMODEventNode::StartUnlessPlaying()
{
    if (!IsPlaying())
        Start();
}

// Making nodes

std::string_view FMODBaseScript::ResolveEventLink(std::string_view eventLink, std::string_view defaultLink)
{
    for (const std::string_view link : {eventLink, defaultLink, VoidSoundEvent})
        if (SoundEvent::Exists(link))
            return link;
    return {};
}

FMODEventNode* FMODBaseScript::CreateNode(std::string_view eventRef, std::string_view fallbackEventRef)
{
    std::shared_ptr<SoundEvent> event = SoundEvent::Create(ResolveEventLink(eventRef, fallbackEventRef));
    if (!event)
    {
        // Remembered, so that OnEnableHandler refuses now and on later attempts.
        m_initFailed = true;
        return nullptr;
    }
    // A deque does not move its elements when it grows at the end, so the pointers handed out
    // earlier stay valid until the nodes are cleared.
    FMODEventNode& node = m_nodes.emplace_back(std::move(event));
    node.SetParameter(CameraViewParam, m_cameraView);
    node.SetParameter(OwnCarParam, m_raceCar->Get<PlayerCar>() ? 1 : 0);
    return &node;
}

FMODEventNode* FMODBaseScript::CreateCarNamedNode(std::string_view eventRef, std::string_view fallbackEventRef)
{
    constexpr std::string_view clone = "(Clone)";
    std::string_view name = m_raceCar->object().name;
    // An object named Van(Clone) looks for the events of Van.
    if (name.ends_with(clone))
        name.remove_suffix(clone.size());
    return CreateNode(fmt::format(fmt::runtime(eventRef), name), fallbackEventRef);
}

// Its life

void FMODBaseScript::OnEnable()
{
    m_raceCar = object().GetInParents<BaseCar>();
    if (!m_raceCar)
        return;
    m_car = m_raceCar->Get<Car>();
    if (CarCameraSwitchHandler* views = object().GetInParents<CarCameraSwitchHandler>())
        m_viewChanged = views->OnChangeCameraViewEvent.Subscribe(Bind<&FMODBaseScript::OnChangeCameraView>(this));
    REZOBaseScript::OnEnable();
    if (!isEnabled())
        OnDisableHandler();                            // nobody else would free what it had made by then
}

bool FMODBaseScript::OnEnableHandler()
{
    if (m_initFailed)
        return false;
    m_cachedRigidbody = object().GetInParents<RigidBody>();
    // Places the new nodes at once, before the first update.
    Set3DAttributes();
    return true;
}

void FMODBaseScript::OnDisableHandler()
{
    // Pointers that the scripts still hold are dead from here until they make new nodes.
    m_nodes.clear();
    m_viewChanged.End();
}

void FMODBaseScript::UpdateHandler(float)
{
    Set3DAttributes();
    const float speed = car().speedMPH();
    for (FMODEventNode& node : m_nodes)
        node.SetParameter(SpeedMPH, speed);
}

void FMODBaseScript::Set3DAttributes()
{
    const RigidBody* body = m_cachedRigidbody.get();
    // Without a rigid body the script's own place is used, with no velocity.
    const Vector3 position = (body ? body->transform() : transform()).position();
    const Vector3 velocity = body ? body->velocity() : Vector3();
    for (FMODEventNode& node : m_nodes)
        node.Set3DAttributes(position, velocity);
}

void FMODBaseScript::OnChangeCameraView(bool outside)
{
    m_cameraView = outside ? 2 : 1;
    for (FMODEventNode& node : m_nodes)
        node.SetParameter(CameraViewParam, m_cameraView);
}
