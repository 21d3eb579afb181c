/*
 * Every request of the game passes through Carry, which records it in `sent` and looks for a fault
 * that fits its address. Without one the request goes out and its answer may be forged; with one
 * the answer is replaced or held back. Deliver serves the answers that need a delay or have no
 * server behind them.
 */
#include "playtester/Network.h"
#include <algorithm>

void Network::Break(Trouble trouble, std::string addressPart, int times)
{
    m_faults.push_back({trouble, std::move(addressPart), times});
}

int Network::Count(std::string_view addressPart) const
{
    return int(std::ranges::count_if(sent, [&](const WebRequest& request) { return request.url.find(addressPart) != std::string::npos; }));
}

Task Network::Deliver(WebAnswer answer, WebCallback callback, double seconds)
{
    co_await RealSeconds(seconds);
    callback(answer);
}

WebCall Network::Carry(WebRequest request, WebCallback callback)
{
    constexpr size_t mostKept = 1000;
    if (sent.size() == mostKept)
        sent.erase(sent.begin());
    sent.push_back(request);

    // The oldest fitting fault wins, and an empty address part fits every request. One whose count
    // has reached 0 stays in the list but is passed over: after Break(trouble, part, 1) the second
    // such request goes out undisturbed.
    const auto fault = std::ranges::find_if(m_faults, [&](const Fault& candidate)
    {
        return candidate.times > 0 && request.url.find(candidate.addressPart) != std::string::npos;
    });
    if (fault == m_faults.end())
        return SendAndWait(std::move(request), [this, callback](WebAnswer answer)
        {
            if (forge)
                forge(answer.body);
            callback(answer);
        });
    --fault->times;

    WebAnswer instead{.result = WebResult::ConnectionFailed, .error = "The network is down"};
    switch (fault->trouble)
    {
    case Trouble::Slow:
        return SendAndWait(std::move(request), [this, callback](const WebAnswer& answer) { Deliver(answer, callback, slowSeconds); });
    // Both cases still send the request, so the server acts on it.
    case Trouble::CutOff: instead.status = 200; [[fallthrough]];
    case Trouble::AnswerLost: return SendAndWait(std::move(request), [callback, instead](const WebAnswer&) { callback(instead); });
    case Trouble::BusyForLong: Deliver({.result = WebResult::Answered, .status = 503}, callback, slowSeconds); return {};
    case Trouble::Busy: instead = {.result = WebResult::Answered, .status = 503}; break;
    case Trouble::Refused: instead = {.result = WebResult::Answered, .status = 413}; break;
    case Trouble::LoginPage: instead = {.result = WebResult::Answered, .status = 200, .body = "<html>Your room, please</html>"}; break;
    case Trouble::Gone: break;
    }
    Deliver(instead, callback, 0);
    return {};
}
