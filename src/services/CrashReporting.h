#pragma once
#include "engine/Object.h"

// Hands each error of the log to the platform's crash reports; exceptions that the frame loop has caught are among them.
class CrashReporting : public Component
{
public:
    static void SetUserData(const std::string& userId);                // empty: the player does not want to be known

private:
    void Awake() override;

    Subscription m_logged;
};
