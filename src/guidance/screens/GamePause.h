#pragma once
// Holds the game for as long as it lives, so a lesson that is cut short leaves no pause behind.
#include "core/DependencyInjector.h"
#include "flow/GameManager.h"

class GamePause
{
public:
    explicit GamePause(float timeScale = 0) { Set(true, timeScale); }
    GamePause(const GamePause&) = delete;
    ~GamePause() { Set(false); }

    static void Set(bool pause, float timeScale = 0)
    {
        if (GameManager* game = DependencyInjector::Resolve<GameManager>())
            game->SetGamePause(pause, timeScale);
    }

    static bool IsOn()                                 // by whomever
    {
        const GameManager* game = DependencyInjector::Resolve<GameManager>();
        return game && game->gamePaused();
    }
};
