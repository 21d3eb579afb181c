/*
 * The result of a race moves the coefficient of its kind of stage, and the next race of that kind
 * reads it as a factor or as seconds. Both ways go through Find, so a race that is not compensated
 * does not change a coefficient either. Loaded values and steps pass the same limits. Everything
 * is saved after each race that counts, and loaded again when the server's data replace the
 * player's.
 */
#include "race/DifficultyCompensator.h"
#include "campaign/Campaign.h"
#include "core/Service.h"
#include "data/rules/StageKinds.h"
#include "data/tuning/GlobalParams.h"
#include "persistence/Persistence.h"
#include "persistence/PersistenceEvents.h"
#include "race/Race.h"
#include "race/RaceEvents.h"
#include "race/RaceSummary.h"
#include "services/Analytics.h"

// One coefficient

void DifficultyCompensatorCoeff::SetValue(float value)
{
    const auto& limits = GlobalParams::instance().compensator;
    // The narrower limits hold: -20 to 20 for the kind and -15 to 30 for all give -15 to 20.
    const float least = std::max(m_meta->constraints.minValue, limits.coeffMinValue);
    const float most = std::min(m_meta->constraints.maxValue, limits.coeffMaxValue);
    // NaN becomes 0 first; the comparisons would otherwise turn it into the lower limit.
    m_state.value = std::max(least, std::min(std::isnan(value) ? 0 : value, most));
}

void DifficultyCompensatorCoeff::SetState(DifficultyCompensatorCoeffState state)
{
    m_state.counter = state.counter;
    SetValue(state.value);
}

void DifficultyCompensatorCoeff::Win()
{
    // A win also forgets the restarts counted so far; a plain loss keeps them.
    m_state.counter = 0;
    SetValue(m_state.value < 0 ? 0 : m_state.value + m_meta->constraints.addValueStep);
}

void DifficultyCompensatorCoeff::Fail()
{
    // The step is added as it stands, so it has to be negative for a loss to lower the value.
    SetValue(m_state.value + m_meta->constraints.subValueStep);
}

void DifficultyCompensatorCoeff::Restart()
{
    // If 3 restarts equal a loss, the first two only count, and the third lowers the value and
    // starts the count anew.
    if (++m_state.counter < GlobalParams::instance().compensator.numRestartsEqalsFail)
        return;
    m_state.counter = 0;
    Fail();
}

// The service

void DifficultyCompensatorProxy::Awake()
{
    m_raceEnded = GlobalEventSystem<RaceEndedEvent>::Subscribe([this](auto&) { OnRaceEnded(); });
    m_profileReplaced = GlobalEventSystem<PlayerDataHasAppliedFromServerEvent>::Subscribe([this](auto&) { Load(); });
    Load();
}

void DifficultyCompensatorProxy::Load()
{
    DifficultyCompensatorSaveData::Coeffs saved;
    Record<DifficultyCompensatorSaveData>().LoadCoeffs(saved);
    // A coefficient that exists already stays in place on a later load and only takes the new
    // state.
    for (const StageType type : DifficultyCompensatorSaveData::stageTypes)
        if (const CompensatorCoeffMetaVask* meta = GetConstraintsFor(type))
            coeffs.try_emplace(type, *meta).first->second.SetState(saved[type]);
}

void DifficultyCompensatorProxy::Save() const
{
    DifficultyCompensatorSaveData::Coeffs states;
    for (const auto& [type, coeff] : coeffs)
        states[type] = coeff.GetState();
    Record<DifficultyCompensatorSaveData>().SaveCoeffs(states);
}

DifficultyCompensatorCoeff* DifficultyCompensatorProxy::Find(RaceType raceType, const StageMetaVask& stage)
{
    auto* self = DependencyInjector::Resolve<DifficultyCompensatorProxy>();        // a race may be set up outside the game
    const bool acts = self && raceType == RaceType::Race && GlobalParams::instance().compensator.enabled &&
                      self->coeffs.contains(stage.stageType) &&
                      stage.raceChainId == ChapterManager::GetLastUnlockedChapterId(CampaignsIds::STORY);
    return acts ? &self->coeffs.at(stage.stageType) : nullptr;
}

float DifficultyCompensatorProxy::CompensateAICopyRatio(RaceType raceType, const StageMetaVask& stage)
{
    const DifficultyCompensatorCoeff* coeff = Find(raceType, stage);
    // The value is in percent: 5 gives 1.05, and -5 gives 0.95.
    return coeff && Info(stage.stageType).isWonByPlace ? 1 + coeff->modifiedValue() / 100 : 1;
}

float DifficultyCompensatorProxy::CompensateRaceTime(RaceType raceType, const StageMetaVask& stage)
{
    const DifficultyCompensatorCoeff* coeff = Find(raceType, stage);
    // Rounds down below 0 too: 2.5 gives 2 seconds, -2.5 gives -3.
    return coeff && Info(stage.stageType).clock == StageKind::Clock::Left ? std::floor(coeff->modifiedValue()) : 0;
}

void DifficultyCompensatorProxy::OnRaceEnded()
{
    const StageMetaVask* stage = RaceContextData::lastStage;
    DifficultyCompensatorCoeff* coeff = stage ? Find(RaceContextData::lastRaceType, *stage) : nullptr;
    if (!coeff || !RaceSummary::current)
        return;
    if (RaceSummary::current->isCompletionSuccessful)
    {
        // Sent before the win is counted, so it reports the value this race was driven with.
        RezoAnalyticsEventHandler::SendDifficultyCompensatorWinState(stage->stageType, coeff->GetState().value);
        coeff->Win();
    }
    else if (RaceSummary::current->forceExit)
        coeff->Restart();
    else
        coeff->Fail();
    Save();
}
