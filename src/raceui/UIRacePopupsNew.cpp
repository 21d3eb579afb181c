/*
 * Answers the events of a race with banners and sounds. Awake subscribes, and the handlers choose
 * a message by the kind of stage, by who dropped out and by the RaceSummary. The messages form two
 * groups, those of the finish and those during the race. Each Show method first kills its own
 * group, so a new message replaces the last one of that group and leaves the other group alone.
 */
#include "raceui/UIRacePopupsNew.h"
#include "audio/Audio.h"
#include "campaign/StageMetaWrapper.h"
#include "data/records/StageRecords.h"
#include "data/texts/LocalizedText.h"
#include "engine/Template.h"
#include "engine/ui/layout/Binding.h"
#include "race/Race.h"
#include "race/RaceEvents.h"
#include "race/RaceSummary.h"
#include "raceui/RaceTexts.h"

DESCRIBE(UIRacePopupsNew, STORED_AS("UIRacePopupsNew"));
TEMPLATE_COMPONENT(UIRacePopupsNew);

void UIRacePopupsNew::Awake()
{
    DeactivateAllPopups();
    // Read once, so the race must be remembered before this component awakes; without a wrapper
    // there are no violators.
    m_withViolators = RaceContextData::raceMetaWrapper && RaceContextData::raceMetaWrapper->withViolators();
    m_raceStarted = GlobalEventSystem<RaceStartedEvent>::Subscribe([this](const RaceStartedEvent&)
    {
        if (object().activeInHierarchy())              // a lesson may hide the display until long after the start
            m_raceStarting->PlaySequence([this] { m_raceStarting->Kill(); });
        SoundFxManager::PlayUI(SoundFxType::StartRace);
    });
    m_droppedOut = GlobalEventSystem<RacerCarDroppedOutEvent>::Subscribe([this](const RacerCarDroppedOutEvent& event)
    {
        // The player's own failure is called out at once, without waiting for RaceEndedEvent.
        if (event.isPlayerCar)
            ShowFailedMessage();
        else if (!m_withViolators)
            ShowRivalDroppedOutMessage();
    });
    if (m_withViolators)
        m_violatorDroppedOut = GlobalEventSystem<ViolatorCarDroppedOutEvent>::Subscribe([this](const auto& event)
        {
            ShowViolatorDroppedOutMessage(event.carDroppedOutType, RaceContextData::lastStageType());
        });
    m_raceEnded = GlobalEventSystem<RaceEndedEvent>::Subscribe([this](const RaceEndedEvent&) { OnRaceEnded(); });
}

void UIRacePopupsNew::OnRaceEnded()
{
    const RaceSummary* summary = RaceSummary::current.get();
    if (RaceContextData::IsMultiplayer() || !summary)
        return;
    // A race can be completed and still be lost. It then goes to ShowFailedMessage, which calls it
    // over and not failed, because isCompletionSuccessful is set.
    if (summary->isCompletionSuccessful && !summary->whyLost)
        ShowFinishMessage(RaceContextData::lastStageType());
    else
        ShowFailedMessage();
}

void UIRacePopupsNew::ShowFinishMessage(StageType type)
{
    DeactivateFinishPopups();
    const StageKind& kind = Info(type);
    // Police is tested before pursuit, so a kind that is both gets the police banner;
    // ShowViolatorDroppedOutMessage keeps the same order.
    const auto& banner = kind.isPolice ? m_policeFinishMessage : kind.isPursuit ? m_eliminationFinishMessage : m_finishMessage;
    banner->PlaySequence();
    SoundFxManager::PlayUI(SoundFxType::FinishRace);
}

void UIRacePopupsNew::ShowFailedMessage()
{
    DeactivateFinishPopups();
    // What he has reached in a free race counts, and a lesson does in any place, so these are only over.
    const bool counts = RaceContextData::IsFreeRace() || (RaceSummary::current && RaceSummary::current->isCompletionSuccessful);
    const char* verdict = counts ? "#ui_race_popup_over" : "#ui_race_popup_failed";
    m_failedMessage->object().FindInChildren("messageText")->Get<LocalizedText>()->SetTag(verdict);
    m_failedMessage->SetDetail(WhyRaceIsLost());
    m_failedMessage->PlaySequence();
    SoundFxManager::PlayUI(SoundFxType::FinishRace);
}

void UIRacePopupsNew::ShowRivalDroppedOutMessage()
{
    DeactivateIntermediatePopups();
    m_rivalDroppedOut->PlaySequence();
}

void UIRacePopupsNew::ShowViolatorDroppedOutMessage(CarDroppedOutType how, StageType type)
{
    DeactivateIntermediatePopups();
    const bool isDamaged = how == CarDroppedOutType::Damaged;
    // A stage that is neither police nor pursuit shows nothing here, though the messages before it
    // are already gone.
    if (Info(type).isPolice)
        (isDamaged ? m_policeRivalDamaged : m_policeRivalNeutralized)->PlaySequence();
    else if (Info(type).isPursuit)
        (isDamaged ? m_eliminationRivalDamaged : m_eliminationRivalNeutralized)->PlaySequence();
}

void UIRacePopupsNew::DeactivateFinishPopups()
{
    m_failedMessage->Kill();
    for (const auto& banner : {m_finishMessage, m_policeFinishMessage, m_eliminationFinishMessage})
        banner->Kill();
}

void UIRacePopupsNew::DeactivateIntermediatePopups()
{
    // The call at the start belongs to this group, so an early dropout cuts it short.
    m_raceStarting->Kill();
    for (const auto& message : {m_rivalDroppedOut, m_policeRivalDamaged, m_policeRivalNeutralized, m_eliminationRivalDamaged,
                                m_eliminationRivalNeutralized})
        message->Kill();
}

void UIRacePopupsNew::DeactivateAllPopups()
{
    DeactivateFinishPopups();
    DeactivateIntermediatePopups();
}
