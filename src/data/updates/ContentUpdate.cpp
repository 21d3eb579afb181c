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
#include "persistence/Protocol.h"
#include <cstdio>
#include <fcntl.h>
#include <set>

DESCRIBE(CDNMetaDataLink, FIELD(name), FIELD(url), FIELD(md5), FIELD(subPath));

namespace
{
namespace fs = std::filesystem;
using Links = std::vector<CDNMetaDataLink>;

constexpr int maxDownloadsSimultaneously = 3;
constexpr double mostSecondsForServer = 5;             // until it has answered at all; else the update waits for the next start
constexpr double mostSecondsForLists = 10, mostSecondsForFiles = 20;    // of waiting for all of them
constexpr size_t mostBytes = 256 << 20;                // of all content
constexpr size_t bytesOfEntry = 4096;                  // that even an empty file takes of the disk
constexpr size_t mostBytesOfList = 4 << 20;            // some ten thousand files
constexpr size_t stepsOfList = 4;                      // list, comparison, downloads, exchange

struct Comparison
{
    Links links;
    bool isUpToDate = true;
    size_t bytes = 0;                                  // of what is there already
};

// Throws what is wrong with the list.
Links ReadLinks(const std::string& tag, const WebAnswer& answer)
{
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
        const std::string folder = tag == "Images" && link.subPath.size() > 1 ? link.subPath.substr(1) + "/" : "";
        const auto path = ContentCache::PathOf(tag, folder + link.name);
        if (!path || path->filename() == "" || path->filename() == "." || link.name.find_first_of("/\\") != std::string::npos)
            throw std::runtime_error(fmt::format("'{:.80}' is no file name", link.subPath + "/" + link.name));
        link.localPath = path->lexically_relative(ContentCache::Folder() / tag).string();
    }
    std::set<std::string> places;                      // each is read and compared once, however often it is listed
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

// `fresh` may have files of an update that ran out of time. Those that are still wanted stay there.
Comparison Compare(Links links, const fs::path& folder, const fs::path& fresh)
{
    Comparison result{std::move(links)};
    std::set<std::string> strays = FilesIn(folder), freshStrays = FilesIn(fresh);
    const auto isIn = [&result](const fs::path& place, const CDNMetaDataLink& link)
    {
        const std::string bytes = ContentCache::Decode(FileUtils::LoadBytesFromFile(place / link.localPath));
        const bool isRight = CryptUtils::CalcMD5(bytes) == link.md5;
        result.bytes += isRight ? bytes.size() + bytesOfEntry : 0;
        return isRight;
    };
    for (CDNMetaDataLink& link : result.links)
    {
        link.needUpdate = !isIn(folder, link);
        link.isLoaded = link.needUpdate && isIn(fresh, link);
        result.isUpToDate &= !link.needUpdate;
        strays.erase(link.localPath);
        if (link.isLoaded)
            freshStrays.erase(link.localPath);
    }
    result.isUpToDate &= strays.empty();
    for (const std::string& stray : freshStrays)
        fs::remove(fresh / stray);
    return result;
}

std::string Store(const CDNMetaDataLink& link, const fs::path& folder, const std::string& bytes)
{
    if (CryptUtils::CalcMD5(bytes) != link.md5)
        return "it came damaged";
    return WriteFileWhole(folder / link.localPath, ContentCache::Encode(bytes)) ? "" : "it cannot be written";
}

// At once, where the file system can do that. Else there is a moment without the old folder, and whoever is interrupted in it
// plays with what is built in until the next update.
void ChangePlaces(const fs::path& folder, const fs::path& fresh)
{
    if (renameat2(AT_FDCWD, fresh.c_str(), AT_FDCWD, folder.c_str(), RENAME_EXCHANGE) == 0)
        return;
    const fs::path old = folder.string() + ".old";
    fs::remove_all(old);
    fs::rename(folder, old);
    fs::rename(fresh, folder);
    fs::rename(old, fresh);
}

// What did not change moves along, then both folders change places.
void Exchange(const Links& links, const fs::path& folder, const fs::path& fresh)
{
    fs::create_directories(fresh);
    for (const CDNMetaDataLink& link : links)
        if (!link.needUpdate && fs::exists(folder / link.localPath))
        {
            fs::create_directories((fresh / link.localPath).parent_path());
            fs::copy_file(folder / link.localPath, fresh / link.localPath, fs::copy_options::overwrite_existing);
        }
    fs::create_directories(folder);
    ChangePlaces(folder, fresh);
    fs::remove_all(fresh);
    if (links.empty())
        fs::remove(folder);
}
}

CDNController::CDNController()
{
    m_run = AskServerAndRun();
}

CDNController::CDNController(std::vector<List> lists) : m_lists(std::move(lists))
{
    m_run = Run();
}

float CDNController::progress() const
{
    return m_lists.empty() ? float(isDone()) : float(m_logicStep) / float(m_lists.size() * stepsOfList);
}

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
        ContentCache::BelongTo(server.NamedServers());
        m_lists = {{"Database", server.cdnMetaDatabasePath},         {"Common", server.cdnMetaCommonPath},
                   {"Stages", server.cdnMetaStagesPath},             {"Images", server.cdnMetaImagesPath},
                   {"Localization", server.cdnMetaLocalizationPath}, {"CarCustomization", server.cdnMetaCarCustomizationPath}};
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
    for (size_t i = 0; i < m_lists.size() && m_resultException.empty(); ++i)
    {
        const Task update = Update(m_lists[i]);
        co_await update;
        m_logicStep = (i + 1) * stepsOfList;
        m_hasToldTuning |= m_lists[i].tag == "Common" && m_resultException.empty();
    }
}

Task CDNController::Update(List list)
{
    const fs::path folder = ContentCache::Folder() / list.tag;
    const fs::path fresh = ContentCache::Folder() / (list.tag + ".new");
    const AwaitedAnswer call;
    Protocol::GetProtocol().SendGetCDNMetaDataContent(list.address, call.Receiver(), call.Receiver());
    const double asked = Time::RealTime(), end = asked + mostSecondsForLists - m_secondsForLists;
    co_await Until([&] { return call.hasArrived() || Time::RealTime() > end; });
    m_secondsForLists += Time::RealTime() - asked;
    ++m_logicStep;
    if (!call.hasArrived())
        co_return OnException("[CDN] The server is slow: the other lists wait for the next start");
    bool ranOutOfTime = false;
    try
    {
        Links links = ReadLinks(list.tag, *call);
        if (links.empty() && !fs::exists(folder) && !fs::exists(fresh))        // as on most starts, which need not wait a frame for a job
            co_return;
        const double began = Time::RealTime();
        const Job<Comparison> comparing = RunJob([links, folder, fresh] { return Compare(links, folder, fresh); });
        const Comparison compared = co_await comparing;
        m_bytes += compared.bytes;
        m_secondsForFiles += Time::RealTime() - began;
        ++m_logicStep;
        if (compared.isUpToDate)
        {
            fs::remove_all(fresh);
            co_return;
        }

        const double begin = Time::RealTime();
        const auto isTooLate = [&] { return m_secondsForFiles + Time::RealTime() - begin > mostSecondsForFiles; };
        for (size_t i = 0; i < compared.links.size() && m_resultException.empty() && !ranOutOfTime; ++i)
        {
            if (compared.links[i].needUpdate && !compared.links[i].isLoaded)
                Download(compared.links[i], fresh);
            co_await Until([&] { return m_curDownloadCount < maxDownloadsSimultaneously || isTooLate(); });
            ranOutOfTime = isTooLate() && i + 1 < compared.links.size();
        }
        co_await Until([&] { return m_curDownloadCount == 0 || isTooLate(); });
        ranOutOfTime |= m_curDownloadCount > 0;
        if (ranOutOfTime)
            OnException("[CDN] The server is slow: the other files wait for the next start");
        m_secondsForFiles += Time::RealTime() - begin;
        ++m_logicStep;
        if (m_resultException.empty())
        {
            const Job<void> exchanging = RunJob([links = compared.links, folder, fresh] { Exchange(links, folder, fresh); });
            co_await exchanging;
        }
    }
    catch (const std::exception& error)
    {
        OnException(fmt::format("CDN[{}/{}] Meta Load Error: {}", Protocol::landscape, list.tag, error.what()));
    }
    std::error_code error;
    if (!ranOutOfTime)
        fs::remove_all(fresh, error);
}

Task CDNController::Download(CDNMetaDataLink link, fs::path folder)
{
    ++m_curDownloadCount;
    const AwaitedAnswer call;
    Protocol::GetProtocol().SendGetCDNMetaDataContent(link.url, call.Receiver(), call.Receiver());
    co_await call.Arrival();
    std::string error = call->Succeeded() ? "" : fmt::format("status {} {}", call->status, call->error);
    m_bytes += call->body.size() + bytesOfEntry;
    if (m_bytes > mostBytes)
        error = "the server's content is larger than it may be";
    if (error.empty())
    {
        const Job<std::string> storing = RunJob([link, folder, bytes = call->body] { return Store(link, folder, bytes); });
        error = co_await storing;
    }
    if (!error.empty())
        OnException(fmt::format("Error loading content for link: {}: {}", link.url.substr(0, link.url.find('?')), error));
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
