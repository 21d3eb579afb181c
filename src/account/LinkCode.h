#pragma once
// One computer shows a code of 16 digits, the player types it on the other. Both make a cipher of it, slowly, so that nobody can guess
// it. The server gets only the cipher's mark, by which it finds the first one, and the enciphered keys for seals (ProfileSeal.h).
#include "persistence/server/Answers.h"

struct LinkCode : RestResultBase       // what the server says of it
{
    static constexpr size_t digits = 16;
    static constexpr size_t mostKeyBytes = 4096;       // of closedKeys

    std::string closedKeys;            // of the other computer, once both have sent the mark
    bool isUsed = false;               // the other one plays as this one's player since
};
