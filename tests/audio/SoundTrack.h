/*
 * Sets a car on asphalt, hangs sound scripts on it and lets them be heard. A test calls Fit for a
 * script, then Hear, which moves the race, the listener and the sound engine on together.
 */
#pragma once
// A car on a straight road, to fit with scripts and listen to.
#include "audio/Hearing.h"
#include "driving/TestRace.h"
#include "render/CameraSwitch.h"
#include "vehicle/Surfaces.h"

struct SoundTrack : TestRace
{
    // The comma ends the voices of earlier tests before the car is made.
    Car& car = (EndAllVoices(), MakeSleepingCar(StreetRacer()));

    SoundTrack()
    {
        FindObject("ground")->Add<REZOSurface>().SetTemplate("asphalt");
        car.object().Add<BaseCar>();
        car.object().Add<CarCameraSwitchHandler>();
        car.object().SetActive(true);
        car.Get<BaseCar>()->SetSpawnPosition({0, 0, 20}, {}, {});
        Hear(0.5f);
    }

    template<class Script>
    Script& Fit(const std::function<void(Script&)>& setUp = {}, SceneObject* parent = nullptr)
    {
        SceneObject& holder = NewObject("sounds", parent ? parent : &car.object());
        // Inactive until setUp has run, so the script does not become active before it has its
        // settings.
        holder.SetActive(false);
        Script& script = holder.Add<Script>();
        if (setUp)
            setUp(script);
        holder.SetActive(true);
        return script;
    }

    void Hear(float seconds = Time::FixedStep, const Car* beside = nullptr)
    {
        for (int i = 0; i < int(seconds / Time::FixedStep + 0.5f); ++i)
        {
            Step();
            SetListener((beside ? *beside : car).transform().position(), Quaternion(), {});
            UpdateSound();
        }
    }
};

inline std::shared_ptr<const SoundClip> ClipNamed(const std::string& name)
{
    return LoadResource<SoundClip>("Sounds/" + name);
}
