/*
 * Renders a clip by adding layers into one buffer and then treating the sum. AddLayer cuts out the
 * layer's span, Wave fills it with partials, air, noise or grains, and Shake and Shape bend its
 * volume before it is added; a list of notes sends the same layer through once for each. One
 * random sequence seeded by the clip's name is handed down through all of this, so a clip comes
 * out the same on each run, but a change to one layer can alter the chance in later ones. Loops
 * skip the fades and the room, which would break the join.
 */
#include "Tones.h"
#include <algorithm>
#include <cmath>
#include <sstream>
#include <stdexcept>

namespace
{
// The ratio multiplies the layer's frequency, and a negative volume turns the partial upside down.
// A fading of 45 brings it to about a third in 22 ms; 0 holds it.
struct Partial
{
    double ratio, volume, fading;     // the last a second: higher partials of what is struck die sooner
};

std::vector<Partial> PartialsOf(const std::string& wave, RandomSequence& random)
{
    if (wave == "sine")
        return {{1, 1, 0}};
    if (wave == "triangle")
        return {{1, 1, 0}, {3, -1.0 / 9, 0}, {5, 1.0 / 25, 0}, {7, -1.0 / 49, 0}};
    if (wave == "saw")
        return {{1, 0.8, 0}, {2, 0.4, 0}, {3, 0.27, 0}, {4, 0.17, 0}, {5, 0.11, 0}, {6, 0.06, 0}, {7, 0.03, 0}};
    if (wave == "wood")
        return {{1, 1, 0}, {3.99, 0.28, 45}, {9.8, 0.05, 110}};
    if (wave == "glass")
        return {{1, 0.7, 0}, {1.003, 0.3, 0}, {2, 0.22, 5}, {3, 0.07, 11}, {4.2, 0.06, 30}};
    if (wave == "bell")
        return {{1, 1, 0}, {2, 0.5, 4}, {2.76, 0.3, 8}, {5.4, 0.2, 16}};
    if (wave != "metal")
        throw std::runtime_error("There is no wave called '" + wave + "'");
    std::vector<Partial> partials;
    // Each partial lies 4 to 24 percent above the last, by chance, so metal has no regular
    // harmonics and each layer or note gets a set of its own.
    for (double ratio = 1; ratio < 9; ratio *= 1.04 + 0.2 * random.NextDouble())
        partials.push_back({ratio, 0.6 * WhiteNoise(random) / std::sqrt(ratio), ratio * (1 + 5 * random.NextDouble())});
    return partials;
}

float FrequencyOf(const std::string& note)
{
    // The place in this string is the number of semitones above C, with spaces for the black keys.
    // C#5 is 0 + 1, so 8 semitones below A and one octave up: 554 Hz.
    constexpr std::string_view keys = "C D EF G A B";
    const size_t key = keys.find(note.front());
    const bool isSharp = note.size() == 3 && note[1] == '#';
    if (key == keys.npos || note.size() != 2u + isSharp || !std::isdigit(note.back()))
        throw std::runtime_error("'" + note + "' is no note: write A4 or C#5");
    return 440 * std::exp2((float(key + isSharp) - 9) / 12 + float(note.back() - '4'));
}

// -1 to 1, a whole number of times, so that a loop joins up.
float Swing(size_t i, size_t count, float rate)
{
    // At least one swing, however slow the rate; 4.5 of them are rounded to 5. Each begins at -1.
    const double swings = std::max(1.0, std::round(double(rate) * double(count) / sampleRate));
    return float(-std::cos(fullTurn * swings * double(i) / double(count)));
}

// Hz at each sample.
Samples Frequencies(size_t count, const Layer& layer, RandomSequence& random)
{
    // Holds the wandering at first; the loop reads each value once and puts the frequency in its
    // place.
    Samples frequencies = Wandering(count, layer.rate, random);
    const float glide = layer.glide > 0 ? layer.glide * sampleRate : float(count);
    for (size_t i = 0; i < count; ++i)
    {
        // Equal times give equal intervals: from 200 to 800 Hz, half way is 400. Without a glide
        // time the slide takes the whole layer.
        const float glided = layer.to > 0 ? std::pow(layer.to / layer.frequency, std::min(float(i) / glide, 1.0f)) : 1;
        const float swept = layer.sweep > 0 ? layer.sweep * Swing(i, count, layer.rate) : 0;
        frequencies[i] = layer.frequency * glided * (1 + swept + layer.waver * frequencies[i]);
    }
    return frequencies;
}

Samples Note(size_t count, const Layer& layer, bool loop, RandomSequence& random)
{
    const Samples frequencies = Frequencies(count, layer, random);
    double turns = 0;
    for (const float frequency : frequencies)
        turns += double(frequency) / sampleRate;
    // All frequencies are stretched by the same small share: 100.4 turns become 100, at 0.996 of
    // the pitch.
    const double fitting = loop ? std::round(turns) / turns : 1;       // a loop ends where its wave began
    Samples note(count);
    for (const Partial& partial : PartialsOf(layer.wave, random))
    {
        // Above 17640 Hz a partial is left out, before it can come near half the sample rate and
        // fold back as a false tone.
        if (std::max(layer.frequency, layer.to) * partial.ratio > sampleRate * 0.4)
            continue;
        const double fading = std::exp(-partial.fading / sampleRate);
        double phase = 0, volume = partial.volume;
        for (size_t i = 0; i < count && std::abs(volume) > 0.0001; ++i, volume *= fading)
        {
            note[i] += float(volume * std::sin(phase));
            // The phase is summed up step by step, so a changing frequency bends the wave without
            // a jump.
            phase += fullTurn / sampleRate * frequencies[i] * fitting * partial.ratio;
        }
    }
    return note;
}

Samples Air(size_t count, const Layer& layer, bool loop, RandomSequence& random)
{
    const Samples frequencies = Frequencies(count, layer, random), noise = WhiteNoise(count, random);
    Samples air(count);
    Filter first = Filter::BandPass(layer.frequency, layer.q), second = first;
    // In a loop the second pass writes over the first, which only serves to bring both filters
    // into the state they have at the end.
    for (int pass = 0; pass < (loop ? 2 : 1); ++pass)
        for (size_t i = 0; i < count; ++i)
        {
            if (constexpr size_t every = 8; i % every == 0)
            {
                // Retune keeps the memory, where a new filter would start from silence every 8
                // samples and buzz. `second` takes the new coefficients from `first` but goes on
                // with its own memory.
                first.Retune(Filter::BandPass(frequencies[i], layer.q));
                second.Retune(first);
            }
            air[i] = float(second.Step(first.Step(noise[i])));
        }
    return air;
}

// Most are faint and a few stand out, like stones under a tyre.
Samples Grains(size_t count, const Layer& layer, RandomSequence& random)
{
    Samples grains(count);
    // Counts down to 0 inclusive, so there is at least one grain: a rate of 20 over 2 s gives 41.
    for (int left = int(layer.rate * float(count) / sampleRate); left >= 0; --left)
    {
        const size_t start = size_t(random.Next(int(count)));
        const float fading = 1 - 1 / (15 + 60 * float(random.NextDouble()));
        // The power makes loud grains rare: a draw of 0.5 becomes 0.18. A grain that runs past the
        // end goes on at the beginning.
        float volume = float(std::pow(random.NextDouble(), 2.5));
        for (size_t i = start; volume > 0.001f; ++i, volume *= fading)
            grains[i % count] += volume * WhiteNoise(random);
    }
    return grains;
}

Samples Wave(size_t count, const Layer& layer, bool loop, RandomSequence& random)
{
    Samples samples;
    if (layer.wave == "air")
        samples = Air(count, layer, loop, random);
    else if (layer.wave == "noise" || layer.wave == "grains")
    {
        samples = layer.wave == "noise" ? WhiteNoise(count, random) : Grains(count, layer, random);
        KeepBand(samples, layer.low, layer.high, loop);
        // The second time makes the edges of the band twice as steep.
        KeepBand(samples, layer.low, layer.high, loop);
    }
    else
        return Note(count, layer, loop, random);
    // Filtering changes the level by an amount that depends on the band, so it is set afresh here.
    // Notes return earlier and keep the level of their partials.
    SetMeanLevel(samples, layer.wave == "grains" ? 0.35f : 0.5f);
    return samples;
}

void Shake(Samples& samples, const Layer& layer, RandomSequence& random)
{
    // Returns before drawing, so a layer without either leaves the random sequence where it was.
    if (layer.throb == 0 && layer.flutter == 0)
        return;
    const Samples wandering = Wandering(samples.size(), layer.rate, random);
    for (size_t i = 0; i < samples.size(); ++i)
        samples[i] *= (1 + layer.flutter * wandering[i]) * (1 + layer.throb * Swing(i, samples.size(), layer.rate));
}

void Shape(Samples& samples, float attack, float decay, float release)
{
    // Measured to the last sample, so the release ends at exactly zero there.
    const float length = float(samples.size() - 1) / sampleRate;
    for (size_t i = 0; i < samples.size(); ++i)
    {
        const float time = float(i) / sampleRate;
        // The least attack avoids a division by zero; the least release of 2 ms below keeps the
        // end from clicking.
        const float rising = std::min(time / std::max(attack, 0.0001f), 1.0f);
        const float fading = decay > 0 ? std::exp(-std::max(time - attack, 0.0f) / decay) : 1;
        samples[i] *= rising * rising * (3 - 2 * rising) * fading * std::min((length - time) / std::max(release, 0.002f), 1.0f);
    }
}

void AddLayer(Samples& clip, const Layer& layer, bool loop, RandomSequence& random)
{
    // A layer is cut at the clip's end: in a clip of 1 s, one that starts at 0.8 and lasts 0.5
    // keeps 0.2. One that starts later still adds nothing.
    const size_t start = std::min(size_t(layer.start * sampleRate), clip.size());
    const size_t rest = clip.size() - start;
    const size_t count = layer.length > 0 ? std::min(size_t(layer.length * sampleRate), rest) : rest;
    if (count == 0)
        return;
    Samples samples = Wave(count, layer, loop, random);
    Shake(samples, layer, random);
    if (!loop)
        Shape(samples, layer.attack, layer.decay, layer.release);
    for (size_t i = 0; i < count; ++i)
        clip[start + i] += samples[i] * layer.volume;
}

// Takes a copy of the layer, because start and frequency change with each note. With no length
// set, each note sounds on to the end of the clip.
void AddNotes(Samples& clip, Layer layer, bool loop, RandomSequence& random)
{
    std::istringstream notes(layer.notes);
    for (std::string note; notes >> note; layer.start += layer.step)
    {
        layer.frequency = FrequencyOf(note);
        AddLayer(clip, layer, loop, random);
    }
}

// A few hundred echoes at odd times sound like a small room.
void AddRoom(Samples& clip, float volume, RandomSequence& random)
{
    constexpr int echoes = 240;
    constexpr double first = 0.012, longest = 0.5, decay = 0.11;       // seconds
    // Echoes are gathered apart from the clip; added to it at once, they would be echoed again by
    // those that follow.
    Samples room(clip.size());
    for (int echo = 0; echo < echoes; ++echo)
    {
        // One echo falls at random within each slot of about 2 ms, so they are spread evenly but
        // without the ring of a fixed step.
        const double time = first + longest * (echo + random.NextDouble()) / echoes;
        const float strength = float(std::exp(-time / decay)) * (random.Next(2) ? 0.2f : -0.2f);
        for (size_t delay = size_t(time * sampleRate), i = delay; i < clip.size(); ++i)
            room[i] += clip[i - delay] * strength;
    }
    KeepBand(room, 200, 4000, false);
    Add(clip, room, volume);
    // The clip is not made longer for the room, so its last third fades out where the echoes would
    // otherwise be cut off.
    Shape(clip, 0, 0, float(clip.size()) / sampleRate / 3);
}
}

Samples MakeClip(const Recipe& recipe)
{
    RandomSequence random = ChanceFor(recipe.name);
    Samples clip(size_t(recipe.length * sampleRate));
    for (const Layer& layer : recipe.layers)
        if (layer.notes.empty())
            AddLayer(clip, layer, recipe.loop, random);
        else
            AddNotes(clip, layer, recipe.loop, random);
    if (recipe.crunch > 0)
    {
        // The peak sets how much tanh flattens: a crunch of 1 drives it to 2, which comes out at
        // 0.96.
        SetPeak(clip, 1 + recipe.crunch);
        for (float& sample : clip)
            sample = std::tanh(sample);
    }
    if (recipe.room > 0 && !recipe.loop)
        AddRoom(clip, recipe.room, random);
    (recipe.loop ? SetMeanLevel : SetPeak)(clip, FromDecibels(recipe.level));
    // Comes last, since a loop is levelled by its mean and its peaks may lie anywhere above that.
    Soften(clip);
    return clip;
}
