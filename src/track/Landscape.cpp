/*
 * Builds one mesh of flat, coloured quads for the far horizon and gives it to a renderer whenever
 * the component is enabled. Shapes are laid out in degrees as seen from the centre, and Point
 * turns them into positions. All shapes draw from one random sequence started with the seed, so
 * one draw more or less changes every shape after it.
 */
#include "track/Landscape.h"
#include "engine/Random.h"
#include "engine/Template.h"
#include "engine/render/Graphics.h"
#include "engine/render/MeshRenderer.h"
#include "track/Environment.h"
#include "track/seasons/Sheets.h"

DESCRIBE_ENUM(HorizonShape, Mesas, Hills, Peaks);
DESCRIBE(HorizonLayer, FIELD(shape), FIELD(count), FIELD(width), FIELD(height), FIELD(foot), FIELD(top), FIELD(snow));
DESCRIBE(Landscape, FIELD(ground), FIELD(layers), FIELD(seed));
TEMPLATE_COMPONENT(Landscape);

namespace
{
// Points stand around the camera; how far out they are only tells which layer covers which.
class HorizonMaker
{
public:
    HorizonMaker(Mesh& mesh, int seed) : m_mesh(mesh), m_random(seed) {}

    void AddGround(const Color& haze, const Color& ground)
    {
        constexpr int sides = 24;
        constexpr float hazy = -1.4f;          // degrees below the horizon
        constexpr float distance = 4;          // behind all layers
        for (int i = 0; i < sides; ++i)
        {
            const float from = 360.0f * float(i) / sides, to = 360.0f * float(i + 1) / sides;
            AddQuad({from, hazy, 0.05f}, {to, hazy, 0.05f}, distance, ground, haze);
            AddQuad({from, -60, hazy}, {to, -60, hazy}, distance, ground, ground);
        }
    }

    void Add(const HorizonLayer& layer, float distance)
    {
        for (int i = 0; i < layer.count; ++i)
        {
            // Each shape has a slot of 360 / count degrees, and its middle falls into the first 80
            // percent of it. With 12 shapes, index 3 lands between 90 and 114, so neighbouring
            // middles stay at least 6 degrees apart.
            const float middle = 360 * (float(i) + 0.8f * float(m_random.NextDouble())) / float(layer.count);
            const float width = RangeF(layer.width).GetRandom(m_random), height = RangeF(layer.height).GetRandom(m_random);
            if (layer.shape == HorizonShape::Mesas)
                AddMesa(layer, middle, width, height, distance);
            else
                AddHill(layer, middle, width, height, distance);
        }
    }

private:
    Vector3 Point(float heading, float height, float distance) const
    {
        // Height scales with distance too, so a point keeps its angle however far out it stands:
        // heading 90, height 45 and distance 2 give (2, 2, 0).
        return Vector3(std::sin(heading * DegToRad), std::tan(height * DegToRad), std::cos(heading * DegToRad)) * distance;
    }

    struct Edge                                // degrees above the horizon at one heading
    {
        float heading, low, high;
    };

    void AddQuad(Edge left, Edge right, float distance, Color32 foot, Color32 top)
    {
        // Taken before the corners are added, since the indices count from it. Left needs the
        // smaller heading, or the triangles wind the other way. Headings beyond 0 or 360 need no
        // wrapping, as sine and cosine repeat.
        const uint32_t first = uint32_t(m_mesh.positions.size());
        m_mesh.positions.push_back(Point(left.heading, left.low, distance));
        m_mesh.positions.push_back(Point(left.heading, left.high, distance));
        m_mesh.positions.push_back(Point(right.heading, right.high, distance));
        m_mesh.positions.push_back(Point(right.heading, right.low, distance));
        m_mesh.colors.insert(m_mesh.colors.end(), {foot, top, top, foot});
        m_mesh.subMeshes[0].insert(m_mesh.subMeshes[0].end(), {first, first + 1, first + 2, first, first + 2, first + 3});
    }

    // A slope of rubble below a cliff, and a flat top with a step or two.
    void AddMesa(const HorizonLayer& layer, float middle, float width, float height, float distance)
    {
        constexpr int steps = 5;
        // Width covers the flat top alone; the rubble adds a slope on both sides. At height 2 it
        // is 1.8 degrees wide and 0.9 high, and the steps of the top reach 1.6, 2, 2, 2 and 1.5.
        const float slope = height * 0.9f, cliff = height * 0.45f;
        const Color edge = LerpUnclamped(layer.foot, layer.top, 0.45f);
        float left = middle - width / 2;
        AddQuad({left - slope, 0, 0}, {left, 0, cliff}, distance, layer.foot, edge);
        float top = height * 0.8f;
        for (int i = 0; i < steps; ++i)
        {
            const float right = left + width / steps;
            const float shade = 0.9f + 0.2f * float(m_random.NextDouble());
            const Color lit = Shade(layer.top, shade);
            AddQuad({left, 0, cliff}, {right, 0, cliff}, distance, layer.foot, edge);
            AddQuad({left, cliff, top}, {right, cliff, top}, distance, LerpUnclamped(edge, lit, 0.6f), lit);
            left = right;
            top = height * (i + 2 < steps ? 1 : 0.75f);
        }
        AddQuad({left, 0, cliff}, {left + slope, 0, 0}, distance, layer.foot, edge);
    }

    void AddHill(const HorizonLayer& layer, float middle, float width, float height, float distance)
    {
        constexpr int steps = 8;
        const bool isPeak = layer.shape == HorizonShape::Peaks;
        float heights[steps + 1];
        for (int i = 0; i <= steps; ++i)
        {
            const float x = float(i) / steps * 2 - 1;
            // The ends get no roughness, so the outline comes down to the horizon. At height 10
            // the point with x = -0.5 lies at 5, give or take 1.2 for a peak and 0.3 for a hill.
            const float rough = i == 0 || i == steps ? 0 : float(m_random.NextDouble() - 0.5) * (isPeak ? 0.24f : 0.06f);
            heights[i] = height * std::max((isPeak ? 1 - std::abs(x) : 0.5f + 0.5f * std::cos(x * Pi)) + rough, 0.0f);
        }
        for (int i = 0; i < steps; ++i)
        {
            const float left = middle + width * (float(i) / steps - 0.5f), right = left + width / steps;
            const float shade = isPeak && i % 2 ? 0.86f : 1;   // one flank of each rib lies in the shade
            AddQuad({left, 0, heights[i]}, {right, 0, heights[i + 1]}, distance, layer.foot, Shade(layer.top, shade));
            // The snow's lower edge alternates between 0.5 and 0.6 of the height; choosing by
            // parity makes neighbouring quads agree on their shared corner.
            const float snowLine = height * 0.5f, ribs[] = {snowLine, snowLine + height * 0.1f};
            if (layer.snow.a < 0.5f || heights[i] < snowLine || heights[i + 1] < snowLine)
                continue;
            const Color snow = Shade(layer.snow, shade);
            // Slightly nearer, to lie before its own hill but behind any nearer layer. Angles do
            // not depend on distance, so the outlines still match.
            AddQuad({left, ribs[i % 2], heights[i]}, {right, ribs[(i + 1) % 2], heights[i + 1]}, distance * 0.98f, snow, snow);
        }
    }

    Mesh& m_mesh;
    RandomSequence m_random;
};
}

void Landscape::OnEnable()
{
    const Environment* environment = Environment::instance();
    const Color haze = environment ? environment->skyHorizon : Light().skyHorizon;
    auto mesh = std::make_shared<Mesh>();
    mesh->name = "landscape";
    // AddQuad appends its indices to subMeshes[0], so that must exist before the maker adds
    // anything.
    mesh->subMeshes.resize(1);
    HorizonMaker maker(*mesh, seed);
    // Layers stand at 1, 1.5, 2 and so on; the sixth, at 3.5, is the last one before the ground at
    // 4.
    for (size_t i = 0; i < layers.size(); ++i)
        maker.Add(layers[i], 1 + 0.5f * float(i));
    maker.AddGround(haze, ground);
    mesh->Changed();
    mesh->SetBounds({{}, {1e6f, 1e6f, 1e6f}}); // always in view

    MeshRenderer* renderer = Get<MeshRenderer>();
    MeshRenderer& shown = renderer ? *renderer : object().Add<MeshRenderer>();
    shown.mesh = mesh;
    shown.materials = {std::make_shared<Material>("Landscape", RenderQueue(2499))};   // after all that may cover it
    shown.worldSpace = true;
    shown.castsShadow = false;
}
