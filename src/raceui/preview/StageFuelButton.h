#pragma once
// The button that starts a race: it shows and takes the fuel, lets the engine rev, and then calls its screen. Style "stageFuelButton".
#include "engine/ui/controls/Button.h"
#include "flow/kit/PriceButton.h"
#include <functional>

class ContextOwner;
class FuelService;
enum class RaceType : int;

class StageFuelButton : public Component
{
public:
    static void ShowPrice(PriceButton& button, int units);             // red when he has less

    Signal<> FuelSpentEvent;                           // the race starts two seconds later

    void Set(RaceType raceType, std::function<void()> onStartRace, ContextOwner& screens);
    void Set(int needFuel, std::function<void()> onStartRace, ContextOwner& screens);

    void SpendFuelAndTryStart();                       // what a press does; a screen with checks of its own intercepts the button
    void ReturnSpendedFuel();                          // for a start that fails afterwards
    void UpdateInfo();

    void OnEnable() override;
    void OnDisable() override;

private:
    void OfferFuel();
    Task StartSequence();

    Ref<SceneObject> m_spinner{this, "spinner"};
    Ref<FuelService> m_fuelService;                    // at the game's end it may go first
    ContextOwner* m_owner = nullptr;
    std::function<void()> m_onStartRace;
    int m_needFuel = -1;
    bool m_waitingStartRace = false;                   // the fuel still comes back if the button goes
    Subscription m_fuelChanged;
};
