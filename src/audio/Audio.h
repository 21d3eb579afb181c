#pragma once
// What the rest of the game may ask to be heard. Sounds are asked for by their kind, never by file:
//
//     SoundFxManager::PlayUI(SoundFxType::FuelAdded);
//
// Presses, moves of the focus, coins and installed parts sound by themselves (audio/screens). See docs/sound.md.
#include "engine/Math.h"
#include <memory>
#include <string_view>

struct SoundClip;
class SoundSource;

// content/Sounds/SoundConfiguration.json tells how each sounds. Layouts name them, so the odd spellings stay.
enum class SoundFxType : int
{
    Default = 0, Whoosh, Tab, Toggle,
    GameNotify = 20, LevelUP,
    CashUp = 40, CashDown, CashStop,
    FuelAdded = 60, FuelDec,
    CampaginRace = 80, ToGoRace, StartRace, FinishRace, Restart, Checkpoint, ChaperDone, UnlockStage, Risk,
    CarChanged = 100,
    CarUpgradeInstalled = 120, boosterInstallClip,
    TuningChanged = 140,
    PaintChanged = 160,
    ConteinerOpen = 180, DrawingOpen, BoxShake,
    UI = 200, Engine, SFX,                             // loops, for sliders while they are held
    FocusMoved = 300, Back, Refused, CountDown,
    Counting,                                          // a loop, while the numbers of a result run up
};

// In a game that has not made its services all of these do nothing.
struct SoundFxManager
{
    static void PlayUI(SoundFxType type);
    static void PlayUISoundLooped(SoundFxType type);   // one at a time: it takes the place of the one before
    static void StopUISoundLooped(SoundFxType type);   // whichever loops

    static void PlayWorld(SoundFxType type, Vector3 position);
    // With a delay above 0 the caller plays the source. It lasts until another scene is loaded. Null without a clip.
    static SoundSource* PlayWorld(std::shared_ptr<const SoundClip> clip, Vector3 position, bool loop, float volume, float delay);
};

// The buses. Volumes are the player's, 0 to 1; the tuning has a factor for each bus.
struct SoundManagerFmod
{
    static constexpr std::string_view MusicBus = "bus:/Music", UiBus = "bus:/UI", FxBus = "bus:/FX", EngineBus = "bus:/Engine";
    static constexpr std::string_view EngineMuteVolume = "bus:/Engine/EngineMuteVolume", FxMuteVolume = "bus:/FX/FXMuteVolume";

    static void SetMusicVolumeValue(float volume);
    static void SetSoundFxVolume(float volume);        // the next three
    static void SetUIVolume(float volume);
    static void SetFXVolume(float volume);
    static void SetEngineVolume(float volume);

    static void SetWorldVolume(float share);           // of engines and effects, beside the player's own volume
    static void MuteFxSounds();                        // engines and effects
    static void UnmuteFxSounds();
    static void MuteMusic();                           // and the interface
    static void UnmuteMusic();
    static void MuteSounds();                          // all
    static void UnmuteSounds();

    // Spare
    static void SetMusicPlaylist(std::string_view name, bool restart);     // restart: the next song, even if that list is on
};

// The mixer, on which plain clips play. Ratios are the player's volumes, 0 to 1.
struct SoundManager
{
    static void SetSoundFxVolume(float ratio) { SetVolume("Sound Volume", ratio); }
    static void SetMusicVolume(float ratio) { SetVolume("Music Volume", ratio); }
    static void SetVolume(std::string_view parameterName, float ratio);    // of the bus "mixer:/<name>"; 0 is -80 dB

    static void SetAudioListenerPause(bool pause);     // silences the clips of the world, not those of the interface
    static void SetMute(bool mute);                    // stops the music while a video plays
};
