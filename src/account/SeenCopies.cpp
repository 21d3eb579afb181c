/*
 * Remembers, for each server, which copies of the profile this one has grown from. A copy is known
 * by the MD5 of its text, and the marks lie in one string per server, latest first and without
 * separators. Next to that list lies the last copy that both sides had in common, as JSON. All
 * state is in the profile store, under keys that end with the current server's audience where it
 * matters which server is meant.
 */
#include "account/SeenCopies.h"
#include "engine/PlainJson.h"
#include "engine/stores/Preferences.h"
#include "foundation/CryptUtils.h"
#include "persistence/Protocol.h"

DESCRIBE(SeenCopies::Common, FIELD(mark), FIELD(progress), FIELD(userId));

namespace
{
// A list holds at most 1000 * 32 = 32000 characters.
constexpr size_t markSize = 32, mostMarks = 1000;    // of many hours: a server may go back to an older backup

const std::string seenCopies = std::string(Preferences::WHILE_WHOLE) + "seen copies";
const std::string originOfProfile = std::string(Preferences::WHILE_WHOLE) + "taken from";          // a server, if it was
const std::string hasBegunAnew = std::string(Preferences::WHILE_WHOLE) + "begun anew";
constexpr const char* keptForHome = "kept for home";

std::string ListKey()
{
    return seenCopies + Protocol::GetProtocol().audience();
}

std::string CommonKey()
{
    return seenCopies + ", common with " + Protocol::GetProtocol().audience();
}
}

std::string SeenCopies::MarkOf(std::string_view profile)
{
    return profile.empty() ? "" : CryptUtils::CalcMD5(profile);
}

bool SeenCopies::Has(const std::string& mark)
{
    // An empty mark, which stands for no profile, is found in any list, even an empty one.
    return ProfileStore().GetText(ListKey()).find(mark) != std::string::npos;
}

static std::string MarksWithout(const std::string& mark)
{
    std::string marks = ProfileStore().GetText(ListKey());
    if (const size_t place = marks.find(mark); place != marks.npos)
        marks.erase(place, mark.size());
    return marks;
}

void SeenCopies::Add(const std::string& mark)
{
    // Taking the mark out first moves a known one to the front instead of doubling it: with A, B,
    // C in the list, adding C gives C, A, B. Cutting at the end drops the oldest mark once there
    // are more than 1000.
    ProfileStore().SetText(ListKey(), (mark + MarksWithout(mark)).substr(0, mostMarks * markSize));
}

void SeenCopies::Forget(const std::string& mark)
{
    ProfileStore().SetText(ListKey(), MarksWithout(mark));
}

bool SeenCopies::IsLatest(const Common& copy)
{
    return ProfileStore().GetText(ListKey()).starts_with(copy.mark);
}

std::optional<SeenCopies::Common> SeenCopies::GetCommon()
{
    Common copy;
    // Text that can't be read and a copy without a mark both count as no common copy.
    const bool isKnown = FromPlainJson(ProfileStore().GetText(CommonKey()), copy) && !copy.mark.empty();
    return isKnown ? std::optional(copy) : std::nullopt;
}

void SeenCopies::SetCommon(const Common& copy)
{
    // Puts the mark in front, so IsLatest holds for this copy until another mark is added.
    Add(copy.mark);
    ProfileStore().SetText(CommonKey(), ToPlainJson(copy));
    ProfileStore().Flush();
}

void SeenCopies::ForgetAll()
{
    // ListKey and CommonKey both begin with this text, whatever the server. The profile kept for
    // home has a key of its own and is not meant here.
    ProfileStore().DeleteAll(seenCopies);
    ProfileStore().Delete(hasBegunAnew);
    ProfileStore().SetText(originOfProfile, Protocol::GetProtocol().audience());
}

bool SeenCopies::IsProfileFromElsewhere()
{
    // A profile without a noted origin is never from elsewhere. Once a mark is added for the
    // current server, its list exists and the answer turns to false.
    return ProfileStore().Has(originOfProfile) && ProfileStore().GetText(originOfProfile) != Protocol::GetProtocol().audience() &&
           !ProfileStore().Has(ListKey());
}

void SeenCopies::NoteReset()
{
    ProfileStore().SetInt(hasBegunAnew, 1);
}

bool SeenCopies::IsAfterReset()
{
    // SetCommon leaves the flag in place; the common copy is what ends this state, and for each
    // server separately.
    return ProfileStore().Has(hasBegunAnew) && !GetCommon();
}

void SeenCopies::KeepForHome(const std::string& profile)
{
    ProfileStore().SetText(keptForHome, profile);
}

std::string SeenCopies::GetKeptForHome()
{
    return ProfileStore().GetText(keptForHome);
}

void SeenCopies::ForgetKeptForHome()
{
    ProfileStore().Delete(keptForHome);
}
