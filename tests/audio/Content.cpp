// The events and clips that the game is shipped with.
#include "audio/Audio.h"
#include "audio/Hearing.h"
#include "audio/SoundFxPlayer.h"
#include "engine/Resources.h"
#include "engine/sound/Events.h"
#include "vehicle/Surfaces.h"
#include <regex>

namespace
{
// Checks the shipped sound content against what the game asks of it: engines for all traffic,
// clips and parameters for all events, events for all sound kinds and surfaces, and the tone of
// the engines themselves. The last is measured on recordings, for which this type holds one engine
// event while it lives: Run sets revs and load and returns what is then heard. The sound system
// and the listener are shared by all tests, so a stand clears them on its way in and out, and two
// must not be alive at once.
struct EngineStand
{
    std::shared_ptr<SoundEvent> engine;

    // EndAllVoices stops the sound system when it is done, so StartSound has to come after it and
    // before the engine.
    explicit EngineStand(const std::string& car) : engine(SoundEvent::Create("event:/GameEvents/Cars/" + car + "/Engine"))
    {
        REQUIRE(engine);
        EndAllVoices();
        StartSound(SoundBackend::Recording);
        engine->Start();
    }
    ~EngineStand()
    {
        // Stopped at once, because EndAllVoices only lets 4 s pass for what still rings.
        engine->Stop(StopMode::Immediate);
        EndAllVoices();
    }

    // The first 0.02 s are recorded and thrown away, so that the change from the previous revs and
    // load is not measured.
    std::vector<float> Run(float rpm, float load = 1, float seconds = 0.4f)
    {
        engine->SetParameter("RPM", rpm);
        engine->SetParameter("Load", load);
        UpdateSound();
        RecordSound(0.02f);
        UpdateSound();
        return RecordSound(seconds);
    }
};
}

// Else a lorry sounds like the smallest car.
TEST_CASE("every kind of traffic has an engine of its own")
{
    // The iterators below point into this string, so it has to outlive the loop.
    const std::string kinds = ReadResource("Settings/TrafficData", {".json"}).value();
    static const std::regex prefab("Prefabs/Cars/(\\w+)"), model("\"like\": *\"(\\w+)\"");
    for (std::sregex_iterator kind(kinds.begin(), kinds.end(), prefab), end; kind != end; ++kind)
    {
        std::string car = (*kind)[1];
        const std::string form = ReadResource("Cars/" + car, {".json"}).value();
        // A car that is "like" another has no engine of its own to show, and the other's is looked
        // for. This goes one step only.
        if (std::smatch base; std::regex_search(form, base, model))
            car = base[1];
        CHECK_MESSAGE(ReadResource("Sounds/Events/GameEvents/Cars/" + car + "/Engine", {".json"}),
                      "content/Sounds/Events/GameEvents/Cars/", car, "/Engine.json is missing; it may be like another's");
    }
}

TEST_CASE("every event has its clips, and the parameters that its curves follow")
{
    const std::filesystem::path folder = GetFolders().content / "Sounds/Events";
    for (const auto& file : std::filesystem::recursive_directory_iterator(folder))
    {
        if (!file.is_regular_file())
            continue;
        // The file GameEvents/Cars/Default/Turbine.json becomes
        // event:/GameEvents/Cars/Default/Turbine.
        const std::string path = "event:/" + file.path().lexically_relative(folder).replace_extension().string();
        INFO(path);
        const std::shared_ptr<SoundEvent> event = SoundEvent::Create(path);
        REQUIRE(event);
        // A copy, so that the curves of the layers can be added without changing the loaded event.
        std::vector<SoundCurve> curves = event->asset().volumeBy;
        for (const SoundLayer& layer : event->asset().layers)
        {
            CHECK(std::ranges::count(layer.clips, nullptr) == 0);
            // A layer has either both, the parameter that tunes it and the value it was made at,
            // or neither.
            CHECK(layer.madeAt.empty() == (layer.tunedByIndex < 0));
            curves.insert(curves.end(), layer.volumeBy.begin(), layer.volumeBy.end());
            curves.insert(curves.end(), layer.pitchBy.begin(), layer.pitchBy.end());
        }
        for (const SoundCurve& curve : curves)
        {
            // An index below 0 means that the event has no parameter of that name.
            CHECK_MESSAGE(curve.index >= 0, curve.parameter);
            CHECK(std::ranges::is_sorted(curve.points, {}, &Vector2::x));
        }
    }
}

TEST_CASE("every kind of sound and every surface has its events")
{
    const auto configuration = LoadResource<SoundConfiguration>("Sounds/SoundConfiguration");
    REQUIRE(configuration);
    const Type& kinds = *TypeOf<SoundFxType>();
    // The type lists its values as a bare array, so a new kind of sound is checked here without
    // being added to the test.
    for (const SoundFxType type : std::span(static_cast<const SoundFxType*>(kinds.values), kinds.count))
    {
        INFO(ToString(type));
        const UISoundConfiguration* kind = configuration->Find(type);
        REQUIRE_MESSAGE(kind, "it needs a row in SoundConfiguration.json");
        CHECK_FALSE(kind->samples.empty());
        for (const std::string& event : kind->samples)
            CHECK_MESSAGE(SoundEvent::Exists(event), "there is no ", event, " in content/Sounds/Events");
    }
    for (const REZOSurfaceTemplate& surface : RezoSurfaceManager::GetAll())
    {
        INFO(surface.name);
        CHECK(SoundEvent::Exists(surface.wheelSfxData.rollSoundEvent));
        CHECK(SoundEvent::Exists(surface.wheelSfxData.skidSoundEvent));
    }
}

TEST_CASE("an engine's note is its firing, at any revs, and fading from loop to loop leaves no hole")
{
    const struct { const char* car; int cylinders; } cases[] = {
        {"Pico", 4}, {"Vanta", 4}, {"Kestrel", 6}, {"Bandit", 8}, {"Halcyon", 12}, {"Bulwark", 5}, {"Nightjar", 8}, {"Monolith", 8}};
    for (const auto& c : cases)
    {
        EngineStand stand(c.car);
        float before = 0;
        for (float rpm = 2000; rpm < 8000; rpm += 250)
        {
            INFO(std::string(c.car), " at ", rpm);
            const std::vector<float> heard = stand.Run(rpm);
            // A cylinder fires once in two turns: at 3000 revs eight of them give 200 Hz.
            const float firing = rpm / 120 * float(c.cylinders), level = LevelOf(heard);
            // The search goes 5% to either side in steps of 0.4%, fine enough to tell an error of
            // 1%.
            CHECK(LoudestToneIn(heard, firing * 0.95f, firing * 1.05f) == doctest::Approx(firing).epsilon(0.01));
            // A hole between two loops would show as a drop of more than 30% within 250 revs. The
            // first round has nothing to compare with and passes.
            CHECK(level > 0.7f * before);
            before = level;
        }
        CHECK(LevelOf(stand.Run(5000, 0.1f)) < 0.7f * LevelOf(stand.Run(5000, 1)));
    }
}

TEST_CASE("what drives past falls in pitch, and from inside a car it is muffled")
{
    EngineStand stand("Halcyon");
    // Twelve cylinders at 4500 revs fire 450 times a second.
    constexpr float firing = 450, speed = 30, speedOfSound = 343.3f;
    stand.engine->SetPlace({0, 0, 20}, {0, 0, -speed});
    // Coming closer at 30 m/s raises 450 Hz to about 493, and going away, below, lowers it to
    // about 414. Both lie within the range searched.
    CHECK(LoudestToneIn(stand.Run(4500), 380, 520) == doctest::Approx(firing / (1 - speed / speedOfSound)).epsilon(0.01));
    stand.engine->SetPlace({0, 0, -20}, {0, 0, -speed});
    CHECK(LoudestToneIn(stand.Run(4500), 380, 520) == doctest::Approx(firing / (1 + speed / speedOfSound)).epsilon(0.01));

    stand.engine->SetPlace({}, {});
    const std::vector<float> outside = stand.Run(4500);
    // From inside, the note itself has to stay while its seventh multiple, 3150 Hz, loses most of
    // its strength. The stand puts the listener back when it ends.
    SetListener({}, Quaternion(), {}, true);
    const std::vector<float> inside = stand.Run(4500);
    CHECK(ToneIn(inside, firing) > 0.7f * ToneIn(outside, firing));
    CHECK(ToneIn(inside, 7 * firing) < 0.3f * ToneIn(outside, 7 * firing));
}

TEST_CASE("a roof throws back what sounds below it")
{
    EngineStand stand("Halcyon");
    stand.engine->SetPlace({0, 0, 5}, {});
    // Some 4 s of engine fill the space first. Then the engines are muted, and what is left in the
    // last 0.2 s is only what the surroundings give back. The mute is lifted again for the next
    // call.
    const auto levelAfterwards = [&](bool isBelowRoof)
    {
        SetListener({}, Quaternion(), {}, false, isBelowRoof);
        for (int i = 0; i < 10; ++i)
            stand.Run(5000);
        SoundBus& engines = Bus(SoundManagerFmod::EngineBus);
        engines.mute = true;
        stand.Run(5000, 1, 0.1f);                      // until the engine itself has faded
        const float level = LevelOf(stand.Run(5000, 1, 0.2f));
        engines.mute = false;
        return level;
    };
    const float open = levelAfterwards(false);
    // The 0.001 makes the check fail if both are silent, when ten times nothing would be no
    // measure.
    CHECK(levelAfterwards(true) > 10 * open + 0.001f);
}
