/*
 * Connects toggles, sliders, icons and tabs to what they show, with the objects to affect taken
 * from fields. The toggle followers share one pattern: subscribe to the change, then apply the
 * present state once, because the subscription reports only later changes. Other components act on
 * their own enabling or waking, or wait for a call such as SetSelect. Lists of objects may have
 * empty entries, which are skipped.
 */
#include "flow/spare/Switches.h"
#include "engine/Template.h"
#include "engine/ui/controls/Slider.h"
#include "flow/widgets/Scrolling.h"
#include "foundation/Lists.h"
#include "foundation/ObjectExtensions.h"

DESCRIBE(ToggledObjects, FIELD(objectsToActivate), FIELD(objectsToDeactivate));
TEMPLATE_COMPONENT(ToggledObjects);
DESCRIBE(ToggleCanvasGroupAlphaSetter, FIELD(sourceToggle));
TEMPLATE_COMPONENT(ToggleCanvasGroupAlphaSetter);
DESCRIBE(SliderValueGuard, FIELD(minValue));
TEMPLATE_COMPONENT(SliderValueGuard);
DESCRIBE(BlockerDisabler, FIELD(disableObjectsOnActivate));
TEMPLATE_COMPONENT(BlockerDisabler);
DESCRIBE(EnableChildren, STORED_AS("EnableChildren"));
TEMPLATE_COMPONENT(EnableChildren);
DESCRIBE(AutoDisabler, STORED_AS("AutoDisabler"));
TEMPLATE_COMPONENT(AutoDisabler);
DESCRIBE(IconList, FIELD(icons));
TEMPLATE_COMPONENT(IconList);
DESCRIBE(TabStyle, FIELD(visualImage), FIELD(activeSprite), FIELD(inactiveSprite), FIELD(addActiveHeight), FIELD(visualText),
         FIELD(activeColor), FIELD(inactiveColor), FIELD(isActive));
TEMPLATE_COMPONENT(TabStyle);
HANDLERS(TabStyle, HANDLER(SetSelect));

static void SetAllActive(const std::vector<Ref<SceneObject>>& objects, bool active)
{
    for (const Ref<SceneObject>& object : objects)
        if (object)
            object->SetActive(active);
}

void ToggleGroupUtils::SetOn(ToggleGroup& group, int index)
{
    // Everything goes off first, so an index without a toggle leaves the group with no selection.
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
        // The subscription ends in OnDisable, so the toggle may have changed in the meantime; the
        // call to Show catches up with it.
        m_changed = toggle->changed.Subscribe([this](bool on) { Show(on); });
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
    // sourceToggle must be set before Awake, as it is used without a check. The subscription is
    // not ended on disabling, so the alpha stays right while this object is hidden.
    m_changed = sourceToggle->changed.Subscribe([this](bool on) { Show(on); });
    Show(sourceToggle->isOn());
}

void ToggleCanvasGroupAlphaSetter::Show(bool on)
{
    // Only the alpha changes; the object stays active and its components go on running.
    GetOrAddComponent<CanvasGroup>(object()).alpha = on ? 1 : 0;
}

void SliderValueGuard::Update()
{
    // Checked in each frame, so it corrects the value whether a drag or other code lowered it.
    if (Slider* slider = Get<Slider>(); slider && slider->value() < minValue)
        slider->SetValue(minValue);
}

void BlockerDisabler::OnEnable()
{
    SetAllActive(disableObjectsOnActivate, false);
}

void BlockerDisabler::OnDisable()
{
    // Activates every object in the list, also one that was already hidden before OnEnable.
    SetAllActive(disableObjectsOnActivate, true);
}

void IconList::SetActiveIcon(int index)
{
    for (size_t i = 0; i < icons.size(); ++i)
        if (icons[i])
            icons[i]->SetEnabled(int(i) == index);
    // An index outside the list turns all icons off but keeps the remembered one: after 1 and then
    // -1, activeIcon() is still 1.
    if (IsValidIndex(icons, index))
        m_activeIcon = index;
}

void TabStyle::Awake()
{
    if (Selectable* control = object().GetInChildren<Selectable>(true))
    {
        m_buttonRectTransform = RectOf(*control);
        // The height is saved before any selection changes it, as SetSelect builds on it. Without
        // a control below this object, SetSelect leaves the height alone.
        m_savedHeight = m_buttonRectTransform->size().y;
    }
}

void TabStyle::SetSelect(bool value)
{
    isActive = value;
    // Computed from the saved height and not the current one, so selecting twice does not add
    // twice: with 100 saved and 20 to add, it is 120 both times, and 100 again when unselected.
    if (m_buttonRectTransform)
        RectTransformExtensions::SetHeight(*m_buttonRectTransform, m_savedHeight + (value ? addActiveHeight : 0));
    // Both sprites are required; with only one, the tab could not change back.
    if (visualImage && activeSprite && inactiveSprite)
        visualImage->sprite = value ? activeSprite : inactiveSprite;
    if (visualText)
        visualText->SetColor(value ? activeColor : inactiveColor);
}

void EnableChildren::Awake()
{
    // Goes through a copy, because activating a child can run code that changes the list of
    // children.
    for (SceneObject* child : std::vector(object().children()))
        child->SetActive(true);
}
