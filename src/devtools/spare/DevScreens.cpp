#include "devtools/DevScreens.h"
#include <fnmatch.h>
#include <ranges>

std::vector<std::string> UICheatStartStagePanelContext::GetFileNames(const std::filesystem::path& path, std::string_view searchPattern)
{
    std::vector<std::string> names;
    for (const auto part : std::views::split(searchPattern, '|'))
    {
        const std::string pattern(part.begin(), part.end());
        const size_t ending = pattern.size() - 1;          // all but the star
        for (const auto& file : std::filesystem::directory_iterator(path))
            if (const std::string name = file.path().filename().string();
                file.is_regular_file() && fnmatch(pattern.c_str(), name.c_str(), 0) == 0)
                names.push_back(name.substr(0, name.size() - std::min(ending, name.size())));
    }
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
