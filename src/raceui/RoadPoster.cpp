/*
 * Paints a road running to the horizon under a low sun, all of it from filled outlines and
 * coloured triangles. ShowPlaceOf picks the colours and scenery by the scene's name, and Draw
 * hands them with the current rectangle to a Poster made for that one call. The Poster paints from
 * far to near, from the sky over the skyline, ground and roadside to the cars, each layer covering
 * the one before, so the order of calls is what hides things. What stands on the ground is given
 * in metres and goes through Seen into heights of the picture, which are scaled to the rectangle
 * last.
 */
#include "raceui/RoadPoster.h"
#include "engine/Random.h"
#include "engine/Template.h"
#include "engine/ui/Outline.h"
#include "foundation/Colors.h"

DESCRIBE(RoadPoster, BASE(Graphic));
TEMPLATE_COMPONENT(RoadPoster);

namespace
{
constexpr Color Rgb(uint32_t hex)
{
    // Takes six hex digits; anything above them would spill into red, which is not masked.
    // 0xFFB021 gives 255, 176 and 33, each divided by 255.
    return {float(hex >> 16) / 255, float(hex >> 8 & 255) / 255, float(hex & 255) / 255, 1};
}

enum class Scenery { Mesas, Peaks, Hills, Ranges, Domes, Skyscrapers };        // see Roadside for what stands by the road

struct Place
{
    std::string_view name;                             // with which its scenes begin
    Scenery scenery;
    Color top, sky, glow, land;                        // the sky from above down to the horizon; what is near
};

// The first name that fits the beginning wins, so "Texas2" must stand before "Texas". The first
// entry also serves scenes that fit none.
constexpr Place places[] = {
    {"Texas2",    Scenery::Mesas,       Rgb(0x1A0C22), Rgb(0x8A1F24), Rgb(0xFF7A22), Rgb(0x220A10)},
    {"Texas",     Scenery::Mesas,       Rgb(0x1B1A3E), Rgb(0xA8405A), Rgb(0xFFB25A), Rgb(0x2A1424)},
    {"Canada",    Scenery::Peaks,       Rgb(0x0C1C38), Rgb(0x3A78A4), Rgb(0xFFE0B4), Rgb(0x0A1E2A)},
    {"Paris",     Scenery::Hills,       Rgb(0x20204E), Rgb(0x9660A0), Rgb(0xFFC8A4), Rgb(0x181A30)},
    {"Australia", Scenery::Ranges,      Rgb(0x0E2A4E), Rgb(0xC8452C), Rgb(0xFFC04A), Rgb(0x34100C)},
    {"Russia",    Scenery::Domes,       Rgb(0x10163C), Rgb(0x5A5AB4), Rgb(0xFFBCB4), Rgb(0x1C2444)},
    {"NewYork",   Scenery::Skyscrapers, Rgb(0x161A40), Rgb(0x8C4470), Rgb(0xFFA868), Rgb(0x1C1222)},
};

constexpr Color amber = Rgb(0xFFB021), asphalt = Rgb(0x14141C), black = Rgb(0x07070B), tailLight = Rgb(0xFF3428);

// Points are in heights of the picture, from where the road meets the horizon.
class Poster
{
public:
    // The origin lies 70% across and 40% up. A rectangle of 1000 by 500 at zero puts it at (700,
    // 200), with the sides at -1.4 and 0.6. The sides are worked out from m_origin and m_size, so
    // these members must stay declared before them.
    Poster(Painter& painter, const Rect& rect, const Place& place)
        : m_painter(painter), m_place(place), m_size(rect.height),
          m_origin(rect.x + rect.width * 0.7f, rect.y + rect.height * -bottom),
          m_left((rect.x - m_origin.x) / m_size), m_right((rect.XMax() - m_origin.x) / m_size)
    {
    }

    void Draw()
    {
        // The two bands of sky meet at 0.22 in the same colour, so no seam shows; the upper one
        // ends at 0.6, the top of the picture.
        Band(0.22f, 1 + bottom, m_place.sky, m_place.top);
        Band(0, 0.22f, m_place.glow, m_place.sky);
        // Glow and sun come before the skyline, which can then stand in front of them.
        Glow({0.03f, 0.1f}, {0.6f, 0.42f}, ChangeAlpha(m_place.glow, 0.75f));
        Fill(Ellipse({0.03f, 0.1f}, {0.115f, 0.115f}), Lerp(m_place.glow, Rgb(0xFFFFFF), 0.7f));
        for (int row = 0; row < 3; ++row)
            Skyline(row);
        // Both bands of ground have Haze(0.2) where they meet at -0.1. They also cover whatever of
        // the skyline reaches below the horizon.
        Band(-0.1f, 0, Haze(0.2f), Haze(0.5f));
        Band(bottom, -0.1f, m_place.land, Haze(0.2f));
        Road();
        // Sizes go with one over distance, so dividing by 1.33 makes each next object a third
        // larger: 150, 113, 85 and on to about 8.7 metres. Going inwards lets the nearer ones
        // cover the farther.
        for (float distance = 150; distance > 8; distance /= 1.33f)
            Roadside(distance);
        Car({-3.3f, 0, 21}, Haze(0.1f));
        Car({1.3f, 0, 7.2f}, black);
    }

private:
    static constexpr float bottom = -0.4f;

    // Share 0 is the plain land, 1 the plain glow. At 0.5 it is half land, a quarter sky and a
    // quarter glow, so that distant things melt into the horizon.
    Color Haze(float share) const { return Lerp(m_place.land, Lerp(m_place.sky, m_place.glow, share), share); }

    // Metres right of the road's middle, above it, and ahead.
    static Vector2 Seen(Vector3 point)
    {
        // Dividing by the distance ahead, which must be above zero, gives the perspective. Ground
        // in the middle of the road 21 metres ahead lands at (-0.071, -0.1); farther ground rises
        // towards 0, the horizon.
        constexpr float eyeHeight = 2.1f, eyeRight = 1.5f;
        return Vector2(point.x - eyeRight, point.y - eyeHeight) / point.z;
    }

    void Fill(Outline points, Color color)             // clockwise
    {
        // The outline is a copy of the caller's, so it can be converted in place.
        for (Vector2& point : points)
            point = m_origin + point * m_size;
        FillOutline(m_painter, points, color);
    }

    static Outline Ellipse(Vector2 center, Vector2 radius)
    {
        Outline points;
        // Sine across and cosine upwards start at the top and go round clockwise, as Fill wants
        // it. Steps of 6 degrees give 60 points.
        for (float angle = 0; angle < 360; angle += 6)
            points.push_back(center + radius * Vector2(std::sin(glm::radians(angle)), std::cos(glm::radians(angle))));
        return points;
    }

    void Band(float from, float to, Color below, Color above)
    {
        // Colours belong to the corners and blend between them, which makes the gradient.
        const auto at = [this](float x, float y, Color color) { return UiVertex{m_origin + Vector2(x, y) * m_size, {}, color}; };
        const UiVertex corners[] = {at(m_left, from, below), at(m_left, to, above),
                                    at(m_right, to, above), at(m_right, from, below)};
        constexpr uint32_t indices[] = {0, 1, 2, 0, 2, 3};
        m_painter.AddTriangles(nullptr, corners, indices);
    }

    void Glow(Vector2 center, Vector2 radius, Color color)
    {
        std::vector<UiVertex> vertices{{m_origin + center * m_size, {}, color}};
        std::vector<uint32_t> indices;
        const Outline rim = Ellipse(center, radius);
        for (uint32_t i = 0; i < rim.size(); ++i)
        {
            vertices.push_back({m_origin + rim[i] * m_size, {}, ChangeAlpha(color, 0)});
            // A fan around vertex 0, with rim point i at vertex i + 1. The remainder closes the
            // ring: of 60 points the last gives 0, 60, 1. The rim has no opacity, so the glow
            // fades outwards.
            indices.insert(indices.end(), {0, i + 1, (i + 1) % uint32_t(rim.size()) + 1});
        }
        m_painter.AddTriangles(nullptr, vertices, indices);
    }

    // Row 0 is the farthest. All are low near the road, where the sun is.
    void Skyline(int row)
    {
        // A fixed seed for each row, so that redrawing gives the same skyline. One more or one
        // fewer draw in the loop changes all shapes after it.
        RandomSequence random(7 + row);
        const auto between = [&](float least, float most) { return Lerp(least, most, float(random.NextDouble())); };
        // Shares of 0.72, 0.57 and 0.42: the nearer the row, the closer to the colour of the land.
        const Color color = Haze(0.72f - 0.15f * float(row));
        // Starts at a fixed place rather than at m_left, so the shapes keep their places whatever
        // the width; a wider picture only adds some on the right.
        for (float x = -2.2f; x < m_right + 0.3f; x += between(0.2f, 0.42f))
        {
            // The rows are scaled by 0.2, 0.145 and 0.09. The last factor is a fifth right at the
            // origin and about 0.62 at 0.2 to either side, which leaves the sun free.
            const float tall = between(0.5f, 1) * (0.2f - 0.055f * float(row)) * Lerp(0.2f, 1, std::abs(x) * 2.6f);
            const float wide = between(0.08f, 0.16f), cap = tall * 0.5f;
            if (m_place.scenery == Scenery::Mesas)
            {
                // A slope up to half the height, then a steep block on it. The block begins at a
                // quarter, inside the slope, so no gap opens between them.
                Fill({{x - wide * 1.9f, 0}, {x - wide * 0.7f, cap}, {x + wide * 0.7f, cap}, {x + wide * 1.9f, 0}}, color);
                Fill({{x - wide * 0.7f, cap / 2}, {x - wide * 0.62f, tall},
                      {x + wide * 0.58f, tall}, {x + wide * 0.7f, cap / 2}}, color);
            }
            else if (m_place.scenery == Scenery::Peaks)
            {
                const Vector2 top(x, tall * 1.5f), left(x - wide * 2.4f, 0), right(x + wide * 2.4f, 0);
                Fill({left, top, right}, color);
                // Snow lies only on the farthest row. Its lower edge runs in a zigzag from 30%
                // down the right slope to 26% down the left one.
                if (row == 0)
                    Fill({top, Lerp(top, right, 0.3f), {x + wide * 0.2f, top.y * 0.76f}, {x - wide * 0.1f, top.y * 0.62f},
                          Lerp(top, left, 0.26f)}, Lerp(color, Rgb(0xFFFFFF), 0.6f));
            }
            else if (m_place.scenery == Scenery::Ranges)       // long and flat, with a step on each side
                Fill({{x - wide * 2.3f, 0}, {x - wide * 1.6f, cap}, {x - wide * 1.45f, tall * 0.8f}, {x + wide * 1.3f, tall * 0.84f},
                      {x + wide * 1.5f, cap}, {x + wide * 2.1f, 0}}, color);
            else if (m_place.scenery == Scenery::Skyscrapers)
                Skyscraper(x, wide * 0.45f, tall * 1.5f, color);
            else
                Fill(Ellipse({x, -tall * 0.6f}, {wide * 3.2f, tall * 1.3f}), color);
            // Hills and Domes share the ellipse above: its middle lies 0.6 of the height under the
            // horizon and its radius is 1.3, so 0.7 shows. A church begins at 0.4, sunk into its
            // hill.
            if (m_place.scenery == Scenery::Domes && row > 0)
                Church({x, tall * 0.4f}, wide * 0.22f, color);
        }
    }

    void Church(Vector2 foot, float radius, Color color)
    {
        // Place and size are in radii of the church. Each outline has a neck reaching 3 of its own
        // sizes down: the middle one ends at 3.4 - 3 = 0.4, well inside the body, whose top is at
        // 2.
        const auto dome = [&](float out, float high, float size)
        {
            Outline points;
            for (const Vector2& point : {Vector2(-0.5f, -3), {-0.5f, 0}, {-0.95f, 0.4f}, {-0.95f, 0.8f}, {-0.4f, 1.5f}, {0, 2.6f},
                                         {0.4f, 1.5f}, {0.95f, 0.8f}, {0.95f, 0.4f}, {0.5f, 0}, {0.5f, -3}})
                points.push_back(foot + (Vector2(out, high) + point * size) * radius);
            Fill(points, color);
        };
        Fill({foot - Vector2(radius * 2, radius), foot + Vector2(-2, 2) * radius, foot + Vector2(2, 2) * radius,
              foot + Vector2(2, -1) * radius}, color);
        dome(0, 3.4f, 1);
        dome(-1.5f, 2.6f, 0.6f);
        dome(1.5f, 2.6f, 0.6f);
    }

    void Skyscraper(float x, float wide, float tall, Color color)
    {
        const auto block = [&](float share, float from, float to, Color paint)
        {
            Fill({{x - wide * share, from}, {x - wide * share, to}, {x + wide * share, to}, {x + wide * share, from}}, paint);
        };
        // Each block starts at the ground and is narrower and taller than the one before, which
        // gives the steps and the mast without any joints.
        block(1, 0, tall * 0.62f, color);
        block(0.7f, 0, tall * 0.82f, color);
        block(0.36f, 0, tall * 0.9f, color);
        block(0.05f, 0, tall * 1.08f, color);
        for (float height = 0.012f; height < tall * 0.58f; height += 0.016f)
            block(0.8f, height, height + 0.004f, Lerp(color, m_place.glow, 0.35f));
    }

    void Stripe(float left, float right, float from, float to, Color color)        // on the ground, in metres
    {
        // Near left, far left, far right, near right is clockwise on the picture. The near end
        // must be ahead of the eye, since Seen divides by it.
        Fill({Seen({left, 0, from}), Seen({left, 0, to}), Seen({right, 0, to}), Seen({right, 0, from})}, color);
    }

    void Road()
    {
        constexpr float nearest = 5, farthest = 900;
        // At 5 metres the ground lies at -2.1 / 5 = -0.42, just under the lower edge at -0.4, so
        // the asphalt leaves no gap there.
        Stripe(-6, 5, nearest, farthest, asphalt);
        Glow({0, -0.05f}, {0.1f, 0.05f}, ChangeAlpha(m_place.glow, 0.5f));
        for (const float edge : {-5.6f, 4.5f})
            Stripe(edge, edge + 0.12f, nearest, farthest, ChangeAlpha(m_place.glow, 0.8f));
        // Dashes of 2.2 metres every 4.2, which leaves 2 between them. Beyond 150 metres none are
        // drawn.
        for (float from = nearest; from < 150; from += 4.2f)
            Stripe(-0.9f, -0.76f, from, from + 2.2f, amber);
    }

    // Beside the road, in metres; the points begin at the foot of what stands there.
    void Upright(float side, float distance, std::initializer_list<Vector2> metres)
    {
        Outline points;
        // All points share one distance, so the thing stands flat, facing the eye. They must run
        // clockwise, as they go on to Fill.
        for (const Vector2& point : metres)
            points.push_back(Seen({side + point.x, point.y, distance}));
        // No haze up to 10 metres, the full 0.42 at 150; at 80 metres, half way, it is 0.21.
        Fill(points, Haze(0.42f * InverseLerp(10, 150, distance)));
    }

    void PowerPole(float side, float distance)
    {
        Upright(side, distance, {{-0.1f, 0}, {-0.07f, 6.6f}, {0.07f, 6.6f}, {0.1f, 0}});
        for (const float height : {5.3f, 6.0f})
            Upright(side, distance, {{-0.9f, height}, {-0.9f, height + 0.12f}, {0.9f, height + 0.12f}, {0.9f, height}});
    }

    void StreetLamp(float side, float distance)
    {
        // The arm reaches towards the road: from 0 to 2 for a lamp on the left, from -2 to 0 for
        // one on the right. Taking the smaller end first keeps the outline clockwise.
        const float arm = side < 0 ? 2.0f : -2.0f, left = std::min(arm, 0.0f), right = left + 2;
        Upright(side, distance, {{-0.09f, 0}, {-0.06f, 7}, {0.06f, 7}, {0.09f, 0}});
        Upright(side, distance, {{left, 6.9f}, {left, 7}, {right, 7}, {right, 6.9f}});
        // The radii are metres, so they are divided by the distance as Seen does with places.
        Glow(Seen({side + arm, 6.8f, distance}), Vector2(1.2f, 0.9f) / distance, ChangeAlpha(m_place.glow, 0.7f));
    }

    void Trunk(float side, float distance)
    {
        Upright(side, distance, {{-0.14f, 0}, {-0.14f, 2}, {0.14f, 2}, {0.14f, 0}});
    }

    void GumTree(float side, float distance)
    {
        Trunk(side, distance);
        Upright(side, distance, {{-0.14f, 1.9f}, {-1.5f, 4.6f}, {-1.3f, 4.7f}, {0, 2.5f}, {1.1f, 5.6f}, {1.3f, 5.5f}, {0.14f, 1.9f}});
        // The first two crowns sit over the ends of the two branches, the third fills the gap
        // above the fork.
        for (const Vector2& crown : {Vector2(-1.7f, 4.5f), Vector2(1.3f, 5.4f), Vector2(-0.2f, 6.3f)})
            Upright(side, distance, {crown + Vector2(-1.3f, 0), crown + Vector2(-0.8f, 0.9f), crown + Vector2(0.4f, 1.1f),
                                     crown + Vector2(1.4f, 0.3f), crown + Vector2(0.5f, -0.2f)});
    }

    void Poplar(float side, float distance)
    {
        Trunk(side, distance);
        Upright(side, distance, {{0, 1.2f}, {-0.8f, 2}, {-1, 3.6f}, {-0.6f, 6}, {0, 7.6f}, {0.6f, 6}, {1, 3.6f}, {0.8f, 2}});
    }

    void Fir(float side, float distance)
    {
        Trunk(side, distance);
        for (float tier = 0; tier < 4; ++tier)
        {
            // The tiers begin at 0.9, 2.2, 3.5 and 4.8 metres and are 2.6 high, so each covers the
            // upper half of the one below. Their half width shrinks from 1.8 to 0.75.
            const float reach = 1.8f - tier * 0.35f, foot = 0.9f + tier * 1.3f;
            Upright(side, distance, {{-reach, foot}, {0, foot + 2.6f}, {reach, foot}});
        }
    }

    void Roadside(float distance)
    {
        // Poles stand on the right only, a metre nearer to the road than what other places have
        // there.
        if (m_place.scenery == Scenery::Mesas)
            return PowerPole(7.5f, distance);
        for (const float side : {-11.5f, 8.5f})
        {
            if (side < 0 && distance < 30)             // the texts stand there
                continue;
            switch (m_place.scenery)
            {
            case Scenery::Skyscrapers: StreetLamp(side, distance); break;
            case Scenery::Ranges: GumTree(side, distance); break;
            case Scenery::Hills: Poplar(side, distance); break;
            // Left for Peaks and Domes, as Mesas has returned above.
            default: Fir(side, distance);
            }
        }
    }

    void Car(Vector3 place, Color body)                // from behind
    {
        // Takes half widths from the car's middle. They are mirrored to go up the left side and
        // then taken backwards down the right, which closes the outline clockwise. {0.6, 0.14},
        // {0.74, 0.38} becomes a shape 1.2 metres wide below and 1.48 above.
        const auto part = [&](Color color, std::initializer_list<Vector2> leftHalf)    // from below upwards
        {
            Outline points;
            for (const Vector2& point : leftHalf)
                points.push_back(Seen(place + Vector3(-point.x, point.y, 0)));
            for (auto point = std::rbegin(leftHalf); point != std::rend(leftHalf); ++point)
                points.push_back(Seen(place + Vector3(*point, 0)));
            Fill(points, color);
        };
        const auto pair = [&](Color color, Vector2 from, Vector2 to)
        {
            for (const float side : {-1.0f, 1.0f})
            {
                const Vector2 a = Seen(place + Vector3(side * from.x, from.y, 0));
                const Vector2 b = Seen(place + Vector3(side * to.x, to.y, 0));
                // On the left side the mirrored corners change places, so they are sorted to keep
                // the outline clockwise. The heights are not, so from must be the lower corner.
                const float left = std::min(a.x, b.x), right = std::max(a.x, b.x);
                Fill({{left, a.y}, {left, b.y}, {right, b.y}, {right, a.y}}, color);
            }
        };
        const Color rim = Lerp(body, m_place.glow, 0.85f), panel = Lerp(body, m_place.sky, 0.2f);
        // The red light on the road comes first, so that the car stands over it.
        Glow(Seen(place + Vector3(0, -0.15f, 0)), Vector2(1.9f, 0.45f) / place.z, ChangeAlpha(tailLight, 0.3f));
        pair(black, {0.62f, 0}, {0.96f, 0.5f});                                    // wheels
        pair(panel, {0.86f, 0.9f}, {1.06f, 1});                                    // mirrors
        // Slightly larger than the panel painted next, which leaves only a thin bright edge of it.
        part(rim, {{0.81f, 0.86f}, {0.61f, 1.28f}, {0.42f, 1.335f}});              // the sun on the roof's edge
        part(panel, {{0.8f, 0.86f}, {0.6f, 1.26f}, {0.42f, 1.31f}});
        part(Haze(0.5f), {{0.68f, 0.96f}, {0.54f, 1.22f}});                        // window
        part(panel, {{0.9f, 0.2f}, {0.98f, 0.34f}, {0.98f, 0.72f}, {0.84f, 0.9f}});
        part(black, {{0.6f, 0.14f}, {0.74f, 0.38f}});
        part(black, {{0.92f, 0.62f}, {0.9f, 0.78f}});
        part(body, {{0.9f, 0.96f}, {0.95f, 1.01f}});                               // wing
        pair(body, {0.5f, 0.88f}, {0.55f, 0.97f});
        part(Haze(0.6f), {{0.22f, 0.44f}, {0.22f, 0.55f}});                        // plate
        pair(Haze(0.5f), {0.4f, 0.2f}, {0.54f, 0.27f});                            // exhausts
        for (const float side : {-0.66f, 0.66f})
            Glow(Seen(place + Vector3(side, 0.7f, 0)), Vector2(0.62f, 0.3f) / place.z, ChangeAlpha(tailLight, 0.55f));
        // Painted last, so that the lamps stay sharp on top of their own glow.
        pair(Lerp(tailLight, Rgb(0xFFFFFF), 0.2f), {0.42f, 0.66f}, {0.89f, 0.74f});
    }

    Painter& m_painter;
    const Place& m_place;
    float m_size;                                      // units
    Vector2 m_origin;
    float m_left, m_right;
};
}

void RoadPoster::ShowPlaceOf(std::string_view trackScene)
{
    const auto place = std::ranges::find_if(places, [&](const Place& p) { return trackScene.starts_with(p.name); });
    // A scene that fits no name gets the first place, so the index is valid for Draw.
    m_place = place == std::end(places) ? 0 : size_t(place - places);
    Changed();
}

void RoadPoster::Draw(Painter& painter)
{
    // Without a height nothing is painted, as Poster divides by it.
    if (const Rect rect = rectTransform().rect(); rect.height > 0)
        Poster(painter, rect, places[m_place]).Draw();
}
