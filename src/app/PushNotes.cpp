#include "app/PushNotes.h"
#include "core/Service.h"
#include "data/records/StoryRecords.h"
#include "data/texts/LocDB.h"
#include "economy/cars/PlayerCarsSaveData.h"
#include "economy/fuel/FuelService.h"
#include "economy/upgrades/UpgradeService.h"
#include "economy/upgrades/UpgradeUtils.h"
#include "persistence/LocalNotificationsSaveData.h"
#include "persistence/Persistence.h"
#include "race/Race.h"
#include "race/RaceEvents.h"
#include "store/SalesSaveData.h"

int PushNotificationIds::MakeCarUpgradeId(int carId, UpgradeName kind, int level)
{
    return CAR_UPGRADE_BASE_ID + HashedUpgrade::MakeUpgradeHash(carId, kind, level);
}

int PushNotificationIds::MakeSpecialRaceId(RaceType raceType)
{
    return SPECIAL_RACE + (RaceTypeTraits::IsRaceSpecial(raceType) ? int(raceType) : 0);
}

std::string PushNotificationContent::MakeSpecialRaceTitle(RaceType type)
{
    using enum RaceType;
    return LocDB::Get(type == XRace        ? "#locnot_special_xrace_title"
                      : type == MonoRace   ? "#locnot_special_monorace_title"
                      : type == RandomRace ? "#locnot_special_randomrace_title"
                                           : "#locnot_special_race_title");
}

std::string PushNotificationContent::MakeSpecialRaceMessage(RaceType type)
{
    using enum RaceType;
    const char* key = type == XRace ? "#xrace" : type == MonoRace ? "#mono_race" : type == RandomRace ? "#random_race" : nullptr;
    return FormatText(LocDB::Get("#locnot_special_race_message"), key ? LocDB::Get(key) : "Error");
}

namespace
{
// The message fills the notification's title line, which is all that some desktops show. What is due already is not told.
void RemindIn(double seconds, int id, const std::string& message, const std::string& title = {})
{
    if (seconds > 0)
        PushNotificationsManager::SendNotification(id, message, title, int64_t(std::ceil(seconds)));
}

struct RefuelPushNote : EmptyPushNote
{
    void UpdateState() override
    {
        if (const FuelService& fuel = Service<FuelService>(); !fuel.isFuelFull() && !fuel.isFreeFuel())
            PushNotificationsManager::SendNotification(PushNotificationIds::REFUEL, LocDB::Get("#locnot_refuel_message"), {},
                                                       fuel.remainingTimeToRestoreFuelToMax());
    }
};

struct UpgradesPushNotes : EmptyPushNote
{
    void UpdateState() override
    {
        // Of the player's own cars, also while he is in a timed event.
        IUpgradeService& own = Service<UpgradeService>().main;
        own.ForEachPurchasedCars([&own](const PlayerCarMetaVask& car)
        {
            for (const auto& part : own.GetCarPrefs(car.id()).upgrades.GetAllUpgrades(CarUpgradeState::InProcess, UpgradeName::None))
                RemindIn(UpgradeService::GetEstimateTime(part),
                         PushNotificationIds::MakeCarUpgradeId(car.id(), part.upgradeName, part.upgradeLevel),
                         FormatText(LocDB::Get("#locnot_upgrade_message"), UpgradeUtils::GetUpgradeName(part.upgradeName),
                                    part.upgradeLevel, car.name));
        });
    }
};

struct CashFreeAdsAvailablePushNote : EmptyPushNote    // when the last of the videos is to be had again
{
    void UpdateState() override
    {
        int64_t estimate = 0;
        for (const StoreItemMetaVask& item : BaseModel::QueryAll<StoreItemMetaVask>())
            if (item.IsRewardItem())
                estimate = std::max(estimate, item.GetTimeoutLeft());
        if (Service<SaveDataProxy>().Get<IapStoreSaveData>().cashForFreeHasBeenWatched)
            RemindIn(double(estimate), PushNotificationIds::CASH_FOR_FREE, LocDB::Get("#locnot_ads_available_message"),
                     LocDB::Get("#locnot_ads_available_title"));
    }
};

class SpecialRacesAvailablePushNote : public EmptyPushNote             // schedules nothing; once enabled, it keeps what was driven
{
    void SetEnabled(bool on) override
    {
        m_raceStarted.End();
        if (on)
            m_raceStarted = GlobalEventSystem<RaceStartedEvent>::Subscribe([](auto&)
            {
                if (RaceContextData::IsLastRaceSpecial())
                    Service<SaveDataProxy>().Get<LocalNotificationsSaveData>().AddPlayedRaceType(RaceContextData::lastRaceType);
            });
    }

    Subscription m_raceStarted;
};

struct TimedPushNotes : EmptyPushNote                  // "come back", after so long
{
    void UpdateState() override
    {
        for (const PushNoteMetaVask& note : BaseModel::QueryAll<PushNoteMetaVask>())
            if (note.IsValidTimeTriggeredLocalNote())
                RemindIn(note.timeMinutes * 60.0, note.id(), note.SafeGetMessageString());
    }
};

struct ContainerFreeAvailablePushNote : EmptyPushNote
{
    void UpdateState() override
    {
        for (const StoreItemMetaVask& item : BaseModel::QueryAll<StoreItemMetaVask>())
            if (item.itemType == StoreItemType::Containers)
                RemindIn(double(item.GetTimeoutLeft()), PushNotificationIds::MakeContainerFreeId(item.id()),
                         LocDB::Get("#locnot_container_available_message"));
    }
};

template<class... Note>
PushNotes OneOfEach()
{
    PushNotes notes;
    (notes.push_back(std::make_unique<Note>()), ...);
    return notes;
}
}

PushNotes MakePushNotes()
{
    return OneOfEach<RefuelPushNote, UpgradesPushNotes, CashFreeAdsAvailablePushNote, SpecialRacesAvailablePushNote, TimedPushNotes,
                     ContainerFreeAvailablePushNote>();
}
