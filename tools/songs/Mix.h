#pragma once
// From a score to its sound: FluidSynth plays each instrument alone, and they are mixed by how loud they turned out.
#include "Score.h"

constexpr int songRate = 44100;

struct Stereo
{
    std::vector<float> left, right;
};

Stereo MixSong(const Score& score, const std::string& soundFont);      // all songs come out equally loud
