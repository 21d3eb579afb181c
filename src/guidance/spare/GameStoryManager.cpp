/*
 * Queues the StartDialogForOldPlayers hint once per save. Without such a row the flag stays unset,
 * so a later call can still queue it.
 */
#include "guidance/Guidance.h"
#include "data/records/StoryRecords.h"

void GameStoryManager::CheckDialogForOldPlayers()
{
    const auto hints = QueryAllStoryHints();
    const auto hint = std::ranges::find(hints, "StartDialogForOldPlayers", &GameStoryHintMeta::name);
    if (hint == hints.end() || TutorialHelper::GetSaveData().shownForOldPlayers)
        return;
    AddGameEvent(**hint);
    TutorialHelper::GetSaveData().SetShowForOldPlayers();
}
