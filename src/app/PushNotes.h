#pragma once
// What the player is reminded of while he is away. The notes ask features of all floors, which is why they stand here.
#include "services/PushNotificationsManager.h"

enum class RaceType : int;
enum class UpgradeName : int;

struct PushNotificationIds                             // a row of PushNoteMetaVask has its own id
{
    static constexpr int REFUEL = 10, CASH_FOR_FREE = 20, SPECIAL_RACE = 40;
    static constexpr int SPECIAL_OFFER_BASE_ID = 100, CONTAINERS_FOR_FREE_BASE_ID = 200, CAR_UPGRADE_BASE_ID = 100'000;
    static constexpr int TIMED_EVENT_START = 300, TIMED_EVENT_DAY_UNLOCKED = 301, TIMED_EVENT_END = 302, TIMED_EVENT_TICKETS_FULL = 303;

    static int MakeSpecialOfferId(int storeItemId) { return SPECIAL_OFFER_BASE_ID + storeItemId % 100; }
    static int MakeContainerFreeId(int storeItemId) { return CONTAINERS_FOR_FREE_BASE_ID + storeItemId % 100; }
    static int MakeCarUpgradeId(int carId, UpgradeName kind, int level);

    // Spare: spare/SpecialRaceNotes.cpp
    static constexpr int SPECIAL_XRACE = 41, SPECIAL_MONORACE = 42, SPECIAL_RANDOMRACE = 43;
    static int MakeSpecialRaceId(RaceType raceType);
};

PushNotes MakePushNotes();
