#pragma once
// The whole game, and what these tests ask of it.
#include "account/Account.h"
#include "account/SeenCopies.h"
#include "app/ServerLink.h"
#include "core/Service.h"
#include "economy/money/MoneyManager.h"
#include "economy/player/PlayerManager.h"
#include "engine/ui/controls/Touches.h"
#include "flow/ContextOwner.h"
#include "flow/Game.h"
#include "persistence/Persistence.h"
#include "server/GameServer.h"
#include "services/UserProfileSaveData.h"
#include "support/Folder.h"

struct SyncedPlayer : Game
{
    std::string log;
    Subscription logged = Logged().Subscribe([this](LogLevel, std::string_view line) { (log += line) += '\n'; });

    explicit SyncedPlayer(DriverOptions options = {}) : Game(std::move(options)) {}

    template<class T>
    static T& Record() { return Service<SaveDataProxy>().Get<T>(); }
    static int experience() { return Service<PlayerManager>().GetCurrentExperience(); }
    static bool isAsked() { return IsOpen("UISyncSelectProgressModalPanel"); }
    static bool isSynced() { return ProfileSync::currentSyncState() == SyncState::AutoSync; }

    void Earn(int points, int coins)                   // less than a level, so that no window comes
    {
        Service<PlayerManager>().AddExperience(points);
        MoneyManager::main().SetSoft(coins);
    }
    void OpenSyncPage()
    {
        ProfileSync::ShowSyncPage(*ContextOwner::current());
        Run(0.3f);
    }
    void AwaitUpload()
    {
        Later(11);
        AwaitDisk();
    }
    void AwaitDisk()                                   // an upload waits for it, and it knows nothing of the driver's clocks
    {
        Run(0.1f);
        ProfileStore().FlushAndWait();
        Run(0.1f);
    }
    bool IsPlayable()
    {
        AwaitDisk();
        return RunUntil([] { return IsOpen("WorldMapState") && !InterfaceLock::IsLocked(); }, 3);
    }

    // Of the game's own server
    static std::string CloudCopy()
    {
        std::string state;
        Service<ServerLink>().ownServer()->WithDatabase([&](Sql& sql)
        {
            if (const auto row = sql.Row("SELECT state FROM copies"))
                state = row->Text(0);
        });
        return state;
    }
    static void UploadFromElsewhere(const std::string& profile)
    {
        Service<ServerLink>().ownServer()->WithDatabase([&](Sql& sql)
        {
            sql.Run("REPLACE INTO copies (account, mark, state) VALUES (1, ?, ?)", SeenCopies::MarkOf(profile), profile);
        });
    }
};
