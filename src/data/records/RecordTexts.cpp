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
    const std::string text = LocDB::Get(GetDescriptionTag());
    return type == BoosterType::IncreasedDamageToRivals ? FormatText(text, int((value - 1) * 100)) : text;   // per cent
}

std::string StageDifficultyMeta::GetLocDifficulty() const
{
    return LocDB::Get(difficultyLocKey);
}

std::string PushNoteMetaVask::SafeGetMessageString() const
{
    return locMessageKey.empty() ? "" : LocDB::Get(locMessageKey);
}
