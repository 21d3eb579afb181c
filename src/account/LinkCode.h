#pragma once
#include "persistence/server/Answers.h"

// One computer shows it, the player types it on the other.
struct LinkCode : RestResultBase
{
    static constexpr size_t digits = 8;

    std::string code;
    int secondsLeft = 0;
    bool isUsed = false;               // the other computer has sent it, and plays as this one's player since

    bool IsNotValid() const { return code.size() != digits; }
};
