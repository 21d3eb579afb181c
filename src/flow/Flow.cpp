/*
 * Answers both questions from the current state's flags; without a state, both are false.
 */
#include "flow/Flow.h"
#include "flow/States.h"

bool IsOnWorldMap()
{
    return States::current && States::current->belongsToWorldMap;
}

bool AllowsSlowWork()
{
    return States::current && !States::current->disableAllocActions;
}
