#pragma once
// A race from its loading to its result. Each state makes, starts, ends or destroys what it says; the rules of the race
// itself are in race/.
#include "flow/BaseGameState.h"

// Behind the loading picture: brings the scene of the stage.
class LoadRaceState : public BaseState
{
public:
    void OnEnter() override;
    void OnExit() override;

private:
    Task Load();

    bool m_leadsToRace = false;                        // which then hides the loading picture
};

// There as long as the race; its screens are those of the states below.
class RaceRootState : public BaseGameState
{
public:
    bool isNonReturnable() const override { return true; }
    void OnEnter() override;
    void OnExit() override;
    void OnApplicationPause(bool paused) override;

private:
    Task Begin();

    // On the way to the map the scene goes before this state is left, and the race must be cleared up while its cars exist.
    Subscription m_sceneGoes;
};

class RaceStartState : public BaseState                // the cars roll to the line
{
public:
    void OnEnter() override;
    void OnExit() override;
    void OnApplicationFocus(bool focused) override;

    bool hasPlayerLeft = false;                        // or the computer has slept: the race waits for him
};

class RacePlayState : public BaseState
{
public:
    void OnEnter() override;
    void OnExit() override;

private:
    Subscription m_raceEnded;
};

class RaceEndState : public BaseState                  // the cars roll out
{
public:
    void OnEnter() override;

private:
    Task ShowResult();
};

class RaceResultState : public BaseState
{
public:
    void OnEnter() override;
    void OnUpdate() override;
    void OnExit() override;

private:
    float m_worldVolume = 1;
};

// Stands outside the race, so that all of it is made anew. Its three kinds differ only for whoever counts them.
class SceneReload : public BaseState
{
public:
    void OnEnter() override;
    void OnExit() override;

private:
    Task LoadSoon();
};

class RaceRestartState : public SceneReload            // from the pause
{
    void OnPostEnter() override;
};

class RaceReloadState : public SceneReload             // from the result
{
    void OnPostEnter() override;
};

class LoadTutorialRaceState : public SceneReload {};
