// A race as its player sees it: the film before it, every ten seconds the road ahead and the road behind, the film after it.
//     build/release/pictures_races STAGE [SCENE] [LEVEL]
// Saves build/release/pictures/races_STAGE_SCENE_1.png and so on, six pictures each, for one scene of the stage or for all.
// LEVEL is the one of quality.
#include "Arguments.h"
#include "data/Database.h"
#include "data/records/StageRecords.h"
#include "driving/PlayerCar.h"
#include "engine/Scene.h"
#include "engine/render/Camera.h"
#include "engine/render/Graphics.h"
#include "playtester/Driver.h"
#include "race/CarsManager.h"
#include "race/CutsceneManager.h"
#include "race/Race.h"
#include "render/QualityManager.h"
#include "render/RaceCamera.h"
#include "render/TrackRender.h"

namespace
{
// Plays one stage on autopilot, once for each wanted scene, and gathers what the player sees into
// sheets of six pictures. Drive takes one picture of the opening film, then pairs of views ahead
// and behind while the race lasts, then up to two of the closing film. Look brings the track's
// drawing up to date before each picture, and LookBack does the same with a camera of its own
// while time stands still. Sheets writes itself whenever it is full, so Drive has to save only a
// remainder.
constexpr int width = 960, height = 540, columns = 2, rows = 3;

struct Sheets
{
    std::string name;
    Picture sheet{width * columns, height * rows, std::vector<Color32>(size_t(width * columns * height * rows))};
    int taken = 0;

    void Add(const Picture& picture)
    {
        // Pixel rows run from the bottom up, so the first pictures go to the highest rows. The
        // fourth picture has place 3: left = 960 and bottom = (2 - 1) * 540 = 540, the right of
        // the middle row.
        const int place = taken % (columns * rows), left = place % columns * width, bottom = (rows - 1 - place / columns) * height;
        for (int y = 0; y < height; ++y)
            std::copy_n(picture.pixels.begin() + y * width, width, sheet.pixels.begin() + (bottom + y) * sheet.width + left);
        if (++taken % (columns * rows) == 0)
            Save();
    }

    void Save()
    {
        // Counts on `taken` already including the last picture: 6 gives sheet 1 and 7 gives sheet
        // 2.
        const int number = (taken - 1) / (columns * rows) + 1;
        WriteFileWhole(GetFolders().made / fmt::format("../pictures/races_{}_{}.png", name, number), EncodePng(sheet));
        // Cleared, so that a last sheet with fewer than six pictures shows nothing of the one
        // before.
        std::ranges::fill(sheet.pixels, Color32());
    }
};

Picture Look(Driver& game)
{
    for (int frame = 0; frame < 130; ++frame)                      // shadows and cards come one step a frame
        TrackRender::instance()->OnPreCull();
    return game.Look();
}

Picture LookBack(Driver& game, const SceneObject& car)
{
    SceneObject& eye = NewObject("eye");
    Camera& camera = eye.Add<Camera>();
    EquipRaceCamera(camera);
    camera.depth = 50;                                             // over all others
    const Vector3 forward = car.transform().forward();
    eye.transform().SetPose(car.transform().position() + Up * 2.5f - forward * 3.0f, LookRotation(-forward, Up));
    // Time is stopped so that the extra picture does not move the race on. It is set back to 1
    // afterwards, whatever it was before.
    Time::SetTimeScale(0);
    const Picture picture = Look(game);
    Time::SetTimeScale(1);
    Destroy(eye);
    return picture;
}

// False: the race did not begin.
bool Drive(int stageId, const std::string& scene, int level)
{
    Driver game({.display = Display::Pictures, .width = width, .height = height, .autopilot = true, .stage = stageId, .seed = 7});
    // Changes the stage record itself and not a copy. The loop in main is not disturbed, because
    // it goes over its own copy of the scene names.
    const_cast<StageMetaVask*>(RaceContextData::lastStage)->lightPresets = {scene};          // else it draws one
    QualityManager::SetQualitySettingsLevel(level, true, false);
    const auto film = [] { return FindComponent<CutsceneManager>(); };
    if (!game.RunUntil([&] { return film() && film()->remainingTime() > 0; }, 30))
        return false;
    Sheets sheets{fmt::format("{}_{}", stageId, scene)};
    game.Run(1.2f);
    sheets.Add(Look(game));
    game.RunUntil([] { return RaceGameCtx::instance->isPlaying; }, 30);
    game.Run(1);
    while (RaceGameCtx::instance && RaceGameCtx::instance->isPlaying)
    {
        sheets.Add(Look(game));
        fmt::print("{} {}: {} triangles\n", sheets.name, sheets.taken, LastFrame().triangles);
        sheets.Add(LookBack(game, RaceGameCtx::instance->carsManager->playerCar->object()));
        // Waits ten seconds, or less if the race ends; the instance may be gone by then, so it is
        // tested first here and in the loop's condition.
        game.RunUntil([] { return !RaceGameCtx::instance || !RaceGameCtx::instance->isPlaying; }, 10);
    }
    // If no closing film starts within 5 s, its two pictures are left out and the run still counts
    // as a success.
    if (game.RunUntil([&] { return film() && film()->remainingTime() > 0; }, 5))
        for (int i = 0; i < 2; ++i)
        {
            game.Run(1.5f);
            sheets.Add(Look(game));
        }
    // A full sheet was already written and cleared by Add, so saving again would replace it with
    // an empty one.
    if (sheets.taken % (columns * rows) > 0)
        sheets.Save();
    return true;
}
}

int main(int argc, char** argv)
{
    const int stageId = argc > 1 ? std::atoi(argv[1]) : 500001;
    LoadTables();
    const StageMetaVask* stage = BaseModel::GetById<StageMetaVask>(stageId);
    Require(stage, "stage", std::to_string(stageId));
    const std::vector<std::string> scenes = argc > 2 ? std::vector<std::string>{argv[2]} : stage->lightPresets;
    std::ranges::for_each(scenes, RequireScene);
    const int level = argc > 3 ? RequireLevel(argv[3]) : 1;
    for (const std::string& scene : scenes)
        if (!Drive(stageId, scene, level))
            return 1;
    // A stage without scenes gives exit code 1, as nothing was saved.
    return scenes.empty();
}
