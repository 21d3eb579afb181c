/*
 * Checks how a car on show changes its parts, paint and wheels, and the builders, lights and
 * batching that go with it. The ShowRoom cases give each test a new car, ask its model for changes
 * and run updates until these are done. Their clock uses up the time for an update at once, so a
 * change takes several updates and the states in between can be checked. The last cases call the
 * builders and helpers directly.
 */
#include "carmodel/CarBody.h"
#include "carmodel/CarFactory.h"
#include "carmodel/CarKits.h"
#include "carmodel/CarSkin.h"
#include "carmodel/CustomizableCar.h"
#include "carmodel/looks/CarCustomization.h"
#include "carmodel/parts/CarSuspension.h"
#include "carmodel/parts/CarWheelParts.h"
#include "engine/Template.h"
#include "engine/Time.h"
#include "render/BatchMesh.h"
#include <doctest/doctest.h>

namespace
{
// Every look at it takes longer than a frame may spend on parts.
struct SlowClocks : FakeClocks
{
    // Each reading moves the clock by twice the limit for one update, so two readings are never
    // within it.
    double RealTime() override { return realTime += 2 * CarModelConfig::config().maxInstantiateTimePerUpdate; }
};

struct ShowRoom
{
    SlowClocks clocks;
    // The comma turns the call into an initialiser. Members are initialised in the order in which
    // they stand, so the tables are loaded before the next line creates a car.
    bool hasTables = (LoadTables(), true);
    SceneObject& car = *CarFactory::CreateShowCar(36, nullptr);
    CarModel& model = *car.Get<CustomizableCar>()->carModel();

    ShowRoom() { Time::UseClocks(&clocks); }
    ~ShowRoom()
    {
        // The clocks are a member and end with the fixture, so Time has to let go of them first.
        Time::UseClocks(nullptr);
        DestroyNow(car);
    }

    // The names of what is on show below a root.
    std::string Shown(const char* root) const
    {
        std::string names;
        // An inactive part adds nothing and names are joined without a gap, so "stockrace" would
        // mean that the old and the new part show at once.
        for (const SceneObject* part : car.FindInChildren(root)->children())
            names += part->activeInHierarchy() ? part->name : "";
        return names;
    }

    void Settle()
    {
        while (model.IsLoading())
            model.Update();
    }

    Color ColorOf(TypeID part) const { return model.GetPart(part)->renderers().at(0)->Properties().GetColor("_Color"); }
};
}

TEST_CASE_FIXTURE(ShowRoom, "parts that were asked for together appear together, however long they take")
{
    model.LoadPart(CarPartTypes::spoiler, "street");
    model.LoadPart(CarPartTypes::bonnet, "race");
    model.LoadPart(CarPartTypes::spoiler, "race");                 // in place of the first wish
    model.LoadWheel(CarWheelID::FrontLeft, "Rim", "RimMesh");
    model.LoadPart(CarPartTypes::roof, "race");
    model.LoadPart(CarPartTypes::roof, "");                        // gone before it came
    // Three wishes are left by now: spoiler, bonnet and rim. Two updates must leave the stock
    // parts on show, whatever is ready by then, and the third must bring all the new ones.
    for (int frame = 0; frame < 2; ++frame)
    {
        model.Update();
        CHECK(Shown("Spoiler_root") + Shown("Bonnet_root") == "stockstock");
        CHECK(model.GetBoundingBox().extents == Vector3());
    }
    model.Update();
    CHECK(Shown("Spoiler_root") + Shown("Bonnet_root") == "racerace");
    CHECK(car.FindInChildren("Roof_root")->children().empty());
    CHECK(car.FindInChildren("WheelFL_spacer")->Find("RimMesh"));
    CHECK_FALSE(car.FindInChildren("WheelFR_spacer")->Find("RimMesh"));
    CHECK(ColorOf(CarPartTypes::spoiler) == ColorOf(CarPartTypes::doors));

    // A name in other letters, a path that climbs out of the folder and an absolute one. LoadPart
    // itself has to turn them down, as IsLoading is asked without an update in between.
    for (const char* refused : {"RACE", "../Kestrel/Spoiler/stock", "/etc/passwd"})
    {
        model.LoadPart(CarPartTypes::spoiler, refused);
        CHECK_FALSE(model.IsLoading());
    }
}

TEST_CASE_FIXTURE(ShowRoom, "what hangs on a bumper moves to the next bumper, and is never missing or there twice")
{
    for (const std::string name : {"first", "second"})
    {
        Template bumper = NewTemplate(name);
        NewObject("Exhaust_root", bumper.get());
        KeepLoaded(typeid(SceneObject), "Prefabs/Cars/Pico/BumperRear/" + name, std::shared_ptr<const SceneObject>(std::move(bumper)));
    }
    DestroyNow(*car.FindInChildren("Exhaust_root"));
    // The two bumpers have no renderer of their own, so this counts what hangs on them: 0 is a
    // lost exhaust, 2 is one too many.
    const auto pipes = [&] { return car.FindInChildren("BumperRear_root")->GetAllInChildren<MeshRenderer>().size(); };
    model.LoadPart(CarPartTypes::bumperrear, "first");
    Settle();
    CHECK(pipes() == 1);
    model.LoadPart(CarPartTypes::bumperrear, "second");
    // With a second wish pending, one update cannot finish both, which gives a look at the state
    // in between: old bumper, exhaust still on it.
    model.LoadPart(CarPartTypes::roof, "race");
    model.Update();
    CHECK(Shown("BumperRear_root") == "first");
    CHECK(pipes() == 1);
    Settle();
    CHECK(Shown("BumperRear_root") == "second");
    CHECK(pipes() == 1);
}

TEST_CASE_FIXTURE(ShowRoom, "only paint that names its part waits for it")
{
    const Color red{1, 0, 0, 1};
    // Both parts are off when the paint comes. The second call names the roof, so its paint is
    // kept for it; the bonnet is covered only by the call for the whole body, which reaches what
    // is there.
    model.LoadPart(CarPartTypes::roof, "");
    model.LoadPart(CarPartTypes::bonnet, "");
    model.SetBodyPaint(CarPaintColor(red), CarPaintType::Solid);
    model.SetBodyPaint(CarPaintColor(red), CarPaintType::Matte, CarPartTypes::roof);
    model.LoadPart(CarPartTypes::roof, "stock");
    model.LoadPart(CarPartTypes::bonnet, "stock");
    Settle();
    CHECK(ColorOf(CarPartTypes::doors) == red);
    CHECK(ColorOf(CarPartTypes::roof) == red);
    CHECK(ColorOf(CarPartTypes::bonnet) != red);
    model.SetBodyPaint(CarPaintColor(Color{0, 0, 1, 1}), CarPaintType::Normal);        // that is for glass
    CHECK(ColorOf(CarPartTypes::doors) == red);
}

TEST_CASE_FIXTURE(ShowRoom, "a wheel steers and rolls as the physics says, its caliper only steers, and its tyre has its size")
{
    model.ApplyWheelDesc(CarWheelID::FrontWheels, 21, 285, 30);
    for (const std::unique_ptr<CarWheelModel>& wheel : model.carWheels())
    {
        // Rolls by 130 degrees about the axle, then steers by 20 about the vertical. The other
        // order would tilt the axle.
        const Quaternion pose = Euler(0, 20, 0) * Euler(130, 0, 0);
        wheel->physical->transform().SetLocalRotation(pose);
        wheel->Update();
        const Transform& rim = wheel->rimPart()->renderers().at(0)->transform();
        CHECK(Angle(wheel->hub.transform().rotation(), pose) < 0.2f);
        CHECK(Distance(rim.position(), wheel->physical->transform().position()) < 0.03f);
        CHECK(Sign(-rim.right().x) == Sign(rim.position().x));     // its face looks outwards
        CHECK(Angle(wheel->caliperPart()->renderers().at(0)->transform().forward(), Euler(0, 20, 0) * Forward) < 0.2f);
        CHECK(wheel->tirePart()->renderers().at(0)->mesh->bounds().extents.y == doctest::Approx(wheel->totalRadius()));
    }
    // Half of 21 inches is 0.2667 m. The side wall adds 0.285 * 0.9 * 0.3 = 0.077 m, so the radius
    // is 0.344 m. Wheel 2 is on the other axle and must not have grown.
    CHECK(model.carWheels()[1]->totalRadius() == doctest::Approx(0.2667f + 0.285f * 0.9f * 0.3f));
    CHECK(model.carWheels()[2]->totalRadius() < 0.31f);
}

TEST_CASE_FIXTURE(ShowRoom, "the suspension reaches for a wheel that has moved, and the shade for the narrower axle")
{
    model.LoadPart(CarPartTypes::blobshadow, "shade");
    Settle();
    Transform& moved = model.carWheels()[3]->physical->transform();
    moved.SetLocalPosition(moved.localPosition() + Vector3(-0.1f, 0.06f, 0));
    model.Update();
    // Has to follow the update, which brings the hub to the moved wheel; the arm is then aimed at
    // the joint on that hub. No frame runs here that would call it.
    car.GetInChildren<CarSuspensionConstraints>()->LateUpdate();
    const SuspensionData& data = car.GetInChildren<CarSuspensionRigging>()->suspensions[3];
    const Vector3 joint = data.hubTransform->Find("joint")->transform().position();
    const Transform& arm = data.hubToSuspensionTransform->transform();
    CHECK(Distance(joint, moved.position()) < 0.25f);
    // Going from the arm along its forward axis, as far as the joint is away, ends at the joint
    // only if the arm points at it.
    CHECK(Distance(arm.position() + arm.forward() * Distance(arm.position(), joint), joint) < 0.01f);
    const auto axleEnd = [&](size_t wheel) { return model.carWheels()[wheel]->stubAxle.transform().localPosition().x; };
    CHECK(car.FindInChildren("shade")->parent()->transform().localScale().x == doctest::Approx((axleEnd(3) - axleEnd(2)) / 0.6f));
}

TEST_CASE_FIXTURE(ShowRoom, "the two sides of a car have their own texels in the livery")
{
    const std::string body[] = {"body"};
    const TypeID doors[] = {CarPartTypes::doors};
    const std::shared_ptr<Mesh> mesh = model.GetMergedMesh(body, doors, false);
    // Both start with the lowest above the highest, so a side for which no vertex is found fails
    // the check at the end.
    Vector2 left(1, 0), right(1, 0);           // lowest and highest v
    for (size_t i = 0; i < mesh->positions.size(); ++i)
        if (const float v = mesh->uvs[1][i].y; v > 0.38f && v < 0.8f)
        {
            Vector2& side = mesh->positions[i].x < 0 ? left : right;
            side = {std::min(side.x, v), std::max(side.y, v)};
        }
    CHECK((right.x < right.y && right.y < left.x && left.x < left.y));
}

TEST_CASE("every kit fits every car: clear of road and tyres, with all of its panels, and different in each slot")
{
    using enum BodyPartType;
    LoadTables();
    for (const PlayerCarMetaVask& car : BaseModel::QueryAll<PlayerCarMetaVask>())
        for (const std::string& path : ListResources("Cars/Kits"))
        {
            INFO(car.prefabName, " in ", path);
            const CarShape& shape = *LoadCarShape(car.prefabName);
            const CarKit& kit = *LoadResource<CarKit>(path);
            const CarFaces body = BuildCarBody(shape, CarDetail::Near);
            size_t stockFaces = 0;
            for (const BodyPartType slot : {Chassis, BumperFront, BumperRear, Skirts, Doors, Roof, Mirrors, Bonnet, Trunk, Spoiler, Exhaust})
            {
                const CarFaces stock = BuildCarPart(shape, body, slot, nullptr), tuned = BuildCarPart(shape, body, slot, &kit);
                stockFaces += stock.all.size();
                const auto isSame = [](const CarFace& a, const CarFace& b) { return a.corners[0].position == b.corners[0].position; };
                // Lists of different length are not equal either. Doors and Trunk have to stay as
                // they are, the other nine slots have to change.
                CHECK(std::ranges::equal(stock.all, tuned.all, isSame) == (slot == Doors || slot == Trunk));
                for (const CarFace& face : tuned.all)
                    for (const CarCorner& corner : face.corners)
                    {
                        const Vector3 p = corner.position;
                        REQUIRE(p.y > 0.07f);
                        // Across the width of a tyre, nothing may be nearer to the hub than its
                        // radius. With a wheelbase of 2.6 and a radius of 0.3, a corner at z =
                        // 1.5, y = 0.5 is 0.283 from the hub and fails.
                        if (std::abs(std::abs(p.x) - shape.WheelX()) < shape.wheelWidth / 2)
                            REQUIRE(Length(Vector2(std::abs(p.z) - shape.wheelbase / 2, p.y - shape.wheelRadius)) > shape.wheelRadius * 0.99f);
                    }
            }
            // A face that no slot takes makes the sum too small, one that two slots take makes it
            // too large.
            CHECK(stockFaces == body.all.size());
        }
}

TEST_CASE("a lamp that blinks twice ends dark, and switching it ends the blinking")
{
    CarLightsController lights;
    lights.SetDuration(0.5f, CarLightGroup::Turn);
    // Counts the frames for which Update returns true and leaves the lamp fully lit. && makes sure
    // that the intensity is read after the update.
    const auto peaks = [&](int frames)
    {
        int count = 0;
        for (int i = 0; i < frames; ++i)
            count += lights.Update(0.125f) && lights.intensities().z == 1;
        return count;
    };
    // 40 frames are 5 s, far more than two blinks of this duration need, so a third one would be
    // counted too.
    lights.Blink(2, CarLightGroup::Turn);
    CHECK(peaks(40) == 2);
    CHECK(lights.intensities() == Vector4());
    lights.Blink(5, CarLightGroup::Turn);
    CHECK(peaks(6) == 1);
    lights.SetState(false, CarLightGroup::Turn);
    CHECK(peaks(40) == 0);
}

TEST_CASE("batching merges what matches where it stands, and leaves the rest")
{
    const auto material = [](const char* name)
    {
        const auto made = std::make_shared<Material>("Plain");
        made->name = name;
        return made;
    };
    SceneObject& root = NewObject("car");
    // Away from the origin, to show that the merged mesh is in the root's space: its bounds end at
    // x = 0.5, not 50.5.
    root.transform().SetPosition({50, 0, 0});
    const std::shared_ptr<Mesh> twoBoxes = Shapes::Box();
    twoBoxes->Append(*Shapes::Box(), Pose(Up * 5.0f, {}), 1);
    const auto add = [&](const char* name, float z) -> MeshRenderer&
    {
        MeshRenderer& renderer = NewObject(name, &root).Add<MeshRenderer>();
        renderer.mesh = twoBoxes;
        renderer.materials = {material("red paint"), material("glass")};
        renderer.transform().SetLocalPosition(Forward * z);
        return renderer;
    };
    const MeshRenderer &front = add("front", 2), &ignored = add("ignored", 9);
    add("rear", -2);
    // Both groups match "red paint", but its triangles may be merged only once. Neither matches
    // the glass.
    const BatchMeshConfig config{{{{"paint"}}, {{"red"}, true, true}}, {"ignored"}};
    const std::vector<BatchMesh::Group> groups = BatchMesh::Do(root, config);
    REQUIRE(groups.size() == 1);
    const Mesh& merged = *groups[0].merged->mesh;
    CHECK(merged.TriangleCount() == 24);
    CHECK(merged.colors.size() == merged.positions.size());        // the later group took it
    // The front box ends at z = 2 + 0.5. Glass would raise y to 5.5, and the ignored object would
    // take z to 9.5.
    CHECK(Distance(merged.bounds().Max(), {0.5f, 0.5f, 2.5f}) < 1e-4f);
    CHECK(front.mesh->TriangleCount() == 12);
    CHECK(front.mesh->bounds().center.y == 5);
    CHECK(ignored.mesh == twoBoxes);
    DestroyNow(root);
}
