#pragma once
#include "render/ShadowmapObject.h"

// For a picture that is thrown onto the road, and goes by the place of what throws it.
class ShadowmapProjectorReciever : public ShadowmapReciever
{
public:
    Vector3 position() const override { return (m_target ? m_target->transform() : transform()).position(); }
    void SetTargetObject(SceneObject* target) { m_target = target; }

private:
    std::vector<MeshRenderer*> Renderers() const override { return object().GetAll<MeshRenderer>(); }

    Ref<SceneObject> m_target;
};
