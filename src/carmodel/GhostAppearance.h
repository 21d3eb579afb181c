#pragma once
// A ghost drives through everything, so it has to get out of the player's sight when it is near.
#include "engine/render/MeshRenderer.h"

class BaseCar;

// On a car: lets one see through it. Meanwhile its renderers wear copies of their materials with the "/Transp" form of the shader.
class TransparencyController : public Component
{
public:
    void SetTransparency(float value);                 // 1 is solid, 0 is gone

    void Start() override { SetTransparency(0.2f); }

private:
    using Materials = std::vector<std::shared_ptr<const Material>>;
    struct TranspOverride
    {
        Ref<MeshRenderer> renderer;
        Materials originalMaterials;
    };

    void TakeOverRenderers();                          // those that it has not yet: a car's parts may come late
    std::shared_ptr<const Material> TransparentCopyOf(const std::shared_ptr<const Material>& original);

    float m_transparency = 1;
    std::vector<TranspOverride> m_overrides;           // empty while it is solid
    std::map<std::shared_ptr<const Material>, std::shared_ptr<Material>> m_copies;     // by their originals
};

// On a ghost: the nearer to the player, the fainter.
class GhostTransparency : public Component
{
public:
    float farFadeDist = 20, nearFadeDist = 2;          // metres: solid from the one on, faintest from the other in
    float minAlpha = 0.1f;

    float OpacityAt(float squaredDistance) const;

    void Awake() override;
    void Start() override;
    void LateUpdate() override;

private:
    Ref<BaseCar> m_car, m_target;
    Ref<TransparencyController> m_transCtrl;
};
