#pragma once
// Turns recipes into samples. The same recipe gives the same sound on every run.
#include <cstdint>
#include <string>
#include <vector>

constexpr int sampleRate = 44100;

using Samples = std::vector<float>;

struct Layer
{
    std::string wave;                 // sine, triangle, bell, noise
    float volume = 1;
    float start = 0, length = 0;      // seconds; length 0: to the end
    float attack = 0.002f;            // seconds to full volume
    float decay = 0;                  // seconds in which it falls to a third, 0: it holds
    float frequency = 440, to = 0;    // Hz; glides there until its end
    float low = 20, high = 20000;     // Hz that pass, of noise
};

// A four-stroke engine: a pulse for each firing runs through the exhaust, whose resonances stay where they are.
struct EngineTone
{
    float rpm = 0;                    // 0: none
    float load = 1;                   // 0: the throttle is closed
    int cylinders = 6;
    int cycles = 32;                  // in the loop, each of two turns
};

struct Recipe
{
    std::string name;                 // "UI/Click"
    bool loop = false;                // joins its end to its start without a seam
    float length = 1;                 // seconds; an engine's follows from its cycles
    float level = -18;                // dB below full scale: the mean of a loop, the peak of all others
    EngineTone engine;
    std::vector<Layer> layers;
};

Samples MakeClip(const Recipe& recipe);
