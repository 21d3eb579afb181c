#pragma once
// Steps all physics cars together, after everyone who drives them and before the rigid bodies; see app/Loop.cpp.
#include "core/Singletons.h"
#include "vehicle/RayTracing.h"

class Car;

// Settings of the car dynamics as a whole. rezo/Rezo.h says which ones have an effect.
enum class ParamInt
{
    Version = 0, Drift4WD = 1, SteerVersion = 2, SteerSharp = 3, Gen2ChangePressure = 10, Gen2ChangeTyreModel = 11,
    Gen2ChangeTyreFriction = 12, Gen2ChangeDiff = 13, SideAerodynamics = 14, Predict = 15, FFLogitechSpeedMod = 18,
    PacejkaSlipLimit = 19, SteerPowerSteer = 20, FFLogitechSqrMod = 22, TCLaunchFix = 23, DebugHiResCounter = 24, PacejkaSlipFlex = 25,
};

enum class ParamFloat
{
    SteerSmoothK1 = 0, SteerSmoothK2 = 1, SteerTransferSpeedK1 = 2, SteerTransferSpeedK2 = 3, SteerStabK = 4, SteerStabK_lim = 5,
    SteerStabK_nlin = 6, SteerStab_w0 = 7, SteerStab_w1 = 8, SteerStabK_range = 9, SteerInertiaFFPar = 11, PacejkaSlipLimitFrontPerc = 12,
    PacejkaSlipLimitSideDeg = 13, Pacejka_Sport_a0 = 14, Pacejka_Sport_a2 = 15, Pacejka_Sport_b0 = 16, Pacejka_Sport_b2 = 17,
    FFPredictTime = 18,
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
    static void SetGlobalRayTracer(IRayTracer* tracer);      // null: the standard one

    static void SetParamInt(ParamInt parameter, int value);
    static int  GetParamInt(ParamInt parameter);
    static void SetParamFloat(ParamFloat parameter, float value);
    static float GetParamFloat(ParamFloat parameter);
    static bool driftMode();                 // rear tyres let go more softly
    static void SetDriftMode(bool on);
    static int  version() { return GetParamInt(ParamInt::Version); }
    static int  jointIterationCount();       // rounds in which the hitch of a trailer is solved
    static void SetJointIterationCount(int count);
    static bool GetMT();                     // whether a crowd of cars is shared among threads; the result is the same
    static void SetMT(bool several);

    static void SetSelfFixedUpdate(bool on); // off: the cars stand still but for UpdateSimulator
    static void UpdateSimulator();
    void FixedUpdateSimulator();             // one step of all cars

    void FixedUpdate() override;
    void Update() override;                  // dials and wheels between two steps

protected:
    void Initialization() override;
    void Finalization() override;

private:
    static RezoManager* Native();            // null while the game quits
    void ProcessCars();

    static constexpr int MaxNativeCars = 200;
    std::vector<Car*> m_cars;
    RezoManager* m_simulatorNative = nullptr;
    RayTraceBatcher m_sharedRays, m_ownRays; // m_ownRays: of one car that brings its own tracer
    DefaultRayTracer m_defaultTracer;
    IRayTracer* m_rayTracer = &m_defaultTracer;
    double m_stepTime = 0;                   // of the last step, seconds
};

using REZOSimulator = Simulator;
