#pragma once
// Makes the story's newest chapter easier for who keeps losing, and harder for who keeps winning: through the rivals'
// strength, or the time that a race allows. Each kind of stage has a coefficient of its own, which is saved.
#include "campaign/SideModesSaveData.h"
#include "engine/Object.h"

class DifficultyCompensatorCoeff
{
public:
    explicit DifficultyCompensatorCoeff(const CompensatorCoeffMetaVask& meta) : m_meta(&meta) {}

    const DifficultyCompensatorCoeffState& GetState() const { return m_state; }
    void SetState(DifficultyCompensatorCoeffState state);
    float modifiedValue() const { return m_meta->modifier * m_state.value; }

    void Win();                                        // after losses it only brings the value back to 0
    void Fail();
    void Restart();                                    // every few count as one loss

private:
    void SetValue(float value);

    const CompensatorCoeffMetaVask* m_meta;
    DifficultyCompensatorCoeffState m_state;
};

class DifficultyCompensatorProxy : public Component
{
public:
    static float CompensateAICopyRatio(RaceType raceType, const StageMetaVask& stage);     // factor; 1 where it does not act
    static float CompensateRaceTime(RaceType raceType, const StageMetaVask& stage);        // whole seconds; 0 there

    std::map<StageType, DifficultyCompensatorCoeff> coeffs;
    void Save() const;

private:
    static DifficultyCompensatorCoeff* Find(RaceType raceType, const StageMetaVask& stage);
    void Awake() override;
    void Load();
    void OnRaceEnded();

    Subscription m_raceEnded, m_profileReplaced;
};
