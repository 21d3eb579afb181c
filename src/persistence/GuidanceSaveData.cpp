/*
 * Keeps what guidance the player has had: tutorials in a map from key number to flag, monologues
 * as a list of ids, and a flag for the restart. Questions read these containers directly, while
 * setters change them and then ask for a save. Old tutorial records are brought up to date by
 * OnMigrate, which depends on the difference between a missing key and a false one.
 */
#include "persistence/GuidanceSaveData.h"
#include "core/TimeTracker.h"

DESCRIBE(GameEventSaveData, STORED_AS("SaveData.GameEventSaveData"), FIELD(eventType), FIELD(intData1), FIELD(intData2),
         FIELD(stringData1), FIELD(stringData2));
DESCRIBE(GameNotifySaveData, STORED_AS("SaveData.GameNotifySaveData"), BASE(SaveDataBase), FIELD(dataBlocks));
DESCRIBE(ShownTutorialsSaveData, STORED_AS("SaveData.ShownTutorialsSaveData"), BASE(SaveDataBase), FIELD(shownTutorials),
         FIELD(lastShownTutorialTime), FIELD(shownForOldPlayers));
DESCRIBE(ViewedMonologuesSaveData, STORED_AS("SaveData.ViewedMonologuesSaveData"), BASE(SaveDataBase), FIELD(viewedMonologues));
DESCRIBE(RestartWithTutorialSaveData, STORED_AS("SaveData.RestartWithTutorialSaveData"), BASE(SaveDataBase),
         FIELD(shouldRestartWithTutorial));
DESCRIBE_ENUM(TutorialKeys, Intro, TutorialStage1, TutorialStage2, TutorialStage3, BuyCar, StoryFirstRace, Upgrades, MeetPolice,
              Inventory, VIP, StageTypePolice);

// Tutorials

bool ShownTutorialsSaveData::IsTutorialShown(TutorialKeys key) const
{
    // A key that was never stored and one that was reset both count as not shown.
    const bool* shown = shownTutorials.Find(int(key));
    return shown && *shown;
}

bool ShownTutorialsSaveData::IsAllTutorialsShown() const
{
    return std::ranges::all_of(Fields<TutorialKeys>::values, [this](TutorialKeys key) { return IsTutorialShown(key); });
}

void ShownTutorialsSaveData::SetTutorialShown(TutorialKeys key, bool save)
{
    shownTutorials[int(key)] = true;
    lastShownTutorialTime = TimeTracker::GetGlobalTime();
    if (save)
        Save();
}

void ShownTutorialsSaveData::SetAllTutorialsShown()
{
    // Saving is held back for each key, so the whole set costs one request.
    for (const TutorialKeys key : Fields<TutorialKeys>::values)
        SetTutorialShown(key, false);
    Save();
}

void ShownTutorialsSaveData::ResetTutorialShown(TutorialKeys key)
{
    // The key stays with false instead of being erased, which OnMigrate can tell from a missing
    // one.
    shownTutorials[int(key)] = false;
    Save();
}

// Version 1 had neither an intro nor a first race of the story.
void ShownTutorialsSaveData::OnMigrate()
{
    using enum TutorialKeys;
    if (version > 1)
        return;
    // With just TutorialStage1 and BuyCar true, this ends with Intro, all three stages, BuyCar and
    // StoryFirstRace true.
    if (IsTutorialShown(TutorialStage1))
    {
        if (!shownTutorials.contains(int(Intro)))
            for (const TutorialKeys key : {Intro, TutorialStage1, TutorialStage2, TutorialStage3})
                shownTutorials[int(key)] = true;
        if (IsTutorialShown(BuyCar))
            shownTutorials[int(StoryFirstRace)] = true;
    }
    // Raised even when no flag changed, so that the next migration returns early.
    version = 2;
    Save();
}

// Monologues

bool ViewedMonologuesSaveData::IsMonologueViewed(int id) const
{
    return std::ranges::find(viewedMonologues, id) != viewedMonologues.end();
}

void ViewedMonologuesSaveData::SetMonologueViewed(int id)
{
    if (IsMonologueViewed(id))
        return;
    viewedMonologues.push_back(id);
    Save();
}

void RestartWithTutorialSaveData::SetShouldRestartWithTutorial(bool value)
{
    shouldRestartWithTutorial = value;
    Save();
}
