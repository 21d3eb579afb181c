#pragma once
// One free race, and how far the player has come in it. FreeRaceManager (campaign/Campaign.h) has them all.
#include "campaign/Campaign.h"
#include "data/records/EconomyRecords.h"
#include "data/records/SideModeRecords.h"

struct FreeRaceInfo
{
    FreeRaceInfo(const FreeRaceMetaVask& race, const StageMetaVask& stage);

    const FreeRaceMetaVask& raceMeta;
    bool isPurchased = false;
    int progressValue = 0;                             // the most checkpoints that one run has reached
    bool isNewRecord = false;                          // the last run has raised it

    int order() const { return raceMeta.order; }
    const std::string& stringId() const { return raceMeta.stringId; }
    std::string GetName() const;                       // in the player's language
    const StageMetaVask& GetStageMeta() const { return m_stage; }
    // One that he has driven was free then, and stays open.
    bool IsLocked() const { return raceMeta.costType != CostType::Free && !isPurchased && progressValue == 0; }
    std::shared_ptr<StageMetaWrapper> CreateRaceMetaWrapper() const;

    // Checkpoints count from 1, and the last one is the finish.
    const std::vector<CheckPointInfo>& GetCheckPoints() const { return m_checkPoints; }
    const CheckPointInfo* GetCheckPoint(int number) const;             // null: there is no such
    const CheckPointInfo& GetNearestCheckPoint(int number) const;      // or the first, or the last
    const CheckPointInfo& GetCurrentCheckPoint() const { return GetNearestCheckPoint(progressValue); }
    const CheckPointInfo& GetNextOrLastCheckPoint() const { return GetNearestCheckPoint(progressValue + 1); }
    bool IsCheckpointRewarded(int number) const { return progressValue >= number; }
    int progressMax() const { return int(m_checkPoints.size()); }
    float progressRatio() const { return Clamp01(float(progressValue) / float(progressMax())); }

    // Metres from the start; as a text, kilometres with one decimal, also for who drives in miles.
    int finishDistance() const { return m_stage.finishDistance; }
    float nextDistance() const { return GetNextOrLastCheckPoint().distanceRatio * float(finishDistance()); }
    std::string finishDistanceAsString() const { return FormatDistance(float(finishDistance()), ".0"); }
    std::string nextDistanceAsString() const { return FormatDistance(nextDistance(), ".0"); }
    static std::string FormatDistance(float metres, std::string_view decimals);
    static std::string DistanceUnit();                 // "km"

    // Spare
    float currentDistance() const { return GetCurrentCheckPoint().distanceRatio * float(finishDistance()); }
    std::string currentDistanceAsString() const { return FormatDistance(currentDistance(), ".0"); }

private:
    const StageMetaVask& m_stage;
    std::vector<CheckPointInfo> m_checkPoints;         // never empty
};
