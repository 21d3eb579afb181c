/*
 * Simulates a straight road on which the AI's wishes become motion. Each step passes the state of
 * all cars to RezoAI, applies every answer through Drive, moves the remaining cars by DriveTraffic
 * and then counts new contacts. The new state is the input of the next step, which closes the loop
 * between planner and car. An answer finds its car by uid, which is the index plus one, so cars
 * must not be removed or reordered.
 */
#include "TrafficWorld.h"
#include <algorithm>
#include <cmath>

using namespace RezoAIApi;

namespace
{
constexpr float gravity = 9.81f;

// Rises from 0 to 1 between two speeds in km/h, whatever the sign: with 50 and 100, a car at 75
// km/h gets 0.5.
float KmhRange(float speed, float from, float to)
{
    return std::clamp((std::abs(speed) * 3.6f - from) / (to - from), 0.0f, 1.0f);
}
}

TrafficWorld::TrafficWorld(float roadHalfWidth)
{
    RezoAI_Reset();
    RezoAI_SetRoadInfo(-roadHalfWidth, roadHalfWidth);
}

// The reference returned is good only until the next Add, which may move the cars in memory.
TrafficCar& TrafficWorld::Add(CarType type, float x, float z, float speed, float topSpeed)
{
    TrafficCar car;
    car.state.posX = x;
    car.state.posZ = z;
    car.state.halfWidth = 0.95f;
    car.state.halfHeight = 2.2f;
    car.state.speedZ = speed;
    car.state.type = type;
    car.state.uid = static_cast<int>(cars.size()) + 1;
    car.state.maxAccelFront = 0.5f * gravity;
    car.state.maxAccelBrake = 1.5f * gravity;
    car.state.maxSideVel = 0.4f * gravity;
    car.state.maxSideAccel = 0.8f * gravity;
    car.topSpeed = topSpeed;
    car.lane = x;
    cars.push_back(car);
    return cars.back();
}

// Cars at random places, each with its own speed. A lane left of the centre line is not special here.
void TrafficWorld::Fill(const std::vector<float>& lanes, float perKilometre, float from, float to, uint32_t seed)
{
    // The raw numbers of this generator are fixed by the standard, unlike the results of the
    // library's distributions, so a seed gives the same traffic everywhere. Changing the order of
    // the draws changes that traffic.
    std::mt19937 random(seed);
    const auto between = [&](float a, float b) { return a + (b - a) * static_cast<float>(random() % 10001) / 10000; };
    const int count = static_cast<int>(std::lround((to - from) / 1000 * perKilometre));
    // Only a placed car advances i, so a lane is tried again until a gap is found. The limit on
    // tries ends the loop when the road is too full.
    for (int i = 0, tries = 0; i < count && tries < 100000; ++tries)
    {
        const float lane = lanes[i % lanes.size()];
        const float z = between(from, to);
        const bool taken = std::ranges::any_of(cars, [&](const TrafficCar& car)
        {
            // Lanes 3.6 m apart do not block each other; a racer at 1.8 does block its neighbours.
            return std::abs(car.state.posX - lane) < 2 && std::abs(car.state.posZ - z) < 20;
        });
        if (taken)
            continue;
        const float speed = between(70, 110) / 3.6f;
        Add(CarType::Traffic, lane + between(-0.3f, 0.3f), z, speed, speed);
        ++i;
    }
}

void TrafficWorld::Step()
{
    std::vector<CarInput> inputs;
    for (const TrafficCar& car : cars)
        inputs.push_back(car.state);
    RezoAI_SetCarsTargets(requests.data(), static_cast<int>(requests.size()));
    RezoAI_SetCars(inputs.data(), static_cast<int>(inputs.size()));
    RezoAI_UpdateCars(step);
    CarOutput outputs[MAX_CARS];
    int count = 0;
    RezoAI_GetCars(outputs, &count);

    for (TrafficCar& car : cars)
        car.driven = false;
    for (int i = 0; i < count; ++i)
        Drive(cars[outputs[i].uid - 1], outputs[i]);
    // Cars are moved one after another, so traffic later in the list already sees the new places
    // of those before it.
    for (TrafficCar& car : cars)
    {
        if (!car.driven)
            DriveTraffic(car);
        car.state.posX += car.state.speedX * step;
        car.state.posZ += car.state.speedZ * step;
    }
    CountContacts();
}

void TrafficWorld::Drive(TrafficCar& car, const CarOutput& output)
{
    CarInput&   state = car.state;
    // Kept above zero because it is a divisor below.
    const float speed = std::max(state.speedZ, 0.1f);
    car.driven = true;

    // A wish to slow down brakes gently, at most 0.1; only going over the top speed brakes harder,
    // 2 m/s too much giving 0.2.
    const float wish = output.accelZ < 0 ? std::min(-0.15f * output.accelZ, 0.1f) : 0;
    const float brake = std::max(wish, (speed - car.topSpeed) * 0.1f);
    const float throttle = brake > 0.01f ? 0 : 1;
    const float drag = 0.0003f * speed * speed + 0.2f;
    // At 40 m/s with full throttle: 5.5 - 0.68 = 4.82 m/s². Without throttle another 0.3 is lost,
    // and a brake below 0.05 only coasts.
    state.accelZ = throttle * std::min(5.5f, 230 / speed) - drag - (throttle > 0 ? 0 : 0.3f)
                 - (brake < 0.05f ? 0 : std::min(brake, 1.0f) * gravity);
    state.speedZ = std::max(0.0f, state.speedZ + state.accelZ * step);

    // The wheels turn the car. Nose and side speed pull each other along, as tyres do.
    const float toTarget = std::atan2(output.targetPosX, output.targetPosZ);
    // Looks 0.1 s ahead along the current turn, so that steering eases off before the car points
    // at the target.
    const float course = std::atan2(state.speedX, speed) + car.turning * 0.1f;
    const float steer = std::clamp(std::sin(toTarget - course) * 6.5f * KmhRange(speed, 0, 30), -1.0f, 1.0f);
    // Turning is limited to 1 g sideways at speed, 0.245 rad/s at 40 m/s, and by speed / 6 when
    // slow.
    const float turning = steer * std::min(gravity / speed, speed / 6);
    car.turning += (turning - car.turning) * 0.15f;
    car.heading += car.turning * step + (std::atan2(state.speedX, speed) - car.heading) * 0.05f;

    const float before = state.speedX;
    state.speedX += (std::sin(car.heading) * speed - state.speedX) * 0.1f;
    // From 50 km/h on, the side speed asked for is also followed directly, at 7% of the difference
    // per step from 100 km/h.
    state.speedX += KmhRange(speed, 50, 100) * (output.targetSpeedX - state.speedX) * 0.07f;
    state.accelX = (state.speedX - before) / step;
}

void TrafficWorld::DriveTraffic(TrafficCar& car)
{
    CarInput& state = car.state;
    float wanted = car.topSpeed;
    for (const TrafficCar& other : cars)
    {
        // Measured in the car's own direction, less about one car length.
        const float gap = (other.state.posZ - state.posZ) * (car.topSpeed < 0 ? -1 : 1) - 5;
        // Follows whoever ahead is slower than the speed found so far. With a gap of 6 behind a
        // car at 20 m/s it wants 10, and with no gap left it wants to stop.
        if (&other != &car && gap > -4 && gap < 40 && std::abs(other.state.posX - state.posX) < 1.8f && std::abs(other.state.speedZ) < std::abs(wanted))
            wanted = other.state.speedZ * std::clamp(gap / 12, 0.0f, 1.0f);
    }
    const float accel = std::clamp(wanted - state.speedZ, -5.0f, 2.0f);
    state.accelZ = accel;
    state.speedZ += accel * step;
}

void TrafficWorld::CountContacts()
{
    for (const TrafficCar& car : cars)
    {
        // Contacts between two undriven cars do not count.
        if (!car.driven)
            continue;
        for (const TrafficCar& other : cars)
        {
            // A pair of driven cars is handled once, from the lower uid, so each pair has one key.
            const bool counted = other.driven && other.state.uid <= car.state.uid;
            if (counted || other.state.uid == car.state.uid)
                continue;
            const std::pair pair(car.state.uid, other.state.uid);
            // Negative when the bodies overlap: centres 1.7 m apart sideways give 1.7 - 1.9 =
            // -0.2. Both directions must overlap for a contact.
            const float sides = std::abs(car.state.posX - other.state.posX) - car.state.halfWidth - other.state.halfWidth;
            const float ends = std::abs(car.state.posZ - other.state.posZ) - car.state.halfHeight - other.state.halfHeight;
            // A pair counts once for as long as it stays in the set, and leaves it only with more
            // than 0.3 m of clearance, so trembling at the edge is not counted again.
            if (sides < 0 && ends < 0)
                contacts += m_touching.insert(pair).second;
            else if (sides > 0.3f || ends > 0.3f)
                m_touching.erase(pair);
        }
    }
}
