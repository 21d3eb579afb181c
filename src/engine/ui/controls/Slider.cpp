/*
 * Holds a number between two bounds and lets touches and sideways moves change it. Clicks, drags
 * and OnMove end in Set, which rounds, clamps and stores the value, places the images through Show
 * and tells the listeners if asked to. Setting the value it already has neither draws nor tells.
 */
#include "engine/ui/controls/Slider.h"
#include "engine/ui/controls/Tell.h"

DESCRIBE(Slider, BASE(Selectable), FIELD(onChange), FIELD_AS("min", m_min), FIELD_AS("max", m_max), FIELD_AS("wholeNumbers", m_whole),
         PROPERTY("value", value, SetValueQuietly));

void Slider::SetRange(float min, float max)
{
    m_min = min;
    m_max = max;
    SetValueQuietly(m_value);
    // Set returns before drawing when the clamped value stays the same, yet its place between the
    // new bounds may differ.
    Show();
}

void Slider::Set(float value, bool tell)
{
    value = std::clamp(m_whole ? std::round(value) : value, m_min, std::max(m_min, m_max));
    if (value == std::exchange(m_value, value))
        return;
    Show();
    if (tell)
        Tell(*this, onChange, changed, value);
}

RectTransform& Slider::Track() const
{
    const Ref<Image>& moved = m_handle ? m_handle : m_fill;
    return RectOf(moved ? *moved->object().parent() : object());
}

void Slider::Follow(const Touch& touch)
{
    const RectTransform& track = Track();
    const Rect rect = track.rect();
    if (CanBeUsed() && rect.width > 0)
        SetValue(Lerp(m_min, m_max, (touch.In(track).x - rect.x) / rect.width));
}

bool Slider::OnMove(Vector2 way)
{
    if (way.x == 0)
        return false;
    // With whole numbers from 0 to 5 the step of 0.25 would round to 0 and never move, so it is
    // raised to 1.
    const float step = (m_max - m_min) / 20;
    SetValue(m_value + way.x * (m_whole ? std::max(std::round(step), 1.0f) : step));
    return true;
}

void Slider::Show()
{
    const float t = normalizedValue();
    const auto place = [](Image& image, float from, float to)
    {
        RectTransform& rect = image.rectTransform();
        rect.SetAnchors({from, rect.anchorMin().y}, {to, rect.anchorMax().y});
    };
    if (m_fill)
        place(*m_fill, 0, t);
    if (m_handle)
        place(*m_handle, t, t);
}
