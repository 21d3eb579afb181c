/*
 * Finds and decodes downloaded files, and puts them in the place of built-in content. The
 * CDNManager types turn resource paths into names within the folder of a kind; ContentCache::Read
 * resolves such a name, decrypts and unpacks the file, while the texts are gathered by walking
 * their folder. ApplyDownloadedContent overwrites the tables, takes back those with a fault or a
 * broken reference, then applies tuning and texts and hands out GetImage. The shared host picks
 * the folder, so it must be set before anything is read.
 */
#include "data/updates/ContentCache.h"
#include "data/BuiltIn.h"
#include "data/GameVersion.h"
#include "data/References.h"
#include "data/records/StoryRecords.h"
#include "data/tuning/GlobalParams.h"
#include "data/tuning/Tuning.h"
#include "data/updates/ContentChecks.h"
#include "engine/Resources.h"
#include "engine/render/Texture.h"
#include "foundation/CryptUtils.h"
#include "foundation/FileUtils.h"
#include "foundation/Lzf.h"
#include <regex>

namespace
{
constexpr int cryptoKey = 0x52AC1E;

std::filesystem::path Root()
{
    return GetFolders().data / "config";
}

std::string Replaced(std::string_view text, std::string_view from, std::string_view to)
{
    // The search goes on behind what was put in, so a replacement that contains `from` is not
    // replaced again. `from` must not be empty: it would be found at each place and the loop would
    // not end.
    std::string result(text);
    for (size_t at = result.find(from); at != result.npos; at = result.find(from, at + to.size()))
        result.replace(at, from.size(), to);
    return result;
}
}

static std::filesystem::path FolderOfVersion()
{
    return Root() / GameVersion::versionAsString();
}

std::filesystem::path ContentCache::Folder()
{
    // The hash gives a host a plain folder name, even where the host has characters such as a
    // colon or a slash.
    return FolderOfVersion() / CryptUtils::CalcMD5(host);
}

std::optional<std::filesystem::path> ContentCache::PathOf(std::string_view tag, std::string_view name)
{
    // The extension goes first, because cutting it can itself make a step upwards, which
    // ResolvePath must still get to see. Files in the cache therefore have no extension:
    // "Icons/car.png" is looked up as "Icons/car".
    return ResolvePath(Folder() / tag, std::filesystem::path(name).replace_extension().string());   // "...x" becomes ".."
}

std::string ContentCache::Read(std::string_view tag, std::string_view name)
{
    const std::optional<std::filesystem::path> path = PathOf(tag, name);
    return path ? Decode(FileUtils::LoadBytesFromFile(*path)) : "";
}

std::string ContentCache::Encode(std::string_view bytes)
{
    // Packed before it is encrypted, since encrypted bytes hardly shrink any more. Decode undoes
    // the two steps in the opposite order, with the same key; a change to one needs the same
    // change in the other.
    return CryptUtils::EncryptToBytes(LzfCompress(bytes), cryptoKey);
}

std::string ContentCache::Decode(std::string_view bytes)
{
    const std::optional<std::string> decoded = LzfDecompress(CryptUtils::DecryptToBytes(bytes, cryptoKey), MostBytes);
    if (!decoded)
        LogWarning("Error CLZF2 Decompress. Message: a file in the cache is damaged; the next update brings it again");
    return decoded.value_or("");
}

// Who closes his server for a while says so in its tuning, and changes no rule by that.
static bool OnlyTurnsSwitches(const std::string& tuning)
{
    // The \2 makes the closing tag repeat the opening name. One number, or a second group beside
    // remoteControl, and the text no longer matches. The size is tested before the match because
    // std::regex may recurse deeper with the length of a text.
    static const std::regex switches(R"(\s*<GlobalParams>\s*<remoteControl>\s*(<(\w+)>(true|false)</\2>\s*)*</remoteControl>\s*</GlobalParams>\s*)");
    return tuning.size() < 2000 && std::regex_match(tuning, switches);
}

bool ContentCache::ChangesRules()
{
    // A kind without a folder only sets this error and gives an empty walk, so it counts as having
    // no files. The one file that may be there without changing rules is GlobalParams, and that
    // only while it does nothing but turn switches.
    std::error_code missing;
    for (const std::string_view tag : kinds)
        for (const auto& file : std::filesystem::directory_iterator(Folder() / tag, missing))
            if (file.path() != Folder() / "Common/GlobalParams" || !OnlyTurnsSwitches(CDNManagerCommon::GetCommonAsString("DB/GlobalParams")))
                return true;
    return false;
}

void ContentCache::RemoveOldSaves()
{
    if (std::filesystem::exists(Root()))
        FileUtils::ClearDirectory(Root(), FolderOfVersion());
}

static size_t BytesIn(const std::filesystem::path& folder)
{
    // Folders and files count bytesOfEntry each, files their size on top: one file of 10,000 bytes
    // makes 14,096. So a great many tiny files reach the limit too.
    size_t bytes = 0;
    std::error_code error;
    for (const auto& file : std::filesystem::recursive_directory_iterator(folder, error))
        bytes += ContentCache::bytesOfEntry + (file.is_regular_file(error) ? file.file_size(error) : 0);
    return bytes;
}

void ContentCache::MakeRoom()
{
    std::error_code error;
    // Marks this host as visited just now, which sorts its folder to the front below and so keeps
    // it from being counted behind the others.
    std::filesystem::last_write_time(Folder(), std::filesystem::file_time_type::clock::now(), error);
    std::multimap<std::filesystem::file_time_type, std::filesystem::path, std::greater<>> folders;
    for (const auto& folder : std::filesystem::directory_iterator(FolderOfVersion(), error))
        folders.emplace(folder.last_write_time(error), folder.path());
    // The sum runs from the newest folder to the oldest and keeps the bytes of deleted ones, so
    // once it is past the limit the older ones of other hosts go as well. With three folders of
    // 100 MB the third brings it to 300, above 256, and is deleted. The folder in use may reach
    // 512 MB.
    size_t bytes = 0;
    for (const auto& [visited, folder] : folders)
        if ((bytes += BytesIn(folder)) > (folder == Folder() ? mostBytesOfOne : mostBytesOfAll))
            FileUtils::DeleteDirectory(folder);
}

void ContentCache::RemoveAllSaves()
{
    FileUtils::DeleteDirectory(Root());
}

std::string CDNManagerCommon::GetCommonAsString(std::string_view resourcesPath)
{
    return ContentCache::Read("Common", Replaced(resourcesPath, "DB/", ""));
}

std::string CDNManagerStages::GetAsTextByResourcePath(std::string_view resourcesPath)
{
    // The folder of roads is flat: "Roads/Old Town" is looked up as "Roads_Old_Town".
    return ContentCache::Read("Stages", Replaced(Replaced(resourcesPath, "/", "_"), " ", "_"));
}

// Those that somebody shows just now, each once.
static std::map<std::string, std::weak_ptr<const Sprite>>& ShownImages()
{
    // The map is never destroyed, so it can still be used while the program shuts down. Its
    // pointers are weak, so a picture goes when its last holder lets go of it.
    static auto& images = *new std::map<std::string, std::weak_ptr<const Sprite>>;
    return images;
}

SpriteRef CDNManagerImages::GetImage(const std::string& fileName)
{
    // Counts what is on show while it looks for the name; a picture already shown is shared and
    // costs nothing more. Sixteen pictures of 2048 by 2048 make up mostPixels exactly, so a
    // seventeenth gets null and is not even read from the disk.
    int64_t pixels = 0;
    std::erase_if(ShownImages(), [](const auto& entry) { return entry.second.expired(); });
    for (const auto& [name, image] : ShownImages())
    {
        const SpriteRef shown = image.lock();
        if (name == fileName)
            return shown;
        pixels += int64_t(shown->texture->width()) * shown->texture->height();
    }
    const std::string file = pixels < mostPixels ? ContentCache::Read("Images", fileName) : "";
    if (file.empty())
        return nullptr;
    const std::optional<Picture> picture = DecodePicture(file, largestSide);
    if (!picture)
    {
        // A damaged picture is not remembered, so each request decodes it again; LogOnce keeps
        // that from filling the log.
        LogOnce(LogLevel::Error, fmt::format("The downloaded picture {:.80} is damaged, or has more than {} pixels on a side", fileName, largestSide));
        return nullptr;
    }
    const TextureOptions options{.filter = TextureFilter::Trilinear, .mipmaps = true};   // most are shown smaller than they are
    const auto sprite = std::make_shared<const Sprite>(Sprite{
        .name = fileName,
        .texture = std::make_shared<Texture>(picture->width, picture->height, options, std::as_bytes(std::span(picture->pixels))),
        .part = Rect(0, 0, picture->width, picture->height),
    });
    ShownImages()[fileName] = sprite;
    return sprite;
}

// The others stay in force.
static void LeaveOutFaulty(LanguageList& list, std::string_view file, const std::string& name, int& faults)
{
    // `faults` is counted by the caller across its files, so this is the limit for them together.
    // Faulty texts beyond it are still left out, but silently.
    constexpr int mostLogged = 20;
    // The place of the item goes to LineOf as the row, since the same key may stand in several
    // items.
    for (LanguageItem& item : list.items)
        std::erase_if(item.keyValuePairs, [&](const PlainKeyValuePair& text)
        {
            const std::optional<std::string> fault = FaultOf(&text, *TypeOf<PlainKeyValuePair>());
            if (fault && ++faults <= mostLogged)
                LogError(fmt::format("In {}, line {}, {:.80} is left out: {}", name, LineOf(text.key, file, int(&item - list.items.data())),
                                     item.tag, *fault));
            return fault.has_value();
        });
}

bool CDNManagerLocalization::IsOfGameAlone(const std::string& tag)
{
    // Read once, at the first call. Only the tags are used, not the English texts behind them.
    static const auto& texts = []() -> auto&
    {
        auto& ofAccount = *new std::map<std::string, std::string>;
        FromPlainJson(ReadResource("Texts/EN/account", {".json"}).value_or(""), ofAccount);
        return ofAccount;
    }();
    return texts.contains(tag);
}

std::vector<LanguageList> CDNManagerLocalization::GetLanguageLists()
{
    std::vector<std::filesystem::path> files;
    std::error_code error;
    for (const auto& file : std::filesystem::directory_iterator(ContentCache::Folder() / "Localization", error))
        files.push_back(file.path());
    // A directory is walked in no fixed order. Sorting makes the order of the lists, and which
    // files still fit under the limit, the same each time.
    std::ranges::sort(files);

    std::vector<LanguageList> lists;
    size_t bytes = 0;
    int faults = 0;
    for (const std::filesystem::path& file : files)
    {
        LanguageList list;
        std::string error;
        const std::string text = ContentCache::Decode(FileUtils::LoadBytesFromFile(file)), name = "Localization/" + file.filename().string();
        if ((bytes += text.size()) > ContentCache::MostBytes)          // in memory they take many times that
        {
            LogError(fmt::format("{} and all behind it are left out: texts may have {} MB together", name, ContentCache::MostBytes >> 20));
            break;
        }
        // A damaged file has decoded to an empty text and been logged by Decode; it adds an empty
        // list here without a second message.
        if (!text.empty() && !FromPlainJson(text, list, &error))
        {
            LogError(fmt::format("{} cannot be read: {}", name, error));
            continue;
        }
        LeaveOutFaulty(list, text, name, faults);
        // Must come after LeaveOutFaulty, which takes an item's index for its row in the file;
        // items erased earlier would shift the lines it logs.
        std::erase_if(list.items, [](const LanguageItem& item) { return IsOfGameAlone(item.tag); });
        lists.push_back(std::move(list));
    }
    return lists;
}

std::string CDNManagerCarCustomization::GetConfig(std::string_view prefabName)
{
    return ContentCache::Read("CarCustomization", prefabName);
}

// Nobody holds a record yet.
static void RefuseDownloadedTable(ISchema& table, std::string_view fault)
{
    // The table may already hold the refused rows, so the built-in ones have to be read over them.
    LogError(fmt::format("Database/{} cannot be used, the built-in table stays: {}", table.RecordType().name, fault));
    ReadBuiltIn(table);
}

// True when a downloaded table has taken its place.
static bool ApplyDownloadedTable(ISchema& table)
{
    const std::string text = ContentCache::Read("Database", table.RecordType().name);
    if (text.empty())
        return false;
    // Taken before Overwrite, while Count still tells the rows from before: 10 rows allow 50, 40
    // rows allow 120.
    const int most = std::max(50, 3 * table.Count());          // some screens show a card and a picture for each
    std::string error;
    std::optional<std::string> fault = table.Overwrite(text, error) ? FaultOf(table, text) : error;
    if (!fault && table.Count() > most)
        fault = fmt::format("it has {} rows, and may have {}", table.Count(), most);
    if (fault)
        RefuseDownloadedTable(table, *fault);
    return !fault;
}

// Of a reference that leads nowhere the table that makes it goes, or, where that is built in, the one that lost the record.
// This may break further references, so the search begins again.
static void RefuseTablesThatDoNotFit(std::vector<ISchema*> downloaded)
{
    while (!downloaded.empty())
    {
        const std::vector<BrokenReference> broken = FindBrokenReferences();
        if (broken.empty())
            return;
        auto culprit = std::ranges::find(downloaded, broken[0].from);
        if (culprit == downloaded.end())
            culprit = std::ranges::find(downloaded, broken[0].to);
        if (culprit == downloaded.end())
            return;                                    // the built-in tables themselves were edited
        const BrokenReference& first = broken[0];
        // The row belongs to the table that makes the reference. When the other table is the one
        // refused, its text would give a wrong line, so none is told.
        const std::string text = *culprit == first.from ? ContentCache::Read("Database", first.from->RecordType().name) : "";
        RefuseDownloadedTable(**culprit, text.empty() ? first.text : fmt::format("in line {} {}", LineOf("m_id", text, first.row), first.text));
        downloaded.erase(culprit);
    }
}

void ApplyDownloadedContent(bool hasServerToldTuning)
{
    // A scene may take the player by the hand and close all other ways, so scenes and lessons are always the game's own.
    std::vector<ISchema*> downloaded;
    for (ISchema* table : AllTables())
        if (table != &TableOf<GameStoryHintMeta>() && ApplyDownloadedTable(*table))
            downloaded.push_back(table);
    // Waits until the tables have all been read, since a reference may lead into one that comes
    // later in the loop. This way two new tables can refer to each other.
    RefuseTablesThatDoNotFit(std::move(downloaded));
    ApplyTuning(CDNManagerCommon::GetCommonAsString("DB/CarTuning"), CDNManagerCommon::GetCommonAsString("DB/GlobalParams"));
    // Has to follow ApplyTuning, which replaces GlobalParams::current as a whole and would undo
    // it.
    GlobalParams::current.tutorialParams = BuiltInTuning().tutorialParams;
    if (!hasServerToldTuning)
        GlobalParams::current.remoteControl = BuiltInTuning().remoteControl;
    LocDB::Instance().ApplyLanguageList(CDNManagerLocalization::GetLanguageLists());
    ResourcesUtils::downloadedPicture = CDNManagerImages::GetImage;
}
