#pragma once
#include "engine/Object.h"

// Trees with soft edges must be drawn from the back to the front. Who comes along the road sees them from where their piece
// begins, so they are sorted once, for that place.
struct SegmentTreeSorter
{
    static void SortMeshForSegment(const SceneObject& segment, SceneObject& trees);    // each renderer gets a mesh of its own
};
