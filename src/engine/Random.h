#pragma once
// Random numbers that are the same on every compiler: the order of draws decides roads and races.
#include "engine/Math.h"
#include <array>
#include <cstdint>
#include <string>

// The game's one global generator. Picture, sound and HUD use a generator of their own (RandomSequence),
// or the same race would run differently with the window open.
struct Random
{
    using State = std::array<uint32_t, 4>;

    static void StartRun(int seed);                  // also for what NewSeed gives; the game does it once, as it starts
    static int NewSeed();                            // leaves the global generator as it is
    static void Seed(int seed);
    static State GetState();
    static void SetState(const State& state);

    static int RangeInt(int from, int to);           // from included, to excluded; from when both are equal
    static float RangeFloat(float from, float to);   // both ends included
    static float Value() { return RangeFloat(0, 1); }
};

// A generator of its own, for whoever must repeat a sequence or not disturb the global one.
class RandomSequence
{
public:
    RandomSequence() : RandomSequence(Random::NewSeed()) {}            // another one in each run of the game
    explicit RandomSequence(int seed);

    int Next(int max) { return Next(0, max); }       // 0 included, max excluded
    int Next(int min, int max);
    double NextDouble();                             // 0 included, 1 excluded

private:
    Random::State m_state;
};

// Names that nobody else has, and nobody can guess. They take nothing from the generators above.
std::string RandomName(size_t bytes = 16);           // twice as many hexadecimal digits
std::string RandomId();                              // 32 of them in groups of 8, 4, 4, 4 and 12
