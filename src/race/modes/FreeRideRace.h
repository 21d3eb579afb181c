#pragma once
// A road without an end. One rival at a time cruises on it, and who stays close behind him starts a duel for a bet.
// The bars and the countdown that lead from step to step belong to the display: UIFreeRideRaceOverlayContext.
#include "race/modes/BaseRace.h"

class FreeRideRace : public BaseRace
{
public:
    enum class PlayerRaceState : int
    {
        Default,
        DuelWaiting,                                   // the rival is near, and the player can pay for it
        DuelPrepare,                                   // he lines up for the start
        Duel,
        DuelEnd,                                       // one of them is far enough ahead, and must stay so
    };

    Signal<> CarReadyToStartDuelEvent, CarDenyStartDuelEvent, FreeRideDuelStartEvent;
    Signal<bool> FreeRideDuelEndEvent;                 // won
    Signal<bool> StartFinishCountdownEvent;            // the gap is wide enough; false: no longer

    static FreeRideRace* instance();                   // null in other races

    PlayerRaceState state() const { return m_state; }
    bool isDuel() const { return m_state == PlayerRaceState::Duel || m_state == PlayerRaceState::DuelEnd; }
    float GetDistanceBetweenPlayerAndRival() const;    // metres by which the rival is ahead; 0 without one
    bool IsPlayerHoldDistanceBetweenRival() const;     // near enough for a challenge
    bool IsPlayerChallenging() const;                  // and he stays there on purpose: a bet needs a player who wants it
    float GetSpeedForChallenge() const;                // m/s that bring a stand-in driver there and keep him; 0: no limit

    // In this order; out of turn they do nothing.
    bool TryStartDuel();                               // false: he cannot pay for it
    void StartDuel();
    void DuelEnd();

    void BeforeRaceInit() override {}                  // a rival has his radar only in the duel
    void OnStart() override;
    void OnFixedUpdate(float raceTime) override;
    void OnCheckpointCarReached(RacerCar&) override {}
    void OnEnd() override;

protected:
    bool OnInit() override;
    std::vector<StartPosition> GetRivalsStartPositions() const override;
    std::vector<CheckPointInfo> CreateCheckPoints() const override { return {}; }

private:
    void OnPlayerHit(const Collision& hit);
    bool IsPlayerInControl() const;                    // no crash has just thrown him off
    void LookForDuel();
    void AlignRival();
    void WatchGap();
    void DenyDuel();
    void SpawnNewRival();
    void LetRivalRace(bool flatOut);                   // else he cruises

    Ref<RivalCar> m_rivalCar;
    PlayerRaceState m_state = PlayerRaceState::Default;
    float m_maxSpeed = 0;                              // km/h, of the player in this ride
    float m_hitAt = -INFINITY;                         // race time at which he last hit something
    Subscription m_hit, m_scrape;
};

// The cars that a rival of that difficulty may drive against a car of that class.
CarClass GetRivalClassForDuel(CarClass playerClass, UnifiedDifficulty difficulty);
