/*
 * Paints the surface of one road piece by blending translucent rectangles, given in metres, over a
 * base coat. Lay has to come first, since it overwrites every pixel. The wear of the lanes and the
 * dust on both shoulders follow, and the markings come last, so that tar and dust do not dull
 * them. All that lies on the base coat goes through Fill, which turns metres into pixels and joins
 * the picture's end to its beginning. The steps share one random sequence, so a change to the
 * draws of one alters what later ones paint.
 */
#include "track/seasons/Asphalt.h"
#include "engine/Random.h"
#include "track/seasons/Sheets.h"

namespace
{
constexpr int asphaltColumns = 2048, asphaltRows = 500;
constexpr float rowHeight = pieceLength / asphaltRows;                // metres

class AsphaltPainter
{
public:
    explicit AsphaltPainter(const RoadRecipe& road) : m_road(road), m_columnWidth(road.Edge() * 2 / asphaltColumns) {}

    Picture picture{asphaltColumns, asphaltRows, std::vector<Color32>(asphaltColumns * asphaltRows)};

    // Tyres darken two tracks in each lane; streaks give the eye something that flies by.
    void Lay()
    {
        std::vector<Color32> bare;
        for (int column = 0; column < asphaltColumns; ++column)
        {
            const float across = (float(column) + 0.5f) * m_columnWidth - m_road.Edge();
            const float inward = m_road.LanesEnd() - (across > m_road.LanesBegin() ? across : -across);
            const float inLane = Repeat(inward / m_road.laneWidth, 1) - 0.5f;
            // The tracks run 0.23 of a lane's width to both sides of its middle, where the last
            // argument is 0. It reaches 1 at 0.2 further off, so the lane's middle (0.23 * 5 =
            // 1.15) and its borders (0.27 * 5 = 1.35) are unworn.
            const float worn = SmoothStep(0.92f, 1.04f, std::abs(std::abs(inLane) - 0.23f) * 5);
            const bool isMiddle = across > m_road.LanesBackBegin() && across < m_road.LanesBegin();
            bare.push_back(std::abs(across) > m_road.LanesEnd() ? m_road.shoulderColor
                           : isMiddle                            ? m_road.middleColor.value_or(m_road.asphalt)
                                                                 : Shade(m_road.asphalt, worn));
        }
        for (int row = 0; row < asphaltRows; ++row)
            std::ranges::copy(bare, picture.pixels.begin() + row * asphaltColumns);
        for (int i = 0; i < 3500; ++i)
        {
            const float across = Draw({-m_road.Edge(), m_road.Edge()}), along = Draw({0, pieceLength});
            const float width = Draw({0.02f, 0.09f}), length = Draw({0.6f, 4});
            Fill(across, width, along, length, i % 2 ? white : black, i % 2 ? 0.022f : 0.04f);
        }
    }

    // Lanes were laid in lengths, with tar between them; some were mended since.
    void Wear(float middle)
    {
        // Together the lengths go round the piece exactly once from a random start, as Fill wraps
        // what runs over the end. So no joint has to fall on the end of the piece.
        constexpr int lengths = 6;
        const float first = Draw({0, pieceLength}), width = m_road.laneWidth;
        for (int i = 0; i < lengths; ++i)
        {
            const float along = first + pieceLength * float(i) / lengths;
            Fill(middle, width, along, pieceLength / lengths, black, Draw({0, 0.06f}));
            if (m_random.Next(3) > 0)
                Fill(middle, width, along, rowHeight, black, 0.16f);
            const Vector2 place(middle + Draw({-0.25f, 0.25f}) * width, along + Draw({2, 8}));
            const int mending = m_random.Next(5);
            if (mending == 0)
                Patch(place);
            else if (mending == 1)
                Crack(place);
        }
    }

    void Mark()
    {
        // Half its width of 0.18 m is 0.09 m, so the line begins exactly where the lanes end and
        // takes nothing from them.
        for (const float side : {1.0f, -1.0f})
            Fill(side * (m_road.LanesEnd() + 0.09f), 0.18f, 0, pieceLength, m_road.line, 0.92f);
        for (int lane = 1; lane < m_road.lanes; ++lane)
            Dash(m_road.LanesBegin() + m_road.laneWidth * float(lane), m_road.line);
        for (int lane = 1; lane < m_road.lanesBack; ++lane)
            Dash(m_road.LanesBackBegin() - m_road.laneWidth * float(lane), m_road.line);
        if (m_road.lanesBack == 0)
            return;
        if (m_road.middle == 0)
            return Dash(m_road.LanesBegin(), m_road.middleLine);
        for (const float across : {m_road.LanesBegin() - 0.17f, m_road.LanesBackBegin() + 0.17f})
            Fill(across, 0.14f, 0, pieceLength, m_road.middleLine, 0.94f);
    }

    // A rumble strip, and the dust that blows onto it.
    void AddShoulder(float side, const Color& dust)
    {
        for (int row = 0; row < asphaltRows; ++row)
        {
            const float along = float(row) * rowHeight;
            if (row % 4 < 2 && m_road.shoulder > 1)
                Fill(side * (m_road.LanesEnd() + 0.6f), 0.36f, along, rowHeight, black, 0.24f);
            // Both waves below run whole cycles over a piece, 7 and 23, so the drift ends as wide
            // as it began and shows no step where pieces meet. Adding `side` shifts one of them,
            // or both shoulders would look mirrored.
            const float wave = along / pieceLength * 2 * Pi;
            const float drift = 0.32f + 0.12f * std::sin(wave * 7 + side) + 0.08f * std::sin(wave * 23) + Draw({0, 0.06f});
            // Three strips centred on the edge, whose outer halves Fill cuts off, make the dust
            // fade inwards. With a drift of 0.3 they reach 0.18, 0.36 and 0.57 m in. At the edge
            // all three overlap and cover about 93 percent; the outermost alone covers 26.
            for (const float reach : {0.6f, 1.2f, 1.9f})
                Fill(side * m_road.Edge(), drift * reach * 2, along, rowHeight, dust, 0.5f / reach);
        }
    }

private:
    static constexpr Color black{0, 0, 0}, white{1, 1, 1};

    void Dash(float across, const Color& color)
    {
        // Each dash sits in the middle of its step, from 3 to 7 m, then 13 to 17 m. The cat's eye
        // at 10 m is thus halfway through the gap. The rhythm carries on over a joint only if the
        // step divides the piece's length.
        constexpr float step = 10, dash = 4;   // metres
        for (float along = 0; along < pieceLength; along += step)
        {
            Fill(across, 0.15f, along + (step - dash) / 2, dash, color, Draw({0.8f, 0.95f}));
            Fill(across, 0.14f, along, rowHeight, color, 0.9f);                // a cat's eye
        }
    }

    float Draw(RangeF range) { return range.GetRandom(m_random); }

    // In metres; `across` is its middle. What runs over the end goes on at the beginning.
    void Fill(float across, float width, float along, float length, Color32 color, float cover)
    {
        // Rounds to the nearest border between columns and clamps, so a strip that hangs over the
        // road's edge is cut off there and not wrapped to the other side.
        const auto columnAt = [this](float x) { return std::clamp(int((x + m_road.Edge()) / m_columnWidth + 0.5f), 0, asphaltColumns); };
        const auto mix = [cover](uint8_t from, uint8_t to) { return uint8_t(LerpUnclamped(from, to, cover) + 0.5f); };
        const int left = columnAt(across - width / 2), right = columnAt(across + width / 2);
        const int first = int(along / rowHeight + 0.5f);
        for (int row = first; row < first + int(length / rowHeight + 0.5f); ++row)
            for (int column = left; column < right; ++column)
            {
                // Adding asphaltRows before the remainder also lets a strip begin up to one piece
                // before the start: row -1 becomes 499, and row 500 becomes 0.
                Color32& pixel = picture.pixels[size_t((row + asphaltRows) % asphaltRows * asphaltColumns + column)];
                pixel = {mix(pixel.r, color.r), mix(pixel.g, color.g), mix(pixel.b, color.b)};
            }
    }

    void Crack(Vector2 place)                  // along the road
    {
        for (int row = 0; row < 40; ++row)
        {
            Fill(place.x, 0.05f, place.y, rowHeight, black, 0.2f);
            place += Vector2(Draw({-0.025f, 0.025f}), rowHeight);
        }
    }

    void Patch(Vector2 place)
    {
        const float width = Draw({0.9f, 1.6f}), length = Draw({3, 7});
        Fill(place.x, width, place.y, length, black, 0.2f);
        // The lighter inside leaves a dark seam of 0.05 m along both sides and of one row at each
        // end.
        Fill(place.x, width - 0.1f, place.y + rowHeight, length - 2 * rowHeight, white, 0.03f);
    }

    const RoadRecipe& m_road;
    float m_columnWidth;                       // metres
    RandomSequence m_random{1};
};
}

Picture PaintAsphalt(const RoadRecipe& road, const Color& dust)
{
    AsphaltPainter painter(road);
    painter.Lay();
    // Lanes are numbered from 1 outwards, those of the other direction negatively: with two lanes
    // and one back these are -1, 1 and 2. There is no lane 0.
    for (int lane = -road.lanesBack; lane <= road.lanes; ++lane)
        if (lane != 0)
            painter.Wear(road.LaneAt(lane));
    for (const float side : {1.0f, -1.0f})
        painter.AddShoulder(side, dust);
    painter.Mark();
    // A member of a local object is not moved by itself on return; without std::move over a
    // million pixels would be copied.
    return std::move(painter.picture);
}
