/*
 * Scales a race camera's far plane and its distances for single layers with the quality level, and
 * equips such a camera with its starting values.
 */
#include "render/RaceCamera.h"
#include "core/Layers.h"
#include "engine/Template.h"
#include "render/QualityManager.h"
#include "render/RoadEffects.h"

DESCRIBE_ENUM(TransparencySortMode, Default, Perspective, Orthographic);
DESCRIBE(CameraLayerCullDistances, FIELD(transparencySortMode), FIELD(layerCullDistances));
TEMPLATE_COMPONENT(CameraLayerCullDistances);

void CameraLayerCullDistances::OnEnable()
{
    m_quality = QualityManager::Subscribe([this](const QualitySettings& quality)
    {
        Setup(quality.cameraLayerCullingSettings.farClipPlaneScale);
    }, true);
}

void CameraLayerCullDistances::Setup(float farClipPlaneScale)
{
    Camera* camera = Get<Camera>();
    if (!camera)
        return;
    // Kept from the first call, so that scales do not pile up: 1200 at 0.5 gives 600, and a later
    // 1 gives 1200 again.
    if (!m_initialFarClipPlane)
        m_initialFarClipPlane = camera->farPlane;
    camera->farPlane = *m_initialFarClipPlane * farClipPlaneScale;
    camera->transparencySortMode = transparencySortMode;
    for (size_t layer = 0; layer < camera->layerDistance.size(); ++layer)
        camera->layerDistance[layer] = layer < layerCullDistances.size() ? layerCullDistances[layer] * farClipPlaneScale : 0;
}

void EquipRaceCamera(Camera& camera)
{
    SceneObject& eye = camera.object();
    eye.tag = "MainCamera";
    camera.farPlane = 1200;
    CameraLayerCullDistances& reach = eye.Add<CameraLayerCullDistances>();
    // The far plane and the table are filled in before the component is switched on, because Setup
    // reads both when a quality level arrives.
    reach.SetEnabled(false);
    reach.layerCullDistances.resize(camera.layerDistance.size());
    reach.layerCullDistances[LayerSkidMarks] = 250;
    reach.layerCullDistances[LayerTraffic] = 750;
    reach.SetEnabled(true);
    eye.Add<RoadBlur>();
}
