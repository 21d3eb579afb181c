/*
 * Makes the cached content folders match the server's lists, one list after the other. For each,
 * Update waits for the reply, checks it, has a job compare it with the disk, starts the downloads
 * that are missing and has a job build and swap in the new folder. Downloads report back through
 * the counters of the controller. m_resultException is shared by all steps: once it holds text, no
 * further list, download or exchange begins. Bytes and seconds add up over all lists, so an early
 * list leaves less for those behind it.
 */
#include "data/updates/ContentUpdate.h"
#include "data/GameVersion.h"
#include "data/updates/ContentCache.h"
#include "engine/Loop.h"
#include "engine/Resources.h"
#include "engine/Time.h"
#include "engine/device/Window.h"
#include "engine/jobs/Jobs.h"
#include "engine/web/Web.h"
#include "foundation/CryptUtils.h"
#include "foundation/FileUtils.h"
#include "persistence/Career.h"
#include "persistence/Protocol.h"
#include <set>

DESCRIBE(CDNMetaDataLink, FIELD(name), FIELD(url), FIELD(md5), FIELD(subPath));

namespace
{
namespace fs = std::filesystem;
using Links = std::vector<CDNMetaDataLink>;

constexpr int maxDownloadsSimultaneously = 3;
constexpr double mostSecondsForServer = 5;             // until it has answered at all; else the update waits for the next start
constexpr double mostSecondsForLists = 10, mostSecondsForFiles = 20;    // of waiting for all of them
constexpr size_t mostBytesOfList = 4 << 20;            // some ten thousand files
constexpr size_t stepsOfList = 4;                      // list, comparison, downloads, exchange

struct Comparison
{
    Links links;
    bool isUpToDate = true;
    size_t bytes = 0;                                  // of what is there already
};

// Until its kind is whole a file lies beside it, as it came. The name has its digest: half of an older one is no beginning of this.
std::string NameOfPart(const CDNMetaDataLink& link)
{
    // The digest of path and digest together is a flat name, whatever folders localPath has. When
    // the server changes the file, the name changes too, and Compare removes the old part as a
    // stray.
    return CryptUtils::CalcMD5(link.localPath + " " + link.md5);
}

// Throws what is wrong with the list.
Links ReadLinks(const std::string& tag, const WebAnswer& answer)
{
    // No links, but no failure either: Compare then finds everything in the folder to be stray,
    // and Exchange takes the folder away without putting a new one in its place.
    if (answer.status == 404)                          // taken back: the built-in content is good again
        return {};
    if (!answer.Succeeded())
        throw std::runtime_error(answer.error.empty() ? fmt::format("status {}", answer.status) : answer.error);
    if (answer.body.size() > mostBytesOfList)
        throw std::runtime_error("the list is too long");
    const size_t first = answer.body.find_first_not_of("\xEF\xBB\xBF \t\r\n");
    if (first != std::string::npos && answer.body[first] != '[')       // the reader would pass over it, and see no files
        throw std::runtime_error("the reply is no list");
    Links links;
    std::string error;
    if (!answer.body.empty() && !FromPlainJson(answer.body, links, &error))
        throw std::runtime_error(error);
    for (CDNMetaDataLink& link : links)
    {
        // Only pictures lie in subfolders. The first character of subPath is dropped: "/UI/Cars"
        // with the name "a.png" gives "UI/Cars/a.png".
        const std::string folder = tag == "Images" && link.subPath.size() > 1 ? link.subPath.substr(1) + "/" : "";
        const auto path = ContentCache::PathOf(tag, folder + link.name);
        if (!path || path->filename() == "" || path->filename() == "." || link.name.find_first_of("/\\") != std::string::npos)
            throw std::runtime_error(fmt::format("'{:.80}' is no file name", link.subPath + "/" + link.name));
        // Must be spelled as FilesIn spells it, since Compare strikes it off the strays by this
        // text.
        link.localPath = path->lexically_relative(ContentCache::Folder() / tag).string();
    }
    std::set<std::string> places;                      // each is read and compared once, however often it is listed
    // insert tells whether the place is new, so the first entry for a path stays and later ones
    // are dropped with their digests.
    std::erase_if(links, [&places](const CDNMetaDataLink& link) { return !places.insert(link.localPath).second; });
    return links;
}

std::set<std::string> FilesIn(const fs::path& folder)
{
    std::set<std::string> files;
    std::error_code error;
    for (const auto& file : fs::recursive_directory_iterator(folder, error))
        if (file.is_regular_file(error))
            files.insert(file.path().lexically_relative(folder).string());
    return files;
}

// Runs in a job, on its own copy of the links. Each file ends in one of three cases: right in the
// folder, whole among the parts (needUpdate and isLoaded), or still to load (needUpdate alone).
Comparison Compare(Links links, const fs::path& folder, const fs::path& parts)
{
    Comparison result{std::move(links)};
    std::set<std::string> strays = FilesIn(folder), strayParts = FilesIn(parts);
    for (CDNMetaDataLink& link : result.links)
    {
        // The digest is of the plain content, but the folder holds it encoded. Parts are kept as
        // they came and need no decoding.
        std::string bytes = ContentCache::Decode(FileUtils::LoadBytesFromFile(folder / link.localPath));
        link.needUpdate = CryptUtils::CalcMD5(bytes) != link.md5;
        strays.erase(link.localPath);
        if (link.needUpdate)
        {
            bytes = FileUtils::LoadBytesFromFile(parts / NameOfPart(link));
            link.isLoaded = CryptUtils::CalcMD5(bytes) == link.md5;
            strayParts.erase(NameOfPart(link));
        }
        result.isUpToDate &= !link.needUpdate;
        // For an outdated file this is the size of its part, even of half a one; Download later
        // adds the growth.
        result.bytes += bytes.empty() ? 0 : bytes.size() + ContentCache::bytesOfEntry;
    }
    // A file that is no longer listed is enough to have the folder built anew, even if nothing has
    // to be loaded.
    result.isUpToDate &= strays.empty();
    for (const std::string& stray : strayParts)
        fs::remove(parts / stray);
    return result;
}

// Makes a new folder beside the old one, so that nobody ever plays with half of the new files. Who is interrupted between the two
// renames plays with what is built in until the next update.
void Exchange(const Links& links, const fs::path& folder, const fs::path& parts, const fs::path& fresh)
{
    fs::remove_all(fresh);
    for (const CDNMetaDataLink& link : links)
        if (link.needUpdate)
        {
            // Needs a whole part for each outdated file, which Update makes sure of. A failure
            // here leaves the old folder as it was, since the renames come last.
            if (!WriteFileWhole(fresh / link.localPath, ContentCache::Encode(FileUtils::LoadBytesFromFile(parts / NameOfPart(link)))))
                throw std::runtime_error(fmt::format("{} cannot be written", link.localPath));
        }
        else if (fs::exists(folder / link.localPath))
        {
            // copy_file makes no folders. A copy, not a move, keeps the old folder complete until
            // the renames.
            fs::create_directories((fresh / link.localPath).parent_path());
            fs::copy_file(folder / link.localPath, fresh / link.localPath);
        }
    const fs::path old = folder.string() + ".old";
    fs::remove_all(old);
    if (fs::exists(folder))
        fs::rename(folder, old);
    if (fs::exists(fresh))
        fs::rename(fresh, folder);
    fs::remove_all(old);
}

struct StoppedAtEnd                                    // whoever waits no longer has no use for more of it
{
    Task task;
    ~StoppedAtEnd() { task.Stop(); }
};
}

CDNController::CDNController()
{
    m_run = AskServerAndRun();
}

CDNController::CDNController(std::vector<List> lists) : m_lists(std::move(lists))
{
    m_run = Run();
}

// Each list counts four steps: with six lists, ten steps are two lists and half of the third, 10 /
// 24 or about 0.42. Without lists it jumps from 0 to 1 at the end.
float CDNController::progress() const
{
    return m_lists.empty() ? float(isDone()) : float(m_logicStep) / float(m_lists.size() * stepsOfList);
}

// Only the first error is kept; later ones are just logged. It does not throw, so the caller has
// to leave by itself.
void CDNController::OnException(const std::string& error)
{
    LogWarning(error);                                 // the game goes on with what it has
    if (m_resultException.empty())
        m_resultException = error;
}

void CDNController::Reset()
{
    ContentCache::RemoveAllSaves();
    LogWarning("[CDN] Local cache deleted from persistent path! Relaunch the game!");
}

Task CDNController::AskServerAndRun()
{
    LogInfo(fmt::format("[CDN] Version: {} Landscape: RELEASE", GameVersion::platformAndVersionAsString()));
    Protocol& server = Protocol::GetProtocol();
    const double begin = Time::RealTime();
    while (server.IsConnectingInProgress() && Time::RealTime() - begin < mostSecondsForServer)
        co_await NextFrame();
    if (server.IsOnline())
    {
        ContentCache::host = Career::HostOf(server);
        m_lists = {{"Database", server.cdnMetaDatabasePath},         {"Common", server.cdnMetaCommonPath},
                   {"Stages", server.cdnMetaStagesPath},             {"Localization", server.cdnMetaLocalizationPath},
                   {"CarCustomization", server.cdnMetaCarCustomizationPath}, {"Images", server.cdnMetaImagesPath}};   // the largest last
    }
    else
        m_resultException = "Protocol not initialized or offline";
    const Task run = Run();
    if (run.IsRunning())
        co_await run;
}

Task CDNController::Run()
{
    ContentCache::RemoveOldSaves();
    if (!m_lists.empty() && fs::exists(ContentCache::Folder()))        // first, or to compare all of it could take minutes
    {
        const Job<void> tidying = RunJob(ContentCache::MakeRoom);
        co_await tidying;
    }
    for (size_t i = 0; i < m_lists.size() && m_resultException.empty(); ++i)
    {
        const Task update = Update(m_lists[i]);
        co_await update;
        // Set and not added to, because Update may leave after its first step.
        m_logicStep = (i + 1) * stepsOfList;
        // Stays true when a later list fails, and false when Common or one before it does.
        m_hasToldTuning |= m_lists[i].tag == "Common" && m_resultException.empty();
    }
}

Task CDNController::Update(List list)
{
    const fs::path folder = ContentCache::Folder() / list.tag, parts = folder.string() + ".parts", fresh = folder.string() + ".new";
    const AwaitedAnswer call;
    Protocol::GetProtocol().GetCDNMetaFile(list.address, call.Receiver(), call.Receiver());
    // The limit is for all lists together: if the earlier ones took 4 seconds, this one has 6.
    const double asked = Time::RealTime(), end = asked + mostSecondsForLists - m_secondsForLists;
    co_await Until([&] { return call.hasArrived() || Time::RealTime() > end; });
    m_secondsForLists += Time::RealTime() - asked;
    ++m_logicStep;
    if (!call.hasArrived())
        co_return OnException("[CDN] The server is slow: the other lists wait for the next start");
    try
    {
        Links links = ReadLinks(list.tag, *call);
        if (links.empty() && !fs::exists(folder) && !fs::exists(parts))        // as on most starts, which need not wait a frame for a job
            co_return;
        // The clock starts before the comparison, so its time counts against the 20 seconds too.
        const double began = Time::RealTime(), endOfFiles = began + mostSecondsForFiles - m_secondsForFiles;
        const Job<Comparison> comparing = RunJob([links, folder, parts] { return Compare(links, folder, parts); });
        const Comparison compared = co_await comparing;
        m_bytes += compared.bytes;
        ++m_logicStep;

        const auto isMissing = [](const CDNMetaDataLink& link) { return link.needUpdate && !link.isLoaded; };
        // Download counts this down for each file that proves right, so 0 later means that all
        // parts are whole.
        m_missingFiles = std::ranges::count_if(compared.links, isMissing);
        if (m_missingFiles > 0)
            fs::create_directories(parts);
        for (const CDNMetaDataLink& link : compared.links)
        {
            if (!isMissing(link))
                continue;
            if (m_bytes > ContentCache::mostBytesOfAll)
                OnException("[CDN] The server's content is larger than it may be");
            // Leaves only the loop: downloads already running are still waited for below.
            if (!m_resultException.empty() || Time::RealTime() > endOfFiles)
                break;
            // Not awaited, so that others can start beside it. It raises m_curDownloadCount before
            // it first waits, which the next line relies on.
            Download(link, parts / NameOfPart(link));
            co_await Until([&] { return m_curDownloadCount < maxDownloadsSimultaneously || Time::RealTime() > endOfFiles; });
        }
        co_await Until([&] { return m_curDownloadCount == 0 || Time::RealTime() > endOfFiles; });
        m_secondsForFiles += Time::RealTime() - began;
        ++m_logicStep;
        // Without an error, files can only be missing because the time ran out.
        if (m_missingFiles > 0 && m_resultException.empty())
            OnException("[CDN] The server is slow: the rest of the files waits for the next start");
        if (m_resultException.empty() && !compared.isUpToDate)
        {
            const Job<void> exchanging = RunJob([links = compared.links, folder, parts, fresh] { Exchange(links, folder, parts, fresh); });
            co_await exchanging;
        }
        // After an error the parts stay, and the next start continues them.
        if (m_resultException.empty())
            fs::remove_all(parts);
    }
    catch (const std::exception& error)
    {
        OnException(fmt::format("CDN[{}/{}] Meta Load Error: {}", Protocol::landscape, list.tag, error.what()));
    }
    // Outside the try block, so the removal takes an error code instead of throwing.
    std::error_code error;
    fs::remove_all(fresh, error);
}

// Takes copies, since the path given to it is a temporary and the coroutine outlives the call.
Task CDNController::Download(CDNMetaDataLink link, fs::path part)
{
    ++m_curDownloadCount;
    // Compare has already counted this much. A part that grows from 300 to 1000 bytes adds 700 and
    // the entry.
    const size_t sizeBefore = FileUtils::SizeOf(part);
    const AwaitedAnswer call;
    const StoppedAtEnd loading{Protocol::GetProtocol().SendGetCDNMetaDataContent(link.url, part, call.Receiver())};
    co_await call.Arrival();
    m_bytes += FileUtils::SizeOf(part) - sizeBefore + ContentCache::bytesOfEntry;
    std::string error;
    constexpr int nothingBehind = 416;                 // what is here is as long as the file, or longer
    // 416 goes on to the digest. If that is wrong the part is deleted, or the next start would ask
    // behind its end again.
    if (!call->Succeeded() && call->status != nothingBehind)
        error = fmt::format("status {} {}", call->status, call->error);
    else
    {
        const Job<std::string> reading = RunJob([part] { return CryptUtils::CalcMD5(FileUtils::LoadBytesFromFile(part)); });
        const std::string md5 = co_await reading;
        if (md5 != link.md5)
        {
            error = "it came damaged";
            FileUtils::Delete(part);
        }
    }
    if (error.empty())
        --m_missingFiles;
    else
        OnException(fmt::format("Error loading content for link: {}: {}", link.url.substr(0, link.url.find('?')), error));
    // Comes last: when Update sees 0, the error and m_missingFiles are already set.
    --m_curDownloadCount;
}

bool UpdateContent(const std::function<void(float share)>& showProgress)
{
    const CDNController update;
    while (!update.isDone() && !QuitRequested())
    {
        showProgress(update.progress());
        RunFrame();
    }
    return update.hasToldTuning();
}
