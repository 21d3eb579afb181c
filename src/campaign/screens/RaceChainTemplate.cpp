/*
 * Fills a race's card from its wrapper and passes a press on to it. Linking sets the badges, texts
 * and pictures; after that the race's RefreshEvent reaches only the timer, so a changed lock or
 * win shows after another link. The subscription ends while the card is disabled and is taken up
 * again when it is enabled.
 */
#include "campaign/screens/RaceChainTemplate.h"
#include "campaign/StageMetaWrapper.h"
#include "campaign/StageUtils.h"
#include "engine/Template.h"
#include "engine/ui/controls/Button.h"
#include "flow/UIUtils.h"
#include "race/RivalSelection.h"

DESCRIBE(RaceChainTemplate, BASE(Component));
TEMPLATE_COMPONENT(RaceChainTemplate);
HANDLERS(RaceChainTemplate, HANDLER(OnClick));

void RaceChainTemplate::LinkToStageMeta(std::shared_ptr<StageMetaWrapper> race, bool lockIsCompleted)
{
    m_race = std::move(race);
    m_raceChanged = m_race->RefreshEvent.Subscribe([this] { Refresh(); });
    // A locked race does not count as completed, so the two badges exclude each other.
    const bool isLocked = m_race->IsLocked(), isCompleted = !isLocked && StageUtils::IsStageCompleted(m_race->id());
    // Wider than the lock badge: with lockIsCompleted a race that is won cannot be pressed, yet
    // shows no lock.
    m_isCurrentlyLocked = isLocked || (lockIsCompleted && isCompleted);

    m_ratingStar->SetActive(!RatingUtility::IsRatingIgnoredForRaceType(m_race->raceType()));
    m_rating->SetText(std::to_string(m_race->requiredRating()));
    m_raceNumberText->SetText(std::to_string(m_race->orderInView));
    m_debugStageInfo->SetText(fmt::format("id: {}", m_race->id()));
    m_lockBadge->SetActive(isLocked);
    m_newBadge->SetActive(m_race->IsNew());
    m_frameParent->SetActive(m_race->IsNew());
    m_completedBadge->SetActive(isCompleted);
    if (m_stageDetails)
        m_stageDetails->Set(m_race->stageType());
    if (m_raceImage)
    {
        m_raceImage->Set(m_race->stageType());
        m_raceImage->object().SetActive(!isCompleted);
    }
    if (m_carHardcodedImage)
        m_carHardcodedImage->Set(m_race->hardcodedCarId());
    if (Button* button = Get<Button>())
        button->SetInteractable(!m_isCurrentlyLocked);
    Refresh();
}

void RaceChainTemplate::Refresh()
{
    if (m_race && m_race->timeLeft > 0)
        SetTimer(m_race->timeLeft);
    else
        m_timer->SetActive(false);
}

void RaceChainTemplate::SetTimer(float seconds)
{
    m_timer->SetActive(true);
    // The fraction is cut off, so 59.9 seconds count as 59.
    m_timeText->SetText(UIUtils::TimeToString(int64_t(seconds), true));
}

void RaceChainTemplate::OnClick()
{
    // True until the first link, so a click on an unlinked card does not touch the null m_race.
    if (!m_isCurrentlyLocked)
        m_race->Select();
}

void RaceChainTemplate::OnEnable()
{
    if (m_race)
        m_raceChanged = m_race->RefreshEvent.Subscribe([this] { Refresh(); });
}
