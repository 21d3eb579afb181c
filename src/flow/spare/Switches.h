#pragma once
// What a layout can switch on and off without code, and looks for what is chosen.
#include "engine/ui/Image.h"
#include "engine/ui/controls/Toggle.h"
#include "engine/ui/text/Text.h"
#include "foundation/ResourcesUtils.h"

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

// Hides other objects for as long as it is shown itself.
class BlockerDisabler : public Component
{
public:
    std::vector<Ref<SceneObject>> disableObjectsOnActivate;

    void OnEnable() override;
    void OnDisable() override;
};

// Several icons of which one is lit.
class IconList : public Component
{
public:
    std::vector<Ref<Image>> icons;

    int activeIcon() const { return m_activeIcon; }    // the last that was lit; -1 before the first
    void SetActiveIcon(int index);                     // outside the list: none

private:
    int m_activeIcon = -1;
};

// The look of a control that stands for a selected or an unselected page.
class TabStyle : public Component
{
public:
    Ref<Image> visualImage;
    SpriteRef activeSprite, inactiveSprite;
    float addActiveHeight = 0;                         // units by which the selected one is higher
    Ref<Text> visualText;
    Color activeColor{1, 0.92f, 0.016f, 1}, inactiveColor;
    bool isActive = false;

    virtual void SetSelect(bool value);

    void Awake() override;

private:
    Ref<RectTransform> m_buttonRectTransform;
    float m_savedHeight = 100;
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
