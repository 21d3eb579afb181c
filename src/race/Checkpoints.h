#pragma once
// Gates across the road; the last one is the finish. Who is how far is the RaceManager's to say: whoever is past a gate's
// distance has passed it, on the road, beside it, or put back on it.
#include "core/FloatingOrigin.h"

struct CheckPointInfo;

class Checkpoint : public FloatingObject
{
public:
    float distanceFromStart = 0;               // metres
    int index = 0;

    void Setup(float leftBorder, float rightBorder, bool isFinish); // metres from the road's middle, positive to the right
    void OnChangeWorldOrigin(Vector3 originOffset) override;
};

class CheckpointManager : public Component
{
public:
    // Sorts the list by distance, so that a gate's number is its place there. Gates beyond the end of a growing road appear
    // once it reaches them.
    void Init(std::vector<CheckPointInfo>& checkPointInfos, float finishDistance);
    void Cleanup();
    int checkpointCount() const { return int(m_checkpoints.size()); }
    float GetDistance(int checkpointIndex) const { return m_checkpoints.at(size_t(checkpointIndex))->distanceFromStart; }      // metres
    bool IsArchAhead(float distanceFromStart, float reach) const;  // of the start or of a gate, within so many metres
    bool IsFinish(int checkpointIndex) const { return checkpointIndex + 1 == checkpointCount(); }

    void OnDestroy() override { Cleanup(); }

private:
    void AddStartArch();
    void TryEnableCheckpoints();
    bool TryEnableCheckpoint(Checkpoint& gate);

    std::vector<Ref<Checkpoint>> m_checkpoints;
    Ref<SceneObject> m_startArch;
    Subscription m_trackChanged;
};
