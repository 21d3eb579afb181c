/*
 * Remembers which profile texts have been met, as one string in the profile's store: their MD5
 * marks laid end to end, newest first. An empty profile has an empty mark, which Has finds in
 * whatever is stored.
 */
#include "persistence/SeenCopies.h"
#include "engine/stores/Preferences.h"
#include "foundation/CryptUtils.h"

namespace
{
const std::string listKey = std::string(Preferences::WHILE_WHOLE) + "seen copies";
constexpr size_t markSize = 32, mostMarks = 64;        // a server that the player seldom uses has one too
}

std::string SeenCopies::MarkOf(std::string_view profile)
{
    return profile.empty() ? "" : CryptUtils::CalcMD5(profile);
}

bool SeenCopies::Has(const std::string& mark)
{
    return ProfileStore().GetText(listKey).find(mark) != std::string::npos;
}

void SeenCopies::Add(const std::string& mark)
{
    Remove(mark);
    // Remove has taken out an earlier copy, so no mark stands twice. The cut at 64 * 32 = 2048
    // characters drops the oldest.
    ProfileStore().SetText(listKey, (mark + ProfileStore().GetText(listKey)).substr(0, mostMarks * markSize));
}

void SeenCopies::Remove(const std::string& mark)
{
    std::string marks = ProfileStore().GetText(listKey);
    if (const size_t place = marks.find(mark); place != marks.npos)
        ProfileStore().SetText(listKey, marks.erase(place, mark.size()));
}
