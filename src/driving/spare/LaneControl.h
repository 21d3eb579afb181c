#pragma once
// Lets the player's car change lanes by request: the AI steers it to the middle of the chosen lane.
#include "driving/ai/RezoAICarAgent.h"
#include <optional>

class BaseCar;

class LaneControl : public IExternalTargetInputProvider
{
public:
    explicit LaneControl(BaseCar& car) : m_car(car) {}

    bool HasTargetInput() override;
    RezoAIApi::CarTargetInput GetTargetInput() override;
    void TryMoveToLeftLane() { TryMoveToLaneId(m_targetLaneId - 1); }
    void TryMoveToRightLane() { TryMoveToLaneId(m_targetLaneId + 1); }
    void TryMoveToLaneId(int signedLaneId);            // 0: the middle of the road; ignored when there is no such lane

private:
    BaseCar& m_car;
    int m_targetLaneId = 0;
    bool m_isStarted = false;                          // the first request takes the lane the car is in
};
