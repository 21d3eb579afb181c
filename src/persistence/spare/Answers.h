/*
 * Plain holders for two answers, with optional levels wherever a part of the registration date may
 * be absent.
 */
#pragma once
// Answers that a server may give, though the game asks for neither.
#include "engine/DateTime.h"
#include <optional>
#include <string>

struct SaveDataGetResponse
{
    std::string _type, userId, svUserState;
};

struct ServerUserInfoResponce
{
    // Months and days count from 1, so a date made by default is still one of the calendar.
    struct ZDate { int year = 1, month = 1, day = 1; };
    struct ZTime { int hour = 0, minute = 0, second = 0; };
    struct ZDateTime { std::optional<ZDate> date; std::optional<ZTime> time; };
    struct RegisteredAt { std::optional<ZDateTime> dateTime; };

    std::string id, name;
    std::optional<RegisteredAt> registeredAt;
    int loginCount = 0;
    bool banned = false;
    std::string userState;

    // Empty if any level down to the date or the time is missing.
    std::optional<DateTime> GetRegisteredDateTime() const;
};
