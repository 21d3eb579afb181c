/*
 * Fades a ghost by its distance from the player. GhostTransparency turns that distance into an
 * opacity in LateUpdate and hands it to TransparencyController, which puts transparent copies of
 * the materials on the renderers and writes the value into them. At exactly 1 the originals go
 * back on, while the copies are kept for the next fade.
 */
#include "carmodel/GhostAppearance.h"
#include "driving/PlayerCar.h"
#include "foundation/ObjectExtensions.h"
#include "race/Race.h"

// Seeing through a car

void TransparencyController::SetTransparency(float value)
{
    constexpr float smallestStep = 0.01f;
    constexpr float faintestShadow = 0.3f;             // it still tells where the car is
    // Changes are measured from the last value applied, so slow ones add up until they count. A
    // step from 0.995 to 1 must get through, since just an exact 1 restores the originals.
    if (value == m_transparency || (value != 1 && std::abs(value - m_transparency) < smallestStep))
        return;
    m_transparency = value;
    if (value == 1)
    {
        for (TranspOverride& taken : std::exchange(m_overrides, {}))
            if (taken.renderer)
                taken.renderer->materials = std::move(taken.originalMaterials);
        return;
    }
    TakeOverRenderers();
    for (const auto& [original, copy] : m_copies)
    {
        const bool isShadow = original->renderQueue == int(RenderQueue::Decal);
        copy->SetFloat("_Transparency", isShadow ? std::max(value, faintestShadow) : value);
    }
}

void TransparencyController::TakeOverRenderers()
{
    for (MeshRenderer* renderer : object().GetAllInChildren<MeshRenderer>(true))
    {
        // A renderer taken earlier already wears copies; taking it again would record those as its
        // originals.
        if (std::ranges::any_of(m_overrides, [=](const TranspOverride& taken) { return taken.renderer == renderer; }))
            continue;
        m_overrides.push_back({*renderer, renderer->materials});
        for (std::shared_ptr<const Material>& material : renderer->materials)
            if (material && !material->HasTag("Invisible"))
                material = TransparentCopyOf(material);
    }
}

std::shared_ptr<const Material> TransparencyController::TransparentCopyOf(const std::shared_ptr<const Material>& original)
{
    std::shared_ptr<Material>& copy = m_copies[original];
    if (copy)
        return copy;
    copy = std::make_shared<Material>(*original);
    copy->SetShader(original->shader() + "/Transp");
    if (copy->renderQueue < int(RenderQueue::Decal))
        copy->renderQueue = int(RenderQueue::Transparent);
    return copy;
}

// Near the player

void GhostTransparency::Awake()
{
    m_car = Get<BaseCar>();
    m_transCtrl = GetOrAddComponent<TransparencyController>(object());
}

void GhostTransparency::Start()
{
    if (const PlayerCar* player = RaceGameCtx::SafeGetPlayerCar())
        m_target = player->baseCar;
}

float GhostTransparency::OpacityAt(float squaredDistance) const
{
    if (squaredDistance >= Square(farFadeDist))
        return 1;
    // The blend runs over squared distances: at 10 metres it is (100 - 4) / (400 - 4), about 0.24,
    // which gives an opacity near 0.32.
    return Lerp(minAlpha, 1, InverseLerp(Square(nearFadeDist), Square(farFadeDist), squaredDistance));
}

void GhostTransparency::LateUpdate()
{
    if (!m_target || !m_transCtrl)
        return;
    const Vector3 between = m_car->state.position - m_target->state.position;
    m_transCtrl->SetTransparency(OpacityAt(Dot(between, between)));
}
