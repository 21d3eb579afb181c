/*
 * Builds pieces, models, signs and asphalt from their recipes and checks what comes out, mostly
 * for the real seasons and levels. Recipes become templates by way of MakeSeasonParts and
 * MakePiece, and the results are measured as meshes, colliders or pixels. Where a rule can be
 * shown on less, a small recipe is written out in the case itself. Faults in the data of a season
 * are mostly reported by the name of the piece or sign, so that the recipe can be found.
 */
#include "driving/ai/AiObstacle.h"
#include "engine/PlainJson.h"
#include "engine/Scene.h"
#include "engine/physics/Physics.h"
#include "engine/render/Camera.h"
#include "engine/render/MeshRenderer.h"
#include "track/level/LevelData.h"
#include "track/road/TrackData.h"
#include "track/road/TrackItem.h"
#include "track/road/TrackSegmentList.h"
#include "track/scenery/Landscape.h"
#include "track/seasons/Asphalt.h"
#include "track/seasons/Ground.h"
#include "track/seasons/Models.h"
#include "track/seasons/Pieces.h"
#include "track/seasons/Sheets.h"
#include "track/seasons/Signs.h"
#include <doctest/doctest.h>
#include <set>

static Color32 PixelAt(const Picture& picture, int x, int y)   // y runs up
{
    // Rows follow each other in one array, width pixels apiece. Nothing checks the range, so x
    // must stay below width and y below height.
    return picture.pixels[size_t(y * picture.width + x)];
}

TEST_CASE("things are put on the very triangles that cars drive on")
{
    for (const char* name : TrackSegmentList::seasonNames)
    {
        const auto season = LoadResource<SeasonRecipe>(std::string("Prefabs/TrackSegments/") + name);
        for (const PieceRecipe& piece : season->pieces)
        {
            const PieceGround ground(*season, piece);
            const auto felt = ground.MakeFelt();
            const std::vector<uint32_t>& corners = felt->subMeshes[0];
            float worst = 0;
            for (size_t i = 0; i < corners.size(); i += 3)
            {
                const Vector3 a = felt->positions[corners[i]], b = felt->positions[corners[i + 1]];
                // The middle of a triangle tells how a square of ground is split: were HeightAt to
                // cut it along the other diagonal, the heights would differ right here.
                const Vector3 c = felt->positions[corners[i + 2]], middle = (a + b + c) / 3.0f;
                // Left out are the road itself, and faces steeper than about 45 degrees, where a
                // small step sideways changes the height a lot.
                if (std::abs(middle.x) > season->road.Edge() && Normalize(Cross(b - a, c - a)).y > 0.7f)
                    worst = std::max(worst, std::abs(ground.HeightAt(middle.x, middle.z) - middle.y));
            }
            CHECK_MESSAGE(worst < 0.05f, piece.name, " is off by ", worst);
        }
    }
}

TEST_CASE("no car drives below a bridge, where it would come up through the road")
{
    for (const char* name : TrackSegmentList::seasonNames)
    {
        const auto season = LoadResource<SeasonRecipe>(std::string("Prefabs/TrackSegments/") + name);
        // Reads as: a bridge must have water. Pieces that are no bridge pass either way.
        for (const PieceRecipe& piece : season->pieces)
            CHECK_MESSAGE((piece.water != 0 || !piece.isBridge), piece.name, " has dry land below its road");
    }
}

TEST_CASE("one variant of a piece stands, and drivers hear of what is solid on the road")
{
    SeasonRecipe season{.groundAt = {-0.6f, 20}, .groundHeights = {-0.1f, 0}};
    season.models = {{.name = "rock", .bodies = {{.isSolid = true}}}};
    season.pieces = {{.name = "piece"}};
    for (const int variant : {1, 2, 3})
        season.pieces[0].things.push_back({.model = "rock", .variant = variant});
    // Has no variant, so it stands in each copy of the piece, and at 4 m across it is on the road.
    // This is the one obstacle that is counted below.
    season.pieces[0].things.push_back({.model = "rock", .across = {-4, -4}});
    const Template recipe = MakePiece(season, season.pieces[0], MakeSeasonParts(season));

    std::set<std::string> seen;
    // Thirty copies are enough for each of the three variants to turn up: were the choice an even
    // one, one of them would be missed about once in 60,000 runs.
    for (int i = 0; i < 30; ++i)
    {
        SceneObject& piece = Instantiate(*recipe);
        TrackItem& item = piece.Add<TrackItem>();
        item.CreateFromGenParams();
        item.OnUpdateTransform();
        item.OnAfterSpawned();
        int standing = 0;
        for (const Ref<SceneObject>& variant : piece.Get<TrackItemGenParams>()->treeVariants)
            if (variant->activeSelf())
            {
                ++standing;
                seen.insert(variant->name);
            }
        CHECK(standing == 1);
        CHECK(piece.GetAllInChildren<AiObstacle>().size() == 1);
        // The counterpart of OnAfterSpawned, called while the piece and what stands on it still
        // exist.
        item.OnBeforeDespawned();
        DestroyNow(piece);
    }
    CHECK(seen.size() == 3);
}

// Where a car could drive into it: as large as a house, and standing on the ground.
static bool IsLikeHouse(const BodyRecipe& body)
{
    // Both sides on the ground must be 3.5 m or more, the foot at most 1 m up and the top at 2.5 m
    // or higher. A body of 4 x 3 x 5 m at the ground counts; the same one as an upper floor,
    // starting at 3 m, does not. Bodies with a `to` are stretched between two points and are left
    // out.
    return body.shape != BodyShape::Panel && body.seen != SeenFrom::Far && !body.to && std::min(body.size.x, body.size.z) >= 3.5f &&
           body.at.y <= 1 && body.at.y + body.size.y >= 2.5f;
}

static bool IsSolidAt(const SceneObject& thing, Vector3 point)
{
    return std::ranges::any_of(thing.GetAll<BoxCollider>(), [&](const BoxCollider* box)
    {
        // Twice the distance from the middle is compared with the full size: in a box 4 m wide a
        // point 1.9 m from the middle gives 3.8 and is inside. The point has to be in the thing's
        // own coordinates, as the boxes are.
        const Vector3 away = glm::abs(point - box->center) * 2.0f;
        return away.x < box->size.x && away.y < box->size.y && away.z < box->size.z;
    });
}

// Higher than a bonnet, and no bush.
static bool LooksHard(const BodyRecipe& body, float scale)
{
    // A body with a `to` runs between two ends, and either may be the lower one. Without it the
    // body stands on `at` and rises by its size.
    const float foot = body.to ? std::min(body.at.y, body.to->y) : body.at.y;
    const float top = body.to ? std::max(body.at.y, body.to->y) : body.at.y + body.size.y;
    // The top is taken as it stands in the piece: 0.7 m drawn at a scale of 2 is 1.4 m and counts.
    return body.shape != BodyShape::Ball && body.seen != SeenFrom::Far && foot < 1 && top * scale > 1.3f;
}

// Boats float where no car gets, and whoever came to see the last race stands behind its rail.
static bool LetsCarsThrough(const ModelRecipe& model, const PieceRecipe& piece)
{
    // True when the recipe says nothing of being touched: it is neither solid in any body, nor a
    // light, nor of a category, nor given a way to react.
    return model.touched == Touched::AsDrawn && !model.isLight && model.category == LevelObjectCategoryType::NotSet && piece.water == 0 &&
           std::ranges::none_of(model.bodies, &BodyRecipe::isSolid);
}

TEST_CASE("no car drives through a house, however far from the road it stands, and what else looks hard stops it or gives way")
{
    for (const char* name : TrackSegmentList::seasonNames)
    {
        const auto season = LoadResource<SeasonRecipe>(std::string("Prefabs/TrackSegments/") + name);
        const SeasonParts parts = MakeSeasonParts(*season);
        // groundAt counts from the edge of the road, so its last entry is where the land ends.
        // What stands beyond that is not asked about.
        const float landEnd = season->road.Edge() + season->groundAt.back();
        // A set, because the same thing can stand in a piece many times. The findings of a whole
        // season are gathered and told in one message.
        std::set<std::string> hollow;
        const auto check = [&](const SceneObject& thing, const PieceRecipe& piece)
        {
            // Things are matched to their recipes by name, and those without a model of that name
            // are passed over.
            const auto model = parts.models.find(thing.name);
            if (model == parts.models.end() || model->second.recipe->isTree || model->second.recipe->isOverRoad)
                return;
            for (const BodyRecipe& body : model->second.recipe->bodies)
            {
                float nearest = std::numeric_limits<float>::max();
                // Takes the four corners of the body's foot, turned and scaled as the thing is,
                // and keeps the one nearest to the middle of the road, which is x = 0.
                for (const float x : {-0.5f, 0.5f})
                    for (const float z : {-0.5f, 0.5f})
                        nearest = std::min(nearest, std::abs(thing.transform().PointToWorld(body.at + body.size * Vector3(x, 0, z)).x));
                // Asks at the middle of the body, half its height up, so a collider that covers
                // just a wall or the base of the house is not enough.
                if (IsLikeHouse(body) && nearest < landEnd && !IsSolidAt(thing, body.at + Up * (body.size.y / 2)))
                    hollow.insert(fmt::format("{} of {}, {:.0f} m from the road", thing.name, piece.name, nearest - season->road.Edge()));
                if (LetsCarsThrough(*model->second.recipe, piece) && nearest < landEnd && LooksHard(body, thing.transform().localScale().y))
                    hollow.insert(fmt::format("{} of {}: say what it does when it is touched", thing.name, piece.name));
            }
        };
        for (const PieceRecipe& recipe : season->pieces)
        {
            const Template piece = MakePiece(*season, recipe, parts);
            for (const SceneObject* thing : piece->children())
                check(*thing, recipe);
            // The things of a variant are one level further down, below the object that is
            // switched on or off, so the children of the piece do not include them.
            for (const Ref<SceneObject>& variant : piece->Get<TrackItemGenParams>()->treeVariants)
                for (const SceneObject* thing : variant->children())
                    check(*thing, recipe);
        }
        CHECK_MESSAGE(hollow.empty(), name, ": ", fmt::format("{}", fmt::join(hollow, "; ")));
    }
}

TEST_CASE("markings lie where the lanes end, and dashes keep their beat from either end of a piece")
{
    // The dashed places follow from the widths. In the second case there are three lanes of 4 m
    // and a middle of 0.8 m, 12.8 m in all, from -6.4. The lane back ends at -2.4, the lanes ahead
    // begin at -1.6, and the line between them is at -1.6 + 4 = 2.4.
    const struct { RoadRecipe road; std::vector<float> dashed; bool isSplit; } cases[] = {
        {{}, {-7.4f, -3.9f, 3.9f, 7.4f}, true},
        {{.lanes = 2, .lanesBack = 1, .laneWidth = 4}, {2.4f}, true},
        {{.lanes = 1, .lanesBack = 1, .middle = 0}, {0}, false},
        {{.lanes = 3, .lanesBack = 0, .middle = 0}, {-1.75f, 1.75f}, true},         // there lies its edge line
    };
    for (const auto& [road, dashed, isSplit] : cases)
    {
        CAPTURE(road.lanes);
        // The red of this ground is 0.5, about 127 of 255, so a value above 180 is paint.
        const Picture asphalt = PaintAsphalt(road, {0.5f, 0.4f, 0.3f});
        const auto isMarked = [&](float across, float along)
        {
            // The picture reaches from edge to edge and over 100 m: the middle of the road, at 0,
            // is at half its width.
            const int x = int((across / road.Edge() + 1) / 2 * float(asphalt.width));
            return PixelAt(asphalt, x, int(along / 100 * float(asphalt.height))).r > 180;
        };
        // A dash covers 3 to 7 m of each 10, and these places are 0.1 m inside its ends. From the
        // last dash of a piece, ending at 97, to the first of the next, at 103, is the same 6 m
        // gap as elsewhere, whichever way round the pieces are.
        for (const float along : {3.1f, 6.9f, 53.1f, 93.1f, 96.9f})
        {
            for (const float side : {1.0f, -1.0f})
                CHECK(isMarked(side * (road.LanesEnd() + 0.1f), along));
            for (const float across : dashed)
            {
                CHECK(isMarked(across, along));
                // Steps 0.2 m out over the nearer end of the dash: from 53.1 back to 52.9, from
                // 96.9 on to 97.1.
                CHECK_FALSE(isMarked(across, along + (std::fmod(along, 10) < 5 ? -0.2f : 0.2f)));
            }
            // Lanes are numbered from -lanesBack to lanes without a 0, which is therefore skipped.
            // The middle of a lane must be free of paint.
            for (int lane = -road.lanesBack; lane <= road.lanes; ++lane)
                CHECK_FALSE((lane != 0 && isMarked(road.LaneAt(lane), along)));
            CHECK(isMarked(road.LanesBegin() - 0.17f, along) == isSplit);
        }
    }
}

TEST_CASE("each level names a road, and no two are alike")
{
    const auto all = LoadResource<RoadRecipes>("Roads");
    std::set<std::tuple<int, int, float, float>> sections;
    for (const std::string& path : ListResources("Levels"))
    {
        CAPTURE(path);
        TrackData course;
        const auto json = ReadResource(path, {".json"});
        // A level is either plain JSON that reads as TrackData or something for LevelData. The
        // second is tried when the first fails, and value() throws if neither can read it.
        const bool isRead = json && FromPlainJson(*json, course);
        const std::string name = isRead ? course.road : LimitedTrack::LevelData::Load(path).value().road;
        REQUIRE(all->roads.contains(name));
        const RoadRecipe& road = all->roads.at(name);
        // emplace tells whether the section was new. Two levels that name the same road fail here
        // too, not just two roads of the same measures.
        CHECK_MESSAGE(sections.emplace(road.lanes, road.lanesBack, road.laneWidth, road.Edge()).second,
                      "another road in Roads.json has the same lanes and width");
    }
}

TEST_CASE("what stands by a road keeps its distance from the edge, and what stands over it reaches from side to side")
{
    ModelRecipes recipes;
    recipes.models = {{.name = "gantry", .isOverRoad = true, .bodies = {{.at = {14, 0, 0}, .isPaired = true}, {.size = {29, 1, 1}}}}};
    for (const float edge : {5.0f, 12.5f, 15.0f})
    {
        const Bounds bounds = MakeModels(recipes, edge).at("gantry").body->bounds();
        // The beam is drawn 29 m wide and so reaches 14.5 m, 2 m beyond an edge of 12.5. For other
        // roads that overhang stays and the width changes: with an edge of 5 m it has to end at 7.
        CHECK(bounds.Min().x == doctest::Approx(-edge - 2));
        CHECK(bounds.Max().x == doctest::Approx(edge + 2));
    }

    SeasonRecipe season{.road = {.lanes = 1, .lanesBack = 0, .middle = 0}, .groundAt = {-0.6f, 20}, .groundHeights = {-0.1f, 0}};
    season.models = {{.name = "post", .bodies = {{.isSolid = true}}}};
    season.pieces = {{.name = "piece", .things = {{.model = "post", .side = RoadSide::Both, .across = {1, 1}}}}};
    const Template piece = MakePiece(season, season.pieces[0], MakeSeasonParts(season));
    std::set<float> places;
    for (const LevelObjectCategory* thing : piece->GetAllInChildren<LevelObjectCategory>(true))
        if (thing->object().name == "post")
            places.insert(thing->transform().localPosition().x);
    // Compared without a tolerance, and the set must hold these two places and no third.
    CHECK(places == std::set<float>{-season.road.Edge() - 1, season.road.Edge() + 1});
}

TEST_CASE("a sign is painted the right way up, with holes and writing")
{
    const Color red{1, 0, 0}, blue{0, 0, 1};
    SignRecipe sign{.name = "test", .width = 64, .height = 64};
    // In the path y runs down, and the first outline goes beyond the sign at the left, the top and
    // the right. Both outlines turn the same way, so the small square stays open only if the
    // filling goes by even and odd crossings.
    sign.marks = {{.path = "M-8 -8H80V32H-8Z M8 8H16V16H8Z", .color = red},
                  {.text = "I", .at = {32, 48}, .height = 24, .color = blue}};
    const Picture picture = PaintSign(sign);
    // PixelAt counts from below: row 60 is 3 from the top, within the red, and row 52 is 11 from
    // the top, within the hole from 8 to 16.
    CHECK(PixelAt(picture, 40, 60) == Color32(red));
    CHECK(PixelAt(picture, 12, 52).a == 0);
    CHECK(PixelAt(picture, 32, 16) == Color32(blue));
    // The same row as the middle of the letter but beside it, where nothing was painted.
    CHECK(PixelAt(picture, 8, 16).a == 0);

    sign.marks = {{.path = "no path"}};
    CHECK_THROWS(PaintSign(sign));
}

TEST_CASE("every sign of the game can be painted")
{
    const auto paint = [](const ModelRecipes& recipes)
    {
        CHECK_FALSE(recipes.signs.empty());
        for (const SignRecipe& sign : recipes.signs)
        {
            const Picture picture = PaintSign(sign);
            // More than a fifth of the sign has to be fully opaque, so one that came out empty or
            // nearly so is caught.
            const auto painted = std::ranges::count_if(picture.pixels, [](Color32 pixel) { return pixel.a == 255; });
            CHECK_MESSAGE(painted > ptrdiff_t(picture.pixels.size() / 5), sign.name);

            // The sign is painted a second time without its writing. Where the outermost columns
            // of the two pictures differ, a letter has reached the side and may be cut off.
            SignRecipe blank = sign;                           // no letter may reach the edge
            std::erase_if(blank.marks, [](const SignMark& mark) { return !mark.text.empty(); });
            const Picture ground = PaintSign(blank);
            bool isCut = false;
            for (int y = 0; y < picture.height; ++y)
                for (const int x : {0, picture.width - 1})
                    isCut |= PixelAt(picture, x, y) != PixelAt(ground, x, y);
            CHECK_FALSE_MESSAGE(isCut, sign.name, " loses letters");
        }
    };
    for (const char* name : TrackSegmentList::seasonNames)
        paint(*LoadResource<SeasonRecipe>(std::string("Prefabs/TrackSegments/") + name));
    paint(*LoadResource<ModelRecipes>("Prefabs/Race/Gates"));
}

TEST_CASE("a suspension bridge of any length has its cables from tower to tower, and its hangers on the deck")
{
    constexpr float cable = 0.5f, half = pieceLength / 2;
    const auto season = LoadResource<SeasonRecipe>("Prefabs/TrackSegments/NewYork");
    struct End
    {
        float height = 0, rise = 0;                            // rise: on the way there
    };
    // Finds the main cable at one end of a piece, z being half or -half, and tells its height
    // there. Cables are known by their thickness, which the hangers do not share. If none reaches
    // the end, the height stays 0 and the check on left.height fails.
    const auto endOf = [&](std::string_view name, float z)
    {
        const ModelRecipe& model = *std::ranges::find(season->models, name, &ModelRecipe::name);
        // Multiplying by the sign of z makes the wanted end positive, so one comparison serves
        // both ends. The body may be drawn in either direction, and rise is reckoned towards the
        // joint in both cases.
        for (const BodyRecipe& body : model.bodies)
            if (body.to && body.size.x == cable && std::max(body.at.z * Sign(z), body.to->z * Sign(z)) == half)
                return body.to->z == z ? End{body.to->y, body.to->y - body.at.y} : End{body.at.y, body.at.y - body.to->y};
        return End();
    };
    using Names = std::pair<std::string, std::string>;
    // These are the joints that can occur from the tower to the middle of the span. As midspan
    // also fits itself, it can be repeated to give the bridge its length.
    for (const auto& [before, after] : {Names("anchorcable", "towercable"), {"towercable", "midspan"}, {"midspan", "midspan"}})
    {
        const End left = endOf(before, half), right = endOf(after, -half);
        CHECK(left.height > 0);
        CHECK(left.height == right.height);
        // If the cable climbs to the joint from both sides, the joint is its highest point, and
        // that needs a tower to carry it.
        CHECK_FALSE_MESSAGE((left.rise > 0 && right.rise > 0), "a peak without a tower between ", before, " and ", after);
    }
    for (const char* name : {"anchorcable", "towercable", "midspan"})
    {
        const ModelRecipe& model = *std::ranges::find(season->models, std::string_view(name), &ModelRecipe::name);
        CHECK(model.isBent);                                   // or the ends part where the deck curves
        // Hangers are the thinner bodies. Whichever of their ends is the lower one has to be no
        // more than 0.3 m beyond the edge of the road, or it would hang beside the deck.
        for (const BodyRecipe& body : model.bodies)
            if (body.to && body.size.x < cable)
                CHECK((body.at.y < body.to->y ? body.at : *body.to).x < drawnForEdge + 0.3f);
    }
}

TEST_CASE("a model shows its outside, also where it is mirrored")
{
    ModelRecipes recipes;
    for (const BodyShape shape : {BodyShape::Prism, BodyShape::Ball, BodyShape::Turned})
    {
        recipes.models = {{.name = "pair", .bodies = {{.shape = shape, .at = {5, 2, 0}, .profile = {{0.5f, 0}, {1, 0.5f}, {0, 1}}, .sides = 6,
                                                 .isPaired = true}}}};
        const Models models = MakeModels(recipes);
        const Mesh& mesh = *models.at("pair").body;
        // Makes sure that there is a mirrored copy at all, or the checks below would pass on the
        // right-hand body alone.
        CHECK(mesh.bounds().Min().x < -5);
        // Each three positions in a row are one triangle.
        for (size_t i = 0; i < mesh.positions.size(); i += 3)
        {
            const Vector3* corners = &mesh.positions[i];
            // Points from the middle of the body to the corner. The pair stands at x = 5 and -5,
            // and the middle is at 2 + 0.5 in height. Mirroring turns the order of the corners
            // round, so without a correction the cross product would point inwards on the left.
            const Vector3 outwards = corners[0] - Vector3(Sign(corners[0].x) * 5, 2.5f, 0);
            CHECK(Dot(Cross(corners[1] - corners[0], corners[2] - corners[0]), outwards) > 0);
            CHECK(Dot(mesh.normals[i], outwards) > 0);
        }
    }
    // Naming a sign that the recipes do not have is an error when the models are made, not a body
    // left blank.
    recipes.models[0].bodies[0].sign = "missing";
    CHECK_THROWS(MakeModels(recipes));
}

TEST_CASE("there is one landscape, and it stands around each camera that sees the sky")
{
    SceneObject& first = NewObject("first");
    first.Add<Landscape>();
    SceneObject& second = NewObject("second");
    second.Add<Landscape>();
    // The second one makes nothing of its own, so the shown object has to be looked for below the
    // first.
    CHECK(second.children().empty());
    const SceneObject& shown = *first.children().at(0);

    Camera& camera = NewObject("camera").Add<Camera>();
    camera.transform().SetPosition({900, 20, -700});
    camera.clearMode = ClearMode::Color;
    camera.Render();
    CHECK_FALSE(shown.activeSelf());
    camera.clearMode = ClearMode::Sky;
    camera.Render();
    CHECK(shown.activeSelf());
    CHECK(shown.transform().position() == camera.transform().position());
    // The clear mode is still Sky, so it is the tag that hides the landscape from this camera. The
    // choice is made anew at each Render, and what the last one left behind does not count.
    camera.object().tag = "Minimap";
    camera.Render();
    CHECK_FALSE(shown.activeSelf());
    UnloadAllScenes();
}
