/*
 * Turns fingers on the screen into presses of zones. A zone enters itself in the controller above
 * it when it starts. The controller polls the fingers and offers each to the zones by sortOrder; a
 * zone takes one finger, remembers it and raises its events. The joystick components use a zone on
 * their own object and read the press from it.
 */
#include "driving/input/TouchZone.h"
#include "engine/Template.h"
#include "engine/input/Input.h"
#include "engine/ui/controls/Selectable.h"
#include "foundation/ObjectExtensions.h"

DESCRIBE(TouchZone, FIELD(allowCaptureFinger), FIELD(sortOrder));
DESCRIBE(TouchZonesController, STORED_AS("TouchZonesController"));
DESCRIBE(SimpleTouchJoystick, FIELD(targetImage), FIELD(touchableSprite), FIELD(touchedSprite));
DESCRIBE(EmptySimpleTouchJoystick, STORED_AS("EmptySimpleTouchJoystick"));
TEMPLATE_COMPONENT(TouchZone);
TEMPLATE_COMPONENT(TouchZonesController);
TEMPLATE_COMPONENT(SimpleTouchJoystick);
TEMPLATE_COMPONENT(EmptySimpleTouchJoystick);

// One zone

void TouchZone::Reset()
{
    m_pressFinger = -1;
    m_touchable = true;
}

void TouchZone::SetTouchable(bool touchable)
{
    if (!touchable)
        Reset();
    // Must follow Reset, which sets the flag to true.
    m_touchable = touchable;
}

void TouchZone::Refresh()
{
    Reset();
    m_controller = object().GetInParents<TouchZonesController>();
    if (m_controller)
        m_controller->OnActivatedZone(*this);
}

void TouchZone::OnDestroy()
{
    if (m_controller)
        m_controller->RemoveZone(*this);
}

bool TouchZone::Contains(Vector2 screenPos) const
{
    const Canvas* canvas = object().GetInParents<Canvas>();
    if (!canvas)
        return false;
    const RectTransform* area = &RectOf(object());
    // The first graphic that takes touches gives the area, so it can be larger or smaller than the
    // zone's own rectangle, which serves if there is none.
    for (const Graphic* graphic : object().GetAllInChildren<Graphic>(true))
        if (graphic->takesTouches)
        {
            area = &graphic->rectTransform();
            break;
        }
    return area->ContainsWorldPoint(Vector2(canvas->FromPixels(screenPos)));
}

// Such as the pause button: what is pressed there is not meant for the car as well.
static bool IsOnMenuControl(Vector2 screenPos)
{
    const Graphic* front = GraphicAt(screenPos);
    return front && front->object().GetInParents<Selectable>();
}

void TouchZone::ProcessInput(int finger, bool pressed, Vector2 screenPos)
{
    // Passes over a zone that is switched off, a second finger on a held zone, and a lifted finger
    // on a free one.
    if (!m_touchable || (isPressed() && finger != m_pressFinger) || (!isPressed() && !pressed))
        return;
    const bool inside = Contains(screenPos);
    if (isPressed())
    {
        if (pressed && (allowCaptureFinger || inside))
            return;
        // Cleared before the events, so that listeners such as ShowPress already see the zone as
        // released. Sliding out also ends a press without capture, but only lifting the finger
        // inside is a click.
        m_pressFinger = -1;
        OnUpEvent.Raise();
        if (inside)
            OnClickEvent.Raise();
    }
    else if (inside && !IsOnMenuControl(screenPos))
    {
        m_pressFinger = finger;
        OnDownEvent.Raise();
    }
}

// All of them

void TouchZonesController::OnActivatedZone(TouchZone& zone)
{
    // A zone that refreshes is already listed; removing it first keeps it from being there twice.
    // Zones of equal sortOrder stay in the order they came.
    RemoveZone(zone);
    m_zones.push_back(&zone);
    std::ranges::stable_sort(m_zones, {}, &TouchZone::sortOrder);
}

void TouchZonesController::FixedUpdate()
{
    // The first physics step of a frame polls and further ones do not. Update polls only if there
    // was no step, and clears the flag for the next frame.
    if (!std::exchange(m_fixedUpdateCalled, true))
        PollFingers();
}

void TouchZonesController::Update()
{
    if (!std::exchange(m_fixedUpdateCalled, false))
        PollFingers();
}

void TouchZonesController::PollFingers()
{
    for (int id = 0; id < MAX_FINGERS; ++id)
    {
        // A finger that is no longer listed counts as lifted at its last known position, so its
        // zone still gets the release.
        bool pressed = false;
        for (const Finger& finger : Input::Fingers())
            if (finger.id == id)
            {
                pressed = finger.phase != FingerPhase::Ended && finger.phase != FingerPhase::Canceled;
                m_positions[id] = finger.position;
            }
        UpdateFinger(id, pressed, m_positions[id]);
    }
}

void TouchZonesController::UpdateFinger(int finger, bool pressed, Vector2 position)
{
    const std::vector<TouchZone*> zones = m_zones;     // a listener may change the list
    // A zone that captured the finger is asked before all others, and while it holds on, no zone
    // of lower sortOrder can take the finger away.
    for (TouchZone* zone : zones)
        if (zone->captureFinger() == finger)
        {
            zone->ProcessInput(finger, pressed, position);
            if (zone->captureFinger() == finger)
                return;
        }
    for (TouchZone* zone : zones)
        if (zone->isActiveAndEnabled())
        {
            zone->ProcessInput(finger, pressed, position);
            // Once a zone has the finger, later zones see it as lifted. A zone it slid from lets
            // go, and no two zones take it.
            pressed &= zone->pressFinger() != finger;
        }
}

// Buttons

TouchZone& SimpleTouchJoystick::touchZone() const
{
    return GetOrAddComponent<TouchZone>(object());
}

void SimpleTouchJoystick::Awake()
{
    m_touchZone = touchZone();
    if (!targetImage)
        targetImage = object().GetInChildren<Image>(true);
    if (!targetImage)
        return;
    m_offSprite = targetImage->sprite;
    m_offColor = m_onColor = targetImage->color();
    // Pressed or touchable is shown fully opaque, otherwise the image keeps the opacity it had at
    // the start.
    m_onColor.a = 1;
    m_down = m_touchZone->OnDownEvent.Subscribe(Bind<&SimpleTouchJoystick::ShowPress>(this));
    m_up = m_touchZone->OnUpEvent.Subscribe(Bind<&SimpleTouchJoystick::ShowPress>(this));
}

void SimpleTouchJoystick::ShowPress()
{
    if (targetImage && !touchableSprite)               // else SetTouchable shows the press too, in each step
        Show(isPressed() && touchedSprite ? touchedSprite : m_offSprite, isPressed());
}

void SimpleTouchJoystick::SetTouchable(bool touchable)
{
    if (isActiveAndEnabled() && targetImage && touchableSprite)
        Show(touchable ? touchableSprite : m_offSprite, touchable || isPressed());
}

void SimpleTouchJoystick::Show(const std::shared_ptr<const Sprite>& sprite, bool bright)
{
    targetImage->sprite = sprite;
    targetImage->SetColor(bright ? m_onColor : m_offColor);
}

void EmptySimpleTouchJoystick::Awake()
{
    m_touchZone = GetOrAddComponent<TouchZone>(object());
}
