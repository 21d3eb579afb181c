/*
 * Puts places holding a small box on pieces of test, curve and planned roads and checks when the
 * box is made and whether it stands. Place builds such a place, and Stands shows it and looks for
 * the clone, so calling Stands is itself the act that may create the thing. The tests therefore
 * set position, chance or category before that call.
 */
#include "TestRoad.h"
#include "data/records/StageRecords.h"
#include "engine/Random.h"
#include "engine/render/MeshRenderer.h"
#include "track/level/LevelTrack.h"
#include "track/road/CurveTrack.h"
#include "track/scenery/Environment.h"
#include "track/scenery/ObjectRandomView.h"
#include "track/scenery/Roadside.h"
#include <doctest/doctest.h>

namespace
{
struct ChanceThingsFixture
{
    ~ChanceThingsFixture() { UnloadAllScenes(); }

    // The template is handed over to the place, whose caller can still set pose and chance before
    // it is shown. A null parent gives a place outside any road piece.
    static ttGizmoRef& Place(SceneObject* parent, LevelObjectCategoryType category = {}, bool isForNight = false)
    {
        Template thing = NewTemplate("thing");
        thing->transform().SetLocalPosition({50, 0, 0});       // where it was written does not count
        thing->Add<MeshRenderer>().mesh = Shapes::Box({2, 4, 6});
        thing->Add<LevelObjectCategory>().category = category;
        if (isForNight)
            thing->Add<DayNightSwitcher>();
        ttGizmoRef& place = NewObject("place", parent).Add<ttGizmoRef>();
        place.prefab = std::move(thing);
        return place;
    }

    // The name looked for is the one Place gives its template plus the suffix of a clone, so the
    // two must change together.
    static bool Stands(ObjectRandomView& place)                // when it comes into view
    {
        place.SetVisible(true, false);
        return place.object().Find("thing(Clone)") != nullptr;
    }
};
}

TEST_CASE_FIXTURE(ChanceThingsFixture, "a thing is made when first seen, within the bounds that were promised")
{
    TrackItem& piece = TestRoad::MakePiece(100);
    ttGizmoRef& place = Place(&piece.object());
    place.transform().SetLocalPose({20, 0, 30}, Euler(0, 90, 0));
    piece.OnAfterSpawned();
    Bounds promised;
    REQUIRE(place.GetBounds(promised));
    CHECK(place.object().children().empty());

    REQUIRE(Stands(place));
    const Bounds real = place.object().GetInChildren<MeshRenderer>()->WorldBounds();
    CHECK(Distance(promised.center, real.center) < 0.001f);
    // Half of the 2 x 4 x 6 box is 1, 2, 3, and the quarter turn of the place about y swaps x and
    // z.
    CHECK(Distance(promised.extents, {3, 2, 1}) < 0.001f);
    place.Hide();
    CHECK(!place.object().GetInChildren<MeshRenderer>());
    place.SetVisible(true, false);
    CHECK(place.object().GetAllInChildren<MeshRenderer>().size() == 1);
}

TEST_CASE_FIXTURE(ChanceThingsFixture, "things stand as often as their chance says, those below them with them, and no race notices")
{
    // Things must leave the shared generator alone: one extra draw would shift the numbers that
    // come after it.
    const Random::State before = Random::GetState();
    int standing = 0;
    for (int i = 0; i < 1000; ++i)
    {
        ttGizmoRef& place = Place(nullptr);
        ttGizmoRef& below = Place(&place.object());
        place.transform().SetPosition({20, 0, float(i) * 100});
        place.randomPercent = 30;
        // The lower place is shown before the one it hangs from, so its answer cannot rest on the
        // upper one having been decided first.
        below.Show(nullptr, false);
        place.Show(nullptr, false);
        standing += Stands(place);
        REQUIRE(Stands(below) == Stands(place));
    }
    // The spread around 300 is about 14.5, the root of 1000 x 0.3 x 0.7, so 50 leaves more than
    // three times that.
    CHECK(std::abs(standing - 300) < 50);
    CHECK(Random::GetState() == before);
}

TEST_CASE_FIXTURE(ChanceThingsFixture, "night and the level's plan decide what stands")
{
    StageMetaVask stage;
    stage.finishDistance = 500;
    stage.levelSeed = 1;
    stage.levelResourcePath = "Levels/TexasRanchRoad";         // has billboards from 300 m on
    auto& planned = NewObject("planned").Add<LimitedTrack::TrackBuilder>();
    REQUIRE(planned.Init(stage, {}));
    stage.levelResourcePath = "Levels/TexasPlain";
    Track& curves = NewObject("curves").Add<Track>();
    REQUIRE(curves.Init(stage, {}));
    Environment& environment = NewObject("environment").Add<Environment>();

    using enum LevelObjectCategoryType;
    using Kind = LevelObjectCategoryType;
    // The distance 450 lies beyond the 300 m named above, and 150 lies short of it.
    const struct { const char* name; IBaseTrack& road; float at; Kind kind; bool forNight, night, stands; } cases[] = {
        {"no category", curves, 450, NotSet, false, false, true},
        {"a category without a plan", curves, 450, Baloons, false, false, false},
        {"within its stretch", planned, 450, Baloons, false, false, true},
        {"before its stretch", planned, 150, Baloons, false, false, false},
        {"not in the plan", planned, 450, Castle, false, false, false},
        {"a light by day", curves, 450, NotSet, true, false, false},
        {"a light at night", curves, 450, NotSet, true, true, true},
    };
    for (const auto& c : cases)
    {
        INFO(c.name);
        // One environment serves the whole table, so the mode is set anew before each place is
        // shown.
        environment.nightMode = c.night;
        TrackItem& piece = *BaseTrackExtensions::GetNearestTrackItem(c.road, c.at);
        ttGizmoRef& place = Place(&piece.object(), c.kind, c.forNight);
        place.transform().SetPosition(piece.trackSpline->GetWorldPoint(5));
        piece.OnAfterSpawned();
        CHECK(Stands(place) == c.stands);
    }
}
