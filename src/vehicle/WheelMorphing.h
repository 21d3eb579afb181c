#pragma once
// One wheel mesh serves cars with different rims and tyres: it is reshaped to the tyre that the car has now.
#include "vehicle/WheelScripts.h"

class Mesh;
class MeshRenderer;

struct TyreShape   // metres
{
    float wheelRadius = 0.25f, wheelWidth = 0.2f, discRadius = 0.2f;

    bool operator==(const TyreShape&) const = default;
};

// On the wheel or above it: what its mesh was made with.
class REZOWheelMeshInfo : public Component
{
public:
    TyreShape shape;
};

// Beside the wheel's mesh, which has x across the tyre and the axle at its origin.
class REZOWheelMorphing : public REZOWheelScript
{
public:
    bool deformation = false;                            // also squashes the tyre where it stands on the road

private:
    DESCRIBED;
    bool OnEnableHandler() override;
    void OnDisableHandler() override;
    void OnUpdateWheels() override;
    void Reshape();
    TyreShape CurrentShape() const;

    Ref<REZOWheelMeshInfo> m_wheelMeshInfo;
    std::shared_ptr<const Mesh> m_sharedMesh;            // as it was made
    Fresh<std::shared_ptr<Mesh>> m_mesh;                 // what is shown instead
    std::vector<Vector3> m_morphVertices;
    TyreShape m_shape;
    bool m_wasDeformed = false;
};

// The rim keeps its proportions, the tyre fills what is left.
Vector3 MorphVertex(Vector3 vertex, const TyreShape& made, const TyreShape& wanted);
Vector3 DeformVertex(Vector3 vertex, const TyreShape& shape, const WheelDeform& deform);
