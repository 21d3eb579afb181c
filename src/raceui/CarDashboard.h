#pragma once
// The instruments of the player's car.
#include "engine/ui/text/Text.h"
#include "raceui/Arc.h"

class PlayerCar;
enum class SpeedUnit : int;

// Speed, gear and revs on a dial, whose coloured bands tell when to shift: at the start others than in the race.
class CarDashboard : public Component
{
public:
    static constexpr float MAX_RPM = 10000;            // at the dial's end, which lies higher for an engine that needs it
    float maxAngle = 270;                              // degrees of the whole dial

    void UpdateWithCar(const PlayerCar& car);          // each frame
    void Set(float grayMaxRPM, float yellowMaxRPM, float greenMaxRPM, float animTime);
    void OnSpeedUnitChanged(SpeedUnit unit);

    void Awake() override;
    void OnEnable() override;

private:
    void UpdateZones(const PlayerCar& car);
    void UpdateRevs(float rpm);

    Ref<Text> m_speedText{this, "speedText"}, m_speedUnitText{this, "speedUnitText"}, m_gearNumber{this, "gearNumber"};
    Ref<Arc> m_arrowFill{this, "arrowFill"};
    Ref<Arc> m_graySector{this, "graySector"}, m_yellowSector{this, "yellowSector"}, m_greenSector{this, "greenSector"};
    Ref<SceneObject> m_arrow{this, "arrow"}, m_shiftBadge{this, "shiftBadge"};

    const PlayerCar* m_car = nullptr;                  // for which the bands were worked out; only compared
    bool m_carsStarted = false;
    float m_dialEnd = MAX_RPM;
    float m_yellowMaxRPM = 0, m_greenMaxRPM = 0, m_prevRPM = 0;
    Subscription m_unitChanged;
};

const std::string& GearLabel(int gear);                // -1 is "R", 0 is "N"
