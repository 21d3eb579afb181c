#pragma once
// What the rest of the game may ask to be heard.

enum class SoundFxType : int { Whoosh = 1 };

struct SoundFxManager
{
    static void PlayUI(SoundFxType type) {}
};
