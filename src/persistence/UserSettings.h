#pragma once
// What belongs to this device and not to the player's profile. A setting is used like a variable:
//
//     if (UserSettings::rearviewMirrorOn)
//         ...
//     UserSettings::musicVolume = 0.5f;               // heard at once, kept for the next run
#include "engine/Object.h"
#include <optional>

enum class SpeedUnit : int { KMH, MPH };

template<class T>
class Setting
{
public:
    constexpr Setting(const char* key, T fallback, void (*onChanged)() = nullptr)
        : m_key(key), m_fallback(fallback), m_onChanged(onChanged) {}
    Setting(const Setting&) = delete;
    void operator=(const Setting&) = delete;

    operator T() const;
    Setting& operator=(T value);                       // the same value again does nothing

private:
    const char* m_key;
    T m_fallback;
    void (*m_onChanged)();
};

class UserSettings : public Component
{
public:
    static void ApplyPowerSaving();
    static void ApplyMusicVolume();
    static void ApplySoundFxVolume();
    static void SwitchFullscreen(bool on);                                     // also at the next start, as Alt+Enter does

    static inline Setting<bool> steeringAssistent{"SteeringAssistent", true};
    static inline Setting<bool> handbrake{"Handbrake", true};
    static inline Setting<bool> steersByMouse{"SteersByMouse", false};         // or touch, with the buttons on the screen, as he last did
    static inline Setting<bool> tiltHorizonOn{"TiltHorizon", true};            // the camera leans with the car
    static inline Setting<bool> rearviewMirrorOn{"RearviewMirror", true};
    static inline Setting<float> musicVolume{"MusicVolume", 0.8f, ApplyMusicVolume};
    static inline Setting<float> soundFXVolume{"SoundFXVolume", 0.6f, ApplySoundFxVolume};
    static inline Setting<std::optional<int>> lastCameraSelected{"lastCameraSelected", std::nullopt};   // in a race
    static inline Setting<bool> fullscreen{"Fullscreen", false};
    static inline Setting<bool> remindersOn{"Reminders", true};
    static inline Setting<bool> isCustomMusicEnabled{"isCustomMusicEnabled", false};

    // Until the player chooses, and after each change of the language, the unit is that of the language.
    static SpeedUnit GetSpeedUnit();
    static void SetSpeedUnit(SpeedUnit unit);
    static bool isSpeedKmh() { return GetSpeedUnit() == SpeedUnit::KMH; }
    static bool isSpeedMph() { return GetSpeedUnit() == SpeedUnit::MPH; }
    static inline Signal<SpeedUnit> OnSpeedUnitChangedEvent;

    // For developers
    static inline Setting<bool> isTrafficEnabled{"isTrafficEnabled", true};
    static inline Setting<bool> ignoreStageLock{"ignoreStageLock", false};
    static inline Setting<bool> userCustomBoxScaling{"useCustomBoxScaling", false};
    static inline Setting<float> customBoxScalingValue{"customBoxScalingValue", 1};
    static inline Setting<bool> showDebugInfo{"ShowDebugInfo", false};
    static inline Setting<bool> showDebugFPS{"showDebugFPS", false};
    static inline Setting<bool> showDebugLocalization{"showDebugLocalization", false};

private:
    static void Apply();
    void OnLanguageChanged(const std::string& language);
    void Awake() override;
    void LateUpdate() override;
    void OnApplicationFocus(bool focused) override;
    void OnApplicationPause(bool paused) override;
    void OnApplicationQuit() override;
    void OnDestroy() override;

    std::string m_language;                            // the texts also announce it when it stays the same, as at each start
    int m_framesToApply = 0;
    Subscription m_languageChanged;
};
