/*
 * Tints a car's meshes and thins that tint as a target car comes near, and shows a trigger's
 * meshes again once a car has left it. SetTarget works out the distance at which the fade begins,
 * and Update rewrites the colour when the visibility has changed.
 */
#include "carmodel/spare/GhostTints.h"
#include "core/Layers.h"
#include "driving/BaseCar.h"
#include "engine/Template.h"
#include "engine/physics/Physics.h"
#include "engine/render/MeshRenderer.h"

DESCRIBE(GhostVisibility, FIELD(color), FIELD(maxVisibility));
DESCRIBE(GhostBlink, STORED_AS("GhostBlink"));
TEMPLATE_COMPONENT(GhostVisibility);
TEMPLATE_COMPONENT(GhostBlink);

void GhostVisibility::SetTarget(BaseCar* target)
{
    const auto reach = [](const BaseCar& car) { return std::max(car.lengthFront(), car.lengthRear()); };
    m_target = target;
    // Kept squared, so that no root is needed later: reaches of 2 m and 2.5 m give 4.95 m, stored
    // as about 24.5.
    if (target)
        m_maxSqrDistance = Square((reach(*target) + reach(*Get<BaseCar>())) * 1.1f);
}

float GhostVisibility::GetVisibility() const
{
    if (!m_target)
        return maxVisibility;
    const Vector3 between = m_target->transform().position() - transform().position();
    // At half the distance the share is 0.25, squared again 0.0625, so a maximum of 0.5 leaves
    // about 0.03.
    return maxVisibility * Square(InverseLerp(0, m_maxSqrDistance, Dot(between, between)));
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
