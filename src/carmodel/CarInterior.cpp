/*
 * Builds the view from the driver's seat out of plain shapes, and moves what turns in it.
 * AddCarInterior works from the driver's eye: the shell of the cabin, the fittings, the dials and
 * the steering wheel are placed relative to it. It returns the steering column, whose space
 * MakeDriver uses for the hands and arms. While driving, CarInteriorRotatingPart turns the wheel
 * and the needles, and DriverHandsRotation moves the arms, both from the state of the PlayerCar
 * above them. Wheel and hands share the same smoothed steering value and the same full lock, so
 * they stay together.
 */
#include "carmodel/CarInterior.h"
#include "carmodel/CarBody.h"
#include "carmodel/CarMarks.h"
#include "carmodel/CarResourceProvider.h"
#include "carmodel/CarSkin.h"
#include "driving/PlayerCar.h"
#include "engine/render/MeshRenderer.h"
#include "foundation/ObjectExtensions.h"
#include "render/CameraSwitch.h"

namespace
{
// Turns are made about -Forward, where positive is clockwise for the driver. A steer of 0.5 thus
// gives -90, a quarter turn to the left.
constexpr float fullLock = -180;               // degrees of the steering wheel
constexpr float grip = 64;                     // degrees from the top of the wheel to the driver's right hand
constexpr float wheelRadius = 0.165f, dialRadius = 0.056f;
// Offsets in metres from the eye: the dials lie 0.19 m beyond the steering wheel and 0.02 m
// higher, so they are seen through its upper half.
constexpr Vector3 eyeToWheel{0, -0.275f, 0.57f}, eyeToDials{0, -0.255f, 0.76f};

// The result lies in the plane of the wheel, around its middle: 0 gives (0, 0.165, 0) and 90 gives
// (0.165, 0, 0).
Vector3 OnWheel(float degrees)                 // clockwise from the top
{
    return Vector3(std::sin(degrees * DegToRad), std::cos(degrees * DegToRad), 0) * wheelRadius;
}

// The large, dull things cover a third of the picture: their light is painted on, and they get the cheapest shader.
SceneObject& AddPart(SceneObject& parent, const char* name, CarFaces faces, const CarResources& resources, bool shines)
{
    // Made once and shared by the dull parts. The pointer itself is never deleted, so no
    // destructor runs for it when the program ends.
    static const auto& dull = *new std::shared_ptr<const Material>(std::make_shared<Material>("Plain"));
    // Light comes mostly from above: a normal straight up gives 0.68 + 0.36 = 1.04, one straight
    // down 0.32. The faces are a copy, so a caller can pass the same ones twice, as MakeDriver
    // does with the sleeve, without darkening them twice.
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

// One point of a sheet. Its normal is not stored, as AddSheet works it out from the neighbours.
struct SheetPoint
{
    Vector3 at;
    float light;                               // as in CarCorner
};

// Smooth. Seen from outside, its columns go to the right and its rows come down.
void AddSheet(CarFaces& faces, const std::vector<std::vector<SheetPoint>>& columns, Coat coat)
{
    // There must be at least one column, and the others must have as many rows as the first.
    const size_t rows = columns.front().size();
    const auto corner = [&](size_t column, size_t row)
    {
        // The direction runs from the neighbour before to the neighbour after. At a border the
        // point stands in for the missing one, so the slope comes from one side.
        const Vector3 along = columns[std::min(column + 1, columns.size() - 1)][row].at - columns[column - (column > 0)][row].at;
        const Vector3 down = columns[column][std::min(row + 1, rows - 1)].at - columns[column][row - (row > 0)].at;
        const SheetPoint& point = columns[column][row];
        // The order of the cross product decides which way the sheet looks: right times down
        // points at the viewer. Columns or rows given the other way round would turn the surface
        // inside out.
        return CarCorner{point.at, Normalize(Cross(Normalize(along), Normalize(down))), {}, point.light};
    };
    for (size_t c = 0; c + 1 < columns.size(); ++c)
        for (size_t r = 0; r + 1 < rows; ++r)
            faces.AddQuad(corner(c, r), corner(c, r + 1), corner(c + 1, r + 1), corner(c + 1, r), coat);
}

// What is the same on both sides: dashboard, roof, pillar, door. Only the right half is built.
struct CabinShell
{
    // The fields below are computed from those above them, in the order of declaration. Moving
    // wall or eye further down would let the others read them too early.
    const CarShape& shape;
    Vector3 eye;                               // the driver's
    CabinWall wall{shape};
    float top = eye.y + eyeToDials.y + 0.05f;          // y of the dashboard's upper edge
    // 0.76 + 0.015 puts it 0.775 m in front of the eye, just beyond the plane of the dials.
    float face = eye.z + eyeToDials.z + 0.015f;        // z of its side that looks at the driver
    float behind = eye.z - 0.4f;                       // z where all ends, out of his sight
    // The first column after the edge of the glass, 3 cm below the belt line. AddPillar takes its
    // upper end from the same column.
    Vector3 pillarFoot = wall.FromFront(CabinWall::GlassEdge + 1)[CabinWall::Belt] - Up * 0.03f;

    CarFaces Build() const
    {
        CarFaces faces;
        AddDashboard(faces);
        AddRoof(faces);
        AddPillar(faces);
        AddDoor(faces);
        return faces;
    }

    // One column for each column of the windscreen, from the middle to where the side begins. The
    // rows start under the glass and come towards the driver and down, so that the surface looks
    // up and at him.
    void AddDashboard(CarFaces& faces) const
    {
        std::vector<std::vector<SheetPoint>> columns;
        for (size_t column = 0; column <= CabinWall::SideBegins; ++column)
        {
            const Vector3 glass = wall.FromFront(column)[CabinWall::Belt] + Up * 0.025f;       // the windscreen's foot
            // Slightly wider than the glass, so that its ends reach beyond it. The edge is kept no
            // higher than the foot of the windscreen.
            const float x = glass.x * 1.02f, edge = std::min(glass.y, top);
            // At least 0.16 m beyond the face. That keeps the limits of the clamp below in order:
            // the upper one is then at least face + 0.14, above the lower one of face + 0.12.
            const float cowl = std::max(glass.z, face + 0.16f);
            const float crest = std::clamp(shape.cabin.Dashboard() - 0.02f, face + 0.12f, cowl - 0.02f);
            columns.push_back({{{x, glass.y - 0.015f, cowl + 0.03f}, 0.25f},                           // below the glass
                               {{x, glass.y + 0.005f, crest}, 0.5f},
                               {{x, edge, face + 0.06f}, 0.85f},                                       // a round edge
                               {{x, edge - 0.012f, face + 0.015f}, 1.1f},
                               {{x, edge - 0.04f, face}, 0.95f},
                               {{x, top - 0.16f, face}, 0.75f},
                               {{x, top - 0.19f, face - 0.04f}, 0.9f},                                 // a ledge above the knees
                               {{x, shape.clearance, face + 0.1f}, 0.15f}});
        }
        AddSheet(faces, columns, Coat::Grey);
    }

    // Under the true roof of a sports car one would look through a slit: from inside it is higher and wider.
    Vector3 EavesAt(size_t column) const
    {
        const Vector3 eaves = wall.FromFront(column)[CabinWall::Eaves];
        // Measured from the eye and not from the true roof. The width is scaled so that the roof's
        // half width becomes 0.78 m. The height is 0.225 m above the eye, less towards the sides:
        // 0.5 m out it has dropped by 0.015 m. The roof's front edge comes 0.54 m ahead of the
        // eye.
        return Vector3(eaves.x * 0.78f / shape.cabin.roofWidth, eye.y + 0.225f - 0.06f * Square(eaves.x),
                       eye.z + 0.54f + eaves.z - shape.cabin.roofFront);
    }

    // The rows run from behind to the front, which makes the sheet look down into the cabin. Faces
    // that look down are darkened to 0.32 by AddPart, so the light starts far above 1: 2.6 * 0.32
    // is about 0.83.
    void AddRoof(CarFaces& faces) const
    {
        std::vector<std::vector<SheetPoint>> columns;
        for (size_t column = 0; column <= CabinWall::SideBegins; ++column)
        {
            const Vector3 eaves = EavesAt(column);
            columns.push_back({{{eaves.x, eaves.y + 0.02f, behind}, 2.6f},
                               {eaves + Vector3(0, 0.015f, -0.08f), 2.4f},
                               {eaves + Vector3(0, -0.012f, -0.04f), 1.5f},
                               {eaves + Vector3(0, -0.008f, 0.02f), 0.7f}});
        }
        AddSheet(faces, columns, Coat::Grey);
    }

    void AddPillar(CarFaces& faces) const      // and the rail above the door
    {
        const Vector3 head = EavesAt(CabinWall::GlassEdge + 1);
        // Runs 5 percent past the head, so that no gap opens where the rail begins.
        faces.AddTube(pillarFoot, head + (head - pillarFoot) * 0.05f, {0.042f, 0.024f}, 8, Coat::Grey);
        faces.AddTube(head, {head.x + 0.03f, head.y + 0.02f, behind}, {0.026f, 0.026f}, 8, Coat::Grey);
    }

    float WindowAt(float z) const              // x of the side window's foot; before it that of its front corner
    {
        // The search covers the columns of the side and leaves out equally many at both ends. It
        // stops at the pair around z and blends between them: with z at 0.1 between -0.2 and 0.2,
        // the share of the second is 0.75.
        size_t column = CabinWall::SideBegins;
        while (column + 2 + CabinWall::SideBegins < wall.columns.size() && wall.columns[column + 1][CabinWall::Belt].z < z)
            ++column;
        const Vector3 from = wall.columns[column][CabinWall::Belt], to = wall.columns[column + 1][CabinWall::Belt];
        return Lerp(from.x, to.x, InverseLerp(from.z, to.z, z));
    }

    // Its columns go from the pillar backwards, because for someone who looks to the right,
    // backwards is to the right. So the sheet faces the middle of the car.
    void AddDoor(CarFaces& faces) const
    {
        std::vector<std::vector<SheetPoint>> columns;
        for (const float z : {pillarFoot.z, face, behind})
        {
            // The narrower of body and window counts, so that the door pokes through neither. Its
            // inner side stands 7 cm further in.
            const float x = std::min(HalfWidth(shape, z) - shape.tuck, WindowAt(z)), inner = x - 0.07f;
            const float y = DeckHeight(shape, x, z) + 0.02f;
            columns.push_back({{{x + 0.01f, y, z}, 0.35f},
                               {{inner + 0.015f, y + 0.005f, z}, 0.9f},
                               {{inner, y - 0.02f, z}, 1.0f},
                               {{inner - 0.01f, y - 0.1f, z}, 0.7f},
                               {{inner - 0.01f, shape.clearance, z}, 0.3f},
                               {{0, shape.clearance, z}, 0.15f}});                                     // the floor
        }
        AddSheet(faces, columns, Coat::Grey);
    }
};

// The outline goes from left to right over the top. Each point gives one column, from the far end
// over the rim and back inside, scaled by 0.7 far away and by 1.08 at the rim.
void AddHood(CarFaces& faces, Vector3 dials)   // over the dials, and the black panel behind them
{
    constexpr Vector2 outline[] = {{-0.17f, -0.09f}, {-0.16f, 0.02f}, {-0.125f, 0.066f}, {-0.06f, 0.082f},
                                   {0.06f, 0.082f}, {0.125f, 0.066f}, {0.16f, 0.02f}, {0.17f, -0.09f}};
    std::vector<std::vector<SheetPoint>> columns;
    std::vector<Vector3> panel;
    for (const Vector2& at : outline)
    {
        columns.push_back({{dials + Vector3(at * 0.7f, 0.25f), 0.6f},
                           {dials + Vector3(at * 1.08f, 0.06f), 0.8f},
                           {dials + Vector3(at * 1.08f, -0.03f), 1.2f},        // the edge that the driver sees
                           {dials + Vector3(at * 0.97f, -0.035f), 0.7f},
                           {dials + Vector3(at * 0.95f, 0.005f), 0.2f}});
        // The panel takes the last point of each column, so its border meets the inner edge of the
        // hood exactly.
        panel.push_back(columns.back().back().at);
    }
    AddSheet(faces, columns, Coat::Grey);
    faces.AddFlat(panel, -Forward, Coat::Black);
}

void AddVent(CarFaces& faces, Vector3 middle)
{
    // Three boxes around one middle, each deeper than the last: their fronts stand 6, 8 and 12 mm
    // out. Thus the black shows before the frame and the slats before the black, with no two faces
    // in one plane.
    faces.AddBox(Pose(middle, {}), {0.136f, 0.066f, 0.012f}, Coat::Steel);
    faces.AddBox(Pose(middle, {}), {0.128f, 0.058f, 0.016f}, Coat::Black);
    for (const float y : {-0.016f, 0.0f, 0.016f})
        faces.AddBox(Pose(middle + Up * y, {}), {0.12f, 0.004f, 0.024f}, Coat::Grey);
}

void AddKnob(CarFaces& faces, Vector3 at)
{
    // A tube is open at both ends. The disc closes the one that faces the driver; the other is
    // buried in the console.
    faces.AddTube(at, at + Forward * 0.03f, {0.02f, 0.022f}, 10, Coat::Steel);
    faces.AddDisc(Pose(at, {}), 0.02f, 10, Coat::Grey);
}

// What the driver has before him, on both sides of the car.
void AddFittings(CarFaces& faces, const CarShape& shape, Vector3 eye)
{
    const Vector3 dials = eye + eyeToDials;
    AddHood(faces, dials);

    // Height and depth come from the dials, but x is 0, so the console sits in the middle of the
    // car and not before the driver.
    const Vector3 console(0, dials.y - 0.045f, dials.z + 0.005f);
    // The two in the middle are 0.145 m apart and 0.136 m wide, which leaves 9 mm between them.
    // The outer ones move with the car: at a width of 1.8 m they sit 0.576 m from the middle.
    for (const float x : {-0.02f, 0.125f, shape.width * 0.32f, -shape.width * 0.32f})
        AddVent(faces, console + Right * x);
    faces.AddBox(Pose(console + Vector3(0, -0.052f, 0), {}), {shape.width * 0.82f, 0.024f, 0.012f}, Coat::Leather);
    faces.AddBox(Pose(console + Vector3(0.01f, -0.2f, -0.05f), Euler(18, 0, 0)), {0.3f, 0.26f, 0.06f}, Coat::Plastic);
    for (const float x : {-0.07f, 0.01f, 0.09f})
        AddKnob(faces, console + Vector3(x, -0.115f, -0.075f));
    faces.AddTube(eye + eyeToWheel, dials - Up * 0.12f, {0.04f, 0.06f}, 8, Coat::Plastic);       // the steering column
}

CarFaces BuildSteeringWheel()
{
    constexpr int pieces = 36, sides = 8;
    constexpr float thickness = 0.016f;
    CarFaces faces;
    const auto corner = [&](int piece, int side)
    {
        // The half piece shifts the ring by 5 degrees: piece 0 reaches from -5 to 5, so its mark
        // is centred at the top. Piece 36 lands at 355 degrees, the same place as -5, and closes
        // the ring.
        const Vector3 middle = OnWheel((float(piece) - 0.5f) / pieces * 360);
        const float turn = float(side) / sides * 2 * Pi;
        const Vector3 normal = Normalize(middle) * std::cos(turn) + Forward * std::sin(turn);
        return CarCorner{middle + normal * thickness, normal};
    };
    for (int i = 0; i < pieces; ++i)           // the one at the top is marked
        for (int j = 0; j < sides; ++j)
            faces.AddQuad(corner(i, j), corner(i, j + 1), corner(i + 1, j + 1), corner(i + 1, j),
                          i == 0 ? Coat::Yellow : Coat::Plastic);
    // 92 and 268 are mirror images, both a little below the horizontal; the third points straight
    // down.
    for (const float turn : {92.0f, 180.0f, 268.0f})                   // spokes
    {
        const Quaternion along = Euler(0, 0, -turn);
        // The middle lies at 0.6 of the radius and the length is 0.76 of it, so a spoke reaches
        // from 0.22 to 0.98: from inside the hub into the rim. The black inlay sits 2 mm nearer to
        // the driver, or the steel would cover it.
        faces.AddBox(Pose(OnWheel(turn) * 0.6f + Forward * 0.006f, along), {0.04f, wheelRadius * 0.76f, 0.012f}, Coat::Steel);
        faces.AddBox(Pose(OnWheel(turn) * 0.6f + Forward * 0.004f, along), {0.02f, wheelRadius * 0.4f, 0.012f}, Coat::Black);
    }
    faces.AddTube(Forward * -0.02f, Forward * 0.03f, {0.048f, 0.06f}, 16, Coat::Plastic);            // the hub
    faces.AddDisc(Pose(Forward * -0.02f, {}), 0.048f, 16, Coat::Plastic);
    faces.AddDisc(Pose(Forward * -0.022f, {}), 0.017f, 12, Coat::Chrome);
    return faces;
}

// The needle is a child of the face, and the face of the interior, so both move with what they
// hang on. In depth the needle lies 2 mm before the picture, and the small cap 4 mm, which hides
// its foot.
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
    // Zero is half the sweep to the left of upright. The pose is set before the component is
    // added, since its Awake takes this rotation as the rest position. Half of the end value then
    // points straight up.
    object.transform().SetLocalPose(Forward * -0.002f, Euler(0, 0, dialSweep / 2));
    using enum CarInteriorRotatingPart::RotatingPart;
    CarInteriorRotatingPart& turning = object.Add<CarInteriorRotatingPart>();
    turning.part = picture == CarView::Speedometer ? SpeedArrow : TahoArrow;
    turning.maxValue = float(end);                     // km/h or rpm
    turning.maxAngle = dialSweep;
    turning.axis = -Forward;
}

void AddLimb(CarFaces& faces, Vector3 from, Vector3 to, Vector2 radii)         // with round ends
{
    // The two ends must not coincide, or there is no direction to normalize.
    const Vector3 along = Normalize(to - from);
    const auto addEnd = [&](Vector3 end, Vector3 outwards, float radius)
    {
        // An end closes in two steps: at 0.6 of the radius it has narrowed to 0.7, at 0.9 it comes
        // to a point. For a radius of 0.02 m that is 12 mm and 18 mm out.
        const Vector3 bend = end + outwards * radius * 0.6f;
        faces.AddTube(end, bend, Vector2(1, 0.7f) * radius, 8, Coat::Leather);
        faces.AddTube(bend, end + outwards * radius * 0.9f, {0.7f * radius, 0}, 8, Coat::Leather);
    };
    faces.AddTube(from, to, radii, 8, Coat::Leather);
    addEnd(from, -along, radii.x);
    addEnd(to, along, radii.y);
}

CarFaces BuildGloves(Vector3 wrist)            // closed around the steering wheel
{
    CarFaces gloves;
    // Four fingers, 7 degrees apart, from 53.5 to 74.5. Each goes from the knuckle on the driver's
    // side, over the outside of the rim, to a tip behind it and inside of it.
    for (const float turn : {grip - 10.5f, grip - 3.5f, grip + 3.5f, grip + 10.5f})
    {
        const Vector3 knuckle = OnWheel(turn) * 1.14f - Forward * 0.016f, joint = OnWheel(turn) * 1.13f + Forward * 0.02f;
        const Vector3 fingertip = OnWheel(turn) * 0.92f + Forward * 0.022f;
        // Starts 15 percent of the way from the wrist, so that the fingers fan out and do not all
        // begin in one point.
        AddLimb(gloves, Lerp(wrist, knuckle, 0.15f), knuckle, {0.025f, 0.0145f});
        AddLimb(gloves, knuckle, joint, {0.013f, 0.012f});
        AddLimb(gloves, joint, fingertip, {0.011f, 0.01f});
    }
    const Vector3 thumb = OnWheel(grip - 6) * 0.95f - Forward * 0.03f, thumbTip = OnWheel(grip - 14) * 0.86f - Forward * 0.008f;
    AddLimb(gloves, wrist, thumb, {0.024f, 0.015f});
    AddLimb(gloves, thumb, thumbTip, {0.013f, 0.011f});
    // Up to here there is just the right hand. The mirror image adds the left one, so both are a
    // single mesh that turns as one.
    gloves.AddMirrorImage();
    return gloves;
}

CarFaces BuildSleeve()                         // from the elbow; the wrist is a metre away until Turn scales it
{
    CarFaces sleeve;
    // Built along z, because Turn points that axis at the wrist and stretches it. The last piece
    // goes on to 1.02, a little past the wrist, so that it ends inside the glove.
    sleeve.AddTube({}, Forward * 0.86f, {0.05f, 0.033f}, 10, Coat::Jacket);
    sleeve.AddTube(Forward * 0.86f, Forward * 0.92f, {0.033f, 0.031f}, 10, Coat::White);
    sleeve.AddTube(Forward * 0.92f, Forward * 1.02f, {0.031f, 0.024f}, 10, Coat::Leather);
    return sleeve;
}

// An empty child that marks a place for a camera. It is called by its tag, so it can be found
// either way.
void AddView(SceneObject& car, const char* tag, Vector3 place)
{
    SceneObject& view = NewObject(tag, &car);
    view.tag = tag;
    view.transform().SetLocalPosition(place);
}
}

Vector3 DriversEye(const CarShape& shape)
{
    constexpr float highest = 0.55f;           // metres above the windscreen's foot; in a lorry it could be more
    const CarCabin& cabin = shape.cabin;
    const float cowl = DeckHeight(shape, 0, cabin.windscreen);
    // With a width of 1.8 m the eye is 0.288 m left of the middle. Its height is 0.66 of the way
    // from the windscreen's foot to just under the roof: between 0.9 and 1.3 m that is 1.164 m. In
    // a lorry with 1.5 and 2.7 m it would be 2.292 m, and the limit makes it 2.05 m.
    return {-shape.width * 0.16f, std::min(Lerp(cowl, shape.roof - cabin.arc - 0.06f, 0.66f), cowl + highest),
            std::min(cabin.roofFront - 0.4f, cabin.Dashboard() - eyeToDials.z - 0.15f)};
}

SceneObject& AddCarInterior(SceneObject& car, const CarShape& shape, const CarResources& resources)
{
    constexpr float headOverSeat = 0.5f;       // metres
    const CarCabin& cabin = shape.cabin;
    const Vector3 eye = DriversEye(shape);
    AddView(car, "driver", eye - Up * headOverSeat);
    AddView(car, "bonnet", {0, DeckHeight(shape, 0, cabin.windscreen) + 0.3f, cabin.windscreen});

    CarFaces shell = CabinShell{shape, eye}.Build();
    // Mirrored before the fittings are added. Afterwards the hood and the steering column would
    // appear a second time on the passenger's side.
    shell.AddMirrorImage();
    AddFittings(shell, shape, eye);
    SceneObject& interior = AddPart(car, "interior", shell, resources, false);
    // The handler may exist already. BatchBody later counts on finding it on the car.
    GetOrAddComponent<CarCameraSwitchHandler>(car).AddToInsideViewObjects(interior);
    // The shape gives thousands of revolutions: 8 becomes 8000. The dials sit 0.066 m to either
    // side and have a radius of 0.056 m, which leaves 2 cm between them.
    AddDial(interior, eye + eyeToDials + Vector3(-0.066f, 0.008f, 0), CarView::RevCounter, shape.revCounter * 1000, resources);
    AddDial(interior, eye + eyeToDials + Vector3(0.066f, 0.008f, 0), CarView::Speedometer, shape.speedometer, resources);

    // The column holds the tilt and the wheel turns inside it. The arms are hung on the column and
    // not on the wheel, so they share the tilt without being spun along as a whole.
    SceneObject& column = NewObject("steering column", &interior);
    column.transform().SetLocalPose(eye + eyeToWheel, Euler(16, 0, 0));
    AddPart(column, "steering wheel", BuildSteeringWheel(), resources, true).Add<CarInteriorRotatingPart>().axis = -Forward;
    return column;
}

SceneObject& MakeDriver(const CarResources& resources)
{
    // In the space of the steering column, with the middle of the wheel as origin: at 72 degrees,
    // a little outside the rim and 6.5 cm towards the driver.
    const Vector3 wrist = OnWheel(grip + 8) * 1.13f - Forward * 0.065f;
    const CarFaces gloves = BuildGloves(wrist), sleeve = BuildSleeve();

    SceneObject& driver = NewObject("driver's arms");
    DriverHandsRotation& motion = driver.Add<DriverHandsRotation>();
    motion.hands = AddPart(driver, "hands", gloves, resources, false);
    for (const int side : {0, 1})
    {
        // Side 0 is the left arm. The same factors mirror the wrist and the elbow, so that they
        // stay on one side.
        const Vector3 mirror(side ? 1 : -1, 1, 1);
        motion.arms[side] = {AddPart(driver, "arm", sleeve, resources, false), wrist * mirror};
        motion.arms[side].object->transform().SetLocalPosition(Vector3(0.25f, -0.17f, -0.3f) * mirror);
    }
    // Needs the elbows in place, as Turn measures from them. It poses the arms once, since Update
    // does nothing until a PlayerCar is found above them.
    motion.Turn(0);
    return driver;
}

// Keeps the starting rotation, on which later turns are built. Without a PlayerCar among the
// parents the component switches itself off, so GetAngle can use the car without a test.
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
    // The share is held between 0 and 1, so a needle stops at the end of its dial: 120 of 240 km/h
    // is half the sweep, 300 is the whole. An end value near zero gives 0 instead of a division by
    // it.
    return std::abs(maxValue) > 1e-4f ? maxAngle * Clamp01(value / maxValue) : 0;
}

void CarInteriorRotatingPart::Update()
{
    const float angle = GetAngle();
    // The angle is added to the starting rotation and not to the last one, so errors do not pile
    // up. A NaN from the car's state counts as 0, for it would spoil the rotation.
    transform().SetLocalRotation(m_baseRotation * AngleAxis(std::isnan(angle) ? 0 : angle, axis));
}

// MakeDriver builds the arms without a parent, so the car can be looked up only when they are hung
// into it.
void DriverHandsRotation::OnParentChanged()
{
    m_car = object().GetInParents<PlayerCar>();
}

void DriverHandsRotation::Update()
{
    if (m_car)
        Turn(m_car->GetSmoothSteer());
}

// The hands turn rigidly around the middle of the wheel, while the elbows stay where they are. So
// the direction and length of each arm are worked out anew from elbow to turned wrist.
void DriverHandsRotation::Turn(float steer)
{
    const Quaternion turned = AngleAxis(steer * fullLock, -Forward);
    hands->transform().SetLocalRotation(turned);
    for (const Arm& arm : arms)
    {
        Transform& elbow = arm.object->transform();
        const Vector3 reach = turned * arm.wrist - elbow.localPosition();
        elbow.SetLocalRotation(LookRotation(reach));
        // The sleeve is modelled one metre long, so its scale along z equals the distance in
        // metres: about 0.335 with the wheel straight. x and y stay at 1, so the arm gets longer
        // but not thicker.
        elbow.SetLocalScale({1, 1, Length(reach)});
    }
}
