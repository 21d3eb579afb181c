/*
 * Lays a flat driver on the cabin's glass, with outlines for the views from behind, from the front
 * and from the side. BuildDriver moves each outline from around the eyes to the seat, cuts it to
 * the window's frame, and cuts it again to each wall triangle that looks the same way. Window
 * turns points of the car into the flat picture of its view, and LayOn goes back from there onto
 * the glass. The work is done on the car's right half, and only the mirror image is returned.
 */
#include "carmodel/CarDriver.h"
#include "carmodel/CarInterior.h"

namespace
{
using enum CarView;
using Outline = std::vector<Vector2>;          // convex

struct Piece                                   // of the driver, around his eyes
{
    CarView on;
    Coat is;
    Outline outline;
    bool far = false;                          // still seen from afar
};

// Eight corners, at 22.5, 67.5 and so on to 337.5 degrees, so top and bottom are level edges: a
// radius of 0.1 reaches 0.092 up.
Outline Oval(Vector2 middle, Vector2 radii)
{
    Outline points;
    for (float turn = 22.5f; turn < 360; turn += 45)
        points.push_back(middle + Vector2(std::sin(turn * DegToRad), std::cos(turn * DegToRad)) * radii);
    return points;
}

std::vector<Piece> PiecesOfDriver()            // each lies over those before it
{
    const Outline shoulders{{-0.23f, -0.7f}, {-0.21f, -0.14f}, {-0.06f, -0.07f},
                            {0.06f, -0.07f}, {0.21f, -0.14f}, {0.23f, -0.7f}};
    // Hair comes before the face and reaches higher, so a strip of it shows above the forehead.
    // From behind, the seat is nearer than he is, so its strip comes last.
    return {
        {Tail, Coat::ClearGlass, {{-0.11f, -0.2f}, {-0.11f, 0.05f}, {0.11f, 0.05f}, {0.11f, -0.2f}}},         // over the headrest
        {Tail, Coat::Jacket, shoulders, true},
        {Tail, Coat::Hair, Oval({}, {0.085f, 0.1f}), true},
        {Tail, Coat::Seat, {{-0.05f, -0.7f}, {-0.05f, -0.07f}, {0.05f, -0.07f}, {0.05f, -0.7f}}},
        {Nose, Coat::Jacket, shoulders, true},
        {Nose, Coat::Hair, Oval({0, 0.01f}, {0.085f, 0.1f})},
        {Nose, Coat::Face, Oval({0, -0.02f}, {0.07f, 0.08f}), true},
        {Side, Coat::Jacket,
         {{-0.17f, -0.7f}, {-0.13f, -0.17f}, {-0.05f, -0.08f}, {0.05f, -0.09f}, {0.12f, -0.18f}, {0.35f, -0.7f}}},
        {Side, Coat::Hair, Oval({-0.02f, 0.01f}, {0.095f, 0.1f})},
        {Side, Coat::Face, Oval({0.025f, -0.015f}, {0.07f, 0.085f})},
    };
}

float Area(Vector2 a, Vector2 b)
{
    return a.x * b.y - a.y * b.x;
}

// Cuts along one edge of the frame after another. Both shapes must be convex; turn lets the frame
// go round either way. An outline wholly outside comes back empty, and LayOn then adds nothing.
Outline Within(Outline outline, std::span<const Vector2> frame)            // the rest is cut off
{
    const float turn = Sign(Area(frame[1] - frame[0], frame[2] - frame[0]));
    for (size_t i = 0; i < frame.size(); ++i)
    {
        const auto inside = [&](Vector2 p) { return turn * Area(frame[(i + 1) % frame.size()] - frame[i], p - frame[i]); };
        Outline rest;
        for (size_t j = 0; j < outline.size(); ++j)
        {
            const Vector2 from = outline[j], to = outline[(j + 1) % outline.size()];
            const float a = inside(from), b = inside(to);
            if (a >= 0)
                rest.push_back(from);
            // With a = 3 and b = -1 the cut is 3/4 of the way along. A corner right on the line
            // gives a product of 0, so it is not added twice.
            if (a * b < 0)
                rest.push_back(Lerp(from, to, a / (a - b)));
        }
        outline = std::move(rest);
    }
    return outline;
}

// The window that he is seen through from one side.
class Window
{
public:
    Window(const CarShape& shape, const CabinWall& wall, CarView on) : m_on(on)
    {
        const CarCabin& cabin = shape.cabin;
        const size_t edge = on == Side ? CabinWall::SideBegins : CabinWall::GlassEdge;
        const std::vector<Vector3>& outer = on == Tail ? wall.columns[edge] : wall.FromFront(edge);
        const float belt = outer[CabinWall::Belt].y, eaves = outer[CabinWall::Eaves].y;
        const std::span<const Vector3> column = std::span(outer).first(CabinWall::Eaves + 1);
        const auto at = [&](float share) { return AtHeight(column, Lerp(belt, eaves, share)); };
        const Vector2 glass = on == Tail ? cabin.rearWindow : Vector2(0.13f, 0.92f);           // shares of the cabin's height
        const Vector3 low = at(glass.x), high = at(glass.y);
        // Seen reads this for the front and rear windows, so it has to be set before the first
        // call.
        m_glassZ = (low.z + high.z) / 2;
        const Vector2 from = Seen(low), to = Seen(high);
        constexpr float margin = 0.03f;
        if (on == Side)
            frame = {{cabin.sideGlass.x, from.y}, {cabin.sideGlass.y, to.y}, {to.x - margin, to.y}, {from.x - margin, from.y}};
        else
            frame = {{0, from.y}, {0, to.y}, {to.x - margin, to.y}, {from.x - margin, from.y}};
        // Halfway from the car's middle to the glass edge at 0.8 of its height: with 0.6 below and
        // 0.5 above, (0.52 - 0.03) / 2 = 0.245. The side view uses z instead.
        seat = (Lerp(from.x, to.x, 0.8f) - margin) / 2;
    }

    // A little from above, as the player sees most cars: or heads would be long on flat windows.
    Vector2 Seen(Vector3 p) const
    {
        return m_on == Side ? Vector2(p.z, p.y) : Vector2(p.x, p.y - 0.2f * (p.z - m_glassZ) * (m_on == Nose ? 1.0f : -1.0f));
    }

    bool Has(const CarFace& pane) const
    {
        const Vector3 normal = pane.Normal();
        // The slope up or down is ignored, so a flat windscreen still counts: a normal of (0.3,
        // 0.9, 0.4) is Nose.
        return m_on == (std::abs(normal.x) > std::abs(normal.z) ? Side : normal.z > 0 ? Nose : Tail);
    }

    Outline frame;
    float seat = 0;                            // x of the one on the right

private:
    CarView m_on;
    float m_glassZ = 0;
};

void LayOn(CarFaces& faces, const CarFace& pane, const Window& window, const Piece& piece, float above)
{
    const auto& [a, b, c] = pane.corners;
    const Vector2 seen[] = {window.Seen(a.position), window.Seen(b.position), window.Seen(c.position)};
    const Vector2 toB = seen[1] - seen[0], toC = seen[2] - seen[0];
    const auto onPane = [&](Vector2 point)
    {
        // The shares of b and c: a point seen at b gives s = 1 and t = 0, and lands on b.
        const float s = Area(point - seen[0], toC) / Area(toB, toC), t = Area(toB, point - seen[0]) / Area(toB, toC);
        const Vector3 normal = Normalize(a.normal * (1 - s - t) + b.normal * s + c.normal * t);
        return CarCorner{a.position * (1 - s - t) + b.position * s + c.position * t + normal * above, normal};
    };
    const Outline part = Within(piece.outline, seen);
    for (size_t i = 2; i < part.size(); ++i)
        faces.AddTriangle(onPane(part[0]), onPane(part[i - 1]), onPane(part[i]), piece.is);
}
}

CarFaces BuildDriver(const CarShape& shape, CarDetail detail)
{
    constexpr float room = 0.15f;              // metres before a pillar, which would hide him
    const CarCabin& cabin = shape.cabin;
    const bool isSeenFromBehind = cabin.seats && cabin.rearWindow.x < cabin.rearWindow.y;
    const Vector3 eye = DriversEye(shape);
    float z = std::max(eye.z, cabin.sideGlass.y + room);
    // He only moves forwards, and each pillar is tested against where the one before left him:
    // from z = 0.1 a pillar at 0.05 sends him to 0.2.
    for (const float pillar : cabin.pillars)
        if (std::abs(z - pillar) < room)
            z = pillar + room;

    const CabinWall wall(shape);
    const CarFaces panes = BuildCabinWall(shape, detail);
    CarFaces driver;
    float above = 0.004f;                      // metres
    for (Piece& piece : PiecesOfDriver())
    {
        // Raised before the skip, so a piece keeps its height at each detail: 5 mm for the first,
        // 14 mm for the tenth. Overlapping pieces at one height would flicker.
        above += 0.001f;
        if ((piece.on == Tail && !isSeenFromBehind) || (detail != CarDetail::Near && !piece.far))
            continue;
        const Window window(shape, wall, piece.on);
        for (Vector2& point : piece.outline)
            point += Vector2(piece.on == Side ? z : window.seat, eye.y);
        piece.outline = Within(piece.outline, window.frame);
        for (const CarFace& pane : panes.all)
            if (window.Has(pane))
                LayOn(driver, pane, window, piece, above);
    }
    CarFaces onLeft;                           // in the right side's dark window he would be a passenger
    onLeft.Append(driver, Pose({}, {}, {-1, 1, 1}));
    return onLeft;
}
