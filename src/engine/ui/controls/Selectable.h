#pragma once
#include "engine/Tween.h"
#include "engine/ui/Graphic.h"
#include "engine/ui/controls/Focus.h"
#include "engine/ui/controls/Touches.h"
#include "engine/ui/layout/Binding.h"

// What all controls have in common: they can be pressed, hovered, focused and disabled, and show it.
class Selectable : public Component, public IPressable, public IHoverable, public IFocusable
{
public:
    // Seconds: longer than a double click, shorter than it takes to look and decide.
    static constexpr double firstMoments = 0.4;

    bool answersPress = true;                              // with a small movement
    bool isCostly = false;                                 // of a burst of presses only the first counts

    bool interactable() const { return m_interactable; }
    void SetInteractable(bool interactable);
    bool CanBeUsed() const;                                // itself and every group above it

    virtual void OnSubmit() {}                             // Enter or A while it has the focus
    virtual bool OnMove(Vector2) { return false; }         // an arrow key; true: it was meant for this widget
    virtual bool TakesKeys() const { return false; }       // all of them: a text is being edited
    virtual bool BeginsToWrite() { return false; }         // asked in each frame with the focus; true: the letters are for it
    virtual bool TakesSides() const { return false; }      // left and right change it

    // What opens or is uncovered takes no press in its first moments: one that comes so soon, like the second of a double
    // click, was meant for what was there before.
    bool IsTooNew() const;
    bool IsReady() const;                                  // for a press; what is costly also waits for the end of a burst
    bool TakesPress();                                     // the same, asked once for each press
    void BeNew(double seconds = firstMoments);             // and no earlier than it would have been ready before

    static const std::vector<Selectable*>& All();

    void OnEnable() override;
    void OnDisable() override;
    void OnPress(const Touch&) override;
    void OnRelease(const Touch&) override;
    void OnHover(bool over) override;
    void OnFocus(bool) override {}

protected:
    void AnswerKey();                                      // the same small movement, for a press without a finger

private:
    DESCRIBED;
    void ShowState();
    void Scale(float factor, float seconds, Ease ease);

    bool m_interactable = true;
    double m_newUntil = 0;                                 // unscaled time
    Fresh<bool> m_pressed, m_hovered;
    Color m_ownColor, m_shownColor;                        // of the graphic beside it, without and with the state
    bool m_dimmed = false;
    Vector3 m_ownScale{1, 1, 1};
    Fresh<Tween> m_scaling;
};
