/*
 * Keeps a pool of rows copied from a pattern and reuses them from the first on. Fill asks ShowRow
 * for one index after another, then HideRowsFrom hides the rest and sets m_count. Loading and
 * offline are the same with no rows and a status panel instead.
 */
#include "flow/kit/ItemList.h"
#include "engine/Template.h"
#include <fmt/format.h>

DESCRIBE(ItemList, FIELD(onPick), FIELD(onFocus));
TEMPLATE_COMPONENT(ItemList);

void ItemList::Awake()
{
    Pattern().SetActive(false);
}

SceneObject& ItemList::ShowRow(int index)
{
    // Only the next row can be made, so indices must come without gaps, as Fill counts them.
    if (index == int(m_rows.size()))
    {
        Pattern().SetActive(false);                    // a hidden list is filled before it wakes
        SceneObject& made = Instantiate(Pattern(), m_content.get());
        made.name = Pattern().name + std::to_string(index);
        // A button with its own onClick keeps it; the others report the row's index, which stays
        // true because rows never change places in m_rows.
        for (Button* button : made.GetAllInChildren<Button>(true))
            if (button->onClick.empty())
                button->clicked.Add([this, index] { Tell(onPick, index); });
        m_rows.emplace_back(made);
    }
    row(index).SetActive(true);
    return row(index);
}

void ItemList::HideRowsFrom(int count)
{
    // Asked before m_count changes, since focusedIndex searches only the first m_count rows. With
    // row 7 focused and 5 rows left, the focus moves to row 4.
    const int focused = focusedIndex();
    m_count = count;
    if (focused >= count)
        FocusRow(count - 1);
    for (int i = count; i < int(m_rows.size()); ++i)
        row(i).SetActive(false);
    if (count > 0)
        m_status->Hide();
}

void ItemList::ShowLoading()
{
    HideRowsFrom(0);
    m_status->ShowLoading();
}

void ItemList::ShowOffline()
{
    HideRowsFrom(0);
    m_status->ShowOffline();
}

int ItemList::focusedIndex() const
{
    const SceneObject* focused = Focus::Get();
    // Climbs to the direct child of the content, so a control deep inside a row counts as that
    // row.
    while (focused && focused->parent() != m_content.get())
        focused = focused->parent();
    for (int i = 0; focused && i < m_count; ++i)
        if (&row(i) == focused)
            return i;
    return -1;
}

void ItemList::FocusRow(int index)
{
    // With no rows the upper bound of the clamp below would be -1, under its lower one.
    if (m_count == 0)
        return;
    if (Selectable* control = row(std::clamp(index, 0, m_count - 1)).GetInChildren<Selectable>())
        Focus::Set(&control->object());
}

void ItemList::Update()
{
    const int focused = focusedIndex();
    // The exchange comes first so that -1 is stored too: leaving row 3 and coming back to it tells
    // of it again.
    if (focused != std::exchange(m_toldFocus, focused) && focused >= 0)
        Tell(onFocus, focused);
}

void ItemList::Tell(const std::string& handler, int index)
{
    // A handler "Pick" and index 2 become the call "Pick(2)".
    if (!handler.empty())
        LayoutHandler{fmt::format("{}({})", handler, index)}.Invoke(object());
}
