#pragma once
// Tyres and air from plain clips.
#include "audio/RoadSounds.h"
#include "audio/clips/ClipScript.h"

class REZOMaterialDataProvider;
class WheelAccessor;

// Below a wheel, or beside a WheelAccessor that names one: the clips of the surface template under it.
class REZOTyreSound : public CarClipScript
{
public:
    float skidVolume = 1, rollVolume = 1;
    SourceAsset skidPrefab, rollPrefab;

private:
    bool OnEnableHandler() override;
    void UpdateHandler(float dt) override;
    void UpdateSurfaceUnderWheel(const Wheel& wheel);
    void UpdateSkid(const Wheel& wheel);
    void UpdateRoll();

    Ref<WheelAccessor> m_wheelAccessor;
    Ref<SoundSource> m_skidAudioSource, m_rollAudioSource;
    int m_prevSurfaceType = -1;
    SkidTremor m_sTime;
};

// All wheels of a car together, with the clips of the REZOMaterialDataProvider. Only asphalt squeals.
class CarTyreSound : public CarClipScript
{
public:
    float skidVolume = 1, rollVolume = 1;
    SourceAsset audioPrefab;

private:
    struct Roll
    {
        Ref<SoundSource> source;                           // made on first use
        bool isAsked = false;
    };
    bool OnEnableHandler() override;
    void UpdateHandler(float dt) override;

    Ref<REZOMaterialDataProvider> m_materialDataProvider;
    Ref<SoundSource> m_skidAudioSource;
    Fresh<std::vector<Roll>> m_rolls;                      // by the provider's surfaces
    SkidTremor m_sTime;
};

// As the driver hears it.
class REZOWindSound : public CarClipScript
{
public:
    ClipAsset windClip;
    SourceAsset windPrefab;

private:
    bool OnEnableHandler() override;
    void UpdateHandler(float dt) override;

    Ref<SoundSource> m_windAudioSource;
};

// As those hear it whom the car passes.
class CarAirSoundPlayer : public CarClipScript
{
public:
    SourceAsset airSoundAudioSourcePrefab;

private:
    bool OnEnableHandler() override;
    void UpdateHandler(float dt) override;

    Ref<SoundSource> m_airSoundSource;
};
