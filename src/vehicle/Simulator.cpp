/*
 * Creates the manager of the car dynamics, keeps the list of its cars and runs their steps. A
 * fixed step readies each active car, sends out the rays, and only then moves the cars, since the
 * dynamics need the ground under the wheels. Between steps Update places cars and wheels by the
 * time passed since m_stepTime. The static settings reach the manager through the singleton, so
 * they need it to exist.
 */
#include "vehicle/Simulator.h"
#include "engine/Describe.h"
#include "engine/Log.h"
#include "engine/Template.h"
#include "engine/Time.h"
#include "engine/jobs/Jobs.h"
#include "engine/render/Graphics.h"
#include "vehicle/Car.h"
#include <thread>

DESCRIBE_ENUM(ParamInt, Version, Drift4WD, SharpSteering);
DESCRIBE_ENUM(ParamFloat, ButtonSteerTime, ButtonSteerTimeAt200, ButtonReturnSpeed, StickSteerTime, TailCare, TailCareLimit, TurnHold,
              DriftAngle);
DESCRIBE(Simulator, FIELD(drift4WD), FIELD(useMT), FIELD(useJobs), FIELD(selfFixedUpdate));
TEMPLATE_COMPONENT(Simulator);

void Simulator::Initialization()
{
    m_simulatorNative = RZ_CreateManager();
    RZ_SetGravity(m_simulatorNative, {0, -9.81f, 0});
    RezoSettingsInit();
}

void Simulator::RezoSettingsInit()
{
    RZ_SetParamInt(m_simulatorNative, int(ParamInt::Drift4WD), drift4WD);
    SetMT(useMT);
    LogInfo(fmt::format("Rezo version: {}", version()));
}

void Simulator::Finalization()
{
    for (Car* car : m_cars)
    {
        car->m_native = nullptr;             // goes with the manager
        // Makes a later RemoveCar return at once, so the native car is not destroyed a second
        // time.
        car->m_simulator = nullptr;
    }
    m_cars.clear();
    RZ_DestroyManager(std::exchange(m_simulatorNative, nullptr));
}

RezoCar* Simulator::AddCar(Car& car)
{
    Simulator* simulator = instance();
    car.m_simulator = simulator;
    if (!simulator)
        return nullptr;
    simulator->m_cars.push_back(&car);
    return RZ_CreateCar(simulator->m_simulatorNative);
}

void Simulator::RemoveCar(Car& car)
{
    Simulator* simulator = car.m_simulator.get();
    if (!simulator)
        return;
    // The last car takes the free place: removing B from A, B, C, D leaves A, D, C. The car must
    // be in the list.
    std::vector<Car*>& cars = simulator->m_cars;
    *std::ranges::find(cars, &car) = cars.back();
    cars.pop_back();
    RZ_DestroyCar(simulator->m_simulatorNative, car.m_native);
}

// One step

void Simulator::FixedUpdate()
{
    if (selfFixedUpdate)
        FixedUpdateSimulator();
}

void Simulator::FixedUpdateSimulator()
{
    // By index, with the size read each round: a car added during PreSimulation may move the
    // vector's storage.
    for (size_t i = 0; i < m_cars.size(); ++i)
    {
        Car& car = *m_cars[i];
        if (!car.m_isActive)
            continue;
        car.PreSimulation();
        IRayTracer* own = car.GetRayTracer();
        if (!own || own == m_rayTracer)
        {
            m_sharedRays.Add(car, *m_rayTracer);
            continue;
        }
        // A batch goes to a single tracer, so this one is emptied before the next car brings
        // another.
        m_ownRays.Add(car, *own);
        m_ownRays.Complete(*own);
    }
    m_sharedRays.Complete(*m_rayTracer);
    OnPreSimulationEvent.Raise();
    ProcessCars();
    for (size_t i = 0; i < m_cars.size(); ++i)
        if (m_cars[i]->m_isActive)
            m_cars[i]->PostSimulation();
    OnPostSimulationEvent.Raise();
    m_stepTime = Time::Now();
}

void Simulator::ProcessCars()
{
    constexpr float dt = Time::FixedStep;
    if (!useJobs)
        return RZ_Update(m_simulatorNative, dt);
    const int worthAThread = GetMT() ? 100 : MaxNativeCars;    // cars: one costs about 1 us, waking a thread 50
    std::array<RezoCar*, MaxNativeCars> cars;
    void* cursor = nullptr;
    // The cursor starts null and comes back null after the last batch, hence the test at the end.
    do
    {
        int count = 0, jointCount = 0;
        cursor = RZ_GetProcessLists(m_simulatorNative, cursor, cars.data(), nullptr, MaxNativeCars, 0, count, jointCount);
        ParallelFor(count, worthAThread, [&](int i) { RZ_ProcessCar(cars[size_t(i)], dt, 1 / dt); });
    } while (cursor);
}

void Simulator::Update()
{
    // Half a step after the last one this is 0.5. It is not clamped, so a late step takes it above
    // 1.
    const float share = float(Time::Now() - m_stepTime) / Time::FixedStep;
    const bool isDrawn = GetGraphicsBackend() != GraphicsBackend::None;
    for (size_t i = 0; i < m_cars.size(); ++i)
    {
        if (!m_cars[i]->m_isActive)
            continue;
        m_cars[i]->Interpolate(share);
        if (isDrawn || !m_cars[i]->trafficSimulationMode())    // the wheels of traffic are only for the eye
            m_cars[i]->UpdateWheels();
    }
}

// Settings

RezoManager* Simulator::Native()
{
    Simulator* simulator = instance();
    return simulator ? simulator->m_simulatorNative : nullptr;
}

void Simulator::SetParamInt(ParamInt parameter, int value)
{
    RZ_SetParamInt(Native(), int(parameter), value);
}

int Simulator::GetParamInt(ParamInt parameter)
{
    int value = 0;
    RZ_GetParamInt(Native(), int(parameter), value);
    return value;
}

void Simulator::SetParamFloat(ParamFloat parameter, float value)
{
    RZ_SetParamFloat(Native(), int(parameter), value);
}

bool Simulator::GetMT()
{
    return RZ_GetThreadsNum(Native()) > 1;
}

void Simulator::SetMT(bool several)
{
    // Two cores are left free: 8 give 6 threads, while 3 or fewer, or 0 for unknown, give 1, and
    // GetMT then says false.
    RZ_SetThreadsNum(Native(), several ? std::max(int(std::thread::hardware_concurrency()) - 2, 1) : 1);
}
