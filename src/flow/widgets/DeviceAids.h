#pragma once
// What fits the interface to the device, or reports on it.
#include "core/OnlyDevBuildBase.h"
#include "engine/ui/text/Text.h"
#include <climits>

// Frames a second, while UserSettings::showDebugFPS is on.
class FPSCounter : public OnlyDevBuildBase
{
public:
    float updateRate = 0.5f;                           // seconds for each measurement
    float rateCountStartingTime = 2;                   // seconds after a reset that do not count: they hold the loading
    Ref<Text> currentFps, averageFps, minFps, maxFps;
    Ref<SceneObject> commonParent;                     // shown and hidden with the setting

    static void Create();                              // in a corner, over everything, for as long as the game runs
    void ResetAllToDefault() { m_count = {}; }         // also with each new scene

    void OnEnable() override { ResetAllToDefault(); }
    void Update() override;

private:
    void OnAwake() override;
    void CloseMeasurement();

    struct Count
    {
        float sinceReset = 0, time = 0;                // seconds
        int frames = 0, measurements = 0;
        float average = 0;
        int min = INT_MAX, max = 0;
    };
    Count m_count;
    Subscription m_sceneLoading;
};

// A drag begins after the same way of the finger on every screen, however fine its pixels are.
class DPIDragThresholdFixer : public Component
{
public:
    static constexpr float MIN_PIXEL_DRAG_THRESOLD = 2, DEFAULT_PIXEL_DRAG_THRESOLD = 5, DEFAULT_DPI = 90;
    float fixerValueMultiplier = 1;
    float defaultDeviceDPI = 130;                      // for a screen that does not tell

    float GetOptimalPixelDragThreshold() const;

    void Start() override;
};
