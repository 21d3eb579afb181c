#include "flow/widgets/Movies.h"
#include "data/texts/LocDB.h"
#include "engine/Template.h"
#include "foundation/Lists.h"
#include <locale>

DESCRIBE(MovieUIController, FIELD(moviePlayer));
TEMPLATE_COMPONENT(MovieUIController);
HANDLERS(MovieUIController, HANDLER(Skip));
DESCRIBE(SubtitlesSwitcher, FIELD(lines), FIELD(subtitlesText));
TEMPLATE_COMPONENT(SubtitlesSwitcher);
HANDLERS(SubtitlesSwitcher, HANDLER(OnSubtitlesEvent));

// Latin, Greek and Cyrillic letters take one or two bytes in UTF-8, and so do their capitals.
static std::string InCapitals(std::string text)
{
    static const std::locale unicode("C.UTF-8");
    for (size_t i = 0; i < text.size(); ++i)
    {
        if ((text[i] & 0x80) == 0)
            text[i] = std::toupper(text[i], unicode);
        else if ((text[i] & 0xE0) == 0xC0 && i + 1 < text.size())
        {
            const wchar_t capital = std::toupper(wchar_t((text[i] & 0x1F) << 6 | (text[i + 1] & 0x3F)), unicode);
            if (capital < 0x80 || capital > 0x7FF)
                continue;
            text[i] = char(0xC0 | capital >> 6);
            text[++i] = char(0x80 | (capital & 0x3F));
        }
    }
    return text;
}

void MovieUIController::Skip()
{
    if (moviePlayer)
        moviePlayer->Stop();
}

void SubtitlesSwitcher::OnSubtitlesEvent(int idOrTurnoff)
{
    const bool isLine = IsValidIndex(lines, idOrTurnoff);
    subtitlesText->object().SetActive(isLine);
    if (isLine)
        subtitlesText->SetText(InCapitals(LocDB::Get(lines[size_t(idOrTurnoff)])));
}
