#include "flow/kit/TabBar.h"
#include "engine/Template.h"
#include "engine/ui/layout/LayoutFile.h"
#include "flow/UIUtils.h"
#include "flow/kit/Meters.h"
#include <fmt/format.h>

DESCRIBE(TabBar, FIELD(tabs), FIELD(onChange));
TEMPLATE_COMPONENT(TabBar);

static Text& LabelOfTab(const Button& tab)
{
    return *tab.object().Find("label")->Get<Text>();
}

void TabBar::Awake()
{
    if (!m_buttons.empty())                            // the screen gave it others while it was hidden
        return;
    MakeTabs(tabs.size());
    for (size_t i = 0; i < tabs.size(); ++i)
        UIUtils::SetTextLocTag(LabelOfTab(*m_buttons[i]), tabs[i]);
}

void TabBar::SetTabs(const std::vector<std::string>& texts)
{
    MakeTabs(texts.size());
    for (size_t i = 0; i < texts.size(); ++i)
        LabelOfTab(*m_buttons[i]).SetText(texts[i]);
}

void TabBar::MakeTabs(size_t count)
{
    for (; m_buttons.size() > count; m_buttons.pop_back())
        DestroyNow(m_buttons.back()->object());
    for (int index = int(m_buttons.size()); index < int(count); ++index)
    {
        Button& button = *NewWidget("tabBarTab", *m_row, fmt::format("tab{}", index)).Get<Button>();
        button.clicked.Add([this, index] { Choose(index); });
        m_buttons.emplace_back(button);
    }
    Select(m_selected);
}

void TabBar::Select(int index)
{
    m_selected = m_buttons.empty() ? index : std::clamp(index, 0, int(m_buttons.size()) - 1);
    for (size_t i = 0; i < m_buttons.size(); ++i)
    {
        m_buttons[i]->object().Find("tabMark")->SetActive(int(i) == m_selected);
        LabelOfTab(*m_buttons[i]).SetColor(StyleColor(int(i) == m_selected ? "text" : "muted"));
    }
}

NoticeBadge& TabBar::badge(int index) const
{
    return *m_buttons.at(size_t(index))->object().GetInChildren<NoticeBadge>(true);
}

void TabBar::TurnPage(int step)
{
    const int count = int(m_buttons.size());
    if (count > 0)
        Choose((m_selected + step + count) % count);
}

void TabBar::Choose(int index)
{
    if (index == m_selected)
        return;
    if (Focus::Get() && Focus::Get()->parent() == m_row.get())
        Focus::Set(&m_buttons[size_t(index)]->object());
    Select(index);
    if (!onChange.empty())
        LayoutHandler{fmt::format("{}({})", onChange, index)}.Invoke(object());
}
