/*
 * Copies the handlers that a button holds so that code can call them later without a click.
 * PersistentMethodList wraps them one by one, if wanted with another target, and keeps the
 * unchanged list for putting back. Separately, an open dropdown is closed when it gets the focus
 * while time stands still.
 */
#include "flow/spare/Buttons.h"
#include "engine/Template.h"
#include "engine/Time.h"
#include "engine/ui/controls/Dropdown.h"

DESCRIBE(DropdownPausedFixer, STORED_AS("DropdownPausedFixer"));
TEMPLATE_COMPONENT(DropdownPausedFixer);

void DropdownPausedFixer::OnFocus(bool focused)
{
    if (Dropdown* dropdown = Get<Dropdown>(); dropdown && dropdown->IsOpen() && focused && Time::GetTimeScale() == 0)
        dropdown->Close();
}

PersistentMethod::PersistentMethod(Button& button, int index, Component* target)
    : m_handler(button.onClick.at(size_t(index))), m_widget(button.object())
{
    if (target)
        m_handler.target = target;
}

void PersistentMethod::Invoke() const
{
    if (m_widget && !m_handler.call.empty() && !m_handler.target.IsGone())
        m_handler.Invoke(*m_widget);
}

PersistentMethodList::PersistentMethodList(Button& button, Component* target) : m_originalEvent(button.onClick)
{
    for (size_t i = 0; i < button.onClick.size(); ++i)
        m_list.emplace_back(button, int(i), target);
}

void PersistentMethodList::InvokeAll(bool clear)
{
    // Clearing comes before the first call, so a handler that calls this again finds an empty
    // list.
    for (const PersistentMethod& method : clear ? std::exchange(m_list, {}) : m_list)      // a copy: a call may change the list
        method.Invoke();
}
