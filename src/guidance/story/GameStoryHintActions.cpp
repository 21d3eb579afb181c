/*
 * Carries out what a scene asks for by passing it on: coins, gold and experience to the services
 * that hold them, a car to delivery and upgrades, and the player to the garage or the world map.
 * No method here remembers an earlier payment, so whoever calls twice pays twice.
 */
#include "guidance/story/GameStoryHintActions.h"
#include "campaign/screens/WorldMapRootState.h"
#include "core/Service.h"
#include "economy/cars/CarDelivery.h"
#include "economy/cars/CarServiceManager.h"
#include "economy/money/MoneyManager.h"
#include "economy/player/PlayerManager.h"
#include "economy/upgrades/UpgradeService.h"
#include "foundation/Texts.h"

void GameStoryHintActions::GrantSoftAction(const GameStoryHintAction& action)
{
    // Text that is no number counts as 0, and 0 or less pays nothing, so a row cannot take coins
    // away.
    if (const int coins = ParseNumber<int>(action.actionParams).value_or(0); coins > 0)
        MoneyManager::main().AddSoft(coins);
}

void GameStoryHintActions::OpenGarage(int carId)
{
    WorldMapRootState::OpenGarageCarViewSubState(carId >= 0 ? std::optional(carId) : std::nullopt);
}

void GameStoryHintActions::OpenWorldMap()
{
    if (!States::IsCurrent<WorldMapState>())
        WorldMapRootState::OpenWorldMap();
}

void GrantGameStoryCommand::Execute(const GameStoryReward& reward)
{
    if (reward.soft > 0)
        MoneyManager::main().AddSoft(reward.soft);
    if (reward.hard > 0)
        MoneyManager::main().AddHard(reward.hard);
    if (reward.experience > 0)
        Service<PlayerManager>().AddExperience(reward.experience);
}

bool GrantGameStoryCommand::IsCarAlreadyOwned(const GameStoryReward& reward)
{
    // Car ids count from 1 here; anything lower means the reward has no car.
    return reward.hiddenUnlockCarId >= 1 && CarServiceManager::IsCarOwned(reward.hiddenUnlockCarId);
}

void GrantGameStoryCommand::ExecuteHiddenCar(const GameStoryReward& reward)
{
    if (reward.hiddenUnlockCarId < 1)
        return;
    CarDelivery::Get().FastDeliveryCar(reward.hiddenUnlockCarId);
    // Without a preset name the car stays as it was delivered.
    if (!reward.carPresetName.empty())
        Service<UpgradeService>().SetupPreset(reward.hiddenUnlockCarId, reward.carPresetName, false, true);
}
