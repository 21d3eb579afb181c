#include "guidance/tutorials/BasicTutorsFSM.h"
#include "data/records/StoryRecords.h"
#include "economy/money/MoneyManager.h"
#include "raceui/RaceFlow.h"
#include "raceui/RaceStates.h"

int BasicTutorsFSM::MonologueId(std::string_view key)
{
    const std::string message = "#tut_" + std::string(key);
    const auto* monologue = BaseModel::Get<MonologueMetaVask>([&](const MonologueMetaVask& row) { return row.message == message; });
    return monologue ? monologue->id() : -1;
}

void BasicTutorsFSM::RestartWithMsgBox(ContextOwner& screens)
{
    PushMonologueAndPauseGame(screens, MonologueId("Restart"), []
    {
        if (States::canChangeState() && States::IsCurrent<RacePlayState>())    // else the panel went with its race
            ForceExitAndChangeState<RaceReloadState>();
    });
}

void BasicTutorsFSM::ShowPoliceTutor(ContextOwner& screens)
{
    if (IsShown(TutorialKeys::MeetPolice))
        return;
    SetShown(TutorialKeys::MeetPolice);
    PushMonologueAndPauseGame(screens, MonologueId("Meet_police"));
}

void BasicTutorsFSM::EnsurePlayerHasGold(int gold)
{
    if (IGameMoney& wallet = MoneyManager::main(); wallet.totalHard() < gold)
        wallet.AddHard(gold - wallet.totalHard());
}
