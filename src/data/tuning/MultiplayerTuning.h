/*
 * Groups limits, timeouts and numbers of attempts as plain data. The struct is a base of
 * GlobalParams, so its member is reached from there directly as multiplayer, and no other base may
 * use that name or the access becomes ambiguous.
 */
#pragma once
// The groups of GlobalParams that tune races against other players.
#include <string>
#include <vector>

struct MultiplayerTuning
{
    struct MpCarDrawings
    {
        int carId = 0;
        int count = 0;
        int subLeagueIndex = 0;                        // who reaches it gets them
    };

    struct MultiplayerParams
    {
        // Starts empty, so there are no drawings to give until entries are loaded.
        std::vector<MpCarDrawings> carDrawings;
        int requestGetStateTimeoutSeconds = 120;
        int maxOpponentsCount = 4;
        int loadGhostAttemps = 3;
        int nicknameShortLength = 14;
        int numberOfPredefinedAvatars = 15;
        int connectAttempts = 5;
        int fbLoginAttempts = 2;
        // Has to stay at or below nicknameMaxLength, or no length meets both limits.
        int nicknameMinLength = 4;
        int nicknameMaxLength = 32;
        std::string nicknameDisableSymbols = ",/?|!@#$%^&*()='";
        int emptyGhostBytesLength = 10;
        bool nicknameShowInRace = true;
        int chronologyMaxTopPlayersCount = 3;
        int ratingsCurrentPlayersCountBefore = 50;
        int ratingsCurrentPlayersCountAfter = 50;
        int ratingsCurrentPlayerFocusOffset = -5;      // lines
        int ratingsTopCount = 100;
    };

    MultiplayerParams multiplayer;
};
