/*
 * Checks roads made of curves, from the bending of one piece to the laying of whole levels, and
 * the level data behind them. Track::Init lays a road from a stage record; with a finish it is
 * there at once, while on a free stage TrackBuilder extends it as the player moves. Items are
 * linked through next, and neighbours must meet without a gap. The later tests compare the end
 * outlines of pieces that may follow each other and feed damaged level texts to the loaders.
 */
#include "data/Database.h"
#include "data/records/StageRecords.h"
#include "data/updates/ContentCache.h"
#include "engine/Log.h"
#include "engine/Loop.h"
#include "engine/Random.h"
#include "engine/Scene.h"
#include "engine/physics/Physics.h"
#include "engine/render/MeshRenderer.h"
#include "support/Folder.h"
#include "track/level/LevelTrack.h"
#include "track/road/CurveTrack.h"
#include "track/road/TrackDataProvider.h"
#include "track/road/TrackSegmentList.h"
#include <doctest/doctest.h>
#include <set>

namespace
{
struct CurveRoadFixture
{
    // The thread test changes the number of job threads, a setting that outlives the test, so it
    // is put back here.
    ~CurveRoadFixture()
    {
        SetJobThreads(4);
        UnloadAllScenes();
    }

    static StageMetaVask Stage(int finish)
    {
        StageMetaVask stage;
        stage.levelResourcePath = "Levels/TexasPlain";
        stage.levelSeed = 500001;
        stage.finishDistance = finish;
        return stage;
    }

    // Points are taken to world space, so a moved part shows up as well as a changed shape. They
    // come in the order in which the parts are found, so comparing two roads compares that order
    // too.
    static std::vector<Vector3> AllPoints(const Track& track)  // of every mesh that is seen or felt, and of all things
    {
        std::vector<Vector3> points;
        const auto add = [&points](const auto& parts)
        {
            for (const auto* part : parts)
                for (const Vector3& point : part->mesh->positions)
                    points.push_back(part->transform().PointToWorld(point));
        };
        add(track.object().GetAllInChildren<MeshCollider>());
        add(track.object().GetAllInChildren<MeshRenderer>(true));
        return points;
    }
};
}

TEST_CASE("a curve bends as its shape says")
{
    const BendSettings settings;
    const BentCurve straight({}, {}, 100, settings);
    CHECK(Distance(straight.end().position, {0, 0, 100}) < 0.001f);
    CHECK(straight.segments().size() == 400);
    // Segments are 0.25 m long and a remainder counts as one more: 10.1 / 0.25 = 40.4 gives 41.
    CHECK(BentCurve({}, {}, 10.1f, settings).segments().size() == 41);

    const BentCurve bend({}, {.angles = {0, 90, -10}}, 100, settings);
    CHECK(bend.segments()[200].direction.y == doctest::Approx(45));
    CHECK(bend.end().position.x > 60);
    // The bank of -10 comes back as 350, which this turns into 10. No bank comes out as a full
    // turn, which the remainder below folds to 0.
    const auto rollAt = [&](float x) { return -EulerAngles(glm::quat_cast(bend.PlaceOf({x, 0, 100}).frame)).z + 360; };
    CHECK(rollAt(10) == doctest::Approx(10).epsilon(0.02));
    CHECK(rollAt(22.5f) == doctest::Approx(5).epsilon(0.02));   // the bank fades out beside the road
    CHECK(std::remainder(rollAt(30), 360.0f) == doctest::Approx(0));

    // The next curve starts where the bend ends but has other angles. The joint is tried on the
    // road, in the fading bank and far out beside it, since a match in the middle alone would say
    // nothing about the edges.
    const BentCurve next(bend.end(), {.angles = {5, -20, 0}}, 100, settings);
    for (const float x : {-100.0f, -23.0f, 0.0f, 12.0f, 24.0f, 100.0f})
        CHECK(Distance(bend.PlaceOf({x, 2, 100}).Position(), next.PlaceOf({x, 2, 0}).Position()) < 0.001f);   // no crack
}

TEST_CASE("the first choice has one outcome more than its chance")
{
    RandomSequence random(5);
    int drawn[3] = {};
    for (int i = 0; i < 6000; ++i)
        ++drawn[TrackDataProvider::GetRandomIndex({0, 0, 5}, random)];
    // The chances 0, 0, 5 make six outcomes, not five: one goes to the first choice and five to
    // the third, so 6000 draws give the first about 1000.
    CHECK(drawn[0] == doctest::Approx(1000).epsilon(0.15));
    CHECK(drawn[1] == 0);
    CHECK(TrackDataProvider::GetRandomIndex({0}, random) == 0);
}

TEST_CASE_FIXTURE(CurveRoadFixture, "a road bends by its own scales, unless the race brings the player's")
{
    // Each call lays a new road from the same seed, so two headings differ by the custom data
    // alone. Null means that the race brings none.
    const auto heading = [&](const TrackCustomData* custom)
    {
        Track& road = NewObject("road").Add<Track>();
        REQUIRE(road.Init(Stage(1000), custom));
        return road.curves().back().end.direction.y;
    };
    const TrackCustomData straight{.scaleTurn = 0};
    CHECK(heading(&straight) == 0);
    CHECK(heading(nullptr) != 0);
    // 1e38 still fits a float, but four times that is past the largest one, about 3.4e38. Scales
    // applied without a bound could turn the heading into infinity or NaN.
    const TrackCustomData endless{.scaleSlope = 1e38f, .scaleTurn = 1e38f, .scaleBanking = 1e38f};         // a broken event
    CHECK(std::isfinite(heading(&endless)));
}

TEST_CASE_FIXTURE(CurveRoadFixture, "the same seed gives the same road on any number of threads")
{
    std::vector<Vector3> roads[3];
    for (int i = 0; i < 3; ++i)
    {
        SetJobThreads(i == 0 ? 1 : 8);
        Track& track = NewObject("track").Add<Track>();
        StageMetaVask stage = Stage(1000);
        // The comparison adds 1 to the seed in the third round, so the first two roads differ in
        // threads and the last two in seed.
        stage.levelSeed += i == 2;
        REQUIRE(track.Init(stage, {}));
        roads[i] = AllPoints(track);
        DestroyNow(track.object());
    }
    // Two empty roads would be equal as well, so there must be points before the comparison means
    // anything.
    CHECK(roads[0].size() > 1000);
    CHECK(roads[0] == roads[1]);
    CHECK(roads[0] != roads[2]);
}

TEST_CASE_FIXTURE(CurveRoadFixture, "a road with a finish is laid at once, linked and without gaps")
{
    Track& track = NewObject("track").Add<Track>();
    REQUIRE(track.Init(Stage(1000), {}));
    // The road goes on for 1250 m beyond the finish at 1000.
    CHECK(track.length() == 2250);
    CHECK(track.IsSupportSpeedMap());
    const TrackItem* item = track.GetFirstTrackItem();
    CHECK(item->distanceFromStart == -200);
    for (; item->next; item = item->next)
    {
        for (const auto& border : {&TrackItem::fwdRightBorder, &TrackItem::invLeftBorder})
        {
            const TrackSpline& before = *(item->*border);
            CHECK(Distance(before.GetWorldPoint(before.pointCount() - 1), (item->next->*border)->GetWorldPoint(0)) < 0.001f);
        }
        CHECK(item->next->distanceFromStart == doctest::Approx(item->distanceFromStart + item->length));
    }
    CHECK(item == track.GetLastTrackItem());
    CHECK(item->distanceFromStart + item->length >= 2250 - 1);

    float along = 0, across = 0;
    // World x can serve as the direction across because this piece runs nearly along z.
    const Vector3 place = track.GetFirstTrackItem()->next->trackSpline->SamplePoint(30) + Vector3(3, 0, 0);
    CHECK(track.GetNearestTrackItem(place, along, across) == track.GetFirstTrackItem()->next);
    CHECK(along == doctest::Approx(30).epsilon(0.01));
    CHECK(across == doctest::Approx(3).epsilon(0.01));
    StageMetaVask other;
    other.levelResourcePath = "Levels/NotThere";
    CHECK_FALSE(NewObject("other").Add<Track>().Init(other, {}));
}

TEST_CASE_FIXTURE(CurveRoadFixture, "an endless road grows before its anchor, goes behind it and stays exact")
{
    SceneObject& player = NewObject("player");
    SceneObject& world = NewObject("world");
    world.Add<FloatingOrigin>().anchor = player.Add<FloatingAnchor>();
    Track& track = NewObject("track").Add<Track>();
    TrackBuilder& builder = track.object().Add<TrackBuilder>();
    builder.desiredFrontLength = 700;
    builder.desiredBackLength = 150;
    builder.anchor = player;
    int changes = 0;
    const Subscription changed = track.TrackChanged.Subscribe([&changes] { ++changes; });
    StageMetaVask stage = Stage(1000);
    // This type makes the road endless even though the stage has a finish of 1000.
    stage.stageType = StageType::Free;
    REQUIRE(track.Init(stage, {}));
    CHECK(track.endless());
    CHECK(track.IsSupportSpeedMap() == false);

    float driven = -150;                                       // 20 km at 250 km/h
    TrackItem* item = track.GetFirstTrackItem();
    // At 50 steps a second, 1.4 m a step is 70 m/s, or 252 km/h.
    for (; driven < 20'000; driven += 1.4f)
    {
        while (driven >= item->distanceFromStart + item->length)
        {
            REQUIRE(item->next);
            item = item->next;
        }
        // The player moves first, the road follows, and then the world may be shifted back towards
        // the origin. The next step samples the shifted spline, so player and road stay in the
        // same coordinates.
        player.transform().SetPosition(item->trackSpline->SamplePoint(driven - item->distanceFromStart));
        track.FixedUpdate();
        builder.FixedUpdate();
        world.Get<FloatingOrigin>()->LateUpdate();
    }
    CHECK(changes > 190);
    CHECK(track.curves().size() <= 12);
    // The offset has passed 1000 m while the piece under the player is still within 1200 m of the
    // origin, where a float has fine steps. Without the shift it would lie many kilometres out.
    CHECK(Length(FloatingOrigin::floatingOffset()) > 1000);
    CHECK(Length(item->trackSpline->GetWorldPoint(0)) < 1200);
    // Point 20 has to be the last one on a piece's middle line for this to measure the joint,
    // which makes 21 points a piece.
    for (item = track.GetFirstTrackItem(); item->next; item = item->next)
        CHECK(Distance(item->trackSpline->GetWorldPoint(20), item->next->trackSpline->GetWorldPoint(0)) < 0.002f);
}

TEST_CASE_FIXTURE(CurveRoadFixture, "every stage has a road and a scene")
{
    LoadTables();
    // An error logged while a scene or a road loads fails the test, for as long as this
    // subscription lives.
    const Subscription log = Logged().Subscribe([](LogLevel level, std::string_view text) { CHECK_MESSAGE(level < LogLevel::Error, text); });
    std::set<std::string> levels;
    for (const StageMetaVask& stage : BaseModel::QueryAll<StageMetaVask>())
    {
        for (const std::string& scene : stage.lightPresets)
            CHECK_MESSAGE(LoadResource<SceneObject>("Scenes/" + scene), scene);
        // A level is laid once with a finish and once without, however many stages share it. The
        // light presets above are checked for each stage, before this skip.
        if (!levels.insert(stage.levelResourcePath + (stage.finishDistance > 0 ? "" : ", endless")).second)
            continue;
        INFO(stage.levelResourcePath);
        Track& track = NewObject("track").Add<Track>();
        // The planned kind of road is tried when the curve kind refuses the level. The inner
        // parentheses are needed because doctest cannot take apart an expression joined with ||.
        REQUIRE((track.Init(stage, {}) || track.object().Add<LimitedTrack::TrackBuilder>().Init(stage, {})));
        DestroyNow(track.object());
    }
    CHECK(levels.size() >= 9);
}

namespace
{
struct LaidPiece
{
    using Outline = std::set<std::pair<float, float>>;         // across and up

    std::shared_ptr<const SceneObject> piece;
    bool isMirrored = false;

    // A mirrored piece is turned half around: its end is the mesh at z 0, with x negated. A vertex
    // (3, 1, 0) thus lies at the end as (-3, 1). The comparison of z is exact, so border vertices
    // must lie precisely on 0 or 100.
    Outline OutlineOf(const Mesh& mesh, bool atEnd) const
    {
        Outline points;
        for (const Vector3& point : mesh.positions)
            if (point.z == (atEnd != isMirrored ? 100.0f : 0.0f))
                points.emplace(isMirrored ? -point.x : point.x, point.y);
        return points;
    }
    // Relies on the piece having a child roadside_col with a MeshCollider.
    Outline FeltAt(bool end) const { return OutlineOf(*piece->Find("roadside_col")->Get<MeshCollider>()->mesh, end); }
    void AddSeenAt(bool end, std::set<Outline>& outlines) const    // from near and from far
    {
        for (const MeshRenderer* renderer : piece->GetAllInChildren<MeshRenderer>(true))
            if (renderer->mesh->name == "ground")
                outlines.insert(OutlineOf(*renderer->mesh, end));
    }
};

// What is felt may have points missing on one side, but what is seen must be identical: equal
// outlines collapse in the set, so one remains. Without a ground mesh the set would be empty, and
// the check would fail too.
void CheckThatTheyFit(const LaidPiece& before, const LaidPiece& after)
{
    INFO(before.piece->name, " before ", after.piece->name);
    const auto end = before.FeltAt(true), start = after.FeltAt(false);
    // An empty outline is included in any other, so both need enough points before the next check
    // means something.
    CHECK(std::min(end.size(), start.size()) > 10);
    CHECK((std::ranges::includes(end, start) || std::ranges::includes(start, end)));   // one may be a bridge
    std::set<LaidPiece::Outline> seen;
    before.AddSeenAt(true, seen);
    after.AddSeenAt(false, seen);
    CHECK(seen.size() == 1);
}

LaidPiece PieceOf(const TrackData& level, const SegmentData& segment)
{
    return {level.segmentPrefabs[size_t(segment.prefabId)], segment.mirroring};
}

LaidPiece PieceOf(const LimitedTrack::SegmentItem& item)
{
    const auto season = TrackSegmentList::LoadSeasonByPrefab(item.name);
    return {season->LoadSegment(item.name), item.mirror != LimitedTrack::MirrorType::None};
}
}

TEST_CASE("pieces fit together wherever a level lays one after the other")
{
    for (const auto& file : std::filesystem::directory_iterator(GetFolders().content / "Levels"))
    {
        const std::string name = "Levels/" + file.path().stem().string();
        INFO(name);
        if (file.path().extension() == ".json")
        {
            const std::optional<TrackData> level = TrackData::Load(name);
            REQUIRE(level);
            for (const SegmentData& segment : level->segments)
            {
                if (segment.repeatRange.max > 1)
                    CheckThatTheyFit(PieceOf(*level, segment), PieceOf(*level, segment));
                // A segment without successors goes on with the level's start segments.
                for (const int next : segment.nextSegmentIds.empty() ? level->startSegmentIds : segment.nextSegmentIds)
                    CheckThatTheyFit(PieceOf(*level, segment), PieceOf(*level, *level->GetSegment(next)));
            }
            continue;
        }
        const std::optional<LimitedTrack::LevelData> level = LimitedTrack::LevelData::Load(name);
        REQUIRE(level);
        // The first prefab represents the pieces around the planned segments: each prefab must fit
        // behind it, and each segment must fit both behind and before it.
        const LaidPiece any = PieceOf({.name = level->prefabs.front().name});
        for (const LimitedTrack::PrefabData& piece : level->prefabs)
            CheckThatTheyFit(any, PieceOf({.name = piece.name}));
        for (const LimitedTrack::SegmentData& segment : level->segments)
        {
            CheckThatTheyFit(any, PieceOf(segment.items.front()));
            for (size_t i = 1; i < segment.items.size(); ++i)
                CheckThatTheyFit(PieceOf(segment.items[i - 1]), PieceOf(segment.items[i]));
            CheckThatTheyFit(PieceOf(segment.items.back()), any);
        }
    }
}

TEST_CASE_FIXTURE(CurveRoadFixture, "track data that does not fit as a whole changes nothing")
{
    TrackData data = *TrackData::Load("Levels/TexasPlain");
    const size_t pieces = data.segmentPrefabs.size(), segments = data.segments.size();
    std::string error;
    const char* const damaged[] = {
        "{",
        R"({"segmentPrefabsData": [{"seasonName": "Texas", "prefabName": "not there"}]})",
        R"({"segmentPrefabsData": [{"seasonName": "../Texas", "prefabName": "texas_plain"}]})",
        R"({"segmentPrefabsData": [{"seasonName": "Texas", "prefabName": "texas_plain"}]})",   // others are still asked for
        R"({"startSegmentIds": [77], "startSegmentChance": [1]})",
        R"({"startSegmentIds": []})",
        R"({"startDistance": 1e30})",
    };
    // The same data takes the whole list of texts, so a change left by one would show in the
    // checks of the next.
    for (const char* text : damaged)
    {
        INFO(text);
        CHECK_FALSE(data.Overwrite(text, error));
        CHECK(data.segmentPrefabs.size() == pieces);
        CHECK(data.startDistance == 200);
    }
    CHECK(data.Overwrite(R"({"seed": 12, "unknown": 1})", error));
    CHECK(data.seed == 12);
    CHECK(data.segments.size() == segments);   // what a text leaves out stays
}

TEST_CASE("a downloaded level takes the place of the built-in one, if it is whole")
{
    TemporaryFolder folder;
    const Folders before = GetFolders();
    Folders folders = before;
    folders.data = folder.path;
    SetFolders(folders);
    // Seed 5 marks the downloaded text. Load has to succeed either way, with the built-in level
    // when the text is refused.
    const struct { const char* text; bool isTaken; } cases[] = {
        {R"({"seed": 5, "segmentPrefabsData": []})", false},                   // without pieces it is none
        {R"({"seed": 5, "segmentPrefabsData": [{"seasonName": "Texas", "prefabName": "texas_plain"}]})", false},
        {R"({"seed": 5, "segmentPrefabsData": [{"seasonName": "Paris", "prefabName": "paris_wall"}], "startSegmentIds": [1],
             "startSegmentChance": [1], "segments": [{"segmentId": 1}]})", true},
    };
    for (const auto& c : cases)
    {
        INFO(c.text);
        const auto path = *ContentCache::PathOf("Stages", "Levels_TexasPlain");
        std::filesystem::create_directories(path.parent_path());
        REQUIRE(WriteFileWhole(path, ContentCache::Encode(c.text)));
        const std::optional<TrackData> data = TrackData::Load("Levels/TexasPlain");
        REQUIRE(data);
        CHECK((data->seed == 5) == c.isTaken);
        CHECK((data->segmentPrefabs.size() == 1) == c.isTaken);
    }
    StageMetaVask planned = CurveRoadFixture::Stage(1000);
    planned.levelResourcePath = "Levels/TexasRanchRoad";
    // Seed 0 lets the level's own seed decide, so a 5 from the text can show up in seed().
    planned.levelSeed = 0;
    const std::string builtIn = *ReadResource(planned.levelResourcePath, {".xml"});
    // Cut before the end of the prefab list, the text can take 5000 empty entries and still be
    // closed properly, so it is refused for its content and not for its form.
    std::string endless = builtIn.substr(0, builtIn.find("</prefabs>"));
    for (int i = 0; i < 5000; ++i)
        endless += "<PrefabData/>";
    const struct { std::string text; bool isTaken; } plans[] = {
        {builtIn.substr(0, builtIn.rfind("</LevelData>")) + "<seed>5</seed></LevelData>", true},
        {"<LevelData><seed>5</seed><prefabs>", false},
        {"<LevelData><seed>5</seed><prefabs><PrefabData><name>not there</name><prob>1</prob></PrefabData></prefabs></LevelData>",
         false},
        {endless + "</prefabs><seed>5</seed></LevelData>", false},
    };
    for (const auto& c : plans)
    {
        INFO(c.text);
        REQUIRE(WriteFileWhole(*ContentCache::PathOf("Stages", "Levels_TexasRanchRoad"), ContentCache::Encode(c.text)));
        LimitedTrack::TrackBuilder& road = NewObject("road").Add<LimitedTrack::TrackBuilder>();
        REQUIRE(road.Init(planned, {}));
        CHECK((road.seed() == 5) == c.isTaken);
        CHECK(road.GetLastTrackItem()->distanceFromStart > 1000);              // no road that ends early
    }
    // No fixture cleans up after this test, and the folders are a global setting, so both are put
    // right by hand.
    UnloadAllScenes();
    SetFolders(before);
}
