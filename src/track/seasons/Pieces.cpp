/*
 * Assembles the template of a road piece from the recipes of a season and of the piece. The models
 * and paints that the pieces of a season share are made beforehand; a PieceMaker then adds the
 * lines for cars, the bent surfaces, their colliders and the things beside the road below one
 * object. Surfaces register with three levels of distance, which become a LodGroup once they are
 * filled, while things bring their own. Random numbers come from one sequence seeded with the
 * piece's name, so the order of the steps is part of the result.
 */
#include "track/seasons/Pieces.h"
#include "core/Layers.h"
#include "engine/Hash.h"
#include "engine/Random.h"
#include "engine/Resources.h"
#include "engine/physics/Physics.h"
#include "engine/render/MeshRenderer.h"
#include "render/Render.h"
#include "track/road/TrackItem.h"
#include "track/scenery/GivesWay.h"
#include "track/scenery/ObjectRandomView.h"
#include "track/scenery/Roadside.h"
#include "track/scenery/SceneParts.h"
#include "track/seasons/GroundCover.h"
#include "track/seasons/RoadSurface.h"
#include "track/seasons/Sheets.h"
#include "track/traffic/TrafficData.h"

namespace
{
constexpr float reachOfShadows = 62;           // metres from the road's edge
constexpr float headroom = 4.5f;               // metres; no lorry is higher
constexpr float carHeight = 1;                 // metres, of its bumpers and its bonnet

// In a mirrored piece signs must be read as well. Lamps, houses and cables turn with it.
bool FacesDriver(const ModelRecipe& model)
{
    return std::ranges::any_of(model.bodies, [](const BodyRecipe& body)
                               { return body.shape == BodyShape::Panel && !body.sign.empty() && body.turn.y == 0; });
}

// Lives for a single piece. It holds the season, the recipe, the models and the piece by
// reference, so they must outlast Make.
class PieceMaker
{
public:
    PieceMaker(const SeasonRecipe& season, const PieceRecipe& recipe, const SeasonParts& parts, SceneObject& piece)
        : m_season(season), m_recipe(recipe), m_models(parts.models), m_asphalt(parts.asphalt), m_piece(piece),
          m_ground(season, recipe), m_random(int(TextHash(recipe.name)))
    {
    }

    void Make()
    {
        // AddDetail copies the three levels, so it has to follow the steps that fill them; the
        // parameters come last because AddThings makes the variants that they list.
        AddLines();
        AddRoad();
        AddGround();
        AddRails();
        AddDetail();
        for (const ThingRecipe& thing : m_recipe.things)
            AddThings(thing);
        if (m_recipe.hasCommonThings)
            for (const ThingRecipe& thing : m_season.commonThings)
                AddThings(thing);
        AddCameraPoint();
        TrackItemGenParams& params = m_piece.Add<TrackItemGenParams>();
        params.canUseAtRasing = true;
        params.useAsBackSegment = m_recipe.useAsBackSegment;
        params.treeVariants = m_variants;
        params.roadside = m_season.roadside;
        params.middle = m_season.road.middleGround;
        params.language = m_season.language;
        params.roadEdge = m_season.road.Edge();
    }

private:
    // Lines that cars go by

    SceneObject& AddLine(const std::string& name, float x, bool backwards = false)
    {
        // Needs a rowLength that divides pieceLength, or the last point falls short of the end of
        // the piece.
        constexpr int rows = int(pieceLength / rowLength);
        std::vector<Vector3> points;
        // A backwards line has the same points from the far end to 0, so who follows it drives
        // towards -z.
        for (int i = 0; i <= rows; ++i)
            points.push_back({x, 0, rowLength * float(backwards ? rows - i : i)});
        SceneObject& line = NewObject(name, &m_piece);
        line.Add<TrackSpline>().SetLocalPoints(points);
        return line;
    }

    void AddLines()
    {
        const RoadRecipe& road = m_season.road;
        AddLine("trackspline", 0);
        AddLine("fwd_left_border", road.LanesBegin());
        AddLine("fwd_right_border", road.LanesEnd());
        AddLine("inv_left_border", -road.LanesEnd());
        AddLine("inv_right_border", road.LanesBackBegin());
        for (int k = 1; k <= road.lanes; ++k)
            AddLane(AddLine(fmt::format("lane_f_{}", k), road.LaneAt(k)), k, road.lanes);
        // Lanes are counted from 1 on either side; a negative number asks LaneAt for one of the
        // way back.
        for (int k = 1; k <= road.lanesBack; ++k)
            AddLane(AddLine(fmt::format("lane_r_{}", k), road.LaneAt(-k), true), k, road.lanesBack);
        NewObject("connect_point", &m_piece).transform().SetLocalPosition({0, 0, pieceLength});
    }

    void AddLane(SceneObject& line, int number, int lanesOfThatSide) const
    {
        TrackLane& lane = line.Add<TrackLane>();
        lane.width = m_season.road.laneWidth;
        // With one lane in a direction the lorries have to keep it, or they would find none.
        if (number == 1 && lanesOfThatSide > 1 && m_season.road.hasFastLane)
            lane.carGroups &= ~TrafficData::HeavyTrucks;
    }

    // What is bent

    void AddRoad()
    {
        const float reach = m_season.road.Edge() * 1.2f;       // shadows fade out at the sides of a map
        MeshRenderer& road = *AddShaded(MakeRoad(m_season.road), m_asphalt, {&m_close, &m_near}, reach, m_piece);
        road.receivesShadow = true;
        AddShaded(MakeFarRoad(m_season.road), m_asphalt, {&m_far}, reach, road.object());
        AddCollider("road_col", MakeFeltRoad(m_season.road), LayerRoad);
        if (m_season.road.middleColor)
            AddCollider("middle_col", MakeFeltMiddle(m_season.road), LayerRoad);
    }

    void AddGround()
    {
        // The same cliffs are felt and seen: they are drawn once and appended to the collider's
        // mesh before it is handed over.
        const auto felt = m_ground.MakeFelt(), cliffs = m_ground.MakeCliffs(m_random);
        felt->Append(*cliffs, Matrix4(1));     // they jut out of the slope by as much as a car is wide
        AddCollider("roadside_col", felt, LayerRoad);
        const float reach = m_season.road.Edge() + reachOfShadows;
        MeshRenderer& ground = *AddShaded(m_ground.MakeSeen(groundStep), GroundPaint(), {&m_close, &m_near}, reach, m_piece);
        ground.receivesShadow = true;
        AddShaded(m_ground.MakeSeen(pieceLength / 4), GroundPaint(), {&m_far}, reach, ground.object());
        AddMesh(cliffs, RoadsidePaint(), {&m_close, &m_near});
        if (m_recipe.water != 0)
        {
            AddMesh(m_ground.MakeWater(), std::make_shared<Material>("Water"), {});
            AddCollider("water_col", m_ground.MakeFeltWater(), LayerRoad);
        }

        const auto grass = NewMesh("grass"), strips = NewMesh("strips"), wires = NewMesh("wires");
        for (const GrassRecipe& kind : m_season.grass)
            AddGrass(*grass, kind, m_ground, m_random);
        const auto add = [&](const StripRecipe& strip)
        {
            AddStrips(strip.sag > 0 ? *wires : *strips, strip, m_ground, m_random);
            for (const float side : {1.0f, -1.0f})
                if (strip.isSolid && IsOn(strip.side, side))
                    AddCollider("strip_col", MakeFeltStrip(strip, m_ground, side), LayerRails);
        };
        std::ranges::for_each(m_recipe.strips, add);
        if (m_recipe.hasCommonThings)
            std::ranges::for_each(m_season.commonStrips, add);
        if (const RoadRecipe& road = m_season.road; road.middleHedge)
        {
            // AddStrips counts from the road's edge and adds it again: with an edge of 10 m and
            // lanes that begin at 1 and -1, this is -10 and the hedge stands at 0.
            const float across = (road.LanesBegin() + road.LanesBackBegin()) / 2 - road.Edge();
            add({.from = {across, 0}, .to = {across, pieceLength}, .steps = 34,
                 .outline = {{-1.2f, -0.1f}, {-0.9f, 0.26f}, {0, 0.32f}, {0.9f, 0.26f}, {1.2f, -0.1f}},
                 .rough = 0.2f, .color = {0.1f, 0.17f, 0.08f}, .topColor = road.middleHedge});
        }
        // Handed over only now, since AddMesh drops a mesh that is still empty.
        AddShaded(grass, GroundPaint(), {&m_close}, reach, ground.object());
        AddMesh(strips, RoadsidePaint(), {&m_close, &m_near});
        AddMesh(wires, ShadowlessPaint(), {&m_close});         // too thin for a shadow
    }

    void AddRails()
    {
        const auto rails = NewMesh("rails"), farRails = NewMesh("far rails");
        for (const auto& [ownKind, side] : {std::pair(m_recipe.rightRail, 1.0f), std::pair(m_recipe.leftRail, -1.0f)})
        {
            // None in a piece means the rail of the season, not that there is no rail; only None
            // in both leaves the side open.
            const RailKind kind = ownKind == RailKind::None ? m_season.road.rail : ownKind;
            if (kind == RailKind::None)
                continue;
            AddRail(*rails, m_season.road, kind, side);
            AddFarRail(*farRails, m_season.road, kind, side);
            AddCollider("rail_col", MakeFeltRail(m_season.road, kind, side), LayerRails);
            const float x = RailPlace(kind) + 0.15f;
            const RoadSide roadSide = side > 0 ? RoadSide::Right : RoadSide::Left;
            // Posts are things, so the season needs a model 'railpost' for any rail but a parapet,
            // or AddThings throws. They stand 15 cm further out than RailPlace says.
            if (kind != RailKind::Parapet)
                AddThings({.model = "railpost", .count = 21, .inRow = true, .side = roadSide, .across = {x, x},
                           .along = {-2.4f, pieceLength + 2.4f}});
        }
        AddMesh(rails, RoadsidePaint(), {&m_close});
        AddMesh(farRails, RoadsidePaint(), {&m_near, &m_far});
    }

    void AddDetail()
    {
        SceneObject& detail = NewObject("detail", &m_piece);   // in the middle, from where the distance counts
        detail.transform().SetLocalPosition({0, 0, pieceLength / 2});
        detail.Add<LevelObjectCategory>();
        LodGroup& lod = detail.Add<LodGroup>();
        lod.size = pieceLength;
        // The levels are copied: a renderer added to m_close, m_near or m_far after this would not
        // belong to the group.
        lod.levels = {m_close, m_near, m_far};
    }

    // High over the shoulder where pieces join: no bridge or arch stands there.
    void AddCameraPoint()
    {
        SceneObject& point = NewObject(cameraPointTag, &m_piece);
        point.tag = cameraPointTag;
        point.transform().SetLocalPosition({m_season.road.LanesEnd(), 4.5f, 4});
        point.Add<ttGizmoView>();
    }

    // In no level it is always seen. Null for an empty mesh.
    MeshRenderer* AddMesh(const std::shared_ptr<Mesh>& mesh, std::shared_ptr<const Material> paint,
                          const std::vector<LodGroup::Level*>& levels)
    {
        if (mesh->positions.empty())
            return nullptr;
        mesh->Changed();
        MeshRenderer& renderer = NewObject(mesh->name, &m_piece).Add<MeshRenderer>();
        renderer.mesh = mesh;
        renderer.materials = {std::move(paint)};
        for (LodGroup::Level* level : levels)
            level->renderers.push_back(renderer);
        return &renderer;
    }

    // What shadows fall on. Below a renderer that receives them, it shows the map of that one.
    MeshRenderer* AddShaded(const std::shared_ptr<Mesh>& mesh, std::shared_ptr<const Material> paint,
                            const std::vector<LodGroup::Level*>& levels, float reach, SceneObject& parent)
    {
        LayOutShadowMap(*mesh, reach);
        MeshRenderer* renderer = AddMesh(mesh, std::move(paint), levels);
        if (!renderer)
            return nullptr;
        renderer->castsShadow = false;
        renderer->object().SetParent(&parent, false);
        return renderer;
    }

    void AddCollider(const char* name, const std::shared_ptr<Mesh>& mesh, int layer)
    {
        mesh->Changed();
        SceneObject& object = NewObject(name, &m_piece);
        object.SetLayer(layer);
        object.Add<MeshCollider>().mesh = mesh;
    }

    // What stands there and is moved as a whole

    float Draw(RangeF range) { return range.GetRandom(m_random); }

    void AddThings(const ThingRecipe& recipe)
    {
        const auto model = m_models.find(recipe.model);
        if (model == m_models.end())
            throw std::runtime_error(fmt::format("Road piece {}: its season has no model '{}'", m_recipe.name, recipe.model));
        // The count holds for each side. In a row, each thing gets the middle of its part: of
        // four, the shares are 0.125, 0.375, 0.625 and 0.875.
        for (const float side : {1.0f, -1.0f})
            if (IsOn(recipe.side, side))
                for (int i = 0; i < recipe.count; ++i)
                    AddOneOf(recipe, model->second, side, (float(i) + 0.5f) / float(recipe.count));
    }

    void AddOneOf(const ThingRecipe& recipe, const Model& model, float side, float share)
    {
        const float z = recipe.inRow ? recipe.along.min + share * recipe.along.GetSize() : Draw(recipe.along);
        const float away = Draw(recipe.across), size = Draw(recipe.size);
        // What spans the road stands in its middle. Its `away` was drawn all the same, so the
        // draws that follow do not shift.
        const float across = model.recipe->isOverRoad ? 0 : (m_season.road.Edge() + away) * side;
        // On the left a turn of 0 becomes 180: a panel that faces -z on the right faces +z there,
        // towards who comes the other way.
        const float turn = recipe.turnsFreely ? Draw({0, 360}) : side > 0 ? recipe.turn : 180 - recipe.turn;
        // Only things that turn freely keep off bare ground, so fewer of them than the count may
        // stand there; others stand where the recipe puts them.
        if (recipe.turnsFreely && m_ground.IsBareAt(across, z))
            return;
        SceneObject& thing = NewObject(model.recipe->name, recipe.variant > 0 ? &Variant(recipe.variant) : &m_piece);
        const bool isOnBridge = m_recipe.isBridge && std::abs(across) < m_season.road.Edge() + 0.5f;
        // Near the road a bridge carries things at the height of the road, 0, rather than at that
        // of the ground below.
        const float height = isOnBridge ? 0 : m_ground.FloatingHeightAt(across, z);
        thing.transform().SetLocalPose({across, height - 0.05f, z}, Euler(0, turn, 0));
        thing.transform().SetLocalScale({size, size, size});
        // Needs the pose and the scale from above, since it measures each foot through them.
        if (!isOnBridge && !model.recipe->isOverRoad)
            SinkIntoSlope(model, thing);
        AddPart("Prefabs/Lights/", model.recipe->nightLight, model.recipe->nightLightAt, thing);
        AddPart("Prefabs/Smoke/", model.recipe->smoke, model.recipe->smokeAt, thing);
        const Color tint = recipe.tints.empty() ? Color() : recipe.tints[size_t(m_random.Next(int(recipe.tints.size())))];
        // What is left to chance, shines or has a category is built as a template that the piece
        // refers to, and goes no further here: MakeSolid is not called for it.
        if (recipe.chance < 100 || model.recipe->isLight || model.recipe->category != LevelObjectCategoryType::NotSet)
            return LeaveToChance(model, recipe.chance, tint, thing);
        if (!model.recipe->isBent)
            thing.Add<LevelObjectCategory>().turnsWithPiece = !FacesDriver(*model.recipe);
        // Tint colours the renderers that ShowModel adds, so it has to follow.
        ShowModel(model, thing);
        Tint(thing, tint);
        LetGiveWay(model, thing);
        MakeSolid(model, thing);
    }

    // As deep as its downhill side needs.
    void SinkIntoSlope(const Model& model, SceneObject& thing) const
    {
        constexpr float steeper = 2;           // inside of a bend the land is drawn together
        const Vector3 place = thing.transform().localPosition();
        // Starts from the present height and takes the lowest, so a thing sinks and never rises;
        // without feet it stays.
        float height = place.y;
        for (const Vector3& foot : model.feet)
        {
            const Vector3 corner = thing.transform().PointToWorld(foot);
            // A foot 1.5 m to the side is measured as if it were 3 m away. Subtracting its own
            // height above the origin gives the height at which the origin puts that foot on the
            // ground.
            const float across = place.x + (corner.x - place.x) * steeper;
            height = std::min(height, m_ground.FloatingHeightAt(across, corner.z) - (corner.y - place.y));
        }
        thing.transform().SetLocalPosition({place.x, height, place.z});
    }

    SceneObject& Variant(int number)           // counted from 1
    {
        // Makes the missing ones before it too: if 3 is asked for first, 1 and 2 arise empty, so
        // that number - 1 is the right index.
        while (int(m_variants.size()) < number)
            m_variants.emplace_back(NewObject(fmt::format("variant {}", m_variants.size() + 1), &m_piece));
        return *m_variants[size_t(number) - 1];
    }

    static void AddPart(const std::string& folder, const std::string& name, Vector3 at, SceneObject& thing)
    {
        if (name.empty())
            return;
        SceneObject& part = NewObject(name, &thing);
        part.transform().SetLocalPosition(at);
        ttGizmoRef& view = part.Add<ttGizmoRef>();
        view.prefab = LoadResource<SceneObject>(folder + name);
    }

    static void Tint(const SceneObject& thing, const Color& tint)
    {
        // Set on each renderer, not on the materials, which all copies of a model share.
        if (tint != Color())
            for (MeshRenderer* renderer : thing.GetAllInChildren<MeshRenderer>(true))
                for (size_t slot = 0; slot < renderer->materials.size(); ++slot)
                    renderer->Properties(int(slot)).SetColor("_Color", tint);
    }

    static void LeaveToChance(const Model& model, float chance, const Color& tint, SceneObject& place)
    {
        // Lives on the heap behind a reference, so it is made once and is not destroyed when the
        // program ends.
        static const auto& shining = *new std::shared_ptr<const Material>(std::make_shared<Material>("Plain"));
        Template thing = NewTemplate(model.recipe->name);
        thing->Add<LevelObjectCategory>().category = model.recipe->category;
        ShowModel(model, *thing);
        Tint(*thing, tint);
        LetGiveWay(model, *thing);
        if (model.recipe->isLight)
        {
            thing->Add<DayNightSwitcher>();
            thing->Get<MeshRenderer>()->materials = {shining};
        }
        ttGizmoRef& view = place.Add<ttGizmoRef>();
        view.prefab = std::move(thing);
        view.randomPercent = chance;
        view.enableDirectionMirroring = !FacesDriver(*model.recipe);
    }

    static void LetGiveWay(const Model& model, SceneObject& thing)
    {
        if (model.recipe->touched != Touched::Falls && model.recipe->touched != Touched::Runs)
            return;
        GivesWay& part = thing.Add<GivesWay>();
        part.runs = model.recipe->touched == Touched::Runs;
        // Only the near body counts here, not the rotor. Something low is still treated as half a
        // metre high.
        part.foot = LowPart(*model.body);
        part.height = std::max(model.body->bounds().Max().y, 0.5f);
    }

    // All of it that a car could touch.
    static Bounds LowPart(const Mesh& body)
    {
        std::optional<Bounds> low;
        for (const Vector3& point : body.positions)
            if (point.y < carHeight + 0.3f)
                low ? low->Add(point) : void(low = Bounds{point, {}});
        // Throws when no corner lies below 1.3 m; what falls, runs or stops must reach that low.
        return low.value();
    }

    void MakeSolid(const Model& model, SceneObject& thing) const
    {
        const ModelRecipe& recipe = *model.recipe;
        // One box for the whole model; the solid bodies are not looked at in this case.
        if (recipe.touched == Touched::Stops)
        {
            const Bounds low = LowPart(*model.body);
            BoxCollider& box = thing.Add<BoxCollider>();
            box.center = low.center;
            box.size = low.extents * 2.0f;
            return WarnDrivers(box, thing);
        }
        for (const BodyRecipe& body : recipe.bodies)
            for (int i = 0; body.isSolid && i < body.count * (body.isPaired ? 2 : 1); ++i)
            {
                BoxCollider& box = thing.Add<BoxCollider>();
                // A paired body has its copies twice: at a count of 3, i from 3 to 5 repeats steps
                // 0 to 2 with x turned over.
                box.center = body.at + body.step * float(i % body.count) + Up * (body.size.y / 2);
                box.center.x *= i < body.count ? 1.0f : -1.0f;
                box.size = body.size;
                // A body 4 m high on the ground, with a top of 0.5, is touched at a quarter of its
                // height: the factor is 0.875. What starts above 1 m keeps the width of its foot.
                // The height must not be 0.
                const float hit = Clamp01((carHeight - body.at.y) / body.size.y);          // where a car touches what grows narrower upwards
                box.size.x *= Lerp(1.0f, std::min(body.top.x, 1.0f), hit);
                box.size.z *= Lerp(1.0f, std::min(body.top.y, 1.0f), hit);
                if (recipe.isOverRoad)
                {
                    // Each edge is spread by itself, as AddTriangle does with corners, so the box
                    // fits the mesh. It holds because such a thing stands at x = 0.
                    const float left = SpreadOver(m_season.road.Edge(), box.center.x - box.size.x / 2);
                    const float right = SpreadOver(m_season.road.Edge(), box.center.x + box.size.x / 2);
                    box.center.x = (left + right) / 2;
                    box.size.x = right - left;
                }
                WarnDrivers(box, thing);
            }
    }

    void WarnDrivers(const BoxCollider& box, SceneObject& thing) const         // who would not see that it stands on the road
    {
        // Only the middle of the underside counts: a box whose middle lies beyond the edge, or
        // whose foot is 4.5 m up or more, gets no obstacle.
        const Vector3 foot = thing.transform().PointToWorld(box.center - Up * (box.size.y / 2));
        if (std::abs(foot.x) >= m_season.road.Edge() || foot.y >= headroom)
            return;
        // As a child of the thing it shares its coordinates, so centre and size can be copied as
        // they are. The prefab must have a BoxCollider.
        SceneObject& obstacle = Instantiate(*LoadResource<SceneObject>("Prefabs/Race/Obstacle"), &thing);
        BoxCollider& bounds = *obstacle.Get<BoxCollider>();
        bounds.center = box.center;
        bounds.size = box.size;
    }

    const SeasonRecipe& m_season;
    const PieceRecipe& m_recipe;
    const Models& m_models;
    std::shared_ptr<const Material> m_asphalt;
    SceneObject& m_piece;
    PieceGround m_ground;
    RandomSequence m_random;
    std::vector<Ref<SceneObject>> m_variants;
    LodGroup::Level m_close{0.62f}, m_near{0.29f}, m_far{0};   // up to about 140 m, up to 300 m, beyond
};
}

SeasonParts MakeSeasonParts(const SeasonRecipe& season)
{
    // Shared, because the models point into it: it has to live as long as they do, so it is
    // returned along with them.
    auto recipes = std::make_shared<ModelRecipes>();
    if (!season.modelsFrom.empty())
    {
        // The lender's recipes are copied, so the additions below leave the loaded season alone.
        // If the lender itself borrows models, those are not fetched.
        const auto lender = LoadResource<SeasonRecipe>("Prefabs/TrackSegments/" + season.modelsFrom);
        if (!lender)
            throw std::runtime_error(fmt::format("There is no season '{}' to take models from", season.modelsFrom));
        *recipes = *lender;
    }
    recipes->signs.insert(recipes->signs.end(), season.signs.begin(), season.signs.end());     // of equal names the last one counts
    recipes->models.insert(recipes->models.end(), season.models.begin(), season.models.end());
    // The recipes must not grow after this, or the models' pointers into the vector would dangle.
    return {recipes, MakeModels(*recipes, season.road.Edge()), MakeRoadPaint(season)};
}

Template MakePiece(const SeasonRecipe& season, const PieceRecipe& recipe, const SeasonParts& parts)
{
    Template piece = NewTemplate(recipe.name);
    PieceMaker(season, recipe, parts, *piece).Make();
    return piece;
}
