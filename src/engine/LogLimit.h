#pragma once
// What other threads than the main one log.
#include <functional>

void TellErrorsOfOtherThreads();       // for the frame loop: Logged() hears on the main thread what has failed elsewhere

// While it lives, its thread logs only what `mayLog` allows, which is asked for each message. A server does so for what strangers
// cause, so that they cannot fill the log. What LogOnce logs always appears.
class LogLimit
{
public:
    explicit LogLimit(std::function<bool()> mayLog);
    LogLimit(const LogLimit&) = delete;
    ~LogLimit();

private:
    const std::function<bool()> m_mayLog;
};
