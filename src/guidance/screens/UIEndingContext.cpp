/*
 * Fills the texts over the ending film from the race statistics. ShowRoad sums up one chapter and
 * ShowCareer all the story's chapters, both by way of Journey; the career view then takes the
 * place of the road and the skip button. Leaving is handed on to EndingState, which must be the
 * state in use.
 */
#include "guidance/screens/UIEndingContext.h"
#include "campaign/Campaign.h"
#include "campaign/screens/MapSamples.h"
#include "data/records/StageRecords.h"
#include "data/texts/LocDB.h"
#include "economy/cars/CarServiceManager.h"
#include "engine/ui/layout/Handlers.h"
#include "flow/ScreenSample.h"
#include "foundation/Numbers.h"
#include "guidance/story/EndingState.h"
#include "persistence/UserSettings.h"
#include "services/Statistics.h"

HANDLERS(UIEndingContext, HANDLER(Leave));

namespace
{
struct Journey                                         // of the player on some roads
{
    int races = 0, wins = 0;
    double metres = 0;                                 // of the races that he has won

    // Adds to the totals instead of replacing them, so one Journey can gather several chapters.
    void Add(int chapterId)
    {
        for (const StageMetaVask* stage : ChapterManager::GetChainStageList(chapterId))
        {
            const int won = Statistics::GetNumberOfStageSuccessfulTries(stage->id());
            races += Statistics::GetNumberOfStageTries(stage->id());
            wins += won;
            // Only wins count for distance: 5 tries with 3 wins on a stage of 2000 m add 6000 m.
            // The product is taken in double, so large totals do not overflow an int.
            metres += double(won) * stage->finishDistance;
        }
    }
};
}

// chapterId must have a row, as its name is read without a test.
void UIEndingContext::ShowRoad(int chapterId, const std::string& line)
{
    Journey record;
    record.Add(chapterId);
    m_road->SetActive(true);
    m_place->SetText(LocDB::Get(BaseModel::GetById<RaceChainMetaVask>(chapterId)->name));
    m_races->SetText(FormatText(LocDB::Get("#ending_races"), record.races, record.wins));
    m_line->SetText(LocDB::Get(line));
}

void UIEndingContext::ShowCareer()
{
    Journey record;
    // Counts up through the ids, the last one included, so the story's chapters must have
    // consecutive ids.
    for (int chapterId = CampaignsIds::STORY; chapterId <= ChapterManager::GetLastChapterId(CampaignsIds::STORY); ++chapterId)
        record.Add(chapterId);
    m_allRaces->SetText(FormatCash(record.races));
    m_allWins->SetText(FormatCash(record.wins));
    const bool inMiles = UserSettings::isSpeedMph();
    // Rounded to whole units: 16093.44 m show as 10 miles or 16 kilometres.
    const int distance = int(std::lround(record.metres / (inMiles ? 1609.344 : 1000)));
    m_distance->SetText(fmt::format("{} {}", FormatCash(distance), LocDB::Get(inMiles ? "#units_miles" : "#units_kilometers")));
    m_cars->SetText(FormatCash(int(CarServiceManager::GetOwnedCarIds().size())));
    m_road->SetActive(false);
    m_skip->SetActive(false);
    m_career->SetActive(true);
}

// The first words belong to the story, which nobody skips by a press too many.
bool UIEndingContext::TryGoBack()
{
    // Back works once the skip button or the career is up. Before that the press does nothing, yet
    // the method still returns true.
    if (m_skip->activeSelf() || m_career->activeSelf())
        Leave();
    return true;
}

void UIEndingContext::Leave()
{
    States::State<EndingState>()->Leave();
}

static Task OpenEnding(ScreenSample&)
{
    WinSampleChapters(6);
    States::Change<EndingState>();
    // The samples use the state and its screen right after this, so it waits until the change is
    // complete.
    co_await Until([] { return States::IsCurrent<EndingState>(); });
}

SCREEN_SAMPLE_TASK(UIEndingContext, Farewell)
{
    sample.hasWayBack = false;                         // there the story goes on by itself
    co_await OpenEnding(sample);
}

SCREEN_SAMPLE_TASK(UIEndingContext, Road)
{
    co_await OpenEnding(sample);
    States::State<EndingState>()->PlayFilm();
    co_await Seconds(4);
}

SCREEN_SAMPLE_TASK(UIEndingContext, Career)
{
    co_await OpenEnding(sample);
    ContextOwner::ofState()->Get<UIEndingContext>()->ShowCareer();
}
