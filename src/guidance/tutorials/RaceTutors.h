#pragma once
// The first three races, each in a lent car and with one lesson. However it ends, the next tutorial follows without a result.
#include "guidance/tutorials/BasicTutorsFSM.h"

enum class TutorState : int
{
    MOVIE = 0, RACE_START_1 = 10, STEERING_TYPE_SELECT = 11, STEERING_TYPE_HINT = 12, RACE_START_2 = 20, NITRO_HINT = 21,
    RACE_START_3 = 30, RACE = 31,
};

class RaceTutorBaseFSM : public BasicTutorsFSM
{
public:
    float pauseTimeScale() const override { return 0.01f; }            // the race creeps on

    void Start() override;
    void Free() override;
    void ProcessSceneUnload() override { Clear(); }
    bool ProcessEndRace(ContextOwner* screens, bool isWin) override;
    bool CanExitRace(ContextOwner* screens) override;
    bool TryExitRace(ContextOwner* screens) override;
    void ProcessRaceRestart(ContextOwner*) override { Reset(); }

protected:
    struct Lesson
    {
        int stageOrder;
        TutorialKeys tutorialKey;
        TutorState firstState;
        void (*startNextTutor)();
    };

    explicit RaceTutorBaseFSM(Lesson lesson) : m_lesson(lesson) {}
    virtual void Reset() { m_state = m_lesson.firstState; }
    virtual void OnRaceBegin();

    TutorState m_state = TutorState::MOVIE;

private:
    void OnRaceStarted();
    void OnRaceEnded();
    void Clear();                                      // ends the steps that are under way

    Lesson m_lesson;
};

class Race1TutorFSM : public RaceTutorBaseFSM          // steering
{
public:
    Race1TutorFSM();

private:
    bool ProcessEndRace(ContextOwner* screens, bool isWin) override;
    void Reset() override;
    void OnRaceBegin() override;
    Task TeachSteering();
};

class Race2TutorFSM : public RaceTutorBaseFSM          // nitro
{
public:
    Race2TutorFSM();

private:
    void Reset() override;
    void OnRaceBegin() override;
    Task TeachNitro();
    Task FillNitro();
};

class Race3TutorFSM : public RaceTutorBaseFSM          // on his own
{
public:
    Race3TutorFSM();

private:
    void OnRaceBegin() override;
};
