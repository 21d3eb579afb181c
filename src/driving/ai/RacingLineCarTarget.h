#pragma once
// Asks the driving AI to take a racer to the racing line.
#include "driving/ai/RezoAICarAgent.h"
#include "engine/Ref.h"

class BaseCar;
class TrackItem;

class RacingLineCarTarget : public IExternalTargetInputProvider
{
public:
    explicit RacingLineCarTarget(BaseCar& car) : m_car(car) {}

    bool HasTargetInput() override;
    RezoAIApi::CarTargetInput GetTargetInput() override;

private:
    BaseCar& m_car;
    int m_segment = -1;                                // of the line, where the car was
    Ref<TrackItem> m_trackItem;                        // where it is going
    TrackSpline::SampleCache m_sampleCache;
};
