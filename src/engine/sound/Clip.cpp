/*
 * Reads WAV files into mono 16-bit samples and writes float samples out as WAV. Loading a clip
 * reads the resource, walks its chunks until the format and then the data are found, and mixes two
 * channels into one. Both directions go through small helpers for little-endian numbers, so the
 * byte order of the machine does not matter.
 */
#include "engine/Log.h"
#include "engine/sound/Sound.h"
#include <bit>

namespace
{
// Lowest byte first: 44 ac in hex gives 0xac44, which is 44100. Bytes past the end count as 0, so
// a format chunk that is cut off yields values that IsKnown refuses.
uint32_t Number(std::string_view bytes, size_t at, size_t size)
{
    uint32_t value = 0;
    for (size_t i = 0; i < size && at + i < bytes.size(); ++i)
        value |= uint32_t(uint8_t(bytes[at + i])) << (8 * i);
    return value;
}

void AppendNumber(std::string& bytes, uint32_t value, size_t size)
{
    for (size_t i = 0; i < size; ++i)
        bytes += char(value >> (8 * i) & 0xff);
}

struct WavFormat
{
    uint32_t channels = 0, rate = 0, bits = 0;

    bool IsKnown() const { return (channels == 1 || channels == 2) && bits == 16 && rate >= 8000 && rate <= 192000; }
};

std::vector<int16_t> ReadSamples(std::string_view data, uint32_t channels)
{
    // Dividing rounds down, so an unfinished last frame is dropped: 7 bytes of stereo give one
    // sample.
    std::vector<int16_t> samples(data.size() / 2 / channels);
    // One channel on a little-endian machine already has the layout of the result and is copied
    // whole.
    if (channels == 1 && std::endian::native == std::endian::little && !samples.empty())
    {
        std::memcpy(samples.data(), data.data(), samples.size() * 2);
        return samples;
    }
    for (size_t i = 0; i < samples.size(); ++i)
    {
        int sum = 0;
        for (uint32_t channel = 0; channel < channels; ++channel)
            sum += int16_t(Number(data, 2 * (i * channels + channel), 2));
        // The sum is an int because two loud channels exceed 16 bits; their average fits again.
        samples[i] = int16_t(sum / int(channels));
    }
    return samples;
}
}

std::optional<std::vector<int16_t>> ReadWav(std::string_view file, int& rate)
{
    if (!file.starts_with("RIFF") || file.substr(0, 12).substr(8) != "WAVE")
        return std::nullopt;
    WavFormat format;
    for (size_t at = 12; at + 8 <= file.size();)
    {
        const std::string_view name = file.substr(at, 4);
        // A chunk that claims more than the file holds is cut to what is there, which also keeps
        // the step below from overflowing.
        const size_t size = std::min<size_t>(Number(file, at + 4, 4), file.size() - at - 8);
        const std::string_view content = file.substr(at + 8, size);
        if (name == "fmt " && Number(content, 0, 2) == 1)
            format = {Number(content, 2, 2), Number(content, 4, 4), Number(content, 14, 2)};
        // The format has to come before the data. Data met without a known format is passed over
        // like any other chunk.
        if (name == "data" && format.IsKnown())
        {
            rate = int(format.rate);
            return ReadSamples(content, format.channels);
        }
        // Chunks start at even offsets: one of 5 bytes is followed by a filler byte, so the next
        // header is 8 + 5 + 1 further on.
        at += 8 + size + size % 2;
    }
    return std::nullopt;
}

std::string EncodeWav(std::span<const float> samples, int channels, int rate)
{
    constexpr uint32_t bytesEach = 2;
    const uint32_t size = uint32_t(samples.size()) * bytesEach;
    std::string wav = "RIFF";
    // Everything after these first 8 bytes: 4 for WAVE, 24 for the format chunk and 8 for the data
    // header make 36, then the samples.
    AppendNumber(wav, 36 + size, 4);
    wav += "WAVEfmt ";
    AppendNumber(wav, 16, 4);
    AppendNumber(wav, 1, 2);                   // plain numbers
    AppendNumber(wav, uint32_t(channels), 2);
    AppendNumber(wav, uint32_t(rate), 4);
    AppendNumber(wav, uint32_t(rate * channels) * bytesEach, 4);
    AppendNumber(wav, uint32_t(channels) * bytesEach, 2);
    AppendNumber(wav, 8 * bytesEach, 2);
    wav += "data";
    AppendNumber(wav, size, 4);
    // Clamped first, since a louder sample would wrap round to the opposite sign. 0.5 becomes
    // 16384 and -1 becomes -32767, of which the low two bytes are written.
    for (const float sample : samples)
        AppendNumber(wav, uint32_t(int32_t(std::lround(std::clamp(sample, -1.0f, 1.0f) * 32767))), 2);
    return wav;
}

template<>
std::shared_ptr<const SoundClip> LoadResource<SoundClip>(std::string_view path)
{
    return LoadOnce<SoundClip>(path, [](std::string_view name) -> std::shared_ptr<const SoundClip>
    {
        const std::optional<std::string> file = ReadResource(name, {".wav"});
        if (!file)
            return nullptr;
        auto clip = std::make_shared<SoundClip>();
        if (std::optional<std::vector<int16_t>> samples = ReadWav(*file, clip->rate))
            clip->samples = std::move(*samples);
        // Covers both a file that ReadWav refused and one with no samples in it.
        if (!clip->samples.empty())
            return clip;
        LogWarning(fmt::format("{}.wav is no sound of 16-bit numbers", name));
        return nullptr;
    });
}
