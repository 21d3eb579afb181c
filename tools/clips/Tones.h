#pragma once
// Clips from layers of notes and noises. The same recipe gives the same sound on every run.
#include "Signals.h"

struct Layer
{
    // Notes:  sine, triangle, saw; wood, glass and bell are struck; metal is a sheet that is hit.
    // Noises: noise lies between `low` and `high`, and so do grains, which are `rate` small clicks a second;
    //         air is a narrow noise at `frequency`, the narrower the higher `q`.
    std::string wave;
    float volume = 1;                 // all waves are about equally loud
    float start = 0, length = 0;      // seconds; length 0: to the end
    float attack = 0.002f;            // seconds to full volume
    float decay = 0;                  // seconds in which it falls to a third, 0: it holds
    float release = 0.02f;            // seconds in which it fades before its end
    float frequency = 440, to = 0;    // Hz; glides there
    float glide = 0;                  // seconds that this takes; 0: until its end
    std::string notes;                // in place of a frequency: "A4 C#5 E5", one each `step` seconds
    float step = 0.08f;
    float low = 20, high = 20000;     // Hz
    float q = 2;

    // Each is a share, of the pitch or of the volume, and moves `rate` times a second.
    float rate = 10;
    float sweep = 0, waver = 0;       // the pitch: evenly, and by chance
    float throb = 0, flutter = 0;     // the volume: evenly, and by chance
};

struct Recipe
{
    std::string name;                 // "UI/Tab"
    bool loop = false;                // joins its end to its start without a seam; its layers hold from end to end
    float length = 1;                 // seconds
    float level = -18;                // dB below full scale: the mean of a loop, the peak of all others
    float crunch = 0;                 // how far it is overdriven; 2 is much
    float room = 0;                   // how loud its echoes are, 0 to 1; not of a loop
    std::vector<Layer> layers;
};

Samples MakeClip(const Recipe& recipe);
