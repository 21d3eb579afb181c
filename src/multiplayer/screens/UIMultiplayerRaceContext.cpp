/*
 * Shows three things over a running battle: a bar for each racer, a banner for a qualification and
 * a message at the finish. The bars follow the standings event of the race mode, while the message
 * waits for the global event that the race has ended. The subscription to the end of the race is
 * taken on activation and ended on deactivation, and the banner is stopped with it.
 */
#include "multiplayer/screens/UIMultiplayerRaceContext.h"
#include "audio/Audio.h"
#include "core/Service.h"
#include "data/texts/LocDB.h"
#include "engine/Template.h"
#include "engine/Tween.h"
#include "multiplayer/MultiplayerManager.h"
#include "race/RaceEvents.h"
#include "race/RaceSummary.h"
#include "race/modes/MultiplayerRace.h"
#include "raceui/RaceTexts.h"
#include "raceui/UIRaceWindowContext.h"

DESCRIBE(MpQualificationAnimator, FIELD(fadeDuration), FIELD(showDuration));
TEMPLATE_COMPONENT(MpQualificationAnimator);
DESCRIBE(MpPlayersStateBarsPanel, STORED_AS("MpPlayersStateBarsPanel"));
TEMPLATE_COMPONENT(MpPlayersStateBarsPanel);

void MpQualificationAnimator::PlaySequence()
{
    CanvasGroup& banner = *Get<CanvasGroup>();
    // A tween left from an earlier run would otherwise go on, and its end would switch the banner
    // off in the middle of this one.
    KillTweens(banner);
    banner.alpha = 0;
    object().SetActive(true);
    TweenAlpha(banner, 1, fadeDuration);
    // Both tweens are set up at once, so the delay counts from the start. With the defaults the
    // banner is full at 0.5 s, begins to fade at 2.5 s and is switched off at 3.5 s.
    TweenAlpha(banner, 0, 2 * fadeDuration).Delay(fadeDuration + showDuration).OnEnd([this] { object().SetActive(false); });
}

void MpQualificationAnimator::Kill()
{
    KillTweens(*Get<CanvasGroup>());
    object().SetActive(false);
}

// The bars

void MpPlayersStateBarsPanel::OnEnable()
{
    m_standingsChanged = MultiplayerRace::PlayersStateUpdatedEvent.Subscribe([this](const MpRacers& racers) { UpdateState(racers); });
    // The event tells only of later changes, so the standings of a race already under way are
    // fetched here.
    if (const MultiplayerRace* race = MultiplayerRace::instance())
        UpdateState(race->GetPlayersResult());
}

void MpPlayersStateBarsPanel::UpdateState(const MpRacers& racers)
{
    while (m_playerStateBars.size() < racers.size())
    {
        MpRacerInfoTemplate& bar = *Instantiate(m_playerInfoTemplate->object(), &object()).Get<MpRacerInfoTemplate>();
        bar.object().SetActive(true);
        bar.LinkRacer(*racers[m_playerStateBars.size()]);
        m_playerStateBars.emplace_back(bar);
    }
    // Sibling indices are given out from the leader down, and place grows only when a bar is
    // found, so the indices stay without gaps.
    for (int place = 0; const MpRacerInfo* racer : racers)
        for (const Ref<MpRacerInfoTemplate>& bar : m_playerStateBars)
            if (bar->racer() == racer)
            {
                bar->object().SetSiblingIndex(place++);
                bar->UpdateRaceState();
            }
}

// The screen

void UIMultiplayerRaceContext::OnActivate()
{
    m_raceEnded = GlobalEventSystem<RaceEndedEvent>::Subscribe([this](auto&) { ShowFinishMessage(RaceSummary::current->finishRank); });
    m_finishMessage->Kill();

    const MultiplayerManager& manager = Service<MultiplayerManager>();
    m_bars->SetActive(!manager.isQualification());
    // The flag is set only in a qualification, since the exchange is not reached otherwise.
    if (!manager.isQualification() || std::exchange(m_wasShown, true))
        return;
    m_animator->PlaySequence();
    m_qualificationRewardPanel->Link(manager.qualificationReward);
}

void UIMultiplayerRaceContext::OnDeactivate()
{
    m_raceEnded.End();
    m_animator->Kill();
}

void UIMultiplayerRaceContext::ShowFinishMessage(int position)
{
    // A position of 0 or less means no finish, and then the reason for the loss is shown. Position
    // 3 reads "#ui_race_position_3", but a qualification has no places and says only that it is
    // over the line.
    const bool hasFinished = position > 0, isQualification = Service<MultiplayerManager>().isQualification();
    const std::string place = isQualification ? "#finish" : fmt::format("#ui_race_position_{}", position);
    m_finishMessageText->SetText(hasFinished ? LocDB::Get(place) : WhyRaceIsLost());
    m_finishMessage->PlaySequence();
    SoundFxManager::PlayUI(SoundFxType::FinishRace);
}

bool UIMultiplayerRaceContext::TryGoBack()
{
    return UIRaceWindowContext::instance && UIRaceWindowContext::instance->TryGoBack();
}
