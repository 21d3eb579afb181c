/*
 * Connects the film's overlay to MovieState and switches its subtitles. Skipping by button and
 * going back both end in MovieState's SkipMovie, and the switcher turns an index from the film
 * into a text.
 */
#include "guidance/screens/UIMovieContext.h"
#include "data/texts/LocDB.h"
#include "engine/Template.h"
#include "engine/Utf8.h"
#include "engine/ui/layout/Handlers.h"
#include "flow/ScreenSample.h"
#include "foundation/Lists.h"
#include "guidance/tutorials/MovieState.h"

HANDLERS(UIMovieContext, HANDLER(SkipMovie));
DESCRIBE(SubtitlesSwitcher, FIELD(lines), FIELD(subtitlesText));
TEMPLATE_COMPONENT(SubtitlesSwitcher);
HANDLERS(SubtitlesSwitcher, HANDLER(OnSubtitlesEvent));

void UIMovieContext::SkipMovie()
{
    States::State<MovieState>()->SkipMovie();
}

bool UIMovieContext::TryGoBack()
{
    SkipMovie();
    return true;
}

void SubtitlesSwitcher::OnSubtitlesEvent(int idOrTurnoff)
{
    // With two lines, 0 and 1 show a text, while -1 or 2 hides it. The same test guards the access
    // below.
    const bool isLine = IsValidIndex(lines, idOrTurnoff);
    subtitlesText->object().SetActive(isLine);
    if (isLine)
        subtitlesText->SetText(InCapitals(LocDB::Get(lines[size_t(idOrTurnoff)])));
}

SCREEN_SAMPLE_TASK(UIMovieContext, Intro)
{
    sample.hasWayBack = false;                         // any key ends the film, and a question follows
    States::State<MovieState>()->PlayMovie(0);
    co_await Until([] { return States::IsCurrent<MovieState>(); });
}
