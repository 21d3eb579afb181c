/*
 * Starts with the device's language and asks for a save only when a different one is set, so
 * choosing the same again costs nothing.
 */
#include "persistence/LanguageSaveData.h"
#include "data/texts/LocDB.h"
#include "engine/device/Device.h"

DESCRIBE(LanguageSaveData, STORED_AS("SaveData.LanguageSaveData"), BASE(SaveDataBase), FIELD(savedLanguage));

LanguageSaveData::LanguageSaveData() : savedLanguage(LocDB::GetLangId(DeviceLanguage())) {}

void LanguageSaveData::SetLanguage(std::string_view language)
{
    if (savedLanguage == language)
        return;
    savedLanguage = language;
    Save();
}
