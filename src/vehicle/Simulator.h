#pragma once
// Steps all physics cars together, after everyone who drives them and before the rigid bodies; see app/Loop.cpp.
#include "core/Singletons.h"
#include "vehicle/RayTracing.h"

class Car;

// Settings of the car dynamics as a whole, which content/ControlsSetup.json names. rezo/Rezo.h says what each does.
enum class ParamInt { Version = 0, Drift4WD = 1, SharpSteering = 3 };
enum class ParamFloat
{
    ButtonSteerTime = 0, ButtonSteerTimeAt200 = 1, ButtonReturnSpeed = 2, StickSteerTime = 3,
    TailCare = 4, TailCareLimit = 5, TurnHold = 7, DriftAngle = 9,
};

class Simulator : public ComponentSingleton<Simulator>, public IKeepAliveComponentSingleton
{
public:
    Signal<> OnPreSimulationEvent;           // the wheels know their ground, the cars have not moved yet
    Signal<> OnPostSimulationEvent;
    bool drift4WD = true, useMT = true;      // both are read once, when the simulator begins
    bool useJobs = true;                     // off: the dynamics step all cars in one call, on this thread
    bool selfFixedUpdate = true;

    static RezoCar* AddCar(Car& car);        // null while the game quits
    static void RemoveCar(Car& car);

    static void SetParamInt(ParamInt parameter, int value);
    static int  GetParamInt(ParamInt parameter);
    static void SetParamFloat(ParamFloat parameter, float value);
    static int  version() { return GetParamInt(ParamInt::Version); }
    static bool GetMT();                     // whether a crowd of cars is shared among threads; the result is the same
    static void SetMT(bool several);

    void FixedUpdateSimulator();             // one step of all cars

    void FixedUpdate() override;
    void Update() override;                  // dials and wheels between two steps

    // Spare

    static void SetGlobalRayTracer(IRayTracer* tracer);      // null: the standard one
    static void SetSelfFixedUpdate(bool on); // off: the cars stand still but for UpdateSimulator
    static void UpdateSimulator();
    static float GetParamFloat(ParamFloat parameter);
    static bool driftMode();                 // rear tyres let go more softly
    static void SetDriftMode(bool on);
    static int  jointIterationCount();       // rounds in which the hitch of a trailer is solved
    static void SetJointIterationCount(int count);

protected:
    void Initialization() override;
    void Finalization() override;

private:
    static RezoManager* Native();            // null while the game quits
    void RezoSettingsInit();
    void ProcessCars();

    static constexpr int MaxNativeCars = 200;
    std::vector<Car*> m_cars;
    RezoManager* m_simulatorNative = nullptr;
    RayTraceBatcher m_sharedRays, m_ownRays; // m_ownRays: of one car that brings its own tracer
    DefaultRayTracer m_defaultTracer;
    IRayTracer* m_rayTracer = &m_defaultTracer;
    double m_stepTime = 0;                   // of the last step, seconds
};
