#pragma once
// Brings the content cache up to date before the game begins, a kind of content after the other:
//
//     const bool hasServerToldTuning = UpdateContent(ShowProgress);
//     LoadTables();
//     LoadTuning();
//     ApplyDownloadedContent(hasServerToldTuning);
//
// A list names the files of one kind, their addresses and digests. Its folder changes as a whole, once every file has come
// and is right; after any failure the lists behind it wait for the next start. What has come stays, also of a file that is not
// whole yet, and the next start goes on from there.
#include "engine/Task.h"
#include <filesystem>
#include <functional>
#include <string>
#include <vector>

struct CDNMetaDataLink
{
    std::string name, url, md5, subPath;               // subPath: of pictures, "/UI/Cars"
    std::string localPath;                             // below the folder of its kind
    bool needUpdate = false;
    bool isLoaded = false;                             // all the same: it waits until its kind is whole
};

enum class AppLandscapeType : int { NoCDN, DEV, TEST, RC, RELEASE, LOCALHOST };   // whose servers the content comes from

class CDNController : public TaskOwner
{
public:
    struct List
    {
        std::string tag, address;                      // the tag is the folder's name
    };

    static constexpr AppLandscapeType currentLandscape = AppLandscapeType::RELEASE;

    CDNController();                                   // of all lists that the game server names; offline the cache stays
    explicit CDNController(std::vector<List> lists);

    static void Reset();                               // from the next start on, only what is built in

    bool isDone() const { return !m_run.IsRunning(); }
    float progress() const;                            // 0 to 1
    bool hasToldTuning() const { return m_hasToldTuning; }     // the server, now: what the cache has of it is up to date
    const std::string& resultException() const { return m_resultException; }   // what went wrong; empty when nothing did

private:
    Task AskServerAndRun();
    Task Run();
    Task Update(List list);
    Task Download(CDNMetaDataLink link, std::filesystem::path part);
    void OnException(const std::string& error);

    std::vector<List> m_lists;
    size_t m_logicStep = 0;
    int m_curDownloadCount = 0;
    std::ptrdiff_t m_missingFiles = 0;                 // of the kind whose turn it is
    double m_secondsForLists = 0, m_secondsForFiles = 0;
    size_t m_bytes = 0;
    bool m_hasToldTuning = false;
    std::string m_resultException;
    Task m_run;
};

// Runs frames until the update is over, and says before each how far it is, 0 to 1; offline, none. Nothing of the game exists
// yet, so nobody holds a record of a table that is about to change. True when the server has told its tuning.
bool UpdateContent(const std::function<void(float share)>& showProgress);
