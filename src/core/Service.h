#pragma once
// The one way to reach a service that start-up has made (app/StartGame.cpp):
//
//     Service<FuelService>().ChangeFuel(-1);
//
// Who may run before or after it, or in a game without it, asks DependencyInjector::Resolve, which answers null.
#include "core/DependencyInjector.h"
#include "foundation/TypeNames.h"

template<class T>
T& Service()
{
    if (T* service = DependencyInjector::Resolve<T>())
        return *service;
    throw std::logic_error("The game has no " + ShortNameOf(typeid(T)));
}
