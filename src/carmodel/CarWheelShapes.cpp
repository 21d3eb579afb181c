/*
 * Shapes the parts of a wheel from profiles turned around the x axle and from sheets stretched
 * between rings of points. Negative x is the outside, and in a turned profile each point holds x,
 * radius and brightness. Rim and tyre both start from WheelDimensions, so they fit each other.
 * BuildRim gives ring, spokes and blur apart, so that they can be coloured and shown separately.
 */
#include "carmodel/CarWheelShapes.h"
#include "carmodel/parts/CarWheelModel.h"

namespace
{
constexpr int wheelSides = 24;
constexpr float rimFace = -0.094f;             // x; level with the tyre's widest place

float RimEdge()
{
    return WheelDimensions().RimRadius() * rimFlange;
}

// 0 degrees is up, 90 is ahead and -90 is behind the axle.
Vector3 OnRim(float x, float degrees, float radius)
{
    return {x, std::cos(degrees * DegToRad) * radius, std::sin(degrees * DegToRad) * radius};
}

// fork: -0.5 and 0.5 for the two branches of a split spoke
void AddSpoke(CarFaces& faces, const CarRim& rim, float degrees, float fork)
{
    constexpr float depth = 0.022f;
    const float edge = RimEdge(), hubFork = rim.hubFork.value_or(rim.fork);
    Sheet rings;
    // The ring in between is what lets twist and concave bend the spoke, as both grow with a
    // square.
    for (const float along : {0.0f, 0.55f, 1.0f})
    {
        // With a fork of 20 and a hubFork of 0, the branches leave the hub together and reach the
        // edge 10 degrees to either side.
        const float turn = degrees + Lerp(hubFork, rim.fork, along) * fork + rim.twist * along * along;
        // Concave sinks the spoke fully at the hub and not at all at the edge. The last term sets
        // two branches 2 mm apart in depth in all, 1 mm each way, so their faces do not coincide
        // where they overlap.
        const float x = rimFace + 0.006f + rim.dish + rim.concave * Square(1 - along) + fork * 0.002f;
        // The spoke starts beneath the hub's disc and ends 2 mm past the lip's inner edge, so no
        // gap shows at either end.
        const Vector3 middle = OnRim(x, turn, Lerp(edge * rim.hub * 0.8f, edge * (1 - rim.lip) + 0.002f, along));
        const Vector3 side = OnRim(0, turn + 90, Lerp(rim.spokeWidth.x, rim.spokeWidth.y, along) / rim.size * edge / 2);
        const Vector3 bevel = Normalize(side) * 0.004f;
        // From back to front and to the back again. The front is 4 mm narrower than the back,
        // which slants the sides; the back itself stays open.
        rings.push_back({middle - side - bevel * 0.5f + Right * depth, middle - side + bevel * 0.5f, middle + side - bevel * 0.5f,
                         middle + side + bevel * 0.5f + Right * depth});
    }
    faces.AddLoft(rings, std::array<CarCover, 3>{Coat::Shade, Coat::Paint, Coat::Shade});
}
}

RimFaces BuildRim(const CarRim& rim)
{
    const float edge = RimEdge(), inner = edge * (1 - rim.lip), hub = edge * rim.hub;
    // The hub follows the same curve as the spokes at its own radius, so it sinks with them. A
    // dish bares the inside of the lip, which is then fully bright.
    const float hubX = rimFace + 0.004f + rim.dish + rim.concave * Square(1 - rim.hub), bed = rim.dish > 0 ? 1 : 0.4f;
    RimFaces faces;
    faces.ring.AddLathe(std::array<Vector3, 4>{{{0.02f, 0, 0.3f}, {0.02f, edge, 0.3f}, {0.085f, edge, 0.3f}, {0.085f, 0, 0.3f}}},
                        wheelSides / 2, Coat::Rubber);             // closes it at the back
    faces.ring.AddLathe(std::array<Vector3, 4>{{{0.025f, inner - 0.03f, 0.1f}, {rimFace + 0.002f, inner, bed},
                                                {rimFace - 0.004f, edge - 0.006f, 1}, {rimFace + 0.02f, edge + 0.004f, 0.7f}}},
                        wheelSides, Coat::Paint);
    for (int i = 0; i < rim.spokes; ++i)
        for (const float fork : rim.fork > 0 ? std::vector{-0.5f, 0.5f} : std::vector{0.0f})
            AddSpoke(faces.spokes, rim, 360.0f * float(i) / float(rim.spokes), fork);
    faces.spokes.AddLathe(std::array<Vector3, 3>{{{hubX - 0.008f, 0, 1}, {hubX - 0.002f, hub, 1}, {hubX + 0.02f, hub + 0.005f, 0.5f}}},
                          rim.hub > 0.4f ? wheelSides : 10, Coat::Paint);
    // The discs lie 1 mm before the middle of the hub, or they would vanish in it.
    const auto addStud = [&](float degrees, float distance, float radius, int sides)
    {
        faces.spokes.AddDisc(Pose(OnRim(hubX - 0.009f, degrees, distance), Euler(0, 90, 0)), radius, sides, Coat::Black);
    };
    addStud(0, 0, 0.022f, 8);
    for (int i = 0; i < 5; ++i)
        addStud(72.0f * float(i) + 36, 0.042f, 0.008f, 4);

    const float spokes = float(rim.spokes) * (rim.fork > 0 ? 2 : 1), x = rimFace - 0.005f;
    // The share of a circle that the spokes cover, plus a base of 0.16. Five spokes 0.04 wide at a
    // radius of 0.2 cover 0.2 of 1.257, which gives about 0.32.
    const auto covered = [&](float width, float radius) { return std::min(0.16f + spokes * width / rim.size * edge / (2 * Pi * radius), 0.9f); };
    faces.blur.AddLathe(std::array<Vector3, 3>{{{x, 0, 1}, {x, (hub + inner) * 0.42f, covered(rim.spokeWidth.x, inner * 0.6f)},
                                                {x, inner, covered(rim.spokeWidth.y, inner)}}}, wheelSides, Coat::Paint);
    return faces;
}

CarFaces BuildTire(bool hasColoredRing)
{
    const float bead = WheelDimensions().RimRadius(), tread = WheelDimensions().TotalRadius();
    CarFaces faces;
    faces.AddLathe(std::array<Vector3, 6>{{{-0.084f, bead, 0.6f}, {-0.11f, 0.298f, 1.5f}, {-0.088f, tread, 1.15f},
                                           {0.088f, tread, 1.15f}, {0.11f, 0.298f, 1.5f}, {0.084f, bead, 0.6f}}},
                   wheelSides, Coat::Rubber, true);
    if (hasColoredRing)
    {
        CarFaces ring;
        ring.AddLathe(std::array<Vector3, 2>{{{-0.112f, 0.298f, 1}, {-0.1085f, 0.306f, 1}}}, wheelSides, Coat::Yellow);
        // The ring is built apart from the tyre, because mirroring would otherwise double the tyre
        // as well.
        ring.AddMirrorImage();
        faces.Append(ring, {});
    }
    return faces;
}

CarFaces BuildBrakeRotor()
{
    // From a diameter in mm to a radius in metres: 300 would give 0.15.
    const float radius = CarModelConfig::DefaultBrakeRotorSize / 2000;
    CarFaces faces;
    faces.AddLathe(std::array<Vector3, 3>{{{-0.01f, 0, 0.1f}, {-0.008f, radius * 0.62f, 0.3f}, {-0.008f, radius, 0.62f}}}, 16, Coat::Steel);
    return faces;
}

CarFaces BuildBrakeCaliper()
{
    Sheet rings;
    for (const float degrees : {-120.0f, -104.0f, -76.0f, -60.0f})         // behind the axle
    {
        // The two end rings are 30 degrees from the middle and the inner two 14, so the caliper
        // reaches further in at its middle.
        const float inner = std::abs(degrees + 90) > 20 ? 0.102f : 0.086f;
        rings.push_back({OnRim(0, degrees, inner - 0.004f), OnRim(-0.018f, degrees, inner), OnRim(-0.018f, degrees, 0.13f),
                         OnRim(0, degrees, 0.136f)});
    }
    CarFaces faces;
    faces.AddLoft(rings, std::array<CarCover, 1>{Coat::Paint}, 0.85f);
    return faces;
}
