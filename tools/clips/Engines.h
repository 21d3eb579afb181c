#pragma once
// The loops of a four-stroke engine. Each firing sends a pulse down its header into the pipe of its bank; the pipes and the
// silencer ring at frequencies of their own, whatever the revs. What tells engines apart is when the pulses arrive.
#include "Signals.h"

struct Resonance
{
    float frequency = 200, q = 2, gain = 6;            // Hz, how narrow, dB
};

struct EngineRecipe
{
    std::string name;                  // "Engine/V8" makes Engine/V8/Load1000, Engine/V8/Coast1000 and so on
    std::vector<int> speeds;           // rpm
    std::vector<int> firingOrder;      // cylinders, from 1; they fire at even steps
    std::string banks;                 // for each cylinder L or R: the pipe that it blows into
    std::vector<float> headers;        // metres from each cylinder to that pipe; unequal ones make it rumble
    float leftPipe = 2, rightPipe = 2.2f;   // metres
    float rightVolume = 0.7f;          // the listener is nearer to the left one
    float unevenness = 0.08f;          // by this share no two cylinders are alike
    float pulse = 25;                  // degrees of the crankshaft in which a pulse dies away; shorter is harder
    std::vector<Resonance> exhaust;
    float silencer = 3000;             // Hz that pass under load
    Resonance airbox{400, 2};
    float intake = 0.3f;               // its roar under load, beside the exhaust
    float rasp = 0.3f;                 // noise of the gas in each pulse
    float clatter = 0.03f;             // of valves; much of it makes a diesel
    float growl = 0.7f;                // how far the full load overdrives it
    float burble = 0;                  // share of firings off the throttle that burn in the pipe
    float level = -14;                 // dB below full scale, mean
};

// A whole number of cycles that begins with the first cylinder, so the game can play two of them in step.
Samples MakeEngineLoop(const EngineRecipe& engine, int rpm, bool underLoad);
