#pragma once
// Finds the live service of a class in the loaded scenes and remembers it until it is destroyed.
#include "engine/Scene.h"

// Marks a service that belongs to the race scene: its lookup is forgotten with every change of the game's state.
struct ITransientDependency
{
    virtual ~ITransientDependency() = default;
};

class DependencyInjector
{
public:
    // Null when there is none; then the next call searches again.
    template<class T>
    static T* Resolve()
    {
        static Ref<T>& cached = *new Ref<T>;
        if constexpr (std::is_base_of_v<ITransientDependency, T>)
        {
            static uint32_t generation = 0;
            if (std::exchange(generation, s_generation) != s_generation)
                cached = nullptr;
        }
        if (!cached)
            cached = FindComponent<T>();
        return cached.get();
    }

    static void ForgetTransientEntities() { ++s_generation; }

    // Spare: MakeDependenciesInjected(m_tracker, m_saves) fills a service's members once, when it starts.
    template<class... T>
    static void MakeDependenciesInjected(Ref<T>&... fields)
    {
        ((fields = Resolve<T>()), ...);
    }

private:
    static inline uint32_t s_generation = 0;
};
