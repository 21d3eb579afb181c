#pragma once
#include "engine/ui/Graphic.h"

// A line through points in the coordinates of its rectangle: routes on a map, charts, dials.
class Line : public Graphic
{
public:
    const std::vector<Vector2>& points() const { return m_points; }
    void SetPoints(std::vector<Vector2> points);
    float width() const { return m_width; }                   // units
    void SetWidth(float width);

    void Draw(Painter& painter) override;

private:
    std::vector<Vector2> m_points;
    float m_width = 4;
};
