#pragma once
// The nitro of a racing car: fills slowly by itself and quickly by risky driving, and pushes the car while it burns.
#include "driving/BaseCar.h"

struct NitroSetupMeta;

class CarNitro : public Component, public ISpawned
{
public:
    Signal<CarNitro&> NitroToggleChangedEvent, NitroValueChangedEvent;
    Signal<float> NitroBurnedEvent;                    // how much in this frame
    float recoverySpeed = 0;                           // a second, while it is off
    float recoveryFillRate = 1;                        // factor of that, for rivals who must catch up
    float booster = 1;                                 // factor of all that comes in

    float nitroCurrent() const { return m_nitroCurrent; }
    void SetNitroCurrent(float nitro) { m_nitroCurrent = std::clamp(nitro, 0.0f, m_nitroMax); }
    float nitroMax() const { return m_nitroMax; }
    float nitroRatio() const { return m_nitroCurrent / m_nitroMax; }

    bool activated() const { return m_activated; }
    void SetActivated(bool activated) { SetActivatedState(activated, false, true); }
    void SetActivatedState(bool activated, bool force, bool fireEvents);
    bool IsReadyToActivate() const { return !m_activated && nitroRatio() >= m_activationMinRatio; }
    void AddNitro(float amount, bool deactivate);
    const NitroSetupMeta& GetCurNitroSetup() const;    // the band of the bar it stands in

    void Awake() override;
    void OnEnable() override;
    void OnDisable() override;
    void OnSpawn() override;

    // Spare
    void SetNitroMax(float nitro);
    float activationMinRatio() const { return m_activationMinRatio; }
    float spendSpeed() const { return m_spendSpeed; }
    float GetTimeToSpentCurrentNitro() const { return m_nitroCurrent / m_spendSpeed; }   // seconds

private:
    void InitNitroParams();
    void UpdatePerkParams();
    void Burn();
    void Push();
    bool IsFinished() const;

    Ref<RacerCar> m_racerCar;
    bool m_activated = false;
    float m_nitroCurrent = 0, m_nitroMax = 1, m_spendSpeed = 1, m_activationMinRatio = 0, m_accelPerSec = 0;
    Subscription m_update, m_fixedUpdate;
};
