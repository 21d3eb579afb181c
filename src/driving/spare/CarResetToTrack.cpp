/*
 * Lets a caller have an action run some time after the car is reset for given reasons. Resets
 * arrive through ResetEvent, while lying upside down is polled after each update of the car.
 */
#include "driving/CarResetToTrack.h"
#include "core/Waits.h"
#include "core/spare/TimeController.h"

void CarResetToTrack::AddResetInfo(std::function<void()> action, float delay, std::initializer_list<ResetType> types)
{
    static constexpr auto run = [](CarResetToTrack& self, ResetType reason)
    {
        const auto info = std::ranges::find(self.m_resetInfos, reason, &ResetInfo::type);
        // The exchange marks the entry as used, so a state that is reported at every update starts
        // its delayed action only once while the mark stands.
        if (info != self.m_resetInfos.end() && !std::exchange(info->actionCalled, true))
            CoroutineUtilities::CallAfterSeconds(TimeController::Tasks(), info->delay, info->action);
    };
    for (const ResetType type : types)
    {
        m_resetInfos.push_back({type, action, delay});
        if (type == ResetType::Stand)
            m_standDelay = delay;
    }
    // Each call replaces both subscriptions. Entries of earlier calls are still served, because
    // run searches the whole list.
    m_infoReset = ResetEvent.Subscribe([this](ResetType reason) { run(*this, reason); });
    m_infoUpsideDown = m_baseCar->PostUpdateEvent.Subscribe([this]
    {
        if (m_upsideDown)                              // not only once it is put back
            run(*this, ResetType::UpsideDown);
    });
}
