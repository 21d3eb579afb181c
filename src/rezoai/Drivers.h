#pragma once
#include "rezoai/RouteSearch.h"
#include <vector>

// Kept as given, so that callers read back what they wrote. Switches are 0 or 1.
struct AISettings
{
    int playerDriven = 0;
    int tracePerCop = 800;
    int tracePerRacer = 800;
    int tracePerUpdate = 6400;
    int angryCops = 1;
    int roundOffRoutes = 1;
    int predictSideways = 1;
    int obeyRequests = 1;
};

// What one driver remembers from step to step.
struct Driver
{
    RezoAIApi::CarInput       car;
    RezoAIApi::CarTargetInput request;  // uid -1 for none
    uint32_t turn = 0;          // they plan in turns, by the order in which they came; uids differ from race to race
    bool  present = true;

    Route route;
    bool  hasRoute = false;
    bool  newRoute = false;     // found in this step
    Pace  pace = Pace::Full;
    float heldUpFor = 0;        // seconds, of late
    float line = 0;             // x that the driver keeps to while nothing is in the way
    float sideSpeed = 0;        // m/s, as last asked for

    // A plan tries one pace after the other until the way is free. It may take several steps.
    bool       planning = false;
    Pace       nextPace = Pace::Full;
    FoundRoute best;
    Pace       bestPace = Pace::Full;
};

// All cars on the road, and the drivers of those that the AI drives.
class Drivers
{
public:
    AISettings settings;
    float      roadLeft = -5;
    float      roadRight = 5;
    float      softLeft = 0, softRight = 0;

    Drivers();

    // Records that make no sense are left out.
    void SetRequests(std::span<const RezoAIApi::CarTargetInput> requests);
    void SetCars(std::span<const RezoAIApi::CarInput> cars);
    void Update(float dt);

    std::span<const RezoAIApi::CarOutput> Outputs() const { return m_outputs; }
    const Driver* Find(int uid) const;

    // Spare
    std::span<const RoadUser> Cars() const { return m_cars; }      // whose routes are those of the last step

private:
    bool IsDriven(const RezoAIApi::CarInput& car) const;
    void JoinRequests();
    void Plan();
    int  PlanSome(Driver& driver, int nodes);
    void Choose(Driver& driver);
    RouteTask MakeTask(const Driver& driver) const;
    const RezoAIApi::CarInput* Prey(const Driver& driver) const;
    void Follow(Driver& driver, float dt);
    float WantedAcceleration(const Driver& driver) const;

    std::vector<RoadUser>                  m_cars;
    std::vector<RezoAIApi::CarTargetInput> m_requests;
    std::vector<Driver>                    m_drivers;
    std::vector<RezoAIApi::CarOutput>      m_outputs;
    size_t   m_firstToPlan = 0;
    uint32_t m_step = 0, m_driversSoFar = 0;
};

// Those that the calls of RezoAI.h speak of.
extern Drivers drivers;

// Where the car will be at a step of its route, if it keeps its speed.
RezoAIApi::RoutePoint PointOf(const Route& route, const RezoAIApi::CarInput& car, int step);
