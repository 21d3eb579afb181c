#pragma once
// The smallest rectangle around a box that is seen from one direction: for a card that covers it, or a camera that it fills.
#include "engine/Math.h"
#include <optional>

class Camera;
class Transform;

struct AlignToBounds
{
    struct AlignParams
    {
        Vector3 position;                          // the middle of the box
        Quaternion rotation;                       // looks at it, rolled so that the rectangle stands upright
        float width = 0, height = 0;
        float minZ = 0, maxZ = 0;                  // its nearest and farthest corner along the view, from the middle
    };

    // With a matrix the box stands in axes of its own, from which that leads to the world.
    static AlignParams Align(Vector3 lookDirection, const Bounds& bounds, const std::optional<Matrix4>& boundsMatrix = {});

    // For a card or a cube of 1 m.
    static void AlignObject(Transform& object, Vector3 lookDirection, const Bounds& bounds,
                            const std::optional<Matrix4>& boundsMatrix = {});

    // Only an orthographic one. It also sees what stands up to `backShift` metres before the box.
    static void AlignCamera(Camera& orthoCamera, Vector3 lookDirection, const Bounds& bounds, float backShift,
                            const std::optional<Matrix4>& boundsMatrix = {});
};
