// All cars of the game, the kinds of ground, and the settings that they share.
#include "rezo/RezoCar.h"

#include <algorithm>
#include <deque>

const Vec3& GravityOf(const RezoCar& car) { return car.manager->gravity; }
bool        DriftModeOf(const RezoCar& car) { return car.manager->driftMode; }
int         JointIterationsOf(const RezoCar& car) { return car.manager->jointIterations; }
// The id is not checked here or in ParamFloatOf, unlike in the RZ_ calls, so callers must pass a
// valid one.
int         ParamIntOf(const RezoCar& car, int id) { return car.manager->ints[id]; }
float       ParamFloatOf(const RezoCar& car, int id) { return car.manager->floats[id]; }

RezoManager* RZ_CreateManager()
{
    auto* manager = new RezoManager;
    // Written directly, because RZ_SetParamInt refuses this id.
    manager->ints[RZ_PARAM_VERSION] = 1;
    manager->ints[RZ_PARAM_DRIFT_4WD] = 1;
    manager->floats[RZ_PARAM_BUTTON_STEER_TIME] = 0.16f;
    manager->floats[RZ_PARAM_BUTTON_STEER_TIME_AT_200] = 0.45f;
    manager->floats[RZ_PARAM_BUTTON_RETURN_SPEED] = 1.5f;
    manager->floats[RZ_PARAM_STICK_STEER_TIME] = 0.08f;
    manager->floats[RZ_PARAM_TAIL_CARE] = 1;
    manager->floats[RZ_PARAM_TAIL_CARE_LIMIT] = 1.5f;
    manager->floats[RZ_PARAM_TURN_HOLD] = 0.5f;
    manager->floats[RZ_PARAM_DRIFT_ANGLE] = 26;
    return manager;
}

void RZ_DestroyManager(RezoManager* manager) { delete manager; }

RezoCar* RZ_CreateCar(RezoManager* manager)
{
    if (!manager)
        return nullptr;
    // The car lives on the heap and the list only holds its pointer, so the wheels' pointers back
    // to it stay valid when the list grows.
    auto car = std::make_unique<RezoCar>();
    car->manager = manager;
    for (int i = 0; i < wheelCount; ++i)
    {
        car->wheels[i].car = car.get();
        car->wheels[i].slot = i;
        // Wheels pair up by slot, even on the left: slots 4 and 5 both give axle 2 left 4 and
        // right 5.
        car->axles[i / 2].left = i & ~1;
        car->axles[i / 2].right = i | 1;
        car->wheels[i].width = 0.225f;
    }
    manager->cars.push_back(std::move(car));
    return manager->cars.back().get();
}

void RZ_DestroyCar(RezoManager* manager, RezoCar* car)
{
    if (!manager || !car)
        return;
    // Has to come before the erase, which ends the car's life.
    Unhitch(*car);
    std::erase_if(manager->cars, [car](const auto& own) { return own.get() == car; });
}

// Wheels keep pointing at the ground that they last stood on, so the records outlive their materials and are used again.
static std::deque<RezoMaterial>& Materials()
{
    // A deque, because adding at its end does not move the records that wheels point at.
    static std::deque<RezoMaterial> materials;
    return materials;
}

RezoMaterial* RZ_CreateMaterial()
{
    auto& materials = Materials();
    auto  free = std::ranges::find(materials, false, &RezoMaterial::alive);
    RezoMaterial& material = free != materials.end() ? *free : materials.emplace_back();
    // The life count is carried over the reset, so a material that reuses a record differs in it
    // from the one before.
    const uint32_t life = material.life + 1;
    material = {};
    material.alive = true;
    material.life = life;
    return &material;
}

void RZ_SetGravity(RezoManager* manager, const RZ_Vec3& gravity)
{
    if (manager && IsFinite(gravity))
        manager->gravity = gravity;
}

bool RZ_SetParamInt(RezoManager* manager, int id, int value)
{
    if (!manager || id <= RZ_PARAM_VERSION || id >= RZ_PARAM_INT_COUNT)
        return false;
    manager->ints[id] = value;
    return true;
}

bool RZ_GetParamInt(const RezoManager* manager, int id, int& value)
{
    if (!manager || id < 0 || id >= RZ_PARAM_INT_COUNT)
        return false;
    value = manager->ints[id];
    return true;
}

bool RZ_SetParamFloat(RezoManager* manager, int id, float value)
{
    if (!manager || id < 0 || id >= RZ_PARAM_FLOAT_COUNT || !std::isfinite(value))
        return false;
    manager->floats[id] = value;
    return true;
}

int RZ_GetThreadsNum(const RezoManager* manager) { return manager ? manager->threads : 0; }

void RZ_SetThreadsNum(RezoManager* manager, int threads)
{
    if (manager)
        manager->threads = threads;
}

void RZ_CarSetActive(RezoCar* car, bool active)
{
    if (car)
        car->active = active;
}

RezoWheel* RZ_CarGetWheel(RezoCar* car, int slot)
{
    return car && slot >= 0 && slot < wheelCount ? &car->wheels[slot] : nullptr;
}

// Hands out the active cars in runs: start with a null cursor and pass the result back in until it
// is null. With five active cars, none towed, and maxCars 2, the cursors are 2, 4 and null. Cars
// must not be destroyed between the calls, as that shifts the places. Towed cars go to jointCars
// and do not count towards maxCars.
void* RZ_GetProcessLists(RezoManager* manager, void* cursor, RezoCar** cars, RezoCar** jointCars, int maxCars,
                         int maxJointCars, int& carCount, int& jointCarCount)
{
    carCount = jointCarCount = 0;
    if (!manager || !cars || maxCars <= 0)
        return nullptr;
    // The cursor is the place in the list where the next run begins.
    const size_t size = manager->cars.size();
    size_t next = reinterpret_cast<uintptr_t>(cursor);
    for (; next < size && carCount < maxCars; ++next)
    {
        RezoCar& car = *manager->cars[next];
        if (car.active && !IsTowed(car))
            cars[carCount++] = &car;
        else if (car.active && jointCars && jointCarCount < maxJointCars)
            jointCars[jointCarCount++] = &car;
    }
    // Inactive cars at the end must not cause one more, empty run. The place handed back is never
    // 0, which would look like null: cars are left over only after maxCars, at least one, were
    // taken.
    while (next < size && !manager->cars[next]->active)
        ++next;
    return next < size ? reinterpret_cast<void*>(next) : nullptr;
}

void RZ_Update(RezoManager* manager, float dt)
{
    // Written as !(dt > 0) so that NaN is turned away too, along with the zero that 1 / dt cannot
    // take.
    if (!manager || !(dt > 0))
        return;
    for (const auto& car : manager->cars)
        if (car->active && !IsTowed(*car))
            RZ_ProcessCar(car.get(), dt, 1 / dt);
}
