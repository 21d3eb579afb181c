/*
 * Drives cars into each other or drops them badly posed, then reads the y of their up vector: 1 is
 * upright, 0 on a side or an end, -1 on the roof.
 */
#include "carmodel/SkidPad.h"
#include <doctest/doctest.h>

TEST_CASE_FIXTURE(SkidPad, "cars that meet head-on spin and slide, but neither stands on end")
{
    float along = 100;
    for (const float speed : {100 / 3.6f, 200 / 3.6f})
    {
        INFO(speed);
        BaseCar& player = *PutOnRoad(speed, along).Get<BaseCar>();
        BaseCar& other = *CarFactory::CreateTrafficCarFromPrefab("Prefabs/Cars/Hatchback");
        other.object().Send(&ISpawned::OnSpawn);
        // The other car faces back from 20 m ahead. At 100 km/h the two close at 27.8 + 20 = 47.8
        // m/s and meet after about 0.4 s.
        other.SetSpawnPosition(player.state.position + Forward * 20.0f, Euler(0, 180, 0), Forward * -20.0f);
        int hits = 0;
        const Subscription hit = player.CollisionEnterEvent.Subscribe([&hits](const Collision& with) { hits += with.layer == LayerTraffic; });
        float mostTipped = 1;
        for (int frame = 0; frame < 100; ++frame)
        {
            Frames(1);
            // Keeps the worst tilt of either car over the whole run; 0.9 allows about 26 degrees.
            mostTipped = std::min({mostTipped, player.state.up.y, other.state.up.y});
        }
        CHECK(hits > 0);
        CHECK(mostTipped > 0.9f);
        // The next pair starts 400 m further on, clear of the wrecks.
        along += 400;
    }
}

TEST_CASE_FIXTURE(SkidPad, "traffic and police that were thrown over roll back onto their wheels")
{
    PutOnRoad(0);
    for (const char* name : {"Hatchback", "Police"})
    {
        CAPTURE(name);
        BaseCar& car = *CarFactory::CreateTrafficCarFromPrefab(std::string("Prefabs/Cars/") + name);
        car.object().Send(&ISpawned::OnSpawn);
        for (const Quaternion& pose : {Euler(0, 0, 180), Euler(0, 0, 90), Euler(-90, 0, 0)})
        {
            CAPTURE(pose.x);
            CAPTURE(pose.z);
            car.SetSpawnPosition({0, 2, 200}, pose, {});
            Frames(int(1.5f / Time::FixedStep));
            CHECK(car.state.up.y > 0.8f);
        }
        // The next car is dropped at the same place, so this one has to go at once.
        DestroyNow(car.object());
    }
}
