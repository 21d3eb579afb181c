/*
 * Keeps one table that says how each kind of stage behaves: its clock, marker, goal, how it is won
 * and which two boosters go with it. Info hands out the row for a type, so rules can ask for a
 * trait instead of testing types one by one. IsOffered reads the same table the other way round,
 * from a booster to the kinds that list it.
 */
#include "data/rules/StageKinds.h"
#include "data/records/EconomyRecords.h"
#include "data/records/StageRecords.h"

static std::span<const StageKind> Kinds()
{
    using Clock = StageKind::Clock;
    using Marker = StageKind::Marker;
    using Goal = StageKind::Goal;
    using enum BoosterType;
    static constexpr std::array nitros = {NitroRecovery, NitroRecovery2}, forRamming = {IncreasedDamageToRivals, NitroRecovery};
    // Static, because the returned span only points at the rows. Designated initialisers must
    // follow the order of StageKind's members, and a trait left out takes its default.
    static constexpr StageKind kinds[] = {
        {.type = StageType::Race,        .isWonByPlace = true, .boosters = nitros},
        {.type = StageType::Duel,        .isWonByPlace = true, .boosters = nitros},
        {.type = StageType::Knockout,    .goal = Goal::NextGate, .isWonByPlace = true, .rivalsDropOutInTurn = true,
                                         .boosters = {NitroRecovery, AntiKnockout}},
        {.type = StageType::SoloRace,    .clock = Clock::Left, .boosters = {NitroRecovery, MoreTime}},
        {.type = StageType::CleanRide,   .clock = Clock::Left, .goal = Goal::Touches, .boosters = {NitroRecovery, CleanRideTouch}},
        {.type = StageType::Drift,       .clock = Clock::Left, .goal = Goal::DriftPoints, .boosters = nitros},
        {.type = StageType::Points,      .clock = Clock::Left, .hasRacePoints = true, .boosters = {MoreTime, RacePointSkip}},
        {.type = StageType::Police,      .marker = Marker::Health, .isPursuit = true, .isPolice = true, .boosters = forRamming},
        {.type = StageType::Elimination, .marker = Marker::Health, .isPursuit = true, .boosters = forRamming},
        {.type = StageType::Free,        .isOpenEnded = true, .isModeOfItsOwn = true, .boosters = nitros},
        {.type = StageType::FreeRide,    .clock = Clock::Spent, .marker = Marker::Duel, .isOpenEnded = true,
                                         .isModeOfItsOwn = true, .boosters = nitros},
        {.type = StageType::Multiplayer, .clock = Clock::Spent, .marker = Marker::Ghost, .isModeOfItsOwn = true, .boosters = nitros},
        {.type = StageType::TimedEvent,  .boosters = nitros},
        {.type = StageType::None,        .boosters = nitros},
    };
    return kinds;
}

const StageKind& Info(StageType type)
{
    const auto found = std::ranges::find(Kinds(), type, &StageKind::type);
    // Each call of Kinds() makes a new span over the same array, so iterators from two calls can
    // be compared. StageType::None has a row and does not throw; a type without one does.
    if (found == Kinds().end())
        throw std::logic_error("No row for the kind of stage " + ToString(type));
    return *found;
}

bool IsOffered(BoosterType booster)
{
    // RPM is in no row, so it is let through by name. For the others one row is enough:
    // CleanRideTouch is listed for CleanRide alone and still counts as offered.
    return booster == BoosterType::RPM || std::ranges::any_of(Kinds(), [booster](const StageKind& kind)
    {
        return std::ranges::count(kind.boosters, booster) > 0;
    });
}
