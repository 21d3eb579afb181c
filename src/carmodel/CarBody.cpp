/*
 * Builds the faces of a car from the measures in a CarShape, at three levels of detail. Body and
 * cabin are sheets: columns that run from the middle of the tail around one side to the middle of
 * the nose, each with points from bottom to top, and quads between neighbours become the skin.
 * HalfWidth and DeckHeight are asked by nearly every part, which is how separate parts meet.
 * BuildCarBody makes the half with positive x, mirrors it, and then adds what must not be doubled.
 * Faces are tagged with their body part as a range, right after they are added.
 */
#include "carmodel/CarBody.h"
#include "data/records/CustomisationRecords.h"

namespace
{
constexpr float deckCrown = 0.045f, roofCrown = 0.045f;            // metres that the middle is higher than the edges
constexpr float archOverlap = 0.03f;                               // the wall is cut wider than the arch, whose lip hides the cut
constexpr float bevelHeight = 0.028f, bevelWidth = 0.035f;         // of the edge between the wall and its lid

// AddEnd makes 1 + 1 + 4 columns for the near wall and AddArch one for each of its seven shares.
// Change these numbers together with those lists, because Nose, Tail and Sills cut the wall by
// them.
constexpr ptrdiff_t endColumns = 6, archColumns = 7;               // of the near wall

template<class T>
std::span<const T> Choose(CarDetail detail, std::span<const T> near, std::span<const T> far, std::span<const T> tiny)
{
    return detail == CarDetail::Near ? near : detail == CarDetail::Far ? far : tiny;
}

// Smooth through its points, level beyond its ends.
float Follow(const std::vector<Vector2>& line, float z)
{
    if (z <= line.front().x)
        return line.front().y;
    // The slope at a point is that of the line between its two neighbours, or of the one piece
    // beside it at either end. The x of the points must strictly rise, or this divides by zero.
    const auto slope = [&](size_t i)
    {
        const Vector2 way = line[std::min(i + 1, line.size() - 1)] - line[i > 0 ? i - 1 : 0];
        return way.y / way.x;
    };
    for (size_t i = 1; i < line.size(); ++i)
        if (z <= line[i].x)
        {
            const Vector2 way = line[i] - line[i - 1];
            const float t = (z - line[i - 1].x) / way.x;
            // Bends the straight piece so that it leaves and arrives with the slopes of its ends.
            // For the points (0,0), (1,1), (2,0) and z = 0.5, the slopes are 1 and 0, bend is 0.5,
            // and the result is 0.5 + 0.5 * 0.25 = 0.625. The curve can rise above its points
            // between them.
            const float bend = (slope(i - 1) * way.x - way.y) * (1 - t) - (slope(i) * way.x - way.y) * t;
            return line[i - 1].y + way.y * t + bend * t * (1 - t);
        }
    return line.back().y;
}

// Takes the height a step to either side in x and z. Where the ground rises by 0.1 per metre
// towards x, the first part is -0.006 against 0.06 upwards, so the normal leans back from the
// rise.
template<class Height>
Vector3 NormalOf(Height height, Vector3 at)
{
    constexpr float step = 0.03f;
    return Normalize({height(at.x - step, at.z) - height(at.x + step, at.z), 2 * step,
                      height(at.x, at.z - step) - height(at.x, at.z + step)});
}

// The normal of a wall at one end of the band above a row. It blends into the next band unless the two meet in a crease.
Vector3 WallNormal(const Sheet& wall, size_t column, size_t band, bool upperEnd, size_t lastRow, bool crease)
{
    constexpr float creaseAngle = 24;          // degrees
    const size_t row = band + upperEnd;
    const Vector3 mirror(-1, 1, 1);
    const std::vector<Vector3>& points = wall[column];
    // The first and last columns stand in the middle of the car, where the mirrored half goes on.
    // Their missing neighbour is the other one's mirror image, which leaves the normal no sideways
    // part and so no visible seam.
    const Vector3 before = column > 0 ? wall[column - 1][row] : wall[1][row] * mirror;
    const Vector3 after = column + 1 < wall.size() ? wall[column + 1][row] : wall[column - 1][row] * mirror;
    Vector3 rising = points[band + 1] - points[band];
    if (row > 0 && row < lastRow && !crease && Angle(points[row] - points[row - 1], points[row + 1] - points[row]) < creaseAngle)
        rising = points[row + 1] - points[row - 1];
    // Points outwards only if the columns run from tail to nose: up crossed with forward is right.
    // At the tail, where they run from the middle to the side, the same product looks backwards.
    return Normalize(Cross(Normalize(rising), Normalize(after - before)));
}

// Panels are never quite flat: bent a little more than their triangles, they show the horizon running over them.
Vector3 Swell(Vector3 normal, bool upperEnd)
{
    return Normalize(normal + Up * (upperEnd ? 0.07f : -0.07f));
}

// along: 0 at the rear window, 1 at the windscreen
float CabinTaper(const CarCabin& cabin, float along)
{
    // The full width is reached at along = 1 / 2.4, about 0.42 of the way from the rear window.
    return Lerp(cabin.rearWidth, 1, along * 2.4f);
}

// The body below the windows, for the half with positive x. The constructor lays out the wall in
// the order tail, rear arch, doors, front arch, nose; AddTo makes faces of it. It keeps a
// reference to the shape, which must outlive it.
class LowerBody
{
public:
    using enum BodyWall::Row;

    LowerBody(const CarShape& shape, CarDetail detail) : m_shape(shape), m_detail(detail), m_isNear(detail == CarDetail::Near)
    {
        AddEnd(shape.tail, -1);
        AddArch(-shape.wheelbase / 2);
        if (m_isNear)
        {
            // Half the length between the two wheel openings. With a wheelbase of 2.6 and a cut
            // radius of 0.4 it is 0.9, so the columns stand at -0.36 and somewhere from 0 to 0.85,
            // in order between the arches. The second follows the dashboard, where PartAt lets the
            // bonnet begin. The clamp needs doors to be at least 0.05.
            const float doors = shape.wheelbase / 2 - CutRadius();
            AddSide(-doors * 0.4f);
            AddSide(std::clamp(shape.cabin.Dashboard(), 0.0f, doors - 0.05f));
        }
        AddArch(shape.wheelbase / 2);
        const size_t nose = m_wall.size();
        AddEnd(shape.nose, 1);
        // AddEnd works from the middle outwards, but the wall has to arrive at the nose from the
        // side.
        std::reverse(m_wall.begin() + ptrdiff_t(nose), m_wall.end());
    }

    void AddTo(CarFaces& faces) const
    {
        constexpr size_t near[] = {Floor, Sill, Hollow, Waist, Shoulder, Belt, Deck, BulgeFoot, BulgeTop, Spine};
        constexpr size_t far[] = {Floor, Hollow, Belt, Deck, Spine}, tiny[] = {Floor, Belt, Spine};
        const std::span<const size_t> rows = Choose<size_t>(m_detail, near, far, tiny);
        for (size_t c = 0; c + 1 < m_wall.size(); ++c)
            for (size_t r = 0; r + 1 < rows.size(); ++r)
            {
                const size_t low = rows[r], high = rows[r + 1];
                // Under the cabin AddLid puts both bulge rows just inside the cabin's wall, so
                // what is left out here is the strip within it. The strip from there to the deck's
                // edge is still drawn.
                if (m_isNear && high == Spine && IsUnderCabin(m_wall[c][Deck].z) && IsUnderCabin(m_wall[c + 1][Deck].z))
                    continue;
                const size_t first = faces.all.size();
                faces.AddQuad(Corner(c, low, false), Corner(c, high, true),
                              Corner(c + 1, high, true), Corner(c + 1, low, false), {});
                faces.Tag(first, PartAt((m_wall[c][low].z + m_wall[c + 1][low].z) / 2, low), false);
            }
        if (!m_isNear)
            return;
        for (const float axle : {-m_shape.wheelbase / 2, m_shape.wheelbase / 2})
            AddHousing(faces, axle);
        AddArchLips(faces, 0);
        AddEndLip(faces, m_shape.nose, true);
        AddEndLip(faces, m_shape.tail, false);
    }

    void AddArchLips(CarFaces& faces, float widen) const
    {
        const size_t first = faces.all.size();
        for (const float axle : {-m_shape.wheelbase / 2, m_shape.wheelbase / 2})
            AddArchLip(faces, axle, widen);
        faces.Tag(first, BodyPartType::Chassis, true);
    }

    const Sheet& wall() const { return m_wall; }

private:
    BodyPartType PartAt(float z, size_t row) const
    {
        // Positive beyond an axle towards the car's end, negative between the axles. With a
        // wheelbase of 2.6 and a cut radius of 0.4, z = 1.9 gives 0.6, a bumper; z = 0.5 gives
        // -0.8, a door or skirt; z = 1.2 gives -0.1, which stays chassis. The row is the lower one
        // of a band, and the deck is settled before these tests.
        const float fromAxle = std::abs(z) - m_shape.wheelbase / 2;
        if (row >= Deck && z > m_shape.cabin.Dashboard())
            return BodyPartType::Bonnet;
        if (row >= Deck && z < BootEnds())
            return BodyPartType::Trunk;
        if (row < Waist && fromAxle > CutRadius())
            return z > 0 ? BodyPartType::BumperFront : BodyPartType::BumperRear;
        if (row < Belt && fromAxle < -CutRadius())
            return row < Hollow ? BodyPartType::Skirts : BodyPartType::Doors;
        return BodyPartType::Chassis;
    }

    float CutRadius() const { return m_shape.ArchRadius() + archOverlap; }
    float BootEnds() const { return m_shape.cabin.rearGlass + 0.3f; }          // below the rear window
    // The extra centimetre counts the column that stands exactly at the dashboard as under the
    // cabin.
    bool IsUnderCabin(float z) const { return z > BootEnds() && z < m_shape.cabin.Dashboard() + 0.01f; }

    // share: of the half width. endness: 0 beside the wheels, 1 where it has the profile of the end.
    std::vector<Vector3> Column(float share, float z, const CarEnd& end, float endness) const
    {
        std::vector<Vector3> points = ColumnToDeck(share, z, end, endness);
        AddLid(points);
        return points;
    }

    std::vector<Vector3> ColumnToDeck(float share, float z, const CarEnd& end, float endness) const
    {
        const CarShape& s = m_shape;
        const float half = HalfWidth(s, z) - (m_isNear ? 0 : 0.025f);          // from afar the wheels stand before it
        const float shoulder = DeckHeight(s, half, z) - s.shoulder, sill = s.clearance + 0.09f;
        // The hollow in the doors ends a centimetre before the wheel openings, so the arch columns
        // are without it.
        const float hollow = std::abs(z) < s.wheelbase / 2 - CutRadius() - 0.01f ? s.hollow : 0;
        // For the wall rows, y is the height beside the wheels, and the end's profile takes over
        // with endness. The profile therefore needs a point for each row up to Shoulder: x is its
        // height, y how far it stands back.
        const struct { float y, inwards; } side[] = {
            {s.clearance, 0.015f},                                             // Floor
            {sill, 0.005f},                                                    // Sill
            {sill + 0.07f, 0.004f + hollow},                                   // Hollow
            {Lerp(sill, shoulder, 0.66f), 0.002f + hollow * 0.3f},             // Waist
            {shoulder, 0},                                                     // Shoulder
            {0, s.tuck * 0.55f},                                               // Belt: its height is that of the deck
            {0, s.tuck},                                                       // Deck
        };
        // From the outer edge of the wheel opening to the tip of the car. It must be above zero,
        // since the setback is divided by it.
        const float arch = s.wheelbase / 2 + CutRadius(), room = (z > 0 ? s.Front() : -s.Rear()) - arch;
        std::vector<Vector3> points;
        for (size_t row = Floor; row <= Deck; ++row)
        {
            const bool isWall = row <= Shoulder;
            const float back = isWall ? end.profile[row].y : row == Belt ? std::max(end.edge - bevelWidth, 0.0f) : end.edge;
            const float x = share * (half - side[row].inwards);
            // The setback grows evenly from nothing at the opening to its full size at the tip.
            // With arch 1.7, room 0.4 and a setback of 0.08, a point at z = 1.9 moves by 0.04 to
            // 1.86, and one at the tip 2.1 moves to 2.02.
            const float along = z - Sign(z) * back * std::max(std::abs(z) - arch, 0.0f) / room;        // none beside the wheels
            const float y = isWall ? Lerp(side[row].y, end.profile[row].x, endness)
                                   : DeckHeight(s, x, along) - (row == Belt ? bevelHeight : 0);
            points.emplace_back(x, y, along);
        }
        // Goes downwards, so that a row pushed down pushes the ones below it too. AtHeight relies
        // on heights that rise along the column.
        for (size_t row = Belt; row-- > 0;)                                    // each row stays below the next
            points[row].y = std::min(points[row].y, points[row + 1].y - 0.012f);
        return points;
    }

    void AddLid(std::vector<Vector3>& points) const                            // from the deck's edge to the middle of the car
    {
        const CarShape& s = m_shape;
        const Vector3 edge = points[Deck];
        const float along = InverseLerp(s.cabin.rearGlass, s.cabin.windscreen, edge.z);
        const float cabin = IsUnderCabin(edge.z) ? edge.x * CabinTaper(s.cabin, along - 0.05f) - 0.04f : 0;
        // Under the cabin both rows share one place, 4 cm inside its wall, and the band between
        // them has no width. Elsewhere an edge at 0.8 gives 0.496 and 0.4, the flank of the
        // bonnet's bulge.
        const float foot = cabin > 0 ? cabin : edge.x * 0.62f, top = cabin > 0 ? cabin : edge.x * 0.5f;
        for (const float x : {foot, top, 0.0f})                                // BulgeFoot, BulgeTop, Spine
            points.emplace_back(x, DeckHeight(s, x, edge.z), edge.z);
        const float bulge = Bulge(edge.z);
        points[BulgeTop].y += bulge;
        points[Spine].y += bulge;
        if (edge.z < s.cabin.windscreen - 0.3f || !m_isNear)                   // only the bonnet has creases
            points[BulgeTop] = points[BulgeFoot];
    }

    float Bulge(float z) const
    {
        const float begins = m_shape.cabin.windscreen, ends = m_shape.Front() - m_shape.nose.edge - m_shape.nose.sweep;
        // Two ramps multiplied: one climbs from 0 to 1 in the 0.3 m ahead of the windscreen, the
        // other falls back to 0 in the 0.35 m before the nose's edge. The bulge thus starts and
        // ends level with the deck.
        return m_shape.bulge * InverseLerp(begins, begins + 0.3f, z) * InverseLerp(ends, ends - 0.35f, z);
    }

    void AddSide(float z) { m_wall.push_back(Column(1, z, m_shape.nose, 0)); }

    void AddArch(float axle)
    {
        if (!m_isNear)
            return AddSide(axle);
        // Closer together towards the sides of the opening, where its circle is steep: at 0.48 of
        // the radius it still has 0.88 of its height, at 0.85 only 0.53.
        for (const float share : {-1.0f, -0.85f, -0.48f, 0.0f, 0.48f, 0.85f, 1.0f})
            AddSide(axle + share * CutRadius());
    }

    void AddEnd(const CarEnd& end, float direction)                // from its middle around the corner
    {
        const float tip = direction > 0 ? m_shape.Front() : m_shape.Rear();
        const float room = std::abs(tip) - m_shape.wheelbase / 2 - CutRadius();
        // The share of the half width at which the corner begins: a corner of 0.2 on a half width
        // of 0.8 gives 0.75.
        const float flat = 1 - end.corner / HalfWidth(m_shape, tip);
        // Shrinks the depth of the whole end if its last column would come too near the wheel
        // opening. With room 0.4, sweep 0.1 and corner 0.3 the depth is 0.45, so fit is 0.78 and
        // that column stands 0.352 from the tip.
        const float fit = std::min(1.0f, room * 0.88f / (end.sweep * 1.5f + end.corner));      // it ends before the wheel
        const auto add = [&](float share, float back, float endness)
        {
            m_wall.push_back(Column(share, tip - direction * back * fit, end, endness));
        };
        add(0, 0, 1);
        if (m_isNear)
            add(flat * 0.55f, end.sweep * 0.3f, 1);
        constexpr float near[] = {0, 32, 62, 90}, far[] = {15, 80}, tiny[] = {50};
        for (const float degrees : Choose<float>(m_detail, near, far, tiny))
        {
            const float out = std::sin(degrees * DegToRad), back = 1 - std::cos(degrees * DegToRad);
            // The corner is a quarter of a round. At 0 degrees it starts at the flat share with
            // the full profile; at 90 it has the full width, stands back by 1.5 sweeps and the
            // corner, and keeps 0.55 of the profile.
            add(Lerp(flat, 1, out), end.sweep * (1 + out * 0.5f) + end.corner * back, 1 - back * 0.45f);
        }
    }

    float CutHeight(float z) const             // of the opening for a wheel; 0 where there is none
    {
        // The opening is a circle around the axle. With radius 0.4 and wheel radius 0.33, a column
        // 0.24 from the axle is cut at 0.33 + 0.32 = 0.65. The small threshold lets the columns at
        // the very edge, where rounding may leave a trace, count as uncut.
        const float inside = Square(CutRadius()) - Square(std::abs(z) - m_shape.wheelbase / 2);
        return m_isNear && inside > 1e-3f ? m_shape.wheelRadius + std::sqrt(inside) : 0;
    }

    CarCorner Corner(size_t column, size_t row, bool upperEnd) const
    {
        const std::vector<Vector3>& points = m_wall[column];
        CarCorner corner{points[row]};
        if (row >= Deck)
        {
            corner.normal = NormalOf([&](float x, float z) { return DeckHeight(m_shape, x, z); }, corner.position);
            // DeckHeight knows nothing of the bulge, so its flank is tilted here. Only the two
            // ends of the band from foot to top are changed; the bands beside it keep the plain
            // normal at the same points, and that makes the creases.
            if (m_isNear && row == (upperEnd ? BulgeTop : BulgeFoot))
                corner.normal = Normalize(corner.normal + Right * Bulge(corner.position.z) * 14.0f);
            return corner;
        }
        const bool endsBand = upperEnd || row == Belt;             // the bevel above the belt goes on from the wall
        corner.normal = Swell(WallNormal(m_wall, column, row - endsBand, endsBand, Belt, row == Shoulder), endsBand);
        // Points below the opening's edge slide up the wall onto it. Rows that lie wholly below
        // fall together there and their quads shrink to nothing, which leaves the hole. The normal
        // was taken before, from the uncut wall.
        if (const float cut = CutHeight(corner.position.z); corner.position.y < cut)
            corner.position = AtHeight(std::span(points).first(Belt + 1), cut);
        corner.light = LightAt(corner.position.y);
        return corner;
    }

    // Darker towards the road: 0.62 at the floor, 0.81 at 0.21 m above it and 1 at 0.42 m.
    float LightAt(float y) const { return Lerp(0.62f, 1, (y - m_shape.clearance) / 0.42f); }

    // Across the lip of a wheel arch. Where two surfaces meet there are two corners, which look different ways.
    struct ArchSection
    {
        CarCorner edge, lip;                   // its flat side
        CarCorner crest, foot;                 // from the lip back to the wall
        CarCorner rim, inside;                 // from the edge in, above the wheel
    };

    // A lip runs from the floor before the wheel over its top to the floor behind it.
    ArchSection ArchSectionAt(int i, int pieces, float axle, float widen) const
    {
        const CarShape& s = m_shape;
        // The angle below the axle at which the arch reaches the floor of the body. Wheel radius
        // 0.33, clearance 0.15 and arch radius 0.37 give asin(0.486), about 29 degrees.
        const float radius = s.ArchRadius(), below = std::asin((s.wheelRadius - s.clearance) / radius);
        const bool isFoot = i % pieces == 0;   // below the axle it goes straight down
        // 0 is straight ahead, Pi / 2 the top, Pi straight behind. The first and last sections are
        // the feet; those between spread evenly from just above the axle's height in front to the
        // same height behind.
        const float turn = i == 0 ? -below : i == pieces ? Pi + below : Lerp(0.03f, Pi - 0.03f, float(i - 1) / float(pieces - 2));
        const Vector3 outwards(0, std::sin(turn), std::cos(turn));
        const auto onWall = [&](float distance)                    // from the axle
        {
            const float z = axle + (isFoot ? Sign(outwards.z) : outwards.z) * distance;
            // A column made afresh for this z, because the stored ones stand elsewhere. The point
            // found on it is sunk by 6 mm or more, so that the lip starts inside the wall.
            const std::vector<Vector3> column = Column(1, z, s.nose, 0);
            const Vector3 at = AtHeight(std::span(column).first(Belt + 1), s.wheelRadius + outwards.y * distance);
            return Vector3(at.x - 0.006f - widen * 0.15f, at.y, z);
        };
        const auto corner = [&](Vector3 at, float tilt)
        {
            return CarCorner{at, Normalize(Right + outwards * tilt), {}, LightAt(at.y)};
        };
        Vector3 edge = onWall(radius), lip = onWall(radius + 0.022f + widen * 0.15f);
        // HalfWidth has already taken the flare off, so adding it again brings the lip to the full
        // width of the plan, and widen goes beyond that.
        edge.x = lip.x = HalfWidth(s, edge.z) + s.flare + widen;
        const Vector3 foot = onWall(radius + (isFoot ? archOverlap + 0.015f : 0.085f) + widen * 0.6f);
        return {.edge = corner(edge, 0), .lip = corner(lip, 0.1f),
                .crest = corner(lip, 0.75f + widen * 6), .foot = corner(foot, 0.2f + widen * 12),
                .rim = {edge, -outwards}, .inside = {edge - Right * (0.12f + widen), -outwards}};
    }

    void AddArchLip(CarFaces& faces, float axle, float widen) const
    {
        const int pieces = widen > 0 ? 15 : 11;
        const CarCover cover = widen > 0 ? Coat::Paint : CarCover();           // the skin ends at the stock body
        for (int i = 0; i < pieces; ++i)
        {
            const ArchSection from = ArchSectionAt(i, pieces, axle, widen), to = ArchSectionAt(i + 1, pieces, axle, widen);
            faces.AddQuad(from.edge, from.lip, to.lip, to.edge, cover);
            faces.AddQuad(from.crest, from.foot, to.foot, to.crest, cover);
            if (m_shape.drivable)
                faces.AddQuad(from.rim, from.inside, to.inside, to.rim, Coat::Seam);
        }
    }

    // A wedge that follows the curve of the end and runs out around its corner.
    void AddEndLip(CarFaces& faces, const CarEnd& end, bool isNose) const
    {
        if (end.lip == Vector2())
            return;
        // There is one size for each of the end's six columns. The last is 0, so the lip runs out
        // to a point. The wall is read from its back for the nose and from its front for the tail.
        constexpr float sizes[] = {1, 1, 1, 0.85f, 0.3f, 0};       // column by column, from the middle
        struct Section { CarCorner above, tip, tipBelow, foot; };
        const Vector3 outwards = isNose ? Forward : -Forward;
        const auto across = [&](size_t i)
        {
            const std::vector<Vector3>& column = m_wall[isNose ? m_wall.size() - 1 - i : i];
            const Vector3 foot = column[isNose ? Floor : Belt];
            const Vector3 above = isNose ? Lerp(foot, column[Sill], 0.4f) : column[Deck] + Vector3(0, 0.004f, 0.1f * sizes[i]);
            const Vector3 tip = (isNose ? foot : column[Deck]) + (outwards * end.lip.x + Up * end.lip.y) * sizes[i];
            // The factor outwards.z turns the product round for the tail, so this side looks
            // upwards at both ends. The little Up keeps the vector from vanishing.
            const Vector3 top = Normalize(Cross(Right, (above - tip) * outwards.z) + Up * 1e-3f);
            const Vector3 below = isNose ? -Up : Normalize(outwards - Up * 0.3f);
            return Section{{above, Up}, {tip, top}, {tip, below}, {foot, below}};
        };
        const size_t first = faces.all.size();
        for (size_t i = 0; i + 1 < std::size(sizes); ++i)
        {
            const Section from = across(i), to = across(i + 1);
            faces.AddQuad(from.above, from.tip, to.tip, to.above, end.lipIs);
            faces.AddQuad(from.tipBelow, from.foot, to.foot, to.tipBelow, end.lipIs);
        }
        faces.Tag(first, isNose ? BodyPartType::BumperFront : BodyPartType::Spoiler, true);
    }

    void AddHousing(CarFaces& faces, float axle) const             // what is dark around a wheel
    {
        const CarShape& s = m_shape;
        const float radius = CutRadius(), inner = s.WheelX() - s.wheelWidth / 2 - 0.12f;
        // The housing stays 5 cm under the deck, even where the opening's circle would reach
        // higher.
        const float top = std::min(s.wheelRadius + radius, DeckHeight(s, s.WheelX(), axle + radius * 0.5f) - 0.05f);
        const Vector3 hub(0, s.wheelRadius, axle);
        const float bend = Lerp(hub.y, top, 0.45f);
        const Vector2 outline[] = {{-1, s.clearance}, {-1, bend}, {-0.45f, top}, {0.45f, top}, {1, bend}, {1, s.clearance}};
        std::vector<Vector3> wall;
        for (const Vector2& point : outline)
            wall.emplace_back(inner, point.y, axle + point.x * radius);
        faces.AddFlat(wall, Right, Coat::Rubber, 0.25f);
        const auto outer = [&](Vector3 at) { return Vector3(HalfWidth(s, at.z) - 0.03f, at.y, at.z); };
        // Joins each edge of the inner wall to the body side, ending 3 cm inside the skin. These
        // strips face the hub, as they are seen from the wheel's side.
        for (size_t i = 0; i + 1 < wall.size(); ++i)
            faces.AddFlat(std::array{wall[i], wall[i + 1], outer(wall[i + 1]), outer(wall[i])}, hub - wall[i], Coat::Rubber,
                          0.25f);
    }

    const CarShape& m_shape;
    CarDetail m_detail;
    bool m_isNear;
    Sheet m_wall;
};

float RoofHeight(const CarShape& shape, float x, float z)
{
    const CarCabin& cabin = shape.cabin;
    // Runs from -1 at the rear of the roof to 1 at its front. The roof is highest at 0, and has
    // dropped by the full arc at both ends and by roofCrown at its sides.
    const float along = (2 * z - cabin.roofFront - cabin.roofRear) / (cabin.roofFront - cabin.roofRear);
    return shape.roof - roofCrown * Square(2 * x / (shape.width * cabin.roofWidth)) - cabin.arc * Square(along);
}

// From belt to roof. along: 0 at the rear window, 1 at the windscreen. back: how far from there towards the middle.
std::vector<Vector3> CabinColumn(const CarShape& shape, float share, float along, float back)
{
    const CarCabin& cabin = shape.cabin;
    // The direction in which the glass faces, 0 for the columns along the side. The exact
    // comparison works because CabinWall passes 0 and 1 themselves for the two ends.
    const float outwards = along == 0 ? -1 : along == 1 ? 1 : 0;
    const float z = Lerp(cabin.rearGlass, cabin.windscreen, along) - outwards * back;
    const float x = share * (HalfWidth(shape, z) - shape.tuck - 0.005f) * CabinTaper(cabin, along);
    const Vector3 belt(x, DeckHeight(shape, x, z) - 0.012f, z);
    // The numbers follow from CabinWall: its last column stands back by sweep + 0.13, with half
    // the sweep at the rear. That adds up to 1.5 sweeps and 0.26, and has to change with that
    // table.
    const float corners = cabin.sweep * 1.5f + 0.26f;                          // how far those of CabinWall go back, both together
    // Keeps the two setbacks at the roof to 60% of its length. With a sweep of 0.1 they are 0.41
    // together at the belt; on a roof of 0.3 the factor falls to 0.44, which leaves 0.18.
    const float above = 0.6f * std::min((cabin.roofFront - cabin.roofRear) / corners, 1.0f);  // short roofs: or their panes fold over
    Vector3 eaves(share * shape.width / 2 * cabin.roofWidth * Lerp(CabinTaper(cabin, along), 1, 0.5f), 0,
                  Lerp(cabin.roofRear, cabin.roofFront, along) - outwards * back * above);
    Vector3 roof(eaves.x - share * 0.06f, 0, eaves.z - outwards * 0.06f);
    eaves.y = RoofHeight(shape, eaves.x, eaves.z) - 0.028f;
    roof.y = RoofHeight(shape, roof.x, roof.z);
    const float slant = std::abs(belt.z - eaves.z);
    const Vector3 swell(share * 0.018f, slant * 0.028f * std::abs(outwards), 0);               // panes are a little round
    return {belt, (belt + eaves) / 2.0f + swell, eaves, roof};
}

void AddCabin(CarFaces& faces, const CarShape& shape, CarDetail detail)
{
    const Sheet wall = CabinWall(shape, detail).columns;
    // One row more than the wall has: the middle of the roof, made from the z of the roof's point
    // in the same column.
    constexpr size_t spine = CabinWall::Roof + 1;
    const auto corner = [&](size_t column, size_t row, bool upperEnd)
    {
        const auto roof = [&](float x, float z) { return RoofHeight(shape, x, z); };
        Vector3 at = wall[column][std::min(row, spine - 1)];
        if (row == spine)
            at = {0, roof(0, at.z), at.z};
        if (row >= CabinWall::Roof)
            return CarCorner{at, NormalOf(roof, at)};
        // The eaves close the wall, so their normal comes from the band below even when the roof
        // begins there. This gives a sharp edge between pane and roof.
        const bool endsBand = upperEnd || row == CabinWall::Eaves;
        return CarCorner{at, WallNormal(wall, column, row - endsBand, endsBand, CabinWall::Eaves, false)};
    };
    constexpr size_t near[] = {CabinWall::Belt, CabinWall::Middle, CabinWall::Eaves, CabinWall::Roof, spine};
    constexpr size_t far[] = {CabinWall::Belt, CabinWall::Eaves, spine};
    const std::span<const size_t> rows = detail == CarDetail::Near ? std::span<const size_t>(near) : far;
    for (size_t c = 0; c + 1 < wall.size(); ++c)
        for (size_t r = 0; r + 1 < rows.size(); ++r)
        {
            const size_t first = faces.all.size();
            faces.AddQuad(corner(c, rows[r], false), corner(c, rows[r + 1], true), corner(c + 1, rows[r + 1], true),
                          corner(c + 1, rows[r], false), {});
            faces.Tag(first, rows[r] >= CabinWall::Eaves ? BodyPartType::Roof : BodyPartType::Chassis, false);
        }
}

// The slot of an extra follows from where it stands.
BodyPartType SlotOfExtra(const CarShape& shape, Vector3 at)
{
    using enum BodyPartType;
    // Extras more than 10 cm below the deck belong to the sides or the bumpers, and the rest are
    // sorted by z from back to front. The order counts: the spoiler test comes first, so an extra
    // close to the rear edge of the roof is no roof part.
    const bool isLow = at.y < DeckHeight(shape, at.x, at.z) - 0.1f;
    if (isLow && std::abs(at.z) < shape.wheelbase / 2)
        return Skirts;
    if (isLow)
        return at.z > 0 ? BumperFront : BumperRear;
    if (at.z < shape.cabin.roofRear + 0.15f)
        return Spoiler;
    return at.z < shape.cabin.windscreen ? Roof : Bonnet;
}

void AddExtra(CarFaces& faces, const CarShape& shape, const CarExtra& extra)
{
    const size_t first = faces.all.size();
    const Matrix4 place = Pose(extra.at, Euler(extra.turn));
    const CarCover cover = extra.marked ? CarCover() : extra.is;
    if (extra.outline.size() >= 3)
        faces.AddPrism(place, extra.outline, extra.size.x, cover);
    else
        faces.AddBox(place, extra.size, cover);
    // This is for a marked box that stands wholly behind the roof. Its forward face goes back to
    // the plain cover.
    if (extra.marked && extra.outline.empty() && extra.at.z + extra.size.z / 2 < shape.cabin.roofRear)
        for (size_t i = first; i < faces.all.size(); ++i)
            if (Normalize(faces.all[i].Normal()).z > 0.9f)
                faces.all[i].cover = extra.is;         // or a trailer would have the windscreen again
    faces.Tag(first, SlotOfExtra(shape, extra.at), !extra.marked);
}

// In an exhaust, x and y are the middle of the pipe, and z is its radius, not a place. The tube
// runs 0.2 m into the car and narrows to 85%.
void AddExhaust(CarFaces& faces, const CarShape& shape, Vector3 exhaust)
{
    const size_t first = faces.all.size();
    const Vector3 end = ExhaustEnd(shape, exhaust);
    faces.AddTube(end, end + Forward * 0.2f, {exhaust.z, exhaust.z * 0.85f}, 8, Coat::Grey);
    faces.AddDisc(Pose(end, {}), exhaust.z, 8, CarView::Pipe);
    faces.Tag(first, BodyPartType::Exhaust, true);
}
}

float HalfWidth(const CarShape& shape, float z)
{
    // The smooth plan curve may overshoot between its points, hence the limit of 1. The flare is
    // left free for the arch lips: width 1.8, plan 0.95 and flare 0.03 give 0.825.
    return shape.width / 2 * std::min(Follow(shape.plan, z), 1.0f) - shape.flare;
}

float DeckHeight(const CarShape& shape, float x, float z)
{
    const float out = Square(2 * x / shape.width);
    // Reads the side line further out towards the car's end the further a point is from the
    // middle, so the deck drops earlier at the sides and follows the swept nose and tail. The
    // crown then adds 0.0315 in the middle and takes 0.0135 off at the edge.
    const float swept = shape.nose.sweep * Clamp01(z / shape.Front()) - shape.tail.sweep * Clamp01(z / shape.Rear());
    return Follow(shape.top, z + swept * out) + deckCrown * (0.7f - out);
}

float HighestAxle(const CarShape& shape, bool inFront)
{
    constexpr float bevel = 0.06f;             // metres that the wing's edge is lower than its top
    const float slope = (shape.wheelbase / 2 + 0.15f) * (inFront ? 1.0f : -1.0f);      // it falls towards the car's end
    // The top of the tyre has to stay under the wing's edge: a deck of 0.95 there and a wheel
    // radius of 0.33 allow 0.56. The result is never below the wheel radius plus 3 cm, even under
    // a low deck.
    return std::max(DeckHeight(shape, shape.width / 2 - shape.tuck, slope) - bevel - shape.wheelRadius, shape.wheelRadius + 0.03f);
}

Vector3 ExhaustEnd(const CarShape& shape, Vector3 exhaust)
{
    constexpr float standsOut = 0.025f;        // metres
    const CarEnd& tail = shape.tail;
    // Measures the tail at the height of the pipe's upper edge, so profile must be ordered by
    // rising height.
    const float back = Follow(tail.profile, exhaust.y + exhaust.z) + tail.sweep * Square(2.4f * exhaust.x / shape.width);
    return {exhaust.x, exhaust.y, shape.Rear() + back - standsOut};
}

Vector3 LampPlace(const CarShape& shape, const CarEnd& end)
{
    const float back = end.profile.back().y + end.sweep * Square(2 * end.lamp.x / shape.width);
    // Nose and tail are told apart by address. The end must be the shape's own member; a copy of
    // the nose would be placed at the rear.
    return {end.lamp, &end == &shape.nose ? shape.Front() - back : shape.Rear() + back};
}

Vector3 AtHeight(std::span<const Vector3> column, float y)
{
    // Expects heights that rise along the column. A height of 0.4 between points at 0.3 and 0.5
    // gives the place halfway; above the last point, that point is returned.
    for (size_t i = 1; i < column.size(); ++i)
        if (y <= column[i].y)
            return Lerp(column[i - 1], column[i], InverseLerp(column[i - 1].y, column[i].y, y));
    return column.back();
}

void AddDoorMirror(CarFaces& faces, const CarShape& shape, Vector2 size, Coat coat)
{
    const size_t first = faces.all.size();
    const bool isTall = size.y > size.x;       // of a lorry: it hangs beside the window
    const Vector3 foot = CabinWall(shape).FromFront(CabinWall::SideBegins)[CabinWall::Belt] + Vector3(0, 0, isTall ? 0 : -0.16f);
    const Vector3 middle = foot + Vector3(0.06f + size.x / 2 + (isTall ? 0.08f : 0), isTall ? 0.6f : 0.05f + size.y / 2, 0);
    const Vector2 outline[] = {{-0.5f, -0.45f}, {0.3f, -0.5f}, {0.5f, -0.15f}, {0.45f, 0.5f}, {-0.5f, 0.38f}};
    std::vector<Vector3> glass;
    for (const Vector2& point : outline)
        glass.push_back(middle + Vector3(point * size, -point.x * size.x * 0.25f));
    faces.AddFlat(glass, -Forward, Coat::Black);
    const auto inGlass = [&](size_t i)         // sky above, road below
    {
        // Shrunk to 86% and set 3 mm behind the black plate, so that the plate remains as a frame
        // and the two surfaces don't fight for the same depth.
        return CarCorner{Lerp(middle, glass[i], 0.86f) - Forward * 0.003f, -Forward, {}, outline[i].y > 0 ? 0.9f : 0.2f};
    };
    for (size_t i = 2; i < glass.size(); ++i)
        faces.AddTriangle(inGlass(0), inGlass(i - 1), inGlass(i), Coat::Chrome);

    const CarCorner tip{middle + Vector3(0, 0, 0.09f), Forward};               // its back is a blunt cone
    const auto rim = [&](size_t i) { return CarCorner{glass[i], Normalize(glass[i] - middle + Forward * 0.02f)}; };
    for (size_t i = 0; i < glass.size(); ++i)
        faces.AddTriangle(rim(i), rim((i + 1) % glass.size()), tip, isTall ? Coat::Plastic : coat);
    faces.AddTube(foot + Vector3(-0.02f, isTall ? 0.45f : 0, 0.03f), middle + Forward * 0.03f, {0.028f, 0.018f}, 3, Coat::Black);
    faces.Tag(first, BodyPartType::Mirrors, true);
}

void AddWheelArches(CarFaces& faces, const CarShape& shape, float widen)
{
    // Lays out the whole near wall again just for the lips, which need its measures.
    LowerBody(shape, CarDetail::Near).AddArchLips(faces, widen);
}

BodyWall::BodyWall(const CarShape& shape) : columns(LowerBody(shape, CarDetail::Near).wall())
{
}

Sheet BodyWall::Nose() const
{
    // Begins in the middle of the nose, like Tail in the middle of the tail. The additional column
    // is the first of the wheel arch, so the piece reaches the opening.
    return {columns.rbegin(), columns.rbegin() + endColumns + 1};
}

Sheet BodyWall::Tail() const
{
    return {columns.begin(), columns.begin() + endColumns + 1};
}

Sheet BodyWall::Sills() const
{
    // From the last column of the rear arch to the first of the front one. Of 28 columns these are
    // numbers 12 to 15, counted from 0: the two arch edges and the two door columns.
    return {columns.begin() + endColumns + archColumns - 1, columns.end() - endColumns - archColumns + 1};
}

CabinWall::CabinWall(const CarShape& shape, CarDetail detail)
{
    const auto addEnd = [&](float along, float sweep)
    {
        const Vector2 near[] = {{0, 0}, {0.48f, sweep * 0.25f}, {0.88f, sweep * 0.9f}, {0.97f, sweep + 0.045f},
                                {1, sweep + 0.13f}};               // [share of the width, back], from the middle
        const Vector2 far[] = {near[0], {0.95f, sweep}, near[SideBegins]}, tiny[] = {near[0], {1, sweep + 0.06f}};
        for (const Vector2& point : Choose<Vector2>(detail, near, far, tiny))
            columns.push_back(CabinColumn(shape, point.x, along, point.y));
    };
    addEnd(0, shape.cabin.sweep * 0.5f);
    constexpr float near[] = {0.36f, 0.6f}, far[] = {0.5f};
    for (const float along : Choose<float>(detail, near, far, {}))
        columns.push_back(CabinColumn(shape, 1, along, 0));
    const size_t front = columns.size();
    addEnd(1, shape.cabin.sweep);
    // Both ends are made from the middle outwards, so the front one is turned round, as in
    // LowerBody. The near wall has 5 + 2 + 5 columns, the far one 3 + 1 + 3 and the tiny one 2 +
    // 2.
    std::reverse(columns.begin() + ptrdiff_t(front), columns.end());
}

CarFaces BuildCarBody(const CarShape& shape, CarDetail detail)
{
    const bool isNear = detail == CarDetail::Near;
    CarFaces faces;
    const auto addParts = [&](bool paired)
    {
        for (const CarExtra& extra : shape.extras)
            if ((extra.at.x != 0 && !extra.single) == paired && (isNear || extra.far))
                AddExtra(faces, shape, extra);
        for (const Vector3& exhaust : shape.exhausts)
            if ((exhaust.x != 0) == paired && isNear)
                AddExhaust(faces, shape, exhaust);
    };
    LowerBody(shape, detail).AddTo(faces);
    AddCabin(faces, shape, detail);
    if (isNear)
        AddDoorMirror(faces, shape, shape.mirror, Coat::Paint);
    else
        for (const float axle : {-shape.wheelbase / 2, shape.wheelbase / 2})
            faces.Append(BuildWheel(shape, detail), Pose({shape.WheelX(), shape.wheelRadius, axle}, {}));
    addParts(true);
    faces.AddMirrorImage();
    addParts(false);

    // The dark underside.
    const float x = shape.WheelX(), y = shape.wheelRadius, rear = shape.Rear() + 0.2f, front = shape.Front() - 0.3f;
    // Spans both sides, so it comes after the mirroring. It lies at the height of the axles, up
    // inside the body.
    faces.AddFlat(std::array<Vector3, 4>{{{-x, y, rear}, {x, y, rear}, {x, y, front}, {-x, y, front}}}, -Up, Coat::Rubber, 0.4f);
    return faces;
}

CarFaces BuildCabinWall(const CarShape& shape, CarDetail detail)
{
    CarFaces faces;
    AddCabin(faces, shape, detail);
    // AddCabin tags what lies above the eaves as roof, so the tag is enough to leave just the
    // panes and pillars.
    std::erase_if(faces.all, [](const CarFace& face) { return face.part == BodyPartType::Roof; });
    return faces;
}

CarFaces BuildWheel(const CarShape& shape, CarDetail detail)
{
    const bool isNear = detail == CarDetail::Near;
    const int sides = detail == CarDetail::Tiny ? 5 : !isNear ? 7 : shape.drivable ? 22 : 16;
    const float radius = shape.wheelRadius, half = shape.wheelWidth / 2, rim = shape.rim.size;
    CarFaces faces;
    const auto corner = [&](int i, float share, float x, float tilt)       // tilt: 0 looks away from the axle, 1 along it
    {
        // Half a turn is added so that corner 0 stands at the bottom. Corner number `sides` falls
        // on the same place and closes the ring.
        const float turn = (float(i) / float(sides) + 0.5f) * 2 * Pi;
        const Vector2 at(std::sin(turn), std::cos(turn));
        return CarCorner{{x, at.y * share * radius, at.x * share * radius},
                         Normalize(Vector3(tilt, at.y * (1 - std::abs(tilt)), at.x * (1 - std::abs(tilt)))), at * share};
    };
    // The tread stops 2.5 cm short of the tyre's side and the rim's edge stands 8 mm beyond it.
    // With the rim's middle at half - 0.025, the dish is 3.3 cm deep.
    const float shoulder = isNear ? half - 0.025f : half, rimEdge = half + 0.008f;             // x
    for (int i = 0; i < sides; ++i)
    {
        if (detail != CarDetail::Tiny)         // the tread
            faces.AddQuad(corner(i, 1, -half, -0.2f), corner(i + 1, 1, -half, -0.2f), corner(i + 1, 1, shoulder, 0.3f),
                          corner(i, 1, shoulder, 0.3f), Coat::Rubber);
        if (isNear)                            // the side of the tyre, and the rim, which is hollow
        {
            faces.AddQuad(corner(i, 1, shoulder, 0.45f), corner(i + 1, 1, shoulder, 0.45f), corner(i + 1, rim, rimEdge, 1),
                          corner(i, rim, rimEdge, 1), CarView::WheelSide);
            faces.AddTriangle(corner(i, rim, rimEdge, 0.8f), corner(i + 1, rim, rimEdge, 0.8f), corner(0, 0, half - 0.025f, 1),
                              CarView::WheelSide);
        }
        else if (i > 0 && i + 1 < sides)       // a flat disc, spread from its first corner
            faces.AddTriangle(corner(0, 1, half, 1), corner(i, 1, half, 1), corner(i + 1, 1, half, 1), CarView::WheelSide);
    }
    if (isNear)
        faces.AddDisc(Pose({-half, 0, 0}, Euler(0, 90, 0)), radius * 1.03f, sides / 2, Coat::Rubber);
    return faces;
}
