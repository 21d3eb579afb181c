/*
 * Turns volume and mute requests into settings of named buses. The player's volumes go to the main
 * buses, while mutes of engines and effects and the world share go to buses below them, so neither
 * overwrites the other. Plain clips have mixer buses of their own, and muting for a video goes to
 * the music player instead.
 */
#include "audio/Audio.h"
#include "audio/MusicPlayer.h"
#include "core/DependencyInjector.h"
#include "data/tuning/GlobalParams.h"
#include "engine/sound/Sound.h"

static constexpr std::string_view worldClips = "mixer:/Sound Volume/World";

void SoundManagerFmod::SetMusicVolumeValue(float volume)
{
    // The player's volume scaled by the tuning: a factor of 0.8 at half volume gives 0.4.
    Bus(MusicBus).volume = GlobalParams::instance().fmod.volumeMultiplierMusic * volume;
}

void SoundManagerFmod::SetSoundFxVolume(float volume)
{
    SetUIVolume(volume);
    SetFXVolume(volume);
    SetEngineVolume(volume);
}

void SoundManagerFmod::SetUIVolume(float volume) { Bus(UiBus).volume = GlobalParams::instance().fmod.volumeMultiplierUI * volume; }
void SoundManagerFmod::SetFXVolume(float volume) { Bus(FxBus).volume = GlobalParams::instance().fmod.volumeMultiplierFX * volume; }
void SoundManagerFmod::SetEngineVolume(float volume) { Bus(EngineBus).volume = GlobalParams::instance().fmod.volumeMultiplierEngine * volume; }

void SoundManagerFmod::SetWorldVolume(float share)
{
    for (const std::string_view bus : {EngineMuteVolume, FxMuteVolume, worldClips})
        Bus(bus).volume = share;
}

// A mute is a flag, not a count: one unmute ends several mutes. The volume is left as it was.
void SoundManagerFmod::MuteFxSounds() { Bus(EngineMuteVolume).mute = Bus(FxMuteVolume).mute = true; }
void SoundManagerFmod::UnmuteFxSounds() { Bus(EngineMuteVolume).mute = Bus(FxMuteVolume).mute = false; }
void SoundManagerFmod::MuteMusic() { Bus(MusicBus).mute = Bus(UiBus).mute = true; }
void SoundManagerFmod::UnmuteMusic() { Bus(MusicBus).mute = Bus(UiBus).mute = false; }

void SoundManagerFmod::MuteSounds()
{
    MuteFxSounds();
    MuteMusic();
}

void SoundManagerFmod::UnmuteSounds()
{
    UnmuteFxSounds();
    UnmuteMusic();
}

// The mixer

void SoundManager::SetVolume(std::string_view parameterName, float ratio)
{
    constexpr float quietest = 0.0001f;                // -80 dB: a fader in decibels has no zero
    // Negative ratios end up at the quietest level too.
    Bus("mixer:/" + std::string(parameterName)).volume = ratio > 0 ? ratio : quietest;
}

void SoundManager::SetAudioListenerPause(bool pause)
{
    Bus(worldClips).mute = pause;
}

void SoundManager::SetMute(bool mute)
{
    MusicPlayer* player = DependencyInjector::Resolve<MusicPlayer>();
    // Without a player nothing happens. One that is already playing is left alone when the mute
    // ends.
    if (player && mute)
        player->Stop();
    else if (player && !player->isPlaying())
        player->Play();
}
