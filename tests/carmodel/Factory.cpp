/*
 * Builds cars of several kinds through the factory (player, police, garage, ghost, traffic, rival)
 * and checks how they look and what they weigh. Cases share a small world whose tables are loaded
 * first and whose clock advances one fixed step a frame. Most of them make a car, change one
 * thing, run a few frames and read the result from renderers, transforms or physics. Shared
 * materials run through many of them: colours and lamp values belong to a renderer's properties,
 * so that one car does not repaint another.
 */
#include "RoadTest.h"
#include "app/StartGame.h"
#include "carmodel/CarFactory.h"
#include "carmodel/CarInterior.h"
#include "carmodel/CarLook.h"
#include "carmodel/CarMarks.h"
#include "carmodel/CarShape.h"
#include "carmodel/CarUpgradeInfo.h"
#include "carmodel/CustomizableCar.h"
#include "carmodel/CustomizeCar.h"
#include "carmodel/GhostAppearance.h"
#include "carmodel/looks/CarSharedConfig.h"
#include "data/tuning/GlobalParams.h"
#include "driving/CarResetToTrack.h"
#include "driving/PlayerCarExtras.h"
#include "driving/TestRace.h"
#include "driving/nitro/TrickDetector.h"
#include "garage/Garage.h"
#include "persistence/PersistenceEvents.h"
#include "render/CameraSwitch.h"
#include "vehicle/Skidmarks.h"
#include "vehicle/WheelMorphing.h"
#include <doctest/doctest.h>

namespace
{
// A race world with tables but without the rest of a running game. Tests create their own cars in
// it.
struct Workshop : TestRace
{
    // Records found by id are dereferenced without a check below, so the tables must be loaded
    // before the first car is made.
    Workshop() { LoadTables(); }

    void Frames(int count)
    {
        for (int i = 0; i < count; ++i)
        {
            // The clock moves before the frame runs, so n frames cover n fixed steps of game time.
            clocks.Advance(Time::FixedStep);
            RunFrame();
        }
    }

    // Nobody drives it: the test holds its wheel and its pedals.
    PlayerCar& PutOnRoad(float speed)
    {
        PlayerCar& player = *CarFactory::CreatePlayerCar(36);
        // The spawn message goes out before the car gets its place and speed.
        player.object().Send(&ISpawned::OnSpawn);
        player.baseCar->SetSpawnPosition({0, 0, 100}, {}, Forward * speed);
        return player;
    }
};

MeshRenderer& BodyOf(const Component& car)
{
    // Inactive children count too. Neither search is checked, so the car passed in must have a
    // Spoiler_root with a renderer below it.
    return *car.object().FindInChildren("Spoiler_root")->GetInChildren<MeshRenderer>(true);
}

bool IsAlike(const Color& a, const Color& b)
{
    // Adds up the differences of the three channels and leaves alpha out, so a see-through colour
    // can match a solid one.
    return std::abs(a.r - b.r) + std::abs(a.g - b.g) + std::abs(a.b - b.b) < 1e-4f;
}

Color PaintOf(const Component& car)
{
    // Reads the renderer's own properties, not its material, which other cars share.
    return BodyOf(car).Properties().GetColor("_Color");
}

Color Paint(int colorId)
{
    return BaseModel::GetById<CarColorMetaVask>(colorId)->color;
}

int DefaultColorOf(int carId)
{
    return BaseModel::GetById<PlayerCarMetaVask>(carId)->defaultColorId;
}

// How far out the panels reach that hide this place of a wheel from the side. 0: none does.
float CoverOver(const CarShape& shape, Vector3 at)
{
    float outside = 0;
    for (const CarExtra& extra : shape.extras)
    {
        // Works in the side view, with z across and y up, relative to the centre of the panel, as
        // the outline is.
        const Vector2 place = Vector2(at.z, at.y) - Vector2(extra.at.z, extra.at.y);
        size_t onTheLeft = 0;                  // of its edges: all or none of them for a place within
        for (size_t i = 0; i < extra.outline.size(); ++i)
        {
            const Vector2 from = place - extra.outline[i], edge = extra.outline[(i + 1) % extra.outline.size()] - extra.outline[i];
            // The sign of the cross product tells the side: for the edge (1, 0), the point (0, 1)
            // is on the left. A place within a four-sided outline scores 4 or 0, depending on
            // which way round the outline runs, and one outside scores something between. This
            // holds for convex outlines.
            onTheLeft += edge.x * from.y > edge.y * from.x;
        }
        // Only panels further out than the wheel on the positive x side count. The test for an
        // empty outline has to stand before the remainder, which would otherwise divide by zero.
        if (extra.at.x > shape.WheelX() && !extra.outline.empty() && onTheLeft % extra.outline.size() == 0)
            outside = std::max(outside, extra.at.x + extra.size.x / 2);
    }
    return outside;
}
}

// Paint comes from the record for an ordinary car and from the global parameters for the police,
// while both cars point to the same materials.
TEST_CASE_FIXTURE(Workshop, "a player's car wears its own paint or that of the police, and shares its material")
{
    PlayerCar* own = CarFactory::CreatePlayerCar(37);
    PlayerCar* police = CarFactory::CreatePlayerCar(37, nullptr, true);
    CHECK(IsAlike(PaintOf(*own), Paint(DefaultColorOf(37))));
    CHECK(IsAlike(PaintOf(*police), Paint(GlobalParams::instance().policeModeParams.carColorId)));
    CHECK(police->object().FindInChildren("batch_car_body")->Get<MeshRenderer>()->Properties().Find("_LiveryMatrix"));
    CHECK(police->object().FindInChildren("blue"));
    CHECK_FALSE(own->object().FindInChildren("blue"));
    CHECK(BodyOf(*own).materials == BodyOf(*police).materials);
    // No colour means the default one of the record, not an unpainted car.
    own->Get<CustomizeCar>()->SetCarColor(nullptr);
    CHECK(IsAlike(PaintOf(*own), Paint(DefaultColorOf(37))));

    // An unknown id gives null, and the unchanged number of root objects shows that nothing half
    // built is left behind.
    const size_t objects = ActiveScene().roots().size();
    CHECK_FALSE(CarFactory::CreatePlayerCar(9999));
    CHECK_FALSE(CarFactory::CreateGhostCar(9999, nullptr));
    CHECK(ActiveScene().roots().size() == objects);
}

TEST_CASE_FIXTURE(Workshop, "only the last car that the garage asks for arrives, later, and it cannot drive away")
{
    std::vector<PlayerCar*> arrived;
    const auto take = [&](PlayerCar& car)
    {
        // It is still enabled while the callback runs, and is found disabled a few frames later.
        CHECK(car.enabled());
        arrived.push_back(&car);
    };
    CarFactory::CreateGarageCarAsync(1, take);
    CarFactory::CreateGarageCarAsync(3, take);
    CHECK(arrived.empty());
    Frames(5);
    REQUIRE(arrived.size() == 1);
    // The request for car 1 was overtaken by that for car 3 and must not leave a car in the scene.
    CHECK(FindComponents<BaseCar>().size() == 1);
    PlayerCar& car = *arrived[0];
    CHECK(car.meta->id() == 3);
    CHECK_FALSE(car.enabled());
    CHECK_FALSE(car.Get<CarResetToTrack>());
    CHECK_FALSE(car.object().GetInChildren<TrickDetector>(true));

    // Pushes the car sideways and forwards; it has to be back within 2 cm of the origin. Height is
    // multiplied away, as the car may settle on its springs.
    car.baseCar->cachedRigidbody->SetVelocity({3, 0, 3});
    Frames(150);
    CHECK(Length(car.transform().position() * Vector3(1, 0, 1)) < 0.02f);
    CHECK(car.baseCar->car->rpm() < 100);

    const CarBaseDesc& stock = car.Get<CarUpgradeInfo>()->minUpgrade;      // as the preview of a part does; no nitro is in it
    car.baseCar->SetBaseDesc(stock);
    car.racerCar->perks->Apply(true);
    // Applying the perks to a description without nitro must leave the engine's torque as it was.
    CHECK(car.baseCar->car->engineMaxTorque() == stock.rezoDesc.engine.maxTorque);

    SUBCASE("a profile from the server repaints it")
    {
        DynamicModelManager& models = NewObject("models").Add<DynamicModelManager>();
        AddModels(models);
        models.object().Add<CarSyncRepainter>();
        // One frame lets the repainter start before the first event is raised.
        Frames(1);
        car.Get<CustomizeCar>()->SetCarColor(Color{0, 1, 0, 1});
        GlobalEventSystem<PlayerDataHasAppliedFromServerEvent>::Raise({});
        CHECK(IsAlike(PaintOf(car), {0, 1, 0, 1}));                // the garage shows no car yet
        // With the car now known as the visible one, the same event replaces the green by the
        // default paint of car 3.
        DynamicModelManager::Get<CarSelection>()->visibleCar = car;
        DynamicModelManager::Get<CarSelection>()->currentCarId = 3;
        GlobalEventSystem<PlayerDataHasAppliedFromServerEvent>::Raise({});
        CHECK(IsAlike(PaintOf(car), Paint(DefaultColorOf(3))));
    }
}

TEST_CASE_FIXTURE(Workshop, "a ghost is a racer with the body of its car, which one can see through")
{
    BaseCar* ghost = CarFactory::CreateGhostCar(37, nullptr);
    REQUIRE(ghost);
    CHECK(ghost->Get<RacerCar>());
    CHECK(BodyOf(*ghost).mesh == BodyOf(*CarFactory::CreatePlayerCar(37)).mesh);
    CHECK(ghost->width() > 1.5f);

    const GhostTransparency& fade = *ghost->Get<GhostTransparency>();
    // The function takes the square of the distance and is linear in it, from 0.1 at 2 m to 1 at
    // 20 m. At 11 m: 0.1 + 0.9 * (121 - 4) / (400 - 4) = 0.366, where a line in plain metres would
    // give 0.55.
    for (const auto& [metres, opacity] : {std::pair(25.0f, 1.0f), {20.0f, 1.0f}, {11.0f, 0.366f}, {2.0f, 0.1f}, {0.0f, 0.1f}})
        CHECK(fade.OpacityAt(metres * metres) == doctest::Approx(opacity).epsilon(0.002));

    TransparencyController& look = *ghost->Get<TransparencyController>();
    const MeshRenderer &body = BodyOf(*ghost), &shadow = *ghost->object().FindInChildren("ShadowPlane")->Get<MeshRenderer>();
    look.SetTransparency(1);
    // A copy of the list, since the next call swaps the body's materials for ones of its own.
    const auto solid = body.materials;
    look.SetTransparency(0.2f);
    look.SetTransparency(0.205f);                      // too small a step
    CHECK(body.materials[0]->GetFloat("_Transparency") == 0.2f);
    CHECK(shadow.materials[0]->GetFloat("_Transparency") == 0.3f);
    CHECK_FALSE(solid[0]->Find("_Transparency"));      // other cars of its kind share that one
    look.SetTransparency(1);
    // Back at full opacity the car returns to the very materials it shared before, not to opaque
    // copies.
    CHECK(body.materials == solid);
}

TEST_CASE_FIXTURE(Workshop, "traffic weighs half, one tonne at most; the police keep their weight")
{
    for (const auto& [name, share] : {std::pair("Saloon", 0.5f), {"Bus", 0.0f}, {"Police", 1.0f}})
    {
        INFO(std::string(name));
        const BaseCar& car = *CarFactory::CreateTrafficCarFromPrefab(std::string("Prefabs/Cars/") + name);
        const CarDesc built = car.Get<CarUpgradeInfo>()->minUpgrade.rezoDesc, now = car.car->GetCarDesc();
        // A share of 0 stands for the limit of one tonne: a bus of 8000 kg would get 1000 / 8000 =
        // 0.125 rather than a half.
        const float ratio = share > 0 ? share : 1000 / built.weight.mass;
        CHECK(now.weight.mass == doctest::Approx(built.weight.mass * ratio));
        // Springs are scaled by the same ratio as the mass, so the car sinks as deep into them as
        // before.
        CHECK(now.rearSuspension.stiffness == doctest::Approx(built.rearSuspension.stiffness * ratio));
    }
}

TEST_CASE_FIXTURE(Workshop, "a rival wears its colour at every distance")
{
    SceneObject& car = NewObject("rival");
    AddCarLook(car, "Pico", *LoadCarShape("Pico"));
    CarUtils::SetBodyColor(car, {1, 0, 0});
    // Levels of detail have renderers of their own, and a colour set on the nearest alone would
    // change as the car drives away.
    for (const LodGroup::Level& level : car.Get<LodGroup>()->levels)
        CHECK(level.renderers.front()->Properties().GetColor("_Color") == Color(1, 0, 0));
}

TEST_CASE_FIXTURE(Workshop, "stop lamps burn while the car brakes, and cost no draw call of their own afterwards")
{
    SceneObject& car = NewObject("rival");
    car.Add<RigidBody>();
    Car& physics = car.Add<Car>();
    AddCarLook(car, "Pico", *LoadCarShape("Pico"));
    MeshRenderer& body = *car.FindInChildren("body")->Get<MeshRenderer>();
    const SceneObject& glow = *car.FindInChildren("lamp glow");
    // Holds the pedal for some frames and returns the brightness, which carries over from one call
    // to the next.
    const auto brake = [&](float pedal, int frames)
    {
        physics.SetBrake(pedal);
        Frames(frames);
        return body.Properties().GetFloat("_Intensity");
    };
    CHECK(brake(0.05f, 10) == 0);
    // The lamps gain 0.2 a frame: 0.4 after two. Four more would make 1.2, which is cut to 1. Five
    // frames are enough to put them out again.
    CHECK(brake(1, 2) == doctest::Approx(0.4f));
    CHECK(brake(1, 4) == 1);
    CHECK(glow.activeInHierarchy());
    CHECK(brake(0, 6) == 0);
    CHECK_FALSE(glow.activeInHierarchy());
    // The value is removed, not left at 0, since a renderer with properties of its own cannot be
    // drawn together with the others.
    CHECK(body.Properties().IsEmpty());
}

TEST_CASE_FIXTURE(Workshop, "the merged lamps of a player's car show braking and reversing, and its rims blur at speed")
{
    PlayerCar& player = PutOnRoad(25);
    // A reference, so the checks below read the values as they are after the latest frames.
    const ShaderValues& lamps = player.object().FindInChildren("batch_car_lamps")->Get<MeshRenderer>()->Properties();
    const MeshRenderer& blur = *player.object().FindInChildren("wheel_motion_proxy")->Get<MeshRenderer>();
    Car& car = *player.baseCar->car;
    car.SetBrake(0.05f);
    Frames(20);
    CHECK(lamps.GetFloat("_Intensity") == 0);
    CHECK((blur.isActiveAndEnabled() && blur.mesh->TriangleCount() > 0));
    car.SetBrake(1);
    // Long enough to bring the car down from 25 m/s to a speed at which the rims are sharp again.
    Frames(300);
    CHECK(lamps.GetFloat("_Intensity") == 1);
    // Braking goes through the intensity alone; the vector of the other lamps stays zero until
    // reverse is engaged.
    CHECK(lamps.GetVector("_Lights") == Vector4());
    CHECK_FALSE(blur.isActiveAndEnabled());
    car.SetGear(-1);
    Frames(10);
    CHECK(lamps.GetVector("_Lights").z > 0);   // not w: that is the indicators
    CHECK(lamps.GetVector("_Lights").w == 0);
}

TEST_CASE_FIXTURE(Workshop, "a kit's wheel base does not add up, outlasts an upgrade, and goes with the kit")
{
    PlayerCar& player = PutOnRoad(0);
    CustomizableCar& parts = *player.Get<CustomizableCar>();
    const auto place = [&] { return player.baseCar->car->GetWheel(WheelIndex::RearRight).topPos(); };
    const Vector3 stock = place();
    const CarBodyKitItem& race = *parts.config()->GetSortedBodyKits().back();
    parts.SetWheelBaseFromBodyKit(&race);
    // The same kit a second time, now by its id. Were offsets added to the current place, the
    // wheel would move by twice the vertical offset.
    parts.SetWheelBaseFromBodyKit(race.id);
    // New base data rewrites the car's description, so the kit's wheel base has to be put on top
    // of it again.
    player.baseCar->SetBaseDesc(player.Get<CarUpgradeInfo>()->minUpgrade);
    CHECK(Distance(place(), {race.rearAxleWidth / 2, stock.y + race.baseVerticalOffset, stock.z}) < 1e-5f);
    // The first of the sorted kits leaves the wheels at their stock places.
    parts.SetWheelBaseFromBodyKit(parts.config()->GetSortedBodyKits().front());
    CHECK(Distance(place(), stock) < 1e-5f);
}

TEST_CASE_FIXTURE(Workshop, "the widest wheels stay behind the panels that cover them")
{
    int covered = 0;
    for (const PlayerCarMetaVask* record : CarsOfThePriceList())
    {
        INFO(record->prefabName);
        const CarShape& shape = *LoadCarShape(record->prefabName);
        PlayerCar& player = *CarFactory::CreatePlayerCar(record->id());
        player.object().Send(&ISpawned::OnSpawn);
        // The highest upgrade is the one meant to bring the widest wheels.
        player.baseCar->SetBaseDesc(player.Get<CarUpgradeInfo>()->maxUpgrade);
        player.baseCar->SetSpawnPosition({0, 0, 100}, {}, Forward * 25.0f);
        Frames(20);
        float nearest = 1;                     // metres to the outside of a panel
        // Takes every corner of every wheel part into the car's space and looks for a panel over
        // it. Corners that no panel hides count as 1 m, so they do not affect the minimum. The
        // absolute x lets the left wheels be judged by the panels on the right.
        for (const std::unique_ptr<CarWheelModel>& wheel : player.Get<CustomizableCar>()->carModel()->carWheels())
            for (const MeshRenderer* part : wheel->hub.GetAllInChildren<MeshRenderer>())
            {
                const Matrix4 toCar = InverseOf(player.transform().ToWorld()) * part->transform().ToWorld();
                for (const Vector3& corner : part->mesh->positions)
                {
                    const Vector3 at = TransformPoint(toCar, corner);
                    const float cover = CoverOver(shape, at);
                    covered += cover > 0;
                    nearest = std::min(nearest, cover > 0 ? cover - std::abs(at.x) : 1);
                }
            }
        // Five millimetres have to remain between the wheel and the outer face of the panel.
        CHECK(nearest > 0.005f);
        DestroyNow(player.object());
    }
    // Without this the test would also pass if no panel were found over any wheel.
    CHECK(covered > 0);
}

TEST_CASE_FIXTURE(Workshop, "a fixed body takes wheel caps, and its calipers stand still")
{
    BaseCar& car = *CarFactory::CreateRivalCar(BaseModel::QueryAll<RivalCarMetaVask>().front().id(), {})->baseCar;
    // Taking the morphing away turns the rival into a car with a fixed body. It has to be gone
    // before the wheels are opened for caps.
    for (REZOWheelMorphing* morphing : car.object().GetAllInChildren<REZOWheelMorphing>())
        DestroyNow(*morphing);
    OpenWheelsForCaps(car.object(), *LoadCarShape(car.object().name));
    CustomizeCar& look = car.object().Add<CustomizeCar>();
    look.SetWheelCaps(*BaseModel::GetById<WheelRimMeta>(1));
    // The second cap replaces the first, which is why one child is expected.
    look.SetWheelCaps(*BaseModel::GetById<WheelRimMeta>(5));
    CHECK(car.object().FindInChildren("WheelCapParent")->children().size() == 1);
    car.SetSpawnPosition({0, 0, 100}, {}, Forward * 10.0f);
    Frames(9);
    const Transform& caliper = car.object().FindInChildren("brake")->transform();
    // The wheels have been rolling at 10 m/s, so a caliper fixed to the turning part would have
    // left the car's upright.
    CHECK(Angle(caliper.up(), car.transform().up()) < 6);
}

TEST_CASE_FIXTURE(Workshop, "a racer that slides leaves tyre marks")
{
    const auto marks = []
    {
        int triangles = 0;
        // Adds up all trails in the scene, as the marks are not looked for on the car itself.
        for (const SkidmarkTrail* trail : FindComponents<SkidmarkTrail>())
            triangles += trail->mesh().TriangleCount();
        return triangles;
    };
    PlayerCar& player = PutOnRoad(0);
    Frames(25);
    CHECK(marks() == 0);
    // The car still points along z, so this is a slide at 45 degrees to its wheels.
    player.baseCar->cachedRigidbody->SetVelocity({10, 0, 10});
    Frames(25);
    CHECK(marks() > 0);
}

TEST_CASE_FIXTURE(Workshop, "the shadow stays on the road below a car that jumps")
{
    PlayerCar& player = PutOnRoad(0);
    player.baseCar->SetSpawnPosition({1, 2, 100}, Euler(0, 30, 10), {});
    Frames(2);
    const Transform& shadow = player.object().FindInChildren("ShadowPlane")->transform();
    CHECK(player.transform().position().y > 1.5f);
    CHECK(std::abs(shadow.position().y - 0.01f) < 0.002f);
    // The shadow takes over the car's heading of 30 degrees but not its roll of 10, and lies 1 cm
    // above the road.
    CHECK(Angle(shadow.rotation(), Euler(0, 30, 0)) < 1);
}

TEST_CASE_FIXTURE(Workshop, "from the driver's seat the wheel and the hands turn into the bend, and the needle shows the speed")
{
    PlayerCar& player = PutOnRoad(15);
    const auto part = [&](const char* name) -> SceneObject& { return *player.object().FindInChildren(name); };
    Frames(1);
    CHECK_FALSE(part("hands").activeInHierarchy());
    CHECK_FALSE(part("steering wheel").activeInHierarchy());
    // False chooses the view from inside, which brings out the hands and the steering wheel.
    player.Get<CarCameraSwitchHandler>()->OnChangeCameraView(false);
    player.baseCar->car->SetSteer(0.15f, false);
    Frames(25);

    // The side is read from where the nose has gone, so the test does not depend on the sign of
    // the steering input.
    const float bend = Sign(player.transform().forward().x);
    const Quaternion wheel = part("steering wheel").transform().localRotation();
    CHECK((wheel * Up).x * bend > 0.1f);
    CHECK(Angle(wheel, part("hands").transform().localRotation()) < 2);
    for (const CarInteriorRotatingPart* needle : player.object().GetAllInChildren<CarInteriorRotatingPart>())
        if (needle->part == CarInteriorRotatingPart::RotatingPart::SpeedArrow)
        {
            const Vector3 tip = needle->transform().localRotation() * Up;
            // The needle's angle from straight up becomes a share of the dial, with the middle at
            // 0.5. Straight up on a dial that ends at 260 reads (0 + 0.5) * 260 = 130 km/h.
            const float shown = (std::atan2(tip.x, tip.y) * RadToDeg / dialSweep + 0.5f) * float(LoadCarShape(player.meta->prefabName)->speedometer);
            CHECK(shown == doctest::Approx(player.baseCar->curSpeedKPH()).epsilon(0.02));
        }

    player.Get<PlayerCarBlinker>()->StartBlinking();               // the car does, not what he sits in
    CHECK(part("steering wheel").Get<MeshRenderer>()->enabled());
    CHECK_FALSE(part("batch_car_body").Get<MeshRenderer>()->enabled());
}

TEST_CASE_FIXTURE(Workshop, "nothing that stands on a roof hangs into the driver's view")
{
    for (const PlayerCarMetaVask* record : CarsOfThePriceList())
        for (const bool isPolice : {false, true})
        {
            INFO(record->prefabName, ", police: ", isPolice);
            PlayerCar& player = *CarFactory::CreatePlayerCar(record->id(), nullptr, isPolice);
            player.Get<CarCameraSwitchHandler>()->OnChangeCameraView(false);
            // The cabin is meant to be around the driver, so it is taken out before the count.
            player.object().FindInChildren("interior")->SetActive(false);
            const Vector3 eye = DriversEye(*LoadCarShape(record->prefabName));
            int hanging = 0;
            for (const MeshRenderer* part : player.object().GetAllInChildren<MeshRenderer>())
                for (size_t i = 0; part->mesh && !part->mesh->subMeshes.empty() && i < part->mesh->subMeshes[0].size(); i += 3)
                {
                    const auto toEye = [&](size_t corner)
                    {
                        const Vector3 at = part->mesh->positions[part->mesh->subMeshes[0][corner]];
                        // The vector runs from the corner to the eye, in the car's space. Negative
                        // y therefore means a corner above the eye, and negative z one in front of
                        // it.
                        return eye - player.transform().PointFromWorld(part->transform().PointToWorld(at));
                    };
                    const Vector3 a = toEye(i), b = toEye(i + 1), c = toEye(i + 2);
                    // Taking the largest of three values demands it of all corners: the whole
                    // triangle must be ahead and more than 10 cm above the eye.
                    const bool isAboveAndBefore = std::max({a.y, b.y, c.y}) < -0.1f && std::max({a.z, b.z, c.z}) < 0;
                    // The differences give back the triangle's edges, so the cross product is its
                    // normal; a positive product with the way to the eye means that its front
                    // faces the driver.
                    hanging += isAboveAndBefore && Dot(Cross(a - b, a - c), a) > 0;            // and looks at him
                }
            CHECK(hanging == 0);
            DestroyNow(player.object());
        }
}

TEST_CASE_FIXTURE(Workshop, "a change of materials reaches one renderer, and only those that have the value")
{
    const auto plain = std::make_shared<const Material>("Plain"), paint = std::make_shared<const Material>("Paint");
    SceneObject& root = NewObject("car");
    MeshRenderer& lamps = NewObject("lamps", &root).Add<MeshRenderer>();
    // The three slots are one material without the value, one with it, and an empty one that has
    // to be passed over.
    lamps.materials = {plain, paint, nullptr};
    lamps.object().SetActive(false);

    // With false the inactive lamps are left out, so nothing is written.
    MaterialSetter(root, {"_Intensity"}, false).SetFloat(0, 1);
    CHECK(lamps.Properties(1).IsEmpty());
    // With true they are included. Index 1 refers to the list of names, so the value goes to
    // _Intensity, and an unknown name beside it does no harm.
    MaterialSetter(root, {"_Unknown", "_Intensity"}, true).SetFloat(1, 0.5f);
    CHECK(lamps.Properties(0).IsEmpty());
    CHECK(lamps.Properties(1).GetFloat("_Intensity") == 0.5f);

    const ShaderParameter dull("_Gloss", 0.25f);
    // OwnMaterial puts a copy into the slot; the shared paint must stay as it was.
    dull.ApplyTo(lamps.OwnMaterial(1));
    CHECK(lamps.materials[1]->GetFloat("_Gloss") == 0.25f);
    CHECK(paint->IsEmpty());
}
