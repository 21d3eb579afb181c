#pragma once
// What every camera of a race has, whichever view it shows.
#include "engine/render/Camera.h"

// Beside a camera: how far it sees, as a whole and layer by layer. The quality level scales both.
class CameraLayerCullDistances : public Component
{
public:
    TransparencySortMode transparencySortMode = TransparencySortMode::Default;
    std::vector<float> layerCullDistances;         // metres, by the layer's number; 0 or missing: the far plane

    void OnEnable() override;
    void OnDisable() override { m_quality.End(); }

private:
    void Setup(float farClipPlaneScale);

    std::optional<float> m_initialFarClipPlane;
    Subscription m_quality;
};

// Gives a camera of a race its tag, its reach and its streaming road.
void EquipRaceCamera(Camera& camera);
