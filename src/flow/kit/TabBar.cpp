/*
 * Builds a row of tabs from a widget template and turns a change of tab into a call of the
 * layout's handler. The texts come from the layout's keys in Awake or from a screen through
 * SetTabs, and both ways lead through MakeTabs, which keeps the tabs that are already there. A
 * tab's page passes its selection on to Choose. Select writes the index first, so when its own
 * selection comes back that way, Choose sees no change and stays silent.
 */
#include "flow/kit/TabBar.h"
#include "engine/Template.h"
#include "engine/ui/layout/LayoutFile.h"
#include "engine/ui/text/Text.h"
#include "flow/UIUtils.h"
#include "flow/kit/Meters.h"
#include "flow/widgets/Tabs.h"
#include <fmt/format.h>

DESCRIBE(TabBar, FIELD(tabs), FIELD(onChange));
TEMPLATE_COMPONENT(TabBar);

namespace
{
// Has nothing to show: the screen does that.
struct TabBarPage : TabContent
{
    Signal<> selected;
    void OnSelect() override { selected.Raise(); }
};
}

static Text& LabelOfTab(const Tab& tab)
{
    return *tab.object().Find("label")->Get<Text>();
}

void TabBar::Awake()
{
    if (!m_tabs.empty())                            // the screen gave it others while it was hidden
        return;
    MakeTabs(tabs.size());
    for (size_t i = 0; i < tabs.size(); ++i)
        UIUtils::SetTextLocTag(LabelOfTab(*m_tabs[i]), tabs[i]);
}

void TabBar::SetTabs(const std::vector<std::string>& texts)
{
    MakeTabs(texts.size());
    for (size_t i = 0; i < texts.size(); ++i)
        LabelOfTab(*m_tabs[i]).SetText(texts[i]);
}

void TabBar::MakeTabs(size_t count)
{
    // Surplus tabs go from the end, so those that stay keep the index that their page has
    // captured.
    for (; m_tabs.size() > count; m_tabs.pop_back())
        DestroyNow(m_tabs.back()->object());
    for (int index = int(m_tabs.size()); index < int(count); ++index)
    {
        Tab& tab = *NewWidget("tabBarTab", *m_row, fmt::format("tab{}", index)).Get<Tab>();
        TabBarPage& page = tab.object().Add<TabBarPage>();
        page.selected.Add([this, index] { Choose(index); });
        page.RegisterTab(tab);
        tab.tabContent = page;
        m_tabs.emplace_back(tab);
    }
    Select(m_selected);
}

void TabBar::Select(int index)
{
    // Without tabs the index is kept as it is, and MakeTabs clamps it later through Select. With 3
    // tabs, 5 becomes 2.
    m_selected = m_tabs.empty() ? index : std::clamp(index, 0, int(m_tabs.size()) - 1);
    if (!m_tabs.empty())
        m_tabs[size_t(m_selected)]->tabContent->Select(true);
}

NoticeBadge& TabBar::badge(int index) const
{
    return *m_tabs.at(size_t(index))->object().GetInChildren<NoticeBadge>(true);
}

void TabBar::Choose(int index)
{
    // The index is stored before the handler runs, so the handler already reads the new one from
    // selected().
    if (std::exchange(m_selected, index) != index && !onChange.empty())
        LayoutHandler{fmt::format("{}({})", onChange, index)}.Invoke(object());
}
