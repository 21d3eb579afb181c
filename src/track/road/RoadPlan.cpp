#include "track/road/RoadPlan.h"

constexpr float pointStep = 12.5f;             // metres

RoadPlan::RoadPlan(float landReach, float sharpest) : m_landReach(landReach), m_sharpest(sharpest) {}

void RoadPlan::Extend(Line& line, const CurveShape& shape, float length)
{
    const int steps = std::max(int(std::ceil(length / pointStep)), 1);
    const float step = length / float(steps), end = 1 - BendSettings().segmentLength / length;     // where BentCurve ends turning
    const Point start = line.back();
    for (int i = 1; i <= steps; ++i)
    {
        const auto shareAt = [&](float place) { return ShareOfTurn(std::min(place / float(steps), end), shape.sharpness); };
        const float half = shareAt(float(i) - 0.5f), whole = shareAt(float(i));
        const double way = double((start.heading + shape.angles.y * half) * DegToRad);
        const double level = double(step * std::cos(LerpUnclamped(start.pitch, shape.angles.x, half) * DegToRad));
        Point next = line.back();
        next.position += glm::dvec2(std::sin(way), std::cos(way)) * level;
        next.heading = start.heading + shape.angles.y * whole;
        next.pitch = LerpUnclamped(start.pitch, shape.angles.x, whole);
        next.along = start.along + step * float(i);
        next.north = std::max(next.north, next.position.y);
        line.push_back(next);
    }
}

void RoadPlan::Add(const CurveShape& shape, float length)
{
    Extend(m_line, shape, length);
    m_pieceStarts.push_back(m_line.size() - 1);
    ForgetTheFirst();
}

// Of an endless road: it lies 12 km behind, and has been gone for long. No road with a finish is longer than that.
void RoadPlan::ForgetTheFirst()
{
    constexpr float most = 25'000;             // metres
    if (length() - m_line.front().along < most)
        return;
    const size_t pieces = m_pieceStarts.size() / 2, points = m_pieceStarts[pieces];
    m_line.erase(m_line.begin(), m_line.begin() + long(points));
    m_pieceStarts.erase(m_pieceStarts.begin(), m_pieceStarts.begin() + long(pieces));
    for (size_t& start : m_pieceStarts)
        start -= points;
    m_forgottenPieces += pieces;
}

float RoadPlan::TurnHome(float heading, float length) const
{
    return std::clamp(-heading, -m_sharpest * length, m_sharpest * length);
}

float RoadPlan::TurnHome(float length) const
{
    return TurnHome(heading(), length);
}

// The further two places are apart along the road, the further they must be in the land, until none reaches the other's. Nearer
// ones share a bend.
bool RoadPlan::IsClear(const Point& point, const Line& line, float landReach)
{
    constexpr float sameBend = 60;             // metres
    const double most = double(2 * landReach);
    for (size_t i = line.size(); i > 0;)
    {
        const Point& other = line[i - 1];
        const float apart = point.along - other.along;
        const double away = glm::distance(point.position, other.position);
        if (apart > sameBend && away < std::min(double(apart / 3), most))
            return false;
        i -= std::min(i, 1 + size_t(std::max(away - most, 0.0) / pointStep));  // the road before it can't be nearer than that
    }
    return true;
}

bool CrossesItself(std::span<const Vector3> middle, float landReach)
{
    RoadPlan::Line line;
    for (const Vector3& point : middle)
    {
        const glm::dvec2 position(point.x, point.z);
        const float along = line.empty() ? 0 : line.back().along + float(glm::distance(line.back().position, position));
        line.push_back({.position = position, .along = along});
        if (!RoadPlan::IsClear(line.back(), line, landReach))
            return true;
    }
    return false;
}

// Looks for a way out as well: home to the first heading, and on beyond all that was laid. Whoever has one keeps it by TurnHome.
bool RoadPlan::CanGoOn(const CurveShape& shape, float length, int times) const
{
    Line more{m_line.back()};
    size_t checked = 1;
    const auto isClear = [&]
    {
        for (; checked < more.size(); ++checked)
            if (!IsClear(more[checked], m_line, m_landReach) || !IsClear(more[checked], more, m_landReach))
                return false;
        return true;
    };
    for (int i = 0; i < times; ++i)
        Extend(more, shape, length);
    const double beyond = more.back().north + double(2 * m_landReach);
    while (isClear())
    {
        if (std::abs(more.back().heading) < 1 && more.back().position.y > beyond)
            return true;
        Extend(more, {.angles = {0, TurnHome(more.back().heading, length), 0}}, length);
    }
    return false;
}

// A circle that touches the road here and runs through another place of it: to its middle the land is this stretch's own.
LandRoom::Sides RoadPlan::RoomAt(size_t index) const
{
    constexpr float least = 20, border = 0.97f;                // metres; a share
    const Point& here = m_line[index];
    const double way = double(here.heading * DegToRad);
    const glm::dvec2 right(std::cos(way), -std::sin(way));
    LandRoom::Sides room{m_landReach, m_landReach};
    const auto narrow = [&](const Point& other)
    {
        const glm::dvec2 there = other.position - here.position;
        const double across = glm::dot(there, right);
        float& side = across > 0 ? room.right : room.left;
        if (std::abs(across) > 1e-3)
            side = std::min(side, border * float(glm::dot(there, there) / (2 * std::abs(across))));
    };
    for (size_t i = index; i > 0 && here.along - m_line[i - 1].along <= sight(); --i)
        narrow(m_line[i - 1]);
    for (size_t i = index + 1; i < m_line.size() && m_line[i].along - here.along <= sight(); ++i)
        narrow(m_line[i]);
    return {std::max(room.left, least), std::max(room.right, least)};
}

LandRoom RoadPlan::RoomOf(size_t piece) const
{
    LandRoom room{.reach = m_landReach};
    piece -= m_forgottenPieces;
    for (size_t i = m_pieceStarts.at(piece); i <= m_pieceStarts.at(piece + 1); ++i)
        room.sides.push_back(RoomAt(i));
    return room;
}
