#include "track/seasons/Pieces.h"
#include "core/Layers.h"
#include "engine/Hash.h"
#include "engine/Random.h"
#include "engine/physics/Physics.h"
#include "engine/render/MeshRenderer.h"
#include "track/Roadside.h"
#include "track/TrackItem.h"

namespace
{
constexpr float pieceLength = 100;
constexpr float rowLength = 5;                 // bending only moves points, so there must be enough of them
constexpr float groundStep = 10;
constexpr float reachOfCars = 45;              // metres from the middle; what stands further out need not be solid

// The same at both ends of a piece, so that colours and humps go on from one to the next.
float EndlessNoise(float x, float z)
{
    return Lerp(SmoothNoise(x, z), SmoothNoise(x, z - pieceLength * 0.05f), SmoothStep(0, 1, z / (pieceLength * 0.05f)));
}

Color Shade(const Color& color, float brightness)
{
    return {color.r * brightness, color.g * brightness, color.b * brightness, 1};
}

// A band of quads between rows and columns. `at` gives a corner, `paint` its colour.
template<class At, class Paint>
void AddSheet(Mesh& mesh, int columns, int rows, At at, Paint paint)
{
    const uint32_t first = uint32_t(mesh.positions.size()), width = uint32_t(columns);
    for (int row = 0; row < rows; ++row)
        for (int column = 0; column < columns; ++column)
        {
            mesh.positions.push_back(at(column, row));
            mesh.colors.push_back(paint(column, row));
            const Vector3 along = at(column, row + 1) - at(column, row - 1), across = at(column + 1, row) - at(column - 1, row);
            mesh.normals.push_back(Normalize(Cross(along, across)));
        }
    for (uint32_t row = 0; row + 1 < uint32_t(rows); ++row)
        for (uint32_t column = 0; column + 1 < width; ++column)
        {
            const uint32_t i = first + row * width + column;
            mesh.subMeshes[0].insert(mesh.subMeshes[0].end(), {i, i + width, i + width + 1, i, i + width + 1, i + 1});
        }
}

// Clockwise, seen from its front.
void AddQuad(Mesh& mesh, Vector3 a, Vector3 b, Vector3 c, Vector3 d, Color32 color)
{
    const uint32_t first = uint32_t(mesh.positions.size());
    mesh.positions.insert(mesh.positions.end(), {a, b, c, d});
    mesh.normals.insert(mesh.normals.end(), 4, Normalize(Cross(b - a, d - a)));
    mesh.colors.insert(mesh.colors.end(), 4, color);
    mesh.subMeshes[0].insert(mesh.subMeshes[0].end(), {first, first + 1, first + 2, first, first + 2, first + 3});
}

std::shared_ptr<Mesh> NewMesh(const char* name)
{
    auto mesh = std::make_shared<Mesh>();
    mesh->name = name;
    mesh->subMeshes.resize(1);
    return mesh;
}

class PieceMaker
{
public:
    PieceMaker(const SeasonRecipe& season, const PieceRecipe& recipe, const Models& models, SceneObject& piece)
        : m_season(season), m_road(season.road), m_recipe(recipe), m_models(models), m_piece(piece), m_random(int(TextHash(recipe.name)))
    {
    }

    void Make()
    {
        AddLines();
        AddRoad();
        AddGround();
        if (m_recipe.water != 0)
            AddWater();
        AddRail(m_recipe.rightRail, 1);
        AddRail(m_recipe.leftRail, -1);
        for (const ThingRecipe& thing : m_recipe.things)
            AddThings(thing);
        if (m_recipe.hasCommonThings)
            for (const ThingRecipe& thing : m_season.commonThings)
                AddThings(thing);
        m_piece.Add<TrackItemGenParams>().canUseAtRasing = true;
    }

private:
    // Lines that cars go by

    SceneObject& AddLine(const std::string& name, float x, bool backwards = false)
    {
        constexpr int rows = int(pieceLength / rowLength);
        std::vector<Vector3> points;
        for (int i = 0; i <= rows; ++i)
            points.push_back({x, 0, rowLength * float(backwards ? rows - i : i)});
        SceneObject& line = NewObject(name, &m_piece);
        line.Add<TrackSpline>().SetLocalPoints(points);
        return line;
    }

    void AddLines()
    {
        AddLine("trackspline", 0);
        AddLine("fwd_left_border", m_road.middle);
        AddLine("fwd_right_border", m_road.LanesEnd());
        AddLine("inv_left_border", -m_road.LanesEnd());
        AddLine("inv_right_border", -m_road.middle);
        for (int k = 1; k <= m_road.lanes; ++k)
        {
            const float x = m_road.middle + m_road.laneWidth * (float(k) - 0.5f);
            AddLine(fmt::format("lane_f_{}", k), x).Add<TrackLane>().width = m_road.laneWidth;
            AddLine(fmt::format("lane_r_{}", k), -x, true).Add<TrackLane>().width = m_road.laneWidth;
        }
        NewObject("connect_point", &m_piece).transform().SetLocalPosition({0, 0, pieceLength});
    }

    // The road: bands side by side, each in its own colour, so that markings never flicker

    void AddBand(Mesh& mesh, float from, float to, float step, const Color& color) const
    {
        const auto at = [&](int column, int row) { return Vector3(column > 0 ? to : from, 0, float(row) * step); };
        const auto paint = [&](int column, int row) -> Color32
        {
            const float wear = 0.94f + 0.12f * EndlessNoise((column > 0 ? to : from) * 0.35f, float(row) * step * 0.05f);
            return Shade(color, wear);
        };
        AddSheet(mesh, 2, int(pieceLength / step) + 1, at, paint);
    }

    void AddDashes(Mesh& mesh, float from, float to) const
    {
        for (int i = 0; i < int(pieceLength / rowLength); ++i)
        {
            const auto at = [&](int column, int row) { return Vector3(column > 0 ? to : from, 0, float(i + row) * rowLength); };
            AddSheet(mesh, 2, 2, at, [&](int, int) -> Color32 { return i % 2 ? m_road.asphalt : m_road.line; });
        }
    }

    // A lane's asphalt, mended here and there: at speed the patches fly by.
    void AddLane(Mesh& mesh, float from, float to)
    {
        constexpr int patches = 12;            // one in so many rows
        for (int i = 0; i < int(pieceLength / rowLength); ++i)
        {
            const float tone = m_random.Next(patches) == 0 ? 0.88f : 0.97f + 0.06f * float(m_random.NextDouble());
            const auto at = [&](int column, int row) { return Vector3(column > 0 ? to : from, 0, float(i + row) * rowLength); };
            AddSheet(mesh, 2, 2, at, [&](int, int) -> Color32 { return Shade(m_road.asphalt, tone); });
        }
    }

    void AddRoad()
    {
        constexpr float dash = 0.14f, edgeLine = 0.18f, middleLine = 0.14f;
        const float end = m_road.LanesEnd(), edge = m_road.Edge(), middle = m_road.middle;
        const auto near = NewMesh("road"), far = NewMesh("far road"), felt = NewMesh("road surface");
        AddBand(*near, -middle + middleLine, middle - middleLine, rowLength, m_road.asphalt);
        for (const float side : {-1.0f, 1.0f})
        {
            const auto band = [&](Mesh& mesh, float from, float to, float step, const Color& color)
            {
                AddBand(mesh, side > 0 ? from : -to, side > 0 ? to : -from, step, color);
            };
            band(*near, middle - middleLine, middle, rowLength, m_road.middleLine);
            for (int k = 1; k <= m_road.lanes; ++k)
            {
                const float from = middle + m_road.laneWidth * float(k - 1) + (k > 1 ? dash / 2 : 0);
                const float to = middle + m_road.laneWidth * float(k) - (k < m_road.lanes ? dash / 2 : 0);
                AddLane(*near, side > 0 ? from : -to, side > 0 ? to : -from);
                if (k < m_road.lanes)
                    AddDashes(*near, side > 0 ? to : -to - dash, side > 0 ? to + dash : -to);
            }
            for (const auto& [mesh, step] : {std::pair(near, rowLength), std::pair(far, rowLength * 2)})
            {
                band(*mesh, end, end + edgeLine, step, m_road.line);
                band(*mesh, end + edgeLine, edge, step, m_road.shoulderColor);
            }
            band(*far, middle / 2, end, rowLength * 2, m_road.asphalt);
        }
        AddBand(*far, -middle / 2, middle / 2, rowLength * 2, m_road.middleLine);
        AddBand(*felt, -edge, edge, rowLength, m_road.asphalt);
        m_near.push_back(AddMesh(near));
        m_far.push_back(AddMesh(far));
        AddCollider("road_col", felt, LayerRoad);
        AddDetail();
    }

    // The ground

    float FeatureAt(float z) const             // 0 where pieces join
    {
        return SmoothStep(0, 1, z / 22) * SmoothStep(0, 1, (pieceLength - z) / 22);
    }

    // Columns count from the road's edge outwards; beyond the last one the ground goes on as it was.
    float GroundHeight(int column, float z, int side) const
    {
        const std::vector<float>& heights = m_season.groundHeights;
        const std::vector<float>& feature = side > 0 ? m_recipe.right : m_recipe.left;
        const size_t i = size_t(std::clamp(column, 0, int(heights.size()) - 1));
        const float own = i < feature.size() ? feature[i] : 0;
        const float away = m_season.groundAt[i];
        const float humps = (SmoothNoise(away * 0.06f + 7 * float(side), z * 0.07f) - 0.5f) * 2 * m_recipe.roughness * Clamp01((away - 2) / 12);
        return heights[i] + (own + humps * (1 + std::abs(own) * 0.3f)) * FeatureAt(z);
    }

    // Cliffs are not cut with a ruler.
    float Crag(int column, float z, int side) const
    {
        const std::vector<float>& feature = side > 0 ? m_recipe.right : m_recipe.left;
        if (column < 1 || column >= int(feature.size()) || feature[size_t(column)] - feature[size_t(column) - 1] < 3)
            return 0;
        return (SmoothNoise(float(column) * 9.7f + 31 * float(side), z * 0.13f) - 0.3f) * 4 * FeatureAt(z);
    }

    Color GroundColor(float away, float height, float slope, float z, int side) const
    {
        const float patches = EndlessNoise(away * 0.05f + 3 * float(side), z * 0.05f);
        Color color = LerpUnclamped(m_season.ground, m_season.groundPatches, SmoothStep(0, 1, (patches - 0.3f) / 0.4f));
        color = Lerp(m_season.verge, color, (away - 1) / 6);
        const float band = std::sin(height * 2.1f) > 0 ? 1.0f : 0.0f;
        return Lerp(color, Lerp(m_season.rock, m_season.rockBands, band), (slope - 0.35f) / 0.3f);
    }

    void AddGround()
    {
        constexpr float step = groundStep;
        const auto mesh = NewMesh("ground");
        const int columns = int(m_season.groundAt.size());
        for (const int side : {1, -1})
        {
            const auto column = [&](int i) { return side > 0 ? i : columns - 1 - i; };
            const auto at = [&](int i, int row)
            {
                const int c = std::clamp(column(i), -1, columns);
                const float away = c < 0 ? m_season.groundAt[0] - 1 : c < columns ? m_season.groundAt[size_t(c)] : m_season.groundAt.back() + 10;
                const float z = float(row) * step;
                return Vector3(float(side) * (m_road.Edge() + away + Crag(c, z, side)), GroundHeight(c, z, side), z);
            };
            const auto paint = [&](int i, int row) -> Color32
            {
                const Vector3 here = at(i, row), before = at(i - 1, row), after = at(i + 1, row);
                const float slope = std::abs(after.y - before.y) / std::max(std::abs(after.x - before.x), 0.1f);
                return GroundColor(m_season.groundAt[size_t(column(i))], here.y, slope, here.z, side);
            };
            AddSheet(*mesh, columns, int(pieceLength / step) + 1, at, paint);
        }
        if (m_recipe.isBridge)
            AddBelowBridge(*mesh, step);
        AddCollider("roadside_col", mesh, LayerRoad);
        const auto seen = std::make_shared<Mesh>(*mesh);
        for (const int side : {1, -1})
            for (int column = 1; column < columns; ++column)
                if (IsCliff(column, side))
                    AddRocks(*seen, column, side);
        AddMesh(seen);
    }

    bool IsCliff(int column, int side) const   // between this column and the one before
    {
        const std::vector<float>& feature = side > 0 ? m_recipe.right : m_recipe.left;
        return column < int(feature.size()) && feature[size_t(column)] - feature[size_t(column) - 1] >= 3 &&
               m_season.groundAt[size_t(column)] - m_season.groundAt[size_t(column) - 1] < 4;
    }

    // Layers of rock before a cliff: each slab has a face and a colour of its own.
    void AddRocks(Mesh& mesh, int column, int side)
    {
        constexpr int layers = 4;
        const auto corner = [&](float z, float share)
        {
            const auto point = [&](int c)
            {
                return Vector3(m_road.Edge() + m_season.groundAt[size_t(c)] + Crag(c, z, side), GroundHeight(c, z, side), z);
            };
            Vector3 place = LerpUnclamped(point(column - 1), point(column), share);
            place.x *= float(side);
            return place;
        };
        for (float z = groundStep; z < pieceLength - groundStep; z += groundStep)
            for (int layer = 0; layer < layers; ++layer)
            {
                const float low = float(layer) / layers, high = float(layer + 1) / layers;
                const float stands = (layer % 2 ? 0.25f : 0.7f) + 0.5f * float(m_random.NextDouble());
                const Vector3 out(-float(side) * stands, 0, 0);
                const Color color = Shade(layer % 2 ? m_season.rockBands : m_season.rock, 0.9f + 0.2f * float(m_random.NextDouble()));
                const Vector3 a = corner(z, low) + out, b = corner(z + groundStep, low) + out;
                const Vector3 c = corner(z + groundStep, high) + out, d = corner(z, high) + out;
                if (side > 0)
                    AddQuad(mesh, a, b, c, d, color);
                else
                    AddQuad(mesh, b, a, d, c, color);
                const Vector3 back(float(side) * 1.2f, 0.1f, 0);               // its upper side
                if (side > 0)
                    AddQuad(mesh, d, c, c + back, d + back, Shade(color, 1.08f));
                else
                    AddQuad(mesh, c, d, d + back, c + back, Shade(color, 1.08f));
            }
    }

    void AddBelowBridge(Mesh& mesh, float step) const
    {
        const float edge = m_road.Edge() + m_season.groundAt[0];
        const auto bed = [&](int column, int row)
        {
            return Vector3(column > 0 ? edge : -edge, GroundHeight(0, float(row) * step, column > 0 ? 1 : -1) - 0.05f, float(row) * step);
        };
        AddSheet(mesh, 2, int(pieceLength / step) + 1, bed, [&](int, int) -> Color32 { return Shade(m_season.ground, 0.6f); });
    }

    void AddWater()
    {
        constexpr float step = rowLength * 4;
        const auto mesh = NewMesh("water");
        const float reach = m_road.Edge() + m_season.groundAt.back();
        for (const int side : {1, -1})
        {
            const auto at = [&](int column, int row)
            {
                const float across = (column > 0) == (side > 0) ? reach : m_recipe.isBridge ? 0 : m_road.Edge();
                return Vector3(across * float(side), m_recipe.water, float(row) * step);
            };
            const auto paint = [&](int column, int) -> Color32 { return Shade(m_season.water, (column > 0) == (side > 0) ? 1.15f : 0.8f); };
            AddSheet(*mesh, 2, int(pieceLength / step) + 1, at, paint);
        }
        AddMesh(mesh);
    }

    // Rails

    void AddRail(RailKind kind, int side)
    {
        if (kind == RailKind::None)
            return;
        const bool isWall = kind == RailKind::Parapet;
        const float x = m_road.Edge() + (isWall ? -0.1f : 0.3f), thick = isWall ? 0.35f : 0.12f;
        const float foot = isWall ? -1.2f : 0.42f, top = isWall ? 0.95f : 0.76f;
        const Color color = isWall ? Color{0.72f, 0.69f, 0.63f, 1} : Color{0.7f, 0.72f, 0.74f, 1};
        const Vector2 outline[] = {{x, foot}, {x, top}, {x + thick, top}, {x + thick, foot}};
        const auto mesh = NewMesh("rail");
        for (int face = 0; face < 3; ++face)   // towards the road, top, away from it
        {
            const auto at = [&](int column, int row)
            {
                const Vector2 low = outline[side > 0 ? face : face + 1], high = outline[side > 0 ? face + 1 : face];
                const Vector2 corner = low + (high - low) * float(column);
                return Vector3(corner.x * float(side), corner.y, float(row) * rowLength);
            };
            const auto paint = [&](int column, int row) -> Color32 { return Shade(color, at(column, row).y < 0.6f && !isWall ? 0.75f : 1); };
            AddSheet(*mesh, 2, int(pieceLength / rowLength) + 1, at, paint);
        }
        AddMesh(mesh);

        const auto wall = NewMesh("rail surface");
        const auto at = [&](int column, int row)
        {
            const bool high = side > 0 ? column > 0 : column < 1;
            return Vector3(x * float(side), high ? 1.2f : -0.3f, float(row) * rowLength);
        };
        AddSheet(*wall, 2, int(pieceLength / rowLength) + 1, at, [](int, int) { return Color32(); });
        AddCollider("rail_col", wall, LayerRails);
        if (!isWall)
            AddThings({.model = "railpost", .count = 20, .inRow = true, .side = side > 0 ? RoadSide::Right : RoadSide::Left, .across = {x + 0.1f, x + 0.1f}});
    }

    // Things that stand there

    float Draw(RangeF range) { return range.GetRandom(m_random); }

    void AddThings(const ThingRecipe& recipe)
    {
        const auto model = m_models.find(recipe.model);
        if (model == m_models.end())
            throw std::runtime_error(fmt::format("Road piece {} wants a model '{}' that its season does not have", m_recipe.name, recipe.model));
        for (const int side : {1, -1})
        {
            if (recipe.side != RoadSide::Both && (recipe.side == RoadSide::Right) != (side > 0))
                continue;
            for (int i = 0; i < recipe.count; ++i)
            {
                const float share = (float(i) + 0.5f) / float(recipe.count);
                const float z = recipe.inRow ? recipe.along.min + share * recipe.along.GetSize() : Draw(recipe.along);
                const float across = Draw(recipe.across), size = Draw(recipe.size);
                const float turn = recipe.turnsFreely ? Draw({0, 360}) : side > 0 ? recipe.turn : 180 - recipe.turn;
                const bool isSteep = std::abs(HeightAt(across + 1.5f, z, side) - HeightAt(across - 1.5f, z, side)) > 1.5f;
                if (isSteep && recipe.turnsFreely)             // nothing grows on a cliff
                    continue;
                AddThing(model->second, {across * float(side), 0, z}, turn, size, side);
            }
        }
    }

    // Of the ground's triangles, not of the shape that they stand for, or things would float.
    float HeightAt(float across, float z, int side) const
    {
        const float away = std::abs(across) - m_road.Edge();
        const std::vector<float>& columns = m_season.groundAt;
        if (away < columns.front())
            return 0;
        size_t i = 1;
        while (i + 1 < columns.size() && columns[i] < away)
            ++i;
        const float t = (away - columns[i - 1]) / (columns[i] - columns[i - 1]);
        const auto heightInRow = [&](float row)
        {
            return LerpUnclamped(GroundHeight(int(i) - 1, row * groundStep, side), GroundHeight(int(i), row * groundStep, side), t);
        };
        const float row = std::floor(z / groundStep);
        return Lerp(heightInRow(row), heightInRow(row + 1), z / groundStep - row);
    }

    void AddThing(const Model& model, Vector3 place, float turn, float size, int side)
    {
        SceneObject& thing = NewObject(model.recipe->name, &m_piece);
        place.y = HeightAt(place.x, place.z, side) - 0.05f;
        thing.transform().SetLocalPose(place, Euler(0, turn, 0));
        thing.transform().SetLocalScale({size, size, size});
        thing.Add<LevelObjectCategory>();
        std::vector<Ref<MeshRenderer>> renderers{ShowMesh(thing, model.body)};
        if (model.rotor)
        {
            SceneObject& rotor = NewObject("rotor", &thing);
            rotor.transform().SetLocalPosition(model.hub);
            rotor.Add<ttRotate>().speed = model.spin;
            renderers.push_back(ShowMesh(rotor, model.rotor));
        }
        const Vector3 extents = model.body->bounds().extents * 2.0f;
        LodGroup& lod = thing.Add<LodGroup>();
        lod.size = std::max({extents.x, extents.y, extents.z});
        lod.levels = {{model.recipe->seenAt, std::move(renderers)}};
        if (std::abs(place.x) > reachOfCars)
            return;
        for (const BodyRecipe& body : model.recipe->bodies)
            if (body.isSolid)
            {
                BoxCollider& box = thing.Add<BoxCollider>();
                box.center = body.at + Up * (body.size.y / 2);
                box.size = body.size;
            }
    }

    // Parts

    static const std::shared_ptr<const Material>& Paint()
    {
        static const auto& paint = *new std::shared_ptr<const Material>(std::make_shared<Material>("Lit"));
        return paint;
    }

    static MeshRenderer& ShowMesh(SceneObject& object, const std::shared_ptr<const Mesh>& mesh)
    {
        MeshRenderer& renderer = object.Add<MeshRenderer>();
        renderer.mesh = mesh;
        renderer.materials = {Paint()};
        return renderer;
    }

    Ref<MeshRenderer> AddMesh(const std::shared_ptr<Mesh>& mesh)
    {
        mesh->Changed();
        return ShowMesh(NewObject(mesh->name, &m_piece), mesh);
    }

    void AddCollider(const char* name, const std::shared_ptr<Mesh>& mesh, int layer)
    {
        mesh->Changed();
        SceneObject& object = NewObject(name, &m_piece);
        object.SetLayer(layer);
        object.Add<MeshCollider>().mesh = mesh;
    }

    // Far away a road without its lane markings will do. The group stands in the middle of the piece.
    void AddDetail()
    {
        SceneObject& detail = NewObject("detail", &m_piece);
        detail.transform().SetLocalPosition({0, 0, pieceLength / 2});
        detail.Add<LevelObjectCategory>();
        LodGroup& lod = detail.Add<LodGroup>();
        lod.size = pieceLength;
        lod.levels = {{0.4f, m_near}, {0, m_far}};
    }

    const SeasonRecipe& m_season;
    const RoadRecipe& m_road;
    const PieceRecipe& m_recipe;
    const Models& m_models;
    SceneObject& m_piece;
    RandomSequence m_random;
    std::vector<Ref<MeshRenderer>> m_near, m_far;
};
}

Template MakePiece(const SeasonRecipe& season, const PieceRecipe& recipe, const Models& models)
{
    Template piece = NewTemplate(recipe.name);
    PieceMaker(season, recipe, models, *piece).Make();
    return piece;
}
