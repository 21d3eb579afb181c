#pragma once
// Gates across the road that tell which racer drove through; the last one is the finish.
#include "core/FloatingOrigin.h"

class RacerCar;
struct CheckPointInfo;

class Checkpoint : public FloatingObject
{
public:
    float distanceFromStart = 0;               // metres
    int index = 0;
    Signal<Checkpoint&, RacerCar&> OnCarEnterEvent;            // at each entry, also a repeated one

    void Setup(float leftBorder, float rightBorder, bool isFinish); // metres from the road's middle, positive to the right
    void OnChangeWorldOrigin(Vector3 originOffset) override;
    void OnTriggerEnter(Collider& collider) override;
};

class CheckpointManager : public Component
{
public:
    Signal<RacerCar&, int> CheckpointCarReached;               // and the number of the gate

    // Sorts the list by distance, so that a gate's number is its place there. Gates beyond the end of a growing road appear
    // once it reaches them.
    void Init(std::vector<CheckPointInfo>& checkPointInfos, float finishDistance);
    void Cleanup();
    int checkpointCount() const { return int(m_checkpoints.size()); }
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
