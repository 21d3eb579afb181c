/*
 * Builds one looping engine sound by adding a pulse to a ring of samples for each firing, then
 * filtering, distorting and levelling the sum. MakeEngineLoop checks the recipe first, because the
 * class indexes by cylinder without checks of its own. The constructor fits whole cycles into the
 * loop and rolls the firings; Make then mixes exhaust, intake and clatter, which read that same
 * list and so stay in step. One random sequence runs through both stages, so adding or moving a
 * draw changes the noise that follows.
 */
#include "Engines.h"
#include <algorithm>
#include <cmath>
#include <numeric>
#include <stdexcept>

namespace
{
constexpr double speedOfSound = 480;                   // m/s, in hot gas

// The time counts from the start of the loop and is not wrapped yet; AddPulse does that. Cylinders
// count from 0 here, but from 1 in the recipe.
struct Firing
{
    double time;                                       // samples
    float strength;
    size_t cylinder;
};

// Keeps a reference to the recipe, which must outlive it. A second Make would give other noise, as
// the random sequence has moved on.
class EngineLoop
{
public:
    EngineLoop(const EngineRecipe& engine, int rpm, bool underLoad)
        : m_engine(engine), m_underLoad(underLoad), m_cycle(120.0 / rpm * sampleRate),
          m_random(ChanceFor(engine.name + std::to_string(rpm + underLoad)))
    {
        constexpr double seconds = 1.8;                // long enough that the ear does not learn its accidents
        // The cycle count is rounded up, then the cycle is stretched a little so that a whole
        // number of them fills a whole number of samples. At 1100 rpm a cycle is 4810.91 samples;
        // 16.5 of them last 1.8 s, so 17 are taken, in 81785 samples of 4810.88 a cycle.
        const int cycles = int(std::ceil(seconds * sampleRate / m_cycle));
        m_count = size_t(std::lround(m_cycle * cycles));
        m_cycle = double(m_count) / cycles;
        Fire(cycles);
    }

    Samples Make()
    {
        Samples loop = Exhaust();
        Add(loop, Intake(), m_engine.intake * (m_underLoad ? 1 : 0.15f));
        // This level decides how hard tanh bends the sound: a growl of 0.7 goes in at 0.7 under
        // load and at 0.28 off it.
        SetMeanLevel(loop, m_engine.growl * (m_underLoad ? 1 : 0.4f));
        for (float& sample : loop)
            sample = std::tanh(sample + 0.15f);        // lopsided, as pressure is
        // The offset inside tanh leaves a constant part, which the 32 Hz end of the band removes.
        // A silencer of 3000 lets 4800 Hz through under load and 2400 off it.
        KeepBand(loop, 32, m_engine.silencer * (m_underLoad ? 1.6f : 0.8f), true);
        // Back to 1, so that the clatter's volume is a share of the finished exhaust whatever the
        // growl was.
        SetMeanLevel(loop, 1);
        Add(loop, Clatter(), m_engine.clatter * (m_underLoad ? 1 : 1.6f));
        SetMeanLevel(loop, FromDecibels(m_engine.level));
        Soften(loop);
        return loop;
    }

private:
    // Each cylinder is the same in all loops of its engine; each firing differs, the more so off the throttle.
    void Fire(int cycles)
    {
        const size_t cylinders = m_engine.firingOrder.size();
        // Seeded by the name alone, unlike m_random, which also takes in speed and load. That
        // keeps the cylinders' character the same from loop to loop.
        RandomSequence build = ChanceFor(m_engine.name);
        const Samples character = WhiteNoise(cylinders, build);
        const Samples drift = Wandering(m_count, 9, m_random);
        const float unsteady = m_underLoad ? 0.09f : 0.22f;
        for (size_t i = 0; i < size_t(cycles) * cylinders; ++i)
        {
            const size_t cylinder = size_t(m_engine.firingOrder[i % cylinders] - 1);
            // Firings sit in the middle of their steps. With 8 cylinders and a cycle of 5292
            // samples they are 661.5 apart and the first is at 330.75. The last stays below
            // m_count, so it is a valid index into `drift`.
            const double onTime = (double(i) + 0.5) * m_cycle / double(cylinders);
            // At most 5.2 degrees early or late: 1.2 that jump from firing to firing and 4 that
            // wander slowly.
            const double late = Degrees(1.2 * WhiteNoise(m_random) + 4 * drift[size_t(onTime)]);
            float strength = (1 + m_engine.unevenness * character[cylinder]) * (1 + unsteady * WhiteNoise(m_random));
            if (!m_underLoad && m_random.NextDouble() < m_engine.burble)
                strength *= 2.2f;
            m_firings.push_back({onTime + late, strength, cylinder});
        }
    }

    double Degrees(double ofCrankshaft) const { return ofCrankshaft / 720 * m_cycle; }     // in samples
    static double Metres(double ofPipe) { return ofPipe / speedOfSound * sampleRate; }

    // It rises at once and falls away; both times are in samples.
    void AddPulse(Samples& to, double start, float strength, double rise, double fall) const
    {
        start += double(m_count);                                      // it may begin in the cycle before
        // The pulse starts between two samples, and the fraction goes into the exponents. Rounding
        // the start instead would snap the small differences in timing to whole samples.
        const size_t first = size_t(start) + 1;
        double rising = std::exp((start - double(first)) / rise), falling = std::exp((start - double(first)) / fall);
        const double riseStep = std::exp(-1 / rise), fallStep = std::exp(-1 / fall);
        // Stops after about 7.6 fall times. A tail that passes the end of the loop wraps to its
        // beginning, which hides the seam.
        for (size_t i = first; falling > 0.0005; ++i, rising *= riseStep, falling *= fallStep)
            to[i % m_count] += strength * float((1 - rising) * falling);
    }

    // The open end sends each pulse back upside down and duller.
    static void RingInPipe(Samples& samples, float length)
    {
        constexpr float reflected = 0.42f, dulling = 0.25f;
        // The delay is the way to the open end and back: a pipe of 2 m gives 367 samples. At least
        // one is kept, because the length is a divisor below.
        std::vector<float> echoes(std::max<size_t>(size_t(Metres(2 * length)), 1));
        float dull = 0;
        for (size_t i = 0; i < 2 * samples.size(); ++i)                // once around to fill the pipe
        {
            float& echo = echoes[i % echoes.size()];
            dull += (echo - dull) * dulling;
            // The second round writes over the same sample that it has just read, so the input is
            // still untouched wherever it is needed.
            echo = samples[i % samples.size()] - reflected * dull;
            if (i >= samples.size())
                samples[i - samples.size()] = echo;
        }
    }

    Samples Bank(char side)
    {
        // Only how the headers differ is heard. Their common length would shift the note, in each loop by another part
        // of its cycle, and two loops that fade over would cancel.
        const std::vector<float>& headers = m_engine.headers;
        const float mean = std::accumulate(headers.begin(), headers.end(), 0.0f) / float(headers.size());
        // With a pulse of 25 degrees and a cycle of 5292 samples the pressure falls over 184
        // samples and rises over 26. Off the throttle it falls more slowly and rises far more
        // gently, which sounds softer.
        const double fall = Degrees(m_engine.pulse * (m_underLoad ? 1 : 1.3)), rise = fall / (m_underLoad ? 7 : 3);
        Samples pressure(m_count);
        for (const Firing& firing : m_firings)
            if (m_engine.banks[firing.cylinder] == side)
                AddPulse(pressure, firing.time + Metres(headers[firing.cylinder] - mean), firing.strength, rise, fall);
        // The hiss takes its shape from the pressure, so this must come before the high pass below
        // turns the pressure into its changes.
        Samples hiss = WhiteNoise(m_count, m_random);
        for (size_t i = 0; i < m_count; ++i)
            hiss[i] *= pressure[i];
        KeepBand(hiss, 500, 4500, true);
        Filter::HighPass(170, 0.26).Run(pressure, true);               // a pipe's mouth radiates the changes, not the flow
        SetMeanLevel(pressure, 1);
        SetMeanLevel(hiss, m_engine.rasp * (m_underLoad ? 1 : 0.6f));
        Add(pressure, hiss, 1);
        RingInPipe(pressure, side == 'L' ? m_engine.leftPipe : m_engine.rightPipe);
        return pressure;
    }

    Samples Exhaust()
    {
        Samples sound = Bank('L');
        if (m_engine.banks.find('R') != std::string::npos)
            Add(sound, Bank('R'), m_engine.rightVolume);
        for (const Resonance& resonance : m_engine.exhaust)
            Filter::Peak(resonance.frequency, resonance.q, resonance.gain).Run(sound, true);
        Filter::LowPass(m_engine.silencer * (m_underLoad ? 1 : 0.35f), 0.6).Run(sound, true);
        SetMeanLevel(sound, 1);
        return sound;
    }

    // All cylinders draw from one box, a stroke after they have blown out.
    Samples Intake()
    {
        Samples draught(m_count);
        // Negative, because air is sucked in where the exhaust pushes it out.
        for (const Firing& firing : m_firings)
            AddPulse(draught, firing.time + Degrees(220), -firing.strength, Degrees(12), Degrees(40));
        for (float& sample : draught)
            sample *= 1 + 0.5f * WhiteNoise(m_random);
        Filter::BandPass(m_engine.airbox.frequency, m_engine.airbox.q).Run(draught, true);
        SetMeanLevel(draught, 1);
        return draught;
    }

    Samples Clatter()
    {
        Samples ticks(m_count);
        // Rise and fall are in samples here, not in degrees, so a tick is equally short at all
        // speeds: 2 samples up and about 31 down.
        for (const Firing& firing : m_firings)
            AddPulse(ticks, firing.time + Degrees(130), firing.strength, 2, 0.0007 * sampleRate);
        for (float& sample : ticks)
            sample *= WhiteNoise(m_random);
        KeepBand(ticks, 1500, 5000, true);
        SetMeanLevel(ticks, 1);
        return ticks;
    }

    const EngineRecipe& m_engine;
    bool m_underLoad;
    double m_cycle;                                    // samples in two turns
    size_t m_count = 0;
    RandomSequence m_random;
    std::vector<Firing> m_firings;
};
}

Samples MakeEngineLoop(const EngineRecipe& engine, int rpm, bool underLoad)
{
    const size_t cylinders = engine.firingOrder.size();
    const auto isCylinder = [&](int number) { return number >= 1 && number <= int(cylinders); };
    if (cylinders == 0 || engine.banks.size() != cylinders || engine.headers.size() != cylinders ||
        !std::ranges::all_of(engine.firingOrder, isCylinder))
        throw std::runtime_error(engine.name + ": firingOrder, banks and headers must each name all cylinders");
    // A negative pulse would grow in AddPulse instead of dying away, and the loop there would
    // never end.
    if (rpm < 100 || engine.pulse <= 0)
        throw std::runtime_error(engine.name + ": speeds begin at 100, and the pulse must last");
    return EngineLoop(engine, rpm, underLoad).Make();
}
