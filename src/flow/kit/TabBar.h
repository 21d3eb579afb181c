#pragma once
#include "engine/ui/controls/Button.h"

class NoticeBadge;

// A row of tabs between the two keys that turn them.
class TabBar : public Component, public IPageTurner
{
public:
    std::vector<std::string> tabs;                     // keys of their texts, for layouts
    std::string onChange;                              // a handler that takes the index of the tab that the player chose

    void SetTabs(const std::vector<std::string>& texts);
    int selected() const { return m_selected; }
    void Select(int index);                            // tells nobody
    NoticeBadge& badge(int index) const;

    void Awake() override;
    void TurnPage(int step) override;                  // around at the ends
    bool HasPages() const override { return m_buttons.size() > 1; }

private:
    void MakeTabs(size_t count);
    void Choose(int index);

    Ref<SceneObject> m_row{this, "tabRow"};
    std::vector<Ref<Button>> m_buttons;
    int m_selected = 0;
};
