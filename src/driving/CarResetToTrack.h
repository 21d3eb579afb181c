#pragma once
// Puts a racing car back on the road when it is stuck: rivals at once, the player after he was offered a button for it.
#include "driving/RacerCar.h"
#include <functional>

class CarResetToTrack : public Component
{
public:
    enum class ResetType { None, Stand, BackwardMove, MaxDistance, FallDown, UpsideDown, Other, All };

    Signal<bool, float> StandEvent;                    // it stands, and how much of its time has passed, 0 to 1
    Signal<ResetType> ResetEvent;
    Signal<> PutBackEvent;                             // the car stands further on now, whoever asked for it

    // For race modes, which call it once the car is enabled.
    void AddResetIgnoreTypes(std::initializer_list<ResetType> types);    // All: every reason but Other
    bool IsIgnored(ResetType reason) const;            // the car stays where it is

    bool IsOffRoad() const;                            // or it lies there on its side, in water, or at the foot of a cliff
    bool IsUpsideDown() const;                         // or on its side
    bool IsLeavingLand() const;                        // the ground ends just ahead of it, and beyond it would fall for ever
    bool IsSlowOnRoadByWill() const;                   // the player brakes, or lets go of his own throttle: he is not stuck

    // Puts the car on a free place of a lane ahead, at once, but behind whoever is ahead of it. False when there is none.
    // It rolls on from there, unless that happens again and again.
    bool DoReset();
    bool IsPutBackOften() const { return m_putBack > oftenPutBack; }       // more than any beginner needs

    void Awake() override;
    void OnEnable() override;
    void OnDisable() override;

    // Spare: runs the action once, so many seconds after the first of these reasons. For race modes, once the car is enabled.
    void AddResetInfo(std::function<void()> action, float delay, std::initializer_list<ResetType> types);

private:
    static constexpr float oftenPutBack = 2.5f;

    struct ResetInfo
    {
        ResetType type;
        std::function<void()> action;
        float delay;                                   // seconds of game time
        bool actionCalled = false;
    };

    void Watch(float delta);
    bool IsRacing() const;
    bool isPlayer() const;
    ResetType DetectReason(float delta);
    bool IsStanding(float delta);
    bool IsMovingBack();
    bool IsInWater() const;
    bool IsInTrouble(float delta);                     // tests for the player only
    bool IsTooSlow(float delta);
    bool IsWrongWay() const;
    bool HasSlowedDown(float delta);                   // suddenly, unbraked, and is not driving again for long
    void SuggestOrReset(ResetType reason, float delta);
    bool MakeReset(ResetType reason);
    bool HandleUpsideDown(float delta);
    void SetUpsideDown(bool upsideDown, float progress);

    Ref<BaseCar> m_baseCar;
    Ref<RacerCar> m_racerCar;
    std::vector<ResetType> m_resetIgnoreTypes;
    std::vector<ResetInfo> m_resetInfos;
    float m_maxTrackPosition = 0;                      // metres along the road, since the last reset
    float m_standTimer = 0, m_resetTimer = 0;          // seconds left
    float m_standDelay = 0;                            // seconds until the ResetInfo for it runs
    float m_resetUpsideDownTimer = -1, m_speedThresholdTimer = -1;   // -1: not running
    float m_putBack = 0;                               // times, of late: each is forgotten bit by bit
    float m_carTooSlowTimer = 0;                       // seconds
    bool m_wasFast = false;                            // a sudden slowdown would be noticed
    bool m_upsideDown = false;
    Subscription m_update, m_infoReset, m_infoUpsideDown;
};
