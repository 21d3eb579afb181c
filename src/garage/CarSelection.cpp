/*
 * Keeps the car that the garage shows and the car that the next race takes. SetCurrentCar is the
 * centre of it: it stores the id, replaces the car on the floor if another stands there, and tells
 * the listeners. Cars are created asynchronously, so PlaceVisibleCar finishes the work later and
 * fits the parts. OnStart and OnDestroy bracket a visit, while the race's choice lives in statics
 * that outlast it.
 */
#include "carmodel/CarFactory.h"
#include "carmodel/CustomizeCar.h"
#include "core/GameSpace.h"
#include "core/Service.h"
#include "driving/CarUtils.h"
#include "driving/PlayerCar.h"
#include "economy/Economy.h"
#include "economy/cars/CarServiceManager.h"
#include "economy/cars/PlayerCarsSaveData.h"
#include "economy/player/PlayerManager.h"
#include "economy/upgrades/UpgradeService.h"
#include "engine/Scene.h"
#include "garage/Garage.h"
#include "garage/GarageEvents.h"
#include "persistence/Persistence.h"
#include "persistence/PersistenceEvents.h"
#include "timedevents/TimedEvents.h"

// A game that starts again in the same process knows only what was saved.
CarSelection::CarSelection() : m_specs(std::make_unique<CarSpecs>())
{
    s_preferStartWithCarId.reset();
    s_overridedSelectedCarId = s_raceSelectedCarId = -1;
    // Held by its own member, not by m_subscriptions, so it also works between visits.
    m_profileReplaced = GlobalEventSystem<PlayerDataHasAppliedFromServerEvent>::Subscribe([](auto&)
    {
        if (!CarServiceManager::IsCarOwned(s_raceSelectedCarId))
            s_raceSelectedCarId = -1;                  // the next race takes the car that the new profile remembers
    });
}

// Defined here because the header only declares CarSpecs, and unique_ptr needs the whole type to
// delete it.
CarSelection::~CarSelection() = default;

CarSelection& CarSelection::Get()
{
    CarSelection* selection = DynamicModelManager::Get<CarSelection>();
    if (!selection)
        throw std::logic_error("The game has no CarSelection");
    return *selection;
}

void CarSelection::OnStart()
{
    UpgradeService& upgrades = Service<UpgradeService>();
    // Takes any arguments, so one handler serves three events with different signatures.
    const auto reapply = [this](auto...) { ApplyCarUpgrades(); };
    m_subscriptions.clear();
    m_subscriptions += upgrades.UpgradeInstalledEvent.Subscribe(reapply);
    m_subscriptions += upgrades.UpgradeProcessedEvent.Subscribe(reapply);
    m_subscriptions += upgrades.PresetsInstalledEvent.Subscribe(reapply);
    m_subscriptions += GlobalEventSystem<PlayerDataHasAppliedFromServerEvent>::Subscribe([this](auto&)
    {
        SetCurrentCar(GetLastSelectedCarId());
        ApplyCarUpgrades();                            // the same car may have other parts and another look in that profile
    });
    // Must be set before SetCurrentCar, because UpdateVisibleCar builds nothing outside a visit.
    m_isInGarage = true;
    // The exchange empties the preference as it reads it, so a later visit falls back to the last
    // selected car.
    SetCurrentCar(std::exchange(s_preferStartWithCarId, {}).value_or(GetLastSelectedCarId()));
}

void CarSelection::OnDestroy()
{
    // A car that is still loading finds this flag down when it arrives, and PlaceVisibleCar
    // destroys it.
    m_isInGarage = false;
    DestroyVisibleCar();
    m_subscriptions.clear();
}

// The current car

void CarSelection::SetCurrentCar(int newCarId)
{
    // Once a car stands on the floor, an id outside the visible list changes nothing and raises no
    // event. On an empty floor any id is taken, even -1.
    if (visibleCar && !CarServiceManager::IsValidVisibleCarId(newCarId))
        return;
    currentCarId = newCarId;
    if (const CarColorMetaVask* paint = CarUtils::GetColorMetaForSavedCar(newCarId))
        lastPaintedColor = paint->color;
    if (IsCarAvailable(newCarId))
        SetCarAsSeen(newCarId);
    // m_visibleCarId names the car that really stands there, so choosing that one again does not
    // rebuild it.
    if (m_visibleCarId != newCarId)
        UpdateVisibleCar();
    // Comes before the event, so that a listener asking for the specs does not get the previous
    // car's from the cache.
    MarkSpecsAsDirty();
    CurrentCarChangedEvent.Raise(newCarId);
    TryRememberLastSelectedCar(newCarId);
}

std::optional<int> CarSelection::CarBeside(int step) const
{
    const std::vector<int> cars = CarServiceManager::currentVisibleCarsIds();
    if (cars.empty() || !currentCarId)
        return {};
    const int count = int(cars.size()), index = int(std::ranges::find(cars, *currentCarId) - cars.begin());
    // The current car is not in the list, as when the list has been narrowed: forward starts at
    // its first car, backward at its last.
    if (index == count)
        return step > 0 ? cars.front() : cars.back();
    // Adding count keeps the left side of % from going negative: with 5 cars, a step of -1 from
    // index 0 gives (0 - 1 + 5) % 5 = 4.
    return cars[size_t((index + step + count) % count)];
}

void CarSelection::ChangeCar(int step)
{
    if (const std::optional<int> car = CarBeside(step))
        SetCurrentCar(*car);
}

void CarSelection::Refresh()
{
    if (currentCarId)
        CurrentCarChangedEvent.Raise(currentCarId);
}

void CarSelection::SetPoliceMode(bool value, bool updateVisibleCar)
{
    // The look is chosen when a car is created, so a change shows only after a rebuild. Callers
    // that are leaving pass false to skip it.
    if (std::exchange(isPoliceMode, value) != value && updateVisibleCar)
        UpdateVisibleCar();
}

int CarSelection::GetCurrentCarId() const
{
    const std::optional<int> eventCar = GameSpace::IsCurrent(GameSpaceType::TimedEvent) ? TimedEvents::carId() : std::nullopt;
    return eventCar.value_or(currentCarId.value_or(-1));
}

int CarSelection::GetLastSelectedCarId() const
{
    const int remembered = Economy::lastSelectedCarId();
    return remembered != -1 ? remembered : currentCarId.value_or(-1);
}

int CarSelection::GetCurrentCarColorCost(const CarColorMetaVask* colorMeta) const
{
    // A multiplier of 1.5 turns 15 coins into 22 (from 22.5) and 25 into 38 (from 37.5). No colour
    // costs 0.
    return colorMeta ? int(std::lrint(GetCurrentCarColorCostMultiplier() * float(colorMeta->coinsCost))) : 0;     // halves to even
}

// The car on the floor

void CarSelection::UpdateVisibleCar()
{
    DestroyVisibleCar();
    if (!currentCarId || !m_isInGarage)
        return;
    // Captured by the callback, so the car is recorded under the id it was loaded for, even if the
    // choice has moved on. In a timed event this is the event's car, not currentCarId.
    const int carId = GetCurrentCarId();
    CarFactory::CreateGarageCarAsync(carId, [this, carId](PlayerCar& car) { PlaceVisibleCar(car, carId); }, isPoliceMode,
                                     {CarBeside(1).value_or(carId), CarBeside(-1).value_or(carId)});
}

void CarSelection::DestroyVisibleCar()
{
    if (visibleCar)
        Destroy(visibleCar->object());
    visibleCar = nullptr;
    isVisibleCarCreated = false;
    // Without this reset, SetCurrentCar would take the same id for a car still standing and leave
    // the floor empty.
    m_visibleCarId.reset();
}

void CarSelection::PlaceVisibleCar(PlayerCar& car, int carId)
{
    if (!m_isInGarage)                                 // the player left while it was loading
        return Destroy(car.object());
    if (const SceneObject* marker = FindObject("CarPositionMarker"))
        car.Get<BaseCar>()->SetSpawnPosition(marker->transform().position(), marker->transform().rotation(), {});
    if (isPoliceMode && Garage::IsOpen())
        car.object().Add<CustomizeCarManualInGarage>();
    // ApplyCarUpgrades does nothing without visibleCar, so the car is stored first. The global
    // event comes last, when its parts are on.
    visibleCar = car;
    isVisibleCarCreated = true;
    m_visibleCarId = carId;
    ApplyCarUpgrades();
    GlobalEventSystem<GarageCarCreatedEvent>::Raise({});
}

CustomizeCar* CarSelection::customizeCar() const
{
    return visibleCar ? visibleCar->Get<CustomizeCar>() : nullptr;
}

bool CarSelection::GetCurrentCarSpecs(CarSpecs& specs)
{
    // The specs are measured only when stale, and that needs a car on the floor. On false the
    // caller's specs are left untouched.
    if (m_specsIsDirty)
    {
        if (!visibleCar)
            return false;
        *m_specs = Service<UpgradeService>().GetCarSpecs(visibleCar.get(), m_visibleCarId);
        m_specsIsDirty = false;
    }
    specs = *m_specs;
    return true;
}

void CarSelection::ApplyCarUpgrades()
{
    if (!visibleCar)
        return;
    Service<UpgradeService>().ApplyCarUpgrades(*visibleCar);
    MarkSpecsAsDirty();
    CurrentCarSpecsChangedEvent.Raise();
}

// Any car

const PlayerCarMetaVask* CarSelection::GetCarMeta(int carId)
{
    return BaseModel::GetById<PlayerCarMetaVask>(carId);
}

bool CarSelection::IsCarAvailable(int carId)
{
    const PlayerCarMetaVask* car = GetCarMeta(carId);
    return car && car->IsAvailable(Service<PlayerManager>().GetCurrentLevel());
}

void CarSelection::SetCarAsSeen(int carId)
{
    if (!Record<PlayerCarsSaveData>().IsCarSeen(carId))
        Record<PlayerCarsSaveData>().SetCarSeen(carId, true);
}

void CarSelection::TryRememberLastSelectedCar(std::optional<int> carId)
{
    // An empty optional compares less than any number, so the first test also guards the
    // dereferences after it.
    if (carId >= 1 && CarServiceManager::IsValidVisibleCarId(*carId) && CarServiceManager::IsCarOwned(*carId))
        Record<CarSelectionSaveData>().SetLastCarSelected(*carId);
}

float CarSelection::GetCarColorCostMultiplier(std::optional<int> carId)
{
    const PlayerCarMetaVask* car = carId && CarServiceManager::IsValidVisibleCarId(*carId) ? GetCarMeta(*carId) : nullptr;
    // Rounded to one decimal, halves away from zero: 1.25 becomes 1.3. An unknown or hidden car
    // costs the plain price, a factor of 1.
    return car ? float(std::round(double(car->colorPriceMultiplier) * 10) / 10) : 1;
}

// The car of the next race

int CarSelection::GetRaceSelectedCarId()
{
    // An override wins over everything. Next comes the ordinary choice, and if there is none, the
    // remembered car fills it, provided that it is owned.
    if (s_overridedSelectedCarId != -1)
        return s_overridedSelectedCarId;
    if (s_raceSelectedCarId == -1 && CarServiceManager::IsCarOwned(Economy::lastSelectedCarId()))
        s_raceSelectedCarId = Economy::lastSelectedCarId();
    return s_raceSelectedCarId;
}

void CarSelection::SetRaceSelectedCarId(int carId, bool overrideCarId)
{
    // With 7 chosen, overriding with 12 makes the race take 12 while 7 stays stored. An ordinary
    // choice of 9 then drops the override. A car that is not owned can be raced this way, but is
    // not saved as the last one.
    s_overridedSelectedCarId = overrideCarId ? carId : -1;
    if (overrideCarId)
        return;
    s_raceSelectedCarId = carId;
    if (CarServiceManager::IsCarOwned(carId))
        Record<CarSelectionSaveData>().SetLastCarSelected(carId);
}
