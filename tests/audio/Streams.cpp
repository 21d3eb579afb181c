/*
 * Holds what the sound engine puts out for a MusicStream against the decoded samples of its file.
 * Each test builds a Jukebox, starts a stream of song "A" and lets time pass through Listen; the
 * seconds heard so far tell where in the song Deviation has to look.
 */
#include "engine/sound/Stream.h"
#include "engine/sound/Voices.h"
#include "audio/Jukebox.h"
#include "songs/Score.h"
#include <doctest/doctest.h>

namespace
{
size_t SamplesIn(float seconds)
{
    // Doubled after the cut to a whole number, so the result is even and an index from it begins
    // with the left ear.
    return size_t(seconds * 44100) * 2;
}

// The largest difference between what was heard and the song from some sample on. The card may be a few samples late.
float Deviation(std::span<const float> heard, std::span<const float> song, size_t from, float volume = 1, int mostShift = 0)
{
    float best = 1;
    for (int shift = -mostShift; shift <= mostShift; ++shift)
    {
        float worst = 0;
        // Leaves out the first 0.05 s, or 4410 samples, which also keeps the index from going
        // below zero at a shift of -100. A shift is given up once it is no better than the best so
        // far. Past the end of the song, silence is expected.
        for (size_t i = SamplesIn(0.05f); i < heard.size() && worst < best; ++i)
        {
            const size_t at = from + i + 2 * shift;
            worst = std::max(worst, std::abs(heard[i] - (at < song.size() ? song[at] * volume * masterVolume : 0)));
        }
        best = std::min(best, worst);
    }
    return best;
}

constexpr float unheard = 0.001f;
}

TEST_CASE("a stream sounds like its file to the last sample, however long the frames take")
{
    Jukebox jukebox;
    const std::vector<float> song = DecodeSong("Sounds/A");
    const auto stream = MusicStream::Start("Sounds/A");
    // Frames of 0.125, 5 and 1 seconds: the song must still play after 102 seconds and be over by
    // 132.
    std::vector<float> heard = Listen(2);
    std::ranges::copy(Listen(100, 5), std::back_inserter(heard));
    CHECK(stream->IsPlaying());
    std::ranges::copy(Listen(30, 1), std::back_inserter(heard));
    CHECK(Deviation(heard, song, 0, 1, 100) < unheard);
    CHECK(!stream->IsPlaying());
    CHECK(!stream->IsDamaged());
}

TEST_CASE("a stream follows its bus, waits during a pause and ends with its holder")
{
    Jukebox jukebox;
    const std::vector<float> song = DecodeSong("Sounds/A");
    auto stream = MusicStream::Start("Sounds/A");
    Listen(10, 1);
    Bus("bus:/Music").volume = 0.5f;
    CHECK(Deviation(Listen(1, 1), song, SamplesIn(10), 0.5f, 100) < unheard);
    Bus("bus:/Music") = {.mute = true};
    Listen(1, 1);
    CHECK(PeakOf(Listen(1, 1)) < unheard);
    Bus("bus:/Music") = {};

    PauseSounds(true);
    Listen(0.5f);
    CHECK(PeakOf(Listen(200, 5)) < unheard);
    CHECK(stream->IsPlaying());
    PauseSounds(false);
    // Heard so far are 10 + 1 + 1 + 1 = 13 seconds, the muted ones included and the pause left
    // out. The wide shift, 10000 samples or about 0.23 s, allows for what still passes as the
    // pause sets in.
    CHECK(Deviation(Listen(1, 1), song, SamplesIn(13), 1, 10000) < unheard);

    stream = nullptr;
    Listen(5, 5);                                      // a scene loads in one frame
    CHECK(PeakOf(Listen(0.25f)) > unheard);            // it fades, and is not cut in mid-note
    Listen(1);
    CHECK(PeakOf(Listen(1)) < unheard);
}

TEST_CASE("a song begins at one of the places that its score marks, and at another next time")
{
    std::ostringstream score;
    score << std::ifstream(FindResource("Music/Redline", {".score"}).value()).rdbuf();
    const std::vector<double> places = ReadScore(score.str()).entries;
    REQUIRE(places.size() > 2);
    Jukebox jukebox;
    const std::vector<float> song = DecodeSong("Sounds/A");
    // The last value is one past the places and wraps round to the first.
    for (const size_t place : {size_t(0), size_t(1), places.size()})
    {
        INFO(place);
        Listen(1.5f);                                  // the one before fades
        const auto stream = MusicStream::Start("Sounds/A", int(place) + 1);
        CHECK(Deviation(Listen(2), song, SamplesIn(float(places[place % places.size()])), 1, 100) < unheard);
    }
}

TEST_CASE("a stream goes on where it was when the sound card is changed")
{
    Jukebox jukebox;
    const std::vector<float> song = DecodeSong("Sounds/A");
    const auto stream = MusicStream::Start("Sounds/A");
    Listen(20, 1);
    UpdateSound();
    StartSound(SoundBackend::Recording);
    CHECK(Deviation(Listen(3, 1), song, SamplesIn(20), 1, 100) < unheard);
}
