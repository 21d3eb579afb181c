/*
 * Feeds the driving AI in each physics step and passes its answers on. Between Init and Shutdown,
 * FixedUpdate sends the road's edges, collects cars and obstacles, has the AI plan one step and
 * applies the result. The lists are filled anew each time, and m_cars must stay as ReadCars left
 * it until ApplyOutputs has matched the answers to the cars by uid.
 */
#include "driving/ai/RezoAIManager.h"
#include "driving/PlayerCar.h"
#include "driving/ai/AiObstacle.h"
#include "engine/Time.h"
#include "race/Race.h"

using RezoAIApi::CarInput, RezoAIApi::CarOutput, RezoAIApi::ParamInt, RezoAIApi::MAX_CARS, RezoAIApi::MAX_COPS;

void RezoAIManager::Awake()
{
    // The first three lists are filled with push_back, so they need room only. The answers are
    // written straight into the memory of m_outputs, which therefore needs its full size.
    m_cars.reserve(MAX_CARS);
    m_inputs.reserve(MAX_CARS);
    m_targetInputs.reserve(MAX_COPS);
    m_outputs.resize(MAX_CARS);
}

void RezoAIManager::Init()
{
    constexpr int mostPolice = 3, mostRacers = 5;      // that plan in full in the same step
    RezoAI_SetLogCallback([](const char*) {});
    RezoAI_Reset();
    SetIntParam(ParamInt::MaxTracePerAICop, 800);
    SetIntParam(ParamInt::MaxTracePerAIRacer, 800);
    // The limit for the whole update is added up from the two just set, so it has to come after
    // them: 3 * 800 + 5 * 800 = 6400 if the AI keeps both as given.
    SetIntParam(ParamInt::MaxTracePerAIUpdate,
                mostPolice * GetIntParam(ParamInt::MaxTracePerAICop) + mostRacers * GetIntParam(ParamInt::MaxTracePerAIRacer));
    SetBoolParam(ParamInt::PlayerAIOn, PlayerCar::isDrivenByAI);
    for (const ParamInt param : {ParamInt::TesselateRoute, ParamInt::PredictQuadX, ParamInt::AICopAngry, ParamInt::ExternalTarget})
        SetBoolParam(param, true);
    m_isRunning = true;
}

void RezoAIManager::Shutdown()
{
    m_isRunning = false;
}

int RezoAIManager::GetIntParam(ParamInt param)
{
    int value = 0;
    RezoAI_GetParamInt(int(param), &value);
    return value;
}

void RezoAIManager::SetIntParam(ParamInt param, int value)
{
    RezoAI_SetParamInt(int(param), value);
}

void RezoAIManager::FixedUpdate()
{
    const PlayerCar* player = RaceGameCtx::SafeGetPlayerCar();
    if (!m_isRunning || !player || !player->baseCar->positionOnTrack->trackItem)
        return;
    // The road at the player's place stands for that of all cars in this step. One 8 wide gives an
    // edge of 4.8 with two lanes and of 3.5 otherwise, the same on both sides.
    const TrackItem& road = *player->baseCar->positionOnTrack->trackItem;
    // With one lane each way racers pass each other far more often where they may use the shoulder (bench_stages: lead changes).
    const float edge = road.GetRoadWidth() / 2 + (road.lanes.size() == 2 ? 0.8f : -0.5f);
    RezoAI_SetRoadInfo(-edge, edge);
    if (road.hasSoftMiddle)
        RezoAI_SetSoftStrip(road.invRightBorder->GetLocalPoint(0).x, road.fwdLeftBorder->GetLocalPoint(0).x);
    // ReadCars empties m_inputs and fills m_cars. ReadObstacles builds on both, so it goes second.
    ReadCars(*player->baseCar);
    ReadObstacles();
    RezoAI_SetCarsTargets(m_targetInputs.data(), int(m_targetInputs.size()));
    RezoAI_SetCars(m_inputs.data(), int(m_inputs.size()));
    RezoAI_UpdateCars(Time::FixedStep);
    ApplyOutputs();
}

// The player's car comes first in the list of cars, so it stays even among more than the AI can take.
void RezoAIManager::ReadCars(const BaseCar& player)
{
    m_cars.clear();
    m_inputs.clear();
    m_targetInputs.clear();
    for (int i = 0; i < RaceGameCtx::allCarsCount(); ++i)
        if (BaseCar* car = RaceGameCtx::GetBaseCar(i); car && car->positionOnTrack->valid)
            m_cars.push_back(car);
    if (m_cars.size() > MAX_CARS)
    {
        const auto distance = [&](const BaseCar* car) { return std::abs(car->positionOnTrack->pos2dZ - player.positionOnTrack->pos2dZ); };
        std::ranges::stable_sort(m_cars, {}, distance);
        m_cars.resize(MAX_CARS);
    }
    for (const BaseCar* car : m_cars)
    {
        m_inputs.push_back(car->aiAgent->GetInput());
        if (m_targetInputs.size() < MAX_COPS && car->aiAgent->hasTargetInput())
            m_targetInputs.push_back(car->aiAgent->GetTargetInput());
    }
}

// Those between the last car and a little beyond the first.
void RezoAIManager::ReadObstacles()
{
    constexpr float lookAhead = 100, pieceLength = 100;       // metres
    if (m_cars.empty())
        return;
    const auto [last, first] = std::ranges::minmax(m_cars, {}, [](const BaseCar* car) { return car->positionOnTrack->distanceFromStart; });
    // With cars from 500 to 900 this takes the obstacles between 400 and 1100.
    const float from = last->positionOnTrack->distanceFromStart - pieceLength;
    const float to = first->positionOnTrack->distanceFromStart + lookAhead + pieceLength;
    // Obstacles get the places that cars have left: with MAX_CARS cars in the list none is added.
    for (const AiObstacle* obstacle : AiObstacle::All())
        if (const CarInput input = obstacle->GetInput(); m_inputs.size() < MAX_CARS && input.posZ > from && input.posZ < to)
            m_inputs.push_back(input);
}

void RezoAIManager::ApplyOutputs()
{
    int count = 0;
    RezoAI_GetCars(m_outputs.data(), &count);
    // The count must not exceed MAX_CARS, the size of m_outputs. An answer whose uid no car in
    // m_cars has is passed over.
    for (const CarOutput& output : std::span(m_outputs).first(size_t(count)))
    {
        const auto car = std::ranges::find(m_cars, output.uid, [](const BaseCar* c) { return c->aiAgent->uid; });
        if (car != m_cars.end())
            (*car)->aiAgent->ApplyOutput(output);
    }
}
