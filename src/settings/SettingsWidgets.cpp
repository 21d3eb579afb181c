#include "settings/SettingsWidgets.h"
#include "engine/Template.h"
#include "engine/device/Device.h"
#include "engine/device/Resolution.h"
#include "engine/ui/controls/Slider.h"
#include "flow/UIUtils.h"
#include "foundation/ObjectExtensions.h"

DESCRIBE(LabeledToggle, FIELD(onColor), FIELD(offColor));
TEMPLATE_COMPONENT(LabeledToggle);
DESCRIBE(OptionToggleComponent, STORED_AS("OptionToggleComponent"));
TEMPLATE_COMPONENT(OptionToggleComponent);
DESCRIBE(SliderPercent, STORED_AS("SliderPercent"));
TEMPLATE_COMPONENT(SliderPercent);
DESCRIBE(SettingNote, FIELD(title), FIELD(text));
TEMPLATE_COMPONENT(SettingNote);
DESCRIBE(SettingHelp, STORED_AS("SettingHelp"));
TEMPLATE_COMPONENT(SettingHelp);
DESCRIBE(ResolutionSlider, STORED_AS("ResolutionSlider"));
TEMPLATE_COMPONENT(ResolutionSlider);
HANDLERS(ResolutionSlider, HANDLER(SliderValueChanged));

void LabeledToggle::Awake()
{
    m_changed = Get<Toggle>()->changed.Subscribe(Bind<&LabeledToggle::OnToggleValueChanged>(this));
    OnToggleValueChanged(isOn());
}

void LabeledToggle::OnToggleValueChanged(bool on)
{
    m_onLabel->SetColor(on ? onColor : offColor);
    m_offLabel->SetColor(on ? offColor : onColor);
    m_onMark->SetActive(on);
    m_offMark->SetActive(!on);
    ToggeSwitchedOnEvent.Raise(on);
}

void OptionToggleComponent::OnToggle(bool chosen)
{
    GetOrAddComponent<CanvasGroup>(object()).alpha = chosen ? 1 : 0.5f;
    m_underline->SetActive(chosen);
}

void SliderPercent::LateUpdate()
{
    m_percent->SetText(fmt::format("{}%", std::lround(100 * object().GetInChildren<Slider>()->normalizedValue())));
}

void SettingHelp::LateUpdate()
{
    SettingNote* note = Focus::Get() ? Focus::Get()->GetInParents<SettingNote>() : nullptr;
    if (!note || note == m_shown.get())
        return;
    m_shown = note;
    UIUtils::SetTextLocTag(*m_title, note->title);
    UIUtils::SetTextLocTag(*m_text, note->text);
}

void ResolutionSlider::SliderValueChanged(float relativeValue)
{
    constexpr float smallestRatio = 0.05f;
    constexpr int refreshRate = 60;                    // Hz
    m_currentRatio = std::clamp(m_currentRatio + relativeValue, smallestRatio, 1.0f);
    if (!m_nativeResolution)
        m_nativeResolution = ScreenSize();
    m_factorValue->SetText(fmt::format("{:.2f}", m_currentRatio));
    const Vector2 pixels = *m_nativeResolution * m_currentRatio;
    SetScreenResolution(int(std::lrint(pixels.x)), int(std::lrint(pixels.y)), refreshRate);
}
