#pragma once
// What cars and obstacles have in common for the driving AI.
#include "driving/ai/AiObstacle.h"
#include <concepts>

template<class T>
concept IRezoAIAgent = requires(const T& agent)
{
    { agent.GetInput() } -> std::same_as<RezoAIApi::CarInput>;
};

using RezoAIObstacleAgent = AiObstacle;
