#pragma once
// Game state that belongs to no object of the scene and is asked for by its type from anywhere:
//
//     if (RaceScores* scores = DynamicModelManager::Get<RaceScores>())     // null between races
#include "core/GlobalEventSystem.h"
#include "engine/Object.h"
#include <array>
#include <memory>
#include <vector>

class DynamicModel
{
public:
    virtual ~DynamicModel() = default;
    virtual void Update(float delta) {}                // each frame, but not for those of the garage; seconds
    virtual void OnStart() {}                          // with its group: the program, a visit to the garage, a race
    virtual void OnDestroy() {}
};

class DynamicModelManager : public Component
{
public:
    template<class T>
    static T* Get()                                    // of exactly this type
    {
        if (s_instance)
            for (const Models* models : s_instance->AllModels())
                for (const auto& model : *models)
                    if (typeid(*model) == typeid(T))
                        return static_cast<T*>(model.get());
        return nullptr;
    }
    template<class T>
    static bool Has()
    {
        return Get<T>() != nullptr;
    }

    // Start-up lists the models, and says when a race or a visit to the garage begins and ends.
    template<class T> void AddGlobalModel() { m_globalModels.emplace_back(std::make_unique<T>())->OnStart(); }
    template<class T> void AddGarageModel() { m_garageModels.push_back(std::make_unique<T>()); }
    template<class T> void AddRaceModel() { m_raceModelMakers.push_back([]() -> std::unique_ptr<DynamicModel> { return std::make_unique<T>(); }); }

    template<class Begins, class Ends>
    void RaceLastsFrom()
    {
        m_raceStarts = GlobalEventSystem<Begins>::Subscribe([this](auto&) { StartRace(); });
        m_raceIsLeft = GlobalEventSystem<Ends>::Subscribe([this](auto&) { EndRace(); });
    }
    template<class Begins, class Ends>
    void GarageLastsFrom()
    {
        m_garageLoaded = GlobalEventSystem<Begins>::Subscribe([this](auto&) { Tell(m_garageModels, &DynamicModel::OnStart); });
        m_garageLeft = GlobalEventSystem<Ends>::Subscribe([this](auto&) { Tell(m_garageModels, &DynamicModel::OnDestroy); });
    }

    void Awake() override { s_instance = *this; }
    void Update() override;

private:
    using Models = std::vector<std::unique_ptr<DynamicModel>>;

    std::array<const Models*, 3> AllModels() const { return {&m_raceModels, &m_globalModels, &m_garageModels}; }
    static void Tell(const Models& models, void (DynamicModel::*news)());
    void StartRace();
    void EndRace();

    static inline Ref<DynamicModelManager> s_instance;
    Fresh<Models> m_globalModels;                      // for the whole run
    Fresh<Models> m_raceModels;                        // from the start of a race until it is left
    Fresh<Models> m_garageModels;                      // started anew with each visit
    std::vector<std::unique_ptr<DynamicModel> (*)()> m_raceModelMakers;
    Subscription m_raceStarts, m_raceIsLeft, m_garageLoaded, m_garageLeft;
};
