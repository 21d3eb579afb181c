#pragma once
// Hands the player's steering and pedals to his car in each step. The play state of a race gives it the car, whoever
// shows the controls gives it their scheme:
//
//     Service<PlayerCarControl>().SetPlayerCar(car);
//     PlayerCarControl::SetControlScheme(scheme);
#include "driving/PlayerCar.h"
#include "driving/input/ControlScheme.h"

class PlayerCarControl : public Component
{
public:
    static inline Ref<PlayerCarControl> instance;

    // With automatic acceleration the car drives by itself until the player presses the throttle. From then on the pedal is his, until
    // the race is over or he chooses "Automatic" again.
    static inline bool holdsPedal = false;

    Signal<int> GearUpEvent, GearDownEvent;            // the player has shifted to this gear

    PlayerCar* playerCar() const { return m_car.get(); }
    void SetPlayerCar(PlayerCar* car);                 // null: nobody drives
    static void SetControlScheme(Ref<IControlScheme> scheme);   // a component; null: none
    static void SetCarControlModifier(ICarControlModifier* modifier);   // null takes it away; it must do so before it dies

    void ApplyToCar();                                 // after a change of the settings
    bool IsAutoShift() const { return m_inputControlScheme && m_inputControlScheme->IsAutoShift(); }
    bool HasThrottlePedal() const { return m_inputControlScheme && !m_inputControlScheme->IsAutoAcceleration(); }

    void Awake() override { instance = *this; }
    void FixedUpdate() override;
    void OnDestroy() override;

private:
    void GearUp();
    void GearDown();

    Ref<PlayerCar> m_car;
    Ref<IControlScheme> m_inputControlScheme;
    Fresh<ICarControlModifier*> m_carControlModifier;
    Subscription m_gearUp, m_gearDown;
    float m_autoBrake = 0;                             // its weight
};
