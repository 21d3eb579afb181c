#pragma once
// A visit to the garage. It stands under WorldMapRootState and uses that state's screens.
#include "flow/States.h"
#include <functional>

class GarageState : public BaseState
{
public:
    static void ToCarViewSubState();                   // the garage's own screens, and no others
    static void ToCarViewSubState(int carId);
    static void ToServiceSubstate();                   // the current car's upgrades over them
    Task ToUpgradeViewSubstateCoroutine(int carId);    // that car's, as soon as it stands on the floor

    static void SetGarageViewActive(bool value);       // the workshop around the car
    static void ForgetOtherCars();
    void SetSeens();

    void OnInit() override { belongsToWorldMap = true; }
    void OnEnter() override;
    void OnExit() override;

    // Spare: spare/GarageState.cpp
    void GoTo(std::function<void()> action);           // it runs once, when the garage is next entered
    void GoToServiceImmediately();

private:
    std::function<void()> m_customActionOnEnter;
};
