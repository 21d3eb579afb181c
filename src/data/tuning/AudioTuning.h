#pragma once
// The groups of GlobalParams that tune sound.

struct AudioTuning
{
    struct FmodParams                                  // factors on the volume of a bus
    {
        float volumeMultiplierFX = 1;
        float volumeMultiplierMusic = 1;
        float volumeMultiplierUI = 1;
        float volumeMultiplierEngine = 1;
    };

    FmodParams fmod;
};
