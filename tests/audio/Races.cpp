// The whole game, heard.
#include "audio/Audio.h"
#include "audio/Hearing.h"
#include "audio/SoundFxPlayer.h"
#include "campaign/Campaign.h"
#include "campaign/StageMetaWrapper.h"
#include "core/FloatingOrigin.h"
#include "core/Service.h"
#include "data/records/StageRecords.h"
#include "driving/CarHealth.h"
#include "driving/DrivingEvents.h"
#include "driving/nitro/TrickDetector.h"
#include "economy/money/MoneyManager.h"
#include "engine/physics/Physics.h"
#include "flow/Game.h"
#include "persistence/UserSettings.h"
#include "race/modes/FreeRideRace.h"
#include "race/WholeRace.h"
#include "raceui/RaceFlow.h"
#include "raceui/RaceStates.h"

namespace
{
// A whole race whose sound can be recorded. The 7 is what the silent race further down passes as
// well; the two must agree, or their end positions could not be compared.
struct HeardRace : WholeRace
{
    explicit HeardRace(int stage = 500001) : WholeRace(stage, 7) { StartSound(SoundBackend::Recording); }

    // Takes one fixed step's worth of sound after each step, so game and sound keep the same time.
    // Adding 0.5 rounds to the nearest count, in case the division lands just below a whole
    // number: at 0.02 s a step, 25 s make 1250 steps.
    std::vector<float> Record(float seconds)
    {
        std::vector<float> heard;
        for (int i = 0; i < int(seconds / Time::FixedStep + 0.5f); ++i)
        {
            Step();
            std::ranges::copy(RecordSound(Time::FixedStep), std::back_inserter(heard));
        }
        return heard;
    }
};
}

TEST_CASE("a race runs the same with and without sound, and at full volume nothing clips")
{
    Vector3 heardPlace;
    {
        HeardRace game;
        UserSettings::soundFXVolume = 1;
        UserSettings::musicVolume = 1;
        const std::vector<float> heard = game.Record(25);
        CHECK(LevelOf(heard) > 0.05f);
        // Left and right alternate, hence the distance of two: the neighbour of sample 5 is sample
        // 3, both of the right ear.
        int cutOff = 0;                                // two in a row of one ear; a single peak may touch the limiter's ceiling
        for (size_t i = 2; i < heard.size(); ++i)
            cutOff += std::abs(heard[i - 2]) >= 1 && std::abs(heard[i]) >= 1;
        CHECK(cutOff == 0);
        heardPlace = game.player().transform().position();
        CHECK(game.errors == 0);
    }
    WholeRace game(500001, 7);
    // As many steps as the 25 seconds recorded above.
    for (int i = 0; i < 1250; ++i)
    {
        // Repeated before each step, so sounds that are added during the race are switched off
        // too.
        for (SceneObject* root : ActiveScene().roots())
            if (SceneObject* sounds = root->FindInChildren("sounds"))
                sounds->SetActive(false);
        game.Step();
    }
    // Compared exactly, without tolerance: the slightest influence of sound on the drive should
    // show after so many steps.
    CHECK(game.player().transform().position() == heardPlace);
}

TEST_CASE("the player hears his engine's revs and a slipstream; a pause is silent, and after it the volumes are his again")
{
    HeardRace game(500002);
    // Without music the engine can be the loudest tone in the range that is searched.
    UserSettings::musicVolume = 0;
    game.Record(12);
    for (int i = 0; i < 30; ++i)
    {
        const Car& car = *game.player().Get<Car>();
        const float before = car.rpm();
        const std::vector<float> heard = game.Record(0.2f);
        // The mean of the revs before and after, at two firings a turn: 3000 rpm are 50 turns a
        // second and give 100. The tone is then looked for from 80 to 125 and has to lie within
        // three percent.
        const float firing = (before + car.rpm()) / 2 / 30;
        if (std::abs(car.rpm() - before) < 150)        // in a shift there is no one note
            CHECK(LoudestToneIn(heard, firing * 0.8f, firing * 1.25f) == doctest::Approx(firing).epsilon(0.03));
    }

    CHECK_FALSE(Sounds("Road/Buffet"));
    // The event is raised anew for each step, as it would be for as long as a slipstream lasts.
    for (int i = 0; i < 25; ++i)
    {
        const TrickInfo trick{.type = TrickType::SlipStream};
        GlobalEventSystem<PlayerCarSlipStreamTrickEvent>::Raise({&trick, 0});
        game.Record(Time::FixedStep);
    }
    CHECK(Sounds("Road/Buffet"));                      // the wake of the one in front

    UserSettings::musicVolume = 0.8f;
    game.Record(1);
    game.Type("escape");
    game.Record(0.2f);
    CHECK(VoicesOf("UI/Back").empty());                // not kept for the end of the pause
    // A sound asked for during the pause must stay silent as well.
    SoundFxManager::PlayUI(SoundFxType::Default);
    CHECK(LevelOf(game.Record(1)) < 0.00001f);
    // Set to nothing by hand, so that the 0.6 found after the pause must have been set anew and is
    // not just left over.
    Bus(SoundManagerFmod::EngineBus).volume = 0;
    game.Type("escape");
    game.Record(4);
    CHECK(Bus(SoundManagerFmod::EngineBus).volume == doctest::Approx(0.6));
    CHECK(LevelOf(game.Record(1)) > 0.03f);
}

TEST_CASE("whoever sets the volumes in a pause hears what he sets, and the pause is silent again")
{
    HeardRace game(500002);
    UserSettings::musicVolume = 0.5f;
    UserSettings::soundFXVolume = 0.5f;
    game.Record(12);
    game.Type("escape");
    game.Record(0.5f);
    CHECK(LevelOf(game.Record(1)) < 0.00001f);
    game.Press("settings", MenuDevice::Keys);
    game.Press("soundPage", MenuDevice::Keys);
    game.Record(1);
    const float music = LevelOf(game.Record(2));
    CHECK(music > 0.001f);
    game.Press("musicSlider", MenuDevice::Keys);
    // Twenty presses bring the music from 0.5 down to nothing, while the effects keep their volume
    // for the next slider.
    for (int i = 0; i < 20; ++i)
        game.Type("leftArrow");
    game.Record(1);
    CHECK(LevelOf(game.Record(1)) < 0.00001f);
    game.Press("soundSlider", MenuDevice::Keys);
    game.Record(1);
    game.Type("rightArrow");
    CHECK(LevelOf(game.Record(0.3f)) > 0.0001f);       // its tick
    game.Type("escape");
    game.Type("escape");
    // The effects are still turned up here, so the silence that follows is due to the pause and
    // not to the sliders.
    game.Record(0.5f);
    CHECK(LevelOf(game.Record(1)) < 0.00001f);
    CHECK(game.errors == 0);
}

TEST_CASE("nobody hears that the world moves back to its origin")
{
    HeardRace game;
    game.Record(6);
    // A small threshold makes the shifts come soon, since the loop below runs until it has seen
    // two.
    FloatingOrigin::instance()->distanceThreshold = 300;    // metres
    for (int shifts = 0; shifts < 2;)
    {
        // Counted before the step, to compare with the count after a shift. If listener and sounds
        // did not move together, many voices would suddenly be out of earshot; more than half must
        // remain.
        const int before = HeardVoices();
        game.Record(Time::FixedStep);
        for (const Voice* wind : VoicesOf("Road/Wind"))
            CHECK(Length(wind->settings.place->velocity) > 10);        // or its pitch would jump
        // A zero vector means that the world stayed where it was in this step. The wind is checked
        // in each step, the number of voices just after a shift.
        if (FloatingOrigin::wasOriginChanged() == Vector3())
            continue;
        ++shifts;
        CHECK(HeardVoices() > before / 2);
    }
}

TEST_CASE("in a race a hard crash stands out, also right after a light touch")
{
    HeardRace game;
    UserSettings::musicVolume = 0;
    game.Record(12);
    const ContactPoint point{.normal = Forward};
    const auto hit = [&](float speed)                  // m/s
    {
        // The collision goes straight to the car's handler, so no real obstacle has to stand in
        // its way.
        game.player().Get<BaseCar>()->OnCollisionEnter({.relativeVelocity = Forward * speed, .points = {&point, 1}});
    };
    hit(0.5f);
    // With the next recording this puts one second between touch and crash. If the light touch
    // held back later crash sounds for longer, the hard one would be lost.
    game.Record(0.8f);
    const float before = LevelOf(game.Record(0.2f));
    hit(40);
    CHECK(LevelOf(game.Record(0.2f)) > 1.25f * before);
}

TEST_CASE("behind the result the car rolls on softly, behind a page that hides it in silence")
{
    EndAllVoices();
    HeardRace game;
    UserSettings::musicVolume = 0;
    game.Record(5);
    game.race().EndRace();
    REQUIRE(game.RunUntil<RaceResultState>(20));
    game.Record(10);
    // Asking takes time: each call runs the game on for a second and judges the sound of that
    // second.
    const auto isHeard = [&] { return LevelOf(game.Record(1)) > 0.0001f; };
    CHECK(isHeard());
    game.Press("again");
    game.Record(1);
    CHECK_FALSE(isHeard());
    game.Type("escape");
    game.Record(1);
    CHECK(isHeard());
}

TEST_CASE("menus are about as loud as races")
{
    HeardRace race;
    race.Record(12);
    const float driving = LevelOf(race.Record(10));
    LeaveRace();
    // The instance is empty once the race has been taken down; measuring before that would still
    // catch its sound.
    REQUIRE(race.RunUntil([] { return !RaceGameCtx::instance; }, 20));
    race.Record(5);
    const float onMap = LevelOf(race.Record(10));
    INFO(driving, " in the race, ", onMap, " on the map");
    // The bounds are not symmetrical: with a level of 0.1 in the race, the map may lie between
    // 0.0625 and 0.12.
    CHECK(onMap > driving / 1.6f);                     // 4 dB
    CHECK(onMap < driving * 1.2f);
}

TEST_CASE("the police radio is heard beside engine and siren")
{
    EndAllVoices();
    HeardRace game(FirstStage(StageType::Police));
    // Either of two clips may be the call. If the first is not heard, the voices of the second are
    // returned, which may be none.
    const auto calls = [] { return Sounds("Police/Radio1") ? VoicesOf("Police/Radio1") : VoicesOf("Police/Radio2"); };
    // Waits up to 300 * 0.1 = 30 seconds for a call.
    for (int i = 0; i < 300 && calls().empty(); ++i)
        game.Record(0.1f);
    REQUIRE_FALSE(calls().empty());
    const Voice& call = *calls().front();
    const std::vector<float> samples(call.clip->samples.begin(), call.clip->samples.end());
    // What the radio alone adds to the mix: dividing by 32768 brings 16-bit samples to the range
    // of -1 to 1, and the two volumes follow. A clip level of 8192 at an audible volume of 0.5 and
    // a master volume of 1 gives 0.125. It is worked out before the next Record, which may end the
    // voice that call refers to.
    const float radio = LevelOf(samples) / 32768 * call.audible * masterVolume;
    CHECK(radio > 0.3f * LevelOf(game.Record(0.5f)));
}

TEST_CASE("clips follow the player's volume; in a pause only those of the interface are heard")
{
    EndAllVoices();
    HeardRace game(FirstStage(StageType::Police));
    UserSettings::musicVolume = 0;
    UserSettings::soundFXVolume = 0.5f;
    game.Record(1);
    // Half of the siren's own volume: a clip set to 0.8 must come out at 0.4.
    CHECK(VoicesOf("Car/Siren").front()->audible == doctest::Approx(0.5f * VoicesOf("Car/Siren").front()->settings.volume));
    UserSettings::soundFXVolume = 0;
    game.Record(0.2f);
    CHECK(LevelOf(game.Record(1)) < 0.00001f);

    UserSettings::soundFXVolume = 0.5f;
    game.Record(4);
    game.Type("escape");
    game.Record(0.2f);
    for (const auto type : {SoundFxPlayer::SoundType::World, SoundFxPlayer::SoundType::UI})
    {
        SoundSource& source = Service<SoundFxPlayer>().GetSource(type);
        source.clip = LoadResource<SoundClip>("Sounds/Car/Horn");
        source.Play();
        // While one source plays, the next request must get another, or a second sound would cut
        // off the first.
        CHECK(&Service<SoundFxPlayer>().GetSource(type) != &source);
        // Both sides are truth values, so this demands silence from the world's horn and sound
        // from the interface's.
        CHECK((LevelOf(game.Record(0.2f)) > 0.00001f) == (type == SoundFxPlayer::SoundType::UI));
    }
}

TEST_CASE("the last arrest is heard too, though it ends the race")
{
    EndAllVoices();
    HeardRace game(FirstStage(StageType::Police));
    REQUIRE(game.RunUntil([&] { return game.race().raceStarted(); }, 20));
    // Each round takes the first rival that still has a CarHealth and sets it to zero. If none is
    // left while the race goes on, the REQUIRE ends the test instead of the loop running forever.
    while (!game.race().raceEnded())
    {
        const auto& rivals = game.race().cars.rivals;
        const auto next = std::ranges::find_if(rivals, [](const Ref<RivalCar>& rival) { return rival->Get<CarHealth>() != nullptr; });
        REQUIRE(next != rivals.end());
        (*next)->Get<CarHealth>()->SetHealth(0);
        game.Record(0.2f);
        CHECK(Sounds("Police/Arrest"));
        game.Record(1);
    }
    CHECK(States::IsCurrent<RaceEndState>());
}

TEST_CASE("a race is counted down, called and finished; its prize comes without the clink of coins")
{
    EndAllVoices();
    Game game;
    // LoadRace takes no argument, so the race has to be remembered before it.
    RaceContextData::RememberRace(std::make_shared<StageMetaWrapper>(*BaseModel::GetById<StageMetaVask>(500001)), CampaignsIds::STORY);
    LoadRace();
    // Each wait starts where the one before ended, so the countdown must have been heard before
    // the start is listened for.
    for (const std::string clip : {"UI/CountDown", "UI/StartRace", "Road/Air"})
        CHECK_MESSAGE(game.RunUntil([&] { return Sounds(clip); }, 30), clip);
    for (const TrickType type : {TrickType::Overtaking, TrickType::SideClose})
    {
        const size_t before = VoicesOf("UI/Risk").size();
        const TrickInfo trick{.type = type};
        GlobalEventSystem<PlayerCarTrickCompletedEvent>::Raise({&trick});
        // The number of new voices is compared with a truth value: one for SideClose, none for
        // Overtaking.
        CHECK(VoicesOf("UI/Risk").size() - before == (type == TrickType::SideClose));
    }
    CHECK(game.RunUntil([] { return Sounds("UI/FinishRace"); }, 200));
    // The first round pays right after the finish, the second on the result page; neither may
    // clink.
    for (int i = 0; i < 2; ++i)
    {
        MoneyManager::main().AddSoft(10);
        game.Step();
        CHECK_FALSE(Sounds("UI/CashUp"));
        REQUIRE(game.RunUntil<RaceResultState>(20));
    }
    MoneyManager::main().SubSoft(10);
    game.Step();
    CHECK(Sounds("UI/CashDown"));

    const Ref<SoundSource> siren = SoundFxManager::PlayWorld(LoadResource<SoundClip>("Sounds/Car/Siren"), {}, true, 1, 0);
    REQUIRE(siren);
    CHECK(siren->IsPlaying());
    Bus(SoundManagerFmod::UiBus).volume = 0;           // the next scene brings the player's volume back
    game.Press("skip");
    game.Press("leave");
    game.Run(1);
    // The reference turns empty when its source is destroyed: a sound of the race's world must not
    // outlive the race.
    CHECK_FALSE(siren);
    MoneyManager::main().AddSoft(10);
    game.Step();
    CHECK(Sounds("UI/CashUp"));
    CHECK(game.errors == 0);
}

TEST_CASE("a duel in a free ride is counted down and finished like a race")
{
    EndAllVoices();
    Game game;
    FreeRideManager::CreateRace(*FreeRideManager::GetFreeRideInfo(1))->StartRace();
    using State = FreeRideRace::PlayerRaceState;
    // The instance is tested first because there is none until the ride has loaded. The later
    // waits can do without.
    REQUIRE(game.RunUntil([] { return FreeRideRace::instance() && FreeRideRace::instance()->state() == State::DuelPrepare; }, 120));
    for (const std::string clip : {"UI/CountDown", "UI/StartRace"})
        CHECK_MESSAGE(game.RunUntil([&] { return Sounds(clip); }, 5), clip);
    CHECK(game.RunUntil([] { return FreeRideRace::instance()->state() == State::DuelEnd; }, 200));
    CHECK(game.RunUntil([] { return Sounds("UI/FinishRace"); }, 10));
}

TEST_CASE("who leaves a race hears its end, and is out at once")
{
    EndAllVoices();
    Game game;
    game.StartStage();
    REQUIRE(game.RunUntil<RacePlayState>(30));
    game.Type("escape");
    game.Press("exit");
    // Nothing is waited for after the press, so both the sound and the change of state must have
    // come with it.
    CHECK(Sounds("UI/FinishRace"));
    CHECK_FALSE(States::IsCurrent<RacePlayState>());
    CHECK(game.errors == 0);
}
