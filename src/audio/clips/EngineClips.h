#pragma once
// Engine, turbo, gearbox and starter from plain clips.
#include "audio/EngineSounds.h"
#include "audio/clips/ClipScript.h"
#include "engine/Random.h"

class REZOEngineSound : public CarClipScript
{
public:
    // Between `min` and `max` it plays alone; in the gap to the next one the two fade into each other.
    struct Band
    {
        int min = 0, max = 0;                              // rpm
        int onClipRpm = 0, offClipRpm = 0;                 // at which its clips were made
        ClipAsset on, off;                                 // the throttle; without `on` the band is left out
    };

    float volume = 1;
    SourceAsset audioPrefab;
    Band idle{0, 1600, 1020}, low{1700, 2125, 1700, 1700}, mid{2500, 5100, 4675, 4675}, high{9350, 17000, 10200, 10200};

    static float FnBlendUp(float x) { return x * x * (3 - 2 * x); }
    static float FnBlendDn(float x) { return FnBlendUp(1 - x); }

    // Spare
    struct RPMModifier
    {
        virtual ~RPMModifier() = default;
        virtual void ModifyRPM(float& rpm) = 0;
    };
    void SetRPMModifier(std::shared_ptr<RPMModifier> modifier) { m_rpmModifier = std::move(modifier); }

private:
    struct RevRange
    {
        float min = 0, max = 0;
        Ref<SoundSource> onload, offload;                  // the second may be absent
        float invOnClipRpm = 1, invOffClipRpm = 1;
    };
    bool OnEnableHandler() override;
    void UpdateHandler(float dt) override;
    void AddRange(const Band& band, const std::string& name);
    void BlendSounds(const RevRange& range, float rpm, float loudness) const;

    float m_fadeVolume = 0, m_load = 0;
    std::shared_ptr<RPMModifier> m_rpmModifier;
    Fresh<std::vector<RevRange>> m_revRanges;
};

struct REZOBlowOffData
{
    struct FloatRange
    {
        float min = 0, max = 0;
    };

    bool dontStopBlowoff = true;                           // when the turbo is taken out
    float minDifferenceRpm = 900;
    float volumeMultiplier = 1;
    FloatRange pitchRange{0.9f, 1.15f};
};

class REZOTurboSound : public CarClipScript
{
public:
    float volume = 1;
    SourceAsset turboPrefab, blowoffPrefab;
    ClipAsset turboClip, blowoffClip;
    REZOBlowOffData blowOffData;

private:
    bool OnEnableHandler() override;
    void UpdateHandler(float dt) override;
    void PlayBlowOffIfStopped(float blowOff);

    Ref<SoundSource> m_turboAS, m_blowoffAS;
    REZOFallRpmChecker m_fallRpmChecker;
    RandomSequence m_chance;
};

class REZOGearShiftingSound : public CarClipScript
{
public:
    float volume = 1;
    SourceAsset audioPrefab;
    ClipAsset gearClip;

private:
    bool OnEnableHandler() override;
    void UpdateHandler(float dt) override;

    int m_gearPrev = 0;
    Ref<SoundSource> m_gearAudioSource;
};
