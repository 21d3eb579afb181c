/*
 * Draws the random line of a map from a seed, either smooth by repeatedly halving its segments or
 * broken by jumping between the two sides of a band. Both kinds can then be centred vertically,
 * and MapLineGenerator hands the points to the Line beside it.
 */
#include "campaign/screens/MapLineGenerator.h"
#include "engine/Random.h"
#include "engine/Template.h"
#include "engine/ui/Line.h"

DESCRIBE(MapLineGenerator, FIELD(steps), FIELD(minPoint), FIELD(maxPoint), FIELD(nextStepFactor), FIELD(centerYline),
         FIELD(brokenFactor));
TEMPLATE_COMPONENT(MapLineGenerator);

static float DrawBetween(RandomSequence& random, float from, float to)
{
    return std::lerp(from, to, float(random.NextDouble()));
}

static std::vector<Vector2> CentredInBand(std::vector<Vector2> points, const MapLineShape& shape)
{
    if (!shape.centerYline || points.empty())
        return points;
    const auto [lowest, highest] = std::ranges::minmax(points, {}, [](Vector2 point) { return point.y; });
    // In a band from 0 to 100, points between 20 and 60 move up by 10 and then span 30 to 70.
    for (Vector2& point : points)
        point.y += (shape.minPoint.y + shape.maxPoint.y - lowest.y - highest.y) / 2;
    return points;
}

std::vector<Vector2> MapLineShape::SmoothLine(int seed) const
{
    RandomSequence random(seed);
    std::vector<Vector2> points;
    for (const float x : {minPoint.x, maxPoint.x})
        points.emplace_back(x, DrawBetween(random, minPoint.y, maxPoint.y));
    float sway = std::abs(maxPoint.y - minPoint.y);
    // Each step puts a point into every gap, so 2 points become 3, 5, then 9. The sway is
    // multiplied by nextStepFactor each time; a factor below 1 makes later points stray less.
    for (int step = 0; step < steps; ++step, sway *= nextStepFactor)
        for (size_t i = 1; i < points.size(); i += 2)
        {
            Vector2 middle = (points[i - 1] + points[i]) / 2.0f;
            middle.y = std::min(std::max(middle.y + DrawBetween(random, -sway, sway), minPoint.y), maxPoint.y);
            points.insert(points.begin() + ptrdiff_t(i), middle);
        }
    return CentredInBand(std::move(points), *this);
}

std::vector<Vector2> MapLineShape::BrokenLine(int seed, int pointCount) const
{
    RandomSequence random(seed);
    const float middle = (maxPoint.y - minPoint.y) / 2;        // of a band that begins at 0
    float y = random.NextDouble() > 0.5 ? minPoint.y : maxPoint.y;
    std::vector<Vector2> points;
    for (int i = 0; i < pointCount; ++i)
    {
        // Each point lands on the other side from the one before. With a band from 0 to 100 and a
        // brokenFactor of 0.5, a y below 50 is followed by one in 75 to 100, and otherwise by one
        // in 0 to 25.
        y = y < middle ? DrawBetween(random, std::lerp(middle, maxPoint.y, brokenFactor), maxPoint.y)
                       : DrawBetween(random, minPoint.y, std::lerp(middle, minPoint.y, brokenFactor));
        // The lower bound of 1 avoids dividing by zero for a single point, which then sits at
        // minPoint.x.
        points.emplace_back(std::lerp(minPoint.x, maxPoint.x, float(i) / float(std::max(pointCount - 1, 1))), y);
    }
    return CentredInBand(std::move(points), *this);
}

const std::vector<Vector2>& MapLineGenerator::GenerateLine(int seed, int chapterPoints)
{
    Line& line = *Get<Line>();
    // A count of 0 chooses the smooth line. The reference returned below belongs to the Line, so
    // the next call changes what it shows.
    line.SetPoints(chapterPoints == 0 ? SmoothLine(seed) : BrokenLine(seed, chapterPoints));
    return line.points();
}
