/*
 * Gives tests a race in which a car rolls on the road without a driver. It loads the tables, runs
 * frames of one fixed step each, changes the surface of the ground and puts a car on it at speed.
 * The last two functions read what a car shows, by the names of the objects below it.
 */
#pragma once
#include "carmodel/CarFactory.h"
#include "driving/TestRace.h"
#include "engine/render/Effects.h"
#include "foundation/ObjectExtensions.h"
#include "vehicle/Surfaces.h"

struct SkidPad : TestRace
{
    SkidPad() { LoadTables(); }

    void Frames(int count)
    {
        for (int i = 0; i < count; ++i)
        {
            clocks.Advance(Time::FixedStep);
            RunFrame();
        }
    }

    static void Pave(const char* surface)
    {
        // Paving again changes the surface that is there and adds no second one.
        for (MeshCollider* collider : FindComponents<MeshCollider>())
            if (collider->object().name == "ground")
                GetOrAddComponent<REZOSurface>(collider->object()).SetTemplate(surface);
    }

    // Nobody drives it: the test holds its pedals.
    Car& PutOnRoad(float speed, float along = 100)
    {
        PlayerCar& player = *CarFactory::CreatePlayerCar(36);
        player.object().Send(&ISpawned::OnSpawn);
        player.baseCar->SetSpawnPosition({0, 0, along}, {}, Forward * speed);
        // The car has rolled on from its spawn position by the time the caller gets it.
        Frames(25);
        return *player.baseCar->car;
    }

    static std::vector<Particle> ParticlesOf(const Component& car, std::string_view name)
    {
        std::vector<Particle> all;
        for (ParticleSystem* system : car.object().GetAllInChildren<ParticleSystem>())
            if (system->object().name == name)
                all.insert(all.end(), system->particles().begin(), system->particles().end());
        return all;
    }

    static bool Shows(const Component& car, const char* name) { return car.object().FindInChildren(name)->activeInHierarchy(); }
};
