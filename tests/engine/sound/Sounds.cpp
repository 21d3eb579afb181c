/*
 * Tests sound from single voices up to events and buses by listening to it: under a Recording,
 * RecordSound hands out the next stretch of samples, and Loudness measures how strong one
 * frequency is in it. UpdateSound has to run between a change and the listening, which Loudness
 * does itself. The tests with real output need other OpenAL settings, so they are skipped in a
 * normal run and started by PassAlone in a process of their own.
 */
#include "engine/Time.h"
#include "engine/device/Window.h"
#include "engine/sound/Events.h"
#include "engine/sound/Sound.h"
#include "engine/sound/Voices.h"
#include "support/Folder.h"
#include <SDL2/SDL.h>
#include <doctest/doctest.h>
#include <fmt/format.h>
#include <fstream>
#include <sys/socket.h>
#include <sys/un.h>
#include <thread>
#include <unistd.h>

namespace
{
std::shared_ptr<SoundClip> Sine(float frequency, float seconds)
{
    auto clip = std::make_shared<SoundClip>();
    clip->samples.resize(size_t(seconds * 44100));
    // One channel at 44100 samples a second; the peak of 16000 is about half of what 16 bits can
    // hold.
    for (size_t i = 0; i < clip->samples.size(); ++i)
        clip->samples[i] = int16_t(16000 * std::sin(2 * Pi * frequency * float(i) / 44100));
    return clip;
}

// How loud a frequency is in what the next moment sounds like, on the left and on the right.
Vector2 Loudness(float frequency)
{
    UpdateSound();
    RecordSound(0.1f);                          // changes are softened
    UpdateSound();
    const std::vector<float> samples = RecordSound(0.2f);
    // Compares the sound with a cosine and a sine of the frequency, so that its phase does not
    // matter. Samples alternate between left and right, hence the steps of two and the i / 2 for
    // the time.
    Vector2 in, across;
    for (size_t i = 0; i + 1 < samples.size(); i += 2)
    {
        const float angle = 2 * Pi * frequency * float(i / 2) / 44100;
        in += Vector2(samples[i], samples[i + 1]) * std::cos(angle);
        across += Vector2(samples[i], samples[i + 1]) * std::sin(angle);
    }
    // Scales the sum back to the amplitude: 0.2 s are 8820 pairs or 17640 samples, a sine of 0.5
    // adds up to 0.5 * 8820 / 2 = 2205, and 2205 * 4 / 17640 is 0.5 again.
    return Vector2(std::hypot(in.x, across.x), std::hypot(in.y, across.y)) * (4.0f / float(samples.size()));
}

struct Recording
{
    Recording() { StartSound(SoundBackend::Recording); }
    ~Recording()
    {
        // Bus and listener are global and would otherwise carry over into the next test.
        Bus("bus:/StudioTest") = {};
        SetListener({}, Quaternion(), {});
        StopSound();
    }
};

// Folders with one clip of 440 Hz and an event that plays it.
struct Studio
{
    // Tests declare a Studio before their Recording, so the sound is stopped first, then the old
    // folders are set again, and this folder goes last.
    TemporaryFolder folder;
    Folders before = GetFolders();

    Studio()
    {
        SetFolders({folder / "content", folder / "made", folder / "data"});
        std::filesystem::create_directories(folder / "content/Sounds/Events");
        // With RPM at 1000 the volume is 0.5 and the pitch 1, so 440 Hz are heard; at 2000 the
        // volume is 1 and the pitch 2, which gives 880 Hz twice as loud. World fades the layer
        // from full at 0 to nothing at 1.
        std::ofstream(folder / "content/Sounds/Events/StudioTest.json") << R"({
            "bus": "bus:/StudioTest/Inner", "inWorld": false, "fadeOut": 0.5, "parameters": {"RPM": 1000},
            "layers": [{"clip": "Sounds/StudioTest", "loop": true,
                        "volumeBy": [{"parameter": "RPM", "points": [[1000, 0.5], [2000, 1]]}, {"parameter": "World", "points": [[0, 1], [1, 0]]}],
                        "pitchBy": [{"parameter": "RPM", "points": [[0, 0], [2000, 2]]}]}]})";
        std::ofstream wav(folder / "content/Sounds/StudioTest.wav", std::ios::binary);
        const std::shared_ptr<SoundClip> clip = Sine(440, 0.5f);
        // The head of a WAV file: half a second is 22050 samples or 44100 bytes, and the 36 more
        // are what follows the first size before the samples: 4 for WAVE, 24 for the format and 8
        // for the head of the data. The numbers in kind are PCM and one channel, those in bits 2
        // bytes and 16 bits a sample.
        const uint32_t size = uint32_t(clip->samples.size() * 2), whole = size + 36, rate = 44100, bytes = 88200, format = 16;
        const uint16_t kind[2] = {1, 1}, bits[2] = {2, 16};
        const auto put = [&](const void* data, size_t count) { wav.write(static_cast<const char*>(data), std::streamsize(count)); };
        wav << "RIFF";
        put(&whole, 4);
        wav << "WAVEfmt ";
        put(&format, 4);
        put(kind, 4);
        put(&rate, 4);
        put(&bytes, 4);
        put(bits, 4);
        wav << "data";
        put(&size, 4);
        put(clip->samples.data(), size);
    }
    ~Studio() { SetFolders(before); }
};
}

TEST_CASE("a minimised game is silent, and heard again when it comes back")
{
    Recording recording;
    REQUIRE(OpenWindow({.width = 64, .height = 64, .offscreen = true}));
    const uint32_t voice = AddVoice(Sine(440, 5), {.loop = true});
    const auto loudnessAfter = [](SDL_WindowEventID change)
    {
        // Goes through SDL's own queue, so the test takes the same way as a real change of the
        // window.
        SDL_Event event{.window = {.type = SDL_WINDOWEVENT, .event = Uint8(change)}};
        SDL_PushEvent(&event);
        ReadWindowEvents();
        return Loudness(440).x;
    };
    // A window that only loses the focus must stay audible; this loudness is also the measure for
    // the return.
    const float before = loudnessAfter(SDL_WINDOWEVENT_FOCUS_LOST);
    CHECK(before > 0.05f);
    CHECK(loudnessAfter(SDL_WINDOWEVENT_MINIMIZED) < 0.001f);
    CHECK(loudnessAfter(SDL_WINDOWEVENT_RESTORED) == doctest::Approx(before).epsilon(0.05));
    RemoveVoice(voice);
    CloseWindow();
}

TEST_CASE("an event follows its parameters, global ones and its buses")
{
    Studio studio;
    Recording recording;
    CHECK(!SoundEvent::Create("event:/Missing"));
    CHECK(!SoundEvent::Create("event:/../../secrets"));
    const std::shared_ptr<SoundEvent> event = SoundEvent::Create("event:/StudioTest");
    REQUIRE(event);
    event->Start();
    // Start alone does not make it play; the state moves on in UpdateSound, which Loudness calls.
    CHECK(event->State() == PlaybackState::Starting);
    const float quiet = Loudness(440).x;
    CHECK(quiet > 0.05f);
    CHECK(event->State() == PlaybackState::Playing);

    event->SetParameter("RPM", 2000);
    event->SetParameter("Unknown", 1);
    // The volume curve goes from 0.5 to 1 and the pitch doubles, so the sound moves to 880 Hz and
    // little may remain at 440. The unknown parameter must change nothing.
    CHECK(Loudness(880).x == doctest::Approx(2 * quiet).epsilon(0.05));
    CHECK(Loudness(440).x < 0.1f * quiet);

    SetGlobalSoundParameter("World", 0.5f);
    // World at 0.5 halves the layer: 2 * quiet * 0.5 is quiet.
    CHECK(Loudness(880).x == doctest::Approx(quiet).epsilon(0.05));
    // Back to 0, where World leaves the volume whole; the checks below and the next tests count on
    // that.
    SetGlobalSoundParameter("World", 0);
    Bus("bus:/StudioTest").volume = 0.25f;
    // The event sits in the bus Inner, so the volume of the bus around it counts too: 2 * quiet *
    // 0.25 is half of quiet.
    CHECK(Loudness(880).x == doctest::Approx(0.5f * quiet).epsilon(0.05));
    Bus("bus:/StudioTest/Inner").mute = true;
    CHECK(Loudness(880).x < 0.001f);
    Bus("bus:/StudioTest/Inner").mute = false;

    PauseSounds(true);
    CHECK(Loudness(880).x < 0.001f);
    PauseSounds(false);
    CHECK(Loudness(880).x == doctest::Approx(0.5f * quiet).epsilon(0.05));

    event->Stop(StopMode::FadeOut);
    UpdateSound();
    CHECK(event->State() == PlaybackState::Stopping);
    // Longer than the event's fade of 0.5 s, so the next update finds it at its end.
    RecordSound(0.6f);
    UpdateSound();
    CHECK(event->State() == PlaybackState::Stopped);
    CHECK(HeardVoices() == 0);
}

TEST_CASE("an endless event that nobody holds fades away")
{
    Studio studio;
    Recording recording;
    std::shared_ptr<SoundEvent> event = SoundEvent::Create("event:/StudioTest");
    event->Start();
    const float held = Loudness(440).x;
    CHECK(held > 0.05f);
    event.reset();
    // A call of Loudness takes 0.3 s and measures the last 0.2 of them, so this one hears the
    // middle of the 0.5 s fade. The next call runs past its end, and the one after that must hear
    // nothing.
    const float fading = Loudness(440).x;
    CHECK(fading > 0.001f);
    CHECK(fading < 0.9f * held);
    Loudness(440);
    CHECK(Loudness(440).x < 0.001f);
}

TEST_CASE("a sound in the world comes from where it is")
{
    Recording recording;
    // The x axis points right and z ahead, and louder is 1 for the right ear and -1 for the left.
    // A listener turned by 90 degrees to the right has what lies along z on the left.
    const struct { const char* name; Vector3 place; float yaw; int louder; } cases[] = {
        {"on the right", {20, 0, 0}, 0, 1},
        {"on the left", {-20, 0, 0}, 0, -1},
        {"ahead, listener turned right", {0, 0, 20}, 90, -1},
        {"behind, listener turned right", {0, 0, -20}, 90, 1},
        {"in the next lane", {3.7f, -2, 0}, 0, 1},
    };
    for (const auto& c : cases)
    {
        INFO(c.name);
        SetListener({}, Euler(0, c.yaw, 0), {});
        const uint32_t voice = AddVoice(Sine(440, 1), {.loop = true, .place = SoundPlace{.position = c.place, .minDistance = 9}});
        const Vector2 heard = Loudness(440);
        CHECK(heard.x + heard.y > 0.01f);
        // The expected side must lead by more than 0.3 of the sum: 0.1 on the left and 0.2 on the
        // right pass with 0.1 against 0.09.
        CHECK((heard.y - heard.x) * float(c.louder) > 0.3f * (heard.x + heard.y));
        RemoveVoice(voice);
        UpdateSound();
    }
}

TEST_CASE("below a roof a sound comes back")
{
    Recording recording;
    for (const bool isBelowRoof : {false, true})
    {
        SetListener({}, Quaternion(), {}, false, isBelowRoof);
        Loudness(440);
        // The clip lasts 0.2 s and the next call of Loudness takes 0.3, so the one after it can
        // hear only what comes back from the roof. The open sky has its turn first, so no echo of
        // the other case can reach it.
        AddVoice(Sine(440, 0.2f), {.place = SoundPlace{.position = {0, 0, 2}}});
        Loudness(440);
        CHECK((Loudness(440).x > 0.003f) == isBelowRoof);
    }
}

TEST_CASE("of too many sounds the important and loud ones are heard, and the others come back")
{
    Recording recording;
    std::vector<uint32_t> crowd;
    // Each voice is a little louder than the one before, and there are 8 more than can be heard,
    // so the first in the crowd must go without a source, which is 0.
    for (int i = 0; i < mostHeardVoices + 8; ++i)
        crowd.push_back(AddVoice(Sine(300, 0.5f), {.volume = 0.01f + 0.0001f * float(i), .loop = true}));
    UpdateSound();
    CHECK(HeardVoices() == mostHeardVoices);
    CHECK(FindVoice(crowd.front())->source == 0);
    CHECK(FindVoice(crowd.back())->source != 0);

    // Quieter than all of the crowd, so only its priority can win it a source.
    const uint32_t horn = AddVoice(Sine(1000, 0.1f), {.volume = 0.005f, .priority = 10});
    UpdateSound();
    CHECK(HeardVoices() == mostHeardVoices);
    CHECK(FindVoice(horn)->source != 0);
    // The horn lasts 0.1 s; the update after it must notice the end and drop the voice.
    RecordSound(0.2f);
    UpdateSound();
    CHECK(!FindVoice(horn));

    // Leaves the ten quietest, among them those that had no source; now there is room for each of
    // them.
    for (size_t i = 10; i < crowd.size(); ++i)
        RemoveVoice(crowd[i]);
    UpdateSound();
    CHECK(HeardVoices() == 10);
    CHECK(FindVoice(crowd.front())->source != 0);
    for (const uint32_t voice : crowd)
        RemoveVoice(voice);
    UpdateSound();
}

TEST_CASE("without a sound card sounds take their time all the same")
{
    FakeClocks clocks;
    Time::UseClocks(&clocks);
    StartSound(SoundBackend::None);
    const auto frame = [&](double seconds)
    {
        // The order matters: the clock moves, BeginFrame takes the new time, and only then can
        // UpdateSound see how much has passed.
        clocks.Advance(seconds);
        Time::BeginFrame();
        UpdateSound();
    };
    frame(0.1);
    // At half the pitch 0.25 s of samples last 0.5 s. After five frames of 0.1 s the voice must
    // still be there, and after 0.11 s more it must be gone.
    const uint32_t voice = AddVoice(Sine(440, 0.25f), {.pitch = 0.5f});
    frame(0.1);
    frame(0.1);
    frame(0.1);
    frame(0.1);
    frame(0.1);
    CHECK(FindVoice(voice));
    frame(0.11);
    CHECK(!FindVoice(voice));
    // The clocks end with this test, so nobody may go on using them.
    Time::UseClocks(nullptr);
}

TEST_CASE("no clip is cut off, and loops have no seam")
{
    int clips = 0;
    for (const auto& entry : std::filesystem::recursive_directory_iterator(GetFolders().made / "Sounds"))
    {
        if (entry.path().extension() != ".wav")
            continue;
        INFO(entry.path().filename().string());
        int rate = 0;
        const std::optional<std::vector<int16_t>> samples = ReadWav(ReadFile(entry.path()).value(), rate);
        REQUIRE(samples);
        ++clips;
        int peak = 0, steepest = 0;
        for (size_t i = 1; i < samples->size(); ++i)
        {
            peak = std::max(peak, std::abs((*samples)[i]));
            // A loop goes from the last sample to the first, and that step may be no greater than
            // the steepest one inside the clip.
            steepest = std::max(steepest, std::abs((*samples)[i] - (*samples)[i - 1]));
        }
        CHECK(peak > 3000);
        // Below the limit of 32767, where a wave that is too loud would be cut flat.
        CHECK(peak < 32000);
        CHECK(std::abs(samples->front() - samples->back()) <= steepest);   // a note ends in silence, where it began
    }
    // Without this the test would pass on a folder with no clips.
    CHECK(clips > 10);
}

TEST_CASE("a loop that starts, pauses or stops does not click")
{
    Recording recording;
    auto hum = Sine(50, 1);
    // A cycle of 50 Hz has 882 samples, so 220 are a quarter of it. Starting there without a fade
    // would jump at once to about half of full volume.
    std::ranges::rotate(hum->samples, hum->samples.begin() + 220);     // it begins at its crest
    std::vector<float> heard;
    const auto listen = [&]
    {
        for (int i = 0; i < 10; ++i)
        {
            UpdateSound();
            std::ranges::copy(RecordSound(0.02f), std::back_inserter(heard));
        }
    };
    listen();
    const uint32_t voice = AddVoice(hum, {.loop = true});
    listen();
    for (const bool paused : {true, false})
    {
        PauseSounds(paused);
        listen();
    }
    RemoveVoice(voice);
    listen();
    float steepest = 0;
    // Two back is the sample before on the same side. A steady hum of this volume moves by at most
    // 0.49 * 2 * Pi * 50 / 44100, about 0.0035, so a step of 0.01 is a click.
    for (size_t i = 2; i < heard.size(); ++i)
        steepest = std::max(steepest, std::abs(heard[i] - heard[i - 2]));
    CHECK(std::ranges::max(heard) > 0.2f);
    CHECK(steepest < 0.01f);
}

// OpenAL reads its settings once, so what needs others runs in a process of its own. Gives its log.
static std::string PassAlone(std::string_view test, std::string_view environment = {})
{
    const TemporaryFolder folder;
    // The link is resolved here, since inside the command it would lead to another program. The
    // tests run this way are marked to be skipped, hence --no-skip, and timeout ends one that
    // hangs with a result other than 0.
    const std::string command = fmt::format("{} timeout 20 '{}' --no-skip --test-case='{}' >'{}' 2>&1", environment,
                                            std::filesystem::read_symlink("/proc/self/exe").string(), test, (folder / "log").string());
    const int result = std::system(command.c_str());
    const std::string log = ReadFile(folder / "log").value_or("");
    CHECK_MESSAGE(result == 0, log);
    return log;
}

namespace
{
struct Speakers
{
    FakeClocks clocks;

    Speakers()
    {
        Time::UseClocks(&clocks);
        StartSound(SoundBackend::Speakers);
    }

    ~Speakers()
    {
        StopSound();
        Time::UseClocks(nullptr);
    }

    // Gives true if the device came or went as asked. Each turn waits 2 ms of real time for the
    // card and moves the fake clock by step, so 600 turns with a step of 1 are ten minutes for the
    // program and little more than a second for the test.
    bool RunUntil(bool hasDevice, double step, int frames = 5000)
    {
        for (int i = 0; i < frames && HasSoundDevice() != hasDevice; ++i)
        {
            std::this_thread::sleep_for(std::chrono::milliseconds(2));     // cards are opened on the side
            clocks.Advance(step);
            Time::BeginFrame();
            UpdateSound();
        }
        return HasSoundDevice() == hasDevice;
    }
};
}

// Its card is a file that takes no more bytes.
TEST_CASE("with a card that fails" * doctest::skip())
{
    Speakers speakers;
    const uint32_t voice = AddVoice(Sine(440, 1), {.loop = true});
    REQUIRE(speakers.RunUntil(true, 0));
    CHECK(speakers.RunUntil(false, 0.02));
    // The voice loops, so it cannot have ended by itself; losing the card must not remove it.
    CHECK(FindVoice(voice));
    CHECK(speakers.RunUntil(true, 0.1));
}

TEST_CASE("a sound card that is lost is found again, and what was playing goes on")
{
    const TemporaryFolder folder;
    // This file can be opened but refuses each write, so the card is found at first and fails as
    // soon as sound is written to it.
    std::ofstream(folder / "card.conf") << "[wave]\nfile=/dev/full\n";
    const std::string log = PassAlone("with a card that fails", fmt::format("ALSOFT_DRIVERS=wave ALSOFT_CONF='{}'", (folder / "card.conf").string()));
    CHECK(log.find("The sound card has gone") != log.npos);
}

// Its card is a file in a folder that is missing.
TEST_CASE("with a card that comes late" * doctest::skip())
{
    const TemporaryFolder folder;
    std::ofstream(folder / "card.conf") << "[wave]\nfile=" << (folder / "late/card").string() << "\n";
    // Must come before the sound starts, as OpenAL would not look at it later.
    setenv("ALSOFT_CONF", (folder / "card.conf").c_str(), 1);
    Speakers speakers;
    CHECK_FALSE(speakers.RunUntil(true, 1, 600));
    std::filesystem::create_directory(folder / "late");
    CHECK(speakers.RunUntil(true, 1));
}

TEST_CASE("a sound card that comes ten minutes late is found")
{
    PassAlone("with a card that comes late", "ALSOFT_DRIVERS=wave");
}

// It must end while its sound server still keeps it waiting.
TEST_CASE("with a sound server that never answers" * doctest::skip())
{
    const double begin = Time::RealTime();
    StartSound(SoundBackend::Speakers);
    UpdateSound();
    // The card is opened on the side, so neither the start nor the first update may wait for the
    // server.
    CHECK(Time::RealTime() - begin < 0.5);
    std::this_thread::sleep_for(std::chrono::milliseconds(300));
    UpdateSound();
    StopSound();
    CHECK(Time::RealTime() - begin < 2.5);
}

TEST_CASE("a sound server that hangs holds up neither the start nor the end")
{
    const TemporaryFolder folder;
    const std::string path = (folder / "server").string();
    sockaddr_un address{.sun_family = AF_UNIX};
    // The rest of the address is zero, and one byte is left free so that the path keeps its
    // closing zero.
    path.copy(address.sun_path, sizeof address.sun_path - 1);
    const int server = socket(AF_UNIX, SOCK_STREAM, 0);        // takes calls, and says nothing
    REQUIRE(bind(server, reinterpret_cast<const sockaddr*>(&address), sizeof address) == 0);
    // The system itself completes connections to a listening socket, so the client gets through
    // and then waits for an answer, as nobody here accepts or writes.
    REQUIRE(listen(server, 5) == 0);
    PassAlone("with a sound server that never answers", fmt::format("ALSOFT_DRIVERS=pulse PULSE_SERVER='unix:{}'", path));
    close(server);
}
