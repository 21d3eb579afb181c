#pragma once
// The film at the first start: a camera flies with the cars of a race that never begins. At its end the player may skip the lessons.
#include "data/records/StageRecords.h"
#include "flow/BaseGameState.h"
#include "guidance/tutorials/BasicTutorsFSM.h"

class MovieState : public BaseGameState
{
public:
    static constexpr const char* sceneName = "Intro";

    void PlayMovie(int id);                            // one that there is not plays the first
    void SkipMovie();                                  // also its own end; only the first call counts

    bool isNonReturnable() const override { return true; }
    void OnEnter() override;
    void OnExit() override;

private:
    bool Film();
    Task AfterMovie();

    int m_movieId = 0;
    bool m_isOver = false;
    StageMetaVask m_stage;
};

class IntroTutorFSM : public BasicTutorsFSM
{
    void Start() override;
    void ProcessIntroMovieCompleted() override;
};
