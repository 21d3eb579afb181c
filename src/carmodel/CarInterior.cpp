#include "carmodel/CarInterior.h"
#include "carmodel/CarBody.h"
#include "carmodel/CarMarks.h"
#include "carmodel/CarResourceProvider.h"
#include "carmodel/CarSkin.h"
#include "driving/PlayerCar.h"
#include "engine/render/MeshRenderer.h"
#include "render/CameraSwitch.h"

namespace
{
constexpr float fullLock = -180;               // degrees of the steering wheel
constexpr float wheelRadius = 0.165f, dialRadius = 0.056f;
constexpr Vector3 eyeToWheel{0, -0.275f, 0.57f}, eyeToDials{0, -0.255f, 0.76f};

Vector3 OnWheel(float degrees)                 // clockwise from the top
{
    return Vector3(std::sin(degrees * DegToRad), std::cos(degrees * DegToRad), 0) * wheelRadius;
}

// The large, dull things cover a third of the picture: their light is painted on, and they get the cheapest shader.
SceneObject& AddPart(SceneObject& parent, const char* name, CarFaces faces, const CarResources& resources, bool shines)
{
    static const auto& dull = *new std::shared_ptr<const Material>(std::make_shared<Material>("Plain"));
    if (!shines)
        for (CarFace& face : faces.all)
            for (CarCorner& corner : face.corners)
                corner.light *= 0.68f + Dot(corner.normal, {-0.12f, 0.36f, 0.04f});
    MeshRenderer& renderer = NewObject(name, &parent).Add<MeshRenderer>();
    renderer.mesh = resources.skin->MakeMesh(faces, !shines);
    renderer.materials = {shines ? resources.material : dull};
    renderer.castsShadow = false;
    return renderer.object();
}

// Smooth. Seen from outside, its columns go to the right and its rows come down. light: for each row.
void AddSheet(CarFaces& faces, const Sheet& sheet, Coat coat, std::span<const float> light)
{
    const auto corner = [&](size_t column, size_t row)
    {
        const Vector3 along = sheet[std::min(column + 1, sheet.size() - 1)][row] - sheet[column - (column > 0)][row];
        const Vector3 down = sheet[column][std::min(row + 1, light.size() - 1)] - sheet[column][row - (row > 0)];
        return CarCorner{sheet[column][row], Normalize(Cross(Normalize(along), Normalize(down))), {}, light[row]};
    };
    for (size_t c = 0; c + 1 < sheet.size(); ++c)
        for (size_t r = 0; r + 1 < light.size(); ++r)
            faces.AddQuad(corner(c, r), corner(c, r + 1), corner(c + 1, r + 1), corner(c + 1, r), coat);
}

// The right half of what is the same on both sides: dashboard, door, pillar, roof.
CarFaces BuildShell(const CarShape& shape, Vector3 eye)
{
    const CabinWall wall(shape);
    const float face = eye.z + eyeToDials.z + 0.015f, floor = shape.clearance, behind = eye.z - 0.4f;
    const float top = eye.y + eyeToDials.y + 0.05f;

    // Under the true roof of a sports car one would look through a slit: from inside it is higher and wider.
    const auto eavesOf = [&](size_t column)
    {
        const Vector3 eaves = wall.FromFront(column)[CabinWall::Eaves];
        return Vector3(eaves.x * 0.78f / shape.cabin.roofWidth, eye.y + 0.225f - 0.06f * Square(eaves.x),
                       eye.z + 0.54f + eaves.z - shape.cabin.roofFront);
    };
    CarFaces faces;
    Sheet dashboard, header, door;
    for (size_t column = 0; column <= CabinWall::SideBegins; ++column)
    {
        const Vector3 foot = wall.FromFront(column)[CabinWall::Belt] + Up * 0.025f, eaves = eavesOf(column);
        const float x = foot.x * 1.02f, cowl = std::max(foot.z, face + 0.16f);
        const float crest = std::clamp(shape.cabin.Dashboard() - 0.02f, face + 0.12f, cowl - 0.02f);
        const float height = std::min(foot.y, top);
        dashboard.push_back({{x, foot.y - 0.015f, cowl + 0.03f}, {x, foot.y + 0.005f, crest}, {x, height, face + 0.06f},
                             {x, height - 0.012f, face + 0.015f}, {x, height - 0.04f, face}, {x, top - 0.16f, face},
                             {x, top - 0.19f, face - 0.04f}, {x, floor, face + 0.1f}});
        header.push_back({{eaves.x, eaves.y + 0.02f, behind}, eaves + Vector3(0, 0.015f, -0.08f),
                          eaves + Vector3(0, -0.012f, -0.04f), eaves + Vector3(0, -0.008f, 0.02f)});
    }
    AddSheet(faces, dashboard, Coat::Grey, std::array{0.25f, 0.5f, 0.85f, 1.1f, 0.95f, 0.75f, 0.9f, 0.15f});
    AddSheet(faces, header, Coat::Grey, std::array{2.6f, 2.4f, 1.5f, 0.7f});

    const Vector3 foot = wall.FromFront(CabinWall::GlassEdge + 1)[CabinWall::Belt] - Up * 0.03f;
    const Vector3 head = eavesOf(CabinWall::GlassEdge + 1);
    faces.AddTube(foot, head + (head - foot) * 0.05f, {0.042f, 0.024f}, 8, Coat::Grey);
    faces.AddTube(head, {head.x + 0.03f, head.y + 0.02f, behind}, {0.026f, 0.026f}, 8, Coat::Grey);
    for (const float z : {foot.z, face, behind})
    {
        const float x = HalfWidth(shape, z) - shape.tuck, y = DeckHeight(shape, x, z) + 0.02f, inner = x - 0.07f;
        door.push_back({{x + 0.01f, y, z}, {inner + 0.015f, y + 0.005f, z}, {inner, y - 0.02f, z}, {inner - 0.01f, y - 0.1f, z},
                        {inner - 0.01f, floor, z}, {0, floor, z}});
    }
    AddSheet(faces, door, Coat::Grey, std::array{0.35f, 0.9f, 1.0f, 0.7f, 0.3f, 0.15f});
    return faces;
}

// The hood over the dials, vents and knobs.
void AddFittings(CarFaces& faces, const CarShape& shape, Vector3 eye)
{
    const Vector3 dials = eye + eyeToDials;
    Sheet hood;
    std::vector<Vector3> panel;
    for (const Vector2& at : {Vector2(-0.17f, -0.09f), {-0.16f, 0.02f}, {-0.125f, 0.066f}, {-0.06f, 0.082f}, {0.06f, 0.082f},
                             {0.125f, 0.066f}, {0.16f, 0.02f}, {0.17f, -0.09f}})
    {
        hood.push_back({dials + Vector3(at * 0.7f, 0.25f), dials + Vector3(at * 1.08f, 0.06f),
                        dials + Vector3(at * 1.08f, -0.03f), dials + Vector3(at * 0.97f, -0.035f),
                        dials + Vector3(at * 0.95f, 0.005f)});
        panel.push_back(hood.back().back());
    }
    AddSheet(faces, hood, Coat::Grey, std::array{0.6f, 0.8f, 1.2f, 0.7f, 0.2f});
    faces.AddFlat(panel, -Forward, Coat::Black);

    const Vector3 console(0, dials.y - 0.045f, dials.z + 0.005f);
    for (const float x : {-0.02f, 0.125f, shape.width * 0.32f, -shape.width * 0.32f})
    {
        faces.AddBox(Pose(console + Right * x, {}), {0.136f, 0.066f, 0.012f}, Coat::Steel);
        faces.AddBox(Pose(console + Right * x, {}), {0.128f, 0.058f, 0.016f}, Coat::Black);
        for (const float y : {-0.016f, 0.0f, 0.016f})
            faces.AddBox(Pose(console + Vector3(x, y, 0), {}), {0.12f, 0.004f, 0.024f}, Coat::Grey);
    }
    faces.AddBox(Pose(console + Vector3(0, -0.052f, 0), {}), {shape.width * 0.82f, 0.024f, 0.012f}, Coat::Leather);
    faces.AddBox(Pose(console + Vector3(0.01f, -0.2f, -0.05f), Euler(18, 0, 0)), {0.3f, 0.26f, 0.06f}, Coat::Plastic);
    for (const float x : {-0.07f, 0.01f, 0.09f})
    {
        const Vector3 knob = console + Vector3(x, -0.115f, -0.075f);
        faces.AddTube(knob, knob + Forward * 0.03f, {0.02f, 0.022f}, 10, Coat::Steel);
        faces.AddDisc(Pose(knob, {}), 0.02f, 10, Coat::Grey);
    }
    faces.AddTube(eye + eyeToWheel, dials - Up * 0.12f, {0.04f, 0.06f}, 8, Coat::Plastic);       // the steering column
}

CarFaces BuildSteeringWheel()
{
    constexpr int pieces = 36, sides = 8;
    constexpr float thickness = 0.016f;
    CarFaces faces;
    const auto corner = [&](int piece, int side)
    {
        const Vector3 middle = OnWheel((float(piece) - 0.5f) / pieces * 360);
        const float turn = float(side) / sides * 2 * Pi;
        const Vector3 normal = Normalize(middle) * std::cos(turn) + Forward * std::sin(turn);
        return CarCorner{middle + normal * thickness, normal};
    };
    for (int i = 0; i < pieces; ++i)
        for (int j = 0; j < sides; ++j)
            faces.AddQuad(corner(i, j), corner(i, j + 1), corner(i + 1, j + 1), corner(i + 1, j),
                          i == 0 ? Coat::Yellow : Coat::Plastic);
    for (const float turn : {92.0f, 180.0f, 268.0f})
    {
        const Quaternion along = Euler(0, 0, -turn);
        faces.AddBox(Pose(OnWheel(turn) * 0.6f + Forward * 0.006f, along), {0.04f, wheelRadius * 0.76f, 0.012f}, Coat::Steel);
        faces.AddBox(Pose(OnWheel(turn) * 0.6f + Forward * 0.004f, along), {0.02f, wheelRadius * 0.4f, 0.012f}, Coat::Black);
    }
    faces.AddTube(Forward * -0.02f, Forward * 0.03f, {0.048f, 0.06f}, 16, Coat::Plastic);
    faces.AddDisc(Pose(Forward * -0.02f, {}), 0.048f, 16, Coat::Plastic);
    faces.AddDisc(Pose(Forward * -0.022f, {}), 0.017f, 12, Coat::Chrome);
    return faces;
}

void AddDial(SceneObject& interior, Vector3 at, CarView picture, int end, const CarResources& resources)
{
    CarFaces dial, needle;
    dial.AddDisc({}, dialRadius, 28, picture);
    dial.AddDisc(Pose(Forward * -0.004f, {}), dialRadius * 0.15f, 10, Coat::Grey);
    constexpr float tip = dialRadius * 0.84f;
    const Vector3 outline[] = {{-0.0028f, -0.012f, 0}, {-0.001f, tip, 0}, {0.001f, tip, 0}, {0.0028f, -0.012f, 0}};
    needle.AddFlat(outline, -Forward, Coat::RedLamp);
    SceneObject& face = AddPart(interior, "dial", dial, resources, true);
    face.transform().SetLocalPosition(at);
    SceneObject& object = AddPart(face, "needle", needle, resources, true);
    object.transform().SetLocalPose(Forward * -0.002f, Euler(0, 0, dialSweep / 2));
    using enum CarInteriorRotatingPart::RotatingPart;
    CarInteriorRotatingPart& turning = object.Add<CarInteriorRotatingPart>();
    turning.part = picture == CarView::Speedometer ? SpeedArrow : TahoArrow;
    turning.maxValue = float(end);                     // km/h or rpm
    turning.maxAngle = dialSweep;
    turning.axis = -Forward;
}

void AddView(SceneObject& car, const char* tag, Vector3 place)
{
    SceneObject& view = NewObject(tag, &car);
    view.tag = tag;
    view.transform().SetLocalPosition(place);
}
}

SceneObject& AddCarInterior(SceneObject& car, const CarShape& shape, const CarResources& resources)
{
    constexpr float headOverSeat = 0.5f;       // metres
    const CarCabin& cabin = shape.cabin;
    const float cowl = DeckHeight(shape, 0, cabin.windscreen);
    const Vector3 eye(-shape.width * 0.16f, Lerp(cowl, shape.roof - cabin.arc - 0.06f, 0.66f),
                      std::min(cabin.roofFront - 0.4f, cabin.Dashboard() - eyeToDials.z - 0.15f));
    AddView(car, "driver", eye - Up * headOverSeat);
    AddView(car, "bonnet", {0, cowl + 0.3f, cabin.windscreen});

    CarFaces shell = BuildShell(shape, eye);
    shell.AddMirrorImage();
    AddFittings(shell, shape, eye);
    SceneObject& interior = AddPart(car, "interior", shell, resources, false);
    GetOrAdd<CarCameraSwitchHandler>(car).AddToInsideViewObjects(interior);
    AddDial(interior, eye + eyeToDials + Vector3(-0.066f, 0.008f, 0), CarView::RevCounter, shape.revCounter * 1000, resources);
    AddDial(interior, eye + eyeToDials + Vector3(0.066f, 0.008f, 0), CarView::Speedometer, shape.speedometer, resources);

    SceneObject& column = NewObject("steering column", &interior);
    column.transform().SetLocalPose(eye + eyeToWheel, Euler(16, 0, 0));
    AddPart(column, "steering wheel", BuildSteeringWheel(), resources, true).Add<CarInteriorRotatingPart>().axis = -Forward;
    return column;
}

SceneObject& MakeDriver(const CarResources& resources)
{
    constexpr float grip = 64;                 // degrees from the top of the wheel
    const Vector3 wrist = OnWheel(grip + 8) * 1.13f - Forward * 0.065f;
    CarFaces gloves, sleeve;
    const auto addLimb = [&](Vector3 from, Vector3 to, Vector2 radii)                  // with round ends
    {
        const Vector3 along = Normalize(to - from);
        gloves.AddTube(from, to, radii, 8, Coat::Leather);
        for (const auto& [end, radius] : {std::pair(from, -radii.x), {to, radii.y}})
        {
            gloves.AddTube(end, end + along * radius * 0.6f, Vector2(1, 0.7f) * std::abs(radius), 8, Coat::Leather);
            gloves.AddTube(end + along * radius * 0.6f, end + along * radius * 0.9f, {0.7f * std::abs(radius), 0}, 8,
                           Coat::Leather);
        }
    };
    for (const float turn : {grip - 10.5f, grip - 3.5f, grip + 3.5f, grip + 10.5f})
    {
        const Vector3 knuckle = OnWheel(turn) * 1.14f - Forward * 0.016f, joint = OnWheel(turn) * 1.13f + Forward * 0.02f;
        addLimb(Lerp(wrist, knuckle, 0.15f), knuckle, {0.025f, 0.0145f});
        addLimb(knuckle, joint, {0.013f, 0.012f});
        addLimb(joint, OnWheel(turn) * 0.92f + Forward * 0.022f, {0.011f, 0.01f});
    }
    const Vector3 thumb = OnWheel(grip - 6) * 0.95f - Forward * 0.03f;
    addLimb(wrist, thumb, {0.024f, 0.015f});
    addLimb(thumb, OnWheel(grip - 14) * 0.86f - Forward * 0.008f, {0.013f, 0.011f});
    gloves.AddMirrorImage();
    sleeve.AddTube({}, Forward * 0.86f, {0.05f, 0.033f}, 10, Coat::Blue);
    sleeve.AddTube(Forward * 0.86f, Forward * 0.92f, {0.033f, 0.031f}, 10, Coat::White);
    sleeve.AddTube(Forward * 0.92f, Forward * 1.02f, {0.031f, 0.024f}, 10, Coat::Leather);

    SceneObject& driver = NewObject("driver's arms");
    DriverHandsRotation& motion = driver.Add<DriverHandsRotation>();
    motion.hands = AddPart(driver, "hands", gloves, resources, false);
    for (const int side : {0, 1})
    {
        const Vector3 mirror(side ? 1 : -1, 1, 1);
        motion.arms[side] = {AddPart(driver, "arm", sleeve, resources, false), wrist * mirror};
        motion.arms[side].object->transform().SetLocalPosition(Vector3(0.25f, -0.17f, -0.3f) * mirror);
    }
    motion.Turn(0);
    return driver;
}

void CarInteriorRotatingPart::Awake()
{
    m_baseRotation = transform().localRotation();
    m_car = object().GetInParents<PlayerCar>();
    SetEnabled(bool(m_car));
}

float CarInteriorRotatingPart::GetAngle() const
{
    if (part == RotatingPart::DrivingWheel)
        return m_car->GetSmoothSteer() * fullLock;
    const float value = part == RotatingPart::SpeedArrow ? m_car->baseCar->curSpeedKPH() : m_car->baseCar->car->rpm();
    return std::abs(maxValue) > 1e-4f ? maxAngle * Clamp01(value / maxValue) : 0;
}

void CarInteriorRotatingPart::Update()
{
    const float angle = GetAngle();
    transform().SetLocalRotation(m_baseRotation * AngleAxis(std::isnan(angle) ? 0 : angle, axis));
}

void DriverHandsRotation::OnParentChanged()
{
    m_car = object().GetInParents<PlayerCar>();
}

void DriverHandsRotation::Update()
{
    if (m_car)
        Turn(m_car->GetSmoothSteer());
}

void DriverHandsRotation::Turn(float steer)
{
    const Quaternion turned = AngleAxis(steer * fullLock, -Forward);
    hands->transform().SetLocalRotation(turned);
    for (const Arm& arm : arms)
    {
        Transform& elbow = arm.object->transform();
        const Vector3 reach = turned * arm.wrist - elbow.localPosition();
        elbow.SetLocalRotation(LookRotation(reach));
        elbow.SetLocalScale({1, 1, Length(reach)});
    }
}
