#include "Mix.h"
#include <algorithm>
#include <cmath>
#include <fluidsynth.h>
#include <memory>
#include <numeric>
#include <stdexcept>

namespace
{
constexpr float songLoudness = -15;    // dB below full scale, weighted like LUFS
constexpr double leadIn = 0.05;        // seconds before the first note
constexpr double ringOut = 2;          // seconds after the last bar

size_t Frames(double seconds)
{
    return size_t(std::lround(seconds * songRate));
}

Stereo Silence(size_t frames)
{
    return {std::vector<float>(frames), std::vector<float>(frames)};
}

class Synthesizer
{
public:
    explicit Synthesizer(const std::string& soundFont)
    {
        fluid_settings_setnum(m_settings.get(), "synth.sample-rate", songRate);
        fluid_settings_setint(m_settings.get(), "synth.dynamic-sample-loading", 1);    // unpacking all of them takes seconds
        for (const char* off : {"synth.reverb.active", "synth.chorus.active", "synth.lock-memory"})
            fluid_settings_setint(m_settings.get(), off, 0);
        m_synth.reset(new_fluid_synth(m_settings.get()));
        m_font = m_synth ? fluid_synth_sfload(m_synth.get(), soundFont.c_str(), false) : FLUID_FAILED;
        if (m_font == FLUID_FAILED)
            throw std::runtime_error("cannot load the sound font " + soundFont);
    }

    void Play(const Instrument& instrument, Stereo& sound)
    {
        fluid_synth_t* synth = m_synth.get();
        if (fluid_synth_program_select(synth, 0, m_font, instrument.bank, instrument.program) == FLUID_FAILED)
            throw std::runtime_error("the sound font has nothing for the instrument '" + instrument.name + "'");
        constexpr int modulationWheel = 1;
        fluid_synth_cc(synth, 0, modulationWheel, int(instrument.vibrato * 127));

        size_t done = 0;
        const auto playUntil = [&](size_t frame)
        {
            fluid_synth_write_float(synth, int(frame - done), sound.left.data(), int(done), 1, sound.right.data(), int(done), 1);
            done = frame;
        };
        for (const Message& message : Messages(instrument))
        {
            playUntil(message.frame);
            if (message.key == pitchWheel)
                fluid_synth_pitch_bend(synth, 0, message.velocity);
            else
                fluid_synth_noteon(synth, 0, message.key, message.velocity);
        }
        playUntil(sound.left.size());
        fluid_synth_all_sounds_off(synth, 0);
    }

private:
    static constexpr int pitchWheel = -1, wheelAtRest = 8192;       // at 0 all sounds two semitones lower

    struct Message
    {
        size_t frame;
        int velocity, key;             // velocity 0 lets the key go; for the pitch wheel it is where that stands
        auto operator<=>(const Message&) const = default;
    };

    static std::vector<Message> Messages(const Instrument& instrument)
    {
        constexpr double gap = 0.012, slide = 0.1;         // seconds: between two notes of one key, and up to a note
        std::vector<Message> messages;
        for (const MidiNote& note : instrument.notes)
        {
            messages.push_back({Frames(leadIn + note.start), note.velocity, note.key});
            messages.push_back({Frames(leadIn + note.start + std::max(note.length - gap, gap)), 0, note.key});
            for (int step = 0; note.slides && step <= 16; ++step)
                messages.push_back({Frames(leadIn + note.start + slide * step / 16), wheelAtRest * step / 16, pitchWheel});
        }
        std::ranges::sort(messages);
        return messages;
    }

    std::unique_ptr<fluid_settings_t, void (*)(fluid_settings_t*)> m_settings{new_fluid_settings(), delete_fluid_settings};
    std::unique_ptr<fluid_synth_t, void (*)(fluid_synth_t*)> m_synth{nullptr, delete_fluid_synth};
    int m_font = 0;
};

struct LowPass
{
    explicit LowPass(float hertz) : share(1 - std::exp(-2 * float(M_PI) * hertz / songRate)) {}
    float operator()(float sample) { return last += share * (sample + tiny - last); }

    static constexpr float tiny = 1e-12f;      // keeps silence away from the smallest floats, which are slow
    float share, last = 0;
};

// The factor that makes a sound so loud, in dB. As for the ear, treble counts more than rumble, and pauses do not count.
float GainFor(const Stereo& sound, float loudness)
{
    const size_t block = Frames(0.4);
    std::vector<double> powers;
    LowPass rumble[2] = {LowPass(70), LowPass(70)}, middle[2] = {LowPass(1900), LowPass(1900)};
    for (size_t begin = 0; begin + block <= sound.left.size(); begin += block)
    {
        float sum = 0;
        for (size_t i = begin; i < begin + block; ++i)
            for (const int side : {0, 1})
            {
                const float sample = side == 0 ? sound.left[i] : sound.right[i];
                const float heard = sample - rumble[side](sample) + 0.66f * (sample - middle[side](sample));
                sum += heard * heard;
            }
        powers.push_back(sum / double(block));
    }
    const auto mean = [&] { return std::accumulate(powers.begin(), powers.end(), 0.0) / double(powers.size()); };
    std::erase_if(powers, [pause = mean() / 10](double power) { return power < pause; });
    if (!(mean() > 1e-12))
        throw std::runtime_error("an instrument is never heard");
    return float(std::pow(10, loudness / 20) / std::sqrt(mean()));
}

struct Delay
{
    explicit Delay(size_t frames) : samples(frames) {}
    float Out() const { return samples[at]; }
    void In(float sample)
    {
        samples[at] = sample;
        at = at + 1 == samples.size() ? 0 : at + 1;
    }

    std::vector<float> samples;
    size_t at = 0;
};

// A dotted eighth later on the left, then on the right, each time duller.
void AddEcho(const std::vector<float>& sent, double beat, Stereo& mix)
{
    Delay left(Frames(beat * 0.75)), right(Frames(beat * 0.75));
    LowPass dull(3500);
    for (size_t i = 0; i < sent.size(); ++i)
    {
        const float first = left.Out(), second = right.Out();
        mix.left[i] += first;
        mix.right[i] += second;
        left.In(dull(sent[i] + 0.4f * second));
        right.In(0.7f * first);
    }
}

// Schroeder's hall: echoes side by side, then smeared. The two sides differ in `stretch`, which makes it wide.
void AddReverb(const std::vector<float>& sent, size_t stretch, std::vector<float>& side)
{
    std::vector<Delay> walls, smears;
    for (const size_t frames : {1231, 1361, 1499, 1627, 1787, 1949})
        walls.emplace_back(frames + stretch);
    for (const size_t frames : {587, 419, 233})
        smears.emplace_back(frames + stretch);
    std::vector<LowPass> dull(walls.size(), LowPass(6000));
    LowPass boom(250);
    for (size_t i = 0; i < sent.size(); ++i)
    {
        const float in = (sent[i] - boom(sent[i])) * 0.3f;
        float out = 0;
        for (size_t wall = 0; wall < walls.size(); ++wall)
        {
            out += walls[wall].Out();
            walls[wall].In(in + 0.86f * dull[wall](walls[wall].Out()));
        }
        for (Delay& smear : smears)
        {
            const float kept = out + 0.6f * smear.Out();
            out = smear.Out() - 0.6f * kept;
            smear.In(kept);
        }
        side[i] += out;
    }
}

// The samples sound from the middle alone. So each note is added again a moment later, on the left, and taken away on the right:
// that makes it wide, and a single loudspeaker hears none of it. The deep ones stay in the middle.
void Widen(Stereo& sound)
{
    constexpr float share = 0.6f;
    Delay late(Frames(0.012));
    LowPass deep(300);
    for (size_t i = 0; i < sound.left.size(); ++i)
    {
        const float middle = (sound.left[i] + sound.right[i]) / 2, side = share * late.Out();
        late.In(middle - deep(middle));
        sound.left[i] += side;
        sound.right[i] -= side;
    }
}

void Pump(Stereo& sound, float depth, double beat)
{
    for (size_t i = 0; i < sound.left.size(); ++i)
    {
        const double beats = double(i) / (songRate * beat);
        const float phase = float(beats - double(size_t(beats)));
        const float gain = 1 - depth * std::max(std::min(phase * 12, 1.2f - phase * 2), 0.0f);
        sound.left[i] *= gain;
        sound.right[i] *= gain;
    }
}

// Brings it to the loudness of all songs, rounds off the few peaks and lets the end die away.
void Master(Stereo& mix)
{
    constexpr float knee = 0.5f, headroom = 0.25f;         // no sample exceeds their sum
    const float gain = GainFor(mix, songLoudness), fade = float(Frames(ringOut));
    for (std::vector<float>* side : {&mix.left, &mix.right})
    {
        LowPass offset(20);
        for (size_t i = 0; i < side->size(); ++i)
        {
            float& sample = (*side)[i];
            sample = (sample - offset(sample)) * gain * std::min(float(side->size() - 1 - i) / fade, 1.0f);
            if (std::abs(sample) > knee)
                sample = std::copysign(knee + headroom * std::tanh((std::abs(sample) - knee) / headroom), sample);
        }
    }
}
}

Stereo MixSong(const Score& score, const std::string& soundFont)
{
    const size_t frames = Frames(score.length + ringOut);
    Synthesizer synthesizer(soundFont);
    Stereo mix = Silence(frames), alone = Silence(frames);
    std::vector<float> toEcho(frames), toReverb(frames);
    for (const Instrument& instrument : score.instruments)
    {
        if (instrument.notes.empty())
            continue;
        synthesizer.Play(instrument, alone);
        if (instrument.pump > 0)
            Pump(alone, instrument.pump, score.beat);
        Widen(alone);
        const float gain = GainFor(alone, instrument.level);
        const float left = gain * std::sqrt(1 - instrument.pan), right = gain * std::sqrt(1 + instrument.pan);
        for (size_t i = 0; i < frames; ++i)
        {
            const float middle = (alone.left[i] + alone.right[i]) * gain / 2;
            mix.left[i] += alone.left[i] * left;
            mix.right[i] += alone.right[i] * right;
            toEcho[i] += middle * instrument.echo;
            toReverb[i] += middle * instrument.reverb;
        }
    }
    AddEcho(toEcho, score.beat, mix);
    AddReverb(toReverb, 0, mix.left);
    AddReverb(toReverb, 37, mix.right);
    Master(mix);
    return mix;
}
