/*
 * Sends messages to the console, and to a file once LogToFile was called, through one shared
 * spdlog logger. Log first asks the limit its thread may have, LogOnce asks a set of texts already
 * seen, and both end in Write. Write raises Logged() at once on the main thread, while errors of
 * other threads wait under heldLock until TellErrorsOfOtherThreads raises them.
 */
#include "engine/Log.h"
#include "engine/LogLimit.h"
#include <filesystem>
#include <fstream>
#include <mutex>
#include <set>
#include <spdlog/sinks/rotating_file_sink.h>
#include <spdlog/sinks/stdout_color_sinks.h>
#include <spdlog/spdlog.h>
#include <thread>

namespace
{
// Filled before main runs, on the thread that goes on to run main; Write recognises the main
// thread by it.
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
        // Continued lines are indented, so "a\nb" shows b after four spaces and not as a new
        // message. Of the bytes C2 9B a single '?' remains: it replaces the first, and the second
        // is dropped.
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
        // Swapped out so that listeners run without the lock and other threads can go on logging
        // meanwhile.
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
        // Test and insertion share one lock, so two threads cannot both write the same text. It is
        // released before Write, because a listener that calls LogOnce would otherwise lock the
        // mutex a second time.
        std::lock_guard guard(lock);
        if (seen.contains(message))
            return;
        seen.emplace(message);
    }
    Write(level, message);
}

LogLimit::LogLimit(std::function<bool()> mayLog) : m_mayLog(std::move(mayLog))
{
    // The pointer is thread_local, so a limit must end on the thread that made it.
    mayLogHere = &m_mayLog;
}

LogLimit::~LogLimit()
{
    mayLogHere = nullptr;
}

namespace
{
// Each message tries again to open a file that cannot be written yet.
class LogFile : public spdlog::sinks::base_sink<std::mutex>
{
public:
    explicit LogFile(std::string path) : m_path(std::move(path)) {}

    std::string Open()                                 // the reason why it cannot be
    {
        std::error_code error;
        std::filesystem::create_directories(std::filesystem::path(m_path).parent_path(), error);
        if (!std::ofstream(m_path, std::ios::app))     // spdlog would try for 50 ms, and a frame wait for each message
            return m_path + " cannot be written";
        constexpr size_t size = 4 << 20;
        try
        {
            // Two older files are kept beside the current one, about 12 MB together. The sink
            // without a lock suffices, as base_sink holds its mutex around sink_it_ and flush_.
            m_file = std::make_unique<spdlog::sinks::rotating_file_sink_st>(m_path, size, 2);
            return {};
        }
        catch (const spdlog::spdlog_ex& error)
        {
            return error.what();
        }
    }

private:
    void sink_it_(const spdlog::details::log_msg& message) override
    {
        if (m_file || Open().empty())
            m_file->log(message);
    }
    void flush_() override
    {
        if (m_file)
            m_file->flush();
    }

    const std::string m_path;
    std::unique_ptr<spdlog::sinks::sink> m_file;
};
}

void LogToFile(const std::string& path)
{
    const auto file = std::make_shared<LogFile>(path);
    const std::string obstacle = file->Open();
    // The list of sinks has no lock, so this belongs before other threads log. The sink is added
    // even if opening failed, since it tries again.
    Output().sinks().push_back(file);
    if (!obstacle.empty())
        LogWarning(fmt::format("The log is not kept in a file yet: {}", obstacle));
}

Signal<LogLevel, std::string_view>& Logged()
{
    static Signal<LogLevel, std::string_view> signal;
    return signal;
}
