#pragma once
// What the rest of the game may ask to be heard.
#include "engine/Math.h"
#include <memory>

struct SoundClip;
enum class SoundFxType : int { Whoosh = 1, FinishRace = 83 };

struct SoundFxManager
{
    static void PlayUI(SoundFxType type) {}
    static void PlayWorld(std::shared_ptr<const SoundClip> clip, Vector3 position, bool loop, float volume, float delay) {}
};
