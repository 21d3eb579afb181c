/*
 * Decides which marks on the garage button, the car tiles and the profile's sync sign are lit.
 * NotifierUtils answers the questions from car, upgrade and save data. An UpdateState sets its
 * marks by those answers and returns whether something is lit, which lets GarageNotificationQueue
 * pick a single badge. SyncStateNotifier stands apart, as it follows sync events instead of
 * polling.
 */
#include "guidance/screens/GarageNotifiers.h"
#include "account/Account.h"
#include "core/Service.h"
#include "economy/Economy.h"
#include "economy/cars/CarServiceManager.h"
#include "economy/cars/PlayerCarsSaveData.h"
#include "economy/upgrades/UpgradeService.h"
#include "economy/upgrades/UpgradeUtils.h"
#include "engine/Template.h"
#include "persistence/Persistence.h"
#include "persistence/PersistenceEvents.h"
#include "services/UserProfileSaveData.h"

DESCRIBE(GarageNotificationQueue, STORED_AS("GarageNotificationQueue"));
TEMPLATE_COMPONENT(GarageNotificationQueue);
DESCRIBE(GarageNotifier, STORED_AS("GarageNotifier"));
TEMPLATE_COMPONENT(GarageNotifier);
DESCRIBE(CarTileCardNotifier, STORED_AS("CarTileCardNotifier"));
TEMPLATE_COMPONENT(CarTileCardNotifier);
DESCRIBE(SyncStateNotifier, FIELD(needFBLogin), FIELD(needSync));
TEMPLATE_COMPONENT(SyncStateNotifier);

// The questions

bool NotifierUtils::HasNewNotSeenCars(int playerLevel)
{
    // A car that the level does not yet make available is not counted, even if it has never been
    // seen. With no visible cars the answer is false.
    return std::ranges::any_of(CarServiceManager::allVisibleCars(), [playerLevel](const PlayerCarMetaVask* car)
    {
        return car->IsAvailable(playerLevel) && IsCarNewNotSeen(car->id());
    });
}

bool NotifierUtils::IsCarNewNotSeen(int carId)
{
    return !Record<PlayerCarsSaveData>().IsCarSeen(carId);
}

bool NotifierUtils::HasAvailableUpgrades(int carId)
{
    return CarServiceManager::IsCarOwned(carId) && UpgradeUtils::HasNewUpgrades(carId);
}

bool NotifierUtils::HasAnyUpgradesProcessed(int carId)
{
    return Service<UpgradeService>().HasAnyUpgradesProcessed(carId);
}

// What all have in common

static bool ShowMark(const Ref<SceneObject>& mark, bool isDue)
{
    mark->SetActive(isDue);
    // A mark that is absent gives false even when it is due, so a notifier does not claim to show
    // something that has no object.
    return mark && isDue;
}

// One of several

std::vector<IGarageNotifier*> GarageNotificationQueue::Badges() const
{
    // Only direct children are looked at, and their order in the scene is the order of precedence.
    std::vector<IGarageNotifier*> badges;
    for (const SceneObject* child : object().children())
        if (IGarageNotifier* badge = child->Get<IGarageNotifier>())
            badges.push_back(badge);
    return badges;
}

void GarageNotificationQueue::Awake()
{
    // The queue alone updates its badges; one that went on polling for itself could reappear after
    // the queue has hidden it.
    for (IGarageNotifier* badge : Badges())
        badge->SetUpdateStateMode(GarageNotifierUpdateStateMode::MANUAL);
}

void GarageNotificationQueue::Hide()
{
    for (IGarageNotifier* badge : Badges())
        badge->Hide();
}

// The one that stays is not hidden first, or its mark would pop up anew each time.
bool GarageNotificationQueue::UpdateState()
{
    bool isTaken = false;
    for (IGarageNotifier* badge : Badges())
    {
        // Once a badge is taken, the later ones are hidden without being asked. If three would
        // answer no, yes and yes, the second is shown and the third is never queried.
        if (!isTaken && badge->UpdateState())
            isTaken = true;
        else
            badge->Hide();
    }
    return isTaken;
}

// The garage's button

void GarageNotifier::Hide()
{
    for (const Ref<SceneObject>* mark : {&m_newCarsBody, &m_availableUpgradesBody, &m_processedUpgradesBody})
        ShowMark(*mark, false);
}

bool GarageNotifier::UpdateState()
{
    const int chosenCar = m_carId == -1 ? Economy::lastSelectedCarId() : m_carId;
    // Each answer is stored before they are joined. Joined directly with ||, the first lit mark
    // would leave the others as they were.
    const bool newCars = ShowMark(m_newCarsBody, NotifierUtils::HasNewNotSeenCars(Economy::playerLevel()));
    const bool available = ShowMark(m_availableUpgradesBody, NotifierUtils::HasAvailableUpgrades(chosenCar));
    // Gets m_carId itself and not chosenCar, because here -1 asks about any owned car, while the
    // line above needs one definite car.
    const bool processed = ShowMark(m_processedUpgradesBody, NotifierUtils::HasAnyUpgradesProcessed(m_carId));
    return newCars || available || processed;
}

// A car's tile

void CarTileCardNotifier::SetCarId(int carId)
{
    m_carId = carId;
    m_carUpgradesNotifier->SetCarId(carId);
    m_carUpgradesNotifier->SetUpdateStateMode(GarageNotifierUpdateStateMode::MANUAL);
    UpdateState();
}

bool CarTileCardNotifier::UpdateState()
{
    const bool isNew = ShowMark(m_newCarsBody, NotifierUtils::IsCarNewNotSeen(m_carId));
    // The upgrade badge comes first in the expression, so its update also runs when the car is new
    // and the answer is already known.
    return m_carUpgradesNotifier->UpdateState() || isNew;
}

// The profile on the server

void SyncStateNotifier::OnEnable()
{
    m_stateChanged = GlobalEventSystem<SyncStateChanged>::Subscribe([this](const SyncStateChanged& change) { Show(change.state); });
    // The subscription brings only later changes, so the present state has to be shown once by
    // hand.
    Show(ProfileSync::currentSyncState());
}

void SyncStateNotifier::Show(SyncState state)
{
    const bool lacksLogin = needFBLogin && !Record<UserProfileSaveData>().IsFBAttachedToProfile();
    const bool isNotCopied = state == SyncState::Conflict || !ProfileSync::WhyNotCopied().empty();
    // Being offline overrides everything. Otherwise each reason counts only if its flag is set:
    // with needSync alone, a conflict lights the mark and a missing login does not.
    m_notifier->SetActive(state != SyncState::Offline && (lacksLogin || (needSync && isNotCopied)));
}
