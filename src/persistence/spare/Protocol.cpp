/*
 * Keeps actions for a failed start, each of them once, but runs an action at once when the start
 * has already failed or there is no server.
 */
#include "persistence/Protocol.h"

void Protocol::AddInitializeErrorActions(Handler<> action)
{
    if (m_state == InitializeState::Error || !HasServer())
        action();
    else if (std::ranges::find(m_initializeErrorActions, action) == m_initializeErrorActions.end())
        m_initializeErrorActions.push_back(action);
}
