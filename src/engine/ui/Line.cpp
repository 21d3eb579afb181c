/*
 * Keeps a path and its width, reports changes to them, and draws the path through DrawLine.
 */
#include "engine/ui/Line.h"
#include "engine/ui/Outline.h"

void Line::SetPoints(std::vector<Vector2> points)
{
    m_points = std::move(points);
    Changed();
}

void Line::SetWidth(float width)
{
    m_width = width;
    Changed();
}

void Line::Draw(Painter& painter)
{
    DrawLine(painter, m_points, m_width, color());
}
