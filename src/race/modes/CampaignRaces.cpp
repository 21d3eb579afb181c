// The races of the campaigns, side by side: each is what all have in common, and a rule or two.
#include "core/Layers.h"
#include "core/Waits.h"
#include "data/rules/StageRules.h"
#include "data/tuning/GlobalParams.h"
#include "driving/CarResetToTrack.h"
#include "driving/Driving.h"
#include "economy/boosters/BoostersManager.h"
#include "engine/physics/Physics.h"
#include "foundation/ObjectExtensions.h"
#include "race/RaceEvents.h"
#include "race/RacePoints.h"
#include "race/RaceScores.h"
#include "race/modes/BaseRace.h"
#include "race/modes/FreeRace.h"
#include "race/modes/MultiplayerRace.h"
#include "race/modes/FreeRideRace.h"
#include "race/modes/PursuitRaces.h"

namespace
{
// Without an active booster the answer is 0, so callers add it without a check of their own.
// Halves go to the even neighbour in the default rounding mode: 1.5 and 2.5 both give 2.
int BoosterValue(BoosterType type)
{
    const BoosterMetaVask* booster = BoostersManager::GetActiveBoosterIfAny(type);
    return booster ? int(std::nearbyint(booster->value)) : 0;
}

// Against rivals

class CommonRace : public BaseRace
{
public:
    // Any gate ends the race of the car that reaches it, which fits a course whose one gate is the
    // finish. KnockoutRace, with several gates, replaces this.
    void OnCheckpointCarReached(RacerCar& car) override { EndRaceForOneCar(car); }

    void OnEnd() override
    {
        BaseRace::OnEnd();
        const RacerCarRaceInfo* player = manager().GetPlayerCarRaceInfo();
        if (player && !player->finished() && manager().activeRacersCount() == 1)
            SetResult(true, 1);                        // everybody else dropped out
        else
            SetResultByPosition();
    }

protected:
    std::vector<StartPosition> GetRivalsStartPositions() const override
    {
        return grid().GenerateRivalsStartPositions(GetRivalsCount(stage()));
    }
};

// A race with a single rival. The reason for a loss is told before CommonRace writes its result,
// because the first reason told is the one that stays.
class DuelRace : public CommonRace
{
public:
    void OnEnd() override
    {
        TellWhyLost("#ui_race_lost_duel");
        CommonRace::OnEnd();
        // CommonRace has set a rank by place. A duel has no second place to show, so the rank is
        // narrowed here to 1 or none, and this has to come after that call.
        if (RaceSummary* summary = CurrentSummary())
            summary->finishRank = summary->isCompletionSuccessful ? 1 : -1;
    }

protected:
    std::vector<StartPosition> GetRivalsStartPositions() const override
    {
        return {grid().GenerateRivalStartPosition()};
    }
};

// At each gate the last one is out.
class KnockoutRace : public CommonRace
{
public:
    void OnStart() override
    {
        CommonRace::OnStart();
        m_bonusSafesCount = BoosterValue(BoosterType::AntiKnockout);
    }

    // The car that leaves just one behind it decides the gate. With 4 cars still racing,
    // lastButOne is 3: the cars in places 1 and 2 pass without effect, and when the third passes,
    // the fourth is knocked out. At the finish a car simply ends its race.
    void OnCheckpointCarReached(RacerCar& car) override
    {
        const RacerCarRaceInfo& passing = *RaceGameCtx::GetRaceInfo(car);
        if (passing.finished())
            return EndRaceForOneCar(car);
        const int lastButOne = manager().activeRacersCount() - 1;
        if (passing.position != lastButOne)
            return;
        // Starting the search from lastButOne means that neither the passing car nor one ahead of
        // it can be picked. Each hit raises the bar to its own place, so the hindmost remains.
        // Failed cars stay in the list and have to be skipped.
        const RacerCarRaceInfo* last = nullptr;
        for (const RacerCarRaceInfo& info : RaceGameCtx::instance->racers)
            if (!info.failed && info.position > (last ? last->position : lastButOne))
                last = &info;
        if (last)
            KnockOut(*last->racerCar);
    }

    // CommonRace::OnEnd is passed over on purpose of the rules: its win for the sole car left does
    // not apply here, and the place alone decides.
    void OnEnd() override
    {
        TellWhyLost("#ui_race_lost_knockout");           // the finish is the last gate
        BaseRace::OnEnd();
        SetResultByPosition();
    }

protected:
    std::vector<CheckPointInfo> CreateCheckPoints() const override
    {
        // One gate for each rival, evenly spread. Three rivals give gates at 1/3, 2/3 and 1 of the
        // course; the last ratio is count / count, so it lies on the finish.
        const int count = GetRivalsCount(stage());
        std::vector<CheckPointInfo> gates;
        for (int i = 1; i <= count; ++i)
            gates.push_back({.distanceRatio = float(i) / float(count)});
        return gates;
    }

private:
    // A player with a bonus left pays with it and drives on, and nobody else goes out in his
    // place. That gate then leaves the number of racers as it was.
    void KnockOut(RacerCar& car)
    {
        const bool isPlayer = RaceGameCtx::IsPlayerCar(car);
        if (isPlayer && m_bonusSafesCount >= 1)
        {
            --m_bonusSafesCount;
            return;
        }
        if (isPlayer)
            TellWhyLost("#ui_race_lost_knockout");
        // The failure is marked and the place read before the car's race is ended, so the event
        // reports the place it held when it was knocked out.
        RacerCarRaceInfo& info = *RaceGameCtx::GetRaceInfo(car);
        info.failed = true;
        const int position = info.position;
        EndRaceForOneCar(car);
        GlobalEventSystem<RacerCarDroppedOutEvent>::Raise({&car, isPlayer, position});
    }

    int m_bonusSafesCount = 0;
};

// Against the clock

class SoloRace : public TimeTrial
{
protected:
    bool IsSupportAutoCalcTime() const override { return true; }
};

// Whoever touches anything but the road has lost.
class CleanRideRace : public TimeTrial
{
public:
    void OnStart() override
    {
        TimeTrial::OnStart();
        // The booster adds to the one touch that loses. With a value of 2 there are 3: two touches
        // leave 2 and 1, and the third leaves 0 and ends the race.
        m_touches = 1 + BoosterValue(BoosterType::CleanRideTouch);
        GlobalEventSystem<CleanrideTouchesChangeEvent>::Raise({m_touches});
        m_collision = RaceGameCtx::SafeGetPlayerCar()->baseCar->CollisionEnterEvent.Subscribe([this](const Collision& collision)
        {
            if (collision.layer != LayerRoad)
                OnTouch();
        });
    }

    void OnUpdate(float delta) override
    {
        TimeTrial::OnUpdate(delta);
        // Held at 0, which is the value at which OnTouch counts contacts again.
        m_invulnerabilityDuration = std::max(m_invulnerabilityDuration - delta, 0.0f);
    }

    void OnEnd() override
    {
        // Unsubscribed first, so that contacts after the end cost no touches.
        m_collision.End();
        TimeTrial::OnEnd();
    }

protected:
    bool IsSupportAutoCalcTime() const override { return true; }

private:
    // One bump can bring several contacts in a row. The first starts the invulnerable time and the
    // others are ignored until OnUpdate has run it down.
    void OnTouch()
    {
        if (m_invulnerabilityDuration > 0)
            return;
        m_invulnerabilityDuration = GlobalParams::instance().timeParams.cleanRideTouchInvulnerabilitySec;
        // Listeners get the number already lowered, and that includes the 0 of the losing touch.
        GlobalEventSystem<CleanrideTouchesChangeEvent>::Raise({--m_touches});
        if (m_touches >= 1)
            return;
        // No more contacts are wanted once the race is lost: they would push the count below 0 and
        // fail the player again.
        m_collision.End();
        FailPlayer("#ui_race_lost_cleanride");
    }

    int m_touches = 1;                                 // left
    float m_invulnerabilityDuration = 0;               // seconds
    Subscription m_collision;
};

// Whoever misses a point has lost.
class ThroughPointsRace : public TimeTrial
{
public:
    void OnStart() override
    {
        TimeTrial::OnStart();
        // Only the presence of this booster counts, not its value: it forgives one missed point.
        m_numBoosterSkips = BoostersManager::GetActiveBoosterIfAny(BoosterType::RacePointSkip) ? 1 : 0;
        m_pointsGained = 0;
        m_rareUpdate.Reset(0);
        // Who is put back on the road may be carried over a point, and could not help it.
        m_putBack = RaceGameCtx::SafeGetPlayerCar()->Get<CarResetToTrack>()->PutBackEvent.Subscribe([this]
        {
            m_points->TouchAllUpTo(manager().cars.GetPlayerDistance());
        });
    }

    void OnUpdate(float delta) override
    {
        // HasLost is asked only when the rare update is due, and with some metres of grace behind
        // the point. In the step that loses the race the clock is not updated any more.
        if (!m_rareUpdate.IsReady(delta) || !HasLost(float(GlobalParams::instance().general.racePointMissDistance)))
            TimeTrial::OnUpdate(delta);
    }

    void OnCheckpointCarReached(RacerCar& car) override
    {
        // At the finish there is no road left for the grace distance, so a point missed just
        // before it counts at once.
        if (!HasLost(0))
            EndRaceForOneCar(car);
    }

    void OnEnd() override
    {
        TimeTrial::OnEnd();
        if (RaceSummary* summary = CurrentSummary())
            summary->racePointsGathered = m_pointsGained;
    }

protected:
    bool OnInit() override
    {
        if (!TimeTrial::OnInit())
            return false;
        // The points manager is a component of the race manager's object. It has to be there
        // before OnStart, whose put-back handler uses it, and before the first HasLost.
        m_points = GetOrAddComponent<RacePointsManager>(manager().object());
        m_points->Init(stage());
        m_touched = m_points->RacePointTouchEvent.Subscribe([this] { ++m_pointsGained; });
        return true;
    }

private:
    // Also spends the skip. With one skip the first miss finds 1, lowers it to 0 and is forgiven;
    // the second finds 0 and loses. The points manager is told beforehand whether a skip is left.
    bool HasLost(float missDistance)                   // metres behind the point
    {
        if (!m_points->UpdateAndCheckMissedRacePoints(manager().cars.GetPlayerDistance(), missDistance, m_numBoosterSkips > 0))
            return false;
        if (m_numBoosterSkips-- >= 1)
            return false;
        // Stops the regular check in OnUpdate, which would otherwise find the player lost again
        // and fail him repeatedly.
        m_rareUpdate.SetNeverReady();
        FailPlayer("#ui_race_lost_points");
        return true;
    }

    Ref<RacePointsManager> m_points;
    RareUpdate m_rareUpdate{0.3f};                     // seconds
    int m_pointsGained = 0, m_numBoosterSkips = 0;
    Subscription m_touched, m_putBack;
};

template<class Race>
std::unique_ptr<BaseRace> Create()
{
    return std::make_unique<Race>();
}

using RaceMaker = std::unique_ptr<BaseRace> (*)();

// The one table of race kinds. It hands out a function instead of a race, so HasRaceMode can ask
// about a type without building anything; null stands for a stage that is no race.
RaceMaker MakerOf(StageType type)
{
    switch (type)
    {
    case StageType::Race:        return Create<CommonRace>;
    case StageType::Knockout:    return Create<KnockoutRace>;
    case StageType::SoloRace:    return Create<SoloRace>;
    case StageType::Duel:        return Create<DuelRace>;
    case StageType::CleanRide:   return Create<CleanRideRace>;
    case StageType::Drift:       return Create<DriftRace>;
    case StageType::Points:      return Create<ThroughPointsRace>;
    case StageType::Police:      return Create<PoliceRace>;
    case StageType::Elimination: return Create<EliminationRace>;
    case StageType::Free:        return Create<FreeRace>;
    case StageType::Multiplayer: return Create<MultiplayerRace>;
    case StageType::FreeRide:    return Create<FreeRideRace>;
    default:                     return nullptr;
    }
}
}

void DriftRace::OnStart()
{
    TimeTrial::OnStart();
    m_drift = RaceGameCtx::SafeGetPlayerCar()->driftController->DriftProgressEvent.Subscribe([this](const DriftData& drift)
    {
        // Each event brings the points of its own frame, so they are summed up here.
        currentTotalDriftPoints += drift.currentFramePoints;
    });
}

// The subscription ends first, which freezes the total. The call goes to BaseRace and not to
// TimeTrial, since the points give the result here and not the clock.
void DriftRace::OnEnd()
{
    m_drift.End();
    BaseRace::OnEnd();
    const RacerCarRaceInfo* player = manager().GetPlayerCarRaceInfo();
    if (!player || player->failed)
        return SetResult(false, -1, "#ui_race_lost_time");
    const float points = currentTotalDriftPoints;
    if (RaceSummary* summary = RaceSummary::current.get())
    {
        // Cut to whole points for display only. With 1000 wanted, 999.7 shows as 999 and is judged
        // as 999.7, a loss either way.
        summary->driftPoints = int(points);
        summary->driftPointsWanted = targetPoints();
    }
    // The test for more than 0 matters when the target is 0: without it a run with no drift at all
    // would win.
    SetResult(points > 0 && points >= float(targetPoints()), GetFinishRankForDriftPoints(stage(), points), "#ui_race_lost_drift");
}

bool HasRaceMode(StageType type)
{
    return MakerOf(type) != nullptr;
}

std::unique_ptr<BaseRace> MakeRace(StageType type)
{
    // Calling a null maker would be undefined behaviour, so an unknown type has to be stopped
    // here.
    if (!HasRaceMode(type))
        throw std::logic_error("Cannot find race type for stage " + ToString(type));
    return MakerOf(type)();
}
