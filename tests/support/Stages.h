#pragma once
// Stages of the first chapter by what they are, so that a designer may add some. Whoever starts a game with one asks before
// there is a game.
#include "campaign/Campaign.h"
#include "data/records/StageRecords.h"
#include <functional>
#include <stdexcept>

inline int FirstStage(const std::function<bool(const StageMetaVask&)>& fits)
{
    if (BaseModel::QueryAll<StageMetaVask>().empty() && !LoadTables())
        throw std::runtime_error("No tables to test with");
    const StageMetaVask* found = BaseModel::Get<StageMetaVask>([&fits](const StageMetaVask& stage)
    {
        return stage.raceChainId == CampaignsIds::STORY && fits(stage);
    });
    return found ? found->id() : throw std::runtime_error("The first chapter has no such stage");
}

inline int FirstStage(StageType kind)
{
    return FirstStage([kind](const StageMetaVask& stage) { return stage.stageType == kind; });
}
