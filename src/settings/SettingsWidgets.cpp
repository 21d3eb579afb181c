/*
 * Keeps the small parts of the settings pages in step with their controls. LabeledToggle follows
 * its Toggle's signal and OptionToggleComponent is told the choice through OnToggle, while
 * SliderPercent and SettingHelp look again in each LateUpdate.
 */
#include "settings/SettingsWidgets.h"
#include "engine/Template.h"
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

void LabeledToggle::Awake()
{
    m_changed = Get<Toggle>()->changed.Subscribe(Bind<&LabeledToggle::OnToggleValueChanged>(this));
    // The signal reports changes, so the starting state is applied by hand; this raises
    // ToggeSwitchedOnEvent too.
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
    // Rounded to the nearest whole: 0.756 shows as 76%.
    m_percent->SetText(fmt::format("{}%", std::lround(100 * object().GetInChildren<Slider>()->normalizedValue())));
}

void SettingHelp::LateUpdate()
{
    SettingNote* note = Focus::Get() ? Focus::Get()->GetInParents<SettingNote>() : nullptr;
    // Where the focus has no note, the last explanation stays; an unchanged note is not set again.
    if (!note || note == m_shown.get())
        return;
    m_shown = note;
    UIUtils::SetTextLocTag(*m_title, note->title);
    UIUtils::SetTextLocTag(*m_text, note->text);
}
