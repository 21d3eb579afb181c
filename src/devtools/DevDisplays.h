#pragma once
// Small things that show a developer what goes on.
#include "engine/ui/text/Text.h"

// Beside a Text: how long a frame takes.
class FPSDisplay : public Component
{
public:
    void Update() override;

private:
    float m_deltaTime = 0;             // seconds, smoothed
};

// Collects the log, which never holds a form or a token, and hands it to the mail program. Errors and exceptions come with the
// calls that led to them.
class DebugLogMail : public Component
{
public:
    std::string email;                 // empty: the mail program asks

    const std::string& logs() const { return m_logs; }
    std::string GetMailLink() const;
    void SendLogs() const;

private:
    void Awake() override;

    std::string m_logs;
    Subscription m_logged;
};
