#pragma once
// A road mesh is made of flat triangles. With smooth normals at their corners each one stands for a curved patch, so that
// a wheel rolls over a crest instead of knocking from triangle to triangle.
#include "engine/Math.h"

struct GroundPoint
{
    Vector3 point, normal;
};

GroundPoint CurvedPoint(const GroundPoint& a, const GroundPoint& b, const GroundPoint& c, Vector3 barycentric);
