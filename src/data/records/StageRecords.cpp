/*
 * Lists the stored fields of stages, race chains, their rewards and the player's progress, and
 * holds the small rules that go with them. A chain admits a car only if it passes both the list of
 * permitted cars and the class limit. Progress is kept as counters by type, which can be filled
 * from the older fixed set of fields; a counter that is absent reads as 0.
 */
#include "data/records/StageRecords.h"

// Positions in this list are not the values: Free is tenth here but is 100 in the enum.
DESCRIBE_ENUM(StageType, Race, Knockout, SoloRace, Duel, CleanRide, Drift, Points, Police, Elimination, Free,
              Multiplayer, TimedEvent, FreeRide, None);
DESCRIBE_ENUM(RaceType, Race, XRace, MonoRace, RandomRace, FreeRace, TimedEvent, FreeRide, Multiplayer);
DESCRIBE_ENUM(StageTypeInfo, Caption, Description);
DESCRIBE_ENUM(RatingComparasionViewType, None, StaticVeryEasy, StaticEasy, StaticNormal, StaticHard, StaticVeryHard,
              Full, OnlyBadge, OnlyRating);
DESCRIBE_ENUM(CarClassAcceptance, AnyClass, SpecifiedClasses, SpecificCar, HardcodedCar);
DESCRIBE_ENUM(SpecialRaceSubType, None, RandomEasy, RandomNormal, RandomHard, Mono, X);
DESCRIBE_ENUM(CountryPointType, None, Texas, Texas2, Paris, Australia, Russia, NewYork, Canada);
DESCRIBE_ENUM(CopBehaviourType, Passive, Normal, Agressive);

// m_extraTime is left out on purpose: it belongs to one running race, and GetTime adds it to the
// stored times.
DESCRIBE(SoloRaceTimeSetup, FIELD(goldTime), FIELD(deltaTime));
DESCRIBE(DriftRaceScoresSetup, FIELD(goldScore), FIELD(silverScore), FIELD(bronzeScore));
DESCRIBE(RacePointLocation, FIELD(distance), FIELD(horzDistance));
DESCRIBE(TrafficGenParams, FIELD(trafficDensity), FIELD(smallCars), FIELD(fastCars), FIELD(lightTrucks),
         FIELD(heavyTrucks), FIELD(freeLaneIgnorePercent));
DESCRIBE(TrafficGenSector, FIELD(sectorLength), FIELD(forwardSide), FIELD(oppositeSide));
DESCRIBE(TrafficPoliceSpawnPoint, FIELD(distance), FIELD(policeCars), FIELD(offset), FIELD(behaviourType));
DESCRIBE(PoliceModeRivalData, FIELD(startingDistance), FIELD(health));
DESCRIBE(PoliceModeData, FIELD(rivalData));
DESCRIBE(AdvancedTrackSegmentsParams, FIELD(turn1Radius), FIELD(turn2Radius), FIELD(turn3Radius),
         FIELD(raise1AngleDeg), FIELD(raise2AngleDeg), FIELD(raise3AngleDeg), FIELD(banking1AngleDeg),
         FIELD(banking2AngleDeg));
DESCRIBE(CheckPointInfo, FIELD(distanceRatio), FIELD(timeLimit), FIELD(reward), FIELD(number));
DESCRIBE(SpecialRacesSubTypeCount, FIELD(subType), FIELD(count));
// There is no DbItem base, because id() is worked out from order and raceChainId. Orders have to
// stay below 100: order 101 of chain 5000 would give 500101, the same id as order 1 of chain 5001.
DESCRIBE(StageMetaVask, FIELD(name), FIELD(order), FIELD(raceChainId), FIELD(requiredRating), FIELD(bossId),
         FIELD(stageType), FIELD(lightPresets), FIELD(carClassAcceptance), FIELD(acceptedCarBodyTypes),
         FIELD(acceptedRivalCarBodyTypes), FIELD(hardcodedCarId), FIELD(finishDistance), FIELD(spawnTraffic),
         FIELD(trafficBlockLen), FIELD(trafficCarCount), FIELD(trafficOppoCarCount), FIELD(trafficDataName),
         FIELD(trafficSectors), FIELD(racePoints), FIELD(policeSpawnPoints), FIELD(rivalsData), FIELD(policeMode),
         FIELD(turn1Radius), FIELD(turn2Radius), FIELD(turn3Radius), FIELD(verticalRadius), FIELD(verticalRadius2),
         FIELD(segmentsParams), FIELD(aiCopyRatio), FIELD(aiForceCarId), FIELD(smallCars), FIELD(fastCars),
         FIELD(lightTrucks), FIELD(heavyTrucks), FIELD(policeCars), FIELD(startMonologueId), FIELD(endMonologueId),
         FIELD(levelResourcePath), FIELD(levelSeed), FIELD(startingNitro), FIELD(raceTimeSetup),
         FIELD(driftScoreSetup), FIELD(raceSubType));
DESCRIBE(RaceChainUnlockData, FIELD(chainId), FIELD(linkedStageId));
DESCRIBE(RaceChainMetaVask, BASE(DbItem), FIELD(name), FIELD(requiredRating), FIELD(mapFoneName), FIELD(bossId),
         FIELD(unlock), FIELD(campaignId), FIELD(mapCountryPoint), FIELD(maxCarClass), FIELD(onlyCarIds),
         FIELD(specialRaces));
DESCRIBE(CountryPointStagesMetaVask, BASE(DbItem), FIELD(name), FIELD(countryType), FIELD(stagesNames));
// Its id is derived as for StageMetaVask, so order and raceChainId must equal those of the stage
// it rewards.
DESCRIBE(StageDropMetaVask, FIELD(name), FIELD(order), FIELD(raceChainId), FIELD(reward));
DESCRIBE(ChapterRewardMeta, BASE(DbItem), FIELD(name), FIELD(chapterId), FIELD(dropReward));
DESCRIBE(SoloStagesDifficultyModsMeta, BASE(DbItem), FIELD(name), FIELD(stageType), FIELD(bonusTimeModStep),
         FIELD(penaltyTimeModStep), FIELD(bonusTrafficModStep), FIELD(penaltyTrafficModStep));

DESCRIBE_ENUM(UnifiedDifficulty, Easy, Normal, Hard);

DESCRIBE(StageDifficultyMeta, BASE(DbItem), FIELD(name), FIELD(ratingDeltaMin), FIELD(ratingDeltaMax),
         FIELD(difficultyLocKey), FIELD(color), FIELD(unifiedDifficulty));
DESCRIBE(StageStatistics, STORED_AS("DB.Meta.NonStatic.StageStatistics"), FIELD(finishRank), FIELD(numberOfTries), FIELD(numberOfSuccessfullTries),
         FIELD(numberOfFailedTries), FIELD(numberOfLeftTries), FIELD(winsNoBoosters), FIELD(winsFirstAttempt),
         FIELD(usedVIPBoosters));

DESCRIBE_ENUM(StageStatsType, FinishRank, WinsFirstAttempt, WinsNoBoosters, VipBoosters, Tries, TriesSuccess,
              TriesFailed, TriesLeft, TriesSkip, SecondRacesTries);

// The keys inside are the numbers of StageStatsType, so renumbering that enum would give stored
// counters another meaning.
DESCRIBE(StageStats, STORED_AS("DB.Meta.NonStatic.StageStats"), FIELD(stats));
DESCRIBE(StageUnlockData, STORED_AS("DB.Meta.NonStatic.StageUnlockData"), FIELD(raceChainId), FIELD(stageOrder));

// Health differs from the 100 that a PoliceModeRivalData gets when none is given; the distance is
// the same.
const PoliceModeRivalData PoliceModeRivalData::Default{.startingDistance = 10, .health = 300};

// Works on a copy, so the parameters of the stage itself keep their slopes.
AdvancedTrackSegmentsParams AdvancedTrackSegmentsParams::Clone(bool reversed) const
{
    AdvancedTrackSegmentsParams copy = *this;
    if (reversed)
        copy.Reverse();
    return copy;
}

// Changes the object in place, and a second call undoes the first: raises of 3, -3 and 5 become
// -3, 3 and -5. Turn radii and banking stay as they are.
void AdvancedTrackSegmentsParams::Reverse()
{
    raise1AngleDeg = -raise1AngleDeg;
    raise2AngleDeg = -raise2AngleDeg;
    raise3AngleDeg = -raise3AngleDeg;
}

bool RaceChainMetaVask::IsCarAvailable(const PlayerCarMetaVask* car) const
{
    // The null test has to come first, since both checks after it read the car. No car counts as
    // not available.
    return car && !IsLockedByPermittedCars(car->id()) && !IsLockedByMaxClass(*car);
}

bool RaceChainMetaVask::IsLockedByPermittedCars(int carId) const
{
    // Without the test for an empty list the search would find nothing and lock every car.
    return !onlyCarIds.empty() && std::ranges::find(onlyCarIds, carId) == onlyCarIds.end();
}

bool RaceChainMetaVask::IsLockedByMaxClass(const PlayerCarMetaVask& car) const
{
    // None has to be ruled out before comparing, as it means no limit rather than a class. A car
    // of exactly the highest class is still let in.
    return maxCarClass != CarClass::None && maxCarClass < car.carClass;
}

// Carries the counters of an older profile over into the map. TriesSkip and SecondRacesTries have
// no older field, so they stay absent.
StageStats::StageStats(const StageStatistics& older)
{
    const std::pair<StageStatsType, int> counters[] = {
        {StageStatsType::FinishRank, older.finishRank},
        {StageStatsType::Tries, older.numberOfTries},
        {StageStatsType::TriesSuccess, older.numberOfSuccessfullTries},
        {StageStatsType::TriesFailed, older.numberOfFailedTries},
        {StageStatsType::TriesLeft, older.numberOfLeftTries},
        {StageStatsType::WinsFirstAttempt, older.winsFirstAttempt},
        {StageStatsType::WinsNoBoosters, older.winsNoBoosters},
        {StageStatsType::VipBoosters, older.usedVIPBoosters},
    };
    // Zeros are skipped to keep the map small, which loses nothing because Get gives 0 for them
    // anyway. A finish rank of 2 and 5 tries, with the rest at 0, leave two entries: key 0 with 2
    // and key 10 with 5.
    for (const auto& [type, value] : counters)
        if (value > 0)
            Set(type, value);
}

int StageStats::Get(StageStatsType type) const
{
    // Looks the key up without inserting it, so reading a counter never adds an entry.
    const int* value = stats.Find(int(type));
    return value ? *value : 0;
}

bool StageStats::IsEmpty() const
{
    // True for a map without entries as well as for one that holds only zeros, which Set can leave
    // behind. A negative counter, which Increase does not prevent, makes it false.
    return std::ranges::all_of(stats, [](const auto& counter) { return counter.second == 0; });
}
