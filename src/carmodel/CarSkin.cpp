/*
 * Paints the skin of a car into one set of pictures and gives the faces of its meshes their places
 * there. The constructor lays out an area for each view that the car needs, then collects the
 * marks, whose lettering depends on the scale of those areas. MakeMesh and Paint both go through
 * ToView and the same areas, which is what makes mesh and picture agree. Paint first finds the
 * depth of the body in each view, so that a mark made for one view can go on around a corner into
 * the next.
 */
#include "carmodel/CarSkin.h"
#include "carmodel/CarMarks.h"
#include "engine/jobs/Jobs.h"
#include "engine/render/Mesh.h"
#include "engine/ui/text/TextLayout.h"
#include "engine/ui/text/TextTags.h"

namespace
{
using enum CarView;

struct CoatInfo
{
    // The car's paint comes on top of this colour, weighted by a: with a paint of 0.5, Shade gives
    // 0 + 150 * 0.5 = 75.
    Color32 color;                             // a: how much of the car's own colour is added
    Color32 finish;                            // gloss, glow, glow when braking, glass
    Color32 lamps{0, 0, 0, 0};                 // of driving lights, stop lights, reversing lights, indicators
};

// Indexed by Coat, so the rows must keep the order of that enum; the assertion below checks just
// their number.
constexpr CoatInfo coats[] = {
    {{0, 0, 0, 255}, {255, 0, 0, 0}},          // Paint
    {{0, 0, 0, 150}, {150, 0, 0, 0}},          // Shade
    {{0, 0, 0, 55}, {90, 0, 0, 0}},            // Seam
    {{11, 11, 14, 0}, {190, 0, 0, 0}},         // Black
    {{26, 27, 30, 0}, {40, 0, 0, 0}},          // Plastic
    {{66, 68, 74, 0}, {60, 0, 0, 0}},          // Grey
    {{26, 26, 28, 0}, {0, 0, 0, 0}},           // Rubber
    {{150, 153, 160, 0}, {170, 0, 0, 0}},      // Steel
    {{205, 208, 215, 0}, {255, 0, 0, 130}},    // Chrome
    {{232, 232, 226, 0}, {120, 50, 0, 0}},     // White
    {{240, 180, 30, 0}, {120, 50, 0, 0}},      // Yellow
    {{24, 70, 170, 0}, {255, 0, 0, 0}},        // Blue
    {{158, 100, 58, 0}, {40, 0, 0, 0}},        // Leather
    {{12, 17, 23, 0}, {255, 0, 0, 255}},       // Glass
    {{44, 58, 68, 0}, {255, 120, 0, 255}},     // ClearGlass
    {{9, 11, 14, 0}, {255, 0, 0, 255}},        // Seat
    {{26, 42, 80, 50}, {255, 80, 0, 255}},     // Jacket, or another of them
    {{122, 84, 64, 0}, {255, 80, 0, 255}},     // Face
    {{14, 11, 10, 0}, {255, 0, 0, 255}},       // Hair
    {{58, 64, 74, 0}, {255, 0, 0, 200}, {90, 0, 0, 0}},        // Lens
    {{240, 246, 255, 0}, {100, 255, 0, 0}, {255, 0, 0, 0}},    // Lamp
    {{255, 150, 24, 0}, {150, 200, 0, 0}, {0, 0, 0, 255}},     // Amber
    {{92, 6, 12, 0}, {255, 170, 110, 0}, {150, 110, 0, 0}},    // RedLens
    {{250, 30, 26, 0}, {100, 255, 255, 0}, {255, 255, 0, 0}},  // StopLamp
    {{250, 30, 26, 0}, {100, 255, 0, 0}},      // RedLamp
    {{30, 100, 255, 0}, {100, 255, 0, 0}},     // BlueLamp
};
static_assert(std::size(coats) == size_t(Coat::Count));

// Each kind of car has one, and a little of each car's own paint is in it, so few drivers are dressed alike. Blue is the police's.
constexpr Color32 jackets[] = {{26, 42, 80, 50}, {96, 88, 70, 50}, {92, 26, 20, 50}, {34, 62, 44, 50}, {112, 70, 16, 50}};

constexpr int swatch = 8;                      // texels; one for each coat lies along the lower edge
constexpr float margin = 0.06f;                // metres around a view, so that its neighbour does not shine in from afar
// The depth where no face has been drawn. FillGaps looks for exactly this value.
constexpr float unseen = -1e9f;

bool IsRound(CarView view)
{
    // Relies on the round views standing last in the enum, before Count.
    return view >= WheelSide;
}

// A point of the car as a view has it; z grows towards the viewer.
Vector3 ToView(CarView view, Vector3 p)
{
    // Side and Top drop the sign of x, so both halves of the car fall onto the same texels. Nose
    // and Tail keep it and show the whole width.
    switch (view)
    {
    case Side:
    case LeftSide: return {p.z, p.y, std::abs(p.x)};
    case Top: return {p.z, std::abs(p.x), p.y};
    case Tail: return {p.x, p.y, -p.z};
    default: return p;
    }
}

// Undoes ToView for the half that the view shows. Side sees (-0.8, 0.5, 1) as (1, 0.5, 0.8); from
// there Side leads back to x = 0.8 and LeftSide to x = -0.8.
Vector3 FromView(CarView view, Vector3 p)
{
    switch (view)
    {
    case Side: return {p.z, p.y, p.x};
    case LeftSide: return {-p.z, p.y, p.x};
    case Top: return {p.y, p.z, p.x};
    case Tail: return {p.x, p.y, -p.z};
    default: return p;
    }
}

// These distances are below 0 inside. A box is drawn smaller by the radius of its corners, and DistanceTo lets it grow again.
float DistanceToBox(const CarMark& mark, Vector2 p)
{
    // For a box at 0 that is 0.4 wide and 0.2 high with corners of 0.05, the point (0.3, 0) gives
    // (0.15, -0.05) and so 0.15; DistanceTo takes off the 0.05, and the true gap of 0.1 is left.
    const Vector2 beyond = glm::abs(p - Vector2(mark.box)) - Vector2(mark.box.z, mark.box.w) / 2.0f + mark.round;
    return Length(glm::max(beyond, 0.0f)) + std::min(std::max(beyond.x, beyond.y), 0.0f);
}

float DistanceToLine(const std::vector<Vector2>& points, bool isClosed, Vector2 p)
{
    float nearest = 1e9f;                      // squared
    bool isInside = false;                     // it changes with each edge that lies to one side of the point
    // A closed line begins with the edge from its last point to its first, an open one has no such
    // edge.
    for (size_t i = isClosed ? 0 : 1; i < points.size(); ++i)
    {
        const Vector2 a = points[i > 0 ? i - 1 : points.size() - 1], edge = points[i] - a, to = p - a;
        // The nearest point of the edge, kept between its ends. The tiny addend avoids a division
        // by zero where two points coincide.
        const Vector2 way = to - edge * Clamp01(Dot(to, edge) / (Dot(edge, edge) + 1e-12f));
        nearest = std::min(nearest, Dot(way, way));
        // Counts the edges that cross the point's height at a greater x; an odd number means
        // inside. A corner at just that height belongs to one side of both comparisons, so it is
        // not counted twice. The last comparison makes up for edges that run downwards.
        if ((a.y > p.y) != (points[i].y > p.y) && (edge.x * to.y > edge.y * to.x) == (edge.y > 0))
            isInside = !isInside;
    }
    return std::sqrt(nearest) * (isInside ? -1.0f : 1.0f);
}

float DistanceTo(const CarMark& mark, Vector2 p)
{
    float distance;
    if (!mark.line.empty())
        distance = DistanceToLine(mark.line, false, p);
    else if (!mark.outline.empty())
        distance = DistanceToLine(mark.outline, true, p);
    else
        distance = DistanceToBox(mark, p);
    distance -= mark.round;
    // A width leaves a band along the edge. With 0.02, a distance of 0.01 becomes 0, the rim of
    // the band, and -0.03 becomes 0.02, which is outside: the middle is hollow.
    return mark.width > 0 ? std::abs(distance) - mark.width / 2 : distance;
}

std::pair<Vector2, Vector2> ExtentOf(const CarMark& mark)
{
    Vector2 low = Vector2(mark.box) - Vector2(mark.box.z, mark.box.w) / 2.0f, high = 2.0f * Vector2(mark.box) - low;
    // Points take precedence over the box, as in DistanceTo. For lettering the box must already
    // have the size of its picture, which AddMark sees to.
    if (const std::vector<Vector2>& points = mark.line.empty() ? mark.outline : mark.line; !points.empty())
    {
        low = high = points[0];
        for (const Vector2& point : points)
        {
            low = glm::min(low, point);
            high = glm::max(high, point);
        }
    }
    // Must hold all that Draw may touch, the frame and the soft edge included, since Draw skips
    // what lies beyond.
    const float around = mark.round + mark.width + mark.frame + 0.02f;
    return {low - around, high + around};
}

GlyphPicture SetText(const std::string& text, float capitals)      // pixels; the capitals stand midway up the picture
{
    const float size = capitals / GetFontMetrics().capitals;
    const std::vector<RunGlyph> glyphs = ShapeRun(ReadTags(text, {}).characters, true);
    float length = 0;
    for (const RunGlyph& glyph : glyphs)
        length += glyph.advance * size;
    // Two pixels stay free at either end. The height is 0.3 + 1 + 0.3 capitals: with capitals of
    // 20 pixels it is 32, and they stand from row 6 to row 26.
    GlyphPicture line{.width = int(length) + 4, .height = int(capitals * 1.6f)};
    line.coverage.resize(size_t(line.width * line.height));
    float pen = 2;
    for (const RunGlyph& glyph : glyphs)
    {
        // The fraction of the pen goes into the glyph's raster and its whole part into the column
        // below, so the spacing is not rounded to pixels.
        const GlyphPicture letter = RasterGlyph(glyph.shape, size, pen - std::floor(pen), 0);
        for (int y = 0; y < letter.height; ++y)
            for (int x = 0; x < letter.width; ++x)
            {
                const int column = int(pen) + letter.left + x, row = int(capitals * 0.3f) + letter.bottom + y;
                // Letters may overlap, and or-ing never makes a pixel fainter than either of them
                // had it. What sticks out of the picture is cut off.
                if (column >= 0 && column < line.width && row >= 0 && row < line.height)
                    line.coverage[size_t(row * line.width + column)] |= letter.coverage[size_t(y * letter.width + x)];
            }
        pen += glyph.advance * size;
    }
    return line;
}

float CoverageAt(const GlyphPicture& picture, Vector2 fromMiddle)  // the mean of four pixels: they are twice as fine as the skin
{
    // In a picture 10 wide the middle falls on 4.5, so pixels 4 and 5 are taken, one on either
    // side of it.
    const int x = int(std::floor(fromMiddle.x + float(picture.width - 1) / 2));
    const int y = int(std::floor(fromMiddle.y + float(picture.height - 1) / 2));
    if (x < 0 || y < 0 || x + 1 >= picture.width || y + 1 >= picture.height)
        return 0;
    const uint8_t* pixel = &picture.coverage[size_t(y * picture.width + x)];
    return float(pixel[0] + pixel[1] + pixel[picture.width] + pixel[picture.width + 1]) / (4 * 255);
}

void Blend(Color32& under, Color32 over, float cover)
{
    // Of 256 and not 255, so that full cover gives exactly the upper colour after the shift: 0 +
    // (255 * 256 >> 8) = 255.
    const int share = int(cover * 256);
    const auto mix = [share](uint8_t a, uint8_t b) { return uint8_t(a + ((b - a) * share >> 8)); };
    under = {mix(under.r, over.r), mix(under.g, over.g), mix(under.b, over.b), mix(under.a, over.a)};
}

void Blend(CarSkinPictures& pictures, int x, int y, const CoatInfo& coat, float cover, bool onlyLit = false)
{
    if (cover <= 0)
        return;
    // Lamps and finish have half the width and height, so just texels with even x and y write to
    // them: (10, 6) goes to (5, 3). This must come before the return for onlyLit, as such a mark
    // changes nothing but the lamps.
    if (x % 2 == 0 && y % 2 == 0 && !pictures.lamps.pixels.empty())
        Blend(pictures.lamps.pixels[size_t(y / 2 * pictures.lamps.width + x / 2)], coat.lamps, cover);
    if (onlyLit)
        return;
    Blend(pictures.colors.pixels[size_t(y * pictures.colors.width + x)], coat.color, cover);
    if (x % 2 == 0 && y % 2 == 0)
        Blend(pictures.finish.pixels[size_t(y / 2 * pictures.finish.width + x / 2)], coat.finish, cover);
}

// Draws a triangle into the depths of a view, where nothing nearer is. Its corners are [column, row, depth].
void AddDepths(std::vector<float>& depths, int width, int height, const Vector3 (&corners)[3])
{
    const auto& [p, q, r] = corners;
    const Vector3 low = glm::min(p, glm::min(q, r)), high = glm::max(p, glm::max(q, r));
    const Vector3 a = q - p, b = r - p;
    // Twice the area, with a sign. A triangle seen edge-on has next to none and would divide by
    // zero below.
    const float size = a.x * b.y - a.y * b.x;
    if (std::abs(size) < 1e-3f)
        return;
    for (int y = std::max(int(low.y), 0); y <= std::min(int(high.y), height - 1); ++y)
        for (int x = std::max(int(low.x), 0); x <= std::min(int(high.x), width - 1); ++x)
        {
            const float right = float(x) - p.x, up = float(y) - p.y;
            // The sign of `size` cancels out, so the corners may run either way round. With p at
            // 0, a = (4, 0) and b = (0, 4), the point (1, 2) gives s = 4 / 16 and t = 8 / 16.
            const float s = (right * b.y - up * b.x) / size, t = (up * a.x - right * a.y) / size;      // shares of a and b
            float& depth = depths[size_t(y * width + x)];
            // The small tolerance keeps a texel on the edge between two triangles from being
            // missed by both. The greater depth is nearer to the viewer and wins.
            if (s >= -1e-3f && t >= -1e-3f && s + t <= 1.001f)
                depth = std::max(depth, p.z + a.z * s + b.z * t);
        }
}

// Only the right half of these is drawn.
bool IsMirrored(const CarMark& mark)
{
    // Side and Top are folded by ToView already. Text is left out, as its mirror image would read
    // backwards.
    return (mark.on == Nose || mark.on == Tail) && mark.text.empty();
}

CoatInfo CoatOf(const CarMark& mark)
{
    CoatInfo coat = coats[size_t(mark.is)];
    // Alpha 0, so none of the car's paint is mixed into a colour that the mark brings along.
    if (mark.color)
        coat.color = Color{mark.color->r, mark.color->g, mark.color->b, 0};
    if (mark.on == Tail && mark.is == Coat::Lamp)
        coat.lamps = {0, 0, 255, 0};           // white at the back is for reversing
    return coat;
}

// Where a row of depths sees nothing, it takes what it saw last: marks go on a little beyond the edge of the car.
void FillGaps(float* first, int count, int stride)
{
    // The first pass fills what follows a seen texel, the second what is left before the first
    // one: [-, -, 3, -, 5] becomes [-, -, 3, 3, 5] and then [3, 3, 3, 3, 5]. A row that has seen
    // nothing stays as it is. The stride is 1 along a row and the width along a column.
    for (int i = 1; i < count; ++i)
        if (first[i * stride] == unseen)
            first[i * stride] = first[(i - 1) * stride];
    for (int i = count - 1; i-- > 0;)
        if (first[i * stride] == unseen)
            first[i * stride] = first[(i + 1) * stride];
}
}

CarSkin::CarSkin(const CarShape& shape, CarFaces body) : m_body(std::move(body)), m_isDrivable(shape.drivable)
{
    // Faces with a coat or a disc of their own take no marks from the flat views, so they must not
    // hide the body in the depths either.
    std::erase_if(m_body.all, [](const CarFace& face) { return face.cover.coat || face.cover.disc; });
    m_min = {-shape.width / 2, 0, shape.Rear()};
    m_max = {shape.width / 2, shape.roof, shape.Front()};
    // Chosen by the measures, so a kind keeps its jacket from run to run. The defaults give 578,
    // and 578 % 5 = 3 picks the fourth.
    m_jacket = jackets[size_t((shape.width + shape.wheelbase + shape.roof) * 100 + 0.5f) % std::size(jackets)];
    // The body may rise above the roof's height; the views must have room for that.
    for (const CarFace& face : m_body.all)
        for (const CarCorner& corner : face.corners)
            m_max.y = std::max(m_max.y, corner.position.y);
    const auto isLettering = [](const CarMark& mark) { return mark.on == Side && !mark.text.empty(); };
    // The left side gets an area of its own just for lettering; otherwise it shares the right
    // one's. AddMark needs the scales that are set here.
    LayOut(shape.drivable, std::ranges::any_of(shape.marks, isLettering));
    for (const CarMark& mark : MarksOf(shape))
        AddMark(mark);
}

void CarSkin::LayOut(bool isFine, bool hasLeftSide)
{
    m_width = isFine ? 1024 : 512;
    // The swatches take the lower half of these rows, and the views begin above them.
    m_height = 2 * swatch;
    int x = 0, y = m_height;
    const auto place = [&](CarView view, float shareOfWidth)
    {
        Area& area = m_areas[size_t(view)];
        Vector2 to(1.1f, 1.1f);
        area.from = -to;
        if (!IsRound(view))
        {
            // Top sees x folded, so its lower edge is the middle of the car and not its left side.
            area.from = Vector2(ToView(view, {view == Top ? 0 : m_min.x, m_min.y, m_min.z})) - margin;
            to = Vector2(ToView(view, m_max)) + margin;
        }
        // Sizes and places are multiples of 4, so two areas never share a texel of the pictures at
        // half size.
        area.width = int(float(m_width) * shareOfWidth) / 4 * 4;
        area.scale = float(area.width) / (to.x - area.from.x);
        // One scale, in texels per metre, serves both directions. With the default measures Side
        // is 4.24 m long and 1.57 m high: 1024 texels give a scale of 241.5, and the height of
        // 379.2 is rounded up to 380.
        area.height = int((to.y - area.from.y) * area.scale + 4) / 4 * 4;
        // A view that does not fit begins a new row above the highest area so far.
        if (x + area.width > m_width)
        {
            x = 0;
            y = m_height;
        }
        area.x = std::exchange(x, x + area.width);
        area.y = y;
        m_height = std::max(m_height, y + area.height);
    };
    place(Side, 1);
    if (hasLeftSide)
        place(LeftSide, 1);
    place(Top, isFine ? 1 : 0.7f);
    place(WheelSide, 0.24f);
    place(Pipe, 0.04f);
    if (isFine)
    {
        place(Speedometer, 0.2f);
        place(RevCounter, 0.2f);
    }
    // The order matters for the packing: the shares of Tail and Nose add up to 1, so the two fit
    // side by side in a row.
    place(Tail, 0.54f);
    place(Nose, 0.46f);
}

void CarSkin::AddMark(const CarMark& mark)
{
    Mark next{mark};
    if (!mark.text.empty())
    {
        // Twice as fine as the skin, which is what CoverageAt expects when it takes the mean of
        // four pixels.
        next.letterScale = 2 * AreaOf(mark.on).scale;
        next.lettering = SetText(mark.text, mark.box.w * next.letterScale);
        next.box.z = float(next.lettering.width) / next.letterScale;
        next.box.w = float(next.lettering.height) / next.letterScale;
    }
    // Each copy lies one step further than the last: a count of 3 with a step of 0.1 gives 0, 0.1
    // and 0.2. Box and points move together, and a count of 0 draws nothing.
    for (int i = 0; i < mark.count; ++i)
    {
        m_marks.push_back(next);
        next.box += Vector4(mark.step, 0, 0);
        for (std::vector<Vector2>* points : {&next.outline, &next.line})
            for (Vector2& point : *points)
                point += mark.step;
    }
}

CarView CarSkin::ViewOf(const CarFace& face) const
{
    const Vector3 normal = face.Normal();
    const float up = normal.y * 0.6f;          // the ends are finer, and seen more
    // Compares the parts of the normal with each other, so its length does not matter. A slope of
    // (0, 0.8, 0.6) has up = 0.48 and goes to Nose, not to Top. A scale of 0 means that LeftSide
    // was not laid out.
    if (std::abs(normal.x) > std::max(up, std::abs(normal.z)))
        return normal.x < 0 && AreaOf(LeftSide).scale > 0 ? LeftSide : Side;
    return up > std::abs(normal.z) ? Top : normal.z > 0 ? Nose : Tail;
}

Vector2 CarSkin::UvOf(const CarFace& face, const CarCorner& corner) const
{
    const Vector2 size(m_width, m_height);
    // All corners of such a face get the middle of its coat's swatch, away from the neighbours:
    // coat 3 lies at texel (28, 4).
    if (face.cover.coat)
        return Vector2(float(*face.cover.coat) + 0.5f, 0.5f) * float(swatch) / size;
    const CarView view = face.cover.disc ? *face.cover.disc : ViewOf(face);
    const Area& area = AreaOf(view);
    const Vector2 point = face.cover.disc ? corner.onDisc : Vector2(ToView(view, corner.position));
    return (Vector2(area.x, area.y) + area.Texel(point)) / size;
}

// The livery is a square. From its lower edge: the car from above, from the right and from the left, each with the nose to the
// right; then nose and tail side by side.
Vector2 CarSkin::LiveryUvOf(const CarFace& face, Vector3 point) const
{
    constexpr float rightBegins = 0.38f, leftBegins = 0.59f, endsBegin = 0.8f;                 // from the lower edge
    constexpr Vector3 room{0.2f, 0.1f, 0.25f};                     // metres for kits
    // The room for kits is added on both sides of x and z but just above in y, since the ground is
    // the lowest. What sticks out further is clamped to the rim of its strip.
    const Vector3 low = m_min - room * Vector3(1, 0, 1), share = glm::clamp((point - low) / (m_max + room - low), 0.0f, 1.0f);
    switch (ViewOf(face))
    {
    case Top: return {share.z, share.x * rightBegins};
    case Nose: return {share.x * 0.5f, endsBegin + share.y * 0.2f};
    case Tail: return {0.5f + share.x * 0.5f, endsBegin + share.y * 0.2f};
    default: return {share.z, (face.Normal().x > 0 ? rightBegins : leftBegins) + share.y * 0.21f};
    }
}

CarFaces CarSkin::FacesWithLamps(bool inFront) const
{
    const auto liesOn = [&](const Mark& mark, const CarFace& face)
    {
        if (IsRound(mark.on) || coats[size_t(mark.is)].lamps == Color32(0, 0, 0, 0))
            return false;
        Vector3 low(INFINITY), high(-INFINITY);
        for (const CarCorner& corner : face.corners)
        {
            // The left half is folded onto the right, where marks are drawn, while z keeps its
            // sign so that front and rear stay apart.
            const Vector3 seen = ToView(mark.on, glm::abs(corner.position) * Vector3(1, 1, Sign(corner.position.z)));
            low = glm::min(low, seen);
            high = glm::max(high, seen);
        }
        const auto [from, to] = ExtentOf(mark);
        const float deepest = ToView(mark.on, mark.on == Tail ? m_min : m_max).z - mark.reach;
        // Compares bounding boxes, so a face near a lamp may be included though the lamp's outline
        // misses it.
        return low.x < to.x && high.x > from.x && low.y < to.y && high.y > from.y && high.z > deepest;
    };
    CarFaces faces;
    // The first corner alone decides whether a face counts as front or rear.
    for (const CarFace& face : m_body.all)
        if (!face.isTrim && (face.corners[0].position.z > 0) == inFront &&
            std::ranges::any_of(m_marks, [&](const Mark& mark) { return liesOn(mark, face); }))
            faces.all.push_back(face);
    return faces;
}

std::shared_ptr<Mesh> MakePlainMesh(const CarFaces& faces, const Color& paint)
{
    auto mesh = std::make_shared<Mesh>();
    mesh->subMeshes.resize(1);
    // Corners that agree in all of these values share one vertex. The size before insertion is the
    // index of a new one.
    std::map<std::array<float, 8>, uint32_t> known;
    for (const CarFace& face : faces.all)
        for (const auto& [p, n, onDisc, light] : face.corners)
        {
            const Coat coat = face.cover.coat.value_or(Coat::Paint);
            const auto [place, isNew] = known.try_emplace({p.x, p.y, p.z, n.x, n.y, n.z, light, float(coat)}, uint32_t(known.size()));
            if (isNew)
            {
                const auto& [color, finish, lamps] = coats[size_t(coat)];
                const auto lit = [by = light, painted = color.a](uint8_t own, float tint)
                {
                    // Own colour plus the share of the paint, times the light of the corner. The
                    // limit keeps a bright corner from wrapping around in 8 bits.
                    return uint8_t(std::min((float(own) + float(painted) * tint) * by, 255.0f));
                };
                mesh->positions.push_back(p);
                mesh->normals.push_back(n);
                mesh->colors.emplace_back(lit(color.r, paint.r), lit(color.g, paint.g), lit(color.b, paint.b), finish.r);
            }
            mesh->subMeshes[0].push_back(place->second);
        }
    mesh->Changed();
    return mesh;
}

Color32 CarSkin::ColorOf(Coat coat) const
{
    return coat == Coat::Jacket ? m_jacket : coats[size_t(coat)].color;
}

std::shared_ptr<Mesh> CarSkin::MakeMesh(const CarFaces& faces, bool plain) const
{
    auto mesh = std::make_shared<Mesh>();
    mesh->subMeshes.resize(1);
    // With the uv in the key, a corner gets a second vertex where its faces lie in different
    // views; one vertex could not hold both places.
    std::map<std::array<float, 11>, uint32_t> known;
    for (const CarFace& face : faces.all)
        for (const CarCorner& corner : face.corners)
        {
            const Vector3 p = corner.position, n = corner.normal;
            const Vector2 uv = UvOf(face, corner), livery = m_isDrivable && !plain ? LiveryUvOf(face, p) : Vector2();
            const auto [place, isNew] = known.try_emplace({p.x, p.y, p.z, n.x, n.y, n.z, uv.x, uv.y, livery.x, livery.y, corner.light},
                                                          uint32_t(known.size()));
            if (isNew)
            {
                mesh->positions.push_back(p);
                mesh->normals.push_back(n);
                mesh->uvs[0].push_back(uv);
                // A plain mesh of a drivable car has this channel as well, filled with zeros, so
                // it is as long as the positions.
                if (m_isDrivable)
                    mesh->uvs[1].push_back(livery);
                const Color32 color = plain && face.cover.coat ? ColorOf(*face.cover.coat) : Color32();
                const auto lit = [&](uint8_t value) { return uint8_t(std::min(float(value) * corner.light, 255.0f)); };
                mesh->colors.emplace_back(lit(color.r), lit(color.g), lit(color.b));
            }
            mesh->subMeshes[0].push_back(place->second);
        }
    mesh->Changed();
    return mesh;
}

// For each texel of a view, how near to the viewer the body is there.
std::vector<float> CarSkin::DepthsOf(CarView view) const
{
    const Area& area = AreaOf(view);
    // Round things are flat to their own view, so depth 0 serves for all of their texels.
    std::vector<float> depths(size_t(area.width * area.height), IsRound(view) ? 0 : unseen);
    if (IsRound(view))
        return depths;
    for (const CarFace& face : m_body.all)
    {
        constexpr float enlarge = 1e4f;        // the normal of a small face is too short to be normalised
        // FromView turns Forward into the direction towards the viewer. Faces that are seen almost
        // edge-on are left out as well.
        if (Dot(Normalize(face.Normal() * enlarge), FromView(view, Forward)) < 0.02f)
            continue;                          // it looks away
        Vector3 corners[3];
        for (int i = 0; i < 3; ++i)
        {
            const Vector3 seen = ToView(view, face.corners[i].position);
            // Half a texel is taken off so that whole numbers in AddDepths mean the middles of
            // texels.
            corners[i] = {area.Texel(seen) - 0.5f, seen.z};
        }
        AddDepths(depths, area.width, area.height, corners);
    }
    // Columns first: afterwards a column is either full or wholly empty, and the rows can fill the
    // empty ones from their neighbours.
    for (int x = 0; x < area.width; ++x)
        FillGaps(&depths[size_t(x)], area.height, area.width);
    for (int y = 0; y < area.height; ++y)
        FillGaps(&depths[size_t(y * area.width)], area.width, 1);
    return depths;
}

// The corners of what a mark may cover of a view, when it lies between these depths of its own.
std::pair<Vector2, Vector2> CarSkin::TexelsOf(const Mark& mark, CarView view, float deepest, float nearest) const
{
    const Area& area = AreaOf(view);
    const auto [low, high] = ExtentOf(mark);
    // Two opposite corners of the mark's space are carried through the car into this view. For a
    // mark of Nose seen from the side, its depth becomes the length along the picture.
    const Vector2 a = area.Texel(ToView(view, FromView(mark.on, {low, deepest})));
    const Vector2 b = area.Texel(ToView(view, FromView(mark.on, {high, nearest})));
    Vector2 from = glm::min(a, b), to = glm::max(a, b);
    const float innermost = mark.on == Side ? deepest : mark.on == Top ? low.y : low.x;
    if (view == Top && innermost < 0)          // it crosses the middle of the car
        from.y = 0;
    // Nose and Tail show both halves, so the range is made symmetric. In an area 200 wide, 120 to
    // 160 becomes 40 to 160.
    if ((view == Nose || view == Tail) && (mark.on != view || IsMirrored(mark)))
    {
        to.x = std::max(to.x, float(area.width) - from.x);
        from.x = float(area.width) - to.x;
    }
    return {from, to};
}

void CarSkin::Draw(const Mark& mark, CarView view, const std::vector<float>& depths, CarSkinPictures& pictures) const
{
    const bool isText = !mark.text.empty();
    if (isText && view != mark.on && !(view == LeftSide && mark.on == Side))
        return;                                // lettering does not reach around corners
    const Area& area = AreaOf(view);

    // Between which depths it lies, as the view that it is drawn for has them.
    const float outermost = IsRound(view) ? 0.1f : ToView(mark.on, mark.on == Tail ? m_min : m_max).z;
    // Without a skip the mark also covers what stands up to 0.2 further out than the body's
    // measures. For Side with the default width and reach, depths from 0.44 to 1.09 are covered.
    const float nearest = outermost - mark.skip + (mark.skip > 0 ? 0 : 0.2f), deepest = outermost - mark.reach;
    const float faded = deepest - 0.02f;       // its edge there is smooth, too

    const auto [low, high] = ExtentOf(mark);
    const auto [from, to] = TexelsOf(mark, view, faded, nearest);
    const CoatInfo coat = CoatOf(mark);
    const bool isMirrored = IsMirrored(mark);
    // Seen from the front or from the left, the view's x runs against the direction of reading.
    const Vector2 reading(view == Nose || view == LeftSide ? -1 : 1, 1);       // the way that letters follow each other
    const float texel = 1 / area.scale;
    // So far away that the first texel is sure to be measured.
    Vector2 measuredAt(1e3f, 1e3f);
    float measured = 0;
    for (int y = std::max(int(from.y), 0); y < std::min(int(to.y) + 1, area.height); ++y)
        for (int x = std::max(int(from.x), 0); x < std::min(int(to.x) + 1, area.width); ++x)
        {
            // The texel's depth makes it a point of the car, which is then looked at as the mark's
            // own view sees it. This is how a stripe on the side goes on around the corner.
            Vector3 p = ToView(mark.on, FromView(view, {area.Point(x, y), depths[size_t(y * area.width + x)]}));
            p.x = isMirrored ? std::abs(p.x) : p.x;
            if (p.x < low.x || p.x > high.x || p.y < low.y || p.y > high.y || p.z > nearest || p.z < faded)
                continue;
            const auto blend = [&](const CoatInfo& with, float cover, bool onlyLit)
            {
                Blend(pictures, area.x + x, area.y + y, with, cover, onlyLit);
            };
            if (isText)
            {
                const Vector2 fromMiddle = (Vector2(p) - Vector2(mark.box)) * reading * mark.letterScale;
                blend(coat, CoverageAt(mark.lettering, fromMiddle), false);
                continue;
            }
            // A step changes the distance by no more than its length, so far from the edge there is no need to measure again.
            const float atLeast = std::abs(measured) - std::abs(p.x - measuredAt.x) - std::abs(p.y - measuredAt.y);
            // When this is skipped, the older distance is still on the right side of the edge and
            // far enough from it for the cover to be 0 or 1 as it should.
            if (atLeast < mark.frame + texel)
                measured = DistanceTo(mark, measuredAt = p);
            // Cuts the mark off at its reach as if by one more edge. The frame is added so that
            // its outer rim, not the mark's, ends at `deepest`.
            const float distance = std::max(measured, deepest + mark.frame - p.z);
            // The frame goes first and reaches under the mark, which is then drawn over it.
            if (mark.frame > 0 && distance > -texel)
                blend(coats[size_t(Coat::Black)], Clamp01(0.5f - (distance - mark.frame) / texel), false);
            // The edge is one texel wide: half covered at distance 0, fully half a texel inside,
            // not at all half a texel outside.
            blend(coat, Clamp01(0.5f - distance / texel), mark.onlyLit);
        }
}

CarSkinPictures CarSkin::Paint() const
{
    const CoatInfo& paint = coats[size_t(Coat::Paint)];
    // Everything begins as bare paint. The lamps stay empty unless the car is drivable, and Blend
    // skips them then.
    CarSkinPictures pictures{{m_width, m_height, std::vector(size_t(m_width * m_height), paint.color)},
                             {m_width / 2, m_height / 2, std::vector(size_t(m_width * m_height / 4), paint.finish)}};
    if (m_isDrivable)
        pictures.lamps = {m_width / 2, m_height / 2, std::vector(pictures.finish.pixels.size(), paint.lamps)};
    for (int y = 0; y < swatch; ++y)
        for (int x = 0; x < int(Coat::Count) * swatch; ++x)
        {
            CoatInfo coat = coats[x / swatch];
            coat.color = ColorOf(Coat(x / swatch));
            Blend(pictures, x, y, coat, 1);
        }
    // Each view writes to its own area alone, so they can be painted at the same time without a
    // lock. Within a view the marks keep their order, and later ones cover earlier ones.
    ParallelFor(int(CarView::Count), 1, [&](int number)
    {
        const CarView view = CarView(number);
        if (AreaOf(view).scale == 0)
            return;
        const std::vector<float> depths = DepthsOf(view);
        // A round mark stays in its own view; a flat one is tried in all flat views, where the
        // depths decide what it covers.
        for (const Mark& mark : m_marks)
            if (mark.on == view || (!IsRound(mark.on) && !IsRound(view)))
                Draw(mark, view, depths, pictures);
    });
    return pictures;
}
