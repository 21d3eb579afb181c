#include "devtools/DevScreens.h"
#include <ranges>

std::vector<std::string> UICheatStartStagePanelContext::GetFileNames(const std::filesystem::path& path, std::string_view searchPattern)
{
    std::vector<std::string> names;
    for (const auto pattern : std::views::split(searchPattern, '|'))
        for (const auto& file : std::filesystem::directory_iterator(path))
            if ("*" + file.path().extension().string() == std::string_view(pattern.begin(), pattern.end()))
                names.push_back(file.path().stem().string());
    return names;
}

void UICheatStartStagePanelContext::PreferDefaultLevelsXMLPath()
{
    const auto folder = std::ranges::find(m_folder->options, defaultXMLLevelsFolder);
    if (folder == m_folder->options.end())
        return;
    m_folder->SetValue(int(folder - m_folder->options.begin()));
    FillFiles();
}
