#pragma once
// What stands beside the road.
#include "engine/Object.h"
#include <functional>

enum class LevelObjectCategoryType : int
{
    NotSet,                                    // stands on every road
    Barrel, WindTurbine, Bridge, Castle, Funicular, Hut, Repository, Pipe, PromZone, Billboard, BigBridge, Stones,
    DesertBridge, Signs, Rocks, Viaduk, Train, Trees, Tutorial, Baloons, Sat, Entertainment,
};

// Marks a thing that is placed on a road piece as a whole, however the piece is bent.
class LevelObjectCategory : public Component
{
public:
    LevelObjectCategoryType category = LevelObjectCategoryType::NotSet;
    bool turnsWithPiece = false;               // where that is mirrored; else it still faces the driver, as a sign must
};

// Turns its object round and round.
class ttRotate : public Component
{
public:
    enum class Axis : int { axisX, axisY, axisZ };

    float speed = 1;                           // times 6.28 degrees a second
    bool updateWhilePaused = false;
    Axis axis = Axis::axisZ;
    float totalAngle = 0;                      // degrees after which it stops; 0: never
    bool autostart = true;
    std::function<void(ttRotate&)> OnEnd;

    void Play();                               // from anywhere in the circle
    void Stop() { m_speed = 0; }

    void Start() override;
    void Update() override;

private:
    float m_speed = 0, m_angle = 0;
    Quaternion m_startRotation;
};

// Swings its object about its z axis, to and fro.
class Swinging : public Component
{
public:
    float speed = 1;                           // a whole swing takes 57 seconds, divided by it
    float reach = 10;                          // degrees to both sides

    void Start() override;
    void Update() override;

private:
    float m_phase = 0;
    Quaternion m_startRotation;
};
