#pragma once
// Two fronts of engine/Log.h.
#include "engine/Log.h"
#include "engine/Math.h"
#include <exception>
#include <fmt/format.h>
#include <memory>
#include <optional>
#include <string>

// Passes messages on as they are. What only informs or warns is gone from builds without ENABLE_TRACING,
// arguments included, so it may be costly to build: TRACE_LOG("{} cars", CountCars()).
struct Trace
{
    static void LogError(std::string_view message) { ::LogError(message); }
    static void LogException(const std::exception& error);

    template<class... Args>
    static void LogErrorFormat(std::string_view format, const Args&... args)
    {
        Write(LogLevel::Error, format, fmt::make_format_args(args...));
    }

    static void Write(LogLevel level, std::string_view format, fmt::format_args args);   // a broken format becomes an error line
};

#ifdef ENABLE_TRACING
#define TRACE_LOG(format, ...) Trace::Write(LogLevel::Info, format, fmt::make_format_args(__VA_ARGS__))
#define TRACE_WARNING(format, ...) Trace::Write(LogLevel::Warning, format, fmt::make_format_args(__VA_ARGS__))
#else
#define TRACE_LOG(...) ((void)0)
#define TRACE_WARNING(...) ((void)0)
#endif

// Where the lines of Console go. Any thread may write.
struct IConsole
{
    virtual ~IConsole() = default;
    virtual void Log(std::string_view message, std::string_view context, std::optional<Color> color) = 0;
    virtual void LogWarning(std::string_view message, std::string_view context, std::optional<Color> color) = 0;
    virtual void LogError(std::string_view message, std::string_view context, std::optional<Color> color) = 0;
    virtual void LogException(const std::exception& error) = 0;
};

// Writes "context -> message" to the game's log, coloured when a colour is given.
struct DefaultConsole : IConsole
{
    void Log(std::string_view message, std::string_view context, std::optional<Color> color) override;
    void LogWarning(std::string_view message, std::string_view context, std::optional<Color> color) override;
    void LogError(std::string_view message, std::string_view context, std::optional<Color> color) override;
    void LogException(const std::exception& error) override { Trace::LogException(error); }
};

struct Console
{
    static inline std::shared_ptr<IConsole> instance = std::make_shared<DefaultConsole>();     // replace it before threads log

    static void Log(std::string_view message, std::string_view context = "Unknown", std::optional<Color> color = {})
    {
        instance->Log(message, context, color);
    }
    static void LogWarning(std::string_view message, std::string_view context = "Unknown", std::optional<Color> color = {})
    {
        instance->LogWarning(message, context, color);
    }
    static void LogError(std::string_view message, std::string_view context = "Unknown", std::optional<Color> color = {})
    {
        instance->LogError(message, context, color);
    }
    static void LogException(const std::exception& error) { instance->LogException(error); }
};

enum class LogType : int { Error, Assert, Warning, Log, Exception };

bool IsPassedThrough(LogType base, std::optional<LogType> other);          // the other one is at most as severe
