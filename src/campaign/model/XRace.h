#pragma once
// X races are driven with a car that the player cannot own. Each such car has one chain, and the chains follow each other.
#include "engine/Object.h"

struct PlayerCarMetaVask;
struct StageMetaVask;

class XRace : public Component
{
public:
    // Both in the order of the chains.
    const std::vector<int>& GetOrderedChainIds() const { return m_orderedChainIds; }
    std::vector<int> GetXRaceCarIds() const;

    // Spare: spare/SideModes.cpp
    std::vector<const PlayerCarMetaVask*> GetXRaceCars() const;        // null for a car without a record
    int GetLastUnlockedXChainId() const;               // -1: none
    bool IsNewXStagesAvailable() const;
    static const StageMetaVask* GetNextStage(const StageMetaVask& stage);      // null after the last of its chain
    static bool IsCompleted(const StageMetaVask& stage);

private:
    void Awake() override;

    std::vector<int> m_orderedChainIds;
};
