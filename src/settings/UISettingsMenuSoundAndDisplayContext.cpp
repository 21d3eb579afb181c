// The page of what belongs to this device: volumes, what the race shows, how fine the picture is, and reminders.
#include "audio/Audio.h"
#include "core/DependencyInjector.h"
#include "data/texts/LocDB.h"
#include "engine/device/Desktop.h"
#include "engine/device/Window.h"
#include "engine/input/Input.h"
#include "engine/sound/Stream.h"
#include "engine/stores/Preferences.h"
#include "engine/ui/controls/Slider.h"
#include "flow/ContextOwner.h"
#include "flow/GameManager.h"
#include "flow/ScreenSample.h"
#include "persistence/UserSettings.h"
#include "render/QualityManager.h"
#include "settings/BaseSettingsContext.h"
#include "settings/Settings.h"
#include "settings/SettingsWidgets.h"
#include "settings/UIInputControlSelector.h"

// Three ways lead from the widgets to the settings: volumes and fullscreen are taken over by their
// handlers, the other four toggles are read every frame by KeepToggles, and a choice of quality
// waits in m_waitingChoice until ApplyQuality takes it. Closing the page settles what is still
// open and flushes the store.
class UISettingsMenuSoundAndDisplayContext : public BaseSettingsContext
{
    DESCRIBED;
    void OnActivate() override;
    void OnDeactivate() override;
    void Update() override;

    void KeepToggles();
    void OnMusicVolumeChanged();
    void OnSoundVolumeChanged();
    void OnFullscreenChanged();
    void OnQualityMoved();
    void OnAutoQualityClick();

    int ChosenLevel() const;                           // the slider runs the other way: 0, the best, is at its right end
    void ShowQuality();
    void ShowSeparators(int levelsCount);
    Task ChangeQuality();
    void ApplyQuality();

    enum class QualityChoice : uint8_t { None, ByHand, Detected };

    Ref<Slider> m_musicSlider{this, "musicSlider"}, m_soundSlider{this, "soundSlider"};
    Ref<Slider> m_graphicsQualitySlider{this, "qualitySlider"};
    Ref<LabeledToggle> m_speedUnitToggles{this, "speedUnit"}, m_tiltHorizonToggles{this, "tiltHorizon"};
    Ref<LabeledToggle> m_rearviewMirrorToggles{this, "mirror"}, m_fullscreenToggles{this, "fullscreen"};
    Ref<LabeledToggle> m_reminderToggles{this, "reminders"};
    Ref<SceneObject> m_separators{this, "separators"}, m_clockIcon{this, "clockIcon"}, m_autoTick{this, "autoTick"};
    Ref<Text> m_qualityName{this, "qualityName"};
    QualityChoice m_waitingChoice = QualityChoice::None;               // made on the slider, and not yet in force
    Fresh<Task> m_qualityChange;
};

HANDLERS(UISettingsMenuSoundAndDisplayContext, HANDLER(OnMusicVolumeChanged), HANDLER(OnSoundVolumeChanged),
         HANDLER(OnFullscreenChanged), HANDLER(OnQualityMoved), HANDLER(OnAutoQualityClick));

void SettingsScreens::HideStackAndShowSoundAndDisplay(ContextOwner& screens)
{
    screens.HideStackAndPush<UISettingsMenuSoundAndDisplayContext>();
}

// A pause is silent, but whoever sets a volume must hear what he sets.
static void HearInterface(bool heard)
{
    // Outside a pause, or without a game at all, the sound is left as it is.
    const GameManager* game = DependencyInjector::Resolve<GameManager>();
    if (!game || !game->gamePaused())
        return;
    PauseStreams(!heard);                              // the music
    heard ? SoundManagerFmod::UnmuteMusic() : SoundManagerFmod::MuteMusic();
}

void UISettingsMenuSoundAndDisplayContext::OnActivate()
{
    // Quietly, so that filling the page does not run the handlers as if the player had moved the
    // sliders; for the quality that would leave a choice waiting.
    m_musicSlider->SetValueQuietly(UserSettings::musicVolume);
    m_soundSlider->SetValueQuietly(UserSettings::soundFXVolume);
    m_speedUnitToggles->SetActiveToggleValue(UserSettings::isSpeedKmh());
    m_tiltHorizonToggles->SetActiveToggleValue(UserSettings::tiltHorizonOn);
    // Hidden or not, the toggle must carry the stored value, because KeepToggles writes it back.
    m_tiltHorizonToggles->object().SetActive(UIInputControlSelector::OffersTilt());    // it tilts for nobody else
    m_rearviewMirrorToggles->SetActiveToggleValue(UserSettings::rearviewMirrorOn);
    m_fullscreenToggles->SetActiveToggleValue(IsFullscreen());
    m_reminderToggles->SetActiveToggleValue(UserSettings::remindersOn);
    if (!DesktopHasTimers())
        m_reminderToggles->Get<SettingNote>()->text = "#settings_reminders_help_running";
    HearInterface(true);

    const int levelsCount = QualityManager::GetLevelsCount();
    m_graphicsQualitySlider->SetRange(1, float(levelsCount));
    // With 4 levels, level 0 puts the slider at 4 and level 3 at 1. ShowQuality below reads the
    // level back from the slider, so this comes first.
    m_graphicsQualitySlider->SetValueQuietly(float(levelsCount - QualityManager::GetCurrentSavedLevel()));
    ShowSeparators(levelsCount);
    ShowQuality();
    // The page may have closed during a change, which stops the task before it hides the clock.
    m_clockIcon->SetActive(false);
}

void UISettingsMenuSoundAndDisplayContext::OnDeactivate()
{
    HearInterface(false);
    KeepToggles();
    // The task is stopped first, then a choice still waiting is applied here without it. If the
    // task had applied it already, m_waitingChoice is None and nothing happens twice.
    m_qualityChange.Stop();
    ApplyQuality();
    SettingsStore().Flush();
}

void UISettingsMenuSoundAndDisplayContext::KeepToggles()
{
    UserSettings::SetSpeedUnit(m_speedUnitToggles->isOn() ? SpeedUnit::KMH : SpeedUnit::MPH);
    UserSettings::tiltHorizonOn = m_tiltHorizonToggles->isOn();
    UserSettings::rearviewMirrorOn = m_rearviewMirrorToggles->isOn();
    UserSettings::remindersOn = m_reminderToggles->isOn();
}

void UISettingsMenuSoundAndDisplayContext::OnMusicVolumeChanged()
{
    UserSettings::musicVolume = m_musicSlider->value();
}

void UISettingsMenuSoundAndDisplayContext::OnSoundVolumeChanged()
{
    UserSettings::soundFXVolume = m_soundSlider->value();
}

void UISettingsMenuSoundAndDisplayContext::OnFullscreenChanged()
{
    if (m_fullscreenToggles->isOn() != IsFullscreen())                 // else the page has only opened
        UserSettings::SwitchFullscreen(m_fullscreenToggles->isOn());
}

// Quality

int UISettingsMenuSoundAndDisplayContext::ChosenLevel() const
{
    // Undoes the reckoning of OnActivate: with 4 levels a slider at 3 means level 1. The cast cuts
    // off a fraction, so the slider has to stand on whole steps.
    return QualityManager::GetLevelsCount() - int(m_graphicsQualitySlider->value());
}

void UISettingsMenuSoundAndDisplayContext::ShowQuality()
{
    m_qualityName->SetText(LocDB::Get(fmt::format("#settings_quality_{}", ChosenLevel())));
    // While a choice waits, the tick shows that choice, since it has not reached QualityManager
    // yet.
    m_autoTick->SetActive(m_waitingChoice == QualityChoice::None ? QualityManager::IsCurrentLevelAutoDetected()
                                                                 : m_waitingChoice == QualityChoice::Detected);
}

// One mark between each two steps.
void UISettingsMenuSoundAndDisplayContext::ShowSeparators(int levelsCount)
{
    // Five levels need four marks. The first mark serves as the pattern and must exist, and marks
    // from an earlier opening are counted, so none are added twice.
    while (int(m_separators->children().size()) < levelsCount - 1)
        Instantiate(*m_separators->children().at(0), m_separators.get());
}

void UISettingsMenuSoundAndDisplayContext::OnQualityMoved()
{
    m_waitingChoice = QualityChoice::ByHand;
    ShowQuality();
}

void UISettingsMenuSoundAndDisplayContext::OnAutoQualityClick()
{
    m_graphicsQualitySlider->SetValueQuietly(float(QualityManager::GetLevelsCount() - QualityManager::GetAutodetectedLevel()));
    m_waitingChoice = QualityChoice::Detected;
    ShowQuality();
}

// A change of the quality can take a moment, so it waits until the handle is let go.
void UISettingsMenuSoundAndDisplayContext::Update()
{
    KeepToggles();
    // With keys there is no finger to wait for, and the change can start at once. A choice made
    // while a change runs is either taken along by it or stays waiting, and is then taken up here
    // when the task has ended.
    if (m_waitingChoice != QualityChoice::None && Input::Fingers().empty() && !m_qualityChange.IsRunning())
        m_qualityChange = ChangeQuality();
}

Task UISettingsMenuSoundAndDisplayContext::ChangeQuality()
{
    m_clockIcon->SetActive(true);
    // One frame passes so that the clock can be drawn before the change, which may hold up the
    // next one.
    co_await NextFrame();
    ApplyQuality();
    co_await NextFrame();
    m_clockIcon->SetActive(false);
}

void UISettingsMenuSoundAndDisplayContext::ApplyQuality()
{
    // Cleared while it is read, so it is applied once and ShowQuality below shows what
    // QualityManager reports.
    const QualityChoice choice = std::exchange(m_waitingChoice, QualityChoice::None);
    if (choice == QualityChoice::None)
        return;
    const bool isDetected = choice == QualityChoice::Detected;
    // Read before the level is set, as that may change the answer. With level 1 set by hand and
    // level 1 detected, returnsToAuto is true though the number is the same.
    const bool returnsToAuto = isDetected && !QualityManager::IsCurrentLevelAutoDetected();    // also when the level stays
    QualityManager::SetQualitySettingsLevel(ChosenLevel(), returnsToAuto, isDetected);
    ShowQuality();
}

SCREEN_SAMPLE(UISettingsMenuSoundAndDisplayContext, Fresh)
{
    SettingsScreens::HideStackAndShowSoundAndDisplay(sample.Screens());
}
