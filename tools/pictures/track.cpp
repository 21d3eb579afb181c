// A stage as its driver sees it, every 170 m: build/dev/pictures_track 500001. Six pictures make one large one.
#include "Arguments.h"
#include "app/Program.h"
#include "app/ProgramOptions.h"
#include "data/Database.h"
#include "data/records/StageRecords.h"
#include "engine/Loop.h"
#include "engine/Resources.h"
#include "engine/Scene.h"
#include "engine/device/Window.h"
#include "engine/render/Graphics.h"
#include "render/MainRender.h"
#include "render/QualityManager.h"
#include "render/TrackRender.h"
#include "track/level/LevelTrack.h"
#include "track/road/CurveTrack.h"
#include <fmt/format.h>

constexpr int width = 960, height = 540, columns = 2, rows = 3;

static void Paste(const Picture& picture, Picture& sheet, int place)
{
    // Places run from left to right and from the top down, while the sheet's pixel rows count
    // upwards, so the row is turned over. Place 3 gives left 960 and bottom (3 - 1 - 1) * 540 =
    // 540, the right half of the middle row.
    const int left = place % columns * width, bottom = (rows - 1 - place / columns) * height;
    for (int y = 0; y < height; ++y)
        std::copy_n(picture.pixels.begin() + y * width, width, sheet.pixels.begin() + (bottom + y) * sheet.width + left);
}

int main(int argc, char** argv)
{
    const int stageId = argc > 1 ? std::atoi(argv[1]) : 500001;
    if (!OpenProgram({.window = {.width = width, .height = height, .offscreen = true}}))
        return 1;
    LoadTables();
    const StageMetaVask* stage = BaseModel::GetById<StageMetaVask>(stageId);
    Require(stage, "stage", std::to_string(stageId));
    const std::string scene = argc > 2 ? argv[2] : stage->lightPresets.front();
    RequireScene(scene);
    LoadScene(scene);
    RunFrame();
    NewObject("render").Add<MainRender>().object().Add<QualityManager>();
    TrackRender::CreateInstance();
    IBaseTrack* builder = Track::instance();
    // The same stage is offered to two builders in turn. The second one is looked for only when
    // the first refuses, and without either there is no road to photograph.
    if (!builder->Init(*stage, {}))
    {
        builder = FindComponent<LimitedTrack::TrackBuilder>();
        if (!builder || !builder->Init(*stage, {}))
            return 1;
    }
    const IBaseTrack& track = *builder;
    SceneObject& eye = NewObject("camera");
    eye.Add<Camera>().farPlane = 1200;

    Picture sheet{width * columns, height * rows, std::vector<Color32>(size_t(width * columns * height * rows))};
    // A track that tells no length counts as 1000 m, and nothing beyond the finish is shown. With
    // an end at 1000 the stops are 0, 170 and so on to 850, just six.
    const float end = std::min(track.length().value_or(1000), float(stage->finishDistance));
    const auto save = [&](int number)
    {
        WriteFileWhole(GetFolders().made / fmt::format("../pictures/track_{}_{}.png", stageId, number), EncodePng(sheet));
        // Without this, a last sheet that is only partly filled would still show pictures of the
        // one before.
        std::ranges::fill(sheet.pixels, Color32());
    };
    int taken = 0;
    for (float distance = 0; distance <= end; distance += 170, ++taken)
    {
        const TrackItem& item = *BaseTrackExtensions::GetNearestTrackItem(track, distance);
        TrackSpline::SampleCache cache;
        // The item wants a distance from its own start, not from the start of the track.
        const RoadFrame road = item.GetBasisVectors(distance - item.distanceFromStart, cache);
        // How far lane 1 lies to the side at its first point. The eye keeps to that offset along
        // the road's right and stands 1.7 above the surface along its normal, so it leans with the
        // road.
        const float lane = item.GetLane(1).spline->GetLocalPoint(0).x;
        eye.transform().SetPose(road.origin + road.right * lane + road.normal * 1.7f, LookRotation(road.front, road.normal));
        for (int i = 0; i < 100; ++i)                          // shadows are baked one step a frame
            TrackRender::instance()->OnPreCull();
        for (int i = 0; i < 3; ++i)
            RunFrame();
        fmt::print("{:5.0f} m: {} triangles, {} draws, {} culled\n", distance, LastFrame().triangles, LastFrame().draws,
                   LastFrame().culled);
        // A full sheet is saved only when the next picture comes: at taken = 6 sheet 1 is written
        // and cleared, then the seventh picture goes to place 0. The test for zero keeps an empty
        // sheet from being saved at the start.
        if (taken > 0 && taken % (columns * rows) == 0)
            save(taken / (columns * rows));
        Paste(ReadScreen(), sheet, taken % (columns * rows));
    }
    // The loop leaves its last sheet unsaved even when it is full. Six pictures give (6 - 1) / 6 +
    // 1 = 1, seven give 2.
    save((taken - 1) / (columns * rows) + 1);
    UnloadAllScenes();
    StopGraphics();
    CloseWindow();
}
