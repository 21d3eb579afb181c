#pragma once
// Marks on buttons and tiles that say "something waits for you": a new car, a part within reach, a part that is ready.
// Each looks for itself every few seconds. A mark that the layout lacks is never shown. See Layouts/guidance/Styles.json.
#include "economy/screens/upgrades/UpgradeBadges.h"

enum class SyncState : int;

struct NotifierUtils                                   // a car id of -1 is any that the player owns
{
    static bool HasNewNotSeenCars(int playerLevel);
    static bool IsCarNewNotSeen(int carId);
    static bool HasAvailableUpgrades(int carId);       // of one car
    static bool HasAnyUpgradesProcessed(int carId);
};

// Of the badges on its children only the first that has something to say is shown.
class GarageNotificationQueue : public PollingNotifier
{
public:
    void Hide() override;
    bool UpdateState() override;

    void Awake() override;

private:
    std::vector<IGarageNotifier*> Badges() const;
};

class GarageNotifier : public PollingNotifier          // on a button that leads to the garage
{
public:
    void Hide() override;
    bool UpdateState() override;

    // Spare: for one car only
    void SetCarId(int carId) { m_carId = carId; UpdateState(); }

private:
    Ref<SceneObject> m_newCarsBody{this, "newCarsBody?"}, m_availableUpgradesBody{this, "availableUpgradesBody?"};
    Ref<SceneObject> m_processedUpgradesBody{this, "processedUpgradesBody?"};
    int m_carId = -1;                                  // -1: what the chosen car could get, and what is ready for any
};

class CarTileCardNotifier : public PollingNotifier
{
public:
    void SetCarId(int carId);

    void Hide() override { m_newCarsBody->SetActive(false); }
    bool UpdateState() override;

private:
    Ref<SceneObject> m_newCarsBody{this, "newCarsBody?"};
    Ref<CarUpgradesNotifier> m_carUpgradesNotifier{this, "carUpgradesNotifier"};
    int m_carId = -1;
};

class SyncStateNotifier : public Component             // the profile's copy on the server needs the player; never offline
{
public:
    bool needFBLogin = false;                          // shown while no social network is attached
    bool needSync = false;                             // shown while the two copies are in conflict, or uploads fail

    void OnEnable() override;
    void OnDisable() override { m_stateChanged.End(); }

private:
    void Show(SyncState state);

    Ref<SceneObject> m_notifier{this, "notifier"};
    Subscription m_stateChanged;
};
