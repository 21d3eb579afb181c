/*
 * Turns the measurements of a car's shape into one flat list of marks. MarksOf calls the helpers
 * in turn, and they append to the same vector, so the order of the calls is the order of drawing:
 * what lies on top must come later. Seams and door handles come first, then the shape's own marks,
 * glass and plates, and after them the views of rim and exhaust pipe. Dials and stand-by lamps are
 * added for drivable cars only. Body marks are measured in metres, but rims, pipes and dials in
 * shares of their own radius.
 */
#include "carmodel/CarMarks.h"
#include "carmodel/CarBody.h"
#include <fmt/format.h>

namespace
{
using Marks = std::vector<CarMark>;
using enum CarView;

constexpr float gap = 0.007f;                  // metres between two panels

// Sine goes to x and cosine to y, so 0 degrees gives (0, radius) and 90 gives (radius, 0).
Vector2 Around(float degrees, float radius)    // clockwise from the top
{
    return Vector2(std::sin(degrees * DegToRad), std::cos(degrees * DegToRad)) * radius;
}

// A circle is a square box whose corners are rounded by half its side: radius 0.2 gives a box of
// 0.4 by 0.4 with round 0.2.
CarMark Disc(CarView on, Coat is, float radius, Vector2 at = {}, std::optional<Color> color = {})
{
    return {.on = on, .is = is, .box = {at, 2 * radius, 2 * radius}, .round = radius, .color = color};
}

// Alpha is set to 1 whatever the colour had, so a dimmed mark stays opaque.
Color Dimmed(Color color, float light)
{
    return {color.r * light, color.g * light, color.b * light, 1};
}

// Measured at the side's own edge, the half width less the tuck, because the deck's height depends
// on x as well as on z.
float BeltHeight(const CarShape& shape, float z)
{
    return DeckHeight(shape, HalfWidth(shape, z) - shape.tuck, z);
}

// Builds the side window as one closed outline: forward along the belt, up the front pillar, then
// back under the roof. Points here are (z, y), with z growing towards the nose.
void AddSideGlass(Marks& marks, const CarShape& shape, const CabinWall& wall)
{
    const CarCabin& cabin = shape.cabin;
    // Only the part of a column from its foot up to the eaves; the roof above is left out.
    const auto edge = [&](size_t column) { return std::span(wall.columns[column]).first(CabinWall::Eaves + 1); };
    const size_t first = CabinWall::SideBegins, last = wall.columns.size() - 1 - first;
    std::vector<Vector3> roofLine(edge(first).begin(), edge(first).end());     // up the rear pillar and along the roof
    for (size_t column = first + 1; column <= last; ++column)
        roofLine.push_back(edge(column).back());
    // AtHeight searches by y. With y and z exchanged it can be asked for a z, and the height comes
    // back in the result's z, which is what high reads.
    for (Vector3& point : roofLine)
        point = {0, point.z, point.y};         // so that AtHeight finds a z
    const auto low = [&](float z) { return Vector2(z, BeltHeight(shape, z) + cabin.glassMargin.x); };
    const auto high = [&](float z) { return Vector2(z, AtHeight(roofLine, z).z - cabin.glassMargin.y - 0.025f); };
    const auto onPillar = [&](float y) { return Vector2(AtHeight(edge(last), y).z - 0.035f, y); };

    // The pillar leans, so the belt and roof heights are taken at its two ends first, and then the
    // z that the pillar has at those heights.
    const Vector2 foot = onPillar(low(edge(last).front().z).y), head = onPillar(high(edge(last).back().z).y);
    std::vector<Vector2> outline{low(cabin.sideGlass.x), low((cabin.sideGlass.x + foot.x) / 2), foot,
                                 onPillar((foot.y + head.y) / 2), head};
    // Several points let the upper edge follow the roof's curve. From head.x = 0.3 to sideGlass.y
    // = -0.7 they fall at z = 0.05, -0.2, -0.45 and -0.7; the outline then closes down to its
    // first point.
    for (const float share : {0.25f, 0.5f, 0.75f, 1.0f})
        outline.push_back(high(Lerp(head.x, cabin.sideGlass.y, share)));
    const float reach = shape.width * 0.3f;
    marks.push_back({.is = Coat::Glass, .outline = outline, .round = 0.008f, .frame = 0.014f, .reach = reach});
    // Pushed after the glass so that they cover it. Each is 8 cm wide at the belt and 6 cm at the
    // roof, where it leans towards the tail.
    for (const float z : cabin.pillars)
        marks.push_back({.outline = {low(z - 0.04f), low(z + 0.04f), high(z), high(z - 0.06f)}, .round = 0.01f, .reach = reach});
}

// from, to: shares of the cabin's height
void AddScreen(Marks& marks, const CarShape& shape, const CabinWall& wall, CarView view, float from, float to)
{
    const CarCabin& cabin = shape.cabin;
    // Gives a point of the glass at a share of the way from the column's foot to its eaves. Column
    // 0 is put at x = -0.1, past the centre line, so that the half outline leaves no slit in the
    // middle; other columns are drawn in a little from the edge.
    const auto at = [&](size_t column, float share)
    {
        const std::vector<Vector3>& points = view == Nose ? wall.FromFront(column) : wall.columns[column];
        const Vector3 point = AtHeight(std::span(points).first(CabinWall::Eaves + 1),
                                       Lerp(points[0].y, points[CabinWall::Eaves].y, share));
        return Vector2(column == 0 ? -0.1f : point.x - (view == Nose ? 0.02f : 0.04f), point.y);
    };
    constexpr size_t side = CabinWall::GlassEdge;
    const float tip = view == Nose ? shape.Front() : shape.Rear();
    // Both reach and skip are depths from the tip of the car. With the tip at 2.0, the windscreen
    // at 0.8, the roof's front at 0.2 and a sweep of 0.1, skip is 1.18 and reach 1.9, so the mark
    // begins just before the foot of the glass.
    CarMark mark{.on = view,
                 .is = Coat::Glass,
                 .outline = {at(0, from), at(1, from), at(side, from), at(side, (from + to) / 2), at(side, to), at(1, to),
                             at(0, to)},
                 .round = 0.012f,
                 .frame = 0.016f,
                 .reach = std::abs(tip - (view == Nose ? cabin.roofFront : cabin.roofRear)) + cabin.sweep,
                 .skip = std::abs(tip - (view == Nose ? cabin.windscreen : cabin.rearGlass)) - 0.02f};
    marks.push_back(mark);
    if (!cabin.seats)
        return;

    // The window at the other end shows through, and the seats stand before it.
    const Vector2 low = at(side, Lerp(from, to, 0.12f)), high = at(side, Lerp(from, to, 0.8f));
    const float height = high.y - low.y, seat = high.x * 0.5f;
    // The same mark is changed and pushed again, so view, reach and skip stay those of the glass
    // around it.
    mark.is = Coat::ClearGlass;
    mark.frame = 0;
    mark.outline = {{-0.1f, low.y + 0.02f}, {low.x * 0.8f, low.y + 0.02f}, {high.x * 0.82f, high.y}, {-0.1f, high.y}};
    marks.push_back(mark);
    mark.is = Coat::Seat;
    // The outline has to go, since the seats are given as boxes.
    mark.outline.clear();
    mark.round = height * 0.14f;
    // In shares of height above low.y, the wide box spans -0.04 to 0.32 and the narrow one 0.2 to
    // 0.7, so the two overlap and leave no hole. The third sits on the centre line, from 0.8 up to
    // the top.
    for (const Vector4& box : {Vector4(seat, low.y + height * 0.14f, 0.4f, height * 0.36f),
                               {seat, low.y + height * 0.45f, 0.19f, height * 0.5f},
                              {0, high.y - height * 0.1f, 0.18f, height * 0.2f}})
    {
        mark.box = box;
        marks.push_back(mark);
    }
}

// The first door entry is the front edge of the doors; each later one is a rear edge, which also
// brings a sill line and a handle.
void AddGaps(Marks& marks, const CarShape& shape)
{
    const auto belt = [&](float z) { return BeltHeight(shape, z); };
    const float sill = shape.clearance + 0.1f;
    for (size_t i = 0; i < shape.doors.size(); ++i)
    {
        // Lean is how far the seam has moved forward when it reaches the sill. A rear edge at z =
        // -0.5 passes -0.458 and ends at -0.36, where the sill line takes over.
        const float z = shape.doors[i], lean = i == 0 ? -0.02f : 0.14f, shoulder = belt(z) - shape.shoulder;
        marks.push_back({.is = Coat::Seam,
                         .line = {{z + 0.02f, belt(z) + 0.02f}, {z, shoulder}, {z + lean * 0.3f, sill + 0.16f}, {z + lean, sill}},
                         .width = gap, .reach = 0.22f});
        if (i == 0)
            continue;
        marks.push_back({.is = Coat::Seam, .line = {{z + lean, sill}, {shape.doors[0] - 0.02f, sill}}, .width = gap});
        // A dark recess with the painted grip over it. The grip is smaller and sits 9 mm higher,
        // so the dark shows mostly as a shadow below.
        marks.push_back({.is = Coat::Seam, .box = {z + 0.17f, shoulder - 0.055f, 0.17f, 0.034f}, .round = 0.017f});
        marks.push_back({.is = Coat::Paint, .box = {z + 0.17f, shoulder - 0.046f, 0.16f, 0.022f}, .round = 0.011f});
    }
    const float cowl = shape.cabin.windscreen - shape.cabin.sweep, tip = shape.Front() - shape.nose.edge - 0.1f;
    const float wing = HalfWidth(shape, cowl) - shape.tuck - 0.07f;
    if (tip - cowl < 0.6f)
        return;                                // no bonnet
    std::vector<Vector2> bonnet{{cowl, wing}};
    // The front corner of one half of the bonnet, from (tip - 0.35, 0.82 of wing) to (tip, 0). The
    // square roots make it squarer than an ellipse: at 45 degrees both shares are 0.84 instead of
    // 0.71. The abs is needed because the cosine of 90 degrees comes out slightly below zero in
    // floats, and its root would be NaN.
    for (float turn = 90; turn >= 0; turn -= 15)
        bonnet.push_back(Vector2(tip - 0.35f, 0) + glm::sqrt(glm::abs(Around(90 - turn, 1))) * Vector2(0.35f, wing * 0.82f));
    marks.push_back({.on = Top, .is = Coat::Seam, .line = bonnet, .width = gap, .reach = shape.roof});
}

// Lengths are in wheel radii, so 1 is the edge of the tyre. The discs are stacked from large to
// small, each leaving a ring of the one before: with size 0.7 the two inner tyre rings end at
// 0.886 and 0.76.
void AddRim(Marks& marks, const CarRim& rim)
{
    const float size = rim.size;
    marks.push_back(Disc(WheelSide, Coat::Rubber, 1.5f));
    marks.push_back(Disc(WheelSide, Coat::Rubber, Lerp(size, 1, 0.62f), {}, Color{0.135f, 0.135f, 0.145f, 1}));
    marks.push_back(Disc(WheelSide, Coat::Rubber, Lerp(size, 1, 0.2f), {}, Color{0.06f, 0.06f, 0.065f, 1}));
    marks.push_back(Disc(WheelSide, Coat::Chrome, size));
    marks.push_back(Disc(WheelSide, Coat::Steel, size - 0.03f, {}, Dimmed(rim.color, 0.45f)));
    marks.push_back(Disc(WheelSide, Coat::Rubber, size - 0.07f, {}, Color{0.02f, 0.02f, 0.022f, 1}));
    marks.push_back(Disc(WheelSide, Coat::Steel, size * 0.72f, {}, Color{0.25f, 0.25f, 0.26f, 1}));        // the brake disc
    marks.push_back(Disc(WheelSide, Coat::Plastic, size * 0.42f));
    // Holes 18 degrees apart, alternately at 0.53 and 0.63 of the rim's size, which keeps them on
    // the brake disc between its hub (0.42) and its edge (0.72).
    for (int i = 0; i < 20; ++i)
        marks.push_back(Disc(WheelSide, Coat::Plastic, 0.014f, Around(float(i) * 18, size * (i % 2 ? 0.63f : 0.53f))));
    // With a fork each spoke becomes two arms, half the fork's angle to either side; without one
    // there is a single arm at its own angle. Five spokes stand 72 degrees apart.
    for (int i = 0; i < rim.spokes; ++i)
        for (const float fork : rim.fork > 0 ? std::vector{-rim.fork / 2, rim.fork / 2} : std::vector{0.0f})
        {
            // Two facets, one of them in the shade
            const float turn = float(i) / float(rim.spokes) * 360;
            const Vector2 hub = Around(turn + fork, 0.1f), end = Around(turn + fork, size - 0.035f);
            // Half widths across the spoke. Both arms of a fork use the direction of the spoke's
            // middle, not their own.
            const Vector2 atHub = Around(turn + 90, rim.spokeWidth.x / 2), atEnd = Around(turn + 90, rim.spokeWidth.y / 2);
            marks.push_back({.on = WheelSide, .is = Coat::Steel, .outline = {hub - atHub, end - atEnd, end + atEnd, hub + atHub},
                             .color = Dimmed(rim.color, 0.58f)});
            // Covers the shaded facet from one edge to 0.3 past its middle line, so 65% of the
            // width is bright and 35% stays dark.
            marks.push_back({.on = WheelSide, .is = Coat::Steel,
                             .outline = {hub - atHub, end - atEnd, end + atEnd * 0.3f, hub + atHub * 0.3f},
                             .color = rim.color});
        }
    // Comes after the spokes to hide their inner ends, which start at 0.1.
    marks.push_back(Disc(WheelSide, Coat::Steel, 0.2f, {}, Dimmed(rim.color, 0.9f)));
    for (int i = 0; i < 5; ++i)
        marks.push_back(Disc(WheelSide, Coat::Plastic, 0.022f, Around(float(i) * 72 + 36, 0.14f)));
    marks.push_back(Disc(WheelSide, Coat::Black, 0.075f));
}

// A long stroke with a number at each step, a short one between them.
void AddDial(Marks& marks, CarView dial, int steps, int perStep, int firstRed, const char* unit)
{
    marks.push_back(Disc(dial, Coat::Steel, 1.5f));
    marks.push_back(Disc(dial, Coat::Rubber, 0.93f, {}, Color{0.03f, 0.03f, 0.04f, 1}));
    for (int i = 0; i <= 2 * steps; ++i)
    {
        // Strokes run from -130 to 130 degrees. With 3 steps there are 7 of them, and number 3
        // stands upright at 0.
        const float turn = (float(i) / float(2 * steps) - 0.5f) * dialSweep;
        const Coat coat = i >= 2 * firstRed ? Coat::Amber : Coat::Lamp;
        marks.push_back({.on = dial, .is = coat, .line = {Around(turn, i % 2 ? 0.82f : 0.76f), Around(turn, 0.87f)},
                         .width = 0.035f});
        if (i % 2 == 0)
            marks.push_back({.on = dial, .is = coat, .box = {Around(turn, 0.53f), 0, 0.17f},
                             .text = fmt::format("{}", i / 2 * perStep)});
    }
    marks.push_back({.on = dial, .is = Coat::White, .box = {0, -0.66f, 0, 0.13f}, .text = unit});
}

// A player's car shows all that it does, also where its designer drew no lamp for it.
void AddMissingLamps(Marks& marks, const CarShape& shape)
{
    // Looks in the shape's own marks for the same view and coat, and adds a lamp only if there is
    // none. At the tail the two lamps span -0.11 to -0.01 and 0.04 to 0.14 around the lamp
    // position, so they do not touch.
    for (const auto& [view, coat, aside] : {std::tuple(Tail, Coat::Lamp, -0.06f), {Tail, Coat::Amber, 0.09f}, {Nose, Coat::Amber, 0.09f}})
        if (std::ranges::none_of(shape.marks, [on = view, is = coat](const CarMark& mark) { return mark.on == on && mark.is == is; }))
            marks.push_back({.on = view, .is = coat, .box = {(view == Nose ? shape.nose : shape.tail).lamp + Vector2(aside, 0), 0.1f, 0.04f},
                             .round = 0.02f, .reach = 0.55f, .onlyLit = true});
}

void AddPlate(Marks& marks, const CarShape& shape, CarView view, float y)
{
    // A height of zero or less means that this end carries no plate.
    if (y <= 0)
        return;
    marks.push_back({.on = view, .is = Coat::White, .box = {0, y, 0.46f, 0.108f}, .round = 0.012f, .frame = 0.008f});
    marks.push_back({.on = view, .is = Coat::Plastic, .box = {0, y, 0, 0.066f}, .text = shape.plate});
}
}

std::vector<CarMark> MarksOf(const CarShape& shape)
{
    Marks marks;
    AddGaps(marks, shape);
    marks.insert(marks.end(), shape.marks.begin(), shape.marks.end());
    const CabinWall wall(shape);
    AddSideGlass(marks, shape, wall);
    AddScreen(marks, shape, wall, Nose, 0.1f, 0.93f);
    // Equal or reversed limits mean a car without a rear window.
    if (shape.cabin.rearWindow.x < shape.cabin.rearWindow.y)
        AddScreen(marks, shape, wall, Tail, shape.cabin.rearWindow.x, shape.cabin.rearWindow.y);
    for (const float axle : {-shape.wheelbase / 2, shape.wheelbase / 2})       // for the far body, which has no openings
        marks.push_back(Disc(Side, Coat::Rubber, shape.ArchRadius() - 0.006f, {axle, shape.wheelRadius},
                             Color{0.02f, 0.02f, 0.02f, 1}));
    AddPlate(marks, shape, Nose, shape.nose.plate);
    AddPlate(marks, shape, Tail, shape.tail.plate);
    AddRim(marks, shape.rim);
    marks.push_back(Disc(Pipe, Coat::Chrome, 1.5f));
    marks.push_back(Disc(Pipe, Coat::Rubber, 0.7f, {}, Color{0.01f, 0.01f, 0.01f, 1}));
    if (shape.drivable)
    {
        AddMissingLamps(marks, shape);
        // A speedometer of 240 gives 3 steps with the numbers 0, 80, 160 and 240. A first red step
        // of 99 is far past the end, so nothing turns amber.
        AddDial(marks, Speedometer, shape.speedometer / 80, 80, 99, "km/h");
        // Above 9 the numbers go up by two to leave room. A counter of 8 has 8 steps and is amber
        // from 6; one of 10 has 5 steps and is amber from 8.
        const int perStep = shape.revCounter > 9 ? 2 : 1;
        AddDial(marks, RevCounter, shape.revCounter / perStep, perStep, (shape.revCounter - 2) / perStep, "x1000");
    }
    return marks;
}
