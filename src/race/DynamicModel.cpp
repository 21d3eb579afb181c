#include "race/DynamicModel.h"
#include "core/Events.h"
#include "engine/Time.h"
#include "race/CurrentLevelData.h"
#include "race/RaceScores.h"

void DynamicModelManager::Awake()
{
    s_instance = *this;
    m_globalModels.push_back(std::make_unique<CurrentLevelData>());
    m_raceStarts = GlobalEventSystem<BeforeRaceStartedEvent>::Subscribe([this](auto&) { StartRace(); });
    m_raceIsLeft = GlobalEventSystem<AfterRaceFinishedEvent>::Subscribe([this](auto&) { EndRace(); });
}

void DynamicModelManager::StartRace()
{
    EndRace();
    m_raceModels.push_back(std::make_unique<RaceScores>());
    for (const auto& model : m_raceModels)
        model->OnStart();
}

void DynamicModelManager::EndRace()
{
    m_raceModels.clear();
}

void DynamicModelManager::Update()
{
    const float delta = Time::Delta();
    for (const Models* models : AllModels())
        for (const auto& model : *models)
            model->Update(delta);
}
