/*
 * Keeps the state that controls share and turns it into looks. Enabling enters a control in a
 * common list and makes it refuse presses for a moment; disabling takes it out and undoes a press
 * under way. Changes of state end in ShowState, which handles colour and dimming, while Scale
 * handles the movement.
 */
#include "engine/ui/controls/Selectable.h"
#include "engine/Time.h"
#include "engine/ui/Image.h"

DESCRIBE(Selectable, BASE(Component), PROPERTY("interactable", interactable, SetInteractable), FIELD(answersPress),
         FIELD(isCostly));

static std::vector<Selectable*>& Living()
{
    static std::vector<Selectable*> all;
    return all;
}

const std::vector<Selectable*>& Selectable::All()
{
    // The list itself, not a copy: enabling or disabling a control while walking through it
    // changes it.
    return Living();
}

void Selectable::OnEnable()
{
    Living().push_back(this);
    BeNew();
}

void Selectable::OnDisable()
{
    std::erase(Living(), this);
    // Must come before the tween is killed, since a running one is the sign that the scale is not
    // the control's own.
    if (m_pressed || m_scaling.IsRunning())
        transform().SetLocalScale(m_ownScale);
    m_scaling.Kill();
    m_pressed = m_hovered = false;
    ShowState();
}

void Selectable::SetInteractable(bool interactable)
{
    if (interactable == std::exchange(m_interactable, interactable))
        return;
    ShowState();
}

bool Selectable::CanBeUsed() const
{
    if (!m_interactable || !isActiveAndEnabled())
        return false;
    for (const SceneObject* above = &object(); above; above = above->parent())
        if (const CanvasGroup* group = above->Get<CanvasGroup>(); group && group->enabled())
        {
            if (!group->interactable)
                return false;
            // Groups further up no longer count, but this one's own interactable was checked
            // first.
            if (group->ignoresParents)
                return true;
        }
    return true;
}

void Selectable::BeNew(double seconds)
{
    // The later time wins, so a short wait cannot cut a longer one.
    m_newUntil = std::max(m_newUntil, Time::UnscaledNow() + seconds);
}

bool Selectable::IsTooNew() const
{
    const double lastFrame = Time::UnscaledNow() - Time::UnscaledDelta();  // a press may have come right after it, and a slow frame is no look
    return lastFrame < m_newUntil;
}

bool Selectable::IsReady() const
{
    return !IsTooNew() && !(isCostly && Focus::IsInBurst());
}

bool Selectable::TakesPress()
{
    // Asked before BeNew, which would otherwise make a costly control refuse the very press it is
    // asked about. A refused press prolongs the wait as well.
    const bool takes = IsReady();
    if (isCostly)
        BeNew();
    return takes;
}

void Selectable::OnPress(const Touch&)
{
    if (!CanBeUsed())
        return;
    m_pressed = true;
    ShowState();
    Scale(0.96f, 0.05f, Ease::OutQuad);
}

void Selectable::OnRelease(const Touch&)
{
    if (!std::exchange(m_pressed.value, false))
        return;
    ShowState();
    Scale(1, 0.2f, Ease::OutBack);
}

void Selectable::OnHover(bool over)
{
    m_hovered = over;
    ShowState();
}

void Selectable::AnswerKey()
{
    Scale(0.96f, 0, Ease::Linear);
    // Jumps to the small size at once, so that the way back starts from there.
    m_scaling.Complete();
    Scale(1, 0.2f, Ease::OutBack);
}

void Selectable::Scale(float factor, float seconds, Ease ease)
{
    if (!answersPress)
        return;
    // The own scale is read only at rest; taken in mid-movement, at 0.98 for example, it would
    // shrink the control a little with each quick press.
    if (!m_scaling.IsRunning() && factor != 1)
        m_ownScale = transform().localScale();
    m_scaling.Kill();
    m_scaling = TweenScale(*this, m_ownScale * factor, seconds).Ease(ease).Unscaled();
}

// The graphic gets lighter under a finger; whoever colours it meanwhile is not overruled. A disabled control is dimmed
// as a whole, label and all.
void Selectable::ShowState()
{
    if (Graphic* graphic = Get<Graphic>())
    {
        // A colour other than the one last shown was set from elsewhere and becomes the new own
        // colour.
        if (graphic->color() != m_shownColor)
            m_ownColor = graphic->color();
        const float light = !m_interactable ? 0 : m_pressed ? 0.25f : m_hovered ? 0.1f : 0;
        m_shownColor = Lerp(m_ownColor, Color{1, 1, 1, m_ownColor.a}, light);
        if (graphic->color() != m_shownColor)
            graphic->SetColor(m_shownColor);
    }
    // A control that was never disabled gets no CanvasGroup from here.
    if (m_dimmed == !m_interactable)
        return;
    m_dimmed = !m_interactable;
    CanvasGroup* group = Get<CanvasGroup>();
    if (!group)
        group = &object().Add<CanvasGroup>();
    group->alpha = m_dimmed ? 0.35f : 1;
}
