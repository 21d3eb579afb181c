/*
 * Puts together a small drivable scene: a stage's road, a car made of plain boxes and cylinders,
 * cameras and a dashboard. StartFirstDrive calls the builders in turn, and the road must come
 * first because RoadAt reads the current track. RoadAt then serves the car's first placing, the
 * autopilot's aim and the way back to the start. The car is driven either by Driver, which steers
 * along the road in the fixed step, or by the input objects from TakeControls, which are made only
 * without the autopilot. Each frame the dashboard reads the car's speed and watches for a wish to
 * start again.
 */
#include "devtools/FirstDrive.h"
#include "core/Program.h"
#include "core/ProgramOptions.h"
#include "data/Database.h"
#include "data/StageRecords.h"
#include "data/Tuning.h"
#include "driving/Driving.h"
#include "driving/input/PlayerCarControl.h"
#include "driving/input/UIInputControl.h"
#include "engine/Scene.h"
#include "engine/Time.h"
#include "engine/Tween.h"
#include "engine/input/Input.h"
#include "engine/physics/Physics.h"
#include "engine/render/Graphics.h"
#include "engine/render/MeshRenderer.h"
#include "engine/sound/Events.h"
#include "engine/sound/Sound.h"
#include "engine/ui/Image.h"
#include "engine/ui/Text.h"
#include "persistence/Persistence.h"
#include "render/CameraSwitch.h"
#include "track/CurveTrack.h"
#include "vehicle/Skidmarks.h"
#include "vehicle/Vehicle.h"

namespace
{
using MeshPtr = std::shared_ptr<Mesh>;

// Spawning, the autopilot and the return to the start share this value, so the car is put down on
// the very line that the autopilot follows.
constexpr float lane = 5.6f;                   // metres right of the middle: the second one

// The road

// A place over the road, so many metres from the start line and from the middle, and its direction.
std::pair<Vector3, Quaternion> RoadAt(float distance, float across)
{
    // The current track is dereferenced unchecked, so BuildRoad must have finished before this is
    // called.
    const IBaseTrack& track = *CurrentTrack();
    const TrackItem& item = *BaseTrackExtensions::GetNearestTrackItem(track, distance);
    TrackSpline::SampleCache cache;
    // The item expects a distance from its own start: 130 m along the track, on an item that
    // begins at 100 m, is asked for as 30 m.
    const RoadFrame road = item.GetBasisVectors(distance - item.distanceFromStart, cache);
    // The lift of 0.1 m goes along the road's normal, not straight up, so it also holds on a slope
    // or a banked bend.
    return {road.origin + road.right * across + road.normal * 0.1f, LookRotation(road.front, road.normal)};
}

// A stage that is not in the tables, or whose track cannot be initialised, ends in an exception,
// so the later steps can count on a current track.
void BuildRoad(int stageId)
{
    // The tables have to be loaded before the stage is looked up in them.
    LoadTables();
    LoadTuning();
    const StageMetaVask* stage = BaseModel::GetById<StageMetaVask>(stageId);
    if (!stage)
        throw std::runtime_error(fmt::format("There is no stage {}", stageId));
    // The stage's first light preset names the scene, so the list must not be empty. The load is
    // applied at once because the track is fetched right after it.
    LoadScene(stage->lightPresets.front());
    ApplySceneLoads();
    Track* track = Track::instance();
    if (!track || !track->Init(*stage, {}))
        throw std::runtime_error(fmt::format("Stage {} has no track data at {}", stageId, stage->levelResourcePath));
    SetCurrentTrack(track);
}

// The pose is relative to the parent. All shapes share one material, and what tells them apart is
// the colour stored in their vertices by Colored.
SceneObject& Show(const char* name, const MeshPtr& mesh, Vector3 position = {}, Quaternion rotation = {}, SceneObject* parent = nullptr)
{
    static const auto paint = std::make_shared<Material>("Lit");
    SceneObject& object = NewObject(name, parent);
    object.transform().SetLocalPose(position, rotation);
    MeshRenderer& renderer = object.Add<MeshRenderer>();
    renderer.mesh = mesh;
    renderer.materials = {paint};
    return object;
}

// This changes the mesh it is given and returns the same one, so a mesh shared between objects
// would change colour on all of them. Every vertex gets the colour, and Changed must follow the
// edit.
MeshPtr Colored(MeshPtr mesh, Color32 color)
{
    mesh->colors.assign(mesh->positions.size(), color);
    mesh->Changed();
    return mesh;
}

// The car

// The engine's sound, and the autopilot.
class Driver : public Component
{
public:
    bool autopilot = false;

    void Awake() override
    {
        m_car = Get<Car>();
        m_engine = SoundEvent::Create("event:/GameEvents/Cars/Default/Engine");
        // The event may be missing. The car then drives without engine sound, and Update leaves
        // early.
        if (m_engine)
            m_engine->Start();
    }

    void FixedUpdate() override
    {
        if (autopilot)
            FollowRoad();
    }

    void Update() override
    {
        if (!m_engine)
            return;
        m_engine->SetParameter("RPM", m_car->rpm());
        m_engine->SetParameter("Load", m_car->load());
        m_engine->SetPlace(transform().position(), m_car->velocity());
    }

private:
    void FollowRoad()
    {
        float along = 0, across = 0;
        TrackItem* item = m_item.get();
        // The search starts from the item found last time and leaves the new one in its place. If
        // the car is over no item, the pedals and the wheel stay as they were last set.
        if (!BaseTrackExtensions::FindTrackItem(*CurrentTrack(), item, transform().position(), along, across))
            return;
        m_item = item;
        // The aim lies 8 m ahead plus the way covered in 0.6 s, so it moves out with speed: at 20
        // m/s it is 8 + 12 = 20 m away.
        const float ahead = item->distanceFromStart + along + 8 + m_car->speedMPS() * 0.6f;
        // In the car's own space x is how far the aim lies to the right and z how far ahead, which
        // is all the steering needs.
        const Vector3 target = transform().PointFromWorld(RoadAt(ahead, lane).first);
        // The road's own limit for this spot is capped at 56 m/s, about 202 km/h.
        const float limit = std::min(item->trackSpline->GetMaxSpeed(along, m_car->speedMPS(), 7, 5, 5), 56.0f);
        // The throttle fades out over the last 1 m/s below the limit, and the brake comes in over
        // the first 4 m/s above it. With a limit of 30 m/s, 29.5 gives half throttle and 32 gives
        // half brake, so the two are never on together.
        m_car->SetAccelerate(Clamp01(limit - m_car->speedMPS()));
        m_car->SetBrake(Clamp01((m_car->speedMPS() - limit) / 4));
        // The angle to the aim is multiplied by 6, so full lock is reached at a sixth of a radian,
        // about 9.5 degrees. An aim on the right gives a negative value.
        m_car->SetSteer(std::clamp(-std::atan2(target.x, target.z) * 6, -1.0f, 1.0f), true);
    }

    // Kept between steps as the starting point for the next search.
    Ref<TrackItem> m_item;
    Ref<Car> m_car;
    Fresh<std::shared_ptr<SoundEvent>> m_engine;
};

CarDesc Coupe()
{
    CarDesc desc;
    desc.weight.mass = 1250;
    // A centre and half sizes: the box is 1.8 m wide, 1 m high and 4.2 m long. MakeCar builds the
    // collider from the same numbers.
    desc.weight.bounds = {{0, 0.7f, 0}, {0.9f, 0.5f, 2.1f}};
    desc.gearBox = {.finalDrive = 4.1f, .gearUpRPM = 6600, .gearDownRPM = 3400};
    desc.transmission.gearType = GearType::GEAR_RWD;
    desc.engine = {.maxTorque = 290, .maxTorqueRPM = 4400, .revLimiter = 7200, .useTC = true};
    desc.brakes.maxTorque = 2800;
    return desc;
}

SceneObject& MakeWheel(SceneObject& car, bool left, bool front)
{
    SceneObject& wheel = NewObject("wheel", &car);
    // Left wheels are turned half round so that the side with the spokes, at positive x, faces
    // outwards on both sides of the car.
    wheel.transform().SetLocalPose({left ? -0.8f : 0.8f, 0.42f, front ? 1.32f : -1.3f}, Euler(0, left ? 180.0f : 0.0f, 0));
    Show("tyre", Colored(Shapes::Cylinder(0.338f, 0.23f, 18), {32, 31, 33}), {}, Euler(0, 0, 90), &wheel);
    // Each bar runs right across the hub, so three of them, 60 degrees apart, look like six
    // spokes. Their outer face lies at 0.11 + 0.015 = 0.125 m, just beyond the tyre's 0.115 m, and
    // so stays visible.
    for (const float turn : {0.0f, 60.0f, 120.0f})
        Show("spoke", Colored(Shapes::Box({0.03f, 0.44f, 0.07f}), {196, 196, 200}), {0.11f, 0, 0}, Euler(turn, 0, 0), &wheel);
    wheel.Add<WheelAccessor>();
    wheel.Add<REZOWheelSkidmark>();
    return wheel;
}

// There is no screen yet on which to choose: whoever pulls the trigger of a gamepad wants to drive with it.
class GamepadChoice : public Component
{
    void Update() override
    {
        // The second test keeps the profile from being selected again at every pull of the
        // trigger.
        if (Input::WasPressed("<Gamepad>/rightTrigger") && InputControlManager::currentSteeringType() != SteeringType::Gamepad)
            InputControlManager::SelectControlProfile(SteeringType::Gamepad);
    }
};

void TakeControls(PlayerCar& player)
{
    SceneObject& input = NewObject("input");
    input.Add<HardwareManager>();
    input.Add<InputControlManager>();
    input.Add<GamepadChoice>();
    input.Add<PlayerCarControl>().SetPlayerCar(&player);
    NewScreen<UIInputControl>(NewObject("controls").Add<Canvas>().object());
}

Car& MakeCar(bool autopilot)
{
    SceneObject& object = NewObject("car");
    // The object stays inactive until its hull, wheels and components are all in place, and is
    // switched on only just before it is spawned.
    object.SetActive(false);
    object.SetLayer(8);
    const CarDesc desc = Coupe();
    Show("body", Colored(Shapes::Box({1.8f, 0.5f, 4.2f}), {196, 52, 36}), {0, 0.58f, 0}, {}, &object);
    Show("cabin", Colored(Shapes::Box({1.5f, 0.45f, 2}), {40, 44, 52}), {0, 1.05f, -0.3f}, {}, &object);
    for (const float side : {-0.65f, 0.65f})
        Show("tail light", Colored(Shapes::Box({0.4f, 0.1f, 0.05f}), {255, 70, 40}), {side, 0.68f, -2.1f}, {}, &object);
    BoxCollider& hull = object.Add<BoxCollider>();
    hull.center = desc.weight.bounds.center;
    // The collider wants full sizes and the bounds hold half sizes, hence the doubling.
    hull.size = desc.weight.bounds.extents * 2.0f;
    object.Add<RigidBody>().interpolate = true;
    Car& car = object.Add<Car>();
    car.SetCarDesc(desc, false);
    car.SetIntegrationSteps(6);
    // The loop relies on the wheel indices being consecutive from FrontLeft to RearRight.
    for (int i = WheelIndex::FrontLeft; i <= WheelIndex::RearRight; ++i)
        car.SetWheel(i, &MakeWheel(object, WheelIndex::IsLeft(i), WheelIndex::IsFront(i)));
    object.Add<Driver>().autopilot = autopilot;
    BaseCar& baseCar = object.Add<BaseCar>();
    object.Add<RacerCar>();
    PlayerCar& player = object.Add<PlayerCar>();
    const auto [place, direction] = RoadAt(0, lane);
    object.SetActive(true);
    object.Send(&ISpawned::OnSpawn);
    baseCar.SetSpawnPosition(place, direction, {});
    if (!autopilot)
        TakeControls(player);
    car.SetInterpolation(true);
    return car;
}

// The dashboard

class Dashboard : public Component
{
public:
    // MakeDashboard must fill all four references before the first Update, which uses them without
    // a test.
    Ref<Car> car;
    Ref<Text> speed;
    Ref<Image> dial, button;

    void Update() override
    {
        const float kmh = car->speedMPS() * 3.6f;
        speed->SetText(fmt::format("{:.0f}", kmh));
        // The bar is full at 200 km/h; 100 km/h fills half of it.
        dial->SetFillAmount(kmh / 200);
        // Only a touch that begins in this frame counts, so a finger held down or sliding onto the
        // button does not send the car back again and again. Fingers are given in pixels and must
        // pass through the canvas before they can be compared with the button's rectangle.
        const bool pressed = std::any_of(Input::Fingers().begin(), Input::Fingers().end(), [this](const Finger& finger)
        {
            return finger.phase == FingerPhase::Began && RectOf(*button).ContainsWorldPoint(Vector2(object().Get<Canvas>()->FromPixels(finger.position)));
        });
        if (!pressed && !Input::WasPressed("<Keyboard>/r"))
            return;
        TweenPunchScale(*button, {0.15f, 0.15f, 0}, 0.3f);
        const auto [place, direction] = RoadAt(0, lane);
        car->Get<BaseCar>()->SetSpawnPosition(place, direction, {});
    }
};

// Both anchors are the same point, so the widget does not stretch with its parent: the size delta
// is its full size, and the place is an offset from that point.
template<class Widget>
Widget& AddWidget(const char* name, SceneObject& parent, Vector2 anchor, Vector2 place, Vector2 size)
{
    SceneObject& object = NewObject(name, &parent);
    RectTransform& rect = RectOf(object);
    rect.SetAnchors(anchor, anchor);
    rect.SetAnchoredPosition(place);
    rect.SetSizeDelta(size);
    return object.Add<Widget>();
}

void MakeDashboard(Car& car)
{
    SceneObject& screen = NewObject("dashboard");
    screen.Add<Canvas>();
    Dashboard& dashboard = screen.Add<Dashboard>();
    dashboard.car = car;
    const Color amber{1, 0.72f, 0.16f, 1}, dark{0.03f, 0.03f, 0.04f, 0.7f};
    Image& back = AddWidget<Image>("back", screen, {1, 1}, {-176, -144}, {280, 208});
    back.corner = 16;
    back.SetColor(dark);
    // The texts and the dial are children of the back panel and anchored to its middle, so they
    // move along with it.
    Text& speed = AddWidget<Text>("speed", back.object(), {0.5f, 0.5f}, {0, 24}, {260, 110});
    speed.fontSize = 104;
    speed.bold = true;
    speed.align = TextAlign::Center;
    Text& unit = AddWidget<Text>("unit", back.object(), {0.5f, 0.5f}, {0, -44}, {260, 40});
    unit.SetText("KM/H");
    unit.fontSize = 28;
    unit.align = TextAlign::Center;
    Image& dial = AddWidget<Image>("dial", back.object(), {0.5f, 0.5f}, {0, -80}, {232, 12});
    dial.kind = ImageKind::Filled;
    dial.SetColor(amber);
    Image& button = AddWidget<Image>("button", screen, {0, 1}, {184, -88}, {272, 72});
    button.corner = 14;
    button.SetColor(amber);
    Text& label = AddWidget<Text>("label", button.object(), {0.5f, 0.5f}, {0, 0}, {260, 60});
    label.SetText("BACK TO START");
    label.fontSize = 28;
    label.bold = true;
    label.align = TextAlign::Center;
    label.SetColor({0.05f, 0.05f, 0.05f, 1});
    dashboard.speed = speed;
    dashboard.dial = dial;
    dashboard.button = button;
}
}

void StartFirstDrive(const ProgramOptions& options)
{
    // Without a stage in the options, stage 500001 is used. An exception from here leaves before
    // any car or screen is made.
    BuildRoad(options.stage.value_or(500001));
    NewObject("profile").Add<SaveDataProxy>();
    Car& car = MakeCar(options.autopilot);
    MakeRaceCameras().SetTarget(car.Get<BaseCar>());
    MakeDashboard(car);
    RestartPlayTime();
}
