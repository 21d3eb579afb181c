#pragma once
// With easy drive and with --autopilot: what a good player does besides steering round the traffic, which the AI sees to. He keeps
// to the racing line, drives through the race points, rams the rivals of a pursuit, slides in a drift race, and burns nitro when
// the road is free.
#include "driving/ai/RacingLineCarTarget.h"
#include "engine/Object.h"
#include "race/ClumsyHands.h"

class PositionOnTrack;
class RacePoint;
class RacePointsManager;

class StandInDriver : public Component, IExternalTargetInputProvider
{
public:
    static inline bool isClumsy = false;               // with --clumsy

    bool usesNitro = true;                             // not where one slip ends the race
    float driftShare = 0;                              // of the way on which he tries to slide

    void Awake() override;
    void OnEnable() override;
    void OnDisable() override;
    void FixedUpdate() override;

private:
    bool HasTargetInput() override { return m_racingLine->HasTargetInput(); }
    RezoAIApi::CarTargetInput GetTargetInput() override;
    void Drift();
    float GetPlaceAcrossSoon() const;                  // metres from the middle of the road
    bool IsFreeAhead(float middle, float swing) const;
    const RacePoint* NextPoint() const;
    float GetSpeedLimit() const;                       // m/s, 0: none
    float GetPatientSpeed() const;                     // the same
    const BaseCar* Prey() const;                       // null in other races than pursuits
    float GetRammingSpeed(const PositionOnTrack& prey) const;

    Ref<BaseCar> m_car;
    Ref<RacePointsManager> m_points;                   // empty in other races
    bool m_hunts = false;
    bool m_swings = false;
    float m_swingSide = 1;                             // 1: to the left
    float m_swingTime = 0;                             // seconds
    Fresh<std::unique_ptr<RacingLineCarTarget>> m_racingLine;
    Fresh<std::unique_ptr<ClumsyHands>> m_hands;       // null when the AI has the wheel
};
