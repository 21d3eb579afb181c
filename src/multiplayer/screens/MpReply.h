#pragma once
// Lets a screen's task wait for one of the manager's requests. An answer that comes after the task has ended is dropped.
//
//     const MpReply<RestMpEnterResult> reply;
//     manager.Enter(reply.OnSuccess(), reply.OnFailed());
//     co_await reply.Arrival();
#include "engine/Task.h"
#include "persistence/server/GameErrors.h"

template<class Result>
class MpReply
{
public:
    auto OnSuccess() const { return [outcome = m_outcome](const Result& answer) { outcome->result = answer; }; }
    auto OnFailed() const { return [outcome = m_outcome](const ServerError& failure) { outcome->error = failure; }; }
    auto Arrival() const { return Until([this] { return hasArrived(); }); }

    bool hasArrived() const { return m_outcome->result || m_outcome->error; }
    const std::optional<Result>& result() const { return m_outcome->result; }
    const ServerError& error() const { return m_outcome->error.value(); }      // when there is no result

private:
    struct Outcome
    {
        std::optional<Result> result;
        std::optional<ServerError> error;
    };
    std::shared_ptr<Outcome> m_outcome = std::make_shared<Outcome>();
};

// The dialog for a request that has failed, with the server's code or else the failure's own words.
UIModalWindowContext& ShowMpFailure(const ServerError& error, std::function<void()> onOk = {});
