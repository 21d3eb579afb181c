/*
 * Supplies the steps that tones and engines are chained from: filters, repeatable noise and
 * changes of level. A Filter holds five coefficients and two numbers of memory; Step and Run
 * change that memory, so one Filter serves one signal at a time. Filters and levels work on the
 * samples in place, and noise moves the caller's random sequence on, so the order of calls decides
 * the result.
 */
#include "Signals.h"
#include <algorithm>
#include <cmath>
#include <numeric>

namespace
{
struct Cutoff
{
    Cutoff(double frequency, double q)
    {
        // Held at 19845 Hz, below half the sample rate, beyond which the formulas would fold back.
        const double w = fullTurn * std::min(frequency, sampleRate * 0.45) / sampleRate;
        cos = std::cos(w);
        alpha = std::sin(w) / (2 * q);
    }
    double cos, alpha;
};

// Silence stays silence instead of being divided by zero.
void Scale(Samples& samples, float now, float wanted)
{
    if (now > 0)
        for (float& sample : samples)
            sample *= wanted / now;
}
}

// Filters

Filter::Filter(double b0, double b1, double b2, double a0, double a1, double a2)
    : m_b0(b0 / a0), m_b1(b1 / a0), m_b2(b2 / a0), m_a1(a1 / a0), m_a2(a2 / a0)
{
}

Filter Filter::LowPass(double frequency, double q)
{
    const Cutoff a(frequency, q);
    return {(1 - a.cos) / 2, 1 - a.cos, (1 - a.cos) / 2, 1 + a.alpha, -2 * a.cos, 1 - a.alpha};
}

Filter Filter::HighPass(double frequency, double q)
{
    const Cutoff a(frequency, q);
    return {(1 + a.cos) / 2, -(1 + a.cos), (1 + a.cos) / 2, 1 + a.alpha, -2 * a.cos, 1 - a.alpha};
}

Filter Filter::BandPass(double frequency, double q)
{
    const Cutoff a(frequency, q);
    return {a.alpha, 0, -a.alpha, 1 + a.alpha, -2 * a.cos, 1 - a.alpha};
}

Filter Filter::Peak(double frequency, double q, double gain)
{
    const Cutoff a(frequency, q);
    // A 40th and not a 20th, because the root acts once above and once below the fraction: 6 dB
    // gives 1.41, and twice the level at the centre.
    const double root = std::pow(10, gain / 40);
    return {1 + a.alpha * root, -2 * a.cos, 1 - a.alpha * root, 1 + a.alpha / root, -2 * a.cos, 1 - a.alpha / root};
}

double Filter::Step(double in)
{
    constexpr double floor = 1e-20;                    // numbers that die away to nearly nothing are very slow
    const double out = m_b0 * in + m_1 + floor;
    // Each line needs the old value of the next memory, so these two must not change places.
    m_1 = m_b1 * in - m_a1 * out + m_2;
    m_2 = m_b2 * in - m_a2 * out;
    return out;
}

void Filter::Run(Samples& samples, bool loop)
{
    constexpr size_t memory = sampleRate / 4;          // no filter here rings longer
    // A dry run over the last quarter of a second, or over the whole of a shorter loop; its output
    // is dropped and only the memory stays.
    if (loop)
        for (size_t i = samples.size() - std::min(memory, samples.size()); i < samples.size(); ++i)
            Step(samples[i]);
    for (float& sample : samples)
        sample = float(Step(sample));
}

void Filter::Retune(const Filter& other)
{
    // The assignment copies the other filter's memory too, so this one's is put back after it.
    const double first = m_1, second = m_2;
    *this = other;
    m_1 = first;
    m_2 = second;
}

void KeepBand(Samples& samples, float low, float high, bool loop)
{
    Filter::HighPass(low).Run(samples, loop);
    Filter::LowPass(high).Run(samples, loop);
}

// Chance

RandomSequence ChanceFor(const std::string& name)
{
    int seed = 1;
    for (const char c : name)
        seed = (seed * 31 + c) & 0xffffff;
    return RandomSequence(seed);
}

float WhiteNoise(RandomSequence& random)
{
    return float(random.NextDouble() * 2 - 1);
}

Samples WhiteNoise(size_t count, RandomSequence& random)
{
    Samples noise(count);
    for (float& sample : noise)
        sample = WhiteNoise(random);
    return noise;
}

Samples Wandering(size_t count, float rate, RandomSequence& random)
{
    // A rate of 9 over 79380 samples gives 16 turning points. The last one leads back to the
    // first, and the easing below is level at each, so no corner is heard.
    const Samples turns = WhiteNoise(std::max<size_t>(2, size_t(rate * float(count) / sampleRate)), random);
    Samples way(count);
    for (size_t i = 0; i < count; ++i)
    {
        const double at = double(i) * double(turns.size()) / double(count);
        const size_t turn = size_t(at);
        const float t = float(at - double(turn));
        way[i] = std::lerp(turns[turn], turns[(turn + 1) % turns.size()], t * t * (3 - 2 * t));
    }
    return way;
}

// Levels

void Add(Samples& to, const Samples& from, float volume)
{
    // `from` must be at least as long as `to`.
    for (size_t i = 0; i < to.size(); ++i)
        to[i] += from[i] * volume;
}

float MeanLevel(const Samples& samples)
{
    const double sum = std::accumulate(samples.begin(), samples.end(), 0.0, [](double s, float x) { return s + double(x) * x; });
    return float(std::sqrt(sum / double(samples.size())));
}

float Peak(const Samples& samples)
{
    float peak = 0;
    for (const float sample : samples)
        peak = std::max(peak, std::abs(sample));
    return peak;
}

void SetMeanLevel(Samples& samples, float wanted)
{
    Scale(samples, MeanLevel(samples), wanted);
}

void SetPeak(Samples& samples, float wanted)
{
    Scale(samples, Peak(samples), wanted);
}

float FromDecibels(float decibels)
{
    return std::pow(10.0f, decibels / 20);
}

void Soften(Samples& samples)
{
    constexpr float knee = 0.6f, most = 0.95f;
    // Up to 0.6 nothing changes; above that the size bends towards 0.95 without reaching it, so
    // 1.0 becomes about 0.885.
    for (float& sample : samples)
        if (const float size = std::abs(sample); size > knee)
            sample = std::copysign(knee + (most - knee) * std::tanh((size - knee) / (most - knee)), sample);
}
