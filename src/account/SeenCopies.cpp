#include "account/SeenCopies.h"
#include "engine/stores/Preferences.h"
#include "foundation/CryptUtils.h"
#include "persistence/Protocol.h"

namespace
{
constexpr size_t markSize = 32, mostMarks = 1000;    // of many hours: a server may go back to an older backup

const std::string seenCopies = std::string(Preferences::WHILE_WHOLE) + "seen copies";
const std::string originOfProfile = std::string(Preferences::WHILE_WHOLE) + "taken from";          // a server, if it was

std::string ListKey()
{
    return seenCopies + Protocol::GetProtocol().audience();
}
}

std::string SeenCopies::MarkOf(std::string_view profile)
{
    return profile.empty() ? "" : CryptUtils::CalcMD5(profile);
}

bool SeenCopies::Has(const std::string& mark)
{
    return ProfileStore().GetText(ListKey()).find(mark) != std::string::npos;
}

void SeenCopies::Add(const std::string& mark)
{
    std::string marks = ProfileStore().GetText(ListKey());
    if (const size_t place = marks.find(mark); place != marks.npos)
        marks.erase(place, mark.size());
    ProfileStore().SetText(ListKey(), (mark + marks).substr(0, mostMarks * markSize));
}

void SeenCopies::ForgetAll()
{
    ProfileStore().DeleteAll(seenCopies);
    ProfileStore().SetText(originOfProfile, Protocol::GetProtocol().audience());
}

bool SeenCopies::IsProfileFromElsewhere()
{
    return ProfileStore().Has(originOfProfile) && ProfileStore().GetText(originOfProfile) != Protocol::GetProtocol().audience() &&
           !ProfileStore().Has(ListKey());
}
