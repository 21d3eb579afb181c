#pragma once
// Tyre marks on the road: what a sliding wheel lays down behind it.
#include "core/FloatingOrigin.h"
#include "engine/render/MeshRenderer.h"
#include "vehicle/WheelScripts.h"

// The marks of one wheel: strips of points in a ring that forgets the oldest.
class SkidmarkTrail : public FloatingObject
{
public:
    static constexpr int MarkMax = 128;

    void AddMark(const WheelPatch& patch, Color32 color);
    void StopMark() { m_isOpen = false; }                // the next one begins a new strip
    void OnChangeWorldOrigin(Vector3 delta) override;
    void Awake() override;
    const Mesh& mesh() const { return *m_mesh; }

private:
    struct Mark
    {
        Vector3 left, right, normal;                     // world
        float length = 0;                                // metres from the strip's first point
        Color32 color;
        bool isFirst = false;                            // of its strip
    };

    Mark& At(int i) { return m_marks[size_t((m_oldest + i) % MarkMax)]; }
    void RebuildMesh();
    void AddQuads(int first, int count);

    std::array<Mark, MarkMax> m_marks;
    int m_oldest = 0, m_count = 0;
    bool m_isOpen = false;
    Vector3 m_lastCenter;
    Fresh<std::shared_ptr<Mesh>> m_mesh;
};

using SkidmarksFloating = SkidmarkTrail;                 // spare: each moves its own marks

class REZOWheelSkidmark : public REZOWheelScript
{
public:
    std::shared_ptr<const Material> material;            // null: "Materials/Skidmark"

private:
    DESCRIBED;
    bool OnEnableHandler() override;
    void OnDisableHandler() override;
    void OnUpdateWheels() override;

    Ref<SkidmarkTrail> m_trail;
};
