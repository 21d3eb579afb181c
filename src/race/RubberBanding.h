#pragma once
// How a rival is kept near the player: by less throttle, by the brake, and by nitro. Which way, its behaviour model says.
#include "data/records/RivalRecords.h"
#include "engine/Signal.h"
#include "race/Race.h"

// Aims at a lead over the player that changes with the progress of the race.
class CurveBasedRubberBandingNeo : public IRubberBanding
{
public:
    CurveBasedRubberBandingNeo(RacerCar& car, AnimationCurve targetCurve);

    // For a developer's graphs, in each step: "CBRB_DiffToCurve2" with its metres, "CBRB_Throttle2" with its share.
    static inline Signal<const std::string&, float> Plotted;

    ~CurveBasedRubberBandingNeo() override { --s_debugGraphIndex; }

    void OnSpawn() override;
    void Update() override;

    // Spare
    void SetTargetCurve(AnimationCurve curve) { m_targetCurve = std::move(curve); }
    void SetLinearTargetCurve(float start, float finish) { SetTargetCurve(AnimationCurve::Linear(0, start, 1, finish)); }

private:
    void WatchEffort(BaseCar& player);
    void WatchChances(float lead);
    void CorrectThrottle(float behindPlan, float progress);
    void ControlBrake(const BaseCar& player);
    void ControlNitro(float behindPlan);
    void CatchUp(float behindPlan, float lead);
    void WaitFor(float lead);
    void LetHunterCome(float lead);
    float SlowDownTo(float speed) const;               // m/s: its limit for now
    float GetForgiven() const;                         // metres by which it lowers its plan
    float GetWasted() const;                           // metres by which it raises it
    float GetPower() const;                            // of its own, as a share of the player's
    void SetPower(float share);                        // of its own
    void DrawNitroThresholds();

    static inline int s_debugGraphIndex = -1;
    const int m_debugGraphIndex = ++s_debugGraphIndex;
    RacerCar& m_car;
    float m_skill = 1;                                 // its own, when it does not have to catch up
    float m_grit = 1;                                  // 0 to 1: less after the player's losses
    float m_effort = 1;                                // the player's throttle while he could be faster
    float m_patience = 1;                              // 0 to 1: with it the rival lets a player come back who tries
    float m_wastedTime = 0;                            // seconds in which the player did not try
    float m_waitedTime = 0;                            // seconds for which he has been far behind
    bool m_letsDrive = false;                          // the player, by being put back again and again
    bool m_waits = false;                              // for the player, who has crashed
    double m_crashTime = -1e9;                         // when he did last
    Subscription m_playerHit;
    AnimationCurve m_targetCurve;                      // metres ahead of the player over the progress
    float m_distanceThreshold = 0, m_ratioThreshold = 0;       // metres behind the plan and store of nitro from which it burns
};

// Looks up throttle and nitro by the lead in seconds and the progress.
class TableBasedRubberBanding : public IRubberBanding
{
public:
    TableBasedRubberBanding(RacerCar& car, std::vector<RubberBandingTableData> table, int ratingDelta);

    void OnSpawn() override;
    void Update() override;

    // Empty when no row applies.
    static std::optional<RubberBandingTableData> GetCurrentData(const std::vector<RubberBandingTableData>& table, float lead, float progress);

private:
    float CalculatePlayerRelativeTimeDelta(const BaseCar& player) const;       // seconds ahead of him

    RacerCar& m_car;
    std::vector<RubberBandingTableData> m_table;
    float m_safeDelta;                                 // m/s, at least, by which a distance becomes a time
    float m_useNitroRatio = 0;
};

// Metres, from its planned and its present lead, and by how many m/s it is faster than the player. Only who is hunted flees, when he is near.
float GetBehindPlan(float planned, float lead, float faster, bool isHunted);

// 0 to 1: what a rival loses of its throttle when it is so many metres behind its plan (negative: ahead of it).
float ThrottleCorrection(float behindPlan, float progress);

// 1 or more: by what a rival's power grows when it is so many metres behind its plan.
float CatchUpPower(float behindPlan);
