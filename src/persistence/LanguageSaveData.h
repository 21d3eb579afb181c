#pragma once
#include "core/SaveData.h"
#include <string_view>

// The language goes with the player to other devices.
struct LanguageSaveData : SaveDataBase
{
    LanguageSaveData();                                // the device's own language

    std::string savedLanguage;                         // such as "EN"

    const std::string& GetLanguage() const { return savedLanguage; }
    void SetLanguage(std::string_view language);

    // Spare: spare/Records.cpp
    bool IsLanguage(std::string_view systemLanguage) const;   // by its English name: "Russian"
};
