/*
 * A click by touch, by key or from code runs through Click, which raises either the interceptor's
 * signal or the button's own handlers, not both.
 */
#include "engine/ui/controls/Button.h"
#include "engine/ui/controls/Focus.h"
#include "engine/ui/controls/Tell.h"

DESCRIBE(Button, BASE(Selectable), FIELD(onClick));

void Button::Click()
{
    if (IsIntercepted())
        m_instead.Raise();
    else
        CallHandlers();
}

bool Button::PressByBack()
{
    if (!CanBeUsed() || Focus::IsAwaitingRest() || !TakesPress())
        return false;
    OnSubmit();
    return true;
}

void Button::CallHandlers()
{
    Tell(*this, onClick, clicked);
}

void Button::Intercept(Handler<> instead)
{
    // One interceptor at a time: a later one replaces the former.
    m_instead.Clear();
    m_instead.Add(instead);
}

void Button::GiveBack()
{
    m_instead.Clear();
}

void Button::OnClick(const Touch&)
{
    if (CanBeUsed())
        Click();
}

void Button::OnSubmit()
{
    AnswerKey();
    Click();
}
