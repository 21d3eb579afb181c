/*
 * Takes a test player to a server with edited tables and measures what he owns, so that a test can
 * compare before and after. Serve writes a table into the content folder, and the next Restart
 * goes to the server if that folder exists, or to none if it does not. Tables must therefore be
 * served before the Restart that is to use them. BecomeRich gives the player something to lose;
 * Belongings reads the saved profile, while Wealth asks the running services.
 */
#pragma once
// A player at home who looks in at another server as long as that one serves content of its own, and what he must not lose there.
#include "campaign/screens/MapSamples.h"
#include "campaign/StageUtils.h"
#include "data/texts/LocDB.h"
#include "economy/Customer.h"
#include "economy/cars/CarServiceManager.h"
#include "economy/fuel/FuelService.h"
#include "economy/player/PlayerManager.h"
#include "economy/upgrades/UpgradeService.h"
#include "engine/Resources.h"
#include "flow/UIModalWindowContext.h"
#include "persistence/Career.h"
#include "race/modes/FreeRace.h"
#include "raceui/RaceStates.h"
#include "store/SalesSaveData.h"
#include "store/Store.h"
#include "store/VIPStateSaveData.h"
#include "support/Folder.h"
#include "support/ServerProgram.h"
#include <nlohmann/json.hpp>

struct VisitedServer                                   // both are there before the game
{
    // Members are built in the order they are declared, and the server needs the path of
    // serverData.
    TemporaryFolder data, serverData;
    ServerProgram server{serverData.path};
};

// VisitedServer is the first base, so its folders exist when Customer is given data.path, and go
// only after Customer has been destroyed.
struct Visitor : VisitedServer, Customer
{
    using Json = nlohmann::json;
    using Rows = std::vector<Json>;

    static constexpr int paidMechanic = 3;

    Visitor() : Customer({.data = data.path, .autopilot = true, .updatesContent = true}) { s_content = serverData / "content"; }

    static std::filesystem::path content() { return s_content; }

    void Restart(double secondsAway = 0, const std::function<void()>& whileAway = {})
    {
        bool isAway = false;
        Customer::Restart(secondsAway, [&]
        {
            // Runs before the folder is looked for, so a caller can serve or remove content here
            // and change where this very start leads.
            if (whileAway)
                whileAway();
            isAway = std::filesystem::exists(content());
            SetServer(isAway ? server.address() : "");
        });
        // The flag is set only by a restart that leads away, because a restart at home returns
        // before the exchange. The notice below is thus awaited on the first visit alone, and if
        // it does not come the test goes on.
        if (!isAway || std::exchange(m_hasBeenAway, true))
            return;
        if (RunUntil([] { return Says("UIModalWindowContext/title", LocDB::Get("#profile_apart_title")); }, 2))
            Press("UIModalWindowContext/ok");
        Career::NoteTold();                            // also where it has not opened yet
    }

    static void Serve(const std::string& table, const std::function<void(Rows&)>& edit, const std::filesystem::path& folder = content())
    {
        // The edit starts from the game's own table and not from what was served earlier, so a
        // second Serve of the same table replaces the first edit. The last two arguments let
        // parsing throw on errors and skip comments.
        Json file = Json::parse(ReadResource("DB/" + table, {".json"}).value(), nullptr, true, true);
        Rows rows = file["m_database"];
        edit(rows);
        REQUIRE(WriteFileWhole(folder / "Database" / (table + ".json"), Json{{"m_database", rows}}.dump()));
    }

    void LookAround()
    {
        Press("garage");
        Run(2);
        GoBack();
    }

    void CloseRewards()
    {
        // Time passes before each look, since another reward may open once one is closed.
        for (Run(1); IsOpen("UIRewardContext"); Run(1))
            Press("UIRewardContext/ok", MenuDevice::Keys);
    }

    bool DriveFreeRace(float seconds)                  // and whether a ghost drives along
    {
        for (const char* widget : {"freeRaces", "freeRace0", "start"})
            Press(widget);
        REQUIRE(RunUntil<RacePlayState>(20));
        // Noted at the start of the race, because the race is gone by the time this returns.
        const bool hasGhost = FreeRace::instance()->ghostCar();
        Run(seconds);
        Type("escape");
        Press("exit");
        Restart();
        Run(1);
        return hasGhost;
    }

    // What is paid for, won or collected, as it is saved.
    static Json Belongings()
    {
        const Json profile = Json::parse(Service<SaveDataProxy>().saveDataManager->GetCurrentJsonProfile());
        Json belongings;
        for (const char* record : {"Money", "Experience", "Inventory", "ContainerState", "CarMechanic", "PlayerCars", "FuelState", "FreeRace",
                                   "UnlockedStages", "ChapterCompletion", "VIPState", "CarCustomization", "IapStore"})
            belongings[record] = profile.at(fmt::format("SaveData.{}SaveData", record));
        return belongings;
    }

private:
    static inline std::filesystem::path s_content;
    bool m_hasBeenAway = false;
};

inline void BecomeRich()
{
    // These two set the sums and do not add, so they come before the steps that may give more.
    MoneyManager::main().SetSoft(500'000);
    MoneyManager::main().SetHard(300);
    Service<PlayerManager>().AddExperience(9000);
    VIPService::OnPurchaseVIP(*PurchaseService::FindStoreItem("racing.vip_bronze_30"));
    CarServiceManager::TrySetCarPurchased(Customer::bandit, true);
    Service<UpgradeService>().InstallAllUpgradeForCar(Customer::bandit);
    for (const char* item : {"booster_rpm", "car_drawing_6", "container_12"})
        Customer::Give(item, 3);
    WinSampleStages(20);
}

// What may only grow on a visit.
inline std::map<std::string, int64_t> Wealth()
{
    // Every value is arranged so that more is better, which allows one comparison for all keys.
    std::map<std::string, int64_t> wealth{
        {"coins", MoneyManager::main().totalSoft()},
        {"gold", MoneyManager::main().totalHard()},
        {"experience", Service<PlayerManager>().GetCurrentExperience()},
        {"fuel", Service<FuelService>().currentFuel()},
    };
    int64_t secondsOfVIP = VIPService::remainingVIPTime();
    const std::vector<VIPLevelState>& levels = Record<VIPStateSaveData>().vipStatuses;
    // The last level adds no saved time, as remainingVIPTime stands for it, unless it is
    // permanent. A permanent one adds INT32_MAX seconds, about 24,855 days; the sum needs 64 bits.
    for (const VIPLevelState& level : levels)
        secondsOfVIP += level.isPermanent ? INT32_MAX : &level == &levels.back() ? 0 : level.savedTimerEstimate;
    // Whole days hide the seconds that pass during a test: 2,591,999 and 2,505,600 seconds both
    // give 29.
    wealth["days of VIP"] = secondsOfVIP / 86400;
    // Negative, because a one-time offer that is used up is a loss: going from 1 bought to 2
    // lowers the value from -1 to -2.
    wealth["offers"] = -std::ranges::count_if(Record<IapStoreSaveData>().oneTimerOffersBought, [](const std::string& id)
    {
        const StoreItemMetaVask* item = PurchaseService::FindStoreItem(id);
        return item && item->itemType != StoreItemType::FreeRideTrackSetings;          // of those he has what he has bought
    });
    for (const PlayerCarMetaVask& car : BaseModel::QueryAll<PlayerCarMetaVask>())
    {
        const bool isOwned = CarServiceManager::IsCarOwned(car.id());
        wealth[car.name] = isOwned;
        const int drawings = Service<Inventory>().GetCount(fmt::format("car_drawing_{}", car.id()));
        // An owned car counts as its full set, so drawings spent on building it do not look lost:
        // with 18 needed, the value stays 18 although the inventory holds none.
        wealth["drawings of " + car.name] = isOwned ? car.drawingsCount : drawings;
        for (const UpgradeName kind : availableUpgradeNames)
            wealth[fmt::format("{} of {}", ToString(kind), car.name)] = Service<UpgradeService>().GetInstalledUpgradeLevel(car.id(), kind);
    }
    for (const char* item : {"booster_rpm", "container_12"})
        wealth[item] = Service<Inventory>().GetCount(item);
    for (const StageMetaVask& stage : BaseModel::QueryAll<StageMetaVask>())
        wealth[stage.name] = StageUtils::IsStageCompleted(stage.id());
    return wealth;
}
