#include "data/updates/ContentChecks.h"
#include "data/records/CarRecords.h"
#include "data/records/EconomyRecords.h"
#include "data/records/RewardRecords.h"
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

constexpr size_t longestList = 5000;           // each start reads them all, and some screens show a card for each

struct Limit
{
    std::string_view name;
    double value, least, most;
};

Fault FirstBroken(std::initializer_list<Limit> limits)
{
    for (const Limit& limit : limits)
        if (!(limit.value >= limit.least && limit.value <= limit.most))        // also what is no number
            return fmt::format("{} is {}, and must lie between {} and {}", limit.name, limit.value, limit.least, limit.most);
    return {};
}

Fault FaultOfText(const std::string& text, std::string_view name)
{
    if (text.size() > longestText)
        return fmt::format("{} is a text of {} bytes, and may have {}", name, text.size(), longestText);
    return IsOnThisMachine(text) ? fmt::format("{} leads to the player's own machine", name) : Fault();
}

// What the player is given. With a number below 0 a grant would take something away; an id of -1 names nothing.
constexpr std::string_view grants[] = {
    "StoreItemMetaVask", "BodyKitStoreParams", "VIPDeliveryMetaVask", "VIPLevelsMetaVask", "DropCoins", "DropGold", "DropExperience",
    "DropItem", "GenItem", "GameStoryReward", "RestReward",
};

bool IsGrant(const Type& type)
{
    return std::ranges::find(grants, type.name) != std::end(grants);
}

Fault FaultOfAmount(int amount, std::string_view name)
{
    return FirstBroken({{name, double(amount), name.ends_with("Id") ? -1.0 : 0.0, 1e9}});
}

// Of any number or text in a described value, however deep.
Fault FaultOfValues(const void* value, const Type& type, std::string_view name)
{
    constexpr double huge = 1e12;              // sums and squares of smaller ones are still numbers
    Fault fault;
    if (type.kind == Kind::Float)
        fault = FirstBroken({{name, *static_cast<const float*>(value), -huge, huge}});
    else if (type.kind == Kind::Double)
        fault = FirstBroken({{name, *static_cast<const double*>(value), -huge, huge}});
    else if (type.kind == Kind::Text)
        fault = FaultOfText(*static_cast<const std::string*>(value), name);
    else if (type.kind == Kind::Enum)          // 0 is also what a record has that leaves the field out
    {
        if (const int64_t number = EnumValue(type, value); number != 0 && EnumName(type, number).empty())
            fault = fmt::format("{} is {}, which this version does not know", name, number);
    }
    else if (type.kind == Kind::Optional && type.optional->get(value))
        fault = FaultOfValues(type.optional->get(value), *type.element, name);
    else if (type.kind == Kind::List)
    {
        if (type.list->size(value) > longestList)
            return fmt::format("{} is a list of {}, and may have {}", name, type.list->size(value), longestList);
        const char* items = static_cast<const char*>(type.list->data(value));
        for (size_t i = 0; i < type.list->size(value) && !fault; ++i)
            fault = FaultOfValues(items + i * type.element->size, *type.element, name);
    }
    else if (type.kind == Kind::Map)
    {
        auto check = [&](const void* item) { fault = fault ? fault : FaultOfValues(item, *type.element, name); };
        type.map->each(value, &check, [](void* c, const void*, const void* item) { (*static_cast<decltype(check)*>(c))(item); });
    }
    else if (type.kind == Kind::Record)
        for (const Field* field = type.fields; field < type.fields + type.count && !fault; ++field)
        {
            const void* place = static_cast<const char*>(value) + field->offset;
            if (field->toBase)
                fault = FaultOfValues(field->toBase(const_cast<void*>(value)), *field->type, name);
            else if (!field->property && field->type->kind == Kind::Int && IsGrant(type))
                fault = FaultOfAmount(*static_cast<const int*>(place), field->name);
            else if (!field->property)
                fault = FaultOfValues(place, *field->type, field->name);
        }
    return fault;
}

Fault FaultOfFile(const std::string& path)
{
    return FindResource(path, {".json", ".xml"}) ? Fault() : fmt::format("the file {} is named, which the game does not have", path);
}

Fault FaultOfPlace(const StageMetaVask& stage)
{
    if (stage.lightPresets.empty())
        return "there are no lightPresets";
    for (const std::string& scene : stage.lightPresets)
        if (Fault fault = FaultOfFile("Scenes/" + scene))
            return fault;
    const Fault fault = FaultOfFile(stage.levelResourcePath);
    return fault && CDNManagerStages::GetAsTextByResourcePath(stage.levelResourcePath).empty() ? fault : Fault();
}

Fault FaultOfStage(const StageMetaVask& stage)
{
    const bool mayBeEndless = Info(stage.stageType).isOpenEnded;
    constexpr double longest = 50'000;         // metres; a road with a finish is laid at once
    for (const TrafficGenSector& sector : stage.trafficSectors)
        if (Fault fault = FirstBroken({{"sectorLength", sector.sectorLength, 1, 1e6},
                                       {"trafficDensity", sector.forwardSide.trafficDensity, 0, 10},
                                       {"trafficDensity", sector.oppositeSide.trafficDensity, 0, 10}}))
            return fault;
    for (const TrafficPoliceSpawnPoint& point : stage.policeSpawnPoints)
        if (Fault fault = FirstBroken({{"policeCars", double(point.policeCars), 0, 100}}))
            return fault;
    const Fault fault = FirstBroken({{"finishDistance", double(stage.finishDistance), mayBeEndless ? -1.0 : 1.0, longest},
                                     {"the number of rivals", double(stage.rivalsData.size()), 0, 30},
                                     {"the number of race points", double(stage.racePoints.size()), 0, 1000}});
    return fault ? fault : FaultOfPlace(stage);
}

// What is drawn at random lies in a bag, as often as its chance says, and the bag is saved.
constexpr double largestBag = 10'000;

Fault FaultOfContainer(const ContainerMetaVask& container)
{
    double sum = 0;
    for (const GeneratorCell& cell : container.cellGenerators)
    {
        if (Fault fault = FirstBroken({{"the number of items", double(cell.items.size()), 0, 255}}))
            return fault;
        for (const GenItem& item : cell.items)
            if (Fault fault = FirstBroken({{"chance", double(item.chance), 0, 1e6}}))
                return fault;
        sum += double(cell.CalcIndexCount());
    }
    return FirstBroken({{"the sum of chances", sum, 0, largestBag}});
}

Fault FaultOfRecord(const void* record, const Type& type)
{
    if (Fault fault = FaultOfValues(record, type, ""))
        return fault;
    if (&type == TypeOf<StageMetaVask>())
        return FaultOfStage(*static_cast<const StageMetaVask*>(record));
    if (&type == TypeOf<ContainerMetaVask>())
        return FaultOfContainer(*static_cast<const ContainerMetaVask*>(record));
    if (&type == TypeOf<StoreItemMetaVask>())          // containers are given one by one
        return FirstBroken({{"countToBuy", double(static_cast<const StoreItemMetaVask*>(record)->countToBuy), 0, 1000}});
    if (&type == TypeOf<VIPDeliveryMetaVask>())
        return FirstBroken({{"durationDays", double(static_cast<const VIPDeliveryMetaVask*>(record)->durationDays), 0, 36'500}});
    if (&type == TypeOf<SpecialOfferMeta>())
        return FirstBroken({{"chanceInCategory", double(static_cast<const SpecialOfferMeta*>(record)->chanceInCategory), 0, largestBag}});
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

std::optional<std::string> FaultOf(const ISchema& table)
{
    const Type& type = table.RecordType();
    if (table.Count() == 0 && std::ranges::find(mayBeEmpty, type.name) == std::end(mayBeEmpty))
        return "it is empty";
    if (size_t(table.Count()) > longestList)
        return fmt::format("it has {} rows, and may have {}", table.Count(), longestList);
    for (int i = 0; i < table.Count(); ++i)
        if (const Fault fault = FaultOfRecord(table.At(i), type))
            return fmt::format("in row {} {}", i + 1, *fault);
    return {};
}

// Distances, speeds, angles and waits for putting a car back on the road.
static Fault FaultOfReset(const DrivingTuning::ResetParams& params)
{
    const Type& type = *TypeOf<DrivingTuning::ResetParams>();
    for (const Field* field = type.fields; field < type.fields + type.count; ++field)
        if (Fault fault = FirstBroken({{field->name, *reinterpret_cast<const float*>(reinterpret_cast<const char*>(&params) + field->offset), 0, 1'000}}))
            return fault;
    return {};
}

std::optional<std::string> FaultOf(const GlobalParams& params)
{
    if (Fault fault = FaultOfValues(&params, *TypeOf<GlobalParams>(), ""))
        return fault;
    if (Fault fault = FaultOfReset(params.resetParams))
        return fault;
    constexpr double longestStart = 60;        // seconds in which nobody can play
    const auto& traffic = params.trafficSpawnParams;
    const auto& nitro = params.nitroParams;
    const auto& grid = params.startPositionsParams;
    const auto& rivals = params.rivalsParams;
    return FirstBroken({
        {"frontSpawnDistance", traffic.frontSpawnDistance, 0, 5'000},
        {"frontDespawnDistance", traffic.frontDespawnDistance, traffic.frontSpawnDistance, 10'000},
        {"backDespawnDistance", traffic.backDespawnDistance, 0, 10'000},
        {"speedLimitMultiplier", traffic.speedLimitMultiplier, 0, 10},
        {"globalDensityFactor", traffic.globalDensityFactor, 0, 100},
        {"globalDensityFactorMp", traffic.globalDensityFactorMp, 0, 100},
        {"limitMaxDensity", traffic.limitMaxDensity, traffic.limitMinDensity, 100},
        {"nitroMax", nitro.nitroMax, 1, 1e6},
        {"spendSpeed", nitro.spendSpeed, 0.01, 1e6},
        {"maxTorque", nitro.maxTorque, 0.1, 10},
        {"revLimiter", nitro.revLimiter, 0.1, 10},
        {"maxClutchTorque", nitro.maxClutchTorque, 0.1, 10},
        {"frictionMultiplier", nitro.frictionMultiplier, 0.1, 10},
        {"playerDistanceFromStart", grid.playerDistanceFromStart, -150, 1'000},
        {"distanceIncrease", grid.distanceIncrease, -100, 100},
        {"maxRivalCopyRatio", rivals.maxRivalCopyRatio, rivals.minRivalCopyRatio, 10},
        {"initialFuelMaxSize", double(params.fuelParams.initialFuelMaxSize), 1, double(params.fuelParams.maxAllowedCurFuel)},
        {"loadSyncMaxWaitingTimeSeconds", double(params.general.loadSyncMaxWaitingTimeSeconds), 0, longestStart},
        {"socialGetTokenDelaySecAndroid", params.general.socialGetTokenDelaySecAndroid, 0, longestStart},
        {"socialGetTokenDelaySecIOS", params.general.socialGetTokenDelaySecIOS, 0, longestStart},
        {"the number of firstCars", double(params.tutorialParams.firstCars.size()), 1, 100},
    });
}

std::optional<std::string> FaultOf(const TuningData& tuning)
{
    if (tuning.wheelRims.empty())
        return "there are no rims";
    return FaultOfValues(&tuning, *TypeOf<TuningData>(), "");
}

std::optional<std::string> FaultOf(const void* record, const Type& type)
{
    return FaultOfValues(record, type, "");
}
