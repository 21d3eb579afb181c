#include "rezoai/RouteSearch.h"
#include <algorithm>
#include <cmath>

using RezoAIApi::CarInput;

namespace
{
constexpr int   steps = Route::steps;
constexpr float stepTime = Route::nearStepTime;
constexpr float columnWidth = 0.35f;    // metres
constexpr int   maxSideSpeed = 3;       // columns in one step
constexpr int   sideSpeeds = 2 * maxSideSpeed + 1;

// Room that a good driver leaves.
constexpr float sideRoom = 0.25f;       // metres, less is a hit
constexpr float sideComfort = 1.0f;     // metres more, in which closeness still costs
constexpr float frontRoom = 3.0f;       // metres
constexpr float cutInTime = 1.5f;       // seconds that a faster car behind needs to react
constexpr float cutInRoom = 1.0f;       // metres
constexpr float answerTime = 0.35f;     // seconds by which a car lags behind its driver's wishes
constexpr float patience = 2.5f;        // seconds before reaching a slower car in which to leave its lane

// Costs. A hit outweighs any manoeuvre; the others decide how calm a driver looks.
constexpr float hitCost = 60;
constexpr float hitSpeedCost = 4;       // for each m/s of closing speed
constexpr float closeFollowCost = 4;
constexpr float closeCost = 0.8f;
constexpr float tailCost = 0.35f;
constexpr float sideSpeedCost = 0.04f;
constexpr float sideChangeCost = 0.35f;
constexpr float softCost = 20;          // for a step with the whole car on soft ground

// Without the throttle a fast car loses this much, and a little more with the brakes it may use.
constexpr float coastDecel = 0.9f;      // m/s²
constexpr float brakeDecel = 1.9f;
constexpr float lateDecel = 1.0f;       // what needs more than this must be slowed down for now
constexpr float slowestPace = 8;        // m/s

// Nobody accelerates for long, except a driver who was held up and sees a gap.
constexpr float accelTime = 1;          // seconds
constexpr float eagerTime = 3;
constexpr float eagerAccel = 2;         // m/s²

// Metres gained by a car that accelerates for a while and then keeps its speed.
float Gained(float accel, float duration, float time)
{
    const float accelerated = std::min(time, duration);
    return accel * accelerated * (time - 0.5f * accelerated);
}

using Distances = std::array<float, steps + 1>;

// Seconds at each step, and from the step before. As tables they let the compiler work on several steps at once.
constexpr struct StepTimes
{
    float at[steps + 1] = {}, length[steps + 1] = {};

    constexpr StepTimes()
    {
        for (int i = 1; i <= steps; ++i)
        {
            at[i] = Route::TimeAt(i);
            length[i] = i <= Route::nearSteps ? Route::nearStepTime : Route::farStepTime;
        }
    }
} stepTimes;

Distances PredictOwnZ(const CarInput& car, Pace pace, bool heldUp)
{
    float accel = std::max(car.accelZ, 0.0f);
    float duration = accelTime;
    if (pace != Pace::Full)
    {
        accel = pace == Pace::Brake ? -brakeDecel : -coastDecel;
        duration = std::max(car.speedZ - slowestPace, 0.0f) / -accel;
    }
    else if (heldUp)
    {
        accel = eagerAccel;
        duration = eagerTime;
    }

    Distances z;
    for (int i = 0; i <= steps; ++i)
        z[i] = car.speedZ * Route::TimeAt(i) + Gained(accel, duration, Route::TimeAt(i));
    return z;
}

// This is where the AI spends its time. Loops over a row have a constant length, so that the compiler takes four columns at
// once and needs no counter; the row has room for them to be shifted by a side speed.
constexpr int rowWidth = 28;
using Row = std::array<float, rowWidth + 4>;
static_assert(maxRouteColumns <= rowWidth && rowWidth + maxSideSpeed <= std::tuple_size_v<Row>);

struct Grid
{
    int columns = 0;
    int startColumn = 0;
    Row x;                          // metres, also beside the grid
    Row danger[steps + 1] = {};
    Row hit[steps + 1] = {};        // above 0: somebody is in the way

    void Lay(float firstX)
    {
        for (int column = 0; column < int(x.size()); ++column)
            x[column] = firstX + column * columnWidth;
    }
};

// One column lies exactly on the wanted line, so that a car on a free road follows it without a wiggle.
void LayColumns(Grid& grid, const RouteTask& task)
{
    const float left = task.roadLeft + task.car.halfWidth;
    const float right = task.roadRight - task.car.halfWidth;
    if (right <= left)
    {
        grid.columns = 1;
        return grid.Lay(0.5f * (left + right));
    }
    const float wanted = std::clamp(task.wantedX, left, right);
    const int   first = static_cast<int>(std::ceil((left - wanted) / columnWidth - 0.001f));
    const int   last = static_cast<int>(std::floor((right - wanted) / columnWidth + 0.001f));
    const int   own = std::clamp(static_cast<int>(std::lround((std::clamp(task.car.posX, left, right) - wanted) / columnWidth)), first, last);

    grid.columns = std::min(last - first + 1, task.columns);
    const int start = std::clamp(own - grid.columns / 2, first, last - grid.columns + 1);
    grid.startColumn = own - start;
    grid.Lay(wanted + start * columnWidth);
}

float PredictX(const RoadUser& user, float time, bool sideways)
{
    if (user.route)
        return user.route->At(time);
    if (!sideways)
        return user.car.posX;
    // A lane change ends after a second or so.
    const float moving = std::min(time, 1.0f);
    return user.car.posX + user.car.speedX * moving + 0.25f * user.car.accelX * moving * moving;    // half trusted: it is noisy
}

// How near another car is to each column. Most keep their x for nearly all steps, so it is worked out once for all of these.
struct Neighbour
{
    float x = NAN;      // not placed yet
    Row   touches;      // 1 where both cars would touch, else 0
    Row   close;        // there 0, beside it the cost of passing so close
    Row   follows;      // 0 to 1: by how much that column is in its lane

    void MoveTo(float newX, float halfWidths, const Grid& grid)
    {
        x = newX;
        for (int column = 0; column < rowWidth; ++column)
        {
            const float apart = std::abs(grid.x[column] - x), room = apart - (halfWidths + sideRoom);
            const float beside = std::max(1 - room / sideComfort, 0.0f), cost = closeCost * beside * beside;
            touches[column] = room < 0 ? 1.0f : 0.0f;
            close[column] = room < 0 ? 0.0f : cost;
            follows[column] = std::clamp(1 - (apart - halfWidths) / sideRoom, 0.0f, 1.0f);
        }
    }
};

void Add(Row& sum, const Row& row, float times)
{
#pragma GCC unroll 7
    for (int column = 0; column < rowWidth; ++column)
        sum[column] += row[column] * times;
}

void MarkUser(Grid& grid, const RouteTask& task, const Distances& ownZ, const RoadUser& user)
{
    const CarInput& car = task.car;
    const CarInput& other = user.car;
    const float halfWidths = car.halfWidth + other.halfWidth;
    const float halfLengths = car.halfHeight + other.halfHeight;
    const float gap = other.posZ - car.posZ;

    if (other.uid == task.preyUid && std::abs(gap) < halfLengths)
        return;
    // Who comes from behind has to look out himself, unless I would cut right in front of him. Were both to give way
    // to each other, both would dither.
    const bool sameLane = std::abs(other.posX - car.posX) < halfWidths;
    const bool farBehind = -gap - halfLengths > cutInTime * (other.speedZ - car.speedZ) + cutInRoom;
    if (gap < -halfLengths && (sameLane || farBehind))
        return;

    // A braking car comes to a halt, it does not roll back.
    float accel = other.accelZ;
    if (accel * other.speedZ < 0)
        accel = std::copysign(std::min(std::abs(accel), std::abs(other.speedZ)), accel);

    // There is no need to slow down yet for a car that gentle braking later on will do for.
    const float room = gap - halfLengths - frontRoom;
    const float approach = car.speedZ + (task.heldUp ? eagerAccel : 0.0f) - other.speedZ;
    const bool  urgent = room < 0 || (approach > 0 && approach * approach > 2 * lateDecel * room);

    // The grid's points stand for the time around them, half a step before and after.
    const auto gapAt = [&](int i)
    {
        return gap + other.speedZ * stepTimes.at[i] + Gained(accel, accelTime, stepTimes.at[i]) - ownZ[i];
    };
    const float lastGap = gapAt(steps);
    const float reach = halfLengths + 50;
    if ((gap > reach && lastGap > reach) || (gap < -reach && lastGap < -reach))
        return;

    Distances gaps, gapsAfter, closings, fronts;
    gaps[0] = gap;
    for (int i = 1; i <= steps; ++i)
        gaps[i] = gapAt(i);
    for (int i = 0; i < steps; ++i)
        gapsAfter[i] = 0.5f * (gaps[i] + gaps[i + 1]);
    gapsAfter[steps] = lastGap;
    for (int i = 1; i <= steps; ++i)
    {
        closings[i] = (gapsAfter[i - 1] - gapsAfter[i]) / stepTimes.length[i];
        fronts[i] = halfLengths + frontRoom + std::max(closings[i], 0.0f) * answerTime;
    }

    Neighbour neighbour;
    for (int i = 1; i <= steps; ++i)
    {
        const float before = gapsAfter[i - 1], after = gapsAfter[i], closing = closings[i], front = fronts[i];
        const float time = stepTimes.at[i];
        const bool  meets = std::min(before, after) < front && std::max(before, after) > -halfLengths;
        const bool  nears = closing > 1 && after >= front && after - front < patience * closing;
        if (!meets && !nears)
            continue;
        if (const float x = PredictX(user, time, task.predictSideways); x != neighbour.x)
            neighbour.MoveTo(x, halfWidths, grid);
        if (meets)
        {
            // What is far off may still change.
            const float certainty = 1 - 0.6f * time / Route::TimeAt(steps);
            const bool  touching = std::min(before, after) < halfLengths;
            const float hit = ((touching ? hitCost : closeFollowCost) + hitSpeedCost * std::abs(closing)) * certainty;
            Add(grid.danger[i], neighbour.touches, hit);
            Add(grid.danger[i], neighbour.close, 1);
            if (urgent)
                Add(grid.hit[i], neighbour.touches, 1);
        }
        else
        {
            const float left = (after - front) / closing;   // seconds
            Add(grid.danger[i], neighbour.follows, tailCost * (1 - left / patience));
        }
    }
}

struct Limits
{
    int speed = 1;      // columns in one step
    int change = 1;     // of the speed, from one step to the next
};

Limits SideLimits(const CarInput& car)
{
    // A bend needs part of the grip.
    const float bend = car.speedZ * car.speedZ * std::abs(car.rInv);
    const float accel = std::max(car.maxSideAccel - bend, 0.3f * car.maxSideAccel);
    Limits limits;
    limits.speed = std::clamp(static_cast<int>(car.maxSideVel * stepTime / columnWidth), 1, maxSideSpeed);
    limits.change = std::clamp(static_cast<int>(accel * stepTime * stepTime / columnWidth), 1, limits.speed);
    return limits;
}

// Costs of all columns in a row, one row for each side speed.
constexpr float never = 1e9f;
using Costs = std::array<Row, sideSpeeds>;
using CostsOfSteps = std::array<Costs, steps + 1>;

struct SpeedRange
{
    int first;
    int last;
};

// From which side speeds a car can get to this one in a step. Going straight is always possible, or a car that drifts
// toward the rail would have no way at all.
SpeedRange SpeedsBefore(int speed, const Limits& limits)
{
    const int change = speed == 0 ? limits.speed : limits.change;
    return {std::max(speed - change, -limits.speed), std::min(speed + change, limits.speed)};
}

float ChangeCost(int from, int to)
{
    return sideChangeCost * ((to - from) * (to - from));
}

// For a step in each column, by how much of the car is on soft ground there.
Row SoftCosts(const Grid& grid, const RouteTask& task)
{
    Row soft;
    for (int column = 0; column < grid.columns; ++column)
    {
        const float x = grid.x[column], half = task.car.halfWidth;
        const float on = std::min(x + half, task.softRight) - std::max(x - half, task.softLeft);       // metres of the car
        soft[column] = softCost * std::max(on, 0.0f) / (2 * half);
    }
    return soft;
}

// What the cheapest chain of grid points, one in each step, costs up to every column and side speed.
void AddUpCosts(CostsOfSteps& costs, const Grid& grid, const RouteTask& task, const Limits& limits)
{
    for (Row& row : costs[0])
        row.fill(never);
    const int startSpeed = std::clamp(static_cast<int>(std::lround(task.car.speedX * stepTime / columnWidth)), -limits.speed, limits.speed);
    costs[0][startSpeed + maxSideSpeed][grid.startColumn] = 0;
    const Row soft = SoftCosts(grid, task);

    // A point stands for the time around it, half a step before and after, in which a car moves half a speed.
    for (int i = 0; i < steps; ++i)
    {
        const float plannedX = task.plan ? task.plan->At(Route::TimeAt(i + 1)) : task.wantedX;
        Row stray;
        stray.fill(never);      // beside the grid
        for (int column = 0; column < grid.columns; ++column)
            stray[column] = soft[column] + task.pull * std::abs(grid.x[column] - plannedX);

        for (int speed = -limits.speed; speed <= limits.speed; ++speed)
        {
            Row best;
            best.fill(never);
            const SpeedRange before = SpeedsBefore(speed, limits);
            for (int old = before.first; old <= before.last; ++old)
            {
                const Row&  row = costs[i][old + maxSideSpeed];
                const float change = ChangeCost(old, speed);
#pragma GCC unroll 7
                for (int column = 0; column < rowWidth; ++column)
                    best[column] = std::min(best[column], row[column] + change);
            }

            const float effort = sideSpeedCost * (speed * speed);
            Row& row = costs[i + 1][speed + maxSideSpeed];
            row.fill(never);
#pragma GCC unroll 7
            for (int column = 0; column < rowWidth; ++column)
            {
                const int from = column + std::max(0, -speed), to = from + speed;
                row[to] = best[from] + effort + stray[to]
                        + 0.5f * (grid.danger[i][from + speed / 2] + grid.danger[i + 1][to - speed / 2]);
            }
        }
    }
}

FoundRoute CheapestWay(const Grid& grid, const RouteTask& task, const Limits& limits)
{
    CostsOfSteps costs;
    AddUpCosts(costs, grid, task, limits);

    FoundRoute found;
    found.cost = never;
    int column = grid.startColumn;
    int speed = 0;
    for (int s = -limits.speed; s <= limits.speed; ++s)
        for (int c = 0; c < grid.columns; ++c)
            if (costs[steps][s + maxSideSpeed][c] < found.cost)
            {
                found.cost = costs[steps][s + maxSideSpeed][c];
                column = c;
                speed = s;
            }

    // Back along the way: which speed before was the cheapest?
    found.free = true;
    for (int i = steps - 1; i >= 0; --i)
    {
        found.route.x[i + 1] = grid.x[column];
        const int from = column - speed;
        found.free = found.free && !grid.hit[i][from + speed / 2] && !grid.hit[i + 1][column - speed / 2];
        const SpeedRange before = SpeedsBefore(speed, limits);
        int old = before.first;
        for (int other = old + 1; other <= before.last; ++other)
            if (costs[i][other + maxSideSpeed][from] + ChangeCost(other, speed) < costs[i][old + maxSideSpeed][from] + ChangeCost(old, speed))
                old = other;
        column = from;
        speed = old;
    }
    found.route.x[0] = task.car.posX;
    return found;
}
}

float Route::At(float time) const
{
    const float from = std::max(age + time, 0.0f);
    const float farTime = from - TimeAt(nearSteps);
    const float place = farTime < 0 ? from / nearStepTime : nearSteps + farTime / farStepTime;
    const int   i = std::min(static_cast<int>(place), steps - 1);
    return x[i] + (x[i + 1] - x[i]) * std::min(place - i, 1.0f);
}

FoundRoute FindRoute(const RouteTask& task, std::span<const RoadUser> others)
{
    Grid grid;
    LayColumns(grid, task);
    const Distances ownZ = PredictOwnZ(task.car, task.pace, task.heldUp);
    for (const RoadUser& user : others)
        if (user.car.uid != task.car.uid)
            MarkUser(grid, task, ownZ, user);
    return CheapestWay(grid, task, SideLimits(task.car));
}

void RoundOff(Route& route)
{
    for (int pass = 0; pass < 2; ++pass)
    {
        float before = route.x[0];
        for (int i = 1; i < Route::steps; ++i)
        {
            const float here = route.x[i];
            route.x[i] = 0.25f * before + 0.5f * here + 0.25f * route.x[i + 1];
            before = here;
        }
    }
}
