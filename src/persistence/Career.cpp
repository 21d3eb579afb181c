#include "persistence/Career.h"
#include "data/updates/ContentCache.h"
#include "engine/Resources.h"
#include "engine/stores/Preferences.h"
#include "foundation/CryptUtils.h"
#include "persistence/Protocol.h"

static constexpr const char* isNewKey = "he has yet to hear that this career stays here";

static std::filesystem::path FolderNamed(const std::string& name)
{
    return name.empty() ? "" : GetFolders().data / "careers" / name;
}

// Until he has heard of it, each start begins it again: he may have played at home since.
static bool HasBegunIn(const std::filesystem::path& folder)
{
    const Preferences* copy = FindCopyOfProfile(folder);
    return copy && !copy->Has(isNewKey);
}

static void CopyFiles(const std::filesystem::path& from, const std::filesystem::path& to)
{
    std::error_code error;
    std::filesystem::create_directories(to, error);
    for (const char* kept : {"Ghosts", "UI"})
    {
        std::filesystem::remove_all(to / kept, error);
        std::filesystem::copy(from / kept, to / kept, std::filesystem::copy_options::recursive, error);
    }
}

// While nobody answers, it is whoever answered last.
static std::string KeyOfHost(const Protocol& server)
{
    return "who answers at " + CryptUtils::CalcMD5(server.NamedServers());
}

std::string Career::HostOf(const Protocol& server)
{
    return server.IsOnline() ? server.audience() : SettingsStore().GetText(KeyOfHost(server), server.NamedServers());
}

// Where the server has moved, `former` is what he has played there before.
static void GoOnIn(const std::filesystem::path& folder, const std::filesystem::path& former)
{
    const bool isNew = !HasBegunIn(folder), hasMoved = isNew && HasBegunIn(former);
    if (isNew)                                         // the files first: a kill among them leaves it new
        CopyFiles(hasMoved ? former : GetFolders().data, folder);
    UseCopyOfProfile(folder, hasMoved ? former : "", isNew);
    if (hasMoved)                                      // anybody can claim older notes, thus it replaces none that the server has of him
        ProfileStore().Delete("SaveData.LastPlayedSaveData");
    else if (isNew)
        ProfileStore().SetInt(isNewKey, 1);
    if (!Career::HasBegun())
        ProfileStore().ReportTrouble(StoreTrouble::Apart);
}

// In the settings, for when the server moves.
static std::string KeyOfLastName(const char* kind, const std::string& server)
{
    return server.empty() ? "" : kind + CryptUtils::CalcMD5(server);
}

// A career stays when the host's content goes, since the server has a copy of it.
void Career::Choose(const Protocol& server, bool hasOne)
{
    const std::string host = HostOf(server), name = CryptUtils::CalcMD5(host), hostKey = KeyOfHost(server);
    const std::string lastNameKey = KeyOfLastName("career of ", server.identity());
    if (host.empty())
        return;
    if (hasOne || ContentCache::ChangesRules() || HasBegunIn(FolderNamed(name)))
    {
        const bool isFirstVisit = SettingsStore().GetText(hostKey) != host;
        // Older games noted it by the server's own word. Those notes are only read, or a thief could put his career into them.
        const std::string olderNote = SettingsStore().GetText(KeyOfLastName("career on ", server.ServerId()));
        const std::string lastName = SettingsStore().GetText(lastNameKey, olderNote);
        GoOnIn(FolderNamed(name), FolderNamed(isFirstVisit ? lastName : ""));
        if (!ProfileStore().FlushAndWait())            // first, so that whatever is named is there, and whole
            return;
        if (!lastNameKey.empty())
            SettingsStore().SetText(lastNameKey, name);
    }
    if (server.IsOnline())
        SettingsStore().SetText(hostKey, host);
    SettingsStore().Flush();
}

bool Career::IsAway()
{
    return !FolderOfCopyInUse().empty();
}

bool Career::HasBegun()
{
    return IsAway() && !ProfileStore().Has(isNewKey);
}

bool Career::IsOf(const std::string& host)
{
    const std::filesystem::path folder = FolderNamed(CryptUtils::CalcMD5(host));
    return IsAway() ? FolderOfCopyInUse() == folder : !HasBegunIn(folder);
}

void Career::NoteTold()
{
    ProfileStore().Delete(isNewKey);
    ProfileStore().Flush();
}

std::filesystem::path Career::Folder()
{
    return IsAway() ? FolderOfCopyInUse() : GetFolders().data;
}
