/*
 * Reads and writes the settings of this device in the settings store itself, so a Setting holds no
 * current value, only its key, its fallback and a hook to run after a change. The component
 * applies volumes and frame rate when it awakes and again after a scene has loaded, and takes over
 * changes of window mode and language. It flushes the store at intervals and when the game loses
 * focus, pauses or ends. The speed unit is no Setting, since the store it lies in depends on the
 * career.
 */
#include "persistence/UserSettings.h"
#include "audio/Audio.h"
#include "core/Service.h"
#include "data/texts/LocDB.h"
#include "data/tuning/GlobalParams.h"
#include "engine/Scene.h"
#include "engine/device/Desktop.h"
#include "engine/device/Window.h"
#include "engine/stores/Preferences.h"
#include "foundation/SafeCall.h"
#include "persistence/Career.h"
#include "persistence/LanguageSaveData.h"
#include "persistence/Persistence.h"

namespace
{
constexpr const char* speedUnitKey = "SpeedUnit";

bool Read(const char* key, bool fallback)
{
    return SettingsStore().GetInt(key, fallback) == 1;
}

float Read(const char* key, float fallback)
{
    return SettingsStore().GetFloat(key, fallback);
}

// The second parameter only selects this overload. A missing key is what means "no value", so a
// stored 0 remains a real one.
std::optional<int> Read(const char* key, std::optional<int>)
{
    if (!SettingsStore().Has(key))
        return std::nullopt;
    return SettingsStore().GetInt(key);
}

void Write(const char* key, bool value)
{
    SettingsStore().SetInt(key, value);
}

void Write(const char* key, float value)
{
    SettingsStore().SetFloat(key, value);
}

void Write(const char* key, std::optional<int> value)
{
    if (value)
        SettingsStore().SetInt(key, *value);
    else
        SettingsStore().Delete(key);
}
}

template<class T>
Setting<T>::operator T() const
{
    return Read(m_key, m_fallback);
}

template<class T>
Setting<T>& Setting<T>::operator=(T value)
{
    // The fallback counts as the present value: musicVolume set to 0.8 while nothing is stored
    // writes nothing and calls no hook.
    if (Read(m_key, m_fallback) == value)
        return *this;
    Write(m_key, value);
    if (m_onChanged)
        m_onChanged();
    return *this;
}

// The bodies above are seen only here, so a Setting of another type needs its own line in this
// list, and a Read and a Write to match.
template class Setting<bool>;
template class Setting<float>;
template class Setting<std::optional<int>>;

// Sound

void UserSettings::ApplyMusicVolume()
{
    SoundManagerFmod::SetMusicVolumeValue(musicVolume);
    SoundManager::SetMusicVolume(musicVolume);
}

void UserSettings::ApplySoundFxVolume()
{
    SoundManagerFmod::SetSoundFxVolume(soundFXVolume);
    SoundManager::SetSoundFxVolume(soundFXVolume);
}

// The window

void UserSettings::SwitchFullscreen(bool on)
{
    fullscreen = on;
    SetFullscreen(on);
}

// Speed

// The unit follows the language, and a career apart has a language of its own. It begins with that of home.
static Preferences& StoreOfSpeedUnit()
{
    return Career::IsAway() ? ProfileStore() : SettingsStore();
}

SpeedUnit UserSettings::GetSpeedUnit()
{
    const int atHome = SettingsStore().GetInt(speedUnitKey, int(LocDB::Instance().GetCurrentSpeedUnit()));
    return SpeedUnit(StoreOfSpeedUnit().GetInt(speedUnitKey, atHome));
}

void UserSettings::SetSpeedUnit(SpeedUnit unit)
{
    // -1 is neither unit, so a first choice is stored and announced even when it equals the unit
    // that was shown by default.
    if (StoreOfSpeedUnit().GetInt(speedUnitKey, -1) == int(unit))
        return;
    StoreOfSpeedUnit().SetInt(speedUnitKey, int(unit));
    SafeCall([&] { OnSpeedUnitChangedEvent.Raise(unit); });
}

void UserSettings::OnLanguageChanged(const std::string& language)
{
    // The exchange keeps the new language and yields the old one. Only a real change may overwrite
    // the unit that the player has chosen.
    if (std::exchange(m_language, language) != language)
        SetSpeedUnit(LocDB::Instance().GetCurrentSpeedUnit());
}

// The component

void UserSettings::ApplyPowerSaving()
{
    SetTargetFrameRate(GlobalParams::instance().general.targetFrameRate);
}

void UserSettings::Apply()
{
    ApplyPowerSaving();
    ApplyMusicVolume();
    ApplySoundFxVolume();
}

// Two frames after a scene has loaded they are applied anew: other tuning may have come since.
void UserSettings::LateUpdate()
{
    // The count is held at 3 during the loading and then falls to 2, 1 and 0, so Apply runs once,
    // in the third frame.
    if (IsSceneLoading())
        m_framesToApply = 3;
    else if (m_framesToApply > 0 && --m_framesToApply == 0)
        Apply();
    if (FullscreenWasSwitched())
        fullscreen = IsFullscreen();
}

// A power cut may find the player still on the page where he has changed something. Without a change nothing is written.
static Task WriteNowAndThen(TaskOwner&)
{
    constexpr double period = 2;
    while (true)
    {
        co_await RealSeconds(period);
        SettingsStore().Flush();
    }
}

void UserSettings::Awake()
{
    WriteNowAndThen(*this);
    Apply();
    if (fullscreen)
        SetFullscreen(true);
    // This comes before the subscription, so that an announcement of the same language is known as
    // no change. Without the proxy m_language stays empty, and the first language announced sets
    // the unit.
    if (SaveDataProxy* saves = DependencyInjector::Resolve<SaveDataProxy>())
        m_language = saves->Get<LanguageSaveData>().GetLanguage();
    m_languageChanged = LocDB::Instance().LanguageChangedEvent.Subscribe(Bind<&UserSettings::OnLanguageChanged>(this));
}

void UserSettings::OnApplicationFocus(bool focused)
{
    if (!focused)
        SettingsStore().Flush();
}

void UserSettings::OnApplicationPause(bool paused)
{
    if (paused)
        SettingsStore().Flush();
}

void UserSettings::OnApplicationQuit()
{
    SettingsStore().FlushAndWait();
}

void UserSettings::OnDestroy()
{
    SettingsStore().Flush();
}
