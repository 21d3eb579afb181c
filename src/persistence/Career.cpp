#include "persistence/Career.h"
#include "data/updates/ContentCache.h"
#include "engine/Resources.h"
#include "engine/stores/Preferences.h"
#include "foundation/CryptUtils.h"
#include "persistence/Protocol.h"
#include <algorithm>

static constexpr const char* isToldKey = "he knows that this career stays here";

static std::string KeyOfServer(const std::filesystem::path& folder)
{
    return "server of career " + folder.filename().string();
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

// All at once, so that a kill leaves no half of them.
static void CopyFiles(const std::filesystem::path& from, const std::filesystem::path& to)
{
    const std::filesystem::path beside = to.string() + ".new";
    std::error_code error;
    std::filesystem::remove_all(beside, error);
    std::filesystem::create_directories(beside, error);
    for (const char* kept : {"Ghosts", "UI"})
        std::filesystem::copy(from / kept, beside / kept, std::filesystem::copy_options::recursive, error);
    std::filesystem::rename(beside, to, error);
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
    const std::string nameHereKey = "career at " + CryptUtils::CalcMD5(server.WithBasePath(""));       // which nobody else can claim
    const std::filesystem::path folder = FolderNamed(name);
    const std::filesystem::path former =
        server.ServerId().empty() ? "" : FolderNamed(SettingsStore().GetText(nameHereKey, SettingsStore().GetText(lastNameKey)));
    if (!hasOne && !ContentCache::ChangesRules() && !HasCopyOfProfile(folder))
        return;
    if (!std::filesystem::exists(folder))
        CopyFiles(HasCopyOfProfile(former) ? former : GetFolders().data, folder);
    UseCopyOfProfile(folder, former);
    if (const std::string address = server.WithBasePath(""); !address.empty())
    {
        if (ProfileStore().FlushAndWait())             // first, so that whatever is named is there, and whole
            SettingsStore().SetText(lastNameKey, name);
        const std::string key = KeyOfServer(folder);
        if (!HasContentOfItsOwn(server))
            SettingsStore().SetText(key, "");          // and no other server's, ever
        else if (!SettingsStore().Has(key))
            SettingsStore().SetText(key, address);
        if (IsOf(address))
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
    return IsAway() && ProfileStore().Has(isToldKey);
}

bool Career::IsOf(const std::string& server)
{
    return SettingsStore().GetText(KeyOfServer(FolderOfCopyInUse())) == server;
}

void Career::NoteTold()
{
    ProfileStore().SetInt(isToldKey, 1);
    ProfileStore().Flush();
}

std::filesystem::path Career::Folder()
{
    return IsAway() ? FolderOfCopyInUse() : GetFolders().data;
}
