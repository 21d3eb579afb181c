#pragma once
// Dims everything but one control, and waits until the player uses it:
//
//     UITutorFadeContext::Highlight(screens, {button, TutorialIDs::Rect_Button_Top_L}, TutorHighlightShape::Custom);
//
// The control stays in its own screen, under a hole that follows it. So it is the only one that pointer and keys can reach.
#include "engine/ui/Image.h"
#include "engine/ui/controls/Button.h"
#include "flow/ContextOwner.h"

class InputTutorialScreens;
class SimpleTouchJoystick;

enum class TutorHighlightShape : int { None, SmallBox, LargeBox, Circle, Custom };     // Custom: its decoration is the frame
enum class TutorHintPreset : int { Center, Top, Custom1 };                             // where the words stand

struct HintTarget
{
    Ref<SceneObject> control;
    std::string decoration;                            // a style that is laid over it, one of TutorialIDs; may be empty
};

// The shade round the hole, and the frames.
class TutorialComponentHighlighter : public Component
{
public:
    void HideAll();                                    // the shade covers the whole screen
    void Highlight(SceneObject& target, TutorHighlightShape shape, std::string_view decoration);
    SceneObject& spotButton() const { return *m_spotButton; }          // over a target that is no control

    void LateUpdate() override;

private:
    void OpenHole(Vector2 min, Vector2 max);           // shares of the screen

    Ref<RectTransform> m_left{this, "shadeLeft"}, m_right{this, "shadeRight"}, m_below{this, "shadeBelow"}, m_above{this, "shadeAbove"};
    Ref<RectTransform> m_spot{this, "spot"};
    Ref<SceneObject> m_box{this, "highlightBox"}, m_circle{this, "highlightCircle"}, m_spotButton{this, "spotButton"};
    Ref<SceneObject> m_target, m_decoration;
    Vector2 m_grow;                                    // units beyond each side of the target
};

class UITutorFadeContext : public BaseContext
{
public:
    using Action = std::function<void()>;              // may be empty

    float fadeInDuration = 0.6f, fadeOutDuration = 0.05f;      // seconds
    std::vector<Action> OnCloseEvent;                  // called once, after the control's own action

    static UITutorFadeContext& Highlight(ContextOwner& screens, const HintTarget& target, TutorHighlightShape shape, bool handleInput = true);
    static UITutorFadeContext& Tip(ContextOwner& screens, const HintTarget& target, const std::string& tip, Action onClose,
                                   TutorHighlightShape shape, TutorHintPreset preset);

    InputTutorialScreens& inputTutorScreens();
    void SetTarget(const HintTarget& target, TutorHighlightShape shape, bool handleInput);
    void ShowTip(const std::string& tip, TutorHintPreset preset);
    void ShowTapZone(bool show = true) { m_tapZone->SetActive(show); }         // a press anywhere closes it
    void CloseOnAction(std::string action) { m_closingAction = std::move(action); }    // of a race too: "Car/Nitro"

    void ResetCloseEvent() { OnCloseEvent.clear(); }
    void OnCloseFader() { CloseFaderOnHighlightedComponentTap(nullptr); }
    void CloseFaderOnHighlightedComponentTap(Button* button);
    void ForceClose();                                 // at once, and nobody is called

    ContextPreferredOrder preferredDisplayOrder() const override { return ContextPreferredOrder::ModalWindow; }
    bool shieldsScreensBelow() const override { return false; }
    bool IsBlockingGoingBack(bool isPhysicalKey) override { return isPhysicalKey; }

private:
    DESCRIBED;
    void OnActivate() override;
    void OnDeactivate() override;
    void Update() override;
    void ListenTo(SceneObject& target);
    bool CanTargetBeUsed() const;
    Task Close(Ref<Button> button);

    Ref<CanvasGroup> m_group{this, "overlay"};
    Ref<TutorialComponentHighlighter> m_highlighter{this, "highlighter"};
    Ref<SceneObject> m_tipBoxCenter{this, "tipBox_Center"}, m_tipBoxTop{this, "tipBox_Top"}, m_tipBoxCustom1{this, "tipBox_Custom1"};
    Ref<SceneObject> m_tapZone{this, "tapZone"};
    Ref<InputTutorialScreens> m_inputTutorScreens;

    Ref<SceneObject> m_target;
    std::vector<Ref<Button>> m_rerouted;
    Ref<SimpleTouchJoystick> m_touchJoystick;
    Subscription m_toggled;
    std::string m_closingAction;
    float m_secondsOutOfReach = 0;
    Fresh<Task> m_closing;
};
