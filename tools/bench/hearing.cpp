// What the player's car sounds like, in numbers: run it before and after you change a sound.
//
//     bench_hearing Vanta                   its levels by speed, ground and grip, its hits, and how all engines' loops fade over
//     bench_hearing Pico 500001 500003      the longest note that it holds in these races
//     bench_hearing Vanta lap 500002        whether one who closes his eyes can tell what happens to a clumsy driver there
//     bench_hearing Vanta balance 500002    how loud engines, the rest of the world and the music are there, and the menus
//     bench_hearing Vanta passing 500002    how far cars that pass stand out there, and whether on their side
//
// Levels are dB below full scale, without music but in a balance.
#include "../../tests/carmodel/RoadTest.h"
#include "../../tests/driving/TestRace.h"
#include "../../tests/race/WholeRace.h"
#include "audio/Audio.h"
#include "audio/CarSounds.h"
#include "audio/EngineSounds.h"
#include "driving/CollisionResponses.h"
#include "driving/DrivingEvents.h"
#include "engine/sound/Sound.h"
#include "engine/sound/Voices.h"
#include "race/StandInDriver.h"
#include "vehicle/Surfaces.h"
#include <complex>
#include <numeric>

namespace
{
using Stereo = std::vector<float>;
constexpr float kmh = 1 / 3.6f;                        // m/s

// For amplitudes, not powers: 0.5 is -6 dB. Silence ends at -100 dB instead of minus infinity.
float Decibels(float level) { return 20 * std::log10(std::max(level, 1e-5f)); }
// The root of the mean square over both channels together. An empty span counts as silence, -100
// dB.
float LevelOf(std::span<const float> heard)
{
    const float sum = std::inner_product(heard.begin(), heard.end(), heard.begin(), 0.0f);
    return Decibels(std::sqrt(sum / float(std::max<size_t>(heard.size(), 1))));
}
float LevelAt(const Stereo& heard, float from, float to)               // seconds
{
    // Twice the frame's number, so a cut falls between left and right pairs. Times before the
    // start or after the end are moved to it, and a stretch wholly outside is empty.
    const auto sample = [&](float time) { return std::min(2 * size_t(std::max(time, 0.0f) * recordingRate), heard.size()); };
    return LevelOf(std::span(heard).subspan(sample(from), sample(to) - sample(from)));
}

// Power by frequency, of the first `window` samples.
constexpr size_t longWindow = 16384;                   // tells frequencies apart that differ by 2.7 Hz
// A fast Fourier transform in place. The window must be a power of two and the span must hold two
// samples for each of its steps. Element i of the result belongs to the frequency i *
// recordingRate / window.
std::vector<float> Spectrum(std::span<const float> stereo, size_t window = longWindow)
{
    std::vector<std::complex<float>> wave(window);
    for (size_t i = 0; i < window; ++i)
    {
        // The butterflies below expect their input in the order of reversed bits: in a window of
        // 8, sample 3 (011) goes to place 6 (110).
        size_t reversed = 0;
        for (size_t bit = 1; bit < window; bit *= 2)
            reversed = 2 * reversed + (i & bit ? 1 : 0);
        // Fades the window in and out, as its hard edges would smear each tone over the whole
        // spectrum. The square of 1 - cos has a mean of 1.5, and 0.8165 is the root of 1 / 1.5.
        const float fade = 0.8165f * (1 - std::cos(2 * Pi * float(i) / float(window)));    // keeps the mean power
        // The mean of both channels, so what is opposite in them cancels out.
        wave[reversed] = fade * (stereo[2 * i] + stereo[2 * i + 1]) / 2;
    }
    // Each round joins pairs of finished transforms of length half into one of twice that length,
    // until a single one fills the window.
    for (size_t half = 1; half < window; half *= 2)
        for (size_t i = 0; i < half; ++i)
        {
            const std::complex<float> turn = std::polar(1.0f, -Pi * float(i) / float(half));
            for (size_t at = i; at < window; at += 2 * half)
            {
                const std::complex<float> other = turn * wave[at + half];
                wave[at + half] = wave[at] - other;
                wave[at] += other;
            }
        }
    std::vector<float> power(window / 2);
    // A real signal has the same power in the mirrored upper half, which is left out, hence the 2.
    // The sum over all elements is the mean power: about 0.5 for a tone of full scale.
    for (size_t i = 0; i < power.size(); ++i)
        power[i] = 2 * std::norm(wave[i] / float(window));
    return power;
}
// The nearest element for a frequency. It has to lie below half the window to be used as an index
// into a spectrum.
size_t Bin(float frequency, size_t window = longWindow) { return size_t(frequency * float(window) / recordingRate + 0.5f); }

float BandOf(const Stereo& heard, float low, float high)               // Hz
{
    double sum = 0;
    int windows = 0;
    // The windows overlap by half, since longWindow samples are half of a stereo window; what one
    // fades out is in the middle of the next. A recording shorter than one window gives -100 dB.
    for (size_t at = 0; at + 2 * longWindow <= heard.size(); at += longWindow, ++windows)
    {
        const std::vector<float> power = Spectrum(std::span(heard).subspan(at));
        sum = std::accumulate(power.begin() + long(Bin(low)), power.begin() + long(Bin(high)), sum);
    }
    return Decibels(float(std::sqrt(sum / std::max(windows, 1))));
}

// The note that stands out most, in semitones; octaves count as the same one. None where noise drowns all notes.
std::optional<float> NoteOf(std::span<const float> stereo)
{
    const std::vector<float> power = Spectrum(stereo);
    const float whole = std::accumulate(power.begin() + long(Bin(60)), power.begin() + long(Bin(4000)), 0.0f);
    float most = 0, strongest = 0, note = 0;
    // Tries base notes from 60 Hz up to almost 480 Hz in quarters of a semitone. The eighth
    // harmonic of the highest one stays below the 4000 Hz at which the whole is cut off.
    for (float semitone = 0; semitone < 36; semitone += 0.25f)
    {
        const float frequency = 60 * std::exp2(semitone / 12);
        float sum = 0, tones = 0;
        for (int harmonic = 1; harmonic <= 8; ++harmonic)
        {
            const size_t bin = Bin(frequency * float(harmonic));
            // The fade of the window spreads a tone over the neighbouring elements, so these are
            // taken along.
            const float tone = power[bin - 1] + power[bin] + power[bin + 1];
            // Roots favour a note with many harmonics over a single strong tone: four of power
            // 0.25 count 2, one of power 1 counts 1. The plain sum is kept beside it for the share
            // of the whole.
            sum += std::sqrt(tone);
            tones += tone;
        }
        if (sum > most)
            std::tie(most, strongest, note) = std::tuple(sum, tones, std::fmod(semitone, 12.0f));
    }
    constexpr float audible = 0.25f;                   // share of all that is heard
    return strongest > audible * whole ? std::optional(note) : std::nullopt;
}

// Both in seconds; end is where the last window of the note begins, counted from the start of the
// recording.
struct HeldNote
{
    float seconds = 0, end = 0;
};

// Takes the note of a window every quarter of a second, then tries 48 lower bounds for a band of
// two semitones and keeps the longest run that stays within one.
HeldNote LongestNote(const Stereo& heard)              // within two semitones
{
    constexpr float interval = 0.25f;                  // seconds
    std::vector<std::optional<float>> notes;
    for (size_t at = 0; at + 2 * longWindow <= heard.size(); at += 2 * size_t(interval * recordingRate))
        notes.push_back(NoteOf(std::span(heard).subspan(at)));
    constexpr int shortest = 2;                        // intervals: another sound that covers it for so long does not end it
    HeldNote longest;
    for (float lowest = 0; lowest < 12; lowest += 0.25f)
        for (size_t i = 0, start = 0, covered = 0; i < notes.size(); ++i)
        {
            // Counted round the octave, so the band may cross its end: with a lowest of 11, a note
            // of 0.5 lies 1.5 above it and is held, while 10.5 lies 11.5 above and is not.
            const bool isHeld = notes[i] && std::fmod(*notes[i] - lowest + 12, 12.0f) <= 2;
            covered = isHeld ? 0 : covered + 1;
            // Up to two missing intervals are bridged and counted in: held at 0 and 1, missing at
            // 2 and 3 and held at 4 makes 1.25 s. A third one starts the run afresh.
            if (covered > shortest)
                start = i + 1;
            if (const float seconds = float(i + 1 - start) * interval; isHeld && seconds > longest.seconds)
                longest = {seconds, float(i) * interval};
        }
    return longest;
}

enum class Stem { All, Engine, Road, Music };
// Leaves one group of sounds audible by muting the others. The mutes stay until the next call, so
// whoever picks a stem goes back to All afterwards. The music bus is not touched here; RecordRace
// sets it.
void HearOnly(Stem stem)
{
    Bus(SoundManagerFmod::EngineBus).mute = stem == Stem::Road || stem == Stem::Music;
    for (const std::string_view bus : {SoundManagerFmod::FxBus, std::string_view("mixer:")})
        Bus(bus).mute = stem == Stem::Engine || stem == Stem::Music;
}

// The player's car on level ground without an end.
struct Ride
{
    static constexpr float start = 20;                 // metres from the ground's edge

    // The order of these members matters: the world comes first, then its ground is replaced, then
    // the car is set on it, and car refers to what player has made.
    TestRace world{1000};
    SceneObject& ground;
    PlayerCar& player;
    Car& car = *player.baseCar->car;

    // The first second is recorded and thrown away, so that the settling of the car and the start
    // of its sounds are not measured.
    Ride(int carId, float speed) : ground(MakeWideGround()), player(MakePlayer(carId, speed)) { Record(1, [&] { Hold(speed); }); }

    static SceneObject& MakeWideGround()
    {
        Destroy(*FindObject("ground"));
        FreeDestroyed();
        SceneObject& ground = MakeGround(1200, 1200, 30, {0, 0, 600});
        ground.Add<REZOSurface>().SetTemplate("asphalt");
        return ground;
    }

    // A model is made just to read its description and name, both copied before it is destroyed.
    // The car that drives is built by the world from that description.
    PlayerCar& MakePlayer(int carId, float speed)
    {
        SceneObject& model = CarFactory::CreatePlayerCar(carId)->object();
        const CarDesc desc = model.Get<CarUpgradeInfo>()->minUpgrade.rezoDesc;
        const std::string name = model.name;
        Destroy(model);
        FreeDestroyed();
        PlayerCar& made = world.AddRacer<PlayerCar>(0, start, speed, desc);
        made.object().name = name;
        made.baseCar->car->SetGearShifting(GearShiftType::Auto);
        AddCarSounds(made.object(), CarSoundRole::Player);
        return made;
    }

    // Sets the speed outright but keeps the vertical part, so that the car still moves on its
    // springs. The throttle is fully open, so the engine is heard under load.
    void Hold(float speed)
    {
        RigidBody& body = *car.getRigidbody();
        body.SetVelocity({0, body.velocity().y, speed});
        car.SetAccelerate(1);
    }

    // Calls drive before every step, then records as much sound as the step lasted, so that a time
    // in the drive is also a place in the recording.
    Stereo Record(float seconds, const std::function<void()>& drive)
    {
        Stereo heard;
        for (float time = 0; time < seconds; time += Time::FixedStep)
        {
            drive();
            world.Step();
            const Transform& body = car.transform();
            // The ears follow the car after it has moved, 6 m behind and 2 m above it. They get
            // its velocity, so that the two do not move against each other.
            SetListener(body.position() - body.forward() * 6.0f + Up * 2.0f, body.rotation(), car.getRigidbody()->velocity());
            UpdateSound();
            std::ranges::copy(RecordSound(Time::FixedStep), std::back_inserter(heard));
        }
        return heard;
    }
};

void PrintSpeeds(int carId)
{
    fmt::print("km/h  engine  road and wind  of it below 250 Hz, to 2 kHz, above\n");
    for (const float speed : {70.0f, 110.0f, 150.0f, 190.0f, 250.0f, 330.0f})
    {
        Ride ride(carId, speed * kmh);
        HearOnly(Stem::Engine);
        const Stereo engine = ride.Record(1.5f, [&] { ride.Hold(speed * kmh); });
        HearOnly(Stem::Road);
        // Thrown away, so that the change from one stem to the other is not part of the level.
        ride.Record(0.2f, [&] { ride.Hold(speed * kmh); });
        const Stereo road = ride.Record(1.5f, [&] { ride.Hold(speed * kmh); });
        HearOnly(Stem::All);
        fmt::print("{:4.0f} {:7.1f} {:14.1f} {:19.1f} {:9.1f} {:6.1f}\n", speed, LevelOf(engine), LevelOf(road),
                   BandOf(road, 20, 250), BandOf(road, 250, 2000), BandOf(road, 2000, 20000));
    }
}

void PrintGrounds(int carId)
{
    fmt::print("\nroad and wind on    50 km/h  100  200\n");
    for (const REZOSurfaceTemplate& surface : RezoSurfaceManager::GetAll())
    {
        fmt::print("{:16}", surface.name);
        for (const float speed : {50.0f, 100.0f, 200.0f})
        {
            // A new ride for every figure, so that nothing carries over from the speed or ground
            // before. It has its first second on asphalt, and only then gets the surface to be
            // measured.
            Ride ride(carId, speed * kmh);
            ride.ground.Get<REZOSurface>()->SetTemplate(surface.name);
            HearOnly(Stem::Road);
            // Time for the sound to change over to the new ground before it is measured.
            ride.Record(0.3f, [&] { ride.Hold(speed * kmh); });
            fmt::print("{:8.1f}", LevelOf(ride.Record(1, [&] { ride.Hold(speed * kmh); })));
            HearOnly(Stem::All);
        }
        fmt::print("\n");
    }
}

// Ever harder into a bend at 100 km/h, and at last with the handbrake.
void PrintGrip(int carId)
{
    fmt::print("\nin a bend, g   squeal (700 to 2500 Hz)\n");
    // One ride for all steps, so that each second goes on from the steering and slip of the one
    // before.
    Ride ride(carId, 100 * kmh);
    HearOnly(Stem::Road);
    constexpr int steps = 10;
    // 0 to 10 turn the wheel from straight ahead to full lock in tenths; 11 stays at full lock and
    // pulls the handbrake.
    for (int i = 0; i <= steps + 1; ++i)
    {
        float sideways = 0;
        const Stereo heard = ride.Record(1, [&]
        {
            RigidBody& body = *ride.car.getRigidbody();
            const float speed = Length(body.velocity());
            ride.car.SetSteer(float(std::min(i, steps)) / steps, true, Time::FixedStep);
            // Holds about 100 km/h without braking: full throttle from 2 m/s below it, none at or
            // above it.
            ride.car.SetAccelerate(Clamp01(0.5f * (100 * kmh - speed)));
            ride.car.SetHandbrake(i > steps ? 1 : 0);
            // Turning rate times speed is the sideways acceleration. Weighted by the step and
            // summed over one second it becomes the mean: 0.3 rad/s at 27.8 m/s makes 0.85 g.
            sideways += std::abs(body.angularVelocity().y) * speed * Time::FixedStep / 9.81f;
        });
        fmt::print("{:12.2f} {:8.1f}{}\n", sideways, BandOf(heard, 700, 2500), i > steps ? "  sliding" : "");
    }
    HearOnly(Stem::All);
}

void PrintHits(int carId)
{
    fmt::print("\na hit at km/h    lifts the next 0.2 s by   to a peak of\n");
    // The angle lies between the car's way and the wall: 90 is straight into it, 4 almost along
    // it.
    const struct { float speed, angle; const char* name; } hits[] = {
        {30, 90, "head-on"}, {70, 90, "head-on"}, {140, 90, "head-on"}, {234, 90, "head-on"}, {140, 4, "along a rail"}};
    for (const auto& hit : hits)
    {
        Ride ride(carId, hit.speed * kmh);
        SceneObject& wall = NewObject("wall");
        // One second's way and 10 m more, which leaves time before the hit to compare with. At 30
        // km/h these 18.3 m take at most 2.2 s, still within the 2.5 s recorded.
        const Vector3 ahead(1, 1, hit.speed * kmh + 10);
        wall.transform().SetPose(ride.car.transform().position() + ahead, Euler(0, 90 - hit.angle, 0));
        wall.Add<BoxCollider>().size = {30, 3, 0.5f};
        float time = 0, touched = 0;
        const Subscription contact = ride.player.baseCar->CollisionEnterEvent.Subscribe([&](const Collision&)
        {
            // Keeps the first contact and ignores those that follow; 0 stands for none yet.
            touched = touched > 0 ? touched : time;
        });
        const Stereo heard = ride.Record(2.5f, [&]
        {
            time += Time::FixedStep;
            // The speed is held up to the contact only. From there on the car is left to the
            // physics, or it would be pushed on into the wall.
            if (touched == 0)
                ride.Hold(hit.speed * kmh);
        });
        const float peak = std::max(std::ranges::max(heard), -std::ranges::min(heard));
        // The 0.2 s after the contact against the half second before it, which is the steady
        // drive.
        const float rise = LevelAt(heard, touched, touched + 0.2f) - LevelAt(heard, touched - 0.5f, touched);
        fmt::print("{:13.0f} {:22.1f} dB {:14.2f}  {}\n", hit.speed, rise, peak, touched > 0 ? hit.name : "MISSED");
    }
}

// Between two loops of an engine, against the mean of both.
void PrintSeams()
{
    fmt::print("\nwhere two loops of an engine fade over: worst, dB\n");
    for (const PlayerCarMetaVask* record : CarsOfThePriceList())
    {
        const std::string own = fmt::format("event:/GameEvents/Cars/{}/Engine", record->prefabName);
        const std::shared_ptr<SoundEvent> engine = SoundEvent::Create(
            FMODBaseScript::ResolveEventLink(own, FMODCarEngineSound::DefaultEngineEvent));
        engine->SetParameter("Load", 1);
        engine->SetPlace({}, {});
        SetListener({}, Quaternion(), {});
        // The level at a fixed engine speed, from 50 steps of sound. The first 5 are dropped, so
        // that the start of the event does not count.
        const auto levelAt = [&](float rpm)
        {
            engine->SetParameter("RPM", rpm);
            engine->Start();                           // as in a shift: its loops begin in step, and drift apart in some seconds
            Stereo heard;
            for (int i = 0; i < 50; ++i)
            {
                UpdateSound();
                const Stereo next = RecordSound(Time::FixedStep);
                if (i >= 5)
                    heard.insert(heard.end(), next.begin(), next.end());
            }
            return LevelOf(heard);
        };
        float worst = 0, worstAt = 0;
        const std::vector<int>& madeAt = engine->asset().layers.front().madeAt;
        for (size_t i = 0; i + 1 < madeAt.size(); ++i)
        {
            const float low = float(madeAt[i]), high = float(madeAt[i + 1]);
            // Two points towards the ends of the gap give the usual level, and five between them
            // are held against it. For loops made at 2000 and 4000 rpm these are 2200 and 3600,
            // and then 2600 to 3200. As worst begins at 0, drops are reported and rises are not.
            const float around = (levelAt(Lerp(low, high, 0.1f)) + levelAt(Lerp(low, high, 0.8f))) / 2;
            for (const float share : {0.3f, 0.4f, 0.45f, 0.5f, 0.6f})
                if (const float rpm = Lerp(low, high, share), change = levelAt(rpm) - around; change < worst)
                    std::tie(worst, worstAt) = std::pair(change, rpm);
        }
        // Ends at once, so that this engine does not sound into the recording of the next one.
        engine->Stop(StopMode::Immediate);
        fmt::print("{:12} {:5.1f} at {:.0f} rpm\n", record->prefabName, worst, worstAt);
    }
}

// A race as the player hears it, without music unless that is asked for.
Stereo RecordRace(WholeRace& run, const std::function<void(float time)>& watch, bool withMusic = false)   // seconds of the recording
{
    StartSound(SoundBackend::Recording);
    Stereo heard;
    // Ends with the race, or after 150 s of it for one who does not arrive.
    while (!run.race().raceEnded() && run.race().raceTime() < 150)
    {
        // Set again before every step, so that it holds even if the game changes the bus in
        // between.
        Bus(SoundManagerFmod::MusicBus).mute = !withMusic;
        run.Step();
        // Called after the step but before its sound is added, so the time given is where the
        // sound of this step begins.
        watch(float(heard.size()) / 2 / recordingRate);
        std::ranges::copy(RecordSound(Time::FixedStep), std::back_inserter(heard));
    }
    return heard;
}

void PrintHeldNote(int carId, int stage)
{
    WholeRace run(stage, stage, carId);
    const Stereo heard = RecordRace(run, [](float) {});
    const HeldNote held = LongestNote(heard);
    fmt::print("{}: one note for {:.1f} s, at {:.1f} dB, until {:.0f} s of {:.0f} s\n", stage, held.seconds,
               LevelAt(heard, held.end - held.seconds, held.end), held.end, float(heard.size()) / 2 / recordingRate);
}

// What happens to the player's car, as somebody beside him would call it out.
class Spotter
{
public:
    struct Happening
    {
        std::string what;
        float time;                                    // seconds of the recording
    };
    std::vector<Happening> all;

    // Both handlers keep a pointer to this object, so it must stay where it was made for as long
    // as it listens.
    explicit Spotter(PlayerCar& player) : m_player(player)
    {
        m_hit = player.baseCar->CollisionEnterEvent.Subscribe([this](const Collision& hit)
        {
            // Contact with the ground and touches at up to 3 m/s are no hits. They come during the
            // step, before Watch has set the new time, and so carry the time of the step before.
            if (!IsGround(hit) && Length(hit.relativeVelocity) > 3)
                Call("a hit");
        });
        m_slipStream = GlobalEventSystem<PlayerCarSlipStreamTrickEvent>::Subscribe([this](auto&) { m_isInSlipStream = true; });
    }

    void Watch(float time)
    {
        // Turns the car's state into happenings by comparing it with that of the last call, so
        // that each change is called out once and not in every step.
        m_time = time;
        const Car& car = *m_player.baseCar->car;
        int soft = 0;
        float slip = 0;
        for (int index = WheelIndex::FrontLeft; index <= WheelIndex::RearRight; ++index)
        {
            const Wheel wheel = car.GetWheel(index);
            const REZOSurfaceTemplate* ground = RezoSurfaceManager::Get(wheel.GetUserData().value_or(-1));
            // Counts the wheels on ground that has drag; one alone on the verge is not yet off the
            // road. A wheel without a known surface counts as on the road.
            soft += ground && ground->rezoPhysicMaterial.drag > 0;
            slip = std::max(slip, wheel.saVol());
        }
        // The place in this list is also the place in m_was, which has to grow with it. There all
        // states begin as false, so one that holds at the first call is called out at once.
        const struct { const char *begins, *ends; bool is; } states[] = {
            {"on the throttle",      "off the throttle", car.accelerate() > 0.5f},
            {"on the brakes",        "off the brakes",   car.brake() > 0.3f},
            {"off the road",         "on the road",      soft > 1},
            {"tyres at their limit", "tyres grip",       slip > 1},
            {"nitro",                "end of nitro",     m_player.racerCar->nitro && m_player.racerCar->nitro->activated()},
            {"in a slipstream",      "out of it",        std::exchange(m_isInSlipStream, false)},
        };
        for (size_t i = 0; i < std::size(states); ++i)
            if (std::exchange(m_was[i], states[i].is) != states[i].is)
                Call(states[i].is ? states[i].begins : states[i].ends);
        if (const int before = std::exchange(m_gear, car.gear()); before != m_gear)
            Call(before < m_gear ? "a higher gear" : "a lower gear");
    }

private:
    void Call(const char* what) { all.push_back({what, m_time}); }

    PlayerCar& m_player;
    Subscription m_hit, m_slipStream;
    bool m_isInSlipStream = false;
    std::array<bool, 6> m_was{};
    int m_gear = 0;
    float m_time = 0;
};

// By how many dB each octave from 60 Hz on changes between the 0.19 s before a moment and the 0.19 s after it.
using Change = std::array<float, 8>;

// Gives nothing for a moment too close to either end of the recording to have a full window on
// both sides.
std::optional<Change> ChangeAt(const Stereo& heard, float time)
{
    constexpr size_t window = 8192;
    const size_t now = 2 * size_t(time * recordingRate);
    if (now < 2 * window || now + 2 * window > heard.size())
        return {};
    const std::vector<float> before = Spectrum(std::span(heard).subspan(now - 2 * window), window);
    const std::vector<float> after = Spectrum(std::span(heard).subspan(now), window);
    // Both sides are raised to this floor, so that changes nobody could hear count as none. At a
    // level of -20 dB it is -45: an octave that goes from -60 to -50 changes by 0, one from -60 to
    // -40 by 5.
    const float covered = LevelAt(heard, time - 0.2f, time + 0.2f) - 25;       // dB; below it nothing is heard beside the rest
    Change change;
    for (size_t octave = 0; octave < change.size(); ++octave)
    {
        // Eight octaves, the last from 7680 to 15360 Hz.
        const float low = 60 * std::exp2(float(octave));
        const auto level = [&](const std::vector<float>& power)
        {
            const float sum = std::accumulate(power.begin() + long(Bin(low, window)), power.begin() + long(Bin(2 * low, window)), 0.0f);
            return std::max(Decibels(std::sqrt(sum)), covered);
        };
        change[octave] = level(after) - level(before);
    }
    return change;
}

// Of the values that the changes have there: a share of them is below it.
float Quantile(const std::vector<Change>& changes, size_t octave, float share, float (*value)(float))
{
    // The value function makes it a quantile of sizes (std::abs) or of signed changes. Of 100
    // values a share of 0.97 takes the one at 96 in rising order; without any values the result is
    // 0.
    std::vector<float> sorted;
    for (const Change& change : changes)
        sorted.push_back(value(change[octave]));
    std::ranges::sort(sorted);
    return sorted.empty() ? 0 : sorted[size_t(share * float(sorted.size() - 1))];
}

// Compares the sound around each happening with that around calm moments, which show how much the
// mix changes by itself. All stages are put together before anything is judged.
void PrintLap(int carId, const std::vector<int>& stages)
{
    constexpr float start = 5, alone = 0.6f;           // seconds: the countdown is over; from the next happening
    const std::string calm = "(nothing)";
    std::map<std::string, std::vector<Change>> changes;
    for (const int stage : stages)
    {
        WholeRace run(stage, stage, carId);
        StandInDriver::isClumsy = true;
        Spotter spotter(run.player());
        const Stereo heard = RecordRace(run, [&](float time) { spotter.Watch(time); });
        const auto add = [&](const std::string& what, float time)
        {
            if (const std::optional<Change> change = ChangeAt(heard, time); change && time > start)
                changes[what].push_back(*change);
        };
        for (const Spotter::Happening& happening : spotter.all)
            add(happening.what, happening.time);
        // Looks at a moment every 0.3 s and takes those at least 0.6 s from all happenings,
        // farther than the windows of ChangeAt reach.
        for (float time = start; time < float(heard.size()) / 2 / recordingRate; time += 0.3f)
            if (std::ranges::none_of(spotter.all, [&](const auto& other) { return std::abs(other.time - time) < alone; }))
                add(calm, time);
    }
    Change chance;                                     // what an octave rarely changes by when nothing happens
    // The size that 97 % of the calm changes do not exceed, but at least 1 dB, so that a very even
    // mix does not make trifles count.
    for (size_t octave = 0; octave < chance.size(); ++octave)
        chance[octave] = std::max(Quantile(changes[calm], octave, 0.97f, std::abs), 1.0f);
    fmt::print("what happens         times  is told  mostly by\n");
    for (const auto& [what, found] : changes)
    {
        const auto told = std::ranges::count_if(found, [&](const Change& change)
        {
            // Told if at least one octave leaves its usual range. With eight octaves of about 3 %
            // each, up to a quarter of the calm moments can do so as well, so the share in the row
            // "(nothing)" is the one to compare with.
            return !std::ranges::equal(change, chance, [](float by, float most) { return std::abs(by) <= most; });
        });
        size_t clearest = 0;
        Change usual;
        for (size_t octave = 0; octave < chance.size(); ++octave)
        {
            usual[octave] = Quantile(found, octave, 0.5f, [](float by) { return by; });
            // The clearest octave is the one farthest beyond its own chance, not the one with the
            // most dB. The median keeps its sign, so rises and falls in the same octave cancel
            // out.
            if (std::abs(usual[octave]) / chance[octave] > std::abs(usual[clearest]) / chance[clearest])
                clearest = octave;
        }
        fmt::print("{:20} {:5} {:6.0f} %  {:+.1f} dB from {:.0f} Hz\n", what, found.size(), 100 * float(told) / float(found.size()),
                   usual[clearest], 60 * std::exp2(float(clearest)));
    }
}

// Traffic at the moment when it is nearest to the player's ears.
struct Passing
{
    float time;                                        // seconds of the recording
    float across;                                      // metres from the middle of the player's car to that of the other
    bool comesTowards;
};

class Roadside
{
public:
    std::vector<Passing> all;

    // To be called once a step. It finds the moment when a car's distance to the ears begins to
    // grow again, which is one step after the nearest point.
    void Watch(WholeRace& run, float time)
    {
        const Transform& player = run.player().transform();
        const Vector3 speed = run.player().baseCar->state.velocity;
        for (const Ref<BaseCar>& car : run.race().cars.trafficCars)
        {
            constexpr float around = 20;               // metres
            if (!car || !car->isActiveAndEnabled())
                continue;
            const float distance = DistanceToListener(car->transform().position());
            // A car seen for the first time has no distance before, and infinity makes that first
            // look count as coming nearer.
            float& before = m_distances.try_emplace(car.get(), INFINITY).first->second;
            float& nearest = m_nearest.try_emplace(car.get(), INFINITY).first->second;
            if (distance > before && nearest < around)
            {
                // In the player's own coordinates: x is to his side, z ahead of him.
                const Vector3 place = player.PointFromWorld(car->transform().position());
                if (place.z < 3 && place.z > -9)       // and not ahead of him, where he only came near
                    all.push_back({time, place.x, Dot(car->state.velocity, speed) < 0});
                // Forgets the approach, so that the car is reported once and again only after it
                // has come nearer anew.
                nearest = INFINITY;
            }
            else if (distance < before)
                nearest = distance;
            before = distance;
        }
    }

private:
    std::map<const BaseCar*, float> m_distances, m_nearest;    // the latter while it comes nearer
};

// One side's octaves from 480 Hz on, where air is heard beside engines.
std::array<float, 4> OctavesAt(const Stereo& heard, float time, int side)              // dB
{
    constexpr size_t window = 8192;                    // 0.19 s
    // Spectrum takes the mean of two channels, so the samples of the one side are put into both: i
    // of 0 and 1 read the same sample, 2 and 3 the next of that side. What lies past the end stays
    // silent.
    Stereo one(2 * window);
    // The window is centred on the time. Half of it is about 0.09 s, so a time of at least 0.2 s
    // keeps the unsigned index from falling below zero.
    const size_t from = 2 * (size_t(std::max(time, 0.2f) * recordingRate) - window / 2) + size_t(side);
    for (size_t i = 0; i < one.size() && from + i / 2 * 2 < heard.size(); ++i)
        one[i] = heard[from + i / 2 * 2];
    const std::vector<float> power = Spectrum(one, window);
    std::array<float, 4> octaves;
    for (size_t octave = 0; octave < octaves.size(); ++octave)
    {
        const float low = 480 * std::exp2(float(octave));
        octaves[octave] = Decibels(std::sqrt(std::accumulate(power.begin() + long(Bin(low, window)),
                                                             power.begin() + long(Bin(2 * low, window)), 0.0f)));
    }
    return octaves;
}

void PrintPassing(int carId, const std::vector<int>& stages)
{
    // The near limit belongs to a lane and the far one does not, so a car falls into one lane at
    // most; from 12 m on it is left out.
    const struct { const char* name; float nearest, farthest; } lanes[] = {
        {"a near miss", 0, 2.7f}, {"the next lane", 2.7f, 4.7f}, {"farther away", 4.7f, 12}};
    struct Heard
    {
        std::vector<float> rises, sides;               // dB, in the clearest octave: above before and after; above the other side
        std::vector<float> lifts;                      // dB, of all that is heard
    };
    std::map<std::pair<size_t, bool>, Heard> found;
    for (const int stage : stages)
    {
        WholeRace run(stage, stage, carId);
        Roadside road;
        const Stereo heard = RecordRace(run, [&](float time) { road.Watch(run, time); });
        for (const Passing& car : road.all)
            for (size_t lane = 0; lane < std::size(lanes); ++lane)
                if (const float across = std::abs(car.across); across >= lanes[lane].nearest && across < lanes[lane].farthest && car.time > 6)
                {
                    constexpr float moment = 0.5f;     // seconds
                    const int side = car.across > 0 ? 1 : 0;
                    const auto now = OctavesAt(heard, car.time, side), before = OctavesAt(heard, car.time - moment, side);
                    const auto after = OctavesAt(heard, car.time + moment, side), beyond = OctavesAt(heard, car.time, 1 - side);
                    float rise = -INFINITY, toSide = -INFINITY;
                    for (size_t i = 0; i < now.size(); ++i)
                    {
                        // Against the mean of half a second before and after, so that a steady
                        // rise of the whole mix cancels out: -30 dB between -38 and -36 stands out
                        // by 7.
                        rise = std::max(rise, now[i] - (before[i] + after[i]) / 2);
                        toSide = std::max(toSide, now[i] - beyond[i]);
                    }
                    Heard& same = found[{lane, car.comesTowards}];
                    same.rises.push_back(rise);
                    same.sides.push_back(toSide);
                    // The mix just before and just after, leaving out the 0.4 s on either side in
                    // which the car itself is loud.
                    const float around = (LevelAt(heard, car.time - 0.7f, car.time - 0.4f) + LevelAt(heard, car.time + 0.4f, car.time + 0.7f)) / 2;
                    same.lifts.push_back(LevelAt(heard, car.time - 0.08f, car.time + 0.08f) - around);
                }
    }
    // Sorts the list in place and needs a value in it. An entry of found is made only when a value
    // is added to each of its lists, so none is empty.
    const auto median = [](std::vector<float>& values)
    {
        std::ranges::sort(values);
        return values[values.size() / 2];
    };
    fmt::print("who passes                times  stands out  on its side  lifts the mix by\n");
    for (auto& [which, heard] : found)
        fmt::print("{:14} {:10} {:5} {:+8.1f} dB {:+8.1f} dB {:+8.1f} dB\n", lanes[which.first].name, which.second ? "oncoming" : "overtaken",
                   heard.rises.size(), median(heard.rises), median(heard.sides), median(heard.lifts));
}

void PrintBalance(int carId, const std::vector<int>& stages)
{
    constexpr float underway = 12;                     // seconds: the start is over
    fmt::print("          whole, above 250 Hz\n");
    const auto print = [](std::string_view name, const Stereo& heard)
    {
        // A recording that ends before the start is over leaves an empty span, which prints as
        // -100 dB.
        const std::span later = std::span(heard).subspan(std::min(heard.size(), 2 * size_t(underway * recordingRate)));
        fmt::print("{:8}{:8.1f} {:13.1f}\n", name, LevelOf(later), BandOf({later.begin(), later.end()}, 250, 16000));
    };
    for (const int stage : stages)
    {
        fmt::print("{}\n", stage);
        const struct { const char* name; Stem stem; bool withMusic; } parts[] = {
            {"all", Stem::All, true}, {"music", Stem::Music, true}, {"engines", Stem::Engine, false}, {"world", Stem::Road, false}};
        for (const auto& part : parts)
        {
            // The stage is driven anew for each part, because a finished recording cannot be taken
            // apart into its stems.
            WholeRace run(stage, stage, carId);
            HearOnly(part.stem);
            print(part.name, RecordRace(run, [](float) {}, part.withMusic));
        }
    }
    // The last part was the world alone and without music. Both mutes would still hold in the
    // menus, so they are lifted first.
    HearOnly(Stem::All);
    Bus(SoundManagerFmod::MusicBus).mute = false;
    Driver menu;
    StartSound(SoundBackend::Recording);
    Stereo heard;
    for (float time = 0; time < 60; time += Time::FixedStep)
    {
        menu.Step();
        std::ranges::copy(RecordSound(Time::FixedStep), std::back_inserter(heard));
    }
    print("map", heard);
}

// The name has to match exactly, capitals included. A wrong one ends the program through the
// exception, which main does not catch.
int CarNamed(std::string_view name)
{
    for (const PlayerCarMetaVask* record : CarsOfThePriceList())
        if (record->prefabName == name)
            return record->id();
    throw std::runtime_error(fmt::format("There is no car {}", name));
}
}

int main(int count, char** arguments)
{
    // First of all, since CarNamed walks through the records.
    LoadTables();
    const int carId = CarNamed(count > 1 ? arguments[1] : "Vanta");
    const std::string_view what = count > 2 ? arguments[2] : "";
    const bool isLap = what == "lap", isBalance = what == "balance", isPassing = what == "passing";
    std::vector<int> stages;
    // The stages follow the word, if there is one of the three, or else the car's name directly.
    for (int i = isLap || isBalance || isPassing ? 3 : 2; i < count; ++i)
        stages.push_back(std::atoi(arguments[i]));
    if (isLap)
        PrintLap(carId, stages);
    else if (isBalance)
        PrintBalance(carId, stages);
    else if (isPassing)
        PrintPassing(carId, stages);
    else
        for (const int stage : stages)
            PrintHeldNote(carId, stage);
    if (count > 2)
        return 0;
    // Reached with a car's name at most. The races above start the recording themselves, while the
    // rides below rely on this call.
    StartSound(SoundBackend::Recording);
    PrintSpeeds(carId);
    PrintGrounds(carId);
    PrintGrip(carId);
    PrintHits(carId);
    PrintSeams();
}
