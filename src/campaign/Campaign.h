#pragma once
// What the rest of the game may ask about campaigns.

struct CampaignsIds
{
    static constexpr int INVALID = -1, TUTORIAL = 999, MONO_ID_BASE = 1000, RANDOM = 3000, X_ID_BASE = 4000, STORY = 5000,
                         TIMED_EVENT_ID_BASE = 7000, MULTIPLAYER = 8000, FREE = 9000, FREE_RIDE = 10000;

    static bool IsValidMonoId(int id) { return id >= MONO_ID_BASE && id <= MONO_ID_BASE + 100; }
    static bool IsValidXId(int id) { return id >= X_ID_BASE && id <= X_ID_BASE + 100; }
    static bool IsRandomCampaign(int id) { return id == RANDOM; }
    static int ChapterIdToCampaignIdFast(int chapterId);
    static const char* GetTag(int campaignId);         // the key of its name; "Invalid", and logged, for the tutorial and unknown ones
};
