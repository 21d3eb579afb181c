/*
 * Runs the life of the models: those of a race are made anew for each race, and race models are
 * updated before global ones.
 */
#include "core/DynamicModel.h"
#include "engine/Time.h"

void DynamicModelManager::Tell(const Models& models, void (DynamicModel::*news)())
{
    for (const auto& model : models)
        (*model.*news)();
}

void DynamicModelManager::StartRace()
{
    // Covers a restart without leaving: the old models hear OnDestroy before new ones exist.
    EndRace();
    for (const auto make : m_raceModelMakers)
        m_raceModels.push_back(make());
    // Told only after all are made, so OnStart can already find the others through Get.
    Tell(m_raceModels, &DynamicModel::OnStart);
}

void DynamicModelManager::EndRace()
{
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
