#pragma once
// Ears for tests: which clips sound, and what is in a recording.
#include "engine/sound/Voices.h"
#include <complex>
#include <doctest/doctest.h>

inline std::vector<const Voice*> VoicesOf(const std::string& clip)     // below Sounds/
{
    const std::shared_ptr<const SoundClip> loaded = LoadResource<SoundClip>("Sounds/" + clip);
    REQUIRE(loaded);
    std::vector<const Voice*> voices = AllVoices();
    std::erase_if(voices, [&](const Voice* voice) { return voice->clip->samples != loaded->samples; });
    return voices;
}

inline bool Sounds(const std::string& clip)
{
    return std::ranges::any_of(VoicesOf(clip), [](const Voice* voice) { return voice->audible > 0.001f && !voice->paused; });
}

// What an earlier test has left ringing.
inline void EndAllVoices()
{
    PauseSounds(false);
    StartSound(SoundBackend::Recording);
    for (int i = 0; i < 20; ++i)
    {
        UpdateSound();
        RecordSound(0.2f);
    }
    UpdateSound();
    StopSound();
    SetListener({}, Quaternion(), {});
}

inline float LevelOf(std::span<const float> samples)
{
    double sum = 0;
    for (const float sample : samples)
        sum += sample * sample;
    return float(std::sqrt(sum / double(samples.size())));
}

// How much of a frequency is in the left channel of a recording.
inline float ToneIn(std::span<const float> stereo, float frequency)
{
    const size_t count = stereo.size() / 2;
    const std::complex<double> turn = std::polar(1.0, 2.0 * Pi * frequency / recordingRate);
    std::complex<double> sum, wave = 1;
    for (size_t i = 0; i < count; ++i, wave *= turn)
        sum += wave * double(stereo[2 * i]) * double(std::min(i, count - i));      // fading in and out, or the ends would count
    return float(8 * std::abs(sum) / double(count * count));
}

// Hz, by its first four harmonics.
inline float LoudestToneIn(std::span<const float> stereo, float from, float to)
{
    float loudest = from, most = 0;
    for (float frequency = from; frequency <= to; frequency *= 1.004f)
    {
        float tone = 0;
        for (const float harmonic : {1.0f, 2.0f, 3.0f, 4.0f})
            tone += ToneIn(stereo, frequency * harmonic);
        if (tone > most)
            std::tie(loudest, most) = std::pair(frequency, tone);
    }
    return loudest;
}
