/*
 * Switches between on and off, alone or as one choice in a group. Clicks, submits and sideways
 * moves arrive at Set, which stores the state, scales the checkmark, lets the group switch the
 * others off and then tells its own listeners. Setting the state it already has does nothing.
 */
#include "engine/ui/controls/Toggle.h"
#include "engine/ui/controls/Focus.h"
#include "engine/ui/controls/Tell.h"

DESCRIBE(Toggle, BASE(Selectable), FIELD(hasSides), FIELD(onChange), PROPERTY("isOn", isOn, SetOnQuietly));
DESCRIBE(ToggleGroup, BASE(Component), FIELD(mayBeAllOff));

ToggleGroup* Toggle::group() const
{
    return object().GetInParents<ToggleGroup>();
}

void Toggle::Awake()
{
    Show(0);
}

void Toggle::Set(bool on, bool tell)
{
    if (on == std::exchange(m_isOn, on))
        return;
    Show(isActiveAndEnabled() ? 0.15f : 0);
    // The new state is stored by now, and TurnedOn calls SetOn(false), which asks no group, so
    // this does not go round in circles. Listeners of the others hear of it before those of this
    // toggle.
    if (ToggleGroup* others = on ? group() : nullptr)
        others->TurnedOn(*this);
    if (tell)
        Tell(*this, onChange, changed, on);
}

void Toggle::Flip()
{
    const ToggleGroup* others = group();
    if (!m_isOn || !others || others->mayBeAllOff)
        SetOn(!m_isOn);
}

void Toggle::OnClick(const Touch&)
{
    if (CanBeUsed())
        Flip();
}

void Toggle::OnSubmit()
{
    AnswerKey();
    Flip();
}

bool Toggle::OnMove(Vector2 way)
{
    if (!hasSides || way.x == 0)
        return false;
    if (m_isOn != (way.x < 0))
        Focus::Acted().Raise(MenuAction::Pressed, &object());          // it sounds like a click
    SetOn(way.x < 0);
    return true;
}

void Toggle::Show(float seconds)
{
    if (!m_checkmark)
        return;
    // A quick second change would otherwise leave two tweens writing the same scale.
    KillTweens(m_checkmark->object());
    if (seconds > 0)
        TweenScale(*m_checkmark, m_isOn ? 1 : 0, seconds).Ease(m_isOn ? Ease::OutBack : Ease::InQuad).Unscaled();
    else
        m_checkmark->transform().SetLocalScale(Vector3(m_isOn ? 1 : 0));
}

Toggle* ToggleGroup::Selected() const
{
    for (Toggle* toggle : Toggles())
        if (toggle->isOn())
            return toggle;
    return nullptr;
}

void ToggleGroup::SetAllOff()
{
    for (Toggle* toggle : Toggles())
        toggle->SetOn(false);
}

void ToggleGroup::TurnedOn(const Toggle& chosen)
{
    for (Toggle* toggle : Toggles())
        if (toggle != &chosen)
            toggle->SetOn(false);
}
