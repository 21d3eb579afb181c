/*
 * Puts a handful of made-up songs and a playlist file in a temporary folder, starts the sound
 * engine on them and gathers what it plays. A test builds a Jukebox, starts music and calls
 * Listen, whose samples can be held against those of DecodeSong. The folders, the music bus and
 * the sound engine are global, so one Jukebox should stand at a time.
 */
#pragma once
#include "audio/Hearing.h"
#include "engine/Resources.h"
#include "engine/sound/Sound.h"
#include "support/Folder.h"
#include <fstream>
#include <vorbis/vorbisfile.h>

// A whole song as the decoder itself gives it: left, right, left..
inline std::vector<float> DecodeSong(const std::string& path)
{
    OggVorbis_File file;
    if (ov_fopen(FindResource(path, {".ogg"}).value().c_str(), &file) != 0)
        throw std::runtime_error("Cannot decode " + path);
    std::vector<float> samples;
    float** sides = nullptr;
    // Zero means the end and a negative count an error; both end the loop. Reading sides[1] needs
    // two channels.
    for (long count = 0; (count = ov_read_float(&file, &sides, 4096, nullptr)) > 0;)
        for (long i = 0; i < count; ++i)
            samples.insert(samples.end(), {sides[0][i], sides[1][i]});
    ov_clear(&file);
    return samples;
}

inline float PeakOf(std::span<const float> samples)
{
    float peak = 0;
    for (const float sample : samples)
        peak = std::max(peak, std::abs(sample));
    return peak;
}

// What the speakers get in so many seconds of frames.
inline std::vector<float> Listen(float seconds, float frame = 0.125f)
{
    std::vector<float> heard;
    // Rounds up to whole frames: Listen(5, 5) is one frame, Listen(1) is eight.
    for (float passed = 0; passed < seconds; passed += frame)
    {
        UpdateSound();
        std::ranges::copy(RecordSound(frame), std::back_inserter(heard));
    }
    return heard;
}

// Folders with the songs "A" to "D", one that is "Damaged", and these playlists.
struct Jukebox
{
    TemporaryFolder folder;
    // Read before the constructor's body sets other folders, for the destructor to put back.
    Folders before = GetFolders();

    explicit Jukebox(std::string_view playlists = "{}", SoundBackend backend = SoundBackend::Recording)
    {
        std::filesystem::create_directories(folder / "Sounds");
        for (const char* name : {"A.ogg", "B.ogg", "C.ogg", "D.ogg"})
            std::filesystem::create_symlink(FindResource("Sounds/Music/Redline", {".ogg"}).value(), folder / "Sounds" / name);
        std::ofstream(folder / "Sounds/Damaged.ogg") << "OggS, and then nonsense";
        std::ofstream(folder / "Sounds/Playlists.json") << playlists;
        SetFolders({folder.path, folder.path, folder.path});
        EndAllVoices();
        StartSound(backend);
        Bus("bus:/Music") = {};
    }
    ~Jukebox()
    {
        Bus("bus:/Music") = {};
        StopSound();
        SetFolders(before);
    }
};
