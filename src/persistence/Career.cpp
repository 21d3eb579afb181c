#include "persistence/Career.h"
#include "data/updates/ContentCache.h"
#include "engine/Resources.h"
#include "engine/stores/Preferences.h"
#include "foundation/CryptUtils.h"
#include "persistence/Protocol.h"
#include <algorithm>

static constexpr const char* isNewKey = "he has yet to hear that this career stays here";

static std::string KeyOfServer(const std::filesystem::path& folder)
{
    return "server of career " + folder.filename().string();
}

static bool IsOfServer(const std::filesystem::path& folder, const std::string& server)
{
    return SettingsStore().GetText(KeyOfServer(folder)) == server;
}

// And not that of whoever has led there.
static bool HasContentOfItsOwn(const Protocol& server)
{
    const std::string lists[] = {server.cdnMetaDatabasePath, server.cdnMetaCommonPath, server.cdnMetaStagesPath, server.cdnMetaImagesPath,
                                 server.cdnMetaLocalizationPath, server.cdnMetaCarCustomizationPath};
    return std::ranges::all_of(lists, [root = server.WithBasePath("/")](const std::string& list) { return list.starts_with(root); });
}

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

// A career stays when the server's content goes, since the server has a copy of it. Where the server has moved, it goes on. But anybody
// can claim to be that server: so under each address it is another copy, and a claim alone leads nobody away from home.
void Career::Choose(const Protocol& server, bool hasOne)
{
    UseCopyOfProfile({});
    const std::string servers = server.NamedServers();
    if (servers.empty())
        return;
    const std::string name = CryptUtils::CalcMD5(servers), lastNameKey = "career on " + CryptUtils::CalcMD5(server.ServerId());
    const std::string address = server.WithBasePath(""), nameHereKey = "career at " + CryptUtils::CalcMD5(address);    // which nobody else can claim
    const std::filesystem::path folder = FolderNamed(name);
    const bool wasHere = SettingsStore().Has(nameHereKey);             // else only the server's word tells that it has moved
    std::filesystem::path former = FolderNamed(SettingsStore().GetText(wasHere ? nameHereKey : lastNameKey));
    if (server.ServerId().empty() || (wasHere && !IsOfServer(former, address)))
        former.clear();                                // who led there has made rules since; the server's copy is good
    if (!hasOne && !ContentCache::ChangesRules() && !FindCopyOfProfile(folder))
    {
        if (!address.empty() && !wasHere)
            SettingsStore().SetText(nameHereKey, "");  // so it has not moved here, whoever claims to have been it
        return SettingsStore().Flush();
    }
    const bool isNew = !HasBegunIn(folder), hasMoved = isNew && HasBegunIn(former);
    if (isNew)                                         // the files first: a kill among them leaves it new
        CopyFiles(hasMoved ? former : GetFolders().data, folder);
    UseCopyOfProfile(folder, hasMoved ? former : "", isNew);
    if (isNew && !hasMoved)
        ProfileStore().SetInt(isNewKey, 1);
    if (hasMoved && !wasHere)                          // so it never counts as grown from one that he has there already
        ProfileStore().Delete("SaveData.LastPlayedSaveData");
    if (!address.empty())
    {
        if (ProfileStore().FlushAndWait())             // first, so that whatever is named is there, and whole
            SettingsStore().SetText(lastNameKey, name);
        // Another than he has named must have made the rules at each visit: who leads there today may make them tomorrow.
        const std::string key = KeyOfServer(folder);
        const bool isItsAlone = address == servers || (HasContentOfItsOwn(server) && SettingsStore().GetText(key, address) == address);
        SettingsStore().SetText(key, isItsAlone ? address : "");
        if (isItsAlone)
            SettingsStore().SetText(nameHereKey, name);
        SettingsStore().Flush();
    }
    if (!HasBegun())
        ProfileStore().ReportTrouble(StoreTrouble::Apart);
}

bool Career::IsAway()
{
    return !FolderOfCopyInUse().empty();
}

bool Career::HasBegun()
{
    return IsAway() && !ProfileStore().Has(isNewKey);
}

bool Career::IsOf(const std::string& server)
{
    return IsOfServer(FolderOfCopyInUse(), server);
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
