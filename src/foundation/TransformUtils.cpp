/*
 * Turns the level part of the way by a quarter; heights don't count.
 */
#include "foundation/TransformUtils.h"

Vector3 LinearTransformUtils::PerpVectorXZ(Vector3 p0, Vector3 p1, float length)
{
    return Normalize(Vector3(p0.z - p1.z, 0, p1.x - p0.x)) * length;
}
