/*
 * Holds the loaded tuning to a few rules that a race needs, then checks partial tuning texts,
 * lookups by kind of race and controls, and the reading of version texts. Only the first case
 * needs the real data: it loads tables and tuning and looks at the shared GlobalParams instance.
 * The others fill a GlobalParams of their own or work on plain texts.
 */
#include "data/tuning/Tuning.h"
#include "data/GameVersion.h"
#include "data/records/StageRecords.h"
#include "data/tuning/GlobalParams.h"
#include "foundation/XMLHelpers.h"
#include "persistence/InputControlSaveData.h"
#include <doctest/doctest.h>

TEST_CASE("the game's tuning is whole and makes a race that works")
{
    REQUIRE(LoadTables());
    REQUIRE(LoadTuning());
    const GlobalParams& params = GlobalParams::instance();
    CHECK(params.nitroParams.nitroMax > 0);
    CHECK(params.nitroParams.spendSpeed > 0);
    for (const float factor : {params.nitroParams.maxTorque, params.nitroParams.revLimiter, params.nitroParams.maxClutchTorque,
                               params.nitroParams.frictionMultiplier})
        CHECK(factor >= 1);
    REQUIRE(!params.tutorialParams.firstCars.empty());
    for (const GlobalParams::CarNode& car : params.tutorialParams.firstCars)
    {
        // A missing car must end the case here, because the next line reads through the same
        // pointer.
        REQUIRE(BaseModel::GetById<PlayerCarMetaVask>(car.id));
        // Each first car must be affordable by itself from the starting credits; their sum is not
        // looked at.
        CHECK(BaseModel::GetById<PlayerCarMetaVask>(car.id)->creditsCost <= params.general.startingCreditsNumber);
    }
    for (const PlayerCarMetaVask& car : BaseModel::QueryAll<PlayerCarMetaVask>())
        CHECK_MESSAGE(BaseModel::GetById<WheelRimMeta>(car.defaultWheelCapId), car.name);
}

TEST_CASE("a tuning text changes only what it names")
{
    // The gold is named and becomes 10, while the credits beside it keep their default of 5000. An
    // empty resetParams element leaves its defaults in place too.
    const auto params = XMLHelpers::LoadXMLData<GlobalParams>("<GlobalParams><general><startingGoldNumber>10</startingGoldNumber></general>"
        "<resetParams/><ads><skipFunctionTable><SkipNode><time>60</time><cost>2</cost></SkipNode></skipFunctionTable></ads></GlobalParams>");
    CHECK(params.general.startingGoldNumber == 10);
    CHECK(params.general.startingCreditsNumber == 5000);
    CHECK(params.resetParams.standTimeSec == 2);
    REQUIRE(params.ads.skipFunctionTable.size() == 1);
    CHECK(params.ads.skipFunctionTable[0].cost == 2);
}

TEST_CASE("what the tuning says for a kind of race or of controls")
{
    GlobalParams params;
    params.general.monoRaceMaxSuccessPosition = 2;
    params.general.xRaceMaxSuccessPosition = 3;
    // The two limits set above reach only their own kinds of race; Race and RandomRace stay at 1.
    const std::pair<RaceType, int> places[] = {{RaceType::Race, 1}, {RaceType::XRace, 3}, {RaceType::MonoRace, 2}, {RaceType::RandomRace, 1}};
    for (const auto& [race, place] : places)
        CHECK(params.general.raceMaxSuccessPosition(race) == place);
    // Values outside the range are pulled to its nearer end: 5 comes down to 1.7 and 0 goes up to
    // 0.01.
    CHECK(params.input.ClampedSteeringSensitivity(5, SteeringType::Gamepad) == 1.7f);
    CHECK(params.input.ClampedSteeringSensitivity(0, SteeringType::Buttons) == 0.01f);
    CHECK(params.tutorialParams.GetRaceMonologueId(2) == 54);
    CHECK(params.tutorialParams.GetRaceMonologueId(4) == -1);
}

TEST_CASE("versions are read and compared")
{
    const struct { const char* text; const char* version; int linear; } cases[] = {
        {"1.66.1", "1.66.1", GameVersion::LINEAR_1_66_1}, {"1.66", "1.66.0", 1066000}, {"1.66.1.7", "1.66.1.7", 1066001},
        {"soon", "1.0.0", 1000000}, {"2", "1.0.0", 1000000}, {"1.-2", "1.0.0", 1000000}, {"1.2.3.4.5", "1.0.0", 1000000}, {"1.2.", "1.0.0", 1000000},
    };
    for (const auto& c : cases)
    {
        INFO(c.text);
        CHECK(GameVersion::Read(c.text).ToString() == c.version);
        CHECK(GameVersion::Read(c.text).Linear() == c.linear);
    }
    CHECK(GameVersion::ConvertLinearToString(GameVersion::LINEAR_1_65_2) == "1.65.2");
    CHECK(GameVersion::versionAsLinearNumber() >= GameVersion::LINEAR_1_66_1);        // saved records and servers ask for it
    CHECK(GameVersion::platformAndVersionAsString() == "Linux." + GameVersion::versionAsString());
}
