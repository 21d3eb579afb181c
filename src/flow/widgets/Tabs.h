#pragma once
// Pages of which one is shown, each with a tab that leads to it. The screen selects the first one: page.Select(true).
//
//     {"name": "tabs", "children": [{"name": "cars", "Button": {}, "Tab": {"tabContent": "pages/cars"}}, ..]},
//     {"name": "pages", "children": [{"name": "cars", "TabContent": {"content": "pages/cars"}}, ..]}
#include "engine/ui/Image.h"
#include "engine/ui/controls/Button.h"

class Tab;

// The pages below one parent belong together; a page may have pages of its own inside.
class TabContent : public Component
{
public:
    Ref<SceneObject> content;                          // shown while it is selected
    bool isSelected = false;

    virtual void RegisterTab(Tab& tab);
    virtual void Select(bool forced = false) { SetSelect(true, forced); }      // forced: OnSelect also if it is selected already
    virtual void Deselect() { SetSelect(false, false); }
    virtual void SetSelect(bool value, bool forced);

    Tab* tab() const { return m_tab.get(); }
    std::vector<TabContent*> Pages() const;            // this one and those beside it, in order

    void Awake() override;

protected:
    virtual void OnSelect() {}

private:
    Ref<Tab> m_tab;
};

// Its button is the first on or below its object. Q, E and the shoulder buttons press the tabs beside the selected one.
class Tab : public Component, public IPageTurner
{
public:
    Ref<TabContent> tabContent;
    Ref<Image> checkmark;                              // shown while it is selected
    Color activeColor, inactiveColor;                  // of the button's text
    bool isActive = false;

    virtual void OnClick();
    virtual void SetSelect(bool value);

    void TurnPage(int step) override;
    bool HasPages() const override { return UsableTabs().size() > 1; }

    void Awake() override;
    void OnEnable() override;
    void OnDisable() override { m_clicked.End(); }

private:
    Button* button() const { return object().GetInChildren<Button>(true); }
    std::vector<Tab*> UsableTabs() const;

    Subscription m_clicked;
};
