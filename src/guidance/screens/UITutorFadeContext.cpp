/*
 * Darkens the screen except for a hole around one control, and holds the player there until he
 * uses it. Highlight pushes the overlay, and SetTarget opens the hole and, if input is handled,
 * has ListenTo reroute the target's buttons. Update watches for other ways to close, and for a
 * target that can no longer be used. Close fades out, hides the overlay, then runs the pressed
 * button's own handlers and last the callbacks. OnDeactivate gives the buttons back however the
 * overlay was hidden.
 */
#include "guidance/screens/UITutorFadeContext.h"
#include "driving/input/InputControlManager.h"
#include "driving/input/TouchZone.h"
#include "engine/Template.h"
#include "engine/Time.h"
#include "engine/ui/controls/Reach.h"
#include "engine/ui/controls/Toggle.h"
#include "engine/ui/layout/LayoutFile.h"
#include "engine/ui/text/Text.h"
#include "flow/GameUI.h"
#include "guidance/Guidance.h"
#include "guidance/screens/InputTutorialScreens.h"

DESCRIBE(TutorialComponentHighlighter, STORED_AS("TutorialComponentHighlighter"));
TEMPLATE_COMPONENT(TutorialComponentHighlighter);
DESCRIBE(UITutorFadeContext, FIELD(fadeInDuration), FIELD(fadeOutDuration));
TEMPLATE_COMPONENT(UITutorFadeContext);
HANDLERS(UITutorFadeContext, HANDLER(OnCloseFader));

// The hole and its frame

void TutorialComponentHighlighter::HideAll()
{
    m_target = nullptr;
    if (m_decoration)
        DestroyNow(*m_decoration);
    m_spot->object().SetActive(false);
    m_spotButton->SetActive(false);
    // With both corners at zero the right-hand panel covers the whole area and the other three
    // shrink to nothing.
    OpenHole({}, {});
}

void TutorialComponentHighlighter::Highlight(SceneObject& target, TutorHighlightShape shape, std::string_view decoration)
{
    // Indexed by the shape's value, so a new shape needs its entry here at the same position. The
    // units are those of the canvas.
    const Vector2 growth[] = {{0, 0}, {50, 30}, {60, 60}, {24, 24}, {10, 10}};        // in the order of the shapes
    HideAll();
    m_target = target;
    m_grow = growth[size_t(shape)];
    m_box->SetActive(shape == TutorHighlightShape::SmallBox || shape == TutorHighlightShape::LargeBox);
    m_circle->SetActive(shape == TutorHighlightShape::Circle);
    if (HasStyle(decoration))
        m_decoration = NewWidget(decoration, m_spot->object(), "decoration");
    m_spot->object().SetActive(true);
    // Places the hole at once, so that it is not drawn in its old place first.
    LateUpdate();
}

void TutorialComponentHighlighter::LateUpdate()
{
    const std::optional<Rect> screen = PixelsOf(object()), place = m_target ? PixelsOf(*m_target) : std::nullopt;
    // Without a place for the target the hole stays where it last was; an empty screen area would
    // mean dividing by zero.
    if (!screen || !place || screen->width * screen->height <= 0)
        return;
    const Vector2 origin(screen->x, screen->y), size(screen->width, screen->height);
    const Vector2 grow = m_grow * object().GetInParents<Canvas>()->PixelsPerUnit();
    // Turns pixels into shares of the overlay for the anchors. On a screen 1920 wide, a target
    // from 490 to 950 grown by 10 on each side runs from 480 to 960, which gives 0.25 and 0.5.
    const auto share = [&](Vector2 pixels) { return (glm::round(pixels) - origin) / size; };       // whole pixels leave no seams
    OpenHole(share(Vector2(place->x, place->y) - grow), share(Vector2(place->XMax(), place->YMax()) + grow));

    if (!m_decoration)
        return;
    // A target in the lower half gets the arrow above it, where there is more room. A decoration
    // may lack either arrow.
    const bool isLow = place->Center().y < screen->Center().y;
    if (SceneObject* arrow = m_decoration->FindInChildren("arrowAbove"))
        arrow->SetActive(isLow);
    if (SceneObject* arrow = m_decoration->FindInChildren("arrowBelow"))
        arrow->SetActive(!isLow);
}

void TutorialComponentHighlighter::OpenHole(Vector2 min, Vector2 max)
{
    // The left and right panels take the full height, and the other two only the hole's width, so
    // the four meet without overlapping.
    m_spot->SetAnchors(min, max);
    m_left->SetAnchors({0, 0}, {min.x, 1});
    m_right->SetAnchors({max.x, 0}, {1, 1});
    m_below->SetAnchors({min.x, 0}, {max.x, min.y});
    m_above->SetAnchors({min.x, max.y}, {max.x, 1});
}

// Opening

UITutorFadeContext& UITutorFadeContext::Highlight(ContextOwner& screens, const HintTarget& target, TutorHighlightShape shape,
                                                  bool handleInput)
{
    UITutorFadeContext& overlay = screens.Push<UITutorFadeContext>();
    overlay.SetTarget(target, shape, handleInput);
    return overlay;
}

UITutorFadeContext& UITutorFadeContext::Tip(ContextOwner& screens, const HintTarget& target, const std::string& tip, Action onClose,
                                            TutorHighlightShape shape, TutorHintPreset preset)
{
    UITutorFadeContext& overlay = Highlight(screens, target, shape);
    // Replaces the whole list, so a tip starts with this one callback.
    overlay.OnCloseEvent = {std::move(onClose)};
    overlay.ShowTip(tip, preset);
    return overlay;
}

void UITutorFadeContext::OnActivate()
{
    // Clears what an earlier opening may have left. It has to run before SetTarget and ShowTip, as
    // it would undo both.
    for (SceneObject* part : {&*m_tipBoxCenter, &*m_tipBoxTop, &*m_tipBoxCustom1, &*m_tapZone})
        part->SetActive(false);
    if (m_inputTutorScreens)
        m_inputTutorScreens->HideAll();
    m_highlighter->HideAll();
    KillTweens(*m_group);
    m_group->alpha = TutorialHelper::IsSkipAnimations() ? 1 : 0;
    TweenAlpha(*m_group, 1, fadeInDuration).Ease(Ease::OutExpo).Unscaled();
}

// Built at the first request and kept for later openings, which is why OnActivate tests whether it
// exists.
InputTutorialScreens& UITutorFadeContext::inputTutorScreens()
{
    if (!m_inputTutorScreens)
    {
        m_inputTutorScreens = NewWidget("InputTutorialScreen", m_group->object()).Get<InputTutorialScreens>();
        m_inputTutorScreens->Init(*this);
    }
    return *m_inputTutorScreens;
}

void UITutorFadeContext::ShowTip(const std::string& tip, TutorHintPreset preset)
{
    // Any preset other than Custom1 and Top lands in the centre box.
    SceneObject& box = preset == TutorHintPreset::Custom1 ? *m_tipBoxCustom1 : preset == TutorHintPreset::Top ? *m_tipBoxTop : *m_tipBoxCenter;
    box.SetActive(true);
    box.GetInChildren<Text>(true)->SetText(tip);
}

void UITutorFadeContext::SetTarget(const HintTarget& target, TutorHighlightShape shape, bool handleInput)
{
    m_highlighter->Highlight(*target.control, shape, target.decoration);
    if (handleInput)
        ListenTo(*target.control);
}

void UITutorFadeContext::ListenTo(SceneObject& target)
{
    m_target = target;
    m_secondsOutOfReach = 0;
    m_touchJoystick = target.Get<SimpleTouchJoystick>();
    for (Button* button : target.GetAllInChildren<Button>())
    {
        // The press is caught here, and the button's own handlers wait until Close calls them,
        // after the overlay has gone.
        button->Intercept([this, button] { CloseFaderOnHighlightedComponentTap(button); });
        m_rerouted.emplace_back(button);
    }
    // A toggle is not caught: it changes at once, and the change closes the overlay.
    if (Toggle* toggle = target.Get<Toggle>())
        m_toggled = toggle->changed.Subscribe([this](bool) { OnCloseFader(); });
    // A target with neither button nor toggle cannot report a press, so the spot's own button
    // takes its place for the focus and the reach test.
    if (m_rerouted.empty() && !m_toggled)
        m_target = m_highlighter->spotButton();
    m_target->SetActive(true);
    Focus::Set(m_target.get());
}

// Waiting

static bool WasRaceActionPressed(std::string_view name)
{
    // An empty or unknown name counts as not pressed; otherwise any one of the action's bindings
    // is enough.
    const InputActions* actions = name.empty() ? nullptr : InputControlManager::inputActionAsset();
    const InputAction* action = actions ? actions->Find(name) : nullptr;
    return action && std::ranges::any_of(action->Bindings(), [](const InputBinding& key) { return Input::WasPressed(key.EffectivePath()); });
}

bool UITutorFadeContext::CanTargetBeUsed() const
{
    const auto isInReach = [](const Selectable* control) { return control->isActiveAndEnabled() && ReachOf(*control) == Reach::InSight; };
    return m_target && std::ranges::any_of(m_target->GetAllInChildren<Selectable>(), isInReach);
}

void UITutorFadeContext::Update()
{
    constexpr float patience = 1;                      // seconds
    if ((m_touchJoystick && m_touchJoystick->isPressed()) || WasRaceActionPressed(m_closingAction))
        OnCloseFader();
    // Asks whether a target was ever set. One that has since been destroyed must still reach the
    // count below, or the overlay would stay.
    if (!m_target.HasReference())
        return;
    // Only an unbroken second counts: 0.6 s out of reach and one frame within it start again from
    // 0. Unscaled time keeps this going in a pause.
    m_secondsOutOfReach = CanTargetBeUsed() ? 0 : m_secondsOutOfReach + Time::UnscaledDelta();
    if (m_secondsOutOfReach > patience)                // it has gone, is greyed or covered: the player must not be held for ever
        OnCloseFader();
}

// Closing

void UITutorFadeContext::CloseFaderOnHighlightedComponentTap(Button* button)
{
    // Further taps during the fade are dropped, so the button's handlers run once.
    if (isActive() && !m_closing.IsRunning())
        m_closing = Close(button);
}

Task UITutorFadeContext::Close(Ref<Button> button)
{
    if (!TutorialHelper::IsSkipAnimations())
    {
        // Held only for the fade; it is released at the end of this block, before any handler or
        // callback runs.
        const InterfaceLock lock = GameUI::Lock();
        KillTweens(*m_group);
        co_await TweenAlpha(*m_group, 0, fadeOutDuration).Unscaled();
    }
    // Taken out before anything is called, so a callback that opens the overlay again can set new
    // ones without disturbing this loop.
    const std::vector<Action> callbacks = std::exchange(OnCloseEvent, {});
    owner->Hide(*this);
    // Tested again because the button may have been destroyed during the fade.
    if (button)
        button->CallHandlers();
    for (const Action& callback : callbacks)
        if (callback)
            callback();
}

// Hides at once, with no fade and without the press that Close passes on to the button.
void UITutorFadeContext::ForceClose()
{
    ResetCloseEvent();
    if (isActive())
        owner->Hide(*this);
}

void UITutorFadeContext::OnDeactivate()
{
    // Emptying the list matters as well: ListenTo takes an empty one to mean that the next target
    // has no buttons.
    for (const Ref<Button>& button : std::exchange(m_rerouted, {}))
        if (button)
            button->GiveBack();
    m_toggled.End();
    m_target = nullptr;
    m_touchJoystick = nullptr;
    m_closingAction.clear();
}
