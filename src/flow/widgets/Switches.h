#pragma once
// What a layout can switch on and off without code, and small aids for controls.
#include "engine/ui/controls/Button.h"
#include "engine/ui/controls/Toggle.h"

// Indices count the toggles that are shown.
struct ToggleGroupUtils
{
    static void SetOn(ToggleGroup& group, int index);          // outside the group: all are off
    static int GetSelectionIndex(const ToggleGroup& group);    // -1 when none is on
};

// Follows the toggle beside it.
class ToggledObjects : public Component
{
public:
    std::vector<Ref<SceneObject>> objectsToActivate, objectsToDeactivate;      // while it is on

    void OnEnable() override;
    void OnDisable() override { m_changed.End(); }

private:
    void Show(bool on);

    Subscription m_changed;
};

// The group beside it is seen while a toggle is on.
class ToggleCanvasGroupAlphaSetter : public Component
{
public:
    Ref<Toggle> sourceToggle;

    void Awake() override;

private:
    void Show(bool on);

    Subscription m_changed;
};

// Keeps the slider beside it from going below a value.
class SliderValueGuard : public Component
{
public:
    float minValue = 0.05f;

    void Update() override;
};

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

// Hides other objects for as long as it is shown itself.
class BlockerDisabler : public Component
{
public:
    std::vector<Ref<SceneObject>> disableObjectsOnActivate;

    void OnEnable() override;
    void OnDisable() override;
};

class EnableChildren : public Component
{
public:
    void Awake() override;
};

// Its object never shows, whoever switches it on.
class AutoDisabler : public Component
{
public:
    void OnEnable() override { object().SetActive(false); }
};
