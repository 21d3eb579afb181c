/*
 * Silences the game while it is paused, through the listener and the FMOD buses, and lifts both
 * when the pause ends or the component goes.
 */
#include "audio/PauseSilence.h"
#include "audio/Audio.h"
#include "flow/FlowEvents.h"
#include "persistence/UserSettings.h"

void PauseSilence::Awake()
{
    m_paused = GlobalEventSystem<GamePausedEvent>::Subscribe([](const GamePausedEvent& event)
    {
        SoundManager::SetAudioListenerPause(event.isPaused);
        if (event.isPaused)
            return SoundManagerFmod::MuteSounds();
        // Read anew from the settings, so a volume changed during the pause counts from its end.
        SoundManagerFmod::SetSoundFxVolume(UserSettings::soundFXVolume);
        SoundManagerFmod::SetMusicVolumeValue(UserSettings::musicVolume);
        SoundManagerFmod::UnmuteSounds();
    });
}

// The buses outlive a game that ends in a pause, or behind a result.
void PauseSilence::OnDestroy()
{
    SoundManagerFmod::SetWorldVolume(1);
    SoundManagerFmod::UnmuteSounds();
    SoundManager::SetAudioListenerPause(false);
}
