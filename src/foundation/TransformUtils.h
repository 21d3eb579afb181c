#pragma once
// Small sums on transforms, widgets' rectangles and matrices.
#include "engine/Object.h"

inline Vector3 WithAxis(Vector3 v, int axis, float value)
{
    v[axis] = value;
    return v;
}

// One coordinate of the place in the world
inline void SetX(Transform& t, float value) { t.SetPosition(WithAxis(t.position(), 0, value)); }
inline void SetY(Transform& t, float value) { t.SetPosition(WithAxis(t.position(), 1, value)); }
inline void SetZ(Transform& t, float value) { t.SetPosition(WithAxis(t.position(), 2, value)); }
inline void ShiftX(Transform& t, float offset) { SetX(t, t.position().x + offset); }
inline void ShiftY(Transform& t, float offset) { SetY(t, t.position().y + offset); }
inline void ShiftZ(Transform& t, float offset) { SetZ(t, t.position().z + offset); }

// And of the place in the parent
inline void SetLocalX(Transform& t, float value) { t.SetLocalPosition(WithAxis(t.localPosition(), 0, value)); }
inline void SetLocalY(Transform& t, float value) { t.SetLocalPosition(WithAxis(t.localPosition(), 1, value)); }
inline void SetLocalZ(Transform& t, float value) { t.SetLocalPosition(WithAxis(t.localPosition(), 2, value)); }
inline void ShiftLocalX(Transform& t, float offset) { SetLocalX(t, t.localPosition().x + offset); }
inline void ShiftLocalY(Transform& t, float offset) { SetLocalY(t, t.localPosition().y + offset); }
inline void ShiftLocalZ(Transform& t, float offset) { SetLocalZ(t, t.localPosition().z + offset); }

struct LinearTransformUtils
{
    static Vector3 PerpVectorXZ(Vector3 p0, Vector3 p1, float length);     // level, to the left of the way from p0 to p1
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

struct MatrixExtenstions
{
    static Vector3 ExtractPosition(const Matrix4& m) { return Vector3(m[3]); }
    static Quaternion ExtractRotation(const Matrix4& m) { return LookRotation(Vector3(m[2]), Vector3(m[1])); }
    static Vector3 ExtractScale(const Matrix4& m) { return {glm::length(m[0]), glm::length(m[1]), glm::length(m[2])}; }
};
