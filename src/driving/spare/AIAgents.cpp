/*
 * Makes the build fail unless cars and obstacles both offer a const GetInput that returns exactly
 * a CarInput.
 */
#include "driving/spare/AIAgents.h"
#include "driving/ai/RezoAICarAgent.h"

static_assert(IRezoAIAgent<RezoAICarAgent> && IRezoAIAgent<RezoAIObstacleAgent>);
