#pragma once
// The line of a road seen from above, as it is laid. It tells where the road may go on: never so that two stretches come near each
// other with the land beside them, and never into a place without a way out.
#include "track/road/Bending.h"
#include <glm/vec2.hpp>
#include <span>

// Whether a road comes nearer to itself than its land allows. Its middle is given by points that are some metres apart.
bool CrossesItself(std::span<const Vector3> middle, float landReach);

class RoadPlan
{
public:
    // `landReach` is in metres from the road's middle; `sharpest`, in degrees for each metre, is how it turns to find a way out.
    RoadPlan(float landReach, float sharpest);

    float length() const { return m_line.back().along; }       // metres
    float heading() const { return m_line.back().heading; }    // degrees away from where it began, positive to the right

    void Add(const CurveShape& shape, float length);
    bool CanGoOn(const CurveShape& shape, float length, int times) const;      // with so many of these, and then somewhere
    float TurnHome(float length) const;        // degrees, evenly over a piece of that length: this way is always clear

    // Other stretches take room from a piece's land up to `sight` metres before and behind it, which must be there.
    float sight() const { return 6 * m_landReach; }
    LandRoom RoomOf(size_t piece) const;       // counted from the road's first

private:
    struct Point
    {
        glm::dvec2 position{};                 // metres to the east and north: an endless road gets far
        float heading = 0, pitch = 0;          // degrees
        float along = 0;                       // metres of road up to here
        double north = 0;                      // the furthest that the road has been
    };
    using Line = std::vector<Point>;
    friend bool CrossesItself(std::span<const Vector3> middle, float landReach);

    void ForgetTheFirst();
    static void Extend(Line& line, const CurveShape& shape, float length);
    float TurnHome(float heading, float length) const;
    static bool IsClear(const Point& point, const Line& line, float landReach);
    LandRoom::Sides RoomAt(size_t index) const;

    float m_landReach, m_sharpest;
    Line m_line{Point()};
    std::vector<size_t> m_pieceStarts{0};      // indices of their first points
    size_t m_forgottenPieces = 0;
};
