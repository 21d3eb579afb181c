/*
 * Stores the player's side modes: drawn special races, free races, the free ride, track settings
 * and the adaptive difficulty. Most of it lives in maps keyed by an id, and setters replace a
 * whole entry and save at once. The special races let the caller choose whether to save, so that
 * several changes can share one write. Difficulty states are stored by position rather than by
 * key, so the order of stageTypes is part of the saved format.
 */
#include "campaign/SideModesSaveData.h"
#include "foundation/Lists.h"

DESCRIBE(SpecialStageData, STORED_AS("SaveData.SpecialStageData"), FIELD(stageId), FIELD(levelResourcePath), FIELD(raceSubType));
DESCRIBE(SpecialRacesData, STORED_AS("SaveData.SpecialRacesData"), FIELD(chapterId), FIELD(seed), FIELD(randomStages),
         FIELD(monoStages), FIELD(xStages));
DESCRIBE(SpecialRacesSaveData, STORED_AS("SaveData.SpecialRacesSaveData"), BASE(SaveDataBase), FIELD(monoRaceSeen),
         FIELD(xRaceSeen), FIELD(randomRaceSeen), FIELD(specialRacesDatas));
DESCRIBE(FreeRacePrefs, STORED_AS("SaveData.FreeRacePrefs"), FIELD(order), FIELD(isPurchased), FIELD(lastRewardedCheckpoint));
DESCRIBE(FreeRaceSaveData, STORED_AS("SaveData.FreeRaceSaveData"), BASE(SaveDataBase), FIELD(savedData), FIELD(showGhost));
DESCRIBE(FreeRidePrefs, STORED_AS("SaveData.FreeRidePrefs"), FIELD(order), FIELD(isPurchased), FIELD(totalWins),
         FIELD(currentWinStreak), FIELD(bestWinStreak), FIELD(distance), FIELD(maxSpeed));
DESCRIBE(FreeRideSaveData, STORED_AS("SaveData.FreeRideSaveData"), BASE(SaveDataBase), FIELD(savedData), FIELD(selectedCard));
DESCRIBE(TrackSaveData, STORED_AS("SaveData.TrackSaveData"), BASE(SaveDataBase), FIELD(savedData));
DESCRIBE(DifficultyCompensatorCoeffState, FIELD(value), FIELD(counter));
DESCRIBE(DifficultyCompensatorSaveData, STORED_AS("SaveData.DifficultyCompensatorSaveData"), BASE(SaveDataBase), FIELD(states));
DESCRIBE(CustomStageCheatSaveData, STORED_AS("SaveData.CustomStageCheatSaveData"), BASE(SaveDataBase), FIELD(carId), FIELD(chainId),
         FIELD(stageOrder), FIELD(folderName), FIELD(fileName));

// Special races

SpecialRacesData* SpecialRacesSaveData::GetStagesData(int chapterId)
{
    // The contains test comes first because operator[] would add an empty entry for an unknown
    // chapter. The pointer leads into the map and ends with its entry, so it must not be kept
    // across RemoveAllDataExceptChapterIds.
    return specialRacesDatas.contains(chapterId) ? &specialRacesDatas[chapterId] : nullptr;
}

void SpecialRacesSaveData::SetStagesData(int chapterId, SpecialRacesData data, bool save)
{
    specialRacesDatas[chapterId] = std::move(data);
    if (save)
        Save();
}

bool SpecialRacesSaveData::RemoveAllDataExceptChapterIds(const std::vector<int>& chapterIds, bool save)
{
    // An empty list of chapters removes everything.
    const bool changed = std::erase_if(specialRacesDatas, [&](auto& entry) { return std::ranges::count(chapterIds, entry.first) == 0; }) > 0;
    if (changed && save)
        Save();
    // Reports the removal even when save is false, so the caller knows that a save is still due.
    return changed;
}

void SpecialRacesSaveData::SetSeen(std::vector<int>& cars, int carId, bool isSeen)
{
    if (isSeen)
        AddOnce(cars, carId);
    else
        std::erase(cars, carId);
    // Saves even if the car was already in the wanted state, unlike SetSeenRandomRace.
    Save();
}

void SpecialRacesSaveData::SetSeenRandomRace(bool isSeen)
{
    // The exchange returns the old value, so a save happens only when the flag really changes.
    if (std::exchange(randomRaceSeen, isSeen) != isSeen)
        Save();
}

// Free races and the free ride

void FreeRaceSaveData::SetPrefs(const FreeRacePrefs& prefs)
{
    // The key is taken from the record itself, so order must be filled in before the call.
    savedData[prefs.order] = prefs;
    Save();
}

FreeRidePrefs& FreeRideSaveData::GetOrCreatePrefs(int order)
{
    // operator[] creates a missing entry with order 0. Writing the key into it lets the record go
    // back through SetPrefs under the right id.
    savedData[order].order = order;
    return savedData[order];
}

void FreeRideSaveData::SetPrefs(const FreeRidePrefs& prefs)
{
    savedData[prefs.order] = prefs;
    Save();
}

void TrackSaveData::SetTrackDataForStage(const TrackCustomData& trackData, int stageId)
{
    savedData[stageId] = trackData;
    Save();
}

// Difficulty

int DifficultyCompensatorSaveData::StageTypeToIndex(StageType stageType)
{
    // The position in stageTypes is the slot in states: Knockout gives 2. A type outside the list
    // throws, since any number returned would point at a wrong slot or none.
    const auto found = std::ranges::find(stageTypes, stageType);
    if (found == stageTypes.end())
        throw std::logic_error("The saved difficulty has no place for " + ToString(stageType));
    return int(found - stageTypes.begin());
}

void DifficultyCompensatorSaveData::SaveCoeffs(const Coeffs& coeffs)
{
    // Starts from zeroed states, so a type that is absent from coeffs is stored as zero and keeps
    // its slot.
    states.assign(stageTypes.size(), {});
    for (const auto& [type, state] : coeffs)
        states[size_t(StageTypeToIndex(type))] = state;
    Save();
}

void DifficultyCompensatorSaveData::LoadCoeffs(Coeffs& coeffs) const
{
    // The shorter list sets the limit. With 6 stored states the first six types are filled, and
    // Police and Elimination keep what the caller had; surplus states are ignored.
    for (size_t slot = 0; slot < std::min(states.size(), stageTypes.size()); ++slot)
        coeffs[stageTypes[slot]] = states[slot];
}
