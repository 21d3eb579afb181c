#include "guidance/screens/UIMovieContext.h"
#include "engine/ui/layout/Handlers.h"
#include "flow/ScreenSample.h"
#include "guidance/tutorials/MovieState.h"

HANDLERS(UIMovieContext, HANDLER(SkipMovie));

void UIMovieContext::SkipMovie()
{
    States::State<MovieState>()->SkipMovie();
}

bool UIMovieContext::TryGoBack()
{
    SkipMovie();
    return true;
}

SCREEN_SAMPLE_TASK(UIMovieContext, Intro)
{
    sample.hasWayBack = false;                         // any key ends the film, and a question follows
    States::State<MovieState>()->PlayMovie(0);
    co_await Until([] { return States::IsCurrent<MovieState>(); });
}
