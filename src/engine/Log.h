#pragma once
#include "engine/Signal.h"
#include <string_view>

enum class LogLevel
{
    Info,
    Warning,
    Error,
};

// Thread-safe. For texts with values use fmt::format. Never log tokens, keys or whole answers of a server.
void Log(LogLevel level, std::string_view message);

inline void LogInfo(std::string_view message) { Log(LogLevel::Info, message); }
inline void LogWarning(std::string_view message) { Log(LogLevel::Warning, message); }
inline void LogError(std::string_view message) { Log(LogLevel::Error, message); }

// The same, but each different message only once in the program's run: for what would repeat every frame.
void LogOnce(LogLevel level, std::string_view message);

void LogToFile(const std::string& path);   // besides the console; rotates at 4 MB

// Hears what is logged on the main thread: bug reports, and tests that expect an error.
Signal<LogLevel, std::string_view>& Logged();
