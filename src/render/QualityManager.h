#pragma once
// How good the picture is: the level that the player chose, or the one that suits his machine. Level 0 is the best.
#include "engine/Object.h"
#include "render/QualitySettings.h"

struct QualityInfo;

class QualityManager : public Component
{
public:
    static constexpr const char* QUALITY_SETTINGS_LEVEL_PREFS_KEY = "QualitySettingsLevel";
    static constexpr const char* QUALITY_SETTINGS_AUTO_PREFS_KEY = "QualitySettingsAuto";

    // Tells of every change and, with `immediateCall`, of the settings that are in force now.
    [[nodiscard]] static Subscription Subscribe(Handler<const QualitySettings&> action, bool immediateCall);

    static void SetQualitySettingsLevel(int level, bool force, bool saveAsAutoDetected);   // unforced: only another, valid one
    static void SetQualitySettings(const QualitySettings& settings);                       // saves nothing

    static int GetLevelsCount();
    static int GetCurrentSavedLevel();             // -1: none
    static bool IsCurrentLevelAutoDetected();
    static int GetAutodetectedLevel();
    static void LowerDetectedLevel();              // too much for this machine: until the next start the level below suits it
    static QualityInfo AutoDetectedQualityInfo();

    // Takes settings from a tool (QualityRemoteEditor.h). A player's build refuses.
    static void ConnectRemoteEditorClient(const std::string& ipAddress, int port);
    static void DisconnectRemoteEditorClient();
    static bool remoteEditorClientIsConnected();

    void Awake() override;
    void Update() override;
    void OnDestroy() override;

    // Spare
    static int GetResolutionScale();               // percent
    static float GetDevicePerformanceLevel();      // 0 to 1, by the size of the screen
};
