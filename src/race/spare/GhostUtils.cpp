/*
 * Returns the stored ghost of a track only if it fits the present road. A missing ghost comes back
 * empty without a word; one of another road is logged and dropped.
 */
#include "engine/Log.h"
#include "race/Race.h"
#include "race/ghosts/GhostRecording.h"
#include <fmt/format.h>

std::optional<GhostData> GhostUtils::LoadGhostData(int trackId, RaceType raceType)
{
    std::optional<GhostData> ghost = GhostData::LoadFromFile(trackId, raceType);
    if (!ghost || IsOfThisRoad(*ghost))
        return ghost;
    LogError(fmt::format("[Multiplayer-Ghost] LoadGhostData:  Wrong level seed: {} for ->{}. TrackId: {}",
                         RaceGameCtx::instance ? RaceGameCtx::instance->seed : 0, ToString(raceType), trackId));
    return {};
}
