#include "persistence/LanguageSaveData.h"
#include "engine/device/Device.h"

DESCRIBE(LanguageSaveData, STORED_AS("SaveData.LanguageSaveData"), BASE(SaveDataBase), FIELD(savedLanguage));

namespace
{
std::string_view LanguageId(std::string_view systemLanguage)
{
    return systemLanguage == "Russian" ? "RU" : "EN";
}
}

LanguageSaveData::LanguageSaveData() : savedLanguage(LanguageId(DeviceLanguage())) {}

void LanguageSaveData::SetLanguage(std::string_view language)
{
    if (savedLanguage == language)
        return;
    savedLanguage = language;
    Save();
}

bool LanguageSaveData::IsLanguage(std::string_view systemLanguage) const
{
    return savedLanguage == LanguageId(systemLanguage);
}
