#pragma once
#include "rezoai/RezoAI.h"
#include <random>
#include <set>
#include <vector>

// A straight road with simple cars, to see how the driving AI gets along. Driven cars answer to its outputs as the
// game's cars do: the brakes hardly work, and above 50 km/h side speed follows the wanted one by a few percent a step.
struct TrafficCar
{
    RezoAIApi::CarInput state;
    float topSpeed = 0;         // m/s
    float lane = 0;             // x that a traffic car keeps to
    float heading = 0;          // radians, positive to the right
    float turning = 0;          // rad/s
    bool  driven = false;
};

class TrafficWorld
{
public:
    static constexpr float step = 0.02f;        // seconds

    std::vector<TrafficCar> cars;
    std::vector<RezoAIApi::CarTargetInput> requests;
    int contacts = 0;           // of driven cars, each touch counted once

    explicit TrafficWorld(float roadHalfWidth);

    TrafficCar& Add(RezoAIApi::CarType type, float x, float z, float speed, float topSpeed);
    void Fill(const std::vector<float>& lanes, float perKilometre, float from, float to, uint32_t seed);
    void Step();

private:
    void DriveTraffic(TrafficCar& car);
    void Drive(TrafficCar& car, const RezoAIApi::CarOutput& output);
    void CountContacts();

    std::set<std::pair<int, int>> m_touching;
};
