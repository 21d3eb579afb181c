#pragma once
// A far road piece is drawn as one card that shows a picture of it, taken from where the camera was.
#include "engine/Object.h"
#include "render/QualitySettings.h"
#include "render/RenderTextureFactory.h"

class Camera;
class CullingObject;
class Material;
class MeshRenderer;

class ImposterObject
{
public:
    Ref<SceneObject> piece;

    bool isCreated() const { return bool(m_card); }
    const Transform& card() const;                 // its scale is the size of the piece, seen from the camera

    void Create(const Material& material, SceneObject& parent);
    void Fit(const Bounds& bounds, Vector3 lookDirection);
    void BindTexture(std::shared_ptr<RenderTexture> picture);
    void SetVisibility(bool visible);
    void Move(Vector3 offset);
    bool AngleTest(Vector3 lookDirection, float angle) const { return Angle(m_fitLookDirection, lookDirection) > angle; }
    std::shared_ptr<RenderTexture> Invalidate();   // the card goes; returns its picture

private:
    Ref<MeshRenderer> m_card;
    std::shared_ptr<RenderTexture> m_imposterTexture;
    Vector3 m_fitLookDirection;
};

struct ImposterSystemNode
{
    CullingObject* cullingObject = nullptr;
    ImposterObject* imposterObject = nullptr;

    bool operator==(const ImposterSystemNode&) const = default;
};

class ImposterSystem
{
public:
    uint32_t visibleLayers = 1;
    std::shared_ptr<const Material> imposterMaterial;

    void Init(SceneObject& owner);
    void Register(const ImposterSystemNode& node);
    void Unregister(const ImposterSystemNode& node);
    void UpdateLoop(const Camera& viewer);         // takes one picture at most
    void ChangeWorldOrigin(Vector3 originOffset);
    void ChangeQuality(const QualitySettings& quality);
    void Invalidate();                             // all pieces show themselves again

private:
    void MakeCard(const ImposterSystemNode& node, const Camera& viewer);
    void RenderImposter(const ImposterSystemNode& node, const Camera& viewer, const std::shared_ptr<RenderTexture>& picture);
    void DropCard(const ImposterSystemNode& node);

    ImposterSystemSettings m_settings;
    std::vector<ImposterSystemNode> m_nodes;
    RenderTextureFactory m_rtFactory;
    Ref<SceneObject> m_owner;
    Ref<Camera> m_camera;
};
