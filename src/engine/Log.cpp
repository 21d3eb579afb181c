#include "engine/Log.h"
#include "engine/LogLimit.h"
#include <mutex>
#include <set>
#include <spdlog/sinks/rotating_file_sink.h>
#include <spdlog/sinks/stdout_color_sinks.h>
#include <spdlog/spdlog.h>
#include <thread>

namespace
{
const std::thread::id mainThread = std::this_thread::get_id();
thread_local const std::function<bool()>* mayLogHere = nullptr;        // of the thread's LogLimit

// Of other threads, since the last frame.
constexpr size_t mostErrorsHeld = 100;                 // a program without frames never takes them
std::mutex heldLock;
std::vector<std::string> heldErrors;

spdlog::logger& Output()
{
    static const std::shared_ptr<spdlog::logger> logger = []
    {
        auto made = spdlog::stderr_color_mt("racing");
        made->set_pattern("%H:%M:%S.%e %^%l%$ %v");
        made->flush_on(spdlog::level::info);           // also of a run that is killed
        return made;
    }();
    return *logger;
}

// What comes from outside must not fake lines of its own.
std::string Printable(std::string_view message)
{
    std::string text;
    text.reserve(message.size());
    for (const char c : message)
    {
        if (c == '\n')
            text += "\n    ";
        else if (text.ends_with('\xC2') && static_cast<unsigned char>(c) < 0xA0)
            text.back() = '?';                         // begins a command in some terminals
        else
            text += static_cast<unsigned char>(c) < 32 && c != '\t' ? '?' : c;
    }
    return text;
}
}

static void Write(LogLevel level, std::string_view message)
{
    constexpr spdlog::level::level_enum levels[] = {spdlog::level::info, spdlog::level::warn, spdlog::level::err};
    Output().log(levels[int(level)], Printable(message));
    if (std::this_thread::get_id() == mainThread)
        return Logged().Raise(level, message);
    std::lock_guard guard(heldLock);
    if (level == LogLevel::Error && heldErrors.size() < mostErrorsHeld)
        heldErrors.emplace_back(message);
}

void TellErrorsOfOtherThreads()
{
    std::vector<std::string> errors;
    {
        std::lock_guard guard(heldLock);
        errors.swap(heldErrors);
    }
    for (const std::string& error : errors)
        Logged().Raise(LogLevel::Error, error);
}

void Log(LogLevel level, std::string_view message)
{
    if (!mayLogHere || (*mayLogHere)())
        Write(level, message);
}

void LogOnce(LogLevel level, std::string_view message)
{
    static std::mutex lock;
    static std::set<std::string, std::less<>> seen;
    {
        std::lock_guard guard(lock);
        if (seen.contains(message))
            return;
        seen.emplace(message);
    }
    Write(level, message);
}

LogLimit::LogLimit(std::function<bool()> mayLog) : m_mayLog(std::move(mayLog))
{
    mayLogHere = &m_mayLog;
}

LogLimit::~LogLimit()
{
    mayLogHere = nullptr;
}

void LogToFile(const std::string& path)
{
    constexpr size_t size = 4 << 20;
    try
    {
        Output().sinks().push_back(std::make_shared<spdlog::sinks::rotating_file_sink_mt>(path, size, 2));
    }
    catch (const spdlog::spdlog_ex& error)
    {
        LogWarning(fmt::format("The log is not kept in a file: {}", error.what()));
    }
}

Signal<LogLevel, std::string_view>& Logged()
{
    static Signal<LogLevel, std::string_view> signal;
    return signal;
}
