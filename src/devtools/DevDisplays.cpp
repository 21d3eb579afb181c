#include "devtools/DevDisplays.h"
#include "core/OnlyDevBuildBase.h"
#include "devtools/DebugDraw.h"
#include "engine/Log.h"
#include "engine/Template.h"
#include "engine/Time.h"
#include "engine/device/Device.h"
#include "engine/device/Window.h"
#include "engine/render/Camera.h"
#include "engine/web/Web.h"
#include <fmt/chrono.h>

DESCRIBE(DeactivateInRelease, FIELD(mbArray), FIELD(goArray));
TEMPLATE_COMPONENT(DeactivateInRelease);
DESCRIBE(FPSDisplay, BASE(Component));
TEMPLATE_COMPONENT(FPSDisplay);

void DeactivateInRelease::Awake()
{
    for (const auto* components : {&mbArray, &goArray})
        for (const Ref<Component>& component : *components)
            if (component && !OnlyDevBuildBase::isDevBuild)
                component->object().SetActive(false);
}

void FPSDisplay::Update()
{
    m_deltaTime += (Time::UnscaledDelta() - m_deltaTime) * 0.1f;
    if (m_deltaTime <= 0)
        return;
    const float fps = 1 / m_deltaTime;
    Text& label = *Get<Text>();
    label.SetColor(fps < 15 ? Color{1, 0, 0, 1} : fps < 25 ? Color{1, 0.92f, 0.016f, 1} : Color{0, 1, 0, 1});
    label.SetText(fmt::format("{:.1f} ms ({:.0f} fps){}", m_deltaTime * 1000, fps, fps < 5 ? " :'(" : ""));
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
    m_secondsShown = isDrawing ? m_secondsShown + Time::Delta() : 0;
    isDrawing &= m_secondsShown < lasts;
    const Camera* camera = Camera::Main();
    if (!isDrawing || !camera || !OnlyDevBuildBase::isDevBuild || camera->WorldToViewport(transform().position()).z <= 0)
        return;
    const auto corner = [&](int index)
    {
        const Vector3 spoke = camera->transform().rotation() * Euler(0, 0, 360.0f * float(index) / corners) * Vector3(radius, 0, 0);
        const Vector3 seen = camera->WorldToViewport(transform().position() + spoke);
        return Vector2(seen.x, 1 - seen.y) * WindowSize();
    };
    for (int i = 0; i < corners; ++i)
        DebugDraw::DrawLine(corner(i), corner(i + 1), m_color, 2);
}

void DebugLogMail::Awake()
{
    m_logs = fmt::format("{:%Y-%m-%d %H:%M:%S}\r\n", fmt::localtime(std::time(nullptr)));
    m_logged = Logged().Subscribe([this](LogLevel level, std::string_view text)
    {
        m_logs += fmt::format("{}: {}\r\n", level == LogLevel::Error ? "Error" : level == LogLevel::Warning ? "Warning" : "Log", text);
    });
}

std::string DebugLogMail::GetMailLink() const
{
    constexpr size_t mostBytes = 30'000;               // escaped, that is as much as a program takes in one argument
    const std::string_view newest = std::string_view(m_logs).substr(m_logs.size() - std::min(m_logs.size(), mostBytes));
    return fmt::format("mailto:{}?subject=Log&body={}", email, EscapeForAddress(newest));
}

void DebugLogMail::SendLogs() const
{
    OpenLink(GetMailLink());
}
