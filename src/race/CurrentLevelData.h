#pragma once
#include "core/DynamicModel.h"
#include "track/road/TrackData.h"
#include <functional>

struct StageMetaVask;

// The stage that is loaded, and a stream of random numbers that is the same each time it is.
class CurrentLevelData : public DynamicModel
{
public:
    const StageMetaVask* stageMeta = nullptr;
    std::optional<TrackCustomData> trackCustomData;

    void Init(const StageMetaVask& stage, std::optional<TrackCustomData> custom);

    static int LevelStableRandom(int min, int max);    // max excluded
    template<class T>
    static const T& LevelStableRandom(const std::vector<T>& list)
    {
        return list[size_t(LevelStableRandom(0, int(list.size())))];
    }

    // In between the global generator goes on in this stream; it stays there.
    static void RestoreStableRandom();
    static void SaveStableRandom();

    // Runs `draw` as if the stage had just been loaded, and leaves all streams as they are.
    static void Foresee(const StageMetaVask& stage, const std::function<void()>& draw);

    // Until the next stable draw each attempt at a stage goes its own way, unless races are to repeat.
    static void SeedAttempt();
    static inline bool attemptsRepeat = false;
    static inline std::optional<int> attempt;          // which one it is, to have its traffic again; else the clock decides
};
