/*
 * Builds the far land and the clouds round the viewer from random shapes. OnEnable feeds the
 * layers to one HorizonMaker, which lays out triangles in degrees and sorts them by heading into
 * up to 18 meshes each for land and clouds; Show gives each mesh an object. All hang from one
 * object that is moved to the camera before it renders, so nobody gets nearer to them. One seeded
 * sequence serves all draws, so an added, dropped or reordered draw changes what is made after it.
 */
#include "track/scenery/Landscape.h"
#include "engine/Log.h"
#include "engine/Random.h"
#include "engine/Scene.h"
#include "engine/Template.h"
#include "engine/render/Graphics.h"
#include "engine/render/MeshRenderer.h"
#include "track/scenery/Environment.h"
#include "track/seasons/Sheets.h"

DESCRIBE_ENUM(HorizonShape, Mesas, Hills, Peaks, Firs, Houses, Towers, Monoliths, Blocks, Skyscrapers);
DESCRIBE_ENUM(CloudShape, Heaps, Veils);
DESCRIBE(HorizonLayer, FIELD(shape), FIELD(count), FIELD(heading), FIELD(width), FIELD(height), FIELD(foot), FIELD(top),
         FIELD(snow), FIELD(windows), FIELD(haze));
DESCRIBE(CloudLayer, FIELD(shape), FIELD(count), FIELD(width), FIELD(height), FIELD(lit), FIELD(shade));
DESCRIBE(Landscape, FIELD(ground), FIELD(layers), FIELD(clouds), FIELD(seed), FIELD(color), FIELD(fogColor), FIELD(tags));
TEMPLATE_COMPONENT(Landscape);

namespace
{
// Every shape is the half that we see of something round: rings from its foot to its top.
struct Form
{
    struct Ring
    {
        float radius, height;                  // shares of the whole
    };
    std::vector<Ring> rings;
    int columns;
    float ribs;                                // how far every other column stands back
    float rough;                               // how far each corner strays
    float patches;                             // how much the colour of each face does
};

const Form& FormOf(HorizonShape shape)
{
    // The number of the enum value picks the row, so the rows must keep the order of HorizonShape.
    // Two rings at one height make a sudden step, as in Towers at 0.23.
    static const Form forms[] = {
        /* Mesas  */ {{{1, 0}, {0.62f, 0.42f}, {0.58f, 0.72f}, {0.55f, 1}}, 7, 0.1f, 0.05f, 0.15f},
        /* Hills  */ {{{1, 0}, {0.66f, 0.5f}, {0.3f, 0.9f}, {0, 1}}, 5, 0, 0.12f, 0.9f},
        /* Peaks  */ {{{1, 0}, {0.62f, 0.34f}, {0.4f, 0.56f}, {0.19f, 0.8f}, {0, 1}}, 6, 0.25f, 0.22f, 0.2f},
        /* Firs   */ {{{1, 0}, {0, 1}}, 1, 0, 0, 0.8f},
        /* Houses */ {{{1, 0}, {1, 0.75f}, {0.7f, 1}}, 2, 0, 0, 0.3f},
        /* Towers */ {{{1, 0}, {0.55f, 0.2f}, {0.64f, 0.23f}, {0.48f, 0.23f}, {0.27f, 0.4f}, {0.36f, 0.43f}, {0.23f, 0.43f},
                       {0.11f, 0.66f}, {0.06f, 0.87f}, {0.12f, 0.9f}, {0, 1}}, 2, 0, 0, 0},
        /* Monoliths */ {{{1, 0}, {0.97f, 0.45f}, {0.88f, 0.8f}, {0.62f, 0.98f}, {0, 1}}, 10, 0.05f, 0.03f, 0.15f},
        /* Blocks */ {{{1, 0}, {1, 1}}, 2, 0, 0, 0.2f},
        /* Skyscrapers */ {{{1, 0}, {1, 0.5f}, {0.74f, 0.5f}, {0.74f, 0.74f}, {0.46f, 0.74f}, {0.46f, 0.85f},
                            {0.1f, 0.88f}, {0, 1}}, 2, 0, 0, 0.1f},
    };
    return forms[int(shape)];
}

constexpr int sectorCount = 18;                // each is a mesh, so that those behind the camera are not drawn
using Sectors = std::array<std::shared_ptr<Mesh>, sectorCount>;

class HorizonMaker
{
public:
    HorizonMaker(int seed, Vector3 toSun) : m_random(seed), m_toSun(toSun) {}

    Sectors land, clouds;

    // Two bands round the circle: from -70 to -2.5 degrees at alpha 0.8, then up to 0.05 with
    // alpha falling to 0, so the ground has no hard upper edge. The lower end must stay above -90,
    // where the tangent in AddTriangle has no bound.
    void AddGround(const Color& ground)
    {
        constexpr float hazy = -2.5f, step = 360.0f / sectorCount;
        const Color clear{ground.r, ground.g, ground.b, 0.8f}, haze{ground.r, ground.g, ground.b, 0};
        for (int i = 0; i < sectorCount; ++i)
        {
            const float left = step * float(i), right = left + step;
            Mesh& mesh = SectorAt(land, left + step / 2);
            const auto add = [&](float low, float high, const Color& top)
            {
                const Corner a{{left, low, 0}, clear}, b{{left, high, 0}, top};
                const Corner c{{right, high, 0}, top}, d{{right, low, 0}, clear};
                AddTriangle(mesh, {a, b, c}, 1, Up);
                AddTriangle(mesh, {a, c, d}, 1, Up);
            };
            add(hazy, 0.05f, haze);
            add(-70, hazy, clear);
        }
    }

    // `depths` is the layer's share of all that lies behind each other.
    void Add(const HorizonLayer& layer, RangeF depths)
    {
        for (int i = 0; i < layer.count; ++i)
        {
            // Each has its own slot and strays only within it: with 12 from -180 to 180 a slot is
            // 30 degrees, so i = 3 lands between -90 and -60.
            const float heading = RangeF(layer.heading).Lerp((float(i) + Draw({0, 1})) / float(layer.count));
            const float width = Draw(layer.width), height = Draw(layer.height), depth = Draw(depths);
            Turn(FormOf(layer.shape), {heading, 0, 0}, {width / 2, height}, [&](Vector3 a, Vector3 b, Vector3 c)
            {
                const Color color = FaceColor(layer, (a.y + b.y + c.y) / 3 / height);
                const auto corner = [&](Vector3 point)
                {
                    // Haze thins upwards: with haze 0.4, alpha is 0.6 * 0.45 = 0.27 at the foot
                    // and 0.6 at half the height.
                    const float clear = (1 - layer.haze) * Lerp(0.45f, 1, point.y / height * 2);
                    return Corner{point.y > 0 ? point : point - Up * 0.4f, {color.r, color.g, color.b, clear}};
                };
                AddTriangle(SectorAt(land, heading), {corner(a), corner(b), corner(c)}, depth, NormalOf(a, b, c));
            });
            if (layer.windows)
                AddWindows(*layer.windows, {heading, 0, 0}, {width, height}, depth);
        }
    }

    void Add(const CloudLayer& layer)
    {
        for (int i = 0; i < layer.count; ++i)
        {
            // With 10 clouds a slot is 36 degrees, of which only the first 25.2 are used, so
            // neighbouring middles stay at least 10.8 degrees apart.
            const float heading = 360 * (float(i) + Draw({0, 0.7f})) / float(layer.count);
            const float share = Repeat(float(i) * 0.618f, 1);  // neighbours differ, and high ones are nearer and so larger
            const Vector3 middle(heading, RangeF(layer.height).Lerp(share), 0);
            const float width = RangeF(layer.width).Lerp(share) * Draw({0.85f, 1.15f});
            if (layer.shape == CloudShape::Heaps)
                AddHeap(layer, middle, width);
            else
                AddVeil(layer, middle, width);
        }
    }

private:
    // Points are given in degrees: x the heading, y above the horizon, z away from the eye.
    struct Corner
    {
        Vector3 point;
        Color color;
    };

    float Draw(RangeF range) { return range.GetRandom(m_random); }

    static Mesh& SectorAt(Sectors& sectors, float heading)
    {
        // A heading may lie outside 0 to 360: -10 becomes 350 and falls into sector 17, the last.
        // The remainder catches a share that rounds up to 18.
        std::shared_ptr<Mesh>& mesh = sectors[size_t(Repeat(heading, 360) / 360 * sectorCount) % sectorCount];
        if (!mesh)
            mesh = NewMesh("horizon");
        return *mesh;
    }

    // Taken as if the shape stood straight ahead, then turned by its heading into the world.
    // Clockwise corners give a normal towards the eye: (0,0,0), (0,1,0), (1,1,0) gives (0,0,-1).
    static Vector3 NormalOf(Vector3 a, Vector3 b, Vector3 c) { return Euler(0, a.x, 0) * Normalize(Cross(b - a, c - a)); }

    // Puts the corners on a cylinder round the eye: heading 0 is +z, 90 is +x, and the tangent
    // makes a point appear at its angle above the horizon. The z of a corner is dropped, as it
    // counts only for the normal. No corner is shared, so each face keeps one flat normal.
    static void AddTriangle(Mesh& mesh, const std::array<Corner, 3>& corners, float depth, Vector3 normal)
    {
        constexpr float distance = 200;        // metres; only culling goes by it
        for (const auto& [point, color] : corners)
        {
            const Vector3 angles = point * DegToRad;
            mesh.subMeshes[0].push_back(uint32_t(mesh.positions.size()));
            mesh.positions.push_back(Vector3(std::sin(angles.x), std::tan(angles.y), std::cos(angles.x)) * distance);
            mesh.normals.push_back(normal);
            mesh.colors.push_back(color);
            mesh.uvs[0].push_back({depth, 0});
        }
    }

    // Hands the triangles of a form to `add`, clockwise. `size` is its radius and its height.
    template<class Add>
    void Turn(const Form& form, Vector3 foot, Vector2 size, Add add)
    {
        const float lean = Draw({-1.2f, 1.2f}) * form.rough;
        std::vector<Vector2> spokes;
        for (int i = 0; i <= form.columns; ++i)
        {
            // The end spokes keep exactly to left and right; those between stray by up to 0.3 of a
            // column.
            const bool isEnd = i == 0 || i == form.columns;
            const float angle = (float(i) + (isEnd ? 0 : Draw({-0.3f, 0.3f}))) / float(form.columns) * Pi;
            spokes.push_back(Vector2(-std::cos(angle), -std::sin(angle)) * (1 - form.ribs * float(i % 2) * Draw({0.5f, 1.5f})));
        }
        std::vector<Vector3> below;
        for (const Form::Ring& ring : form.rings)
        {
            std::vector<Vector3> points;
            for (const Vector2& spoke : spokes)
            {
                // A tip must not stray, or its points, one for each spoke, would part and leave
                // gaps.
                const float stray = ring.radius > 0 ? form.rough : 0;
                const float radius = ring.radius * (1 + Draw({-stray, stray}));
                const float height = ring.height * (1 + Draw({-stray, stray}) / 2);
                const Vector3 point(spoke.x * radius + lean * ring.height, height, spoke.y * radius);
                // Depth is held to three times the height, or the faces of a wide, low shape would
                // lie almost flat and hardly differ in light.
                points.push_back(foot + point * Vector3(size.x, size.y, std::min(size.x, size.y * 3)));
            }
            // At the first ring nothing is joined, as below is still empty. Each column then gives
            // two triangles, or one at a tip, where the second would have no area.
            for (size_t i = 0; i + 1 < below.size(); ++i)
            {
                add(below[i], points[i], below[i + 1]);
                if (ring.radius > 0)
                    add(points[i], points[i + 1], below[i + 1]);
            }
            below = std::move(points);
        }
    }

    void AddWindows(const Color& color, Vector3 foot, Vector2 size, float depth)
    {
        constexpr int count = 14;
        constexpr float high = 0.2f, gap = 0.004f;             // degrees; that much nearer than their wall
        for (int i = 0; i < count; ++i)
        {
            // Here size.x is the whole width, not half of it as in Turn. A window ends at 0.3 +
            // 0.16 = 0.46 of it at most, short of the wall's edge at 0.5.
            const Vector3 place = foot + Vector3(Draw({-0.42f, 0.3f}) * size.x, Draw({0.1f, 0.47f}) * size.y, 0);
            const Vector3 right(Draw({0.07f, 0.16f}) * size.x, 0, 0), up(0, high, 0);          // as bright as what the sun lights
            const Corner a{place, color}, b{place + up, color}, c{place + right + up, color}, d{place + right, color};
            AddTriangle(SectorAt(land, foot.x), {a, b, c}, depth - gap, m_toSun);
            AddTriangle(SectorAt(land, foot.x), {a, c, d}, depth - gap, m_toSun);
        }
    }

    Color FaceColor(const HorizonLayer& layer, float height)   // from 0 to 1
    {
        const float patches = FormOf(layer.shape).patches;
        // Snow begins at a ragged line between 0.4 and 0.6 of the height. Without snow nothing is
        // drawn here, so giving a layer snow changes all that follows.
        if (layer.snow && height + Draw({-0.1f, 0.1f}) > 0.5f)
            return *layer.snow;
        return Lerp(layer.foot, layer.top, height * 1.3f + Draw({-patches, patches}));
    }

    // Puffs on one flat base, the high ones behind.
    void AddHeap(const CloudLayer& layer, Vector3 middle, float width)
    {
        static const Form puff{{{1, 0}, {0.84f, 0.55f}, {0.45f, 0.92f}, {0, 1}}, 4, 0, 0.1f, 0};
        const int puffs = m_random.Next(3, 6);
        const float flat = Draw({0.65f, 1.15f}), summit = Draw({-0.15f, 0.15f});
        for (int i = 0; i < puffs; ++i)
        {
            // For i = 0, 1, 2, 3, 4 whole-number division makes out 0, 0.5, 0.5, 1, 1, odd ones to
            // the right and even ones to the left. The tallest comes first, so the lower ones are
            // added after it.
            const float out = float((i + 1) / 2) / 2, x = summit + (i % 2 ? 1.0f : -1.0f) * out * Draw({0.26f, 0.4f});
            const float radius = Draw({0.15f, 0.24f}), height = Lerp(0.24f, 0.06f, out) * width * flat * Draw({0.75f, 1.2f});
            Turn(puff, middle + Right * (x * width), {radius * width, height}, [&](Vector3 a, Vector3 b, Vector3 c)
            {
                const Vector3 normal = NormalOf(a, b, c);
                const auto corner = [&](Vector3 point)
                {
                    // Height gives its full light at 0.09 of the width, which is 1.8 degrees for a
                    // width of 20. The three weights add up to 1 for a high face towards the sun.
                    const float rise = std::min((point.y - middle.y) / (width * 0.09f), 1.0f);
                    return Corner{point, Lerp(layer.shade, layer.lit, 0.15f + 0.55f * rise + 0.3f * Dot(normal, m_toSun))};
                };
                AddTriangle(SectorAt(clouds, middle.x), {corner(a), corner(b), corner(c)}, 1, normal);
            });
        }
    }

    // A long, thin one that fades out at its edges.
    void AddVeil(const CloudLayer& layer, Vector3 middle, float width)
    {
        constexpr int steps = 4;
        const float slope = Draw({-0.04f, 0.06f}), thick = width * Draw({0.05f, 0.09f});
        const auto corner = [&](int step, float edge)
        {
            // From end to end full is 0, 0.75, 1, 0.75, 0, so the veil narrows to a point on both
            // sides. Only its middle line (edge 0) has any alpha, at most 0.5.
            const float x = float(step) / steps - 0.5f, full = 1 - 4 * x * x;
            Color color = edge > 0 ? layer.shade : layer.lit;
            color.a = edge == 0 ? 0.5f * full : 0;
            return Corner{middle + Vector3(x * width, x * width * slope + edge * thick * full, 0), color};
        };
        Mesh& mesh = SectorAt(clouds, middle.x);
        for (int i = 0; i < steps; ++i)
            for (const auto& [low, high] : {std::pair(-0.5f, 0.0f), std::pair(0.0f, 1.0f)})
            {
                // At either end the upper and lower corners coincide, so one of the two triangles
                // would have no area and is left out.
                if (i > 0)
                    AddTriangle(mesh, {corner(i, low), corner(i, high), corner(i + 1, high)}, 1, Up);
                if (i + 1 < steps)
                    AddTriangle(mesh, {corner(i, low), corner(i + 1, high), corner(i + 1, low)}, 1, Up);
            }
    }

    RandomSequence m_random;
    Vector3 m_toSun;
};

void Show(const Sectors& sectors, const std::shared_ptr<const Material>& material, SceneObject& parent)
{
    for (const std::shared_ptr<Mesh>& mesh : sectors)
    {
        if (!mesh)
            continue;
        mesh->Changed();
        MeshRenderer& renderer = NewObject(material->shader(), &parent).Add<MeshRenderer>();
        renderer.mesh = mesh;
        renderer.materials = {material};
        renderer.castsShadow = false;
    }
}
}

void Landscape::OnEnable()
{
    // Only one that shows something counts, so another can take over once OnDisable has emptied
    // m_shown.
    if (std::ranges::any_of(FindComponents<Landscape>(), [](const Landscape* other) { return bool(other->m_shown); }))
        return LogError(object().name + ": Scene could have only one Landscape-component!");
    const Environment* environment = Environment::instance();
    // The sun is read only here: cloud colours and windows keep this direction until the component
    // is enabled again.
    HorizonMaker maker(seed, environment ? -environment->SunDirection() : Up);
    const float share = 1 / float(layers.size() + 1);
    // With three layers share is 0.25: they get 0 to 0.225, 0.25 to 0.475 and 0.5 to 0.725, so
    // none overlap, and the ground lies behind them at 1.
    for (size_t i = 0; i < layers.size(); ++i)
        maker.Add(layers[i], {share * float(i), share * (float(i) + 0.9f)});
    maker.AddGround(ground);
    for (const CloudLayer& layer : clouds)
        maker.Add(layer);

    SceneObject& shown = NewObject("landscape", &object());
    const auto land = std::make_shared<Material>("Landscape", RenderQueue(2499));              // after all that may cover it
    land->SetColor("_Color", color);
    land->SetColor("_FogColor", fogColor);
    Show(maker.land, land, shown);
    Show(maker.clouds, std::make_shared<Material>("Cloud", RenderQueue(2500)), shown);         // right after the sky
    m_shown = shown;
    // One object serves all cameras, so it is set anew for each. Only the position follows the
    // camera; headings stay fixed in the world.
    m_beforeRender = Camera::beforeRender.Subscribe([this](Camera& camera)
    {
        m_shown->SetActive(Serves(camera));
        m_shown->transform().SetPose(camera.transform().position(), {});
    });
}

bool Landscape::Serves(const Camera& camera) const
{
    std::string_view tag = camera.object().tag;
    if (tag.empty())
        tag = &camera == Camera::Main() ? "MainCamera" : "Untagged";
    return camera.clearMode == ClearMode::Sky && std::ranges::find(tags, tag) != tags.end();
}

void Landscape::OnDisable()
{
    // This comes first, as the handler uses m_shown without a check.
    m_beforeRender.End();
    if (const Ref<SceneObject> shown = std::exchange(m_shown, {}))
        Destroy(*shown);
}
