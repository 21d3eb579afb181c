#pragma once
// Game state that belongs to no object of the scene and is asked for by its type from anywhere:
//
//     if (RaceScores* scores = DynamicModelManager::Get<RaceScores>())     // null between races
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

    void Awake() override;
    void Update() override;

private:
    using Models = std::vector<std::unique_ptr<DynamicModel>>;

    std::array<const Models*, 3> AllModels() const { return {&m_raceModels, &m_globalModels, &m_garageModels}; }
    void StartRace();
    void EndRace();

    static inline Ref<DynamicModelManager> s_instance;
    Fresh<Models> m_globalModels;                      // for the whole run
    Fresh<Models> m_raceModels;                        // from the start of a race until it is left
    Fresh<Models> m_garageModels;                      // started anew with each visit
    Subscription m_raceStarts, m_raceIsLeft, m_garageLoaded, m_garageLeft;
};
