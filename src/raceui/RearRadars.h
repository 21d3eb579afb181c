#pragma once
// Badges at the lower edge of the display for who comes from behind: on which side, and how many metres back.
#include "core/Waits.h"
#include "engine/ui/text/Text.h"

class BaseCar;
class BaseRadar;

struct RadarStateInfo
{
    BaseRadar* radar = nullptr;
    bool isBehidPlayer = false;
    float distanceToPlayerCar = 0;                     // metres from bumper to bumper
    float acrossDistanceToPlayerCar = 0;               // right of the middle, in hundredths of the display's width
};

// Of a rival, a ghost or a police car: they differ only in their look.
class BaseRadar : public Component
{
public:
    void Link(BaseCar& car);
    bool Watches(const BaseCar& car) const;
    RadarStateInfo UpdatePosition();
    float MoveOnOverlap();                             // to where, in hundredths of the display's width
    void SetAlpha(float alpha);
    static int RoundDistance(int metres);              // the further back, the coarser

private:
    void Place(float across);

    Ref<Text> m_info{this, "info"};
    Ref<BaseCar> m_baseCar;
    float m_across = 0;
};

// Tilts a badge towards the side on which it stands.
class RadarRotator : public Component
{
public:
    float maxAngle = 30;                               // degrees at the edge of the display

    void LateUpdate() override;
};

struct RadarsArranger
{
    static constexpr int MAX_CARS_ON_RADAR = 3;
    static constexpr float OVERLAP_DISTANCE = 5;       // hundredths of the display's width: about one badge

    static void Arrange(std::span<const Ref<BaseRadar>> radars);       // the nearest is the brightest
};

// Gives each chasing police car its badge, and each racer for whom the race wants one.
class RearRadars : public Component
{
public:
    void CreateRadar(BaseCar& car);
    void DeleteRadar(const BaseCar& car);              // nothing when it has none

    void Awake() override;
    void Update() override;

private:
    void Add(BaseRadar& pattern, BaseCar& car);

    Ref<BaseRadar> m_rivalRadar{this, "rivalRadar"}, m_violatorRadar{this, "violatorRadar"}, m_policeRadar{this, "policeRadar"};
    std::vector<Ref<BaseRadar>> m_radars;
    RareUpdate m_radarsUpdate{1 / 30.0f};              // seconds
    Subscription m_wanted, m_unwanted, m_droppedOut, m_copActivated;
};
