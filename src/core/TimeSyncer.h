#pragma once
// Keeps the global clock of TimeTracker.h in step with the game server.
// Asks regularly and whenever the player comes back, but never during a race. Each result is a TimeSyncCompleteEvent.
#include "core/Waits.h"
#include "data/tuning/GlobalParams.h"

struct WebAnswer;

class TimeSyncer : public Component
{
public:
    static bool syncAllowed();
    void UpdateState(bool withUI, bool force);         // when the internet is there
    void SyncTime(bool withUI);                        // a new try, in place of one that still runs
    static void SyncTime(const WebAnswer& answer);     // the time that came with an answer to something else

    GlobalParams::AntiCheatParams params = GlobalParams::instance().antiCheat;

private:
    void Awake() override;
    void Start() override { m_rareUpdate = RareUpdate(float(params.updateStateRequestPeriodSeconds)); }
    void Update() override;
    void OnApplicationFocus(bool focused) override;

    Task Try(bool withUI);
    Task LockMenus();
    Task EndTryInTime();
    void AskGameServer();
    bool Sync(const WebAnswer& answer);

    Task m_try, m_watchdog, m_lock;
    int m_tries = 0;
    std::optional<bool> m_hasServerTime;               // nothing while it may still come
    bool m_isAnswered = true;                          // the last question; else the next one locks nothing
    RareUpdate m_rareUpdate{60};
    Subscription m_worldMapEntered, m_purchasesAvailable;
};
