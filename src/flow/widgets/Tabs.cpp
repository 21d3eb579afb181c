/*
 * Links tab buttons to pages so that selecting one page deselects its neighbours. A tab registers
 * with its page in Awake; a click goes from the tab to the page, which updates its tab, its
 * content and the other pages. The page thus holds the selection, and the tab only displays it.
 * TurnPage steps through the usable tabs by clicking their buttons, so it takes the same path as a
 * press.
 */
#include "flow/widgets/Tabs.h"
#include "engine/Template.h"
#include "engine/ui/text/Text.h"

DESCRIBE(TabContent, FIELD(content), FIELD(isSelected));
TEMPLATE_COMPONENT(TabContent);
HANDLERS(TabContent, HANDLER(Select), HANDLER(Deselect));
DESCRIBE(Tab, FIELD(tabContent), FIELD(checkmark), FIELD(activeColor), FIELD(inactiveColor), FIELD(isActive));
TEMPLATE_COMPONENT(Tab);

static void CollectPages(const SceneObject& parent, std::vector<TabContent*>& pages)
{
    for (const SceneObject* child : parent.children())
        if (TabContent* page = child->Get<TabContent>())
            pages.push_back(page);
        else
            CollectPages(*child, pages);
}

void TabContent::Awake()
{
    if (Image* background = content ? content->Get<Image>() : nullptr)
        background->takesTouches = true;
}

void TabContent::RegisterTab(Tab& tab)
{
    m_tab = tab;
}

std::vector<TabContent*> TabContent::Pages() const
{
    std::vector<TabContent*> pages;
    if (object().parent())
        CollectPages(*object().parent(), pages);
    return pages;
}

void TabContent::SetSelect(bool value, bool forced)
{
    // The tab and the content are set even when the selection does not change, which brings them
    // into line with it. `forced` repeats the rest too: deselecting the others and calling
    // OnSelect.
    if (m_tab)
        m_tab->SetSelect(value);
    if (content)
        content->SetActive(value);
    if (isSelected == value && !forced)
        return;
    isSelected = value;
    // Deselecting ends here, so only a page being selected touches the others.
    if (!value)
        return;
    for (TabContent* page : Pages())
        if (page != this)
            page->Deselect();
    OnSelect();
}

void Tab::Awake()
{
    if (tabContent)
        tabContent->RegisterTab(*this);
}

void Tab::OnEnable()
{
    if (Button* own = button())
        m_clicked = own->clicked.Subscribe([this] { OnClick(); });
}

void Tab::OnClick()
{
    if (tabContent)
        tabContent->Select(false);
}

void Tab::SetSelect(bool value)
{
    isActive = value;
    // A selected tab is switched on, but a deselected one is not switched off; it only loses its
    // checkmark and changes colour.
    if (value)
        object().SetActive(true);
    if (checkmark)
        checkmark->object().SetActive(value);
    if (Text* text = button() ? button()->object().GetInChildren<Text>(true) : nullptr)
        text->SetColor(value ? activeColor : inactiveColor);
}

std::vector<Tab*> Tab::UsableTabs() const
{
    std::vector<Tab*> tabs;
    for (const TabContent* page : tabContent ? tabContent->Pages() : std::vector<TabContent*>())
        if (Tab* tab = page->tab(); tab && tab->isActiveAndEnabled() && tab->button() && tab->button()->CanBeUsed())
            tabs.push_back(tab);
    return tabs;
}

void Tab::TurnPage(int step)
{
    const std::vector<Tab*> tabs = UsableTabs();
    if (tabs.empty())
        return;
    const int count = int(tabs.size());
    const int selected = int(std::ranges::find_if(tabs, &Tab::isActive) - tabs.begin());
    // Adding count wraps a step back from the first tab: with 4 tabs, (0 - 1 + 4) % 4 = 3. The
    // step must not go below -count, or the index could be negative. If no usable tab is active,
    // the first one is taken, whatever the step.
    const int next = selected == count ? 0 : (selected + step + count) % count;
    Button& pressed = *tabs[size_t(next)]->button();
    // The focus moves along only if it was on one of these tabs; elsewhere it stays where it is.
    if (std::ranges::any_of(tabs, [](const Tab* tab) { return &tab->button()->object() == Focus::Get(); }))
        Focus::Set(&pressed.object());
    pressed.Click();
}
