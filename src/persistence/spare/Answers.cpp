/*
 * Lists the fields of the answers for the engine's DESCRIBE, and joins the nested parts of a
 * registration date into one DateTime.
 */
#include "persistence/spare/Answers.h"
#include "engine/Describe.h"

DESCRIBE(SaveDataGetResponse, FIELD(_type), FIELD(userId), FIELD(svUserState));
DESCRIBE(ServerUserInfoResponce::ZDate, FIELD(year), FIELD(month), FIELD(day));
DESCRIBE(ServerUserInfoResponce::ZTime, FIELD(hour), FIELD(minute), FIELD(second));
DESCRIBE(ServerUserInfoResponce::ZDateTime, FIELD(date), FIELD(time));
DESCRIBE(ServerUserInfoResponce::RegisteredAt, FIELD(dateTime));
DESCRIBE(ServerUserInfoResponce, FIELD(id), FIELD(name), FIELD(registeredAt), FIELD(loginCount), FIELD(banned), FIELD(userState));

std::optional<DateTime> ServerUserInfoResponce::GetRegisteredDateTime() const
{
    // Any level of the answer may be missing; the checks go from the outside in, so nothing empty
    // is dereferenced.
    if (!registeredAt || !registeredAt->dateTime)
        return std::nullopt;
    const auto& [date, time] = *registeredAt->dateTime;
    if (!date || !time)
        return std::nullopt;
    // The padding gives the text a fixed width: 2023, 4, 5 and 7, 8, 9 become "2023-04-05
    // 07:08:09".
    return ParseDateTime(fmt::format("{:04}-{:02}-{:02} {:02}:{:02}:{:02}", date->year, date->month, date->day, time->hour,
                                     time->minute, time->second));
}
