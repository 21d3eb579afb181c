#pragma once
// Vectors on their way to the car dynamics and back.
#include "engine/Math.h"
#include "rezo/Rezo.h"

inline Vector3 FromRezo(const RZ_Vec3& v) { return {v.x, v.y, v.z}; }
inline RZ_Vec3 ToRezo(Vector3 v) { return {v.x, v.y, v.z}; }
