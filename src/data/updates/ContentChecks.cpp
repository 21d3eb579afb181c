/*
 * Decides whether the rows of a table, tuning or another described value may be used, and names
 * the first fault found. FaultOfValue and FaultOfFields call each other down through lists, maps
 * and nested records, guided by the Type of each, and LimitsOf picks the range of a number from
 * rules. For tables FaultOfRecord then adds tests that need several fields or a file of the game.
 * An empty optional means no fault. A fault of a field begins with the field's name, which LineOf
 * looks up in the file to tell the line.
 */
#include "data/updates/ContentChecks.h"
#include "data/records/CarRecords.h"
#include "data/records/EconomyRecords.h"
#include "data/records/RewardRecords.h"
#include "data/records/SideModeRecords.h"
#include "data/records/StageRecords.h"
#include "data/rules/StageKinds.h"
#include "data/tuning/GlobalParams.h"
#include "data/tuning/Tuning.h"
#include "data/updates/ContentCache.h"
#include "engine/Resources.h"
#include "engine/Utf8.h"
#include "engine/web/ThisMachine.h"
#include <fmt/format.h>

namespace
{
using Fault = std::optional<std::string>;

constexpr size_t longestList = 500;            // within a row; some screens show a card for each

// Each entry makes a car, or whole races.
constexpr struct
{
    // Compared by name alone, so the limit holds in whatever record a list of that name stands.
    std::string_view field;
    size_t most;
} shortLists[] = {
    {"rivalsData", 30}, {"rivalData", 30}, {"policeSpawnPoints", 100}, {"racePoints", 1000}, {"specialRaces", 30}, {"cellGenerators", 30},
};

struct Limits
{
    // Both ends are themselves allowed.
    double least, most;
};

// Even the square, 1e24, is far below the largest float, about 3.4e38.
constexpr double huge = 1e12;                  // sums and squares of smaller numbers are still numbers
// Not the same as no test: infinity and what is not a number are still refused.
constexpr Limits any{-huge, huge};
constexpr Limits usual{0, 1e9};                // in tables and tuning; an id may be -1, which names nothing

// What is drawn at random lies in a bag, as often as its chance says, and the bag is saved.
constexpr double largestBag = 10'000;
constexpr double longestStart = 60;            // seconds in which nobody can play

// What a server may say where the usual limits are too wide or too narrow. A row without a field is about all others of its record.
constexpr struct Rule
{
    // The first row that fits wins, so a row without a field must stand behind the named ones of
    // its record. If the general row of TrafficSpawnParams, up to 100, came first, it would also
    // catch frontSpawnDistance and refuse its default of 350.
    std::string_view record, field;
    Limits limits;
} rules[] = {
    // Prices and pay, whose products must stay numbers
    {"FreeRideRivalsDifficultyMeta", "RatingDeltaMin", {-100, 100}},
    {"FreeRideRivalsDifficultyMeta", "RatingDeltaMax", {-100, 100}},
    {"StageFarmingRewardRatioParams", "", {0, 1000}},
    {"SpecialRacesParams", "replayRewardRatio", {0, 1000}},
    {"Coins", "", {0, 1000}},
    {"VIPLevelsMetaVask", "softIncomeBoost", {0, 1000}},
    {"VIPLevelsMetaVask", "upgradeDeliveryBoost", {0, 100}},
    {"VIPDeliveryMetaVask", "durationDays", {0, 36'500}},
    {"StoreItemMetaVask", "countToBuy", {0, 1000}},                    // containers are given one by one
    {"StoreItemMetaVask", "timeOutMinutes", {0, 1e7}},
    {"SpecialOfferMeta", "chanceInCategory", {0, largestBag}},
    {"SpecialOfferMeta", "", {-1, 1e9}},
    {"GenItem", "chance", {0, 1e6}},
    {"FuelParams", "maxAllowedCurFuel", {10, 1e6}},
    {"FuelParams", "initialFuelMaxSize", {1, 1e6}},
    {"FuelParams", "restoreFuelMinutes", {0.01, 1e6}},
    {"ScoreParams", "", {1, 10'000}},

    // The rival of a duel
    {"FreeRideParams", "distanceToDespawnRival", {-1000, 1000}},
    {"FreeRideParams", "spawnDistanceForNewRival", {0, 1000}},
    {"FreeRideParams", "rivalCalmSpeedMPH", {1, 200}},

    // Levels, parts and cars
    {"PlayerLevelMetaVask", "m_id", {1, 1000}},                        // each one that is reached is told
    {"UpgradeMetaVask", "upgradeLevel", {1, 5}},
    {"UpgradeMetaVask", "rating", {0, 1000}},
    {"UpgradePresetsData", "", {0, 5}},
    {"EngineUpgradeMetaVask", "", {0, 1000}},                          // per cent
    {"TransmissionUpgradeMetaVask", "", {0, 1000}},
    {"SuspensionUpgradeMetaVask", "", {0, 1000}},
    {"WheelsUpgradeMetaVask", "", {0, 1000}},
    {"BoosterMetaVask", "value", {0.1, 1000}},
    {"NitroSetupMeta", "fromPercent", {0, 1}},
    {"NitroSetupMeta", "toPercent", {0, 1}},
    {"NitroSetupMeta", "nitroPower", {0, 10}},
    {"RivalCarMetaVask", "minRating", {-1, 1e9}},
    {"RivalCarMetaVask", "maxRating", {-1, 1e9}},

    {"CarBodyKitItem", "frontAxleWidth", {0, 4}},                      // metres; the wheels stand there
    {"CarBodyKitItem", "rearAxleWidth", {0, 4}},
    {"CarBodyKitItem", "baseVerticalOffset", {-0.5, 0.5}},

    // Timed events: -1 is no limit, or no price
    {"TimedEventData", "", {-1, 1e9}},
    {"TimedEventStageMeta", "", {-1, 1e9}},
    {"TimedEventCarUpgradeLevelMeta", "", {-1, 1e9}},

    // Stages
    {"StageMetaVask", "requiredRating", {-1, 10'000}},
    {"StageMetaVask", "finishDistance", {-1, 50'000}},                 // metres; a road with a finish is laid at once
    {"SoloRaceTimeSetup", "deltaTime", {-10'000, 10'000}},             // below 0 the limit is shorter than the gold time
    {"TrafficGenSector", "sectorLength", {1, 1e6}},
    {"TrafficGenParams", "trafficDensity", {0, 10}},
    {"TrafficGenParams", "freeLaneIgnorePercent", {-1, 100}},
    {"TrafficPoliceSpawnPoint", "policeCars", {0, 100}},
    {"TrafficPoliceSpawnPoint", "offset", {-1000, 1000}},
    {"RacePointLocation", "horzDistance", {-1, 1}},
    {"AdvancedTrackSegmentsParams", "", {-100'000, 100'000}},
    {"CheckPointInfo", "distanceRatio", {0, 1}},
    {"CheckPointInfo", "timeLimit", {-1, 10'000}},
    {"SpecialRaceMetaVask", "", {-1000, 1000}},
    {"StageDifficultyMeta", "", {-10'000, 10'000}},
    {"RivalsDifficultyMultiplierMeta", "", {-10'000, 10'000}},
    {"SoloStagesDifficultyModsMeta", "", {-1000, 1000}},
    {"CompensatorCoeffMetaVask", "", {-1000, 1000}},
    {"FloatValueChangeConstraints", "", {-1000, 1000}},

    // Tuning
    {"GeneralParams", "loadSyncMaxWaitingTimeSeconds", {0, longestStart}},
    {"GeneralParams", "socialGetTokenDelaySecAndroid", {0, longestStart}},
    {"GeneralParams", "socialGetTokenDelaySecIOS", {0, longestStart}},
    {"GeneralParams", "loginToServerPeriod", {1, 3600}},
    {"GeneralParams", "careerRaceMaxSuccessPosition", {1, 30}},
    {"GeneralParams", "xRaceMaxSuccessPosition", {1, 30}},
    {"GeneralParams", "monoRaceMaxSuccessPosition", {1, 30}},
    {"GeneralParams", "saleOwnedCarsCostFactor", {0, 1}},
    {"GeneralParams", "targetFrameRate", {30, 1000}},
    {"GeneralParams", "carRadarNearDistancePrecision", {1, 1000}},
    {"GeneralParams", "carRadarFarDistancePrecision", {1, 1000}},
    {"GeneralParams", "overrideGhostVersion", {-1, 1e9}},
    {"FmodParams", "", {0, 4}},                                        // for the sake of his ears
    {"InputParams", "", {0.001, 10}},                                  // some are kept with his settings
    {"NitroParams", "nitroMax", {1, 1e6}},
    {"NitroParams", "spendSpeed", {0.01, 1e6}},
    {"NitroParams", "maxTorque", {0.1, 10}},
    {"NitroParams", "revLimiter", {0.1, 10}},
    {"NitroParams", "maxClutchTorque", {0.1, 10}},
    {"NitroParams", "frictionMultiplier", {0.1, 10}},
    {"ResetParams", "", {0, 1000}},                                    // for putting a car back on the road
    {"TrafficSpawnParams", "frontSpawnDistance", {0, 5000}},
    {"TrafficSpawnParams", "frontDespawnDistance", {0, 10'000}},
    {"TrafficSpawnParams", "backDespawnDistance", {0, 10'000}},
    {"TrafficSpawnParams", "speedLimitMultiplier", {0, 10}},
    {"TrafficSpawnParams", "startupSpawnMinRadius", {0, 10'000}},
    {"TrafficSpawnParams", "", {0, 100}},
    {"StartPositionsParams", "playerDistanceFromStart", {-150, 1000}},
    {"StartPositionsParams", "distanceIncrease", {-100, 100}},
    {"RivalsParams", "", {0, 10}},
    {"RatingParams", "", {-1000, 1000}},
    {"CompensatorParams", "", {-1000, 1000}},
    {"AdsParams", "", {-1, 1e9}},
    {"MultiplayerParams", "ratingsCurrentPlayerFocusOffset", {-1000, 1000}},

    // Places, angles and curves
    {"Vector2", "", any}, {"Vector3", "", any}, {"Quaternion", "", any}, {"CurveKey", "", any}, {"VisualVinylData", "", any},
};

Limits LimitsOf(std::string_view record, std::string_view field, Limits otherwise)
{
    for (const Rule& rule : rules)
        if (rule.record == record && (rule.field == field || rule.field.empty()))
            return rule.limits;
    // Without a rule, a name that ends in "Id" may be -1 where the range would begin at 0:
    // "rivalId" gets -1 to 1e9 under the usual limits. The case of the letters counts, so "m_id"
    // stays at 0 and above. A rule found above is taken as it is, without this widening.
    return otherwise.least == 0 && field.ends_with("Id") ? Limits{-1, otherwise.most} : otherwise;
}

Fault FaultOfNumber(double value, std::string_view name, Limits limits)
{
    if (value >= limits.least && value <= limits.most)                 // which what is no number is not
        return {};
    // The name has to stay the first word: LineOf cuts the message at its first space and searches
    // the file for what is before it.
    return fmt::format("{} is {}, and must lie between {} and {}", name, value, limits.least, limits.most);
}

bool HasLargeLetters(const std::string& text)
{
    constexpr std::string_view tag = "<size=";
    // strtof gives 0 where no number follows, and the condition is written as a negation so that
    // 0, negative sizes and what is not a number count as large too. 24 passes, 24.5 does not; a
    // size in per cent is read as the bare number, so 50% is refused.
    for (size_t at = text.find(tag); at != text.npos; at = text.find(tag, at + 1))
        if (const float size = std::strtof(text.c_str() + at + tag.size(), nullptr); !(size > 0 && size <= 24))
            return true;
    return false;
}

// On the screen it stands beside others, such as prices, and must leave them their place. The game's own keep within this too.
Fault FaultOfText(const std::string& text, std::string_view name)
{
    // Characters are counted and not bytes, so a text in Cyrillic has as much room as an English
    // one. Two breaks make three lines, which is the number the message tells.
    constexpr int mostLetters = 250, mostBreaks = 2;
    if (CountCharacters(text) > mostLetters || std::ranges::count(text, '\n') > mostBreaks || HasLargeLetters(text))
        return fmt::format("{} is a text of more than {} letters or {} lines, or of large letters", name, mostLetters, mostBreaks + 1);
    return IsOnThisMachine(text) ? fmt::format("{} leads to the player's own machine", name) : Fault();
}

Fault FaultOfLength(size_t length, std::string_view name)
{
    // An entry here can also widen the limit: racePoints may have 1000, twice longestList, while
    // rivalsData is held to 30.
    const auto rule = std::ranges::find(shortLists, name, [](const auto& list) { return list.field; });
    const size_t most = rule == std::end(shortLists) ? longestList : rule->most;
    return length > most ? fmt::format("{} is a list of {}, and may have {}", name, length, most) : Fault();
}

// Declared ahead because the two call each other: a record's fields go to FaultOfValue, and a
// field that is itself a record comes back here.
Fault FaultOfFields(const void* record, const Type& type, std::string_view owner, Limits otherwise);

// Of any number or text in a described value, however deep.
Fault FaultOfValue(const void* value, const Type& type, std::string_view name, Limits limits, Limits otherwise)
{
    // `limits` is the range for this value itself, or for the items of a list, map or optional.
    // `otherwise` is only carried along, for fields further down that have no rule of their own.
    Fault fault;
    // Keeps the first fault and skips the work after it. That matters for maps, whose walk is not
    // stopped from here.
    auto check = [&](const void* item) { fault = fault ? fault : FaultOfValue(item, *type.element, name, limits, otherwise); };
    switch (type.kind)
    {
    case Kind::Int: return FaultOfNumber(*static_cast<const int*>(value), name, limits);
    case Kind::Float: return FaultOfNumber(*static_cast<const float*>(value), name, limits);
    case Kind::Double: return FaultOfNumber(*static_cast<const double*>(value), name, limits);
    case Kind::Text: return FaultOfText(*static_cast<const std::string*>(value), name);
    case Kind::Enum:                           // 0 is also what a record has that leaves the field out
        // A number without a name would reach code that has no case for it, so the row is refused.
        if (const int64_t number = EnumValue(type, value); number != 0 && EnumName(type, number).empty())
            return fmt::format("{} is {}, which this version does not know", name, number);
        break;
    case Kind::Optional:
        // An optional that holds nothing passes.
        if (const void* item = type.optional->get(value))
            check(item);
        break;
    case Kind::List:
        // The length comes first, so a list that is too long is refused without a look at its
        // items.
        fault = FaultOfLength(type.list->size(value), name);
        for (size_t i = 0; i < type.list->size(value) && !fault; ++i)
            check(static_cast<const char*>(type.list->data(value)) + i * type.element->size);
        break;
    case Kind::Map:
        // The walk takes a plain function and a pointer, so `check` travels as that pointer and is
        // cast back inside. The cast must name the very type of `check`.
        type.map->each(value, &check, [](void* c, const void*, const void* item) { (*static_cast<decltype(check)*>(c))(item); });
        break;
    // Passes on `otherwise` and not `limits`: the range of the field that holds a record says
    // nothing about the record's own fields. The rules name a nested record without what encloses
    // it, hence SimpleName.
    case Kind::Record: return FaultOfFields(value, type, SimpleName(type.name), otherwise);
    default: break;
    }
    return fault;
}

Fault FaultOfFields(const void* record, const Type& type, std::string_view owner, Limits otherwise)
{
    Fault fault;
    for (const Field* field = type.fields; field < type.fields + type.count && !fault; ++field)
        if (field->toBase)
            fault = FaultOfFields(field->toBase(const_cast<void*>(record)), *field->type, owner, otherwise);
        else if (!field->property)
            fault = FaultOfValue(static_cast<const char*>(record) + field->offset, *field->type, field->name,
                                 LimitsOf(owner, field->name, otherwise), otherwise);
    return fault;
}

Fault FaultOfFile(const std::string& path)
{
    // Paths are given without an extension, and either kind of file will do.
    return FindResource(path, {".json", ".xml"}) ? Fault() : fmt::format("the file {} is named, which the game does not have", path);
}

Fault FaultOfPlace(const StageMetaVask& stage)
{
    if (stage.lightPresets.empty())
        return "there are no lightPresets";
    for (const std::string& scene : stage.lightPresets)
        if (Fault fault = FaultOfFile("Scenes/" + scene))
            return fault;
    // Scenes must be in the game, but a road may also have been downloaded, so a missing file is
    // forgiven when the cache has a text for it. The roads therefore have to be in the cache
    // before the table of stages is checked.
    const Fault fault = FaultOfFile(stage.levelResourcePath);
    return fault && CDNManagerStages::GetAsTextByResourcePath(stage.levelResourcePath).empty() ? fault : Fault();
}

Fault FaultOfStage(const StageMetaVask& stage)
{
    // The rule for finishDistance lets -1 through for all stages, and only the kind of stage tells
    // whether that makes sense. A race that needs a finish is refused at -1 and at 0, an
    // open-ended one is not. The upper end was tested with the rules, so it is left wide here.
    const bool mayBeEndless = Info(stage.stageType).isOpenEnded;
    if (Fault fault = FaultOfNumber(stage.finishDistance, "finishDistance", {mayBeEndless ? -1.0 : 1.0, huge}))
        return fault;
    return FaultOfPlace(stage);
}

Fault FaultOfContainer(const ContainerMetaVask& container)
{
    // Added up over all cells, since one container fills one bag: two cells of 6,000 pass one by
    // one but make 12,000 together, above largestBag. A double holds the sum without overflow.
    double sum = 0;
    for (const GeneratorCell& cell : container.cellGenerators)
    {
        if (Fault fault = FaultOfNumber(double(cell.items.size()), "the number of items", {0, 255}))
            return fault;
        sum += double(cell.CalcIndexCount());
    }
    return FaultOfNumber(sum, "the sum of chances", {0, largestBag});
}

Fault FaultOfRecord(const void* record, const Type& type)
{
    // Goes first, because the tests below build on it: the cells of a container, for instance, are
    // already known to be no more than 30 when they are added up.
    if (Fault fault = FaultOfFields(record, type, type.name, usual))
        return fault;
    if (&type == TypeOf<StageMetaVask>())
        return FaultOfStage(*static_cast<const StageMetaVask*>(record));
    if (&type == TypeOf<ContainerMetaVask>())
        return FaultOfContainer(*static_cast<const ContainerMetaVask*>(record));
    if (&type == TypeOf<PlayerCarMetaVask>())
        return FaultOfFile("Cars/" + static_cast<const PlayerCarMetaVask*>(record)->prefabName);
    if (&type == TypeOf<RivalCarMetaVask>())
        return FaultOfFile("Cars/" + static_cast<const RivalCarMetaVask*>(record)->prefabName);
    return {};
}

// Offers, events, notes, hints and gifts come and go, and a race needs nothing that only makes it harder or easier. The game
// lives on all other tables.
constexpr std::string_view mayBeEmpty[] = {
    "SpecialOfferMeta", "TimedEventMetaVask", "PushNoteMetaVask", "GameStoryHintMeta", "GameStorePrivilegesMetaVask",
    "CompensatorCoeffMetaVask", "ForceRivalsBehaviourModelMeta", "RivalsDifficultyMultiplierMeta", "SoloStagesDifficultyModsMeta",
};
}

std::optional<std::string> FaultOf(const ISchema& table, std::string_view file)
{
    const Type& type = table.RecordType();
    // An empty table has no row that could be at fault, so without this test it would pass and
    // wipe out the built-in one.
    if (table.Count() == 0 && std::ranges::find(mayBeEmpty, type.name) == std::end(mayBeEmpty))
        return "it is empty";
    for (int i = 0; i < table.Count(); ++i)
        if (const Fault fault = FaultOfRecord(table.At(i), type))
            return file.empty() ? fmt::format("in row {} {}", i + 1, *fault) : fmt::format("in line {} {}", LineOf(*fault, file, i), *fault);
    return {};
}

std::optional<std::string> FaultOf(const GlobalParams& params)
{
    // The empty name appears in no message, as the fields bring their own. The fields get the
    // usual limits where no rule names them.
    if (Fault fault = FaultOfValue(&params, *TypeOf<GlobalParams>(), "", any, usual))
        return fault;
    // Checked on the finished values and not on the text, so a text can fail through what it
    // leaves out. With the defaults in force, one that only raises frontSpawnDistance to 450 is
    // refused, because frontDespawnDistance stays at 400 and cars would appear beyond the distance
    // at which they are taken away.
    const auto& traffic = params.trafficSpawnParams;
    const struct
    {
        std::string_view name;
        double value;
        Limits limits;
    } pairs[] = {                              // whose ends follow from each other
        {"frontDespawnDistance", traffic.frontDespawnDistance, {traffic.frontSpawnDistance, huge}},
        {"limitMaxDensity", traffic.limitMaxDensity, {traffic.limitMinDensity, huge}},
        {"maxRivalCopyRatio", params.rivalsParams.maxRivalCopyRatio, {params.rivalsParams.minRivalCopyRatio, huge}},
        {"maxAllowedCurFuel", double(params.fuelParams.maxAllowedCurFuel), {double(params.fuelParams.initialFuelMaxSize), huge}},
    };
    for (const auto& [name, value, limits] : pairs)
        if (Fault fault = FaultOfNumber(value, name, limits))
            return fault;
    return {};
}

std::optional<std::string> FaultOf(const TuningData& tuning)
{
    // An empty list is refused here, as Apply would fill the table of rims with it and leave no
    // rim to be found.
    return tuning.wheelRims.empty() ? "there are no rims" : FaultOf(&tuning, *TypeOf<TuningData>());
}

std::optional<std::string> FaultOf(const void* record, const Type& type)
{
    // Wide limits, since such records may hold offsets and angles below 0. Records that have rules
    // are still held to them.
    return FaultOfValue(record, type, "", any, any);
}

// Where it begins; the file's end for one that is not there.
static size_t PlaceOfRow(std::string_view json, int row)
{
    // Traced for row 1: the outer brace raises the depth to 1 and the list to 2. The first row
    // opens at depth 2 and only counts `row` down to 0; the second opens there too and is
    // returned. What opens deeper inside a row leaves the count alone.
    int depth = 0;                             // 2: in the list, which is a member of the whole
    for (size_t i = 0; i < json.size(); ++i)
        switch (json[i])
        {
        case '{': case '[':
            if (depth++ == 2 && row-- == 0)
                return i;
            break;
        case '}': case ']': --depth; break;
        // Strings are skipped so that brackets in a text do not count. A backslash also skips the
        // character behind it, so an escaped quote does not end the string.
        case '"': for (++i; i < json.size() && json[i] != '"'; ++i) i += json[i] == '\\'; break;
        // Brackets and quotes in a comment must not count either. On a last line without a break
        // find gives npos, and min turns that into the end of the file.
        case '/': i = std::min(json.find('\n', i), json.size()); break;           // a comment
        default: break;
        }
    return json.size();
}

int LineOf(std::string_view fault, std::string_view file, int row)
{
    // The search is kept between the start of this row and the start of the next, so the same
    // field in another row is not found. A negative row means the whole file.
    const size_t begin = row < 0 ? 0 : PlaceOfRow(file, row), end = row < 0 ? file.size() : PlaceOfRow(file, row + 1);
    // A name follows an angle bracket in XML and a quote in JSON.
    const char before = file.starts_with('<') ? '<' : '"';
    // Looks for the fault's first word: "sectorLength is 0, and must..." searches for
    // sectorLength. A word without a space, such as a bare key, is taken whole.
    const size_t place = file.substr(0, end).find(before + std::string(fault.substr(0, fault.find(' '))), begin);
    return 1 + int(std::ranges::count(file.substr(0, place == file.npos ? begin : place), '\n'));
}
