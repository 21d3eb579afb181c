/*
 * Shows a car's gear as text and its revs as the width of a bar, with a slider that flips as they
 * rise or fall.
 */
#include "raceui/spare/Tachometer.h"
#include "driving/PlayerCar.h"
#include "engine/Template.h"
#include "engine/ui/layout/Binding.h"
#include "raceui/CarDashboard.h"

DESCRIBE(Tachometer, STORED_AS("Tachometer"));
TEMPLATE_COMPONENT(Tachometer);

void Tachometer::UpdateWithCar(const PlayerCar& car)
{
    constexpr float minRPM = 1000, maxRPM = 10000;
    const Car& engine = *car.baseCar->car;
    m_gearNumber->SetText(GearLabel(engine.gear()));
    if (m_maxWidth == 0)                               // before its start
        return;
    // 5500 rpm gives (5500 - 1000) / 9000, so half the full width.
    const float width = InverseLerp(minRPM, maxRPM, engine.rpm()) * m_maxWidth;
    // Steady revs give 1, the same as falling ones.
    m_slider->transform().SetLocalScale({width > m_prevWidth ? -1 : 1, 1, 1});
    m_prevWidth = width;
    m_bar->SetSize({width, m_bar->size().y});
}
