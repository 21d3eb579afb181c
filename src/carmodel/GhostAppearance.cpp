#include "carmodel/GhostAppearance.h"
#include "core/Layers.h"
#include "driving/PlayerCar.h"
#include "engine/Template.h"
#include "engine/physics/Physics.h"
#include "foundation/ObjectExtensions.h"
#include "race/Race.h"

DESCRIBE(GhostVisibility, FIELD(color), FIELD(maxVisibility));
DESCRIBE(GhostBlink, STORED_AS("GhostBlink"));
TEMPLATE_COMPONENT(GhostVisibility);
TEMPLATE_COMPONENT(GhostBlink);

// Seeing through a car

void TransparencyController::SetTransparency(float value)
{
    constexpr float smallestStep = 0.01f;
    constexpr float faintestShadow = 0.3f;             // it still tells where the car is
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

static float SquaredDistanceOfCars(Vector3 a, Vector3 b)
{
    return Dot(a - b, a - b);
}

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
    return Lerp(minAlpha, 1, InverseLerp(Square(nearFadeDist), Square(farFadeDist), squaredDistance));
}

void GhostTransparency::LateUpdate()
{
    if (m_target && m_transCtrl)
        m_transCtrl->SetTransparency(OpacityAt(SquaredDistanceOfCars(m_car->state.position, m_target->state.position)));
}

void GhostVisibility::SetTarget(BaseCar* target)
{
    const auto reach = [](const BaseCar& car) { return std::max(car.lengthFront(), car.lengthRear()); };
    m_target = target;
    if (target)
        m_maxSqrDistance = Square((reach(*target) + reach(*Get<BaseCar>())) * 1.1f);
}

float GhostVisibility::GetVisibility() const
{
    if (!m_target)
        return maxVisibility;
    const float squaredDistance = SquaredDistanceOfCars(m_target->transform().position(), transform().position());
    return maxVisibility * Square(InverseLerp(0, m_maxSqrDistance, squaredDistance));
}

void GhostVisibility::Update()
{
    const float visibility = GetVisibility();
    if (!m_target || visibility == std::exchange(m_prevVisibility, visibility))
        return;
    for (MeshRenderer* renderer : object().GetAllInChildren<MeshRenderer>(false))
        for (int slot = 0; slot < int(renderer->materials.size()); ++slot)
            renderer->Properties(slot).SetColor("_Color", {color.r, color.g, color.b, visibility});
}

void GhostBlink::OnTriggerExit(Collider& other)
{
    if (other.object().layer() == LayerCars)
        for (MeshRenderer* renderer : object().GetAllInChildren<MeshRenderer>(false))
            renderer->SetEnabled(true);
}
