/*
 * A ButtonSoundFx for toggles, with their sound as its default.
 */
#pragma once
#include "audio/screens/InterfaceSounds.h"

class ToggleSoundFx : public ButtonSoundFx
{
public:
    ToggleSoundFx() { soundFxType = SoundFxType::Toggle; }

private:
    void OnEnable() override;
};
