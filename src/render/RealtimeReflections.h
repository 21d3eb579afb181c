#pragma once
// What stands around the camera, for paint, water and wet asphalt to mirror: all above it in one round picture, and all below
// it in another. Where the sky is they stay clear. `WithSurroundings` in Common.glsl reads them.
#include "engine/Object.h"
#include "render/QualitySettings.h"

class Camera;
class RenderTexture;

class RealtimeReflections : public Component
{
public:
    float nearClipPlane = 0.5f, farClipPlane = 100;    // metres
    float intensity = 1;

    static void CreateInstance();                      // for a race
    static void DeleteInstance();

    void ChangeQuality(const QualitySettings& quality);
    void Reset();                                      // new pictures, drawn with the next frame

    void OnEnable() override;
    void OnDisable() override;

private:
    void Release();
    void Render();
    void RenderSide(const std::shared_ptr<RenderTexture>& picture, Quaternion rotation);

    RealtimeReflectionsSettings m_currentSettings;
    Ref<Camera> m_camera;
    Fresh<std::shared_ptr<RenderTexture>> m_upTexture, m_downTexture;
    Subscription m_quality, m_preRender;
};
