#pragma once
// What stands beside the road never moves, so its shadows are painted once for each piece that comes near: first how far from
// the sun everything is, then a small map for the cars, then one map for each renderer that receives shadows.
// One such step a frame, so that no frame waits.
#include "render/QualitySettings.h"
#include "render/RenderTextureFactory.h"
#include "render/ShadowmapObject.h"

class Camera;
class CullingObject;

struct ShadowmapSystemNode
{
    CullingObject* cullingObject = nullptr;
    ShadowmapObject* shadowmapObject = nullptr;

    bool operator==(const ShadowmapSystemNode&) const = default;
};

class ShadowmapSystem
{
public:
    enum class State
    {
        CheckNodes, NeedRendererSet, DoDepthMap, DoGlobalShadowMap, DoShadowMap, DoBlur, DoPadding, DiscardContents,
    };

    uint32_t visibleLayers = 1, globalShadowVisibleLayers = 1;

    void Init(SceneObject& owner);
    void Register(const ShadowmapSystemNode& node);
    void Unregister(const ShadowmapSystemNode& node);
    void Register(ShadowmapReciever& receiver);
    void Unregister(ShadowmapReciever& receiver) { std::erase(m_recievers, &receiver); }

    void PrepareShaders();                         // for all kinds of scenery that are there, near or not
    void UpdateLoop(Vector3 cameraPosition);
    void ChangeWorldOrigin(Vector3 originOffset);
    void ChangeQuality(const QualitySettings& quality);
    void Release();                                // until the next quality is told, there are no shadows
    State state() const { return m_state; }
    bool isBaking() const { return m_currentNode.has_value(); }

    // From the world to the picture of an orthographic camera, 0 to 1. Depth goes from 0.5 to 1.5.
    static Matrix4 CalcShadowMatrix(const Camera& camera);

private:
    void Invalidate();
    State Step(Vector3 cameraPosition);
    void CheckNodes(Vector3 cameraPosition);
    void RenderDepthMap();
    void RenderGlobalShadowMap();
    void RenderShadowMap();
    void Pad();
    void RenderReceivers(const std::shared_ptr<RenderTexture>& target, const char* shader, const char* tag);
    void UpdateRecievers();

    ShadowmapSystemSettings m_settings{.enabled = false};
    State m_state = State::CheckNodes;
    std::vector<ShadowmapSystemNode> m_nodes;
    std::vector<ShadowmapReciever*> m_recievers;
    std::optional<ShadowmapSystemNode> m_currentNode;
    bool m_hasDepthMap = false;                    // of the current node; the camera has not moved since
    Ref<Camera> m_camera;
    RenderTextureFactory m_rtFactory;
    std::shared_ptr<RenderTexture> m_depthMap, m_blurShadowMap, m_shadowMap;
    std::shared_ptr<Material> m_blurMat, m_paddingMat;
};
