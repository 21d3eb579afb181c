/*
 * Builds the objects behind a car's template paths. Load looks for a ready resource first, and
 * otherwise hands a new template to BuildCarTemplate, which splits the path into names and lets
 * their number and order choose a builder. The pieces of a body take their skin and materials from
 * the CarResources of their car, while shared parts need no car and are plain meshes. A builder
 * that returns false makes Load give null, and the half-made template is dropped. Prepare starts
 * the work on those resources ahead of Load.
 */
#include "carmodel/CarTemplates.h"
#include "carmodel/CarBody.h"
#include "carmodel/CarKits.h"
#include "carmodel/CarLook.h"
#include "carmodel/CarResourceProvider.h"
#include "carmodel/CarSkin.h"
#include "carmodel/CarWheelShapes.h"
#include "carmodel/effects/CarLights.h"
#include "carmodel/parts/CarSuspension.h"
#include "engine/Resources.h"
#include "engine/physics/Physics.h"
#include "foundation/Lists.h"

namespace
{
SceneObject& AddPoint(SceneObject& parent, std::string name, Vector3 at = {})
{
    SceneObject& point = NewObject(std::move(name), &parent);
    point.transform().SetLocalPosition(at);
    return point;
}

// Without a skin; what is Coat::Paint takes the colour. It is left out from afar, where the body has wheels of its own.
MeshRenderer& AddTrim(SceneObject& parent, const char* name, std::shared_ptr<const Mesh> mesh, const Color& color = {})
{
    MeshRenderer& renderer = AddCarMesh(parent, name, std::move(mesh), LoadResource<Material>("Materials/CarTrim"));
    renderer.Properties().SetColor("_Color", color);
    renderer.object().Add<LODLevelPointer>();
    return renderer;
}

void BuildModel(SceneObject& model, const CarShape& shape, const CarResources& resources)
{
    SceneObject& skeleton = AddPoint(model, "Skeleton");
    for (const PartDefinition& part : CarModelConfig::config().partDefinitions)
        if (part.behaviourType == PartDefinition::BehaviourType::Body || part.behaviourType == PartDefinition::BehaviourType::Suspension)
            AddPoint(skeleton, part.type + "_root");
    AddPoint(model, "Wheels");
    SceneObject& collider = AddPoint(model, "LiveryCollider");
    collider.SetActive(false);
    collider.Add<MeshCollider>().mesh = resources.body;

    CarSuspensionTarget& target = model.Add<CarSuspensionTarget>();
    // In metres: 7 cm inward from the wheel's inner side and 28 cm above the axle. A radius of
    // 0.34 puts it at a height of 0.62.
    const Vector3 damper(shape.WheelX() - shape.wheelWidth / 2 - 0.07f, shape.wheelRadius + 0.28f, shape.wheelbase / 2);
    // The signs rely on the order of singleWheels: left before right, and the front pair before
    // the rear one.
    for (size_t i = 0; i < std::size(singleWheels); ++i)
        target.damperTargets[i] = AddPoint(model, "damper", damper * Vector3(i % 2 ? 1 : -1, 1, i < 2 ? 1 : -1));
    target.frontAxisTarget = AddPoint(model, "front axis", {0, shape.wheelRadius - 0.04f, shape.wheelbase / 2});
    target.rearAxisTarget = AddPoint(model, "rear axis", {0, shape.wheelRadius - 0.04f, -shape.wheelbase / 2});
    target.wheelDistance = shape.WheelX() - 0.5f;
}

// Lamps are painted on. To light them, the faces that they lie on are drawn once more.
void AddLamps(SceneObject& part, const CarFaces& faces, const CarResources& resources)
{
    if (!faces.all.empty())
        AddCarMesh(part, "lights_lamps", resources.skin->MakeMesh(faces), resources.lampMaterial);
}

bool BuildBodyPart(SceneObject& part, const CarShape& shape, const CarResources& resources, BodyPartType slot, const std::string& name)
{
    // Without a kit the stock shape is built. The name "empty" succeeds with nothing added, so
    // that a slot can be bare, while an unknown name fails.
    const std::shared_ptr<const CarKit> kit = LoadCarKit(name);
    if (!kit && name != "stock")
        return name == "empty";
    // These lamps come from the car's own skin, so the kit's shape plays no part here.
    if (slot == BodyPartType::LightsFront || slot == BodyPartType::LightsRear)
    {
        AddLamps(part, resources.skin->FacesWithLamps(slot == BodyPartType::LightsFront), resources);
        if (slot == BodyPartType::LightsRear)
            AddCarMesh(part, "lights_glow", resources.lampGlow, LoadResource<Material>("Materials/LampGlow"));
        return true;
    }
    CarFaces faces = BuildCarPart(shape, *resources.faces, slot, kit.get());
    const char* role = slot == BodyPartType::Spoiler ? "body_spoiler" : slot == BodyPartType::Mirrors ? "body_nolivery" :
                       slot == BodyPartType::Roof ? "body_roof" : "body";
    MeshRenderer& near = AddCarMesh(part, role, resources.skin->MakeMesh(faces), resources.partsMaterial);
    // The mesh above must be made first, because this strips the faces down to the stop lamps,
    // which are then drawn a second time so that they can light up.
    std::erase_if(faces.all, [](const CarFace& face) { return face.cover.coat != Coat::StopLamp; });
    AddLamps(part, faces, resources);
    if (slot == BodyPartType::Chassis)         // it brings the whole car from afar, but for the spoiler: that is seen from everywhere
    {
        // The far body is built from the shape alone, so a kit does not change it.
        CarFaces far = BuildCarBody(shape, CarDetail::Far);
        std::erase_if(far.all, [](const CarFace& face) { return face.part == BodyPartType::Spoiler; });
        MeshRenderer& fromAfar = AddCarMesh(part, "body_far", resources.skin->MakeMesh(far), resources.partsMaterial);
        part.Add<LodGroup>().levels = {{0, {near}}, {0, {fromAfar}}};
    }
    return true;
}

void BuildRimPart(SceneObject& part, const CarRim& rim)
{
    constexpr Vector3 brakes{-0.012f, 0, 0};   // where the spokes' object stands is where the brakes go
    const RimFaces faces = BuildRim(rim);
    CarFaces spokes;
    // The faces move 12 mm to the right and their object 12 mm to the left, so the spokes stay
    // where BuildRim put them and just the origin shifts. Change one without the other and they no
    // longer fit the ring.
    spokes.Append(faces.spokes, Pose(-brakes, {}));
    AddTrim(part, "rim", MakePlainMesh(faces.ring), rim.lipColor.value_or(rim.color));
    AddTrim(part, "spokes", MakePlainMesh(spokes), rim.color).transform().SetLocalPosition(brakes);
    // The disc has the rim's colour put into its mesh and starts switched off, so a wheel at rest
    // shows its spokes.
    AddCarMesh(part, "cap", MakePlainMesh(faces.blur, rim.color), nullptr).SetEnabled(false);
}

// The four wheels share one damper mesh and one arm mesh; what differs is the hub that each pair
// belongs to.
void BuildSuspension(SceneObject& part)
{
    CarFaces damper, arm;                      // both lie along z
    damper.AddTube({}, Forward * 0.17f, {0.05f, 0.05f}, 5, Coat::Paint);
    damper.AddTube(Forward * 0.17f, Forward * 0.3f, {0.022f, 0.022f}, 3, Coat::Steel);
    arm.AddTube({}, Forward * 0.34f, {0.04f, 0.018f}, 3, Coat::Grey);
    const std::shared_ptr<const Mesh> damperMesh = MakePlainMesh(damper), armMesh = MakePlainMesh(arm);

    CarSuspensionRigging& rigging = part.Add<CarSuspensionRigging>();
    CarSuspensionConstraints& constraints = part.Add<CarSuspensionConstraints>();
    rigging.frontAxis = AddPoint(part, "front axis");
    rigging.rearAxis = AddPoint(part, "rear axis");
    for (const CarWheelID wheel : singleWheels)
    {
        SceneObject& hub = AddPoint(part, "hub");
        // The joint sits 14 cm from the hub towards the middle of the car, so its sign depends on
        // the side.
        SceneObject& joint = AddPoint(hub, "joint", Right * (SharesBit(wheel, CarWheelID::RightSide) ? -0.14f : 0.14f));
        rigging.renderer = AddTrim(part, "suspension_damper", damperMesh, {0.5f, 0.36f, 0.05f, 1});
        const SuspensionData data{wheel, rigging.renderer->object(), AddTrim(part, "suspension_arm", armMesh).object(), hub};
        rigging.suspensions.push_back(data);
        // Damper and arm both turn towards the same joint, which hangs on the hub, so they keep
        // pointing at the wheel as it moves. That is why their meshes lie along z.
        constraints.lookAts.push_back({.target = data.damperTransform, .source = joint, .worldUpOffsetRotation = {90, 0, 0}});
        constraints.lookAts.push_back({.target = data.hubToSuspensionTransform, .source = joint});
    }
}

void BuildLightBar(SceneObject& bar)
{
    const Vector2 outline[] = {{0.12f, 0.03f}, {0.085f, 0.11f}, {-0.085f, 0.11f}, {-0.12f, 0.03f}};
    CarFaces frame;
    frame.AddBox(Pose(Up * 0.02f, {}), {1.02f, 0.025f, 0.2f}, Coat::Black);
    frame.AddPrism({}, outline, 0.2f, Coat::Steel);
    for (const float side : {-1.0f, 1.0f})
    {
        frame.AddBox(Pose({side * 0.42f, -0.03f, 0}, {}), {0.06f, 0.1f, 0.15f}, Coat::Black);
        CarFaces lamp;
        // Each lamp is 0.4 long around 0.305, from 0.105 to 0.505: it begins 5 mm outside the
        // steel block in the middle and ends within the base, which reaches 0.51.
        lamp.AddPrism(Pose(Right * side * 0.305f, {}), outline, 0.4f, side < 0 ? Coat::RedLamp : Coat::BlueLamp);
        AddTrim(bar, side < 0 ? "red" : "blue", MakePlainMesh(lamp), {1.25f, 1.25f, 1.25f, 1});
    }
    AddTrim(bar, "frame", MakePlainMesh(frame));
    CopSirenLights::AddTo(bar, {-0.305f, 0.07f, 0}, {0.305f, 0.07f, 0}).playsAtOnce = true;
}

bool BuildSharedPart(SceneObject& part, const std::string& type, const std::string& name)
{
    // A rim without a file matches none of the branches below and ends in false. A tyre's name
    // decides on its coloured ring: tire_1_l and tire_1_r get one, but tire_10_l does not.
    if (const std::shared_ptr<const CarRim> rim = type == "Rim" ? LoadResource<CarRim>("Cars/Rims/" + name) : nullptr)
        BuildRimPart(part, *rim);
    else if (type == "Tire")
        AddTrim(part, name.c_str(), MakePlainMesh(BuildTire(name.starts_with("tire_1_"))));
    else if (type == "BrakeRotor")
        AddTrim(part, name.c_str(), MakePlainMesh(BuildBrakeRotor()));
    else if (type == "BrakeCaliper")
        AddTrim(part, name.c_str(), MakePlainMesh(BuildBrakeCaliper()), {0.8f, 0.08f, 0.06f, 1});
    else if (type == "Suspension")
        BuildSuspension(part);
    else if (type == "BlobShadow")             // it is scaled to twice the wheels' radius, around their axles
        AddCarMesh(part, "shade", Shapes::Plane(1, 1), LoadResource<Material>("Materials/BlobShadow")).transform().SetLocalPosition(Up * -0.47f);
    else
        return false;
    return true;
}

// What follows "Prefabs/Cars/"; nothing for another path.
std::vector<std::string> NamesInCarPath(const std::string& path)
{
    constexpr std::string_view folder = "Prefabs/Cars/";
    return path.starts_with(folder) ? Split(path.substr(folder.size()), "/") : std::vector<std::string>();
}

bool BuildCarTemplate(SceneObject& object, const std::string& path)
{
    if (path == "Prefabs/Police/FlashingLights_Sirens")
    {
        BuildLightBar(object);
        return true;
    }
    const std::vector<std::string> names = NamesInCarPath(path);
    // This comes before the search for a shape, since shared parts have none. A rim other than
    // stock does not depend on the car, so the car's name in its path is not checked.
    if (names.size() == 3 && (names[0] == "Shared" || (names[1] == "Rim" && names[2] != "stock")))
        return BuildSharedPart(object, names[1], names[2]);
    const std::shared_ptr<const CarShape> shape = names.size() == 2 || names.size() == 3 ? LoadCarShape(names[0]) : nullptr;
    if (!shape)
        return false;
    const CarResources& resources = CarResourceProvider::Get(names[0], *shape);
    // An unknown slot does not fail yet, because the bare model and the stock rim do without one.
    const std::optional<BodyPartType> slot = SlotNamed(names[1]);
    if (names.size() == 2)
        BuildModel(object, *shape, resources);
    else if (names[1] == "Rim")
        BuildRimPart(object, shape->rim);
    else
        return slot && BuildBodyPart(object, *shape, resources, *slot, names[2]);
    return true;
}
}

// Just the car's name counts: paths of one car prepare the same resources, whichever piece they
// name. A path without a car's shape gets an empty job.
AnyJob CarTemplates::Prepare(const std::string& path)
{
    const std::vector<std::string> names = NamesInCarPath(path);
    const std::shared_ptr<const CarShape> shape = names.empty() ? nullptr : LoadCarShape(names[0]);
    return shape ? CarResourceProvider::Prepare(names[0], *shape) : Job<void>();
}

std::shared_ptr<const SceneObject> CarTemplates::Load(const std::string& path)
{
    if (std::shared_ptr<const SceneObject> known = LoadResource<SceneObject>(path))
        return known;
    return LoadOnce<SceneObject>(path, [&](std::string_view) -> std::shared_ptr<const SceneObject>
    {
        // The template is named after the last part of its path, so that of a stock spoiler is
        // called "stock".
        Template made = NewTemplate(path.substr(path.rfind('/') + 1));
        return BuildCarTemplate(*made, path) ? std::move(made) : nullptr;
    });
}
