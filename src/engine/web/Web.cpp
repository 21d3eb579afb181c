/*
 * Carries requests from the main thread to one worker thread and their answers back in a later
 * frame. Send puts the call into the UnderWay list and its transfer into the worker's queue; the
 * worker hands queued transfers to the connections and runs them. Once a transfer's `finished` is
 * true, RunWebAnswers takes the call off the list, moves the answer into its state and runs the
 * callback. The list has no lock, so it belongs to the main thread.
 */
#include "engine/web/Web.h"
#include "engine/Log.h"
#include "engine/Time.h"
#include "engine/web/Transfer.h"
#include <mutex>
#include <thread>

// What the main thread knows of a request.
struct WebCall::State
{
    std::shared_ptr<Transfer> transfer;
    WebCallback callback;
    WebAnswer answer;
    int sentInFrame = 0;
    bool done = false;
};

namespace
{
// All transfers run side by side on one thread.
class WebThread
{
public:
    WebThread() : m_connections(), m_thread([this] { Work(); }) {}

    ~WebThread()
    {
        // The flag comes before the wake, so the loop sees it as soon as Run returns. Without the
        // wake the join could wait out the rest of Run's second.
        m_ending = true;
        m_connections.Wake();
        m_thread.join();
    }

    void Start(std::shared_ptr<Transfer> transfer)
    {
        {
            std::lock_guard guard(m_lock);
            m_new.push_back(std::move(transfer));
        }
        m_connections.Wake();
    }

    void Wake() { m_connections.Wake(); }

private:
    void Work()
    {
        while (!m_ending)
        {
            std::vector<std::shared_ptr<Transfer>> started;
            {
                std::lock_guard guard(m_lock);
                // The swap keeps the lock short: Add runs without it, and Start on the main thread
                // hardly waits.
                started.swap(m_new);
            }
            for (auto& transfer : started)
                m_connections.Add(std::move(transfer));
            m_connections.Run();
        }
    }

    Connections m_connections;
    std::mutex m_lock;
    std::vector<std::shared_ptr<Transfer>> m_new;
    std::atomic<bool> m_ending = false;
    std::thread m_thread;                    // last: it uses all the others
};

WebThread& Thread()
{
    static WebThread thread;
    return thread;
}

std::vector<std::shared_ptr<WebCall::State>>& UnderWay()
{
    static std::vector<std::shared_ptr<WebCall::State>> calls;
    return calls;
}

void CallBack(const WebCall::State& call, const WebCallback& callback)
{
    // One callback that throws must not cost the other answers of this frame their callbacks, as
    // they have already left the list.
    try
    {
        callback(call.answer);
    }
    catch (const std::exception& error)
    {
        LogError("Exception on the answer from " + WithoutQuery(call.transfer->request.url) + ": " + error.what());
    }
}
}

std::string WebAnswer::Header(std::string_view wanted) const
{
    const auto equal = [](char a, char b) { return std::tolower(static_cast<unsigned char>(a)) == std::tolower(static_cast<unsigned char>(b)); };
    for (const auto& [name, value] : headers)
        if (std::ranges::equal(name, wanted, equal))
            return value;
    return "";
}

bool WebCall::IsDone() const
{
    return !m_state || m_state->done;
}

const WebAnswer* WebCall::operator->() const
{
    // A call without a request counts as done but has no answer, so it throws here too.
    if (!m_state || !m_state->done)
        throw std::logic_error("Use of a web answer that has not arrived");
    return &m_state->answer;
}

void WebCall::Abort() const
{
    if (IsDone())
        return;
    // RunWebAnswers may already have collected this call, and then `done` makes it pass over it.
    // The answer stays as it was constructed, with the result Aborted.
    m_state->done = true;
    m_state->callback = nullptr;
    m_state->transfer->aborted = true;
    std::erase(UnderWay(), m_state);
    Thread().Wake();
}

int64_t WebCall::BytesLoaded() const
{
    return m_state ? m_state->transfer->loaded.load() : 0;
}

int64_t WebCall::BytesTotal() const
{
    return m_state ? m_state->transfer->total.load() : 0;
}

WebCall Send(WebRequest request, WebCallback callback)
{
    auto state = std::make_shared<WebCall::State>();
    state->transfer = std::make_shared<Transfer>(std::move(request));
    state->callback = std::move(callback);
    state->sentInFrame = Time::FrameCount();
    UnderWay().push_back(state);
    Thread().Start(state->transfer);
    return WebCall(state);
}

WebCall SendAndWait(WebRequest request, WebCallback callback)
{
    const WebCall call = Send(std::move(request), std::move(callback));
    // Send has put its call at the end of the list. `call` keeps the transfer alive for this
    // reference.
    const Transfer& transfer = *UnderWay().back()->transfer;
    const auto end = std::chrono::steady_clock::now() + std::chrono::seconds(10);
    while (!transfer.finished && std::chrono::steady_clock::now() < end)
        std::this_thread::sleep_for(std::chrono::microseconds(100));
    return call;
}

void RunWebAnswers()
{
    std::vector<std::shared_ptr<WebCall::State>> arrived;
    std::erase_if(UnderWay(), [&](const std::shared_ptr<WebCall::State>& call)
    {
        if (!call->transfer->finished || call->sentInFrame == Time::FrameCount())
            return false;
        // Callbacks may send or abort, which changes UnderWay, so they run only after the list has
        // been gone through.
        arrived.push_back(call);
        return true;
    });
    for (const auto& call : arrived)
    {
        if (call->done)                      // aborted by a callback just now
            continue;
        call->done = true;
        call->answer = std::move(call->transfer->answer);
        if (const WebCallback callback = std::exchange(call->callback, nullptr))
            CallBack(*call, callback);
    }
}
