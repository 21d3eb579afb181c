#include "devtools/DevDisplays.h"
#include "engine/Log.h"
#include "engine/Template.h"
#include "engine/Time.h"
#include "engine/device/Device.h"
#include "engine/web/Web.h"
#include <fmt/chrono.h>

DESCRIBE(FPSDisplay, BASE(Component));
TEMPLATE_COMPONENT(FPSDisplay);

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
