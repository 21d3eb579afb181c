#pragma once
// What the rest of the game may ask about the garage (docs/garage.md).
#include "core/DynamicModel.h"
#include "race/Race.h"

class ContextOwner;
class CustomizeCar;
class PlayerCar;
struct CarColorMetaVask;
struct CarSpecs;
struct PlayerCarMetaVask;
struct ScreenClass;

struct Garage
{
    static bool IsOpen();                              // campaign/screens/WorldMapRootState.h opens it
};

// Which car the garage shows, and which one the next race takes. There is one for the whole run: CarSelection::Get().
class CarSelection : public DynamicModel
{
public:
    Signal<std::optional<int>> CurrentCarChangedEvent;
    Signal<> CurrentCarSpecsChangedEvent;              // the car on the floor has been given its parts

    std::optional<int> currentCarId;                   // empty until the first visit
    Ref<PlayerCar> visibleCar;                         // the one on the floor; it comes a frame or more after its id
    bool isVisibleCarCreated = false;
    bool isPoliceMode = false;
    Color lastPaintedColor;                            // the current car's own, whatever is tried on it

    CarSelection();
    ~CarSelection() override;
    static CarSelection& Get();

    // The current car

    void SetCurrentCar(int newCarId);
    void ChangeToNextCar() { ChangeCar(1); }
    void ChangeToPrevCar() { ChangeCar(-1); }
    void Refresh();                                    // tells the listeners once more
    void SetPoliceMode(bool value, bool updateVisibleCar);

    int GetCurrentCarId() const;                       // in a timed event that event's car; -1: none
    int GetLastSelectedCarId() const;
    const PlayerCarMetaVask* GetCurrentCarMeta() const { return currentCarId ? GetCarMeta(*currentCarId) : nullptr; }
    bool IsCurrentCar(int carId) const { return currentCarId == carId; }
    bool IsCurrentCarAvailable() const { return currentCarId && IsCarAvailable(*currentCarId); }
    float GetCurrentCarColorCostMultiplier() const { return GetCarColorCostMultiplier(currentCarId); }
    int GetCurrentCarColorCost(const CarColorMetaVask* colorMeta) const;               // coins

    // The car on the floor

    std::optional<int> visibleCarId() const { return m_visibleCarId; }                 // empty while it is loading
    CustomizeCar* customizeCar() const;
    bool GetCurrentCarSpecs(CarSpecs& specs);          // false while there is no car to measure
    void MarkSpecsAsDirty() { m_specsIsDirty = true; }
    void ApplyCarUpgrades();

    // Any car

    static const PlayerCarMetaVask* GetCarMeta(int carId);
    static bool IsCarAvailable(int carId);             // offered at the player's level, or his already
    static void SetCarAsSeen(int carId);
    static void TryRememberLastSelectedCar(std::optional<int> carId);                  // only one that he owns
    static float GetCarColorCostMultiplier(std::optional<int> carId);

    static void PreferStartWithCar(std::optional<int> carId) { s_preferStartWithCarId = carId; }   // for the next visit only
    static int GetRaceSelectedCarId();                 // -1: none was chosen, and the remembered one is not his
    static void SetRaceSelectedCarId(int carId, bool overrideCarId = false);           // true: until the next ordinary choice

    void OnStart() override;
    void OnDestroy() override;

    // Spare
    static bool IsCarPurchased(int carId);
    bool IsCurrentCarPurchased() const { return currentCarId && IsCarPurchased(*currentCarId); }
    void ResetCurrentCarUpgrades();
    static constexpr int DEFAULT_CAR_ID = 36;          // whose last choice is not known yet
    bool hasCurrentCar() const { return currentCarId.has_value(); }

private:
    std::optional<int> CarBeside(int step) const;
    void ChangeCar(int step);
    void UpdateVisibleCar();
    void DestroyVisibleCar();
    void PlaceVisibleCar(PlayerCar& car, int carId);

    static inline std::optional<int> s_preferStartWithCarId;
    static inline int s_raceSelectedCarId = -1;        // a weaker car that he gets is the last selected one, not this
    static inline int s_overridedSelectedCarId = -1;

    std::optional<int> m_visibleCarId;
    bool m_isInGarage = false;
    std::unique_ptr<CarSpecs> m_specs;
    bool m_specsIsDirty = true;
    Subscriptions m_subscriptions;                     // during a visit
    Subscription m_profileReplaced;
};

// On the garage's car while it wears the police's look in place of its own.
class CustomizeCarManualInGarage : public Component {};

struct CustomizationScreens                            // for the current car
{
    static bool IsCustomizationEnabledForCar(int carId);
    static void ShowPaint(ContextOwner& screens, const std::vector<const ScreenClass*>& inPlaceOf);
    static void ShowCustomization(ContextOwner& screens, const std::vector<const ScreenClass*>& inPlaceOf);
};
