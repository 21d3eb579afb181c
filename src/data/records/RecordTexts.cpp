// What records say to the player, in his language.
#include "data/records/EconomyRecords.h"
#include "data/records/StoryRecords.h"
#include "data/texts/LocDB.h"

std::string BoosterMetaVask::GetName() const
{
    return LocDB::Get(GetNameTag());
}

std::string BoosterMetaVask::GetDescription() const
{
    return FormatText(LocDB::Get(GetDescriptionTag()), int(std::lround((value - 1) * 100)));        // {0}: by how many per cent more
}

std::string StageDifficultyMeta::GetLocDifficulty() const
{
    return LocDB::Get(difficultyLocKey);
}

std::string PushNoteMetaVask::SafeGetMessageString() const
{
    return locMessageKey.empty() ? "" : LocDB::Get(locMessageKey);
}
