// The scripts on a car, on a straight road.
#include "audio/CarSounds.h"
#include "audio/SoundTrack.h"
#include "audio/clips/EngineClips.h"
#include "audio/clips/RoadClips.h"
#include "carmodel/CarModel.h"
#include "data/Database.h"
#include "driving/nitro/CarNitro.h"
#include "engine/Template.h"
#include "support/Folder.h"
#include <fstream>

// Puts sound scripts on a car, drives it or feeds it collisions, and checks which clips sound,
// which event nodes play and what their parameters hold. The cases mostly run alike: Fit adds a
// script, SetRolling and the pedals move the car, Hear lets time pass, and then Sounds, VoicesOf
// or nodes() show the outcome. Within a case the car, the ground and the voices are shared, so
// every step starts from what the one before has left, and the order of hits, drives and checks
// counts.
TEST_CASE_FIXTURE(SoundTrack, "a car has its own engine, else the default one")
{
    // "(Clone)" is what instantiating adds to a name, and such a car must still get its V12. A
    // name without an engine of its own gets SmallFour.
    const struct { const char* name; const char* variant; } cases[] = {
        {"Bandit", "V8"}, {"Halcyon(Clone)", "V12"}, {"Unheard of", "SmallFour"}};
    for (const auto& c : cases)
    {
        // The name has to be there before the script is fitted, since the engine is picked by it.
        car.object().name = c.name;
        CHECK(Fit<FMODCarEngineSound>().nodes().front().asset().variant == c.variant);
    }
    CHECK(FMODBaseScript::ResolveEventLink("event:/No", "event:/Nor") == FMODBaseScript::VoidSoundEvent);
    CHECK_FALSE(NewObject("no car").Add<FMODCarEngineSound>().isEnabled());
}

TEST_CASE_FIXTURE(SoundTrack, "a script that lacks an event keeps nothing, and stays off")
{
    // Kept for two ends: its data folder still serves during the test, and all the folders are put
    // back afterwards.
    const Folders before = GetFolders();
    const TemporaryFolder folder;
    std::filesystem::create_directories(folder / "Sounds/Events/GameEvents/Cars/Default");
    std::ofstream(folder / "Sounds/Events/GameEvents/Cars/Default/Turbine.json") << "{}";      // but no blow-off, and no silent one
    // What earlier tests loaded could otherwise still be found in memory, and the missing events
    // would not be missed. The second call, further down, keeps the empty Turbine event from
    // reaching later tests.
    ForgetUnusedResources();
    SetFolders({folder.path, folder.path, before.data});
    FMODCarTurboSound& turbo = Fit<FMODCarTurboSound>();
    SetFolders(before);
    ForgetUnusedResources();
    CHECK_FALSE(turbo.isEnabled());
    CHECK(turbo.nodes().empty());
    // A script that gave up must not be called on a change of view, as it has no nodes to act on.
    CHECK_FALSE(car.Get<CarCameraSwitchHandler>()->OnChangeCameraViewEvent.HasSubscribers());

    // Neither switching it on again nor a direct call may revive it or reach for a node that is
    // not there.
    turbo.SetEnabled(false);
    turbo.SetEnabled(true);
    turbo.PlayBlowOffIfStopped(1);
    CHECK_FALSE(turbo.isEnabled());
}

TEST_CASE_FIXTURE(SoundTrack, "the engine follows revs, load and view, and ends with the engine or its script")
{
    FMODCarEngineSound& script = Fit<FMODCarEngineSound>();
    const auto parameter = [&](const char* name) { return script.nodes().front().GetParameterValue(name); };
    SetRolling(car, 12);
    Hear(0.5f);
    // No pedal has been touched yet, and still the load rests at 0.1 and not at 0.
    CHECK(parameter("Load") == doctest::Approx(0.1));
    CHECK(parameter("RPM") == car.rpm());
    CHECK(parameter("WheelRotation") == doctest::Approx((car.GetWheel(2).w() + car.GetWheel(3).w()) / 2));

    float fastestRise = 0, fastestFall = 0;
    // Twenty steps with the pedal down, then twenty with it up. The change in one step, divided by
    // the length of the step, is a rate per second: 0.2 in a step of 0.02 s would be 10.
    for (int i = 0; i < 40; ++i)
    {
        const float load = parameter("Load");
        car.SetAccelerate(i < 20 ? 1 : 0);
        Hear();
        fastestRise = std::max(fastestRise, (parameter("Load") - load) / Time::FixedStep);
        fastestFall = std::max(fastestFall, (load - parameter("Load")) / Time::FixedStep);
    }
    // The load may rise by up to 10 a second, with 0.01 to spare for rounding, but falls at half
    // that rate.
    CHECK(fastestRise > 8);
    CHECK(fastestRise < 10.01f);
    CHECK(fastestFall == doctest::Approx(5).epsilon(0.01));

    // The script must take this over at once, as no time passes before the check. False turns into
    // a CameraView of 1.
    car.Get<CarCameraSwitchHandler>()->OnChangeCameraView(false);
    CHECK(parameter("CameraView") == 1);
    Hear();
    CHECK(Sounds("Car/Whine"));
    script.SetEnabled(false);
    Hear();
    CHECK_FALSE(Sounds("Car/Whine"));

    // It has to play again first, or the silence after the ignition goes off would prove nothing.
    script.SetEnabled(true);
    Hear();
    CHECK(script.nodes().front().IsPlaying());
    RZ_CarSetIgnition(car.GetNative(), false);
    Hear(0.1f);
    CHECK_FALSE(script.nodes().front().IsPlaying());
}

TEST_CASE("when the revs have fallen far enough for a blow-off")
{
    // One letter for each value, X where a fall is reported. From 6000 the first value more than
    // 900 lower is 5099, and counting then goes on from there, so 4900 is only 199 down. In the
    // third row the step up to 5401 restarts the count: 4800 is 601 below it, though 1200 below
    // 6000. In the last row 2800 to 1700 is a fall of 1100, yet the revs are too low to count.
    const struct { const char* name; std::vector<float> rpms; const char* falls; } cases[] = {
        {"once in a shift",           {6000, 5500, 5099, 5000, 4900}, "..X.."},
        {"again after as much more",  {6000, 5000, 4500, 4000},       ".X.X"},
        {"a rise begins it anew",     {6000, 5400, 5401, 4800},       "...."},
        {"not near idling",           {2800, 1700, 700},              "..."},
    };
    for (const auto& c : cases)
    {
        // The checker remembers the revs it has seen, so each row needs a fresh one.
        REZOFallRpmChecker checker(900);
        std::string falls;
        for (const float rpm : c.rpms)
            falls += checker.GetIsFallRpm(rpm, 900) ? 'X' : '.';
        CHECK_MESSAGE(falls == c.falls, c.name);
    }
}

TEST_CASE_FIXTURE(SoundTrack, "a shift clicks, and a turbo blows off in it")
{
    CarDesc desc = StreetRacer();
    desc.engine.turboCharged = true;
    desc.engine.turboPressure = 0.4f;
    car.SetCarDesc(desc);
    car.SetGearShifting(GearShiftType::Auto);
    SetRolling(car, 10);
    Fit<FMODGearShiftingSound>();
    const FMODCarTurboSound& turbo = Fit<FMODCarTurboSound>();
    Hear();
    // Rolling in gear is not a shift, so nothing may click yet.
    CHECK_FALSE(Sounds("Car/Sequential"));
    car.SetAccelerate(1);
    // The blow-off is the last node. The automatic box shifts by itself under full throttle, and
    // the limit of 600 steps makes a missing blow-off fail the check below, where the loop would
    // else run for ever.
    for (int i = 0; i < 600 && !turbo.nodes().back().IsPlaying(); ++i)
        Hear();
    CHECK(turbo.nodes().back().IsPlaying());
    CHECK(Sounds("Car/Turbine"));
    CHECK(Sounds("Car/Sequential"));

    // A gear put in by hand must sound the lever, where the automatic shift gave the Sequential
    // clip.
    car.SetGearShifting(GearShiftType::Manual);
    Hear(0.5f);
    car.GearUp();
    Hear(0.1f);
    CHECK(Sounds("Car/Lever"));
}

TEST_CASE_FIXTURE(SoundTrack, "tyres roll on their surface, and squeal when they slide")
{
    Fit<FMODTyreSound>();
    Hear(0.2f);
    CHECK_FALSE(Sounds("Road/RollAsphalt"));           // it stands

    SetRolling(car, 25);
    // Ordinary driving: 60 steps of moderate throttle, then 40 of light braking, with the steering
    // changing sides every 20 steps. The check is made after each step, as a short squeal would be
    // over by the end of the loop.
    for (int i = 0; i < 100; ++i)
    {
        car.SetAccelerate(i < 60 ? 0.6f : 0);
        car.SetBrake(i < 60 ? 0 : 0.25f);
        car.SetSteer(i % 40 < 20 ? 0.25f : -0.25f, true);
        Hear();
        REQUIRE_FALSE(Sounds("Road/SkidAsphalt"));
    }
    CHECK(Sounds("Road/RollAsphalt"));

    // Full lock now, with the brake still at the 0.25 of the last step above.
    for (int i = 0; i < 40; ++i)
    {
        car.SetSteer(1, true);
        Hear();
        REQUIRE_FALSE(Sounds("Road/SkidAsphalt"));     // it holds the road
    }

    car.SetHandbrake(1);
    Hear(0.4f);
    CHECK(Sounds("Road/SkidAsphalt"));
    // The surface changes under a car that is still sliding, so both the rolling and the skidding
    // clip have to change over, and the asphalt has to be gone within a tenth of a second.
    FindObject("ground")->Get<REZOSurface>()->SetTemplate("gravel");
    Hear(0.1f);
    CHECK(Sounds("Road/SkidLoose"));
    CHECK(Sounds("Road/RollGravel"));
    CHECK_FALSE(Sounds("Road/SkidAsphalt"));

    // In the air no wheel touches anything. A tenth of a second is far too short to fall 20 m, so
    // the silence is not that of a landed car.
    car.Get<BaseCar>()->SetSpawnPosition({0, 20, 100}, {}, {0, 0, 20});
    Hear(0.1f);
    CHECK_FALSE(Sounds("Road/RollGravel"));
    CHECK_FALSE(Sounds("Road/SkidLoose"));
}

TEST_CASE_FIXTURE(SoundTrack, "what a hit and a scrape sound like")
{
    // The upward parts of these normals are 0.71 and 0.95. On the road layer the first still
    // counts as something to hit, the second as road to drive on.
    const Vector3 slope = Normalize(Vector3(1, 1, 0)), bump = Normalize(Vector3(1, 3, 0));
    // A mass of 0 means a thing without a body. With a normal of Right, x is the speed into it and
    // z the speed along it: 3 m/s along a rail is too slow to scrape and 5 along a barrel is
    // enough, while a cone of 20 kg is too light at the same speed. Into the hillside, {20, 0, 1}
    // splits into 14.1 against the slope and about 14.2 along it, so it both hits and scrapes.
    const struct { const char* name; int layer; float mass; Vector3 normal, velocity; bool hits, scrapes; } cases[] = {
        {"along a rail",          LayerRails,   0,  Right, {1, 0, 20},  true,  true},
        {"head-on into it",       LayerRails,   0,  Right, {8, 0, 0},   true,  false},
        {"creeping along it",     LayerRails,   0,  Right, {1, 0, 3},   true,  false},
        {"resting against it",    LayerRails,   0,  Right, {},          false, false},
        {"a cone",                LayerDefault, 20, Right, {1, 0, 5},   true,  false},
        {"a barrel",              LayerDefault, 31, Right, {1, 0, 5},   true,  true},
        {"a landing on the road", LayerRoad,    0,  Up,    {1, 9, 20},  false, false},
        {"a bump",                LayerRoad,    0,  bump,  {1, 0, 20},  false, false},
        {"along a rock face",     LayerRoad,    0,  Right, {1, 0, 20},  true,  true},
        {"into a hillside",       LayerRoad,    0,  slope, {20, 0, 1},  true,  true},
        {"what is left out",      LayerTraffic, 0,  Right, {1, 0, 20},  false, false},
    };
    BaseCar& body = *car.Get<BaseCar>();
    for (const auto& c : cases)
    {
        INFO(c.name);
        // The script is fitted anew for each row, so that no row finds the nodes of the last one
        // playing. Leaving out the traffic layer is what silences the last row.
        const FMODCarCollideSound& script = Fit<FMODCarCollideSound>([](auto& made) { made.exclude = {LayerTraffic}; });
        // The collision only points at these, so they have to live as long as it does.
        const ContactPoint point{.normal = c.normal}, ground{.normal = Up};
        // The car's own body stands in for the other one: it only has to be there, as the mass is
        // given separately.
        Collision collision{.body = c.mass > 0 ? car.getRigidbody() : nullptr, .layer = c.layer, .mass = c.mass,
                            .relativeVelocity = c.velocity, .points = {&point, 1}};
        // Entering starts the hit, which is the first node, and staying starts the scrape, which
        // is the last.
        body.OnCollisionEnter(collision);
        body.OnCollisionStay(collision);
        CHECK(script.nodes().front().IsPlaying() == c.hits);
        CHECK(script.nodes().back().IsPlaying() == c.scrapes);
        // What has no body counts as 99999 heavy, so the row's 0 must not turn up in the event.
        if (c.hits)
            CHECK(script.nodes().front().GetParameterValue("Mass") == (c.mass > 0 ? c.mass : 99999));
        // The contact with the road never ends here, so no exit is sent, and the new normal alone
        // has to stop the scrape. For all other layers the exit does it.
        if (c.layer == LayerRoad)                      // it slides down onto level ground, which it has touched all along
        {
            collision.points = {&ground, 1};
            body.OnCollisionStay(collision);
        }
        else
            body.OnCollisionExit({});
        CHECK_FALSE(script.nodes().back().IsPlaying());
    }
}

TEST_CASE_FIXTURE(SoundTrack, "a car that slides on its roof is heard until it is back on its wheels")
{
    const FMODCarCollideSound& script = Fit<FMODCarCollideSound>();
    const ContactPoint point{.normal = Up};
    const Collision road{.layer = LayerRoad, .relativeVelocity = {0, 4, 20}, .points = {&point, 1}};
    // The roof has to come first. The script is fitted once and no time passes between the rounds,
    // so the hit of the first still rings in the second; a car on its wheels starts none by
    // landing, as the table in the case above shows.
    for (const float lean : {180.0f, 0.0f})            // degrees
    {
        car.transform().SetRotation(Euler(0, 0, lean));
        car.Get<BaseCar>()->OnCollisionEnter(road);
        car.Get<BaseCar>()->OnCollisionStay(road);
        CHECK(script.nodes().front().IsPlaying());
        CHECK(script.nodes().back().IsPlaying() == (lean > 0));
    }
}

TEST_CASE_FIXTURE(SoundTrack, "a hard crash is heard whatever was touched just before or after, and a rattle is one hit")
{
    struct Hit
    {
        float speed, mass;                             // m/s, kg; no mass: a wall
    };
    // The last column says whether the second hit is played anew. After 0.1 s it is taken for the
    // same crash, after 0.8 s for another one.
    const struct { const char* name; Hit first; float pause; Hit second; bool again; } cases[] = {      // seconds
        {"a touch, then the wall",      {0.4f, 0}, 1,    {30, 0},    true},
        {"a cone, then a lorry",        {50, 5},   1,    {25, 9000}, true},
        {"the wall, then a touch",      {30, 0},   0.1f, {0.4f, 0},  false},
        {"the wall, then rest",         {30, 0},   0.1f, {0, 0},     false},
        {"the wall, and again at once", {30, 0},   0.1f, {30, 0},    false},
        {"the wall, and another",       {30, 0},   0.8f, {30, 0},    true},
    };
    const ContactPoint point{.normal = Right};
    for (const auto& c : cases)
    {
        INFO(c.name);
        const FMODCarCollideSound& script = Fit<FMODCarCollideSound>();
        // The whole speed goes along the normal, so each hit is square on. The point is declared
        // outside because the collision refers to it.
        const auto hit = [&](const Hit& what)
        {
            car.Get<BaseCar>()->OnCollisionEnter({.body = what.mass > 0 ? car.getRigidbody() : nullptr, .mass = what.mass,
                                                  .relativeVelocity = Right * what.speed, .points = {&point, 1}});
        };
        hit(c.first);
        Hear(c.pause);
        hit(c.second);
        Hear(0.1f);
        CHECK((Sounds("Car/Crash1") || Sounds("Car/Crash2")));
        // The parameter tells whose sound it is: 30 when the wall follows a touch of 0.4, and
        // still 30 when the touch comes after the wall.
        CHECK(script.nodes().front().GetParameterValue("Velocity") == (c.again ? c.second : c.first).speed);
        // A crash that rings on would let the next row pass without a sound of its own.
        EndAllVoices();
    }
}

TEST_CASE_FIXTURE(SoundTrack, "driving into a rock face is heard")
{
    AddCarSounds(car.object(), CarSoundRole::Player);
    // Ground and rocks share a layer, so only the direction of the contact can tell them apart.
    FindObject("ground")->SetLayer(LayerRoad);
    SceneObject& wall = NewObject("rocks");
    wall.SetLayer(LayerRoad);                          // they are part of the ground
    wall.transform().SetPosition({0, 1, 30});
    wall.Add<BoxCollider>().size = {10, 2, 1};
    car.getRigidbody()->SetVelocity({0, 0, 20});
    // The near face of the rocks is at 29.5. At 20 m/s the car has gone 4 m by now and must be
    // silent, and the next wait takes it to about 12 m.
    Hear(0.2f);
    CHECK_FALSE(Sounds("Car/Rail"));
    Hear(0.4f);
    CHECK(Sounds("Car/Rail"));
}

TEST_CASE_FIXTURE(SoundTrack, "the exhaust pops at some lifts of the foot, never while it is down")
{
    const FMODEventNode& pop = Fit<FMODPopExhaustSound>().nodes().front();
    car.object().Add<CarPopExhaust>();
    car.SetGearShifting(GearShiftType::Manual);
    int pops = 0;
    // Not every lift gives a pop, so a single one would prove nothing. Twenty are counted, and the
    // count has to lie strictly between none and all.
    for (int lift = 0; lift < 20; ++lift)
    {
        // Back to one place and to a standstill, so that each lift starts alike.
        car.Get<BaseCar>()->SetSpawnPosition({0, 0, 20}, {}, {});
        SetRolling(car, 14);
        Hear(0.6f);
        car.SetAccelerate(1);
        Hear(0.4f);
        // Only a lift from high revs is of interest, so a car that did not get there ends the
        // test.
        REQUIRE(car.rpm() > 3000);
        CHECK_FALSE(pop.IsPlaying());
        // Power is 0 up to 2000 revs, 0.25 at 3000 and 1 from 6000 on.
        CHECK(pop.GetParameterValue("Power") == doctest::Approx(Clamp01((car.rpm() - 2000) / 4000)));
        car.SetAccelerate(0);
        Hear(0.25f);
        pops += pop.IsPlaying();
    }
    CHECK(pops > 0);
    CHECK(pops < 20);
}

TEST_CASE_FIXTURE(SoundTrack, "nitro: the player's burns until it ends, a rival's has the clips of its band")
{
    REQUIRE(LoadTables());
    PlayerCar& player = AddRacer<PlayerCar>(-3, 60, 20);
    RivalCar& rival = AddRacer<RivalCar>(3, 60, 20);
    AddCarSounds(player.object(), CarSoundRole::Player);
    AddCarSounds(rival.object(), CarSoundRole::Rival);
    // The amount is set before the switch, because the clip is chosen by how much is left. It is
    // heard from the player's car, whoever burns.
    const auto burn = [&](Component& racer, bool on, float ratio)
    {
        CarNitro& nitro = *racer.Get<CarNitro>();
        nitro.SetNitroCurrent(nitro.nitroMax() * ratio);
        nitro.SetActivated(on);
        Hear(0.04f, player.Get<Car>());
    };
    // A full tank starts with clip 3 and a twentieth ends with clip 1. A rival has no burning
    // loop, and his start clip is cut off by the end.
    burn(rival, true, 1);
    CHECK(Sounds("Car/NitroStart3"));
    CHECK_FALSE(Sounds("Car/NitroBurn"));
    burn(rival, false, 0.05f);
    CHECK(Sounds("Car/NitroEnd1"));
    CHECK_FALSE(Sounds("Car/NitroStart3"));

    // The player does have the loop, and he ends with clip 3 at the same twentieth that gave the
    // rival clip 1.
    burn(player, true, 1);
    CHECK(Sounds("Car/NitroBurn"));
    burn(player, false, 0.05f);
    CHECK_FALSE(Sounds("Car/NitroBurn"));
    CHECK(Sounds("Car/NitroEnd3"));
}

TEST_CASE_FIXTURE(SoundTrack, "a police car plays clips, and its siren while it chases")
{
    Instantiate(*LoadResource<SceneObject>("Sounds/Surfaces"));
    BaseCar& player = *AddRacer<PlayerCar>(0, 500, 20).baseCar;
    CopCar& cop = AddRacer<CopCar>(3, 100, 20);
    cars.trafficCars.push_back(cop.baseCar);
    AddCarSounds(cop.object(), CarSoundRole::Police);
    Hear(0.5f, cop.Get<Car>());
    CHECK(Sounds("Road/RollAsphalt"));
    CHECK(VoicesOf("Road/RollAsphalt").size() == 3);   // the whole car's, and one of each rear wheel
    REQUIRE(VoicesOf("Road/Air").size() == 1);
    // At 20 m/s, which is 72 km/h, the volume would be 0.48.
    CHECK(VoicesOf("Road/Air").front()->settings.volume == doctest::Approx(cop.Get<Car>()->speedKMH() / 150));
    CHECK_FALSE(Sounds("Car/Siren"));

    // The player was 400 m ahead, too far to be chased. Now he is about 40 m ahead, as the police
    // car has come some 10 m from 100.
    player.SetSpawnPosition({0, 0, 150}, {}, {0, 0, 20});
    Hear(0.1f, cop.Get<Car>());
    CHECK(Sounds("Car/Siren"));
    // Switching the car off has to end the siren in the middle of its loop, and no sound source
    // may stay behind on the car.
    cop.object().SetActive(false);
    Hear(0.04f, cop.Get<Car>());
    CHECK(VoicesOf("Car/Siren").empty());
    CHECK(cop.object().GetAllInChildren<SoundSource>(true).empty());
}

TEST_CASE_FIXTURE(SoundTrack, "an engine of clips plays the band of its revs, and two across a gap")
{
    // Stands between the car and the engine sound, so that exact revs can be asked for whatever
    // the car does.
    struct Revs : REZOEngineSound::RPMModifier
    {
        float wanted = 0;
        void ModifyRPM(float& rpm) override { rpm = wanted; }
    };
    // In the order idle, low, mid, high, which the loop below keeps, so an index into this list is
    // also the number of a band.
    const std::string clips[] = {"Engine/V8/Load1000", "Engine/V8/Load1900", "Engine/V8/Load4500", "Engine/V8/Load7500"};
    const auto revs = std::make_shared<Revs>();
    Fit<REZOEngineSound>([&](REZOEngineSound& engine)
    {
        for (size_t i = 0; REZOEngineSound::Band* band : {&engine.idle, &engine.low, &engine.mid, &engine.high})
            band->on = ClipNamed(clips[i++]);
        engine.SetRPMModifier(revs);
    });
    const auto volume = [&](size_t band) { return VoicesOf(clips[band]).empty() ? 0 : VoicesOf(clips[band]).front()->settings.volume; };
    // The volume that all bands share out between them. It grows with the load, from 0.24 at a
    // load of 0.05 or less to 1 at full load; dividing by it leaves the share of a band.
    const auto whole = [&] { return 0.2f + 0.8f * std::max(car.load(), 0.05f); };
    revs->wanted = 1020;
    Hear(0.5f);
    CHECK(volume(0) == doctest::Approx(0.5f * whole()).epsilon(0.02));     // it fades in for a second
    // The rest of the fade has to pass, or every share below would come out too small.
    Hear(0.5f);

    // The shares of a row add up to 1: at 1650 revs two bands play at half each, at 2000 one plays
    // alone.
    const struct { float rpm; std::array<float, 4> shares; } cases[] = {
        {1650, {0.5f, 0.5f, 0, 0}}, {2000, {0, 1, 0, 0}}, {2300, {0, 0.55f, 0.45f, 0}}, {12000, {0, 0, 0, 1}}};
    for (const auto& c : cases)
    {
        revs->wanted = c.rpm;
        Hear();
        for (size_t band = 0; band < 4; ++band)
            CHECK_MESSAGE(volume(band) / whole() == doctest::Approx(c.shares[band]).epsilon(0.02), c.rpm, " rpm, band ", band);
    }
    // The pitch is the revs over 10200, so here the top clip plays about 1.18 times as fast.
    CHECK(VoicesOf(clips[3]).front()->settings.pitch == doctest::Approx(12000.0 / 10200));
}

TEST_CASE_FIXTURE(SoundTrack, "a turbo of clips whistles with its pressure, blows off in a shift and ends when it is taken out")
{
    CarDesc desc = StreetRacer();
    desc.engine.turboCharged = true;
    desc.engine.turboPressure = 0.4f;
    car.SetCarDesc(desc);
    car.SetGearShifting(GearShiftType::Auto);
    SetRolling(car, 10);
    Fit<REZOTurboSound>([](REZOTurboSound& made)
    {
        made.turboClip = ClipNamed("Car/Turbine");
        made.blowoffClip = ClipNamed("Car/BlowOff1");
    });
    car.SetAccelerate(1);
    Hear(0.1f);
    const int gear = car.gear();
    float highestPitch = 0;
    // Until the first shift there may be no blow-off and just one whistle. The pitch is collected
    // on the way, since the pressure changes as the car speeds up.
    for (int i = 0; i < 600 && car.gear() == gear; ++i)
    {
        REQUIRE_FALSE(Sounds("Car/BlowOff1"));
        REQUIRE(VoicesOf("Car/Turbine").size() == 1);
        highestPitch = std::max(highestPitch, VoicesOf("Car/Turbine").front()->settings.pitch);
        Hear();
    }
    CHECK(highestPitch > 1.1f);
    // The gear may change some steps before the blow-off is heard, so it gets up to 50 more.
    for (int i = 0; i < 50 && !Sounds("Car/BlowOff1"); ++i)
        Hear();
    CHECK(Sounds("Car/BlowOff1"));

    // The turbo is taken out of a running car: the whistle is a loop and has to be stopped.
    desc.engine.turboCharged = false;
    car.SetCarDesc(desc);
    Hear(0.04f);
    CHECK(VoicesOf("Car/Turbine").empty());
    CHECK(Sounds("Car/BlowOff1"));                     // it may ring out
}

TEST_CASE_FIXTURE(SoundTrack, "a near miss is louder than a car in the next lane, and who comes towards him than who is overtaken")
{
    AddCarSounds(car.object(), CarSoundRole::Traffic);
    // The listener is put beside the car again in each step, as the car drives on. So the distance
    // stays at across, and only his own speed differs from the car's 22 m/s.
    const auto rushAt = [&](float across, float speed)                 // metres and m/s of who hears it
    {
        car.Get<BaseCar>()->SetSpawnPosition({0, 0, 20}, {}, {0, 0, 22});
        for (int i = 0; i < 3; ++i)
        {
            SetListener(car.transform().position() + Right * across, Quaternion(), {0, 0, speed});
            Step();
            UpdateSound();
        }
        return VoicesOf("Road/Air").front()->audible;
    };
    // At 50 m/s he passes at 28 m/s. In the checks below, -50 makes that 72 and 22 makes it 0,
    // where the rush of air all but vanishes.
    CHECK(rushAt(2.3f, 50) > 2 * rushAt(3.6f, 50));
    CHECK(rushAt(3.6f, -50) > 1.4f * rushAt(3.6f, 50));
    CHECK(rushAt(3.6f, 22) < 0.1f * rushAt(3.6f, 50));                 // beside him
}

TEST_CASE_FIXTURE(SoundTrack, "a bus sounds its horn at the player in front of it, and at nobody else")
{
    // Set before the sounds are added, as the name decides that it gets the diesel engine.
    car.object().name = "Bus";
    AddCarSounds(car.object(), CarSoundRole::Traffic);
    // The rival stands straight ahead and the player 4 m to the side, so neither may set off the
    // horn.
    AddRacer<RivalCar>(0, 32, 0);
    BaseCar& player = *AddRacer<PlayerCar>(4, 42, 0).baseCar;
    Hear(0.2f);
    CHECK(Sounds("Engine/Diesel/Coast700"));
    CHECK_FALSE(Sounds("Car/Horn"));
    // Now the player is in the bus's path, though the rival still stands nearer to it.
    player.SetSpawnPosition({0, 0, 42}, {}, {});
    Hear(0.2f);
    CHECK(VoicesOf("Car/Horn").size() == 1);
    Hear(1.5f);
    CHECK_FALSE(Sounds("Car/Horn"));                   // once, not for as long as he stays
}

TEST_CASE_FIXTURE(SoundTrack, "a single wheel plays the clips of its surface")
{
    SceneObject& wheel = *car.GetWheelObject(WheelIndex::RearLeft);
    // The accessor ties the wheel object to its car and its index, and is there before the tyre
    // script is fitted on the same object.
    wheel.Add<WheelAccessor>().Init(&car, WheelIndex::RearLeft);
    Fit<REZOTyreSound>({}, &wheel);
    SetRolling(car, 10);
    Hear(0.1f);
    REQUIRE(Sounds("Road/RollAsphalt"));
    CHECK(VoicesOf("Road/RollAsphalt").front()->settings.volume == doctest::Approx(0.5).epsilon(0.05));
    // The clip has to follow the ground while the wheel rolls on, with no new fitting.
    FindObject("ground")->Get<REZOSurface>()->SetTemplate("snow");
    Hear(0.1f);
    CHECK(Sounds("Road/RollSnow"));
    CHECK_FALSE(Sounds("Road/RollAsphalt"));
}
