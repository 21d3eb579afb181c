#include "devtools/FirstDrive.h"
#include "core/Program.h"
#include "core/ProgramOptions.h"
#include "engine/Random.h"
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

namespace
{
using MeshPtr = std::shared_ptr<Mesh>;

// The road

float RoadX(float z) { return 16 * std::sin(z * 0.009f); }
float RoadY(float z) { return 2.5f * std::sin(z * 0.013f); }

float GroundY(float x, float z)
{
    const float away = std::abs(x - RoadX(z));
    const float hills = SmoothNoise(x * 0.012f + 40, z * 0.012f) * 30 - 10;
    return RoadY(z) - 0.15f + std::max(hills, -2.0f) * SmoothStep(0, 1, (away - 9) / 60);
}

// A band along the road: x by x from the middle, coloured by `color`.
template<class HeightAt>
MeshPtr Band(const std::vector<float>& sides, float from, float to, float step, float gap, Color32 color, HeightAt heightAt)
{
    auto mesh = std::make_shared<Mesh>();
    mesh->subMeshes.resize(1);
    const uint32_t width = uint32_t(sides.size());
    for (float z = from; z < to; z += step + gap)
    {
        const uint32_t first = uint32_t(mesh->positions.size());
        for (const float end : {z, z + step})
            for (const float side : sides)
                mesh->positions.emplace_back(RoadX(end) + side, heightAt(RoadX(end) + side, end), end);
        for (uint32_t i = first; i + 1 < first + width; ++i)
            mesh->subMeshes[0].insert(mesh->subMeshes[0].end(), {i, i + width, i + width + 1, i, i + width + 1, i + 1});
    }
    mesh->colors.assign(mesh->positions.size(), color);
    mesh->RecalculateNormals();
    mesh->Changed();
    return mesh;
}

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

MeshPtr Colored(MeshPtr mesh, Color32 color)
{
    mesh->colors.assign(mesh->positions.size(), color);
    mesh->Changed();
    return mesh;
}

void BuildRoad()
{
    constexpr float from = -60, to = 1500;
    const auto onRoad = [](float height) { return [height](float, float z) { return RoadY(z) + height; }; };
    std::vector<float> ground;
    for (float side = -6; side > -420; side -= 6 + std::abs(side) * 0.25f)
        ground.insert(ground.begin(), side);
    for (const float side : std::vector<float>(ground.rbegin(), ground.rend()))
        ground.push_back(-side);
    for (const MeshPtr& mesh : {Band(ground, from, to, 12, 0, {190, 152, 96}, GroundY), Band({-5.5f, 0, 5.5f}, from, to, 6, 0, {84, 82, 88}, onRoad(0))})
        Show("ground", mesh).Add<MeshCollider>().mesh = mesh;
    for (const float side : {-5.1f, 5.1f})
        Show("edge line", Band({side - 0.08f, side + 0.08f}, from, to, 6, 0, {236, 232, 220}, onRoad(0.02f)));
    Show("middle line", Band({-0.07f, 0.07f}, from, to, 3, 6, {240, 196, 70}, onRoad(0.02f)));
    for (const float side : {-6.2f, 6.2f})
        Show("rail", Band({side - 0.15f, side + 0.15f}, from, to, 6, 0, {206, 206, 204}, onRoad(0.6f)));

    const MeshPtr post = Colored(Shapes::Box({0.12f, 0.7f, 0.12f}), {150, 146, 140});
    const MeshPtr tree = Colored(Shapes::Cylinder(0.2f, 2.4f, 6), {112, 82, 58});
    const MeshPtr crown = Colored(Shapes::Sphere(1.8f, 8), {92, 110, 56});
    RandomSequence dice(3);
    for (float z = from; z < to; z += 6)
    {
        for (const float side : {-6.2f, 6.2f})
            Show("post", post, {RoadX(z) + side, RoadY(z) + 0.3f, z});
        const float x = RoadX(z) + (dice.Next(2) ? 1.0f : -1.0f) * float(10 + dice.NextDouble() * 60);
        Show("tree", tree, {x, GroundY(x, z) + 1.2f, z});
        Show("crown", crown, {x, GroundY(x, z) + 3.4f, z});
    }
}

// The car

class SpringCar : public Component
{
public:
    float throttle = 0, steering = 0;
    bool autopilot = false;

    float Speed() const { return Dot(m_body->velocity(), transform().forward()); }   // m/s

    void Awake() override
    {
        m_body = object().Add<RigidBody>();
        m_body->mass = 1200;
        m_body->interpolate = true;
        m_body->SetCenterOfMass({0, -0.1f, 0});
        m_engine = SoundEvent::Create("event:/GameEvents/Cars/Default/Engine");
        if (m_engine)
            m_engine->Start();
    }

    void FixedUpdate() override
    {
        throttle = std::clamp(Input::Value("<Gamepad>/rightTrigger") - Input::Value("<Gamepad>/leftTrigger") + Input::Value("<Keyboard>/upArrow") -
                                  Input::Value("<Keyboard>/downArrow") + Input::Value("<Mouse>/leftButton"), -1.0f, 1.0f);
        const float wanted = Input::Value("<Gamepad>/leftStick/x") + Input::Value("<Keyboard>/rightArrow") - Input::Value("<Keyboard>/leftArrow");
        steering = MoveTowards(steering, std::clamp(wanted, -1.0f, 1.0f), Time::Delta() * 3);
        if (autopilot)
            FollowRoad();
        for (const float side : {-0.8f, 0.8f})
            for (const float end : {-1.35f, 1.35f})
                PressWheel({side, -0.2f, end});
    }

    void Update() override
    {
        if (!m_engine)
            return;
        m_engine->SetParameter("RPM", 900 + std::fmod(std::abs(Speed()) * 130, 5200.0f));
        m_engine->SetParameter("Load", std::abs(throttle));
        m_engine->SetPlace(transform().position(), m_body->velocity());
    }

private:
    void FollowRoad()
    {
        const float ahead = transform().position().z + 8 + std::abs(Speed()) * 0.6f;
        const Vector3 target = transform().PointFromWorld({RoadX(ahead) + 2.6f, RoadY(ahead), ahead});
        steering = std::clamp(std::atan2(target.x, target.z) * 3, -1.0f, 1.0f);
        throttle = Speed() < 32 ? 1.0f : 0.0f;
    }

    void PressWheel(Vector3 mount)
    {
        constexpr float reach = 0.75f, spring = 38000, damper = 3200;       // metres, N/m, N s/m
        const Vector3 top = transform().PointToWorld(mount), down = -transform().up();
        const RayHit ground = CastRay({.origin = top, .direction = down, .distance = reach, .layers = ~(1u << 8)});
        if (ground.collider == 0)
            return;
        const Vector3 velocity = m_body->VelocityAt(ground.point);
        const float press = std::max((reach - ground.distance) * spring + Dot(velocity, down) * damper, 0.0f);
        const float turn = mount.z > 0 ? steering * 30 / (1 + std::abs(Speed()) * 0.12f) : 0;
        const Vector3 forward = transform().rotation() * (Euler(0, turn, 0) * Forward), right = Cross(ground.normal, forward);
        const float grip = press * 1.1f;
        const float sideways = std::clamp(-Dot(velocity, right) * 5000, -grip, grip);
        const float push = std::clamp(throttle * 1900 - Dot(velocity, forward) * 12, -grip, grip);
        m_body->AddImpulseAt((ground.normal * press + right * sideways + forward * push) * Time::FixedStep, ground.point);
    }

    Ref<RigidBody> m_body;
    Fresh<std::shared_ptr<SoundEvent>> m_engine;
};

SpringCar& MakeCar()
{
    SceneObject& car = Show("car", Colored(Shapes::Box({1.8f, 0.6f, 4.2f}), {196, 52, 36}), {2.6f, RoadY(0) + 1, 0});
    car.SetActive(false);
    car.SetLayer(8);
    car.Add<BoxCollider>().size = {1.8f, 0.6f, 4.2f};
    Show("cabin", Colored(Shapes::Box({1.5f, 0.5f, 2}), {40, 44, 52}), {0, 0.5f, -0.3f}, {}, &car);
    for (const float side : {-0.85f, 0.85f})
        for (const float end : {-1.35f, 1.35f})
            Show("wheel", Colored(Shapes::Cylinder(0.34f, 0.25f, 14), {30, 30, 32}), {side, -0.35f, end}, Euler(0, 0, 90), &car);
    SpringCar& spring = car.Add<SpringCar>();
    car.SetActive(true);
    return spring;
}

class ChaseCamera : public Component
{
public:
    Ref<SpringCar> car;

    void LateUpdate() override
    {
        const Transform& target = car->transform();
        const Vector3 wanted = target.position() - target.forward() * 5.5f + Up * 1.7f;
        m_place = SmoothDamp(m_place == Vector3() ? wanted : m_place, wanted, m_velocity, 0.08f, Time::Delta());
        transform().SetPose(m_place, LookRotation(target.position() + Up * 0.9f + target.forward() * 3.0f - m_place));
        Get<Camera>()->fieldOfView = 55 + std::min(std::abs(car->Speed()) * 0.3f, 20.0f);
        SetListener(transform().position(), transform().rotation(), {});
    }

private:
    Vector3 m_place, m_velocity;
};

// The dashboard

class Dashboard : public Component
{
public:
    Ref<SpringCar> car;
    Ref<Text> speed;
    Ref<Image> dial, button;

    void Update() override
    {
        const float kmh = std::abs(car->Speed()) * 3.6f;
        speed->SetText(fmt::format("{:.0f}", kmh));
        dial->SetFillAmount(kmh / 200);
        const bool pressed = std::any_of(Input::Fingers().begin(), Input::Fingers().end(), [this](const Finger& finger)
        {
            return finger.phase == FingerPhase::Began && RectOf(*button).ContainsWorldPoint(Vector2(object().Get<Canvas>()->FromPixels(finger.position)));
        });
        if (!pressed && !Input::WasPressed("<Keyboard>/r"))
            return;
        TweenPunchScale(*button, {0.15f, 0.15f, 0}, 0.3f);
        car->Get<RigidBody>()->SetVelocity({});
        car->Get<RigidBody>()->Teleport({2.6f, RoadY(0) + 1, 0}, {});
    }
};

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

void MakeDashboard(SpringCar& car)
{
    SceneObject& screen = NewObject("dashboard");
    screen.Add<Canvas>();
    Dashboard& dashboard = screen.Add<Dashboard>();
    dashboard.car = car;
    const Color amber{1, 0.72f, 0.16f, 1}, dark{0.03f, 0.03f, 0.04f, 0.7f};
    Image& back = AddWidget<Image>("back", screen, {1, 0}, {-176, 144}, {280, 208});
    back.corner = 16;
    back.SetColor(dark);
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
    Image& button = AddWidget<Image>("button", screen, {0, 0}, {184, 88}, {272, 72});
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
    BuildRoad();
    SpringCar& car = MakeCar();
    SceneObject& eye = NewObject("camera");
    eye.Add<Camera>();
    eye.Add<ChaseCamera>().car = car;
    MakeDashboard(car);
    car.autopilot = options.autopilot;
    RestartPlayTime();
}
