#pragma once
// The floor mirrors nothing: it lets through some of a second car that hangs upside down below it.
#include "engine/Object.h"

class MeshRenderer;

class FloorMirror : public Component
{
public:
    void Mirror(SceneObject* car);                     // by itself it follows the car on the floor

    void LateUpdate() override;
    void OnDisable() override { Mirror(nullptr); }

private:
    struct Twin
    {
        Ref<MeshRenderer> real, image;
    };

    std::vector<Twin> m_twins;
};
