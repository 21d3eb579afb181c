#pragma once
// Twelve screens to a picture, at half their size and with their names: sheet-1.png, sheet-2.png..
#include "engine/render/Texture.h"
#include <filesystem>

class ContactSheets
{
public:
    explicit ContactSheets(std::filesystem::path folder) : m_folder(std::move(folder)) {}

    void AddScreen(std::string_view name);             // as it was drawn last
    void Finish();                                     // saves the sheet that is begun

private:
    std::filesystem::path m_folder;
    Picture m_sheet;
    int m_screens = 0, m_sheets = 0;                   // on this one; saved so far
};
