#pragma once
// A car's rating, top speed, acceleration, power and handling: as they are, and with what a part would add.
#include "economy/upgrades/UpgradeService.h"
#include "flow/kit/Meters.h"

// One figure with its gain, on the widgets of a "statRow". It may run from a large number to a small one, like seconds.
class CarStateProgressBar : public Component
{
public:
    static constexpr float ANIMATION_CLAMPED_STEP = 0.05f;     // of the whole way, each frame

    struct Numbers
    {
        float minValue = 0, maxValue = 0, value = 0, addValue = 0;

        bool operator==(const Numbers&) const = default;
    };

    std::string unitsTag;                              // a key
    std::string formatType = ".##";                    // the decimals

    const Numbers& shown() const { return m_shown; }
    void Set(Numbers target, bool animate);
    void ForceSet(const Numbers& numbers);
    void UpdateAllValues();

    void Awake() override { UpdateAllValues(); }
    void Update() override;
    void OnDisable() override { m_progress = 1; }

private:
    void Step();
    void Pulse();
    void ShowFills();
    void ShowTexts();

    Ref<SceneObject> m_background{this, "statBar?"}, m_addSign{this, "statSign?"};
    Ref<Image> m_fill{this, "barFill?"}, m_fillAdd{this, "barChange?"};
    Ref<Text> m_valueText{this, "statValue"}, m_addText{this, "statChange"};
    Numbers m_shown, m_start, m_target;
    float m_progress = 1;                              // 0 to 1, from the start to the target
};

// What the part that the car tries on would change.
class UpgradeInfoPanel : public Component
{
public:
    void Set(const UpgradeMetaVask* upgrade, const CarSpecs& newSpecs, bool isMax);    // isMax: there is nothing left to gain
    void UpdateSpecs(const CarSpecs& newSpecs) { Set(m_upgrade, newSpecs, m_isMax); }

private:
    Ref<CarStateProgressBar> m_rating{this, "rating"}, m_speed{this, "speed"}, m_acceleration{this, "acceleration"};
    Ref<CarStateProgressBar> m_power{this, "power"}, m_handling{this, "handling"};
    const UpgradeMetaVask* m_upgrade = nullptr;
    bool m_isMax = false;
};

// The figures as they are. A CanvasGroup beside it fades in, and a CarInfoSetter names the car.
class CarSpecsPanel : public Component
{
public:
    void Link(int carId, const CarSpecs& specs);

private:
    Ref<StatRow> m_speed{this, "maxSpeed"}, m_acceleration{this, "acceleration"}, m_power{this, "power"};
    Ref<StatRow> m_handling{this, "handling"};
};
