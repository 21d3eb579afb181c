#pragma once
// Downloads a queue of files: ten at a time, three tries each, checked and then written.
//
//     m_downloads.Add(url, folder / "cars.json", "", checksum);
//     m_downloads.StartDowload();
//     co_await Until([this] { return m_downloads.isAllItemsDoneOrError(); });
#include "engine/Signal.h"
#include "engine/Task.h"
#include "engine/web/Web.h"
#include <future>

struct Crc32
{
    static std::string Get(std::string_view bytes);      // the CRC-32 as an unsigned decimal number
};

enum class LoadingItemStatus
{
    Idle,
    Started,
    Finished,
    Stopped,
    Error,
};

struct LoadingItem
{
    static constexpr int MaxTries = 3;
    static constexpr float DownloadTimeout = 60;         // seconds of game time without progress

    std::string uri, id;
    std::string tag;                                     // for the owner
    LoadingItemStatus status = LoadingItemStatus::Idle;
    int tries = 0;                                       // failed ones
    int64_t bytesLoaded = 0, bytesTotal = 0;
    std::string data;                                    // once it is finished
    std::string lastError;

    bool isLoaded() const { return status == LoadingItemStatus::Finished; }
    bool isDoneOrError() const { return isLoaded() || status == LoadingItemStatus::Error; }

private:
    friend class DownloadManager;
    struct Checked
    {
        std::string data, error;
    };

    std::filesystem::path m_target;
    std::string m_CRC;
    float m_timeoutLeft = 0;
    WebCall m_request;
    std::future<Checked> m_check;                        // of what has come, and the writing of it
};

class DownloadManager : public TaskOwner
{
public:
    using Item = std::shared_ptr<LoadingItem>;
    enum class LoaderStatus
    {
        Paused,
        Running,
        Finished,
    };
    static constexpr size_t MaxConnections = 10;

    DownloadManager() = default;
    DownloadManager(const DownloadManager&) = delete;
    ~DownloadManager() { Stop(); }

    Signal<> onComplete;                                 // every item has finished
    Signal<float> onProgress;                            // of one item, 0 to 1
    Signal<const std::string&> onError;                  // the id of an item that failed for good
    Signal<LoadingItem&> onCompleteItem;

    // Without a target the body stays in memory only; without a checksum any body is good. Throws for what is no address.
    Item Add(const std::string& url, std::filesystem::path target = {}, std::string id = "", std::string crc = "");
    void StartDowload();
    void Remove(const Item& item);
    bool Remove(std::string_view id);                    // false when there is none
    void Stop();                                         // drops all
    void Redownload();                                   // gives what has failed one more try

    Item GetItem(std::string_view id) const;
    const std::vector<Item>& items() const { return m_items; }
    LoaderStatus status() const { return m_status; }
    bool isAllItemsDone() const;
    bool isAllItemsDoneOrError() const;
    float progress() const;                              // share of the finished items

private:
    Task Run();
    void Step(const Item& item);
    void LoadNext();
    void Load(LoadingItem& item);
    void Abort(LoadingItem& item);
    void OnAnswer(const Item& item);
    void OnChecked(const Item& item);
    void Finish(const Item& item);
    void Retry(const Item& item, const std::string& error);
    void OnAllLoaded();

    std::vector<Item> m_items, m_connections;
    std::vector<std::future<LoadingItem::Checked>> m_abandoned;   // end by themselves; waiting for them would cost frames
    LoaderStatus m_status = LoaderStatus::Paused;
    int m_itemIndex = 0;
    Task m_run;
};
