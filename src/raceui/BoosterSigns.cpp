/*
 * Shows a sign for each forgiving booster that is active, with the number of times it still helps.
 * OnEnable decides which signs appear, the start of the race fills in their counts, and events
 * during the race lower them. A sign whose count reaches zero fades away.
 */
#include "raceui/BoosterSigns.h"
#include "core/DependencyInjector.h"
#include "data/records/EconomyRecords.h"
#include "economy/boosters/BoostersManager.h"
#include "engine/Template.h"
#include "engine/Tween.h"
#include "engine/ui/layout/Binding.h"
#include "flow/UIUtils.h"
#include "race/RaceEvents.h"
#include "race/RacePoints.h"

DESCRIBE(BoosterSigns, STORED_AS("BoosterSigns"));
TEMPLATE_COMPONENT(BoosterSigns);

static void ShowBoosterCount(CanvasGroup& sign, Text& counter, int left)
{
    counter.SetText(UIUtils::TimesString(left));
    // Fades to alpha 0 within a second; the object itself stays active.
    if (left <= 0)
        TweenAlpha(sign, 0, 1);
}

void BoosterSigns::Awake()
{
    m_raceStart = GlobalEventSystem<RaceStartedEvent>::Subscribe([this](auto&) { OnRaceStarted(); });
    m_cleanrideTouches = GlobalEventSystem<CleanrideTouchesChangeEvent>::Subscribe([this](const auto& event)
    {
        // With 3 touches left the sign says 2; with 1 left it says 0 and fades.
        ShowBoosterCount(*m_cleanrideBooster, *m_cleanrideBoosterCounter, event.touchesLeft - 1);  // the last ends the race
    });
}

void BoosterSigns::OnEnable()
{
    m_cleanrideBooster->object().SetActive(BoostersManager::GetActiveBoosterIfAny(BoosterType::CleanRideTouch));
    m_racePointsBooster->object().SetActive(BoostersManager::GetActiveBoosterIfAny(BoosterType::RacePointSkip));
}

void BoosterSigns::OnRaceStarted()
{
    if (const BoosterMetaVask* booster = BoostersManager::GetActiveBoosterIfAny(BoosterType::CleanRideTouch))
        m_cleanrideBoosterCounter->SetText(UIUtils::TimesString(int(booster->value)));
    if (const BoosterMetaVask* booster = BoostersManager::GetActiveBoosterIfAny(BoosterType::RacePointSkip))
        m_racePointsBoosterCounter->SetText(UIUtils::TimesString(int(booster->value)));
    // Looked up only once the race has started; a race without such a manager gets no
    // subscription.
    if (RacePointsManager* points = DependencyInjector::Resolve<RacePointsManager>())
        m_racePointBoosted = points->RacePointBoostedEvent.Subscribe([this]
        {
            // One boost takes the sign straight to 0.
            ShowBoosterCount(*m_racePointsBooster, *m_racePointsBoosterCounter, 0);
        });
}
