/*
 * Runs a queue of downloads from the frame loop. LoadNext moves idle items into the free
 * connections and starts Run, which steps each of them once a frame: first the request is watched,
 * then a background thread checks and writes the body, and the outcome goes to OnChecked or Retry.
 * Both free the connection and refill it before they raise their signals. Signal handlers may add
 * or remove items, so the code works on copied pointers and looks at the status again after a
 * handler has run.
 */
#include "data/spare/DownloadManager.h"
#include "engine/Resources.h"
#include "engine/Time.h"
#include "foundation/CryptUtils.h"
#include "foundation/spare/Console.h"

namespace
{
const std::string downloadContext = "DownloadManager";

bool IsReady(const auto& future)
{
    // A wait of zero seconds only asks for the state and never holds up the frame.
    return future.wait_for(std::chrono::seconds(0)) == std::future_status::ready;
}
}

std::string Crc32::Get(std::string_view bytes)
{
    return std::to_string(CryptUtils::CalcCRC32(bytes));
}

DownloadManager::Item DownloadManager::Add(const std::string& url, std::filesystem::path target, std::string id, std::string crc)
{
    ++m_itemIndex;
    const size_t scheme = url.find("://");
    if (scheme == 0 || scheme == url.npos || scheme + 3 == url.size())
        throw std::invalid_argument("Not a web address: " + url);
    auto item = std::make_shared<LoadingItem>();
    item->uri = url;
    item->id = id.empty() ? fmt::format("item{}", m_itemIndex) : std::move(id);
    item->m_target = std::move(target);
    item->m_CRC = std::move(crc);
    m_items.push_back(item);
    // While paused, items only gather until StartDowload. In the other states, even after
    // Finished, a new one starts at once if a connection is free.
    if (m_status != LoaderStatus::Paused)
        LoadNext();
    return item;
}

void DownloadManager::StartDowload()
{
    m_status = LoaderStatus::Running;
    LoadNext();
}

// Fills the free connections, in the order of the queue.
void DownloadManager::LoadNext()
{
    for (const Item& item : m_items)
    {
        if (m_connections.size() >= MaxConnections)
            break;
        if (item->status != LoadingItemStatus::Idle)
            continue;
        // Leaving Finished here lets onComplete be raised again for the next batch.
        m_status = LoaderStatus::Running;
        m_connections.push_back(item);
        Load(*item);
        Console::Log("Start downloading: " + item->uri, downloadContext);
    }
    // A run that is still going picks up new connections by itself; a second one would step each
    // item twice a frame.
    if (!m_connections.empty() && !m_run.IsRunning())
        m_run = Run();
}

void DownloadManager::Load(LoadingItem& item)
{
    item.status = LoadingItemStatus::Started;
    // Serves first tries and repeats alike, so the time limit and the byte count start afresh each
    // time.
    item.m_timeoutLeft = LoadingItem::DownloadTimeout;
    item.bytesLoaded = 0;
    item.m_request = Send({.url = item.uri, .timeout = 0, .stallTimeout = 0});
}

Task DownloadManager::Run()
{
    while (!m_connections.empty())
    {
        co_await NextFrame();
        // The future of std::async blocks in its destructor until its thread ends, so abandoned
        // checks are dropped only once they are ready.
        std::erase_if(m_abandoned, [](const auto& check) { return IsReady(check); });
        const std::vector<Item> loading = m_connections;       // handlers may add and remove some
        for (const Item& item : loading)
            if (item->status == LoadingItemStatus::Started)
                Step(item);
    }
}

void DownloadManager::Step(const Item& item)
{
    // During the check the time limit stands still, as it measures only the transfer.
    if (item->m_check.valid())
    {
        if (IsReady(item->m_check))
            OnChecked(item);
        return;
    }
    if (const int64_t loaded = item->m_request.BytesLoaded(); loaded != item->bytesLoaded)
    {
        item->bytesLoaded = loaded;
        item->bytesTotal = item->m_request.BytesTotal();
        item->m_timeoutLeft = LoadingItem::DownloadTimeout;
        // 50 of 200 bytes report 0.25; when the total is unknown, 1 is reported.
        onProgress.Raise(item->bytesTotal < 1 ? 1 : float(loaded) / float(item->bytesTotal));
    }
    if (item->status != LoadingItemStatus::Started)            // a handler has removed it
        return;
    item->m_timeoutLeft -= Time::Delta();
    // The answer is looked at before the time limit, so one that arrives in the last frame still
    // counts.
    if (item->m_request.IsDone())
        OnAnswer(item);
    else if (item->m_timeoutLeft <= 0)
        Retry(item, "timeout");
}

void DownloadManager::OnAnswer(const Item& item)
{
    if (!item->m_request->Succeeded())
        return Retry(item, "data is null!");
    // The thread gets copies and never touches the item, which may be removed or retried
    // meanwhile.
    const auto check = [answer = item->m_request, crc = item->m_CRC, target = item->m_target]
    {
        std::string data = answer->body, error;
        // The checksum is compared as text, so it must be given in decimal: 255 matches "255", not
        // "ff". A mismatch is found before the target is written.
        if (!crc.empty() && Crc32::Get(data) != crc)
            error = "CRC check failed!";
        else if (!target.empty() && !WriteFileWhole(target, data))
            error = "cannot write " + target.string();
        return LoadingItem::Checked{std::move(data), std::move(error)};
    };
    item->m_check = std::async(std::launch::async, check);
}

void DownloadManager::OnChecked(const Item& item)
{
    // get() leaves m_check invalid, which sends Step back to watching the request if a retry
    // follows.
    LoadingItem::Checked checked = item->m_check.get();
    if (!checked.error.empty())
        return Retry(item, checked.error);
    item->data = std::move(checked.data);
    item->status = LoadingItemStatus::Finished;
    std::erase(m_connections, item);
    LoadNext();
    onCompleteItem.Raise(*item);
    if (isAllItemsDone())
        OnAllLoaded();
}

void DownloadManager::Retry(const Item& item, const std::string& error)
{
    Abort(*item);
    // The first and second failures load again, the third ends in Error.
    if (++item->tries < LoadingItem::MaxTries)
        return Load(*item);
    item->status = LoadingItemStatus::Error;
    item->lastError = fmt::format("LoadingItem -> Cannot load item (id={}), all tries failed. Error = {}", item->id, error);
    std::erase(m_connections, item);
    LoadNext();
    Console::LogError(fmt::format("error loading from {} after {} tries. Msg={}", item->uri, item->tries, item->lastError), downloadContext);
    onError.Raise(item->id);
}

void DownloadManager::Abort(LoadingItem& item)
{
    item.m_request.Abort();
    // Letting the future go here would wait for its thread, so it is parked for Run to clear.
    if (item.m_check.valid())
        m_abandoned.push_back(std::move(item.m_check));
}

void DownloadManager::OnAllLoaded()
{
    // Keeps onComplete to one call until LoadNext starts something again.
    if (m_status == LoaderStatus::Finished)
        return;
    m_status = LoaderStatus::Finished;
    onComplete.Raise();
}

// The argument must not refer to an element of m_items or m_connections, because it is still used
// after the erasing. A finished item keeps its status and data for whoever holds it.
void DownloadManager::Remove(const Item& item)
{
    if (std::erase(m_items, item) == 0)
        return;
    std::erase(m_connections, item);
    if (!item->isLoaded())
    {
        Abort(*item);
        item->status = LoadingItemStatus::Stopped;
    }
    if (m_status == LoaderStatus::Running)
        LoadNext();                                            // its place is free
}

bool DownloadManager::Remove(std::string_view id)
{
    const Item item = GetItem(id);
    if (item)
        Remove(item);
    return item != nullptr;
}

void DownloadManager::Stop()
{
    m_status = LoaderStatus::Paused;                           // so that nothing takes the place of what goes
    // Passes a copy, as the reference from back() would dangle once Remove has erased the element.
    while (!m_items.empty())
        Remove(Item(m_items.back()));
}

void DownloadManager::Redownload()
{
    // The count of tries is kept: an item that stopped at 3 goes to 4 on its next failure and is
    // in Error again at once.
    for (const Item& item : m_items)
        if (item->status == LoadingItemStatus::Error)
            item->status = LoadingItemStatus::Idle;
    LoadNext();
}

DownloadManager::Item DownloadManager::GetItem(std::string_view id) const
{
    const auto found = std::ranges::find_if(m_items, [&](const Item& item) { return item->id == id; });
    return found == m_items.end() ? nullptr : *found;
}

bool DownloadManager::isAllItemsDone() const
{
    // True for an empty queue, which agrees with progress() giving 1.
    return std::ranges::all_of(m_items, &LoadingItem::isLoaded, [](const Item& item) -> const LoadingItem& { return *item; });
}

bool DownloadManager::isAllItemsDoneOrError() const
{
    return std::ranges::all_of(m_items, &LoadingItem::isDoneOrError, [](const Item& item) -> const LoadingItem& { return *item; });
}

float DownloadManager::progress() const
{
    if (m_items.empty())
        return 1;
    // Failed items stay in the total, so three finished and one failed give 0.75.
    const auto loaded = std::ranges::count_if(m_items, [](const Item& item) { return item->isLoaded(); });
    return float(loaded) / float(m_items.size());
}
