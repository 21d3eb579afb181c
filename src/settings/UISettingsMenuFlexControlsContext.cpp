/*
 * Shifts and resizes copies of the driving buttons of the screen and saves their places when the
 * page closes. On opening, BuildEditors makes an item for each active button at its usual place,
 * and the changes of the profile are then loaded over them. Closing saves the list before the
 * items are destroyed, while a reset builds them again without loading. FlexKeyHandle brings keys
 * and gamepad to the Move and Resize of an item.
 */
#include "settings/UISettingsMenuFlexControlsContext.h"
#include "driving/input/InputControlManager.h"
#include "engine/Template.h"
#include "engine/ui/controls/Selectable.h"
#include "engine/ui/layout/Handlers.h"
#include "engine/ui/layout/LayoutFile.h"
#include "flow/ContextOwner.h"
#include "flow/ScreenSample.h"

// Beside an item of the editor, for keys and gamepad: Enter picks it up and puts it down, the arrows carry it, and the keys that
// turn pages change its size.
class FlexKeyHandle : public Selectable, public IPageTurner
{
public:
    FlexKeyHandle() { answersPress = false; }

    void OnSubmit() override { Carry(!m_putDown); }
    void OnFocus(bool) override { Carry(false); }
    bool OnMove(Vector2 way) override;
    void TurnPage(int step) override;
    bool HasPages() const override { return Focus::Get() == &object(); }

    void OnDisable() override;

private:
    static constexpr float stepLength = 32;            // units

    void Carry(bool carries);
    FlexibleInputControlEditor& item() const { return *Get<FlexibleInputControlEditor>(); }
    Rect workspace() const { return RectOf(*object().parent()).rect(); }

    Ref<SceneObject> m_arrows{this, "arrows"};
    Fresh<std::unique_ptr<BackKey>> m_putDown;         // while it is carried
};

DESCRIBE(FlexKeyHandle, STORED_AS("FlexKeyHandle"));
TEMPLATE_COMPONENT(FlexKeyHandle);

void FlexKeyHandle::Carry(bool carries)
{
    // m_putDown is the back key and also the sign that the item is carried, so back and a second
    // Enter end in the same call.
    m_putDown = carries ? std::make_unique<BackKey>([this] { Carry(false); }) : nullptr;
    m_arrows->SetActive(carries);
    if (!carries)
        item().Unfocus();
}

void FlexKeyHandle::OnDisable()
{
    Selectable::OnDisable();
    m_putDown.reset();
}

bool FlexKeyHandle::OnMove(Vector2 way)
{
    // An arrow is used up only while the item is carried; one press of (1, 0) then asks for a move
    // of 32 units.
    if (m_putDown)
        item().Move(workspace().Center(), way * stepLength);
    return bool(m_putDown);
}

// Two opposite corners are dragged, so that it keeps its middle.
void FlexKeyHandle::TurnPage(int step)
{
    const Rect space = workspace();
    for (const FlexResizeType corner : {FlexResizeType::UpRight, FlexResizeType::DownLeft})
    {
        const Vector2 outward = FlexResizeHelper::GetNormal(corner);
        // For a normal of (1, 1) and a workspace of 800 by 600 this lies (399.5, 299.5) from the
        // middle, half a unit inside the edge.
        const Vector2 farOutside = space.Center() + outward * (Vector2(space.width, space.height) / 2.0f - 0.5f);
        // A step of 1 gives each corner 1 * 32 / 2 = 16 times its normal outward, and -1 the same
        // inward.
        item().Resize(corner, farOutside, outward * (float(step) * stepLength / 2));
    }
}

// The page

HANDLERS(UISettingsMenuFlexControlsContext, HANDLER(OnClickResetToDefaults));

void UISettingsMenuFlexControlsContext::OnActivate()
{
    BuildEditors();
    m_controlList.LoadChanges(InputControlManager::GetCurrentProfile());
}

void UISettingsMenuFlexControlsContext::OnDeactivate()
{
    InputControlManager::SaveFlexControl(m_controlList);
    Cleanup();
}

// Only single buttons of the race's layout are copied: a copy of the whole would take over the player's car.
void UISettingsMenuFlexControlsContext::BuildEditors()
{
    const std::shared_ptr<const SceneObject> overlay = FindLayout("UIInputControl");
    const SceneObject& view = *overlay->Find(InputControlManager::currentSteeringType() == SteeringType::Buttons ? "buttons" : "tilt");
    for (const SceneObject* button : view.children())
    {
        const FlexibleInputControl* control = button->Get<FlexibleInputControl>();
        if (!control || !InputControlManager::IsControlActive(control->flexTag))
            continue;
        // This copy is needed only while the item is set up from it in the workspace, and goes
        // right after.
        SceneObject& original = Instantiate(*button, m_flexWorkspace.get());
        auto& item = *Instantiate(m_flexObjectTemplate->object(), m_flexWorkspace.get()).Get<FlexibleInputControlEditor>();
        item.object().name = button->name;
        item.SetupDefaultsFromTemplate(*m_flexObjectTemplate);
        item.SetupUsingOriginal(*original.Get<FlexibleInputControl>(), RectOf(*m_flexWorkspace));
        m_controlList.Add(item);
        DestroyNow(original);
    }
}

void UISettingsMenuFlexControlsContext::Cleanup()
{
    for (const Ref<FlexibleInputControlEditor>& item : m_controlList.controls())
        DestroyNow(item->object());
    m_controlList.Clear();
}

void UISettingsMenuFlexControlsContext::OnClickResetToDefaults()
{
    // Asked before Cleanup empties the list. If there were other places, the new items are marked
    // as changed too, so that the usual places are taken for changes when the page saves.
    const bool hadOtherPlaces = m_controlList.IsDirty();
    Cleanup();
    BuildEditors();
    if (hadOtherPlaces)
        m_controlList.MarkAllDirty();
    InputControlManager::SetUsingCustomFlexControls(false);
}

SCREEN_SAMPLE(UISettingsMenuFlexControlsContext, AllButtons)
{
    InputControlProfile profile = InputControlManager::GetCurrentProfile();
    // BuildEditors leaves out inactive controls, so the sample asks for pedals, the handbrake
    // button and manual gears.
    profile.Set(AccelerationType::Pedal, BrakeType::Pedal, true, TransmissionType::Manual);
    InputControlManager::SetupProfile(profile, false);
    sample.Screens().HideStackAndPush<UISettingsMenuFlexControlsContext>();
}
