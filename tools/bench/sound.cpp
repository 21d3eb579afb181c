// What sound costs the main thread in a frame: eight racers among sixty traffic cars that all stay near, each with its sounds.
// The mixing is not timed, since a sound card's own thread does it.
#include "../../tests/driving/TestRace.h"
#include "audio/CarSounds.h"
#include "engine/sound/Voices.h"
#include <cstdio>
#include <ctime>

static double ProcessorMs()
{
    timespec now;
    clock_gettime(CLOCK_THREAD_CPUTIME_ID, &now);
    return double(now.tv_sec) * 1e3 + double(now.tv_nsec) / 1e6;
}

int main()
{
    StartSound(SoundBackend::Recording);
    TestRace race(3000);
    PlayerCar::isDrivenByAI = true;
    BaseCar& player = *race.AddRacer<PlayerCar>(0, 290, 22).baseCar;
    AddCarSounds(player.object(), CarSoundRole::Player);
    for (int i = 1; i < 8; ++i)
        AddCarSounds(race.AddRacer<RivalCar>(i % 2 ? 1.8f : -1.8f, 290 - 10.0f * float(i), 22).object(), CarSoundRole::Rival);
    for (int i = 0; i < 60; ++i)
    {
        SceneObject& car = race.AddTraffic(i % 3, (i < 20 ? 20 : 120) + float(i) * 10, 22).object();
        car.name = i % 4 ? "Hatchback" : "Truck";
        AddCarSounds(car, CarSoundRole::Traffic);
    }

    constexpr int frames = 1000;
    double step = 0, scripts = 0, voices = 0, heard = 0;
    for (int frame = 0; frame < frames; ++frame)
    {
        const double begin = ProcessorMs();
        race.Step();
        const double stepped = ProcessorMs();
        SetListener(player.state.position - Forward * 6.0f, Quaternion(), player.state.velocity);
        UpdateSound();
        step += stepped - begin;
        voices += ProcessorMs() - stepped;
        for (const LoopTime& entry : LoopTimes())      // here hardly anything but sounds has an Update or a LateUpdate
            if (std::string_view(entry.name).starts_with("other") && std::string_view(entry.name) != "other fixed updates")
                scripts += entry.milliseconds;
        heard += HeardVoices();
        RecordSound(Time::FixedStep);
    }
    std::printf("a frame: scripts %.3f ms, events and voices %.3f ms, %.0f voices heard; together %.2f of the race's step\n",
                scripts / frames, voices / frames, heard / frames, (scripts + voices) / (step - scripts));
}
