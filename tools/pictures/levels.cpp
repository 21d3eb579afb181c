// One moment of a race at each quality level: build/release/pictures_levels STAGE SEED SECOND [LEVEL...]
// Saves build/release/pictures/levels_STAGE_SEED_SECOND_LEVEL.png.
#include "Arguments.h"
#include "engine/Scene.h"
#include "engine/render/Graphics.h"
#include "playtester/Driver.h"
#include "race/Race.h"
#include "render/QualityManager.h"
#include "render/TrackRender.h"

int main(int argc, char** argv)
{
    const auto argument = [&](int i, int otherwise) { return i < argc ? std::atoi(argv[i]) : otherwise; };
    const int stage = argument(1, 500011), seed = argument(2, 7), second = argument(3, 12);
    std::vector<int> levels;
    for (int i = 4; i < argc; ++i)
        levels.push_back(RequireLevel(argv[i]));
    Driver game({.display = Display::Pictures, .autopilot = true, .stage = stage, .seed = seed});
    if (!game.RunUntil([] { return RaceGameCtx::instance && RaceGameCtx::instance->isPlaying; }, 30))
        return 1;
    game.Run(float(second));
    for (int i = 0; i < 3; ++i)                                    // what is made when it is first seen, and the camera's speed
        game.Look();
    Time::SetTimeScale(0);
    game.Run(0.4f);

    for (int level = 0; argc <= 4 && level < QualityManager::GetLevelsCount(); ++level)
        levels.push_back(level);
    for (const int level : levels)
    {
        QualityManager::SetQualitySettingsLevel(level, true, false);
        for (int frame = 0; frame < 130; ++frame)                  // shadows and cards come one step a frame
            TrackRender::instance()->OnPreCull();
        game.Look();
        game.Look();
        game.SavePicture(GetFolders().made / fmt::format("../pictures/levels_{}_{}_{}_{}.png", stage, seed, second, level));
        fmt::print("{}, level {}: {} triangles, {} draws\n", ActiveScene().name, level, LastFrame().triangles, LastFrame().draws);
    }
    return game.errors > 0;
}
