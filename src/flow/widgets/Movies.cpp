/*
 * Stops a film on request and shows the subtitle line that the film's events pick by index.
 */
#include "flow/widgets/Movies.h"
#include "data/texts/LocDB.h"
#include "engine/Template.h"
#include "engine/Utf8.h"
#include "foundation/Lists.h"

DESCRIBE(MovieUIController, FIELD(moviePlayer));
TEMPLATE_COMPONENT(MovieUIController);
HANDLERS(MovieUIController, HANDLER(Skip));
DESCRIBE(SubtitlesSwitcher, FIELD(lines), FIELD(subtitlesText));
TEMPLATE_COMPONENT(SubtitlesSwitcher);
HANDLERS(SubtitlesSwitcher, HANDLER(OnSubtitlesEvent));

void MovieUIController::Skip()
{
    if (moviePlayer)
        moviePlayer->Stop();
}

void SubtitlesSwitcher::OnSubtitlesEvent(int idOrTurnoff)
{
    const bool isLine = IsValidIndex(lines, idOrTurnoff);
    // An index outside the list, such as the -1 from Awake, hides the text object and leaves its
    // last words in place. subtitlesText has to be set, as it is used unchecked.
    subtitlesText->object().SetActive(isLine);
    if (isLine)
        subtitlesText->SetText(InCapitals(LocDB::Get(lines[size_t(idOrTurnoff)])));
}
