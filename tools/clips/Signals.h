#pragma once
// What tones and engines are both made with: filters, noise and levels.
#include "engine/Random.h"
#include <string>
#include <vector>

constexpr int sampleRate = 44100;
constexpr double fullTurn = 6.28318530717959;

using Samples = std::vector<float>;

// A filter of second order, by the usual formulas of the Audio EQ Cookbook.
class Filter
{
public:
    static Filter LowPass(double frequency, double q = 0.707);
    static Filter HighPass(double frequency, double q = 0.707);
    static Filter BandPass(double frequency, double q);
    static Filter Peak(double frequency, double q, double gain);       // dB

    // A loop is heard many times over, so the filter begins in the state that the loop's end leaves behind.
    void Run(Samples& samples, bool loop);
    double Step(double in);
    void Retune(const Filter& other);                                  // and goes on ringing

private:
    Filter(double b0, double b1, double b2, double a0, double a1, double a2);

    double m_b0, m_b1, m_b2, m_a1, m_a2;
    double m_1 = 0, m_2 = 0;
};

RandomSequence ChanceFor(const std::string& name);     // the same for the same name
float WhiteNoise(RandomSequence& random);              // -1 to 1
Samples WhiteNoise(size_t count, RandomSequence& random);
Samples Wandering(size_t count, float rate, RandomSequence& random);   // -1 to 1, turning `rate` times a second; it joins up
void KeepBand(Samples& samples, float low, float high, bool loop);     // Hz

void Add(Samples& to, const Samples& from, float volume);
float MeanLevel(const Samples& samples);
float Peak(const Samples& samples);
void SetMeanLevel(Samples& samples, float wanted);
void SetPeak(Samples& samples, float wanted);
float FromDecibels(float decibels);
void Soften(Samples& samples);                         // rounds off peaks near full scale instead of cutting them
