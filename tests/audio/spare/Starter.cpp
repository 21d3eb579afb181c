/*
 * Works the starter through SetStarter alone, with false in each frame of a hold and true once
 * between two holds, and judges by the engine's state and the clips that sound.
 */
#include "audio/spare/Starter.h"
#include "audio/SoundTrack.h"

TEST_CASE_FIXTURE(SoundTrack, "the starter's button stops an engine that runs, and cranks one that stands")
{
    REZOStarter& starter = Fit<REZOStarter>([](REZOStarter& made)
    {
        made.starterClip = ClipNamed("Engine/Diesel/Coast700");
        made.shutdownStarterClip = ClipNamed("Car/NitroEnd3");
    });
    const auto hold = [&](int frames)
    {
        for (int i = 0; i < frames; ++i)
        {
            starter.SetStarter(false);
            Hear();
        }
    };
    hold(10);
    CHECK(Sounds("Car/NitroEnd3"));
    hold(100);
    CHECK_FALSE(car.isEngineWorks());                  // one press does one thing
    starter.SetStarter(true);
    hold(5);
    CHECK(Sounds("Engine/Diesel/Coast700"));
    // The cranking is heard while the native car's own starter still reads 0.
    CHECK(RZ_CarGetStarter(car.GetNative()) == 0);
    hold(100);
    CHECK(car.isEngineWorks());
    CHECK_FALSE(Sounds("Engine/Diesel/Coast700"));
}
