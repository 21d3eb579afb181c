#pragma once
// Finds the control that a lesson or a hint points at. It is known by its name, or by its "tag" in the layout.
#include "guidance/screens/UITutorFadeContext.h"

struct TutorialIDs                                     // decorations: styles of Layouts/guidance/Styles.json
{
    static constexpr const char *Rect_Button_Top_L = "Rect_Button_Top_L", *Rect_Button_Top_R = "Rect_Button_Top_R";
    static constexpr const char *Rect_Button_Bottom_L = "Rect_Button_Bottom_L", *Rect_Button_Bottom_R = "Rect_Button_Bottom_R";
    static constexpr const char *Point_Button_Top_L = "Point_Button_Top_L", *Point_Button_Top_R = "Point_Button_Top_R";
    static constexpr const char *Point_Button_Bottom_L = "Point_Button_Bottom_L", *Point_Button_Bottom_R = "Point_Button_Bottom_R";
    static constexpr const char *Intro_Nitro = "Intro_Nitro", *Map_RaceButton = "Map_RaceButton";
};

struct TutorHighlightUtils
{
    static SceneObject* FindShown(const SceneObject& parent, std::string_view name);       // the first that the player can see
    static SceneObject* GetGUIComponent(const SceneObject& parent, std::string_view name); // else a hidden one; null is logged

    template<class T>
    static SceneObject* GetGUIComponent(const ContextOwner& screens, std::string_view name)        // null without that screen
    {
        return screens.IsActive<T>() ? GetGUIComponent(screens.Get<T>()->object(), name) : nullptr;
    }

    static void HighlightListItem(ContextOwner& screens, const SceneObject& content, int index);   // of the rows that are shown
    static void ForceCloseTutorFade(ContextOwner* screens);

    // Spare
    static void Tip(ContextOwner& screens, SceneObject& target, std::string_view tipKey, TutorHintPreset preset,
                    UITutorFadeContext::Action onClose, TutorHighlightShape shape);
};

// Makes a decoration blink, also in a pause.
class TutorialBlinkAnimator : public Component
{
    void OnEnable() override;
    void OnDisable() override;

    Ref<CanvasGroup> m_target{this, "blinking"}, m_arrow{this, "arrows?"};
};
