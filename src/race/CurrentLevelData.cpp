/*
 * The global generator is seeded from the stage, and its state is kept in levelStream between
 * stable draws. A stable draw puts that state back, draws, and saves it again, so other draws in
 * between do not shift it.
 */
#include "race/CurrentLevelData.h"
#include "data/records/StageRecords.h"
#include "engine/Hash.h"
#include "engine/Time.h"
#include "foundation/Shuffle.h"

static Random::State levelStream{};

static void SeedLevel(const StageMetaVask& stage)
{
    // A boss's stages share one seed, whatever their names: boss 2 gives 494.
    const uint32_t seed = stage.bossId == -1 ? TextHash(stage.levelResourcePath) ^ TextHash(stage.name) : uint32_t(stage.bossId) * 247u;
    Random::Seed(int(seed));
}

void CurrentLevelData::Init(const StageMetaVask& stage, std::optional<TrackCustomData> custom)
{
    stageMeta = &stage;
    trackCustomData = custom;
    SeedLevel(stage);
    SaveStableRandom();
}

int CurrentLevelData::LevelStableRandom(int min, int max)
{
    RestoreStableRandom();
    const int drawn = Random::RangeInt(min, max);
    SaveStableRandom();
    return drawn;
}

void CurrentLevelData::RestoreStableRandom()
{
    Random::SetState(levelStream);
}

void CurrentLevelData::SaveStableRandom()
{
    levelStream = Random::GetState();
}

void CurrentLevelData::Foresee(const StageMetaVask& stage, const std::function<void()>& draw)
{
    // Only the global state is put back, so `draw` has to use that generator and not
    // LevelStableRandom, which would move levelStream.
    const Random::State before = Random::GetState();
    SeedLevel(stage);
    RandomIndex(stage.lightPresets);                   // the scene is drawn first
    draw();
    Random::SetState(before);
}

void CurrentLevelData::SeedAttempt()
{
    if (!attemptsRepeat)
        Random::Seed(attempt.value_or(int(Time::UtcTicks() ^ Time::UtcTicks() >> 32)));
}
