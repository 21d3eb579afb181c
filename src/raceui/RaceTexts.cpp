#include "raceui/RaceTexts.h"
#include "data/LocDB.h"
#include "data/StageRecords.h"

std::string StageTypeText(StageType type, const char* what)
{
    std::string name = ToString(type);
    std::ranges::transform(name, name.begin(), [](unsigned char c) { return char(std::tolower(c)); });
    return LocDB::Get(fmt::format("#ui_race_{}_{}", what, name));
}
