#pragma once
// What is heard from under the bonnet: engine, turbo, gearbox, nitro and back-fire.
#include "audio/EventScript.h"
#include "engine/Describe.h"

class FMODCarEngineSound : public FMODBaseScript
{
public:
    static constexpr std::string_view DefaultEngineEvent = "event:/GameEvents/Cars/Default/Engine";

private:
    bool OnEnableHandler() override;
    void UpdateHandler(float dt) override;

    Fresh<FMODEventNode*> m_engineNode;
    float m_load = 0;                                  // smoothed
};

// Tells when the revs drop sharply, as in a shift or when the foot comes off: then a turbo blows off.
class REZOFallRpmChecker
{
public:
    explicit REZOFallRpmChecker(float minDifferenceRpm = 900) : m_minDifferenceRpm(minDifferenceRpm) {}

    bool GetIsFallRpm(float rpm, float idleRpm);       // once a frame

private:
    float m_minDifferenceRpm;
    float m_maxRpm = 0, m_oldRpm = 0;
};

class FMODCarTurboSound : public FMODBaseScript
{
public:
    static constexpr std::string_view DefaultTurboEvent = "event:/GameEvents/Cars/Default/Turbine";
    static constexpr std::string_view DefaultTurboBlowOffEvent = "event:/GameEvents/Cars/Default/Blow-off";

    float minDifferenceRpm = 900;

    void StopBlowoff();
    void PlayBlowOffOnFallRpm(float blowOff);          // 0 to 1
    void PlayBlowOffIfStopped(float blowOff);

private:
    bool OnEnableHandler() override;
    void UpdateHandler(float dt) override;

    Fresh<FMODEventNode*> m_turboNode, m_turboBlowOffNode;
    REZOFallRpmChecker m_fallRpmChecker;
};

class FMODGearShiftingSound : public FMODBaseScript
{
public:
    static constexpr std::string_view DefaultManualGearEvent = "event:/GameEvents/Gearbox/Lever/Default";
    static constexpr std::string_view DefaultAutoGearEvent = "event:/GameEvents/Gearbox/Sequential/Default";

private:
    bool OnEnableHandler() override;
    void UpdateHandler(float dt) override;

    int m_gearPrev = 0;
    Fresh<FMODEventNode*> m_gearManualNode, m_gearAutoNode;
};

class FMODNitroSound : public FMODBaseScript
{
public:
    static constexpr std::string_view DefaultNitroEvent = "event:/GameEvents/Nitro/Default";
    static constexpr std::string_view DefaultnitroEndEvent = "event:/GameEvents/Nitro/DefaultNitroEnd";

    void Play(bool isActive);                          // the burn or its end; each cuts the other off

private:
    bool OnEnableHandler() override;

    Fresh<FMODEventNode*> m_nitroInstance, m_nitroEndInstance;
};

class FMODPopExhaustSound : public FMODBaseScript
{
public:
    static constexpr std::string_view DefaultPopEvent = "event:/GameEvents/Back-fire/Default";

    void Play();

private:
    bool OnEnableHandler() override;
    void UpdateHandler(float dt) override;

    Fresh<FMODEventNode*> m_popInstance;
};
