/*
 * Ties the FingerUp moment to a toggle's change, to either value, where the base class waits for a
 * button's click.
 */
#include "audio/screens/spare/ToggleSoundFx.h"
#include "engine/Template.h"
#include "engine/ui/controls/Toggle.h"

DESCRIBE(ToggleSoundFx, FIELD(soundFxType), FIELD(interactionType));
TEMPLATE_COMPONENT(ToggleSoundFx);

void ToggleSoundFx::OnEnable()
{
    if (Toggle* toggle = Get<Toggle>())
        m_acted = toggle->changed.Subscribe([this](bool) { PlayOn(SoundInteractionType::FingerUp); });
}
