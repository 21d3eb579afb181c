#pragma once
// Of a race: in each step tells the driving AI about all cars and obstacles, and hands its answers to the cars it drives.
#include "engine/Object.h"
#include "rezoai/RezoAI.h"

class BaseCar;

class RezoAIManager : public Component
{
public:
    void Init();                                       // when the race begins
    void Shutdown();                                   // when it is left

    static void SetBoolParam(RezoAIApi::ParamInt param, bool value) { SetIntParam(param, value); }
    static int GetIntParam(RezoAIApi::ParamInt param);
    static void SetIntParam(RezoAIApi::ParamInt param, int value);

    void Awake() override;
    void FixedUpdate() override;

    // Spare
    static bool GetBoolParam(RezoAIApi::ParamInt param) { return GetIntParam(param) == 1; }
    static bool playerAIOn() { return GetBoolParam(RezoAIApi::ParamInt::PlayerAIOn); }
    static bool copAngry() { return GetBoolParam(RezoAIApi::ParamInt::AICopAngry); }

private:
    void ReadCars(const BaseCar& player);
    void ReadObstacles();
    void ApplyOutputs();

    bool m_isRunning = false;
    std::vector<BaseCar*> m_cars;                      // that are on the road, those nearest to the player first if there are too many
    std::vector<RezoAIApi::CarInput> m_inputs;
    std::vector<RezoAIApi::CarTargetInput> m_targetInputs;
    std::vector<RezoAIApi::CarOutput> m_outputs;
};
