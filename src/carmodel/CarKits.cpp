/*
 * Models what a kit adds to one slot of a given car. BuildCarPart lets a KitFitter build the right
 * half, mirrors it and then adds the slot's stock faces. Heights and outlines are taken from the
 * car's own wall columns and from the stock faces under a point, so one recipe follows the lines
 * of the car it is fitted to. PipeEndsOf places the exhausts for the fitter, and PartPointOf finds
 * a point for a slot from the shape alone. A null kit means a stock car.
 */
#include "carmodel/CarKits.h"
#include "carmodel/CarBody.h"
#include "data/records/CustomisationRecords.h"
#include "engine/Describe.h"
#include "engine/Resources.h"

DESCRIBE(CarKit::Apron, FIELD(height), FIELD(drop), FIELD(reach), FIELD(blade), FIELD(is), FIELD(fins));
DESCRIBE(CarKit::Scoop, FIELD(from), FIELD(to), FIELD(x), FIELD(width), FIELD(height), FIELD(is), FIELD(count), FIELD(step));
DESCRIBE(CarKit::Wing, FIELD(ducktail), FIELD(rise), FIELD(chord), FIELD(span), FIELD(is), FIELD(platesAre));
DESCRIBE(CarKit::Pipes, FIELD(count), FIELD(radius), FIELD(standsOut), FIELD(is));
DESCRIBE(CarKit, FIELD(arches), FIELD(nose), FIELD(tail), FIELD(sills), FIELD(bonnet), FIELD(roof), FIELD(wing), FIELD(pipes),
         FIELD(mirrorScale), FIELD(mirrorsAre));

namespace
{
constexpr float lowestEdge = 0.075f;           // metres above the road, for a car that dives and is lowered
constexpr float sunkIn = 0.004f;               // so that no gap shows where a piece meets its panel

// z grows towards the front, so this asks whether the rear window begins less than 25 cm ahead of
// the tail. A window at -1.9 with the tail at -2.1 leaves 20 cm, and spoilers then go on the roof.
bool HasNoBoot(const CarShape& shape)
{
    return shape.cabin.rearGlass - shape.Rear() < 0.25f;
}

// Builds the right half of what a kit adds to one slot.
class KitFitter
{
public:
    KitFitter(const CarShape& shape, const CarFaces& body, const CarKit& kit) : m_shape(shape), m_body(body), m_kit(kit) {}

    // Slots without a case come back empty. The faces gather in m_faces, so a fitter serves for
    // one slot: a second call would return the first slot's faces as well.
    CarFaces Build(BodyPartType slot)
    {
        const CarShape& s = m_shape;
        switch (slot)
        {
        case BodyPartType::Chassis: AddWheelArches(m_faces, s, m_kit.arches); break;
        case BodyPartType::BumperFront: AddNose(); break;
        case BodyPartType::BumperRear: AddTail(); break;
        case BodyPartType::Skirts: AddSills(); break;
        case BodyPartType::Bonnet: AddScoops(m_kit.bonnet, s.cabin.windscreen, s.Front() - s.nose.edge - s.nose.sweep); break;
        case BodyPartType::Roof: AddScoops(m_kit.roof, s.cabin.roofRear + 0.1f, s.cabin.roofFront - 0.1f); break;
        case BodyPartType::Spoiler: AddDucktail(); AddWing(); break;
        case BodyPartType::Exhaust: AddPipes(); break;
        case BodyPartType::Mirrors: AddDoorMirror(m_faces, s, s.mirror * m_kit.mirrorScale, m_kit.mirrorsAre); break;
        default: break;
        }
        return m_faces;
    }

private:
    // The point of the panels that is seen from above.
    Vector3 OnTop(float x, float z) const
    {
        // Stays at road height where no face lies over the point.
        float top = 0;
        for (const CarFace& face : m_body.all)
        {
            const Vector3 a = face.corners[0].position, b = face.corners[1].position - a, c = face.corners[2].position - a;
            // Twice the triangle's area as seen from above. Upright faces have next to none and
            // would bring a division by zero below.
            const float area = b.x * c.z - b.z * c.x;
            if (face.isTrim || std::abs(area) < 1e-6f)
                continue;
            // s and t are the shares of the two edges that lead from the first corner to the
            // point. With edges of one metre along x and z, a point 0.25 m along both gives s = t
            // = 0.25, and the height is mixed in the same shares. The small slack keeps a point on
            // a seam from slipping between two faces.
            const float s = ((x - a.x) * c.z - (z - a.z) * c.x) / area, t = ((z - a.z) * b.x - (x - a.x) * b.z) / area;
            if (s >= -1e-3f && t >= -1e-3f && s + t <= 1.001f)
                top = std::max(top, a.y + b.y * s + c.y * t);
        }
        return {x, top, z};
    }

    // The level direction away from the car, square to the line between the neighbouring columns.
    // At either end the column itself stands in for the neighbour it lacks. For a wall along z the
    // cross product gives x, the right side.
    static Vector3 Outwards(const Sheet& wall, size_t column)
    {
        const Vector3 at = wall[column][BodyWall::Floor];
        // On the middle line the mirror image continues the wall, so both halves must agree on
        // straight ahead or straight back.
        if (at.x == 0)
            return Forward * Sign(at.z);
        const Vector3 along = wall[std::min(column + 1, wall.size() - 1)][BodyWall::Floor] - wall[column - (column > 0)][BodyWall::Floor];
        const Vector3 across = Normalize(Cross(Up, along));
        // Columns may run in either direction; a positive x is outwards on the right half.
        return across * Sign(across.x);
    }

    // The points above the belt are left out, so a height is not looked for on the deck.
    static Vector3 OnWall(const std::vector<Vector3>& column, float y)
    {
        return AtHeight(std::span(column).first(BodyWall::Belt + 1), y);
    }

    // Returns the tip of its blade at each column.
    std::vector<Vector3> AddApron(const Sheet& wall, const CarKit::Apron& apron)
    {
        constexpr float plate = 0.014f;        // how thick the blade is
        Sheet rings;
        std::vector<Vector3> tips;
        for (size_t i = 0; i < wall.size(); ++i)
        {
            const Vector3 out = Outwards(wall, i), edge = wall[i][BodyWall::Floor];
            const Vector3 top = OnWall(wall[i], edge.y + apron.height) - out * sunkIn;
            // Where the wall faces sideways the apron stands out three quarters as far as at the
            // front. An edge at 0.10 with a drop of 0.04 would end at 0.06 and is held at 0.075.
            const float size = Lerp(0.75f, 1, std::abs(out.z)), low = std::max(edge.y - apron.drop, lowestEdge);
            // The panel may bulge above its lower edge, and the knee has to clear that bulge. With
            // a reach of 0.04 and a top 0.02 further out than the edge, it stands 0.06 out at the
            // front and 0.05 at the side.
            const Vector3 knee = edge + out * (apron.reach * size + std::max(Dot(top - edge, out), 0.0f)) + Up * 0.012f;
            const auto at = [](Vector3 point, float y) { return Vector3(point.x, y, point.z); };
            const Vector3 foot = at(knee + out * 0.008f, low + plate), tip = at(foot + out * apron.blade * size, low + plate * 0.8f);
            // Down over the knee and the blade, back underneath, and up again 10 cm behind the
            // edge. Seven points make six strips, matched in order by the six covers below, so a
            // new point needs its cover.
            rings.push_back({top, knee, foot, tip, at(tip, low), at(edge - out * 0.1f, low), at(edge - out * 0.1f, top.y)});
            tips.push_back(tip);
        }
        const CarCover covers[] = {apron.is, apron.is, Coat::Black, Coat::Black, Coat::Plastic, Coat::Plastic};
        m_faces.AddLoft(rings, covers, 0.8f);
        m_faces.AddCap(rings.back(), rings[rings.size() - 2][0], Coat::Plastic);
        // A wall that starts on the middle line is carried on by its mirror image and needs no end
        // there.
        if (rings.front()[0].x > 0)
            m_faces.AddCap(rings.front(), rings[1][0], Coat::Plastic);
        return tips;
    }

    void AddNose()
    {
        const Sheet wall = BodyWall(m_shape).Nose();
        AddApron(wall, m_kit.nose);
        for (int fin = 0; fin < m_kit.nose.fins; ++fin)
        {
            Sheet rings;                       // around the corner, rising and growing
            // The nose must have at least six columns. A fin climbs 8.5 cm on its way, to the
            // height where the next one starts: the first goes from 0.11 to 0.195 above the lower
            // edge, the second from 0.195 to 0.28.
            for (const auto& [column, rise, width] : {std::tuple(size_t(2), 0.0f, 0.005f), {3, 0.008f, 0.07f}, {4, 0.035f, 0.09f},
                                                      {5, 0.085f, 0.075f}})
            {
                const Vector3 out = Outwards(wall, column);
                const Vector3 root = OnWall(wall[column], wall[0][BodyWall::Floor].y + 0.11f + 0.085f * float(fin) + rise);
                const Vector3 tip = root + out * width;
                rings.push_back({root + Up * 0.01f - out * 0.02f, tip + Up * 0.008f, tip, root - Up * 0.01f - out * 0.02f});
            }
            m_faces.AddLoft(rings, std::array<CarCover, 1>{Coat::Black});
            // The fin begins only 5 mm wide, so just its broad end is closed.
            m_faces.AddCap(rings.back(), rings[2][0], Coat::Black);
        }
    }

    void AddTail()
    {
        const Sheet wall = BodyWall(m_shape).Tail();
        AddApron(wall, m_kit.tail);
        const float top = wall[0][BodyWall::Floor].y + 0.03f, low = lowestEdge + 0.03f;
        // Side view, as z and height. The heights count from the road, because the pose of each
        // fin has y = 0.
        const Vector2 outline[] = {{0.4f, low}, {-0.04f, low + 0.01f}, {-0.05f, top - 0.05f}, {0.08f, top}, {0.4f, top}};
        for (int fin = 0; fin < m_kit.tail.fins; ++fin)
        {
            // The half step keeps fins off the middle line, where one would coincide with its
            // mirror image. Three fins under a car 1.8 wide stand at 0.099, 0.297 and 0.495.
            const float x = (float(fin) + 0.5f) / float(m_kit.tail.fins) * m_shape.width * 0.33f;
            const float z = m_shape.Rear() + m_shape.tail.sweep * Square(2.4f * x / m_shape.width) + 0.1f - m_kit.tail.reach;
            m_faces.AddPrism(Pose({x, 0, z}, {}), outline, 0.014f, Coat::Black);
        }
    }

    void AddSills()
    {
        const std::vector<Vector3> tips = AddApron(BodyWall(m_shape).Sills(), m_kit.sills);
        const Vector2 outline[] = {{0, 0}, {0.02f, 0.13f}, {0.09f, 0.115f}, {0.3f, 0}};
        // One blade a side, whatever the number. It is 12 mm thick around a place 8 mm inwards, so
        // its outer face stays 2 mm inside the tip.
        if (m_kit.sills.fins > 0)
            m_faces.AddPrism(Pose(tips.front() - Right * 0.008f, {}), outline, 0.012f, Coat::Black);
    }

    // Copies move along the panel by the step. From 0.1 to 0.3 with a step of 0.25 and a count of
    // 3 gives 0.1 to 0.3, 0.35 to 0.55 and 0.6 to 0.8.
    void AddScoops(const std::vector<CarKit::Scoop>& scoops, float rear, float front)
    {
        for (const CarKit::Scoop& scoop : scoops)
            for (int i = 0; i < scoop.count; ++i)
                AddScoop(scoop, Lerp(rear, front, scoop.from + scoop.step * float(i)), Lerp(rear, front, scoop.to + scoop.step * float(i)));
    }

    void AddScoop(const CarKit::Scoop& scoop, float from, float to)
    {
        // A scoop on the middle line is only a right half, from its crown outwards, since
        // mirroring supplies the rest. One beside it needs both flanks.
        const std::vector<Vector2> across = scoop.x == 0 ? std::vector<Vector2>{{0, 1.08f}, {0.7f, 1}, {1, 0}}
                                                         : std::vector<Vector2>{{-1, 0}, {-0.8f, 1}, {0.8f, 1}, {1, 0}};
        const bool isShort = std::abs(to - from) < 0.15f;
        Sheet rings;
        for (const Vector2& stage : isShort ? std::vector<Vector2>{{0, 0}, {1, 1}}
                                            : std::vector<Vector2>{{0, 0}, {0.3f, 0.55f}, {0.65f, 0.9f}, {1, 1}})
        {
            const float half = scoop.width / 2 * (isShort ? 1 : Lerp(0.75f, 1, stage.y));
            std::vector<Vector3>& ring = rings.emplace_back();
            // Every point is raised from the panel right below it, so the scoop follows the
            // panel's curve. A middle scoop 0.3 wide and 0.05 high is, at its second ring, 0.133
            // to the side and 0.05 * 0.55 * 1.08 - 0.004 = 0.026 high at the crown.
            for (const Vector2& point : across)
                ring.push_back(OnTop(scoop.x + point.x * half, Lerp(from, to, stage.x)) + Up * (scoop.height * stage.y * point.y - sunkIn));
        }
        m_faces.AddLoft(rings, std::array<CarCover, 1>{scoop.is});
        std::vector<Vector3> mouth = rings.back();
        // The half ring stops at the crown; the panel point beneath it completes the outline of
        // the opening.
        if (scoop.x == 0)
            mouth.push_back(OnTop(0, to) - Up * sunkIn);
        m_faces.AddCap(mouth, rings[0][0], Coat::Rubber, 0.4f);
    }

    void AddDucktail()
    {
        if (m_kit.wing.ducktail == Vector2())
            return;
        const bool onRoof = HasNoBoot(m_shape);
        const Sheet wall = onRoof ? CabinWall(m_shape).columns : BodyWall(m_shape).Tail();
        // On a roof the lip gets longer and flatter: 0.05 back and 0.04 up become 0.16 back and
        // 0.03 up.
        const Vector3 way = Vector3(0, m_kit.wing.ducktail.y, -m_kit.wing.ducktail.x) * (onRoof ? Vector3(0, 0.75f, 3.2f) : Vector3(1));
        constexpr float sizes[] = {1, 1, 1, 0.92f, 0.55f};
        Sheet rings;
        for (size_t i = 0; i < (onRoof ? 4 : std::size(sizes)); ++i)
        {
            const Vector3 edge = wall[i][onRoof ? size_t(CabinWall::Roof) : size_t(BodyWall::Deck)];
            const Vector3 foot = onRoof ? Lerp(wall[i][CabinWall::Eaves], wall[i][CabinWall::Middle], 0.25f) : wall[i][BodyWall::Belt];
            const Vector3 tip = edge + way * sizes[i], root = OnTop(edge.x * 0.98f, edge.z + 0.2f * sizes[i]) - Up * sunkIn;
            // The second point lies below the straight line from root to tip by 16 percent of the
            // rise, which makes the upper side hollow.
            rings.push_back({root, Lerp(root, tip, 0.6f) - Up * way.y * 0.16f, tip, tip - Vector3(0, 0.02f, 0.004f), foot + Forward * sunkIn});
        }
        m_faces.AddLoft(rings, std::array<CarCover, 4>{Coat::Paint, Coat::Paint, Coat::Black, Coat::Paint});
        m_faces.AddCap(rings.back(), rings[0][1], Coat::Paint);
    }

    void AddWing()
    {
        const CarKit::Wing& wing = m_kit.wing;
        if (wing.rise == 0)
            return;
        const bool onRoof = HasNoBoot(m_shape);
        // A car 1.8 wide with a span of 0.95 has its end plate at 0.855 and, on a boot, its stay
        // at half of that.
        const float half = m_shape.width / 2 * wing.span * (onRoof ? m_shape.cabin.roofWidth * 1.2f : 1);
        const float rise = wing.rise * (onRoof ? 0.5f : 1), chord = wing.chord;
        const Vector3 foot = OnTop(half * 0.5f, onRoof ? m_shape.cabin.roofRear + 0.14f : m_shape.Rear() + 0.27f);
        const Vector3 middle(0, foot.y + rise, foot.z - 0.24f);
        const auto sized = [&](std::vector<Vector2> outline)
        {
            for (Vector2& point : outline)
                point *= chord;
            return outline;
        };
        // Centred at a quarter of the span and half a span wide, so the blade starts exactly on
        // the middle line and meets its mirror image.
        m_faces.AddPrism(Pose(middle + Right * half / 2.0f, {}),
                         sized({{0.5f, 0}, {0.3f, 0.05f}, {-0.5f, 0.2f}, {-0.5f, 0.16f}, {0, -0.04f}, {0.35f, -0.04f}}), half, wing.is);
        m_faces.AddPrism(Pose(middle + Right * half, {}),
                         sized({{0.58f, -0.12f}, {0.45f, 0.17f}, {-0.62f, 0.34f}, {-0.58f, -0.2f}, {0, -0.3f}}), 0.014f, wing.platesAre);
        // Begins 3 cm inside the panel and reaches the wing's height 17 to 28 cm further back,
        // around the 24 cm at which the blade sits.
        const Vector2 stay[] = {{0.09f, -0.03f}, {-0.17f, rise}, {-0.28f, rise}, {-0.08f, -0.03f}};
        m_faces.AddPrism(Pose(foot, {}), stay, 0.02f, Coat::Black);
    }

    void AddPipes()
    {
        constexpr int sides = 12;
        const CarKit::Pipes& pipes = m_kit.pipes;
        for (const Vector3& end : PipeEndsOf(m_shape, &m_kit))
        {
            const Vector3 neck = end + Forward * 0.045f;
            m_faces.AddTube(end, neck, Vector2(pipes.radius), sides, pipes.is);
            m_faces.AddTube(neck, neck + Forward * 0.25f, {pipes.radius, pipes.radius * 0.8f}, sides, Coat::Steel);
            m_faces.AddDisc(Pose(end, {}), pipes.radius, sides, CarView::Pipe);
        }
    }

    // References, so the car, its faces and the kit must outlive the fitter.
    const CarShape& m_shape;
    const CarFaces& m_body;
    const CarKit& m_kit;
    CarFaces m_faces;
};
}

CarFaces BuildCarPart(const CarShape& shape, const CarFaces& body, BodyPartType slot, const CarKit* kit)
{
    CarFaces faces = kit ? KitFitter(shape, body, *kit).Build(slot) : CarFaces();
    // Must come before the stock faces are added: they cover both sides already and would be
    // doubled.
    faces.AddMirrorImage();
    // Asked while only the kit's faces are in. If the kit adds nothing here the stock trim stays;
    // otherwise it gives way and only the stock panels remain.
    const bool keepsTrim = faces.all.empty();
    for (const CarFace& face : body.all)
        if (face.part == slot && (keepsTrim || !face.isTrim))
            faces.all.push_back(face);
    return faces;
}

std::shared_ptr<const CarKit> LoadCarKit(const std::string& name)
{
    return name == "stock" || name == "empty" ? nullptr : LoadResource<CarKit>("Cars/Kits/" + name);
}

std::vector<Vector3> PipeEndsOf(const CarShape& shape, const CarKit* kit)
{
    const bool hasOwn = !shape.exhausts.empty();
    if (!kit)
        return hasOwn ? std::vector{ExhaustEnd(shape, shape.exhausts.front())} : std::vector<Vector3>();
    const Vector3 stock = hasOwn ? shape.exhausts.front() : Vector3(shape.width * 0.27f, shape.tail.profile[1].x - 0.06f, 0);
    const CarKit::Pipes& pipes = kit->pipes;
    // Further pipes go inwards from a place beyond 0.3 and outwards from one nearer the middle.
    // With a radius of 0.055 and a first pipe at 0.486, the second is at 0.369.
    const float step = pipes.radius * 2.12f * (stock.x > 0.3f ? -1 : 1);
    std::vector<Vector3> ends;
    for (int i = 0; i < pipes.count; ++i)
    {
        // At least half a step from the middle line, so a central pipe and its mirror image keep
        // the same gap as neighbours on one side.
        const Vector3 place(std::max(stock.x, pipes.radius * 1.06f) + step * float(i), stock.y, pipes.radius);
        ends.push_back(ExhaustEnd(shape, place) - Forward * pipes.standsOut);
    }
    return ends;
}

Vector3 PartPointOf(const CarShape& shape, BodyPartType slot)
{
    using enum BodyPartType;
    const CarCabin& cabin = shape.cabin;
    const float side = shape.width / 2, bonnet = (cabin.windscreen + shape.Front()) / 2, boot = shape.Rear() + 0.15f;
    switch (slot)
    {
    case BumperFront: return {0, shape.nose.profile[1].x + 0.05f, shape.Front()};
    case BumperRear: return {0, shape.tail.profile[1].x, shape.Rear()};
    case Skirts: return {side, shape.clearance + 0.06f, 0};
    case Roof: return {0, shape.roof, (cabin.roofFront + cabin.roofRear) / 2};
    case Mirrors: return CabinWall(shape).FromFront(CabinWall::SideBegins)[CabinWall::Belt] + Vector3(0.14f, 0.1f, -0.16f);
    case Bonnet: return {0, DeckHeight(shape, 0, bonnet), bonnet};
    case Trunk: return {0, DeckHeight(shape, 0, boot), boot};
    case Spoiler: return HasNoBoot(shape) ? Vector3(0, shape.roof, cabin.roofRear - 0.1f) : Vector3(0, DeckHeight(shape, 0, boot) + 0.15f, boot);
    case LightsFront: return LampPlace(shape, shape.nose);
    case LightsRear: return LampPlace(shape, shape.tail);
    case Exhaust: return ExhaustEnd(shape, shape.exhausts.empty() ? Vector3(side / 2, shape.tail.profile[0].x, 0) : shape.exhausts.front());
    case Rim:
    case Tire:
    // The middle of the right front wheel.
    case Suspension: return {side, shape.wheelRadius, shape.wheelbase / 2};
    default: return {side, DeckHeight(shape, side, 0) * 0.7f, 0};
    }
}
