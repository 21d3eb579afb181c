#pragma once
// The whole game, and what these tests ask of it.
#include "account/Account.h"
#include "account/SyncManager.h"
#include "app/ServerLink.h"
#include "core/Service.h"
#include "economy/money/MoneyManager.h"
#include "economy/player/PlayerManager.h"
#include "engine/ui/controls/Touches.h"
#include "flow/ContextOwner.h"
#include "flow/Game.h"
#include "foundation/CryptUtils.h"
#include "persistence/Persistence.h"
#include "server/GameServer.h"
#include "services/UserProfileSaveData.h"
#include "support/Folder.h"
#include <nlohmann/json.hpp>

struct SyncedPlayer : Game
{
    bool isThere;
    std::string log;
    Subscription logged = Logged().Subscribe([this](LogLevel, std::string_view line) { (log += line) += '\n'; });

    // Has his hand on it, so what changes is his doing. Otherwise it changes by itself, and is no play (SyncManager::Awake).
    explicit SyncedPlayer(DriverOptions options = {}, bool isThere = true) : Game(std::move(options)), isThere(isThere) { Touch(); }

    template<class T>
    static T& Record() { return Service<SaveDataProxy>().Get<T>(); }
    static int experience() { return Service<PlayerManager>().GetCurrentExperience(); }
    static bool isAsked() { return IsOpen("UISyncSelectProgressModalPanel"); }
    static bool isSynced() { return ProfileSync::currentSyncState() == SyncState::AutoSync; }

    void Touch()
    {
        if (isThere)
            Type("rightShift");
    }
    void Restart()
    {
        Game::Restart();
        Touch();
    }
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
        Run(0.2f);
        Touch();
    }
    bool IsPlayable()
    {
        Run(0.2f);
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
    static std::string UploadFromElsewhere(const std::string& profile)                 // returns what lies there now
    {
        const std::string copy = SentFromElsewhere(CloudCopy(), profile);
        Service<ServerLink>().ownServer()->WithDatabase([&](Sql& sql)
        {
            sql.Run("REPLACE INTO copies (account, mark, state) VALUES (1, ?, ?)", CryptUtils::CalcMD5(copy), copy);
        });
        return copy;
    }

    // As another of his computers sends a profile that has grown from that copy. One with a good seal is an old copy, and stays as it is.
    static std::string SentFromElsewhere(const std::string& copy, const std::string& profile)
    {
        using Json = nlohmann::ordered_json;
        constexpr const char* lastPlayed = "SaveData.LastPlayedSaveData";
        const ProfileSeal& seal = Service<SyncManager>().seal;
        Json records = Json::parse(profile, nullptr, false);
        if (seal.IsOn(profile) || records.is_discarded())
            return seal.IsOn(profile) ? profile : seal.Put(profile);
        records.erase("seal");
        Json times = copy.empty() ? Json() : Json::parse(copy)[lastPlayed]["times"];
        const std::string before = times.contains("elsewhere") ? times["elsewhere"] : "0";
        times["elsewhere"] = std::to_string(std::stoll(before) + 1);
        records[lastPlayed] = {{"times", times}, {"__class", lastPlayed}};
        return seal.Put(records.dump());
    }
};
