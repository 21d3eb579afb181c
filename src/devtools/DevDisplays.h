#pragma once
// Small things that show a developer what goes on.
#include "engine/ui/text/Text.h"

// In a player's build it switches the objects of these components off.
class DeactivateInRelease : public Component
{
public:
    std::vector<Ref<Component>> mbArray, goArray;

    void Awake() override;
};

// Beside a Text: how long a frame takes.
class FPSDisplay : public Component
{
public:
    void Update() override;

private:
    float m_deltaTime = 0;             // seconds, smoothed
};

// Marks its object with a ring of 3 m for two seconds.
class DebugCircleDrawer : public Component
{
public:
    bool isDrawing = false;

    void Draw(Color color);

private:
    void Update() override;

    Color m_color;
    float m_secondsShown = 0;
};

// Collects the log, which never holds a form or a token, and hands it to the mail program.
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

struct DebugGUIPrintAttribute {};
class TestCompression : public Component {};
