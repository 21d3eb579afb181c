#pragma once
// What is heard where a car touches something: its tyres on each surface, its body on rails and other cars.
#include "audio/EventScript.h"

class Wheel;
struct Collision;

// Climbs to 0.15 seconds and begins again: it makes a squeal tremble.
struct SkidTremor
{
    float time = 0;

    void Advance(float dt) { time = time + dt > 0.15f ? 0 : time + dt; }
};

// All that is heard of the road: the tyres, and the wind above them, which drops in another racer's slipstream.
class FMODTyreSound : public FMODBaseScript
{
public:
    // 0 while the tyre grips; about 1 when it slides under its usual load. The load is in newtons.
    static float GetSkidParams(float sTime, float saVol, float srVol, float load);

private:
    // The rolling or the sliding on one surface. It sounds only in frames in which a wheel asks for it.
    struct MaterialSound
    {
        FMODEventNode* node = nullptr;                 // made when a wheel first touches the surface
        bool playingState = false, lastPlayingState = false;

        bool PlayIfAsked();                            // whether it sounds now
    };
    struct SurfaceSounds
    {
        bool isTouched = false;
        MaterialSound roll, skid;
    };
    bool OnEnableHandler() override;
    void OnDisableHandler() override;
    void UpdateHandler(float dt) override;
    SurfaceSounds* SoundsOf(int surface);              // null when there is no such surface

    SkidTremor m_sTime;
    bool m_isInSlipStream = false;
    float m_shelter = 0;                               // 0 to 1
    Subscription m_slipStream;
    Fresh<std::vector<SurfaceSounds>> m_surfaces;
};

class FMODCarCollideSound : public FMODBaseScript
{
public:
    static constexpr std::string_view DefaultImpact = "event:/GameEvents/Crash/Impact";
    static constexpr std::string_view DefaultSlide = "event:/GameEvents/Crash/Slip";

    float crashVelocityFactor = 0.08f;
    std::vector<int> exclude;                          // layers that make no sound; nor does the ground below his wheels

    static bool IsSmallObjectCollision(const Collision& collision);

private:
    bool OnEnableHandler() override;
    void OnDisableHandler() override;
    void UpdateHandler(float dt) override;
    bool IsHeard(const Collision& collision) const;
    void OnHit(const Collision& collision);
    void OnScrape(const Collision& collision);

    Fresh<FMODEventNode*> m_collisionHitNode, m_collisionSlideNode;
    Ref<SceneObject> m_scraped;
    float m_ringing = 0;                               // what is left of the last hit, as ForceOf tells it
    Subscription m_entered, m_stayed, m_exited;
};
