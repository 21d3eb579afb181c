#pragma once
// What a hint of the story can do and give.
#include "data/records/StoryRecords.h"

struct GameStoryHintActions
{
    static void GrantSoftAction(const GameStoryHintAction& action);
    static void OpenGarage(int carId);                 // below 0: on the car that he chose last
    static void OpenWorldMap();
};

struct GrantGameStoryCommand
{
    static void Execute(const GameStoryReward& reward);                // coins, gold and experience
    static bool IsCarAlreadyOwned(const GameStoryReward& reward);
    static void ExecuteHiddenCar(const GameStoryReward& reward);
};
