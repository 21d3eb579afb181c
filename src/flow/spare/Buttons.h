#pragma once
// Calls of a button that are made later, and an aid for dropdowns.
#include "engine/ui/controls/Button.h"

// In a pause, a list that the dropdown beside it has left open closes when the focus comes back to the dropdown.
class DropdownPausedFixer : public Component, public IFocusable
{
public:
    void OnFocus(bool focused) override;
};

// One of the calls that a layout gave a button, to be made later.
class PersistentMethod
{
public:
    PersistentMethod(Button& button, int index, Component* target = nullptr);  // a target takes the place of the layout's
    void Invoke() const;                               // nothing when the target is gone

private:
    LayoutHandler m_handler;
    Ref<SceneObject> m_widget;
};

// All of them as they stand now. To take a whole button over for a while, with what code does at a click, use Button::Intercept.
class PersistentMethodList
{
public:
    PersistentMethodList() = default;
    explicit PersistentMethodList(Button& button, Component* target = nullptr);

    void InvokeAll(bool clear);
    void Clear() { m_list.clear(); }
    const std::vector<LayoutHandler>& RestoreButtonClickEvent() const { return m_originalEvent; }      // for Button::onClick

private:
    std::vector<PersistentMethod> m_list;
    std::vector<LayoutHandler> m_originalEvent;
};
