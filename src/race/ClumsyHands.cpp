/*
 * Each step a decision is made from the road and the car's speed and put at the end of a queue,
 * and an older one is taken from its front and turned into steering and pedals. The AI agent no
 * longer drives, but still supplies the route and a speed limit. Drive has to be called once for
 * each fixed step, because the delay is counted in steps and the time to the next mistake in
 * Time::FixedStep.
 */
#include "race/ClumsyHands.h"
#include "data/tuning/GlobalParams.h"
#include "driving/CarUtils.h"
#include "driving/PlayerCar.h"
#include "driving/ai/QueueSpeed.h"
#include "engine/Time.h"
#include "track/Track.h"

void ClumsyHands::Drive()
{
    constexpr size_t reaction = 10;                    // steps
    RezoAICarAgent& agent = *m_car.baseCar->aiAgent;
    agent.SetEnabled(false);
    RezoAI_SetParamInt(int(RezoAIApi::ParamInt::PlayerAIOn), 1);   // it still looks for the way

    m_decided.push_back(Decide());
    // Full throttle and straight wheels for the first ten steps. From the eleventh on one decision
    // goes in and one comes out, so the queue stays ten long.
    if (m_decided.size() <= reaction)
        return m_car.ApplyInputControl(0, 1, 0, 0, true, false, 0);
    const Keys keys = m_decided.front();
    m_decided.pop_front();
    m_steering = SteerByButtons(m_steering, keys.left, keys.right, GlobalParams::instance().input.buttonsDefaultSteeringSensitivityPerFrame);
    m_pedals.Step(!keys.brake, keys.brake);
    m_car.ApplyInputControl(m_steering, m_pedals.acceleration, m_pedals.brake, 0, true, false, 0);
}

ClumsyHands::Keys ClumsyHands::Decide()
{
    constexpr float begins = 0.035f, ends = 0.01f;     // radians that are worth a key, and at which he lets it go
    const float turn = GetTurn();
    // A held key has the lower threshold, or it would flutter: a turn of 0.02 keeps left down but
    // does not press it.
    m_keys.left = turn > (m_keys.left ? ends : begins);
    m_keys.right = -turn > (m_keys.right ? ends : begins);
    // With a limit of 30 he brakes above 31 and lets go at 30.
    m_keys.brake = m_car.baseCar->state.speedMPS > GetSpeedLimit() + (m_keys.brake ? 0 : 1);
    // Mistakes go into a copy, since m_keys sets the thresholds of the next decision.
    Keys keys = m_keys;
    MakeMistakes(keys);
    return keys;
}

float ClumsyHands::GetSpeedLimit() const
{
    BaseCar& car = *m_car.baseCar;
    const float wanted = car.aiAgent->extSpeedLimitMPS;
    // 0 would win the minimum and stop the car, so it counts as no limit.
    return std::min({CarUtils::GetRoadSpeedLimit(car) * m_courage, GetQueueSpeed(car), wanted > 0 ? wanted : CarUtils::NoSpeedLimit});
}

float ClumsyHands::GetTurn() const
{
    constexpr int ahead = 4;                           // steps of the route, a quarter of a second each
    constexpr float foresight = 0.2f;                  // seconds for which he knows how the car goes on turning: with more he weaves
    const BaseCar& car = *m_car.baseCar;
    RezoAIApi::RoutePoint route[ahead + 1];
    int count;
    float speed;
    RezoAI_GetRoutePoints(car.aiAgent->uid, ahead + 1, route, &count, &speed);
    const TrackItem* item = count > ahead ? BaseTrackExtensions::GetNearestTrackItem(*CurrentTrack(), route[ahead].posZ) : nullptr;
    if (!item)
        return 0;
    const auto flat = [](Vector3 v) { return Normalize({v.x, 0, v.z}); };
    TrackSpline::SampleCache cache;
    const RoadFrame road = item->GetBasisVectors(route[ahead].posZ - item->distanceFromStart, cache);
    const Vector3 wanted = flat(road.origin + road.right * route[ahead].posX - car.state.position);
    const Vector3 heading = AngleAxis(car.state.angularVelocity.y * RadToDeg * foresight, Up) * flat(car.state.velocity);
    return std::atan2(heading.x * wanted.z - heading.z * wanted.x, Dot(heading, wanted));      // he turns round, too
}

void ClumsyHands::MakeMistakes(Keys& keys)
{
    constexpr float lasts = 0.3f;                      // seconds
    m_untilMistake -= Time::FixedStep;
    // Between 0 and -0.3 the two keys are swapped; with neither down, nothing changes.
    if (m_untilMistake < 0)
        std::swap(keys.left, keys.right);
    if (m_untilMistake > -lasts)
        return;
    m_untilMistake = Draw(4, 12);
    m_courage = Draw(0.85f, 1.1f);
}
