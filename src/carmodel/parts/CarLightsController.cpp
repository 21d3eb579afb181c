/*
 * Moves the brightness of each group towards lit or dark at its own pace, and turns a count of
 * blinks into repeated fades.
 */
#include "carmodel/parts/CarLightsController.h"

void CarLightsController::SetState(bool enabled, CarLightGroup group)
{
    m_groups[size_t(group)].isOn = enabled;
    m_groups[size_t(group)].blinks = 0;
}

bool CarLightsController::Update(float dt)
{
    const Vector4 before = intensities();
    for (Group& group : m_groups)
    {
        if (group.blinks > 0 && group.intensity == 0)
            group.isOn = true;
        // The step is a share of the full range: 0.1 s of a 0.5 s fade moves 0.2.
        group.intensity = MoveTowards(group.intensity, group.isOn ? 1.0f : 0.0f, group.duration > 0 ? dt / group.duration : 1);
        if (group.blinks > 0 && group.isOn && group.intensity == 1)
        {
            --group.blinks;
            group.isOn = false;
        }
    }
    return intensities() != before;
}

Vector4 CarLightsController::intensities() const
{
    return {m_groups[0].intensity, m_groups[1].intensity, m_groups[2].intensity, m_groups[3].intensity};
}
