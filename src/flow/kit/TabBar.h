#pragma once
#include "engine/ui/controls/Button.h"

class NoticeBadge;
class Tab;

// A row of tabs (flow/widgets/Tabs.h) between the two keys that turn them, for a screen that only wants to know which is chosen.
class TabBar : public Component
{
public:
    std::vector<std::string> tabs;                     // keys of their texts, for layouts
    std::string onChange;                              // a handler that takes the index of the tab that the player chose

    void SetTabs(const std::vector<std::string>& texts);
    int selected() const { return m_selected; }
    void Select(int index);                            // tells nobody
    NoticeBadge& badge(int index) const;

    void Awake() override;

private:
    void MakeTabs(size_t count);
    void Choose(int index);

    Ref<SceneObject> m_row{this, "tabRow"};
    std::vector<Ref<Tab>> m_tabs;
    int m_selected = 0;
};
