#include "Tones.h"
#include "engine/Random.h"
#include <algorithm>
#include <cmath>
#include <numeric>
#include <stdexcept>

namespace
{
constexpr double pi = 3.14159265358979;

// A filter of second order, by the usual formulas of the Audio EQ Cookbook.
class Filter
{
public:
    static Filter LowPass(double frequency, double q = 0.707)
    {
        const Angle a(frequency, q);
        return {(1 - a.cos) / 2, 1 - a.cos, (1 - a.cos) / 2, a};
    }
    static Filter HighPass(double frequency, double q = 0.707)
    {
        const Angle a(frequency, q);
        return {(1 + a.cos) / 2, -(1 + a.cos), (1 + a.cos) / 2, a};
    }
    static Filter BandPass(double frequency, double q)
    {
        const Angle a(frequency, q);
        return {a.alpha, 0, -a.alpha, a};
    }

    // A loop is heard many times over: the first pass only brings the filter into the state that the end leaves behind.
    void Run(Samples& samples, bool loop)
    {
        if (loop)
            for (const float sample : samples)
                Step(sample);
        for (float& sample : samples)
            sample = float(Step(sample));
    }

private:
    struct Angle
    {
        Angle(double frequency, double q)
        {
            const double w = 2 * pi * std::min(frequency, sampleRate * 0.45) / sampleRate;
            cos = std::cos(w);
            alpha = std::sin(w) / (2 * q);
        }
        double cos, alpha;
    };

    Filter(double b0, double b1, double b2, const Angle& a)
        : m_b0(b0 / (1 + a.alpha)), m_b1(b1 / (1 + a.alpha)), m_b2(b2 / (1 + a.alpha)), m_a1(-2 * a.cos / (1 + a.alpha)),
          m_a2((1 - a.alpha) / (1 + a.alpha))
    {
    }

    double Step(double in)
    {
        const double out = m_b0 * in + m_1;
        m_1 = m_b1 * in - m_a1 * out + m_2;
        m_2 = m_b2 * in - m_a2 * out;
        return out;
    }

    double m_b0, m_b1, m_b2, m_a1, m_a2;
    double m_1 = 0, m_2 = 0;
};

void Add(Samples& to, const Samples& from, float volume)
{
    for (size_t i = 0; i < to.size(); ++i)
        to[i] += from[i] * volume;
}

float WhiteNoise(RandomSequence& random)
{
    return float(random.NextDouble() * 2 - 1);
}

Samples Noise(size_t count, const Layer& layer, bool loop, RandomSequence& random)
{
    Samples noise(count);
    for (float& sample : noise)
        sample = WhiteNoise(random);
    Filter::HighPass(layer.low).Run(noise, loop);
    Filter::HighPass(layer.low).Run(noise, loop);
    Filter::LowPass(layer.high).Run(noise, loop);
    Filter::LowPass(layer.high).Run(noise, loop);
    return noise;
}

struct Partial
{
    double ratio, volume, fading;     // higher partials of a bell die sooner
};

std::vector<Partial> PartialsOf(const std::string& wave)
{
    if (wave == "sine")
        return {{1, 1, 0}};
    if (wave == "triangle")
        return {{1, 1, 0}, {3, -1.0 / 9, 0}, {5, 1.0 / 25, 0}, {7, -1.0 / 49, 0}};
    if (wave == "bell")
        return {{1, 1, 0}, {2, 0.5, 4}, {2.76, 0.3, 8}, {5.4, 0.2, 16}};
    throw std::runtime_error("There is no wave called '" + wave + "'");
}

Samples Note(size_t count, const Layer& layer)
{
    Samples note(count);
    const std::vector<Partial> partials = PartialsOf(layer.wave);
    const double last = layer.to > 0 ? layer.to : layer.frequency;
    double phase = 0;
    for (size_t i = 0; i < count; ++i)
    {
        const double time = double(i) / sampleRate;
        double sample = 0;
        for (const Partial& partial : partials)
            sample += partial.volume * std::exp(-partial.fading * time) * std::sin(phase * partial.ratio);
        note[i] = float(sample);
        phase += 2 * pi / sampleRate * layer.frequency * std::pow(last / layer.frequency, double(i) / double(count));
    }
    return note;
}

void Shape(Samples& samples, const Layer& layer)
{
    constexpr float release = 0.005f; // seconds; a note that is cut clicks
    const float length = float(samples.size()) / sampleRate;
    for (size_t i = 0; i < samples.size(); ++i)
    {
        const float time = float(i) / sampleRate;
        const float fading = layer.decay > 0 ? std::exp(-time / layer.decay) : 1;
        samples[i] *= fading * std::min({time / std::max(layer.attack, 0.0001f), (length - time) / release, 1.0f});
    }
}

void AddLayer(Samples& clip, const Layer& layer, bool loop, RandomSequence& random)
{
    const size_t start = std::min(size_t(layer.start * sampleRate), clip.size());
    const size_t rest = clip.size() - start;
    const size_t count = layer.length > 0 ? std::min(size_t(layer.length * sampleRate), rest) : rest;
    Samples samples = layer.wave == "noise" ? Noise(count, layer, loop, random) : Note(count, layer);
    if (!loop)
        Shape(samples, layer);
    for (size_t i = 0; i < count; ++i)
        clip[start + i] += samples[i] * layer.volume;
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

void SetLevel(Samples& samples, float now, float wanted)
{
    if (now > 0)
        for (float& sample : samples)
            sample *= wanted / now;
}

// The pressure of one exhaust stroke: it rises at once and falls away, with a hiss on it.
void AddFiring(Samples& clip, double start, float strength, float hiss, RandomSequence& random)
{
    constexpr double rise = 0.00008 * sampleRate, fall = 0.0007 * sampleRate;
    const size_t count = clip.size();
    const auto length = size_t(fall * 8);
    const auto first = size_t(start);
    for (size_t i = 0; i < length; ++i)
    {
        const double time = double(first + i + 1) - start;
        const double pressure = (1 - std::exp(-time / rise)) * std::exp(-time / fall);
        clip[(first + i) % count] += strength * float(pressure) * (1 + hiss * WhiteNoise(random));
    }
}

Samples Engine(const EngineTone& engine, RandomSequence& random)
{
    const double cycle = 120.0 / engine.rpm * sampleRate;
    Samples clip(size_t(std::lround(cycle * engine.cycles)));
    const double firing = double(clip.size()) / (engine.cycles * engine.cylinders);

    // Every other cylinder has the longer pipe, and no two are alike: that gives an engine its voice below the firing frequency.
    std::vector<float> strengths, delays;
    for (int i = 0; i < engine.cylinders; ++i)
    {
        const bool isFar = i % 2 != 0;
        strengths.push_back((isFar ? 0.65f : 1) * (1 + 0.2f * WhiteNoise(random)));
        delays.push_back((isFar ? 0.12f : 0) + 0.04f * WhiteNoise(random));
    }
    const float unsteady = 0.05f + 0.25f * (1 - engine.load);
    for (int i = 0; i < engine.cycles * engine.cylinders; ++i)
    {
        const int cylinder = i % engine.cylinders;
        const double start = (i + 0.5 + delays[size_t(cylinder)] + 0.01f * WhiteNoise(random)) * firing;
        const float strength = strengths[size_t(cylinder)] * (1 + unsteady * WhiteNoise(random));
        AddFiring(clip, start, strength, 0.1f + 0.15f * engine.load, random);
    }

    struct Resonance { double frequency, q; float volume; };
    static constexpr Resonance pipe[] = {
        {95, 1.5, 1.0f}, {210, 2, 1.1f}, {430, 2, 1.0f}, {900, 1.5, 1.3f}, {1900, 1.2, 1.1f}, {3800, 1, 0.5f}};
    const Samples raw = clip;
    for (float& sample : clip)
        sample *= 0.35f;
    for (const Resonance& resonance : pipe)
    {
        Samples part = raw;
        Filter::BandPass(resonance.frequency, resonance.q).Run(part, true);
        const bool isHigh = resonance.frequency > 600;
        Add(clip, part, resonance.volume * (isHigh ? 0.25f + 0.95f * engine.load : 1));
    }
    Filter::HighPass(35).Run(clip, true);
    SetLevel(clip, MeanLevel(clip), 0.3f + 0.6f * engine.load);
    for (float& sample : clip)
        sample = std::tanh(sample);                    // an engine at full load growls
    Filter::HighPass(30).Run(clip, true);
    Filter::LowPass(1800 + 7000 * engine.load).Run(clip, true);
    return clip;
}

// Rounds off peaks near full scale instead of cutting them.
void Soften(Samples& samples)
{
    constexpr float knee = 0.6f, most = 0.95f;
    for (float& sample : samples)
        if (const float size = std::abs(sample); size > knee)
            sample = std::copysign(knee + (most - knee) * std::tanh((size - knee) / (most - knee)), sample);
}
}

Samples MakeClip(const Recipe& recipe)
{
    int seed = 1;
    for (const char c : recipe.name)
        seed = (seed * 31 + c) & 0xffffff;
    RandomSequence random(seed);
    Samples clip = recipe.engine.rpm > 0 ? Engine(recipe.engine, random) : Samples(size_t(recipe.length * sampleRate));
    for (const Layer& layer : recipe.layers)
        AddLayer(clip, layer, recipe.loop, random);
    SetLevel(clip, recipe.loop ? MeanLevel(clip) : Peak(clip), std::pow(10.0f, recipe.level / 20));
    Soften(clip);
    return clip;
}
