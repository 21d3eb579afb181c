/*
 * Lets objects follow toggles, keeps sliders and dropdowns in order, and stores a button's layout
 * calls so that they can be made later. The components that follow a toggle subscribe to its
 * changes and also apply its present state at once, since the subscription reports only what comes
 * after it. The stored calls are copies, so later changes to the button's own list do not reach
 * them.
 */
#include "flow/widgets/Switches.h"
#include "engine/Template.h"
#include "engine/Time.h"
#include "engine/ui/controls/Dropdown.h"
#include "engine/ui/controls/Slider.h"
#include "foundation/Lists.h"
#include "foundation/ObjectExtensions.h"

DESCRIBE(ToggledObjects, FIELD(objectsToActivate), FIELD(objectsToDeactivate));
TEMPLATE_COMPONENT(ToggledObjects);
DESCRIBE(ToggleCanvasGroupAlphaSetter, FIELD(sourceToggle));
TEMPLATE_COMPONENT(ToggleCanvasGroupAlphaSetter);
DESCRIBE(SliderValueGuard, FIELD(minValue));
TEMPLATE_COMPONENT(SliderValueGuard);
DESCRIBE(DropdownPausedFixer, STORED_AS("DropdownPausedFixer"));
TEMPLATE_COMPONENT(DropdownPausedFixer);
DESCRIBE(BlockerDisabler, FIELD(disableObjectsOnActivate));
TEMPLATE_COMPONENT(BlockerDisabler);
DESCRIBE(EnableChildren, STORED_AS("EnableChildren"));
TEMPLATE_COMPONENT(EnableChildren);
DESCRIBE(AutoDisabler, STORED_AS("AutoDisabler"));
TEMPLATE_COMPONENT(AutoDisabler);

static void SetAllActive(const std::vector<Ref<SceneObject>>& objects, bool active)
{
    for (const Ref<SceneObject>& object : objects)
        if (object)
            object->SetActive(active);
}

void ToggleGroupUtils::SetOn(ToggleGroup& group, int index)
{
    // Comes first, so an index outside the list leaves every toggle off.
    group.SetAllOff();
    if (Toggle* toggle = SafeAt(group.object().GetAllInChildren<Toggle>(), index))
        toggle->SetOn(true);
}

int ToggleGroupUtils::GetSelectionIndex(const ToggleGroup& group)
{
    const std::vector<Toggle*> toggles = group.object().GetAllInChildren<Toggle>();
    const auto found = std::ranges::find_if(toggles, &Toggle::isOn);
    return found == toggles.end() ? -1 : int(found - toggles.begin());
}

void ToggledObjects::OnEnable()
{
    if (Toggle* toggle = GetExistingComponent<Toggle>(object()))
    {
        m_changed = toggle->changed.Subscribe([this](bool on) { Show(on); });
        // Catches up with changes made while this component was disabled, because OnDisable ends
        // the subscription.
        Show(toggle->isOn());
    }
}

void ToggledObjects::Show(bool on)
{
    SetAllActive(objectsToActivate, on);
    SetAllActive(objectsToDeactivate, !on);
}

void ToggleCanvasGroupAlphaSetter::Awake()
{
    // Subscribed once and not ended on disabling, so the alpha follows the toggle from Awake on.
    // sourceToggle must be set by then.
    m_changed = sourceToggle->changed.Subscribe([this](bool on) { Show(on); });
    Show(sourceToggle->isOn());
}

void ToggleCanvasGroupAlphaSetter::Show(bool on)
{
    GetOrAddComponent<CanvasGroup>(object()).alpha = on ? 1 : 0;
}

void SliderValueGuard::Update()
{
    // Checked in each frame, so it corrects values set by code as well as by a finger: with the
    // default minimum, 0.02 becomes 0.05.
    if (Slider* slider = Get<Slider>(); slider && slider->value() < minValue)
        slider->SetValue(minValue);
}

void DropdownPausedFixer::OnFocus(bool focused)
{
    if (Dropdown* dropdown = Get<Dropdown>(); dropdown && dropdown->IsOpen() && focused && Time::GetTimeScale() == 0)
        dropdown->Close();
}

PersistentMethod::PersistentMethod(Button& button, int index, Component* target)
    : m_handler(button.onClick.at(size_t(index))), m_widget(button.object())
{
    if (target)
        m_handler.target = target;
}

void PersistentMethod::Invoke() const
{
    if (m_widget && !m_handler.call.empty() && !m_handler.target.IsGone())
        m_handler.Invoke(*m_widget);
}

PersistentMethodList::PersistentMethodList(Button& button, Component* target) : m_originalEvent(button.onClick)
{
    for (size_t i = 0; i < button.onClick.size(); ++i)
        m_list.emplace_back(button, int(i), target);
}

void PersistentMethodList::InvokeAll(bool clear)
{
    // With `clear` the list is empty before the first call runs, so a call that comes back here
    // repeats nothing, and methods added meanwhile are kept.
    for (const PersistentMethod& method : clear ? std::exchange(m_list, {}) : m_list)      // a copy: a call may change the list
        method.Invoke();
}

void BlockerDisabler::OnEnable()
{
    SetAllActive(disableObjectsOnActivate, false);
}

void BlockerDisabler::OnDisable()
{
    // Shows all the listed objects, including those that were already hidden before OnEnable.
    SetAllActive(disableObjectsOnActivate, true);
}

void EnableChildren::Awake()
{
    // Loops over a copy, because code that runs when a child is switched on may change the list of
    // children. Only direct children are switched on, not those deeper down.
    for (SceneObject* child : std::vector(object().children()))
        child->SetActive(true);
}
