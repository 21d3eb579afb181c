/*
 * Events from the race and the garage decide when models are told to start and to end. Race models
 * are made for each race and freed after it, whereas those of the garage and of the whole run are
 * made once in Awake. Each frame the race's models are updated first, then the global ones.
 */
#include "race/DynamicModel.h"
#include "core/Events.h"
#include "engine/Time.h"
#include "garage/Garage.h"
#include "race/CurrentLevelData.h"
#include "race/RaceScores.h"
#include "race/RaceTimer.h"

static void Tell(const std::vector<std::unique_ptr<DynamicModel>>& models, void (DynamicModel::*news)())
{
    for (const auto& model : models)
        (*model.*news)();
}

void DynamicModelManager::Awake()
{
    s_instance = *this;
    m_globalModels.push_back(std::make_unique<CurrentLevelData>());
    Tell(m_globalModels, &DynamicModel::OnStart);
    m_garageModels.push_back(std::make_unique<CarSelection>());
    m_raceStarts = GlobalEventSystem<BeforeRaceStartedEvent>::Subscribe([this](auto&) { StartRace(); });
    m_raceIsLeft = GlobalEventSystem<AfterRaceFinishedEvent>::Subscribe([this](auto&) { EndRace(); });
    m_garageLoaded = GlobalEventSystem<GarageLoadedEvent>::Subscribe([this](auto&) { Tell(m_garageModels, &DynamicModel::OnStart); });
    m_garageLeft = GlobalEventSystem<GarageExitEvent>::Subscribe([this](auto&) { Tell(m_garageModels, &DynamicModel::OnDestroy); });
}

void DynamicModelManager::StartRace()
{
    // If a race starts before the last was left, its models have to go first, or there would be
    // two timers and Get would find the old one.
    EndRace();
    m_raceModels.push_back(std::make_unique<RaceTimer>());
    m_raceModels.push_back(std::make_unique<RaceScores>());
    Tell(m_raceModels, &DynamicModel::OnStart);
}

void DynamicModelManager::EndRace()
{
    // All are told before the first is freed, so a model can still reach the others in its
    // OnDestroy.
    Tell(m_raceModels, &DynamicModel::OnDestroy);
    m_raceModels.clear();
}

void DynamicModelManager::Update()
{
    const float delta = Time::Delta();
    for (const auto& model : m_raceModels)
        model->Update(delta);
    for (const auto& model : m_globalModels)
        model->Update(delta);
}
