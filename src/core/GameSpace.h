#pragma once
// A timed event is a small game of its own, with its own money, cars and rewards.

enum class GameSpaceType : int { Main, TimedEvent };

struct GameSpace
{
    static inline GameSpaceType current = GameSpaceType::Main;

    static void SetSpace(GameSpaceType space) { current = space; }
    static bool IsCurrent(GameSpaceType space) { return current == space; }
};
