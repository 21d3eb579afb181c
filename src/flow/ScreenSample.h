#pragma once
// A screen says in its own .cpp how `tools/playtest screens` opens it with lifelike data:
//
//     SCREEN_SAMPLE(UIFreeCampaignsContext, Races)       // saved as UIFreeCampaignsContext.Races.png
//     {
//         MapScreens::ShowFreeRaces(sample.Screens());
//     }
//
//     SCREEN_SAMPLE_TASK(UIGarageCarTilesContext, NewPlayer)     // one that has to wait
//     {
//         WorldMapRootState::OpenGarage();
//         co_await Until(Garage::IsOpen);
//         sample.Screens().Push<UIGarageCarTilesContext>();
//     }
//
// Each starts on the first screen of the real game, with a fresh profile. When it has ended, the screen must be open.
// Every class that derives from BaseContext needs at least one; any other component may have some. See docs/playtest.md.
#include "engine/Task.h"
#include <typeinfo>

class ContextOwner;

struct ScreenSample : TaskOwner
{
    float settleSeconds = 1;           // from the sample's end to the picture, for what flies in
    bool hasWayBack = true;            // false: only the game closes it, like a lock or a backdrop

    ContextOwner& Screens() const;     // of the present state
};

struct ScreenSampleEntry
{
    ScreenSampleEntry(const std::type_info& screen, const char* name, Task (*open)(ScreenSample& sample));

    const std::type_info& screen;
    const char* name;                  // "UIFreeCampaignsContext.Races"
    Task (*open)(ScreenSample& sample);

    static const std::vector<const ScreenSampleEntry*>& All();
};

#define SCREEN_SAMPLE_TASK(Screen, Name)                                                                               \
    static Task Open##Screen##Name(ScreenSample& sample);                                                              \
    static const ScreenSampleEntry sampleOf##Screen##Name{typeid(Screen), #Screen "." #Name, Open##Screen##Name};      \
    static Task Open##Screen##Name(ScreenSample& sample)

#define SCREEN_SAMPLE(Screen, Name)                                                                                    \
    static void Open##Screen##Name(ScreenSample& sample);                                                              \
    static const ScreenSampleEntry sampleOf##Screen##Name{                                                             \
        typeid(Screen), #Screen "." #Name, [](ScreenSample& sample) { return Open##Screen##Name(sample), Task(); }};   \
    static void Open##Screen##Name(ScreenSample& sample)
