#pragma once
// The page of what belongs to this device: volumes, what the race shows, and how fine the picture is.
#include "engine/ui/controls/Slider.h"
#include "settings/BaseSettingsContext.h"
#include "settings/SettingsWidgets.h"

class UISettingsMenuSoundAndDisplayContext : public BaseSettingsContext
{
    DESCRIBED;
    void OnActivate() override;
    void OnDeactivate() override;
    void Update() override;

    void OnMusicVolumeChanged();
    void OnSoundVolumeChanged();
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
    Ref<LabeledToggle> m_rearviewMirrorToggles{this, "mirror"};
    Ref<SceneObject> m_separators{this, "separators"}, m_clockIcon{this, "clockIcon"}, m_autoTick{this, "autoTick"};
    Ref<Text> m_qualityName{this, "qualityName"};
    QualityChoice m_waitingChoice = QualityChoice::None;               // made on the slider, and not yet in force
    Fresh<Task> m_qualityChange;
};
