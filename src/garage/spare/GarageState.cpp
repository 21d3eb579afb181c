/*
 * Changes to the garage with an action stored beforehand; ToServiceSubstate runs directly if
 * already there.
 */
#include "garage/GarageState.h"

void GarageState::GoTo(std::function<void()> action)
{
    m_customActionOnEnter = std::move(action);
    States::Change<GarageState>();
}

void GarageState::GoToServiceImmediately()
{
    if (isCurrent())
        ToServiceSubstate();
    else
        GoTo(ToServiceSubstate);
}
