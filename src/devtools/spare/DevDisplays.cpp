/*
 * Two helpers for development: one switches off the objects of listed components outside a dev
 * build, the other draws a ring around its object. Draw only notes the colour and raises a flag;
 * Update then counts the time and draws the lines anew in each frame.
 */
#include "devtools/spare/DevDisplays.h"
#include "core/OnlyDevBuildBase.h"
#include "devtools/DebugDraw.h"
#include "engine/Template.h"
#include "engine/Time.h"
#include "engine/device/Window.h"
#include "engine/render/Camera.h"

DESCRIBE(DeactivateInRelease, FIELD(mbArray), FIELD(goArray));
TEMPLATE_COMPONENT(DeactivateInRelease);

void DeactivateInRelease::Awake()
{
    for (const auto* components : {&mbArray, &goArray})
        for (const Ref<Component>& component : *components)
            if (component && !OnlyDevBuildBase::isDevBuild)
                component->object().SetActive(false);
}

void DebugCircleDrawer::Draw(Color color)
{
    m_color = color;
    isDrawing = true;
}

void DebugCircleDrawer::Update()
{
    constexpr float radius = 3, lasts = 2;             // metres; seconds
    constexpr int corners = 24;
    // The count runs only while the ring is on and falls back to 0 in a frame without it.
    m_secondsShown = isDrawing ? m_secondsShown + Time::Delta() : 0;
    isDrawing &= m_secondsShown < lasts;
    const Camera* camera = Camera::Main();
    if (!isDrawing || !camera || !OnlyDevBuildBase::isDevBuild || camera->WorldToViewport(transform().position()).z <= 0)
        return;
    const auto corner = [&](int index)
    {
        // The spoke turns in the camera's plane, so the ring faces the viewer; corner 6 of 24
        // stands at 90 degrees, and corner 24 meets corner 0.
        const Vector3 spoke = camera->transform().rotation() * Euler(0, 0, 360.0f * float(index) / corners) * Vector3(radius, 0, 0);
        const Vector3 seen = camera->WorldToViewport(transform().position() + spoke);
        return Vector2(seen.x, 1 - seen.y) * WindowSize();
    };
    for (int i = 0; i < corners; ++i)
        DebugDraw::DrawLine(corner(i), corner(i + 1), m_color, 2);
}
