#pragma once
// The base of a car's sounds that play events. A script makes its nodes when it is enabled and drives their parameters;
// the base carries them along with the car, tells them its speed and the view, and lets them go.
#include "engine/sound/Events.h"
#include "vehicle/BaseScript.h"
#include <deque>

class BaseCar;
class Car;
class RigidBody;

// One event of a script. It falls silent with it.
class FMODEventNode
{
public:
    explicit FMODEventNode(std::shared_ptr<SoundEvent> event) : m_event(std::move(event)) {}
    FMODEventNode(const FMODEventNode&) = delete;
    ~FMODEventNode() { Stop(StopMode::Immediate); }

    void SetParameter(std::string_view name, float value) { m_event->SetParameter(name, value); }
    float GetParameterValue(std::string_view name) const { return m_event->GetParameter(name); }
    void Set3DAttributes(Vector3 position, Vector3 velocity) { m_event->SetPlace(position, velocity); }

    void Start() { m_event->Start(); }
    void StartUnlessPlaying();
    void Stop(StopMode mode) { m_event->Stop(mode); }
    bool IsPlaying() const { return m_event->IsPlaying(); }
    const SoundEventAsset& asset() const { return m_event->asset(); }

private:
    std::shared_ptr<SoundEvent> m_event;
};

// Stands below a car; without one it stays silent.
class FMODBaseScript : public REZOBaseScript
{
public:
    static constexpr std::string_view CameraViewParam = "CameraView";      // 1 from inside, 2 from outside
    static constexpr std::string_view SpeedMPH = "SpeedMPH";
    static constexpr std::string_view OwnCarParam = "OwnCar";              // 1 on the player's, which is heard above the others
    static constexpr std::string_view VoidSoundEvent = "event:/GameEvents/Void";

    // The first of the two that exists, else the silent event, else an empty text.
    static std::string_view ResolveEventLink(std::string_view eventLink, std::string_view defaultLink);
    const std::deque<FMODEventNode>& nodes() const { return m_nodes; }

    void OnEnable() override;

protected:
    // Who overrides one of these calls it too: the first after making his nodes.
    bool OnEnableHandler() override;
    void OnDisableHandler() override;
    void UpdateHandler(float dt) override;

    // Null when there is not even the silent event; then the script is off for good.
    FMODEventNode* CreateNode(std::string_view eventRef, std::string_view fallbackEventRef = VoidSoundEvent);
    FMODEventNode* CreateCarNamedNode(std::string_view eventRef, std::string_view fallbackEventRef);   // {0} is the car's name

    BaseCar& raceCar() const { return *m_raceCar; }
    Car& car() const { return *m_car; }

private:
    void Set3DAttributes();
    void OnChangeCameraView(bool outside);

    Ref<BaseCar> m_raceCar;
    Ref<Car> m_car;
    Ref<RigidBody> m_cachedRigidbody;
    Fresh<std::deque<FMODEventNode>> m_nodes;
    bool m_initFailed = false;
    float m_cameraView = 2;                            // for nodes that are made later
    Subscription m_viewChanged;
};
