// Quality levels must not change a race, and changing them must leave nothing behind: bench_levels [STAGE] [SECONDS]
// Drives the same race at each level in a tiny window, then goes through all levels again and again while it is paused.
#include "driving/RacerCar.h"
#include "engine/Scene.h"
#include "engine/render/Graphics.h"
#include "playtester/Driver.h"
#include "race/RaceManager.h"
#include "render/MainRender.h"
#include "render/QualityManager.h"
#include "render/TrackRender.h"
#include <GLES3/gl3.h>
#include <malloc.h>

// Runs one race per quality level with the same stage and seed, each in a fresh Driver, and writes
// the distances the cars have reached into a text. The texts go into a set, so the exit code is 0
// only if one distinct text is left at the end. The last game is then paused and taken through the
// levels in four rounds; the counts printed after each round are for comparing by eye and don't
// affect the exit code.
static int CountOnCard(GLboolean (*exists)(GLuint))
{
    int count = 0;
    for (GLuint name = 1; name < 20000; ++name)
        count += exists(name);
    return count;
}

static void ChangeLevelsInPause(Driver& game)
{
    Time::SetTimeScale(0);
    MainRender::Pause(false);
    for (int round = 1; round <= 4; ++round)
    {
        for (int level = 0; level < QualityManager::GetLevelsCount(); ++level)
        {
            QualityManager::SetQualitySettingsLevel(level, true, false);
            for (int frame = 0; frame < 16; ++frame)               // one piece's shadows, and the cards
                TrackRender::instance()->OnPreCull();
            game.Look();
        }
        // Blocks from the heap and blocks mapped on their own are counted apart, so the sum holds
        // a large block whichever way it was got.
        const struct mallinfo2 memory = mallinfo2();
        fmt::print("round {}: {} textures, {} frames, {} buffers, {} components, {:.1f} MB\n", round, CountOnCard(glIsTexture),
                   CountOnCard(glIsFramebuffer), CountOnCard(glIsBuffer), FindComponents<Component>().size(),
                   double(memory.uordblks + memory.hblkhd) / 1e6);
    }
}

int main(int argc, char** argv)
{
    const int stage = argc > 1 ? std::atoi(argv[1]) : 500204, seconds = argc > 2 ? std::atoi(argv[2]) : 12;
    std::set<std::string> results;
    // The number of levels is known only once a game runs, so 1 lets the first race begin and the
    // body then sets the real number.
    for (int level = 0, levels = 1; level < levels; ++level)
    {
        Driver game({.display = Display::Pictures, .width = 160, .height = 90, .autopilot = true, .stage = stage, .seed = 7});
        if (!game.RunUntil([] { return RaceGameCtx::instance && RaceGameCtx::instance->isPlaying; }, 30))
            return 1;
        levels = QualityManager::GetLevelsCount();
        QualityManager::SetQualitySettingsLevel(level, true, false);
        for (int frame = 0; frame < seconds * 50; ++frame)
            frame % 10 == 0 ? void(game.Look()) : game.Step();
        std::string result;
        const CarsManager& cars = *RaceGameCtx::instance->carsManager;
        // The shortest digits that read back to the same number are written, so even a tiny
        // difference makes another text.
        for (int i = 0; i < cars.racerCarsCount(); ++i)
            result += fmt::format(" {}", cars.GetRacerCar(i)->baseCar->positionOnTrack->distanceFromStart);
        fmt::print("level {}, metres:{}\n", level, result);
        results.insert(result);
        if (level + 1 == levels)
            ChangeLevelsInPause(game);
    }
    return results.size() == 1 ? 0 : 1;
}
