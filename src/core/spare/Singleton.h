#pragma once
#include "foundation/TypeNames.h"
#include "foundation/spare/Console.h"

// A plain object, for the rest of the run.
template<class T>
class Singleton
{
public:
    static T& instance()
    {
        if (!s_instance)
        {
            Console::Log("Creating", ShortNameOf(typeid(T)));
            s_instance = new T;
        }
        return *s_instance;
    }
    static bool hasInstance() { return s_instance != nullptr; }

private:
    static inline T* s_instance = nullptr;
};
