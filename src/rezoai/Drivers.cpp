/*
 * Turns the list of cars and the requests into a route, a pace and a steering output for each
 * driven car. SetCars rebuilds the cars but matches drivers by uid, so that routes and
 * half-finished plans live on from step to step. Update joins requests to drivers, lets them plan
 * in turns from a shared budget of grid points, then writes one output per driver. A plan runs
 * from MakeTask through FindRoute to Choose; until it is finished, Follow keeps to the previous
 * route. Requests and cars should be set before Update, which works with the latest of both.
 */
#include "rezoai/Drivers.h"
#include <algorithm>
#include <cmath>

using namespace RezoAIApi;

namespace
{
constexpr uint32_t stepsBetweenPlans = 5;       // a tenth of a second; drivers take turns
constexpr float    noWish = 100;                // seconds; who has that much time for a line keeps his own
constexpr float    unhurried = 5;               // seconds; with more time his line is only a liking
constexpr float    linePull = 0.1f;
constexpr float    requestPull = 0.4f;
constexpr float    mostHeldUp = 2;              // seconds after which a racer has given up his line for any way past
constexpr float    leadTime = 0.8f;             // seconds that a driver looks ahead
constexpr float    sideLead = 0.5f;             // the same for side speed, which answers sooner than the steering
constexpr float    nearestLook = 8;             // metres
constexpr float    farthestLook = 60;

bool IsSane(float value, float limit)
{
    return std::abs(value) <= limit;            // false for NaN
}

float SaneOrZero(float value, float limit)
{
    return IsSane(value, limit) ? value : 0;
}

// Positions beyond any road, speeds beyond any car: such a record would lead others astray.
bool IsUsable(const CarInput& car)
{
    return IsSane(car.posX, 1000) && IsSane(car.posZ, 1e7f) && IsSane(car.speedX, 300) && IsSane(car.speedZ, 300)
        && IsSane(car.halfWidth, 100) && IsSane(car.halfHeight, 1000) && car.halfWidth >= 0 && car.halfHeight >= 0;
}

// Odd values here do not cost the car its place, unlike those that IsUsable tests. A value beyond
// its limit becomes 0, not the limit, and is then raised to the minimum: a maxSideVel of 150 ends
// as 0.5. The minimums also keep the ranges in Follow from turning round.
CarInput WithSaneLimits(CarInput car)
{
    car.accelX = SaneOrZero(car.accelX, 50);
    car.accelZ = SaneOrZero(car.accelZ, 50);
    car.rInv = SaneOrZero(car.rInv, 1);
    car.maxAccelFront = std::max(SaneOrZero(car.maxAccelFront, 100), 0.0f);
    car.maxAccelBrake = std::max(SaneOrZero(car.maxAccelBrake, 100), 0.0f);
    car.maxSideVel = std::max(SaneOrZero(car.maxSideVel, 100), 0.5f);
    car.maxSideAccel = std::max(SaneOrZero(car.maxSideAccel, 100), 0.5f);
    return car;
}
}

Drivers::Drivers()
{
    // Room for the largest lists that the API passes on, so that filling them in a step need not
    // allocate.
    m_cars.reserve(MAX_CARS);
    m_requests.reserve(MAX_COPS);
    m_drivers.reserve(MAX_CARS);
    m_outputs.reserve(MAX_CARS);
}

void Drivers::SetRequests(std::span<const CarTargetInput> requests)
{
    m_requests.clear();
    // An infinite targetT passes and counts as no hurry, since it is above noWish; NaN would slip
    // through later comparisons and is left out.
    for (const CarTargetInput& request : requests)
        if (IsSane(request.targetX, 1000) && !std::isnan(request.targetT) && !std::isnan(request.targetV) && !std::isnan(request.extraBrake))
            m_requests.push_back(request);
}

void Drivers::SetCars(std::span<const CarInput> cars)
{
    m_cars.clear();
    m_outputs.clear();
    // Drivers are marked absent, marked present again when their car turns up in the list, and
    // erased at the end if it did not.
    for (Driver& driver : m_drivers)
        driver.present = false;

    for (const CarInput& input : cars)
    {
        if (!IsUsable(input))
            continue;
        const CarInput car = WithSaneLimits(input);
        m_cars.push_back({car});
        // Cars that nobody drives stay in m_cars, where route searches see them.
        if (!IsDriven(car))
            continue;
        const auto known = std::ranges::find(m_drivers, car.uid, [](const Driver& driver) { return driver.car.uid; });
        // A new driver takes his present place and side speed as his line and last wish, so his
        // first output does not jerk the car. If a uid comes twice, the driver keeps the later
        // record.
        if (known == m_drivers.end())
            m_drivers.push_back({.car = car, .turn = m_driversSoFar++, .line = car.posX, .sideSpeed = car.speedX});
        else
        {
            // Only the record is replaced; route, pace and plan carry on.
            known->car = car;
            known->present = true;
        }
    }
    // Erasing moves the drivers behind, so pointers from Find do not outlast this call.
    std::erase_if(m_drivers, [](const Driver& driver) { return !driver.present; });
}

bool Drivers::IsDriven(const CarInput& car) const
{
    return car.type == CarType::Cop || car.type == CarType::Racer || (car.type == CarType::Player && settings.playerDriven);
}

const Driver* Drivers::Find(int uid) const
{
    const auto found = std::ranges::find(m_drivers, uid, [](const Driver& driver) { return driver.car.uid; });
    return found == m_drivers.end() ? nullptr : &*found;
}

void Drivers::Update(float dt)
{
    ++m_step;
    for (Driver& driver : m_drivers)
    {
        driver.route.age += dt;
        // A plan may span several steps, so its best route so far ages along with the one being
        // driven.
        driver.best.route.age += dt;
        driver.newRoute = false;
        // Counts up while slower than full pace and down again otherwise: 1.5 s of coasting and
        // then 0.5 s at full pace leave 1.0.
        driver.heldUpFor = std::clamp(driver.heldUpFor + (driver.pace == Pace::Full ? -dt : dt), 0.0f, mostHeldUp);
    }
    // Comes before Plan, since MakeTask reads the request, and before Follow, which takes speed
    // limit and braking from it.
    JoinRequests();
    Plan();
    m_outputs.clear();
    for (Driver& driver : m_drivers)
        Follow(driver, dt);
}

void Drivers::JoinRequests()
{
    for (Driver& driver : m_drivers)
    {
        // Emptied each step, so a request that has left the list ends here. If several name the
        // same car, the last one counts.
        driver.request = {};
        if (!settings.obeyRequests)
            continue;
        for (const CarTargetInput& request : m_requests)
            if (request.uid == driver.car.uid)
                driver.request = request;
    }
}

// Everyone gets a turn before anyone gets a second one, also when there is not time for all in one step.
void Drivers::Plan()
{
    // These point at the drivers' own routes, so a route chosen further down is seen at once by
    // the drivers who plan after it.
    for (RoadUser& user : m_cars)
        if (const Driver* driver = IsDriven(user.car) ? Find(user.car.uid) : nullptr; driver && driver->hasRoute)
            user.route = &driver->route;

    int left = settings.tracePerUpdate;
    const size_t count = m_drivers.size();
    for (size_t i = 0; i < count; ++i)
    {
        const size_t turn = (m_firstToPlan + i) % count;
        Driver&      driver = m_drivers[turn];
        // The turn spreads the work over steps: driver 7 starts a plan when m_step is 3, 8, 13.
        // One without a route starts at once.
        if (!driver.hasRoute || (m_step + driver.turn) % stepsBetweenPlans == 0)
            driver.planning = true;
        if (!driver.planning)
            continue;
        const int own = driver.car.type == CarType::Cop ? settings.tracePerCop : settings.tracePerRacer;
        const int used = PlanSome(driver, std::min(own, left));
        // He got nothing because the shared budget ran low, not because of his own limit, so the
        // next step begins with him. With the defaults of 6400 and 800 at least eight drivers get
        // their turn before that.
        if (used == 0 && left < own)
        {
            m_firstToPlan = turn;
            return;
        }
        left -= used;
    }
}

int Drivers::PlanSome(Driver& driver, int nodes)
{
    int used = 0;
    while (driver.planning)
    {
        const int columns = std::min((nodes - used) / Route::steps, maxRouteColumns);
        // Too few columns for a search. The driver stays in planning and goes on with nextPace at
        // his next turn.
        if (columns < 5)
            break;
        RouteTask task = MakeTask(driver);
        task.columns = columns;
        task.pace = driver.nextPace;
        // Tells the pace he drives now, not the one being tried.
        task.heldUp = driver.pace != Pace::Full;
        FoundRoute found = FindRoute(task, m_cars);
        used += columns * Route::steps;

        // Slowing down has its price too, and changing one's mind looks nervous.
        found.cost += 4 * static_cast<int>(task.pace) + (task.pace == driver.pace ? 0 : 1);
        // Each plan begins with Full, which therefore replaces the best of the plan before,
        // whatever it cost. Slower paces must be cheaper, with their surcharge, to win.
        if (task.pace == Pace::Full || found.cost < driver.best.cost)
        {
            driver.best = found;
            driver.bestPace = task.pace;
        }
        // The search ends at a free way or after the last pace, but Choose takes the cheapest
        // route, which may belong to an earlier pace.
        if (found.free || task.pace == Pace::Brake)
            Choose(driver);
        else
            driver.nextPace = static_cast<Pace>(static_cast<int>(task.pace) + 1);
    }
    return used;
}

void Drivers::Choose(Driver& driver)
{
    driver.route = driver.best.route;
    if (settings.roundOffRoutes)
        RoundOff(driver.route);
    // Taken from the route before rounding. Its far end becomes the line that he keeps to from now
    // on.
    driver.line = driver.best.route.x.back();
    driver.pace = driver.bestPace;
    driver.hasRoute = true;
    driver.newRoute = true;
    driver.planning = false;
    driver.nextPace = Pace::Full;
}

const CarInput* Drivers::Prey(const Driver& driver) const
{
    if (driver.request.uid == -1 || driver.request.targetUid < 0)
        return nullptr;
    // A prey that is not on the road, or whose record was left out, gives null, and the chase is
    // then dropped.
    for (const RoadUser& user : m_cars)
        if (user.car.uid == driver.request.targetUid)
            return &user.car;
    return nullptr;
}

RouteTask Drivers::MakeTask(const Driver& driver) const
{
    const CarInput& car = driver.car;
    RouteTask task;
    task.car = car;
    task.roadLeft = roadLeft;
    task.roadRight = roadRight;
    task.softLeft = softLeft;
    task.softRight = softRight;
    task.wantedX = driver.line;
    task.plan = driver.hasRoute ? &driver.route : nullptr;
    task.pull = linePull;
    task.predictSideways = settings.predictSideways;

    const CarTargetInput& request = driver.request;
    const CarInput*       prey = Prey(driver);
    const bool            angry = car.type != CarType::Cop || settings.angryCops;      // does not steer round it
    if (prey && angry)
        task.preyUid = prey->uid;

    if (request.uid != -1 && request.targetT < noWish)
    {
        // Callers count the time anew in every step, so each moment covers its share of the way.
        const float share = std::min(1.0f, 1.5f * leadTime / std::max(request.targetT, 0.01f));
        const float targetX = std::clamp(request.targetX, task.roadLeft, task.roadRight);
        // At 4 s to go the share is 1.2 / 4 = 0.3, so a car at 0 that is to reach 3 aims for 0.9
        // now. From 1.2 s downwards it aims for the full target.
        task.wantedX = car.posX + (targetX - car.posX) * share;
    }
    else if (prey)
    {
        const bool  alongside = std::abs(prey->posZ - car.posZ) < prey->halfHeight + car.halfHeight;
        const float side = car.posX < prey->posX ? -1.0f : 1.0f;
        // On the side where the car already is, with half a metre between them: prey at 2, car at
        // 0 and half widths of 1 give 2 - 2.5 = -0.5. Only an angry chaser whose length overlaps
        // the prey's aims at its middle instead.
        const float beside = prey->posX + side * (prey->halfWidth + car.halfWidth + 0.5f);
        task.wantedX = angry && alongside ? prey->posX : beside;
    }
    else
        return task;

    // Only reached with a request or a prey: the old route no longer counts and the pull is four
    // times the usual one.
    task.plan = nullptr;
    task.pull = requestPull;
    // With plenty of time the pull is the usual 0.1 and fades the longer he is held up: 0.06 after
    // 1 s, 0.02 after 2 s.
    if (!prey && request.targetT > unhurried)
        task.pull = std::lerp(linePull, linePull / 5, driver.heldUpFor / mostHeldUp);
    return task;
}

float Drivers::WantedAcceleration(const Driver& driver) const
{
    const CarInput& car = driver.car;
    float accel = car.maxAccelFront;
    if (driver.pace == Pace::Coast)
        accel = -0.2f;      // closes the throttle, does not yet brake
    else if (driver.pace == Pace::Brake)
        accel = -std::max(car.maxAccelBrake, 1.0f);

    const CarTargetInput& request = driver.request;
    if (request.uid == -1)
        return accel;
    // The excess speed is to go in about a second: at 35 m/s with a limit of 30 this asks for -5
    // m/s², at 28 for at most 2.
    if (request.targetV > 0)
        accel = std::min(accel, request.targetV - car.speedZ);
    // The stronger braking wins. Half extraBrake with 8 m/s² of brakes gives -4, which does not
    // soften a harder braking from the pace.
    if (request.extraBrake > 0)
        accel = std::min(accel, -std::min(request.extraBrake, 1.0f) * std::max(car.maxAccelBrake, 1.0f));
    return accel;
}

void Drivers::Follow(Driver& driver, float dt)
{
    const CarInput& car = driver.car;
    // Without a route the path is the car's own x, so it asks for no side movement.
    const auto  pathAt = [&](float time) { return driver.hasRoute ? driver.route.At(time) : car.posX; };

    const float wanted = std::clamp((pathAt(sideLead) - car.posX) / sideLead, -car.maxSideVel, car.maxSideVel);
    const float change = car.maxSideAccel * dt;
    // Changes from the last wish, not from the measured side speed. With 5 m/s² and a step of 0.02
    // s it moves by at most 0.1 m/s.
    driver.sideSpeed = std::clamp(wanted, driver.sideSpeed - change, driver.sideSpeed + change);

    // At least 1, because look is divided by it below; the direction along the road does not
    // matter here.
    const float speed = std::max(std::abs(car.speedZ), 1.0f);
    const float look = std::clamp(speed * leadTime, nearestLook, farthestLook);

    CarOutput output;
    output.targetSpeedX = driver.sideSpeed;
    // The look distance is turned back into time after its limits: at 5 m/s it is 8 m and thus 1.6
    // s ahead, at 100 m/s 60 m and 0.6 s.
    output.targetPosX = pathAt(look / speed) - car.posX;
    output.targetPosZ = look;
    // The difference between wanted and present heading, to be closed within the lead time.
    output.targetSpeedAng = (std::atan2(driver.sideSpeed, speed) - std::atan2(car.speedX, speed)) / leadTime;
    output.accelZ = WantedAcceleration(driver);
    output.type = car.type;
    output.uid = car.uid;
    output.brouteBuildFinish = driver.planning ? 0 : 1;
    output.brouteNoRebuild = driver.newRoute ? 0 : 1;
    m_outputs.push_back(output);
}
