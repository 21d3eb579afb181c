#pragma once
#include "engine/Object.h"

struct LinearTransformUtils
{
    static Vector3 PerpVectorXZ(Vector3 p0, Vector3 p1, float length);     // level, to the left of the way from p0 to p1

    // Spare: spare/TransformUtils.cpp
    static void CopyFrom(Transform& transform, const Transform& other);    // its place in the world, and its local scale

    // Of widgets. Without a rectangle nothing happens, and the answer is false.
    static bool CopyRectTransformFrom(SceneObject& target, const SceneObject& source, bool copyLocals);
    static void ResetRectTransform(SceneObject& widget);                   // into the middle of its parent

    // Scales the target until it covers the source and a margin on each side. False when one of them has no area.
    static bool ScaleRectBy(SceneObject& target, const SceneObject& source, float scaleOffsetX, float scaleOffsetY);

    static Vector3 LocalToLocalPoint(const Transform& from, const Transform& to, Vector3 point);
    static Vector2 LocalToLocalPoint(const Transform& from, const Transform& to, Vector2 point);
    static Vector3 LocalToLocalVector(const Transform& from, const Transform& to, Vector3 vector);     // turned and scaled

    // Where a list of r rows scrolls to for row x, when half its view is k rows high. Throws for a row that it lacks.
    static float ToScaledNegSpace(float x, float r, float k);
};
