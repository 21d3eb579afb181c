/*
 * Holds the picture settings in force and passes each change to the engine and then to
 * subscribers. Awake loads the database, detects a level and applies either that or the saved one.
 * A change of level goes through SetQualitySettingsLevel, which applies the settings and then
 * saves the choice; SetQualitySettings alone leaves the saved choice as it is. The state is shared
 * by static methods, so before Awake they find no levels, and subscribers get no immediate call
 * until settings exist.
 */
#include "render/QualityManager.h"
#include "core/Layers.h"
#include "core/OnlyDevBuildBase.h"
#include "engine/Log.h"
#include "engine/Resources.h"
#include "engine/device/Device.h"
#include "engine/device/Window.h"
#include "engine/render/Graphics.h"
#include "engine/render/MeshRenderer.h"
#include "engine/stores/Preferences.h"
#include "render/QualityDatabase.h"
#include "render/QualityRemoteEditor.h"

namespace
{
struct Quality
{
    QualityDatabase database;
    std::optional<QualitySettings> settings;       // in force
    Signal<const QualitySettings&> onChange;
    std::optional<QualityRemoteEditor::Client> remoteEditorClient;
    int autoDetectedLevel = 0;
};
Quality& quality = *new Quality;                   // never destroyed: subscribers may end later

void ApplyToEngine(const QualitySettings& settings)
{
    SetTextureLimit(settings.textureSize);
    // The product is taken before the shift, so quality 0, 1 and 2 give 1, 4 and 16. The clamp
    // keeps other values from shifting by a negative or huge amount.
    SetAnisotropy(1 << 2 * std::clamp(settings.shaderQuality, 0, 2));
    SetGlobalKeyword("FINE_SHADERS", settings.shaderQuality > 0);
    SetVerticalSync(settings.vSyncCount);
    LodGroup::detail = settings.lodBias;
    constexpr uint32_t cars = MaskOf(LayerCars) | MaskOf(LayerTraffic) | MaskOf(LayerShadowCasters);
    // An empty mask switches the cars' shadows off; their size is set regardless.
    Light().shadowLayers = settings.carDynamicShadow.enabled ? cars : 0;
    Light().shadowPixels = settings.carDynamicShadow.textureSize;
}
}

void QualityManager::Awake()
{
    const Vector2 screen = ScreenSize();
    const Rect safe = SafeArea();
    LogInfo(fmt::format("[Quality] Screen Resolution:{:g} x {:g} Safe area: (x:{:g}, y:{:g}, width:{:g}, height:{:g})", screen.x,
                        screen.y, safe.x, safe.y, safe.width, safe.height));
    const std::shared_ptr<const QualityDatabase> database = LoadResource<QualityDatabase>("QualityDatabase");
    if (!database)
        LogError("QualityDatabase is missing or damaged: the picture stays plain");
    // Copied, because the resource is const and Init writes to it. Without the resource an empty
    // database stands in, and its default settings are applied.
    quality.database = database ? *database : QualityDatabase();
    quality.database.Init();

    // Needs the chip rows that Init has just loaded.
    QualityInfo info = AutoDetectedQualityInfo();
    quality.autoDetectedLevel = info.detectedLevel;
    // Also when an update has taken away the level that he chose.
    info.autoDetection = IsCurrentLevelAutoDetected() || !quality.database.IsValidLevel(GetCurrentSavedLevel());
    info.currentLevel = info.autoDetection ? info.detectedLevel : GetCurrentSavedLevel();
    // Forced, because the level is often the saved one, and unforced it would return before
    // applying anything. This also overwrites a saved id that no longer exists.
    SetQualitySettingsLevel(info.currentLevel, true, info.autoDetection);
    LogInfo(fmt::format("[Quality] <b>{}</b>", info.ToString()));
}

void QualityManager::Update()
{
    if (quality.remoteEditorClient)
        quality.remoteEditorClient->RecieveUpdate();
}

void QualityManager::OnDestroy()
{
    DisconnectRemoteEditorClient();
    SettingsStore().Flush();
}

Subscription QualityManager::Subscribe(Handler<const QualitySettings&> action, bool immediateCall)
{
    // On an immediate call the action runs before the caller holds the subscription, so it must
    // not rely on the variable that will receive it.
    Subscription subscription = quality.onChange.Subscribe(action);
    if (immediateCall && quality.settings)
        action(*quality.settings);
    return subscription;
}

void QualityManager::SetQualitySettingsLevel(int level, bool force, bool saveAsAutoDetected)
{
    // Unforced, choosing the saved level again does nothing, so the automatic flag stays as it was
    // too.
    if (!force && (level == GetCurrentSavedLevel() || !quality.database.IsValidLevel(level)))
        return;
    // A forced level that does not exist gets the default settings, and -1 is saved as its id.
    SetQualitySettings(quality.database.GetSettings(level));
    // The id is saved, since indices shift when the list changes: with ids 10, 20 and 30, the last
    // is index 2, but index 1 once 20 is taken out.
    SettingsStore().SetInt(QUALITY_SETTINGS_LEVEL_PREFS_KEY, quality.database.GetLevelId(level));
    SettingsStore().SetInt(QUALITY_SETTINGS_AUTO_PREFS_KEY, saveAsAutoDetected ? 1 : -1);
}

void QualityManager::SetQualitySettings(const QualitySettings& settings)
{
    // Stored and applied first, so that handlers find the engine already changed, and one that
    // subscribes meanwhile gets the new settings.
    quality.settings = settings;
    ApplyToEngine(settings);
    quality.onChange.Raise(settings);
}

int QualityManager::GetLevelsCount()
{
    return quality.database.GetLevelsCount();
}

int QualityManager::GetCurrentSavedLevel()
{
    return quality.database.FindLevel(SettingsStore().GetInt(QUALITY_SETTINGS_LEVEL_PREFS_KEY, -1));
}

bool QualityManager::IsCurrentLevelAutoDetected()
{
    // Without a saved flag the level counts as detected, as on a first start. A manual choice is
    // saved as -1.
    return SettingsStore().GetInt(QUALITY_SETTINGS_AUTO_PREFS_KEY, 1) == 1;
}

int QualityManager::GetAutodetectedLevel()
{
    return quality.autoDetectedLevel;
}

void QualityManager::LowerDetectedLevel()
{
    // A level chosen by hand is left alone, and below the last there is nothing to go to.
    if (!IsCurrentLevelAutoDetected() || !quality.database.IsValidLevel(quality.autoDetectedLevel + 1))
        return;
    // The lowered number is kept in memory only. The saved flag stays automatic, so the next Awake
    // detects afresh and replaces the level saved here.
    ++quality.autoDetectedLevel;
    LogInfo(fmt::format("[Quality] The picture is too slow, so level {} takes over", quality.autoDetectedLevel));
    SetQualitySettingsLevel(quality.autoDetectedLevel, false, true);
}

QualityInfo QualityManager::AutoDetectedQualityInfo()
{
    LogInfo("[Quality] GPU: " + GpuName());
    return quality.database.GetQualityInfo(GpuName(), int(ScreenSize().x), int(ScreenSize().y));
}

void QualityManager::ConnectRemoteEditorClient(const std::string& ipAddress, int port)
{
    // A client from an earlier call is destroyed before the new one starts.
    if (OnlyDevBuildBase::isDevBuild)
        quality.remoteEditorClient.emplace().Start(ipAddress, port);
    else
        LogError("[Quality] Only the dev build takes settings from an editor");
}

void QualityManager::DisconnectRemoteEditorClient()
{
    quality.remoteEditorClient.reset();
}

bool QualityManager::remoteEditorClientIsConnected()
{
    return quality.remoteEditorClient && quality.remoteEditorClient->isConnected();
}
