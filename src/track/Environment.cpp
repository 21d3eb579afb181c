/*
 * Sets the scene's light from the track's settings and builds the scenery on the horizon.
 * Environment turns its fields into sun, sky, fog and shadow values when Apply is called.
 * Landscape makes one coloured mesh when it is enabled: HorizonMaker places mesas, hills or peaks
 * around the camera by angle, layer by layer, and then a ring of ground that fades into the colour
 * of the horizon. The shapes come from a seeded random sequence, so the same settings give the
 * same skyline.
 */
#include "track/Environment.h"
#include "engine/Random.h"
#include "engine/Scene.h"
#include "engine/Template.h"
#include "engine/render/Graphics.h"
#include "engine/render/MeshRenderer.h"

DESCRIBE(Environment, FIELD(sun), FIELD(sunColor), FIELD(ambientSkyColor), FIELD(ambientGroundColor), FIELD(skyAmbientExposure), FIELD(skyTop),
         FIELD(skyHorizon), FIELD(fogStart), FIELD(fogEnd), FIELD(shadowStrength), FIELD(nightMode), FIELD(nightCarLightsMode),
         FIELD(disableProjectedCarLights));
TEMPLATE_COMPONENT(Environment);
DESCRIBE_ENUM(HorizonShape, Mesas, Hills, Peaks);
DESCRIBE(HorizonLayer, FIELD(shape), FIELD(count), FIELD(width), FIELD(height), FIELD(foot), FIELD(top), FIELD(snow));
DESCRIBE(Landscape, FIELD(ground), FIELD(layers), FIELD(seed));
TEMPLATE_COMPONENT(Landscape);

Environment* Environment::instance()
{
    // Allocated and never freed, so no destructor runs for it when the program exits. The search
    // is repeated whenever the reference is empty, for instance before an environment exists.
    static Ref<Environment>& environment = *new Ref<Environment>;
    if (!environment)
        environment = FindComponent<Environment>();
    return environment.get();
}

Vector3 Environment::SunDirection() const
{
    return Euler(sun) * Forward;
}

Vector3 Environment::LimitedSunDirection() const
{
    constexpr float lowest = 33;               // degrees; below it shadows grow too long to be drawn
    // Only the height of the sun is limited, not its heading: a sun at 20 degrees is treated as
    // 33, one at 50 stays as it is.
    return Euler(std::max(sun.x, lowest), sun.y, sun.z) * Forward;
}

void Environment::Apply()
{
    // The exposure counts in powers of two: 0 leaves the ambient colours as they are, 1 doubles
    // them and -1 halves them.
    const float exposure = std::exp2(skyAmbientExposure);
    SceneLight& light = Light();
    light.sunDirection = SunDirection();
    light.sun = sunColor;
    // An unclamped blend from zero is a plain multiplication. A clamped one would stop at the
    // colour itself and lose every exposure above 0.
    light.sky = LerpUnclamped({0, 0, 0, 0}, ambientSkyColor, exposure);
    light.ground = LerpUnclamped({0, 0, 0, 0}, ambientGroundColor, exposure);
    light.skyTop = skyTop;
    // Fog takes the colour of the horizon, so that distant things fade into the sky behind them.
    light.skyHorizon = light.fog = skyHorizon;
    light.fogStart = fogStart;
    light.fogEnd = fogEnd;
    light.shadowStrength = Clamp01(shadowStrength);
}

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
        for (int i = 0; i < sides; ++i)
        {
            // Each of the 24 sides covers 15 degrees of the circle.
            const float from = 360.0f * float(i) / sides, to = 360.0f * float(i + 1) / sides;
            // The haze band blends from the ground's colour at its foot to the haze at its top. It
            // reaches 0.05 degrees above the horizon, so no gap opens there.
            AddQuad(from, to, hazy, 0.05f, hazy, 0.05f, 4, ground, haze);
            // Plain ground from the foot of the haze down to 60 degrees below the horizon. It
            // shares the edge at -1.4, where both quads have the ground's colour.
            AddQuad(from, to, -60, hazy, -60, hazy, 4, ground, ground);
        }
    }

    void Add(const HorizonLayer& layer, float distance)
    {
        for (int i = 0; i < layer.count; ++i)
        {
            // Each shape gets an equal share of the circle and a random place in the first 0.8 of
            // it. With 10 shapes a share is 36 degrees, so the third one has its middle between 72
            // and 100.8.
            const float middle = 360 * (float(i) + 0.8f * float(m_random.NextDouble())) / float(layer.count);
            // Width is drawn before height. All draws share one sequence, so an added or reordered
            // draw changes every shape that follows.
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
        // Heading and height are angles in degrees. The distance scales the whole vector, so it
        // moves a point along the line of sight and does not change where it appears.
        return Vector3(std::sin(heading * DegToRad), std::tan(height * DegToRad), std::cos(heading * DegToRad)) * distance;
    }

    void AddQuad(float left, float right, float low, float high, float lowRight, float highRight, float distance, Color32 foot, Color32 top)
    {
        // Taken before the insertion, so it is the index of this quad's first corner.
        const uint32_t first = uint32_t(m_mesh.positions.size());
        m_mesh.positions.insert(m_mesh.positions.end(), {Point(left, low, distance), Point(left, high, distance), Point(right, highRight, distance),
                                                         Point(right, lowRight, distance)});
        // Must follow the order of the positions: left low, left high, right high, right low. The
        // low corners get the foot colour and the high ones the top colour.
        m_mesh.colors.insert(m_mesh.colors.end(), {foot, top, top, foot});
        m_mesh.subMeshes[0].insert(m_mesh.subMeshes[0].end(), {first, first + 1, first + 2, first, first + 2, first + 3});
    }

    // A slope of rubble below a cliff, and a flat top with a step or two.
    void AddMesa(const HorizonLayer& layer, float middle, float width, float height, float distance)
    {
        constexpr int steps = 5;
        // Both follow from the height: a mesa 10 degrees high has slopes 9 degrees wide on either
        // side, and they meet the cliff at 4.5. The slopes are added outside the given width.
        const float slope = height * 0.9f, cliff = height * 0.45f;
        const Color edge = LerpUnclamped(layer.foot, layer.top, 0.45f);
        float left = middle - width / 2;
        AddQuad(left - slope, left, 0, 0, 0, cliff, distance, layer.foot, edge);
        float top = height * 0.8f;
        for (int i = 0; i < steps; ++i)
        {
            const float right = left + width / steps;
            const float shade = 0.9f + 0.2f * float(m_random.NextDouble());
            const Color lit{layer.top.r * shade, layer.top.g * shade, layer.top.b * shade, 1};
            AddQuad(left, right, 0, cliff, 0, cliff, distance, layer.foot, edge);
            AddQuad(left, right, cliff, top, cliff, top, distance, LerpUnclamped(edge, lit, 0.6f), lit);
            left = right;
            // Sets the top of the next step. At a height of 10 the five steps stand at 8, 10, 10,
            // 10 and 7.5.
            top = height * (i + 2 < steps ? 1 : 0.75f);
        }
        // After the loop, left has arrived at the right edge of the mesa, where the falling slope
        // begins.
        AddQuad(left, left + slope, 0, cliff, 0, 0, distance, layer.foot, edge);
    }

    void AddHill(const HorizonLayer& layer, float middle, float width, float height, float distance)
    {
        constexpr int steps = 8;
        const bool isPeak = layer.shape == HorizonShape::Peaks;
        float heights[steps + 1];
        for (int i = 0; i <= steps; ++i)
        {
            // Runs from -1 at the left foot over 0 in the middle to 1 at the right foot.
            const float x = float(i) / steps * 2 - 1;
            // The two ends get no roughness, so the outline starts and ends on the horizon. In
            // between it varies by up to 0.12 of the height for peaks and 0.03 for hills.
            const float rough = i == 0 || i == steps ? 0 : float(m_random.NextDouble() - 0.5) * (isPeak ? 0.24f : 0.06f);
            // Peaks fall off in a straight line and hills along a cosine. Both give half the
            // height at x = -0.5, before roughness. The lower bound keeps a rough point from
            // sinking below the horizon.
            heights[i] = height * std::max((isPeak ? 1 - std::abs(x) : 0.5f + 0.5f * std::cos(x * Pi)) + rough, 0.0f);
        }
        for (int i = 0; i < steps; ++i)
        {
            const float left = middle + width * (float(i) / steps - 0.5f), right = left + width / steps;
            const float shade = isPeak && i % 2 ? 0.86f : 1;   // one flank of each rib lies in the shade
            const Color top{layer.top.r * shade, layer.top.g * shade, layer.top.b * shade, 1};
            AddQuad(left, right, 0, heights[i], 0, heights[i + 1], distance, layer.foot, top);
            // Snow covers a strip only if both of its upper corners are above half the height. Its
            // lower edge zigzags: for a height of 10 it alternates between 5 and 6. It is drawn at
            // 0.98 of the distance, just in front of the slope it covers.
            const float snowLine = height * 0.5f;
            if (layer.snow.a > 0.5f && heights[i] > snowLine && heights[i + 1] > snowLine)
                AddQuad(left, right, snowLine + height * 0.1f * float(i % 2), heights[i], snowLine + height * 0.1f * float((i + 1) % 2), heights[i + 1],
                        distance * 0.98f, Color{layer.snow.r * shade, layer.snow.g * shade, layer.snow.b * shade, 1},
                        Color{layer.snow.r * shade, layer.snow.g * shade, layer.snow.b * shade, 1});
        }
    }

    Mesh& m_mesh;
    RandomSequence m_random;
};
}

void Landscape::OnEnable()
{
    const Environment* environment = Environment::instance();
    // Without an environment the haze comes from the horizon colour the scene's light already has.
    const Color haze = environment ? environment->skyHorizon : Light().skyHorizon;
    auto mesh = std::make_shared<Mesh>();
    mesh->name = "landscape";
    mesh->subMeshes.resize(1);
    HorizonMaker maker(*mesh, seed);
    // The first layer is the nearest: distances run 1, 1.5, 2 and so on. The ground lies at 4,
    // which is behind the first six layers; a seventh would share its distance.
    for (size_t i = 0; i < layers.size(); ++i)
        maker.Add(layers[i], 1 + 0.5f * float(i));
    maker.AddGround(haze, ground);
    mesh->Changed();
    mesh->SetBounds({{}, {1e6f, 1e6f, 1e6f}}); // always in view

    // A renderer that is already on the object is used again, so enabling the landscape a second
    // time replaces its mesh and does not add another renderer.
    MeshRenderer* renderer = Get<MeshRenderer>();
    MeshRenderer& shown = renderer ? *renderer : object().Add<MeshRenderer>();
    shown.mesh = mesh;
    shown.materials = {std::make_shared<Material>("Landscape", RenderQueue(2499))};   // after all that may cover it
    shown.worldSpace = true;
    shown.castsShadow = false;
}
