#pragma once
// What a road tester measures of a car. He drives its dynamics alone, on level ground without an end and with the aids that a
// new player has, so a minute at the wheel takes some milliseconds. Used by the tests and by bench_cars.
#include "carmodel/CarFactory.h"
#include "carmodel/CarUpgradeInfo.h"
#include "data/records/UpgradeRecords.h"
#include "driving/BaseCar.h"
#include "driving/PlayerCar.h"

// One car of each build, the lowest rating first.
inline std::vector<const PlayerCarMetaVask*> CarsOfThePriceList()
{
    std::vector<const PlayerCarMetaVask*> all, cars;
    for (const PlayerCarMetaVask& record : BaseModel::QueryAll<PlayerCarMetaVask>())
        all.push_back(&record);
    std::ranges::sort(all, {}, &PlayerCarMetaVask::baseRating);
    for (const PlayerCarMetaVask* record : all)
        if (std::ranges::find(cars, record->prefabName, &PlayerCarMetaVask::prefabName) == cars.end())
            cars.push_back(record);
    return cars;
}

inline std::vector<UpgradeName> KindsOfParts()
{
    std::vector<UpgradeName> kinds;
    for (int kind = 0; kind < int(UpgradeName::None); ++kind)
        if (UpgradeData().GetByLevel(UpgradeName(kind), 1))
            kinds.push_back(UpgradeName(kind));
    return kinds;
}

class RoadTest
{
public:
    static constexpr float step = 0.02f, g = 9.81f, hundred = 100 / 3.6f;

    BaseCar& baseCar;
    Car& car = *baseCar.car;
    const CarUpgradeInfo& parts = *baseCar.Get<CarUpgradeInfo>();
    RezoMaterial* ground = nullptr;                        // null: smooth asphalt
    RezoMaterial* verge = nullptr;                         // below the right wheels, where it differs

    explicit RoadTest(int carId) : baseCar(*CarFactory::CreatePlayerCar(carId)->baseCar) {}

    void Fit(const CarBaseDesc& desc) { baseCar.SetBaseDesc(desc); }
    void Fit(int level) { Fit(parts.AtLevels([=](UpgradeName) { return level; })); }
    void Fit(UpgradeName kind, int level) { Fit(parts.AtLevels([=](UpgradeName other) { return other == kind ? level : 0; })); }
    AccelLimits Promised(float speed = hundred) const { return car.CalcMaxAccel(4, speed, Forward, Right, {}); }

    // Seconds from standing to that speed.
    float Launch(float speed = hundred)
    {
        Start(0);
        car.SetAccelerate(1);
        float time = 0, before = 0;
        for (; Speed() < speed && time < 99; time += step)
        {
            before = Speed();
            Step();
        }
        return time - step * (Speed() - speed) / (Speed() - before);
    }

    // m/s
    float TopSpeed()
    {
        Start(0);
        car.SetAccelerate(1);
        float most = 0;
        for (float time = 0; time < 100; time += step, Step())
            most = std::max(most, Speed());
        return most;
    }

    // Metres from 100 km/h.
    float Stop()
    {
        Start(hundred);
        const Vector3 from = Position();
        car.SetBrake(1);
        for (int i = 0; i < 500 && Speed() > 0.1f; ++i)
            Step();
        return Distance(Position(), from);
    }

    // m/s² that it holds with full steering at that speed.
    float Cornering(float speed = hundred)
    {
        constexpr int settling = 200, measuring = 100;
        Start(speed);
        float sum = 0;
        for (int i = 0; i < settling + measuring; ++i)
        {
            car.SetSteer(-1, true, step);
            car.SetAccelerate(Clamp01(0.5f * (speed - Speed())));
            Step();
            sum += i < settling ? 0 : m_body.angularVelocity.y * Speed();
        }
        return sum / measuring;
    }

    // Seconds for a lap of a circle, with that grip.
    float Circle(float radius = 80) { return 2 * Pi * std::sqrt(radius / Cornering()); }

    struct Excursion
    {
        float speed = 0;           // m/s
        float aside = 0;           // metres that the verge has pulled it over
        float shake = 0;           // m/s² up and down, on average
    };

    // After three seconds at full throttle, with no key held that steers.
    Excursion GoAstray(float speed)
    {
        Start(speed);
        car.SetAccelerate(1);
        constexpr int steps = int(3 / step);
        float shake = 0;
        for (int i = 0; i < steps; ++i)
        {
            const float before = Velocity().y;
            car.SetSteer2(0, true, true, step);
            Step();
            shake += std::abs(Velocity().y - before) / step / steps;
        }
        return {Speed(), Position().x, shake};
    }

    struct KeyedRun
    {
        float mostSlip = 0;        // degrees between nose and course
        float lastTurn = 0;        // rad/s, a while after the keys were let go
    };

    // Left, then right, then nothing, with keys held down.
    KeyedRun Swerve(float speed, float throttle, float brake)
    {
        Start(speed);
        KeyedRun run;
        for (float time = 0; time < 6; time += step)
        {
            car.SetSteer2(time < 1.5f ? 1.0f : time < 3 ? -1.0f : 0.0f, true, true, step);
            car.SetAccelerate(throttle);
            car.SetBrake(time > 1 && time < 2 ? brake : 0);
            Step();
            if (Speed() > 10)
                run.mostSlip = std::max(run.mostSlip, std::abs(std::asin(Dot(Velocity(), Axis(0)) / Speed())) * RadToDeg);
        }
        run.lastTurn = std::abs(m_body.angularVelocity.y);
        return run;
    }

    struct Lap
    {
        float time = 0;            // seconds
        float stray = 0;           // metres from the middle of the road, at most
    };

    // From a standing start through straights, a hairpin, an S and a fast bend, each as fast as the driver trusts the car.
    Lap Road()
    {
        static const std::vector<RoadPoint> road = LayRoad();
        const std::vector<float> limits = SpeedLimits(road);
        const size_t finish = road.size() - 100;
        Start(0);
        Lap lap;
        for (size_t at = 0; lap.time < 200; lap.time += step, Step())
        {
            while (at < finish && Dot(Position() - road[at + 1].place, road[at + 1].way) > 0)
                ++at;
            if (at == finish)
            {
                lap.time -= Dot(Position() - road[at].place, road[at].way) / Speed();
                break;
            }
            const Vector3 right = Cross(Up, road[at].way);
            const float off = Dot(Position() - road[at].place, right);
            const float bend = road[at + size_t(0.2f * Speed())].bend;
            const float sideways = Speed() * Speed() * bend - 2 * off - 2.5f * Dot(Velocity(), right);
            const float slow = 10 / std::max(Speed(), 10.0f);      // at a walk the wheel steers by angle, not by grip
            car.SetSteer(-sideways / baseCar.dynoParams().sideAccelMax * (1 - 0.5f * slow * slow), true, step);
            car.SetAccelerate(Clamp01(limits[at] - Speed()));
            car.SetBrake(Clamp01(0.5f * (Speed() - limits[at])));
            lap.stray = std::max(lap.stray, std::abs(off));
        }
        return lap;
    }

private:
    struct RoadPoint               // one for each metre
    {
        Vector3 place, way;
        float bend;                // 1/m, to the right
    };

    static std::vector<RoadPoint> LayRoad()
    {
        const struct { int metres; float radius; } pieces[] = {
            {400, 0}, {110, 40}, {250, 0}, {110, -80}, {110, 80}, {500, 0}, {300, -170}, {200, 0}, {100, 55}, {400, 0}};
        std::vector<RoadPoint> road;
        Vector3 place{};
        float heading = 0, bend = 0;
        for (const auto& piece : pieces)
            for (int i = 0; i < piece.metres; ++i)
            {
                bend = Lerp(bend, piece.radius != 0 ? 1 / piece.radius : 0, 0.06f);
                heading += bend;
                road.push_back({place, {std::sin(heading), 0, std::cos(heading)}, bend});
                place += road.back().way;
            }
        return road;
    }

    std::vector<float> SpeedLimits(const std::vector<RoadPoint>& road) const
    {
        constexpr float nerve = 0.85f;                     // share of the grip that he uses
        const AccelLimits grip = Promised();
        std::vector<float> limits(road.size(), 200);
        for (size_t i = road.size() - 1; i-- > 0;)
        {
            const float used = std::min(1.0f, limits[i + 1] * limits[i + 1] * std::abs(road[i].bend) / grip.sideAccelMax);
            const float braking = 0.7f * grip.brakeAccelTyre * (1 - used);
            limits[i] = std::sqrt(std::min(limits[i + 1] * limits[i + 1] + 2 * braking,
                                           nerve * grip.sideAccelMax / std::max(std::abs(road[i].bend), 1e-5f)));
        }
        return limits;
    }

    Vector3 Axis(int column) const
    {
        const float* start = m_body.localToWorldMatrix + 4 * column;
        return {start[0], start[1], start[2]};
    }
    Vector3 Position() const { return Axis(3); }
    Vector3 Velocity() const { return FromRezo(m_body.velocity); }
    float Speed() const { return Length(Velocity()); }

    void Step()
    {
        RZ_ProcessCar(car.GetNative(), step, 1 / step);
        RZ_CarGetRigidBody(car.GetNative(), m_body);
    }

    // At the origin, settled on its springs and in the gear for that speed. The ground is told once: it is one plane.
    void Start(float speed)
    {
        RezoCar* dynamics = car.GetNative();
        RZ_CarGetRigidBody(dynamics, m_body);
        const Matrix4 upright(1);
        std::memcpy(m_body.localToWorldMatrix, &upright, sizeof upright);
        m_body.velocity = m_body.angularVelocity = {};
        for (int i = 0; i < Car::maxNumberOfWheels; ++i)
        {
            RezoMaterial* below = verge && !WheelIndex::IsLeft(i) ? verge : ground;
            RZ_WheelSetRayTraceRes(car.GetWheel(i).GetNative(), false, {.normal = {0, 1, 0}, .material = below});
        }
        RZ_CarResetTransmission(dynamics);
        car.SetGear(car.GetOptimalGear(speed * 1.15f, 0, 1, true));
        car.SetRpm(car.engineIdleRPM());
        car.SetAccelerate(0);
        car.SetBrake(speed > 0 ? 0.0f : 1.0f);
        for (int i = 0; i < 60; ++i)
        {
            m_body.velocity = {0, m_body.velocity.y, speed};
            m_body.localToWorldMatrix[14] = 0;
            RZ_CarSetRigidBody(dynamics, m_body);
            car.SetSteer(0, false, step);
            Step();
        }
        car.SetBrake(0);
    }

    RigidBodyDesc m_body;
};
