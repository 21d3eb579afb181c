/*
 * Two aids that work separately: one writes a smoothed frame time into the Text beside it, the
 * other gathers log lines from Awake on and turns the newest of them into a mail link.
 */
#include "devtools/DevDisplays.h"
#include "engine/Log.h"
#include "engine/Template.h"
#include "engine/Time.h"
#include "engine/device/Device.h"
#include "engine/web/Web.h"
#include <execinfo.h>
#include <fmt/chrono.h>

DESCRIBE(FPSDisplay, BASE(Component));
TEMPLATE_COMPONENT(FPSDisplay);

void FPSDisplay::Update()
{
    // Moves a tenth of the way to the latest frame: from 0.020 a frame of 0.030 gives 0.021. It
    // starts at 0, so the first frames read too fast.
    m_deltaTime += (Time::UnscaledDelta() - m_deltaTime) * 0.1f;
    // Keeps the division below from meeting 0, as before any time has passed.
    if (m_deltaTime <= 0)
        return;
    const float fps = 1 / m_deltaTime;
    Text& label = *Get<Text>();
    label.SetColor(fps < 15 ? Color{1, 0, 0, 1} : fps < 25 ? Color{1, 0.92f, 0.016f, 1} : Color{0, 1, 0, 1});
    label.SetText(fmt::format("{:.1f} ms ({:.0f} fps){}", m_deltaTime * 1000, fps, fps < 5 ? " :'(" : ""));
}

// "racing(+0x1a2b3c)" for each call, the innermost first; addr2line tells the lines of code.
static std::string StackTrace()
{
    void* calls[16];
    const int count = backtrace(calls, int(std::size(calls)));
    char** names = backtrace_symbols(calls, count);
    std::string text;
    for (int i = 0; names && i < count; ++i)
    {
        const std::string_view name = names[i];
        // Without a slash rfind gives npos, and npos + 1 wraps to 0, so the whole name is kept.
        text += fmt::format("{}\r\n", name.substr(name.rfind('/') + 1));     // the program's folder is nobody's business
    }
    // backtrace_symbols allocates one block for all the names, so a single free is right; on
    // failure it is null, and the trace stays empty.
    free(names);
    return text;
}

static const char* KindOf(LogLevel level, std::string_view text)
{
    if (level == LogLevel::Error)
        return text.starts_with("Exception") ? "Exception" : "Error";
    return level == LogLevel::Warning ? "Warning" : "Log";
}

void DebugLogMail::Awake()
{
    m_logs = fmt::format("{:%Y-%m-%d %H:%M:%S}\r\n", fmt::localtime(std::time(nullptr)));
    m_logged = Logged().Subscribe([this](LogLevel level, std::string_view text)
    {
        const std::string trace = level == LogLevel::Error ? "  ST:" + StackTrace() : "";
        m_logs += fmt::format("{}: {}{}\r\n", KindOf(level, text), text, trace);
    });
}

std::string DebugLogMail::GetMailLink() const
{
    constexpr size_t mostBytes = 30'000;               // escaped, that is as much as a program takes in one argument
    // The min keeps the subtraction from wrapping: 100 bytes of log start at 0, while 40,000 start
    // at 10,000 and lose the oldest part.
    const std::string_view newest = std::string_view(m_logs).substr(m_logs.size() - std::min(m_logs.size(), mostBytes));
    return fmt::format("mailto:{}?subject=Log&body={}", email, EscapeForAddress(newest));
}

void DebugLogMail::SendLogs() const
{
    OpenLink(GetMailLink());
}
