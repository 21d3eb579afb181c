/*
 * Writes records as earlier games would have left them, lets the current game take them over, and
 * looks at what has become of them. Most cases change a record in place, call Restart and read it
 * again, since the conversion happens at the start. Others apply a whole profile, call a record's
 * own conversion directly, or change the game's tuning under a running player. What the player had
 * earned or bought has to survive, even where its old form or its old price has not.
 */
#include "campaign/ProgressSaveData.h"
#include "campaign/StageUtils.h"
#include "campaign/model/CampaignModel.h"
#include "data/tuning/GlobalParams.h"
#include "economy/Customer.h"
#include "economy/cars/CarServiceManager.h"
#include "economy/cars/PlayerCarsSaveData.h"
#include "economy/fuel/FuelService.h"
#include "economy/items/InventorySaveData.h"
#include "economy/player/ExperienceSaveData.h"
#include "economy/upgrades/UpgradeService.h"
#include "engine/Resources.h"
#include "engine/stores/Preferences.h"
#include "flow/GameUI.h"
#include "garage/Garage.h"
#include "persistence/PersistenceEvents.h"
#include "services/Statistics.h"
#include <nlohmann/json.hpp>

TEST_CASE_FIXTURE(Customer, "an older inventory is put right")
{
    InventorySaveData& older = Record<InventorySaveData>();
    older.gameVersion = GameVersion::LINEAR_1_65_2;
    // The fuel is made as a plain item on purpose: the start has to replace it with one of the
    // proper type. The container has an old id, under which it may not stay.
    older.Set({std::make_shared<InventoryItem>("fuel", 2), InventoryUtils::CreateContainer("container_10_shop"),
               std::make_shared<InventoryItemCarDrawing>("car_drawing_44", 2), std::make_shared<InventoryItemCarDrawing>("car_drawing_46", 30)});
    const InterfaceLock lock = GameUI::Lock();         // or the map would sell the drawings at once
    Restart(1);
    CHECK(dynamic_cast<InventoryItemFuel*>(inventory().GetItem("fuel").get()));
    CHECK(inventory().GetCount("container_10") == 1);
    // Counts of drawings are converted, not copied: 2 become 18 for this car, and 30 become 25 for
    // the other.
    CHECK(inventory().GetCount("car_drawing_44") == 18);
    CHECK(inventory().GetCount("car_drawing_46") == 25);
}

TEST_CASE_FIXTURE(Customer, "a car that only the statistics remember comes back with its parts")
{
    Statistics::SetCarUnlocked(bandit);
    Statistics::saves().SetUpgradeInstalled(bandit, UpgradeName::Turbo, 3);
    Restart(1);
    const PlayerCarPrefs& car = *Record<PlayerCarsSaveData>().GetCarPrefs(bandit, true);
    CHECK(car.isPurchased);
    // The record keeps the next step and not the last one done, so Turbo installed at level 3
    // reads as level 4 unlocked.
    CHECK(car.upgrades.GetUpgradeState(UpgradeName::Turbo, 4) == CarUpgradeState::Unlocked);
}

TEST_CASE("an older list of parts, with one record for each level, becomes one step")
{
    using State = CarUpgradeState;
    // Each row gives the old state of levels 1, 2 and so on, and then the single step expected.
    // The last two rows mark the edge: five installed levels stay at 5 as installed, while three
    // of three lead on to level 4, unlocked.
    const struct { const char* name; std::vector<State> levels; int level; State state; } cases[] = {
        {"nothing bought",    {State::Unlocked, State::Locked, State::Locked},     1, State::Unlocked},
        {"two installed",     {State::Installed, State::Installed, State::Unlocked, State::Locked}, 3, State::Unlocked},
        {"one under way",     {State::Installed, State::InProcess, State::Locked}, 2, State::InProcess},
        {"all are installed", std::vector(5, State::Installed),                    5, State::Installed},
        {"all of fewer",      std::vector(3, State::Installed),                    4, State::Unlocked},
    };
    for (const auto& c : cases)
    {
        INFO(std::string(c.name));
        CarUpgrades car;
        // Added from the highest level down, so the conversion cannot rely on finding the records
        // in ascending order.
        for (int level = int(c.levels.size()); level >= 1; --level)
            car.upgrades.push_back({c.levels[size_t(level - 1)], Customer::pico, UpgradeName::Wheels, level});
        car.Migrate();
        CHECK(car.GetCurrentUpgrade(UpgradeName::Wheels).upgradeLevel == c.level);
        CHECK(car.GetCurrentUpgrade(UpgradeName::Wheels).upgradeState == c.state);
        // The old list has to be emptied, or both forms would describe the same parts.
        CHECK(car.upgrades.empty());
    }
}

TEST_CASE_FIXTURE(Customer, "after a profile from the server the player races only a car that he owns in it")
{
    SaveDataManager& profile = *Service<SaveDataProxy>().saveDataManager;
    // Written down before kestrel is bought, so that applying it later takes away the very car
    // that is selected.
    const std::string before = profile.GetCurrentJsonProfile();
    CarServiceManager::TrySetCarPurchased(kestrel, true);
    REQUIRE(CarSelection::GetRaceSelectedCarId() == kestrel);
    profile.SetCurrentSavedData(*SaveDataManager::ReadJsonSerializedData(before));
    // Raised by hand, as the sign that a profile has arrived. The selection must then fall back to
    // pico, the car that this profile does own.
    GlobalEventSystem<PlayerDataHasAppliedFromServerEvent>::Raise({});
    CHECK(CarSelection::GetRaceSelectedCarId() == pico);
}

TEST_CASE_FIXTURE(Customer, "a new game with a larger tank leaves what was bought on top of it")
{
    FuelService& tank = Service<FuelService>();
    tank.UpgradeMaxFuel(5);
    const int before = tank.maxFuel();
    // The basic size grows after the purchase. Both parts must add up, so the bought units cannot
    // be stored as one total with the old size.
    GlobalParams::current.fuelParams.initialFuelMaxSize += 3;
    CHECK(tank.maxFuel() == before + 3);
}

TEST_CASE_FIXTURE(Customer, "a new game that asks more for a level takes none away")
{
    auto& experience = Record<ExperienceSaveData>();
    experience.SetExperience(*PlayerManager::GetRequiredExperienceForLevel(12));
    // Sets the points alone and leaves the level reached before at 12. Today's table would give
    // only level 10 for them, and the start must not take the player down to it.
    experience.exp = *PlayerManager::GetRequiredExperienceForLevel(10);        // was enough then
    experience.Save();
    Restart(1);
    CHECK(Service<PlayerManager>().GetCurrentLevel() == 12);
}

TEST_CASE_FIXTURE(Customer, "older lists of stages are converted")
{
    Record<UnlockedStagesSaveData>().storyStages = {{5003, 4}, {5002, 9}};
    Record<UnlockedStagesSaveData>().Save();
    Statistics::stageSaves().stageProgressData = {{999, {.numberOfTries = 1}}, {2050, {.numberOfTries = 2}}, {3050, {.numberOfTries = 3}}};
    Statistics::stageSaves().Save();
    Restart(1);
    CHECK_FALSE(Record<UnlockedStagesSaveData>().IsStageLocked(5000, 4, 5003));
    // The old entry for chapter 5003 reaches to 4, so 4 is open and 5 is still locked.
    CHECK(Record<UnlockedStagesSaveData>().IsStageLocked(5000, 5, 5003));
    // Of the three old entries only 3050 is taken over, with its three tries; 999 and 2050 are
    // dropped.
    CHECK(Statistics::stageSaves().stageStats.size() == 1);
    CHECK(Statistics::GetNumberOfStageTries(3050) == 3);
}

TEST_CASE_FIXTURE(Customer, "the profile has all records, and reads back as it was written")
{
    Give("booster_rpm", 2);
    SaveDataManager& profile = *Service<SaveDataProxy>().saveDataManager;
    for (const char* name : {"VIPState", "Sales", "UserProfile", "FreeRide", "CarCustomization", "CarMechanic", "ChapterCompletion"})
        CHECK_MESSAGE(profile.GetSaveData().contains(fmt::format("SaveData.{}SaveData", name)), std::string(name));
    const std::string text = profile.GetCurrentJsonProfile();
    profile.SetCurrentSavedData(*SaveDataManager::ReadJsonSerializedData(text));
    // Reading and writing again must give the same text to the letter, so any field lost or
    // changed on the way shows here.
    CHECK(profile.GetCurrentJsonProfile() == text);
    CHECK(inventory().HasBooster(BoosterType::RPM, 2));
}
