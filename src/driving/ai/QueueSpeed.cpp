#include "driving/ai/QueueSpeed.h"
#include "driving/BaseCar.h"
#include "driving/CarHealth.h"
#include "driving/CarUtils.h"
#include "driving/RacerCar.h"
#include "race/Race.h"
#include "track/Track.h"

// The one wants to ram the other, who won't wait behind him.
static bool IsHunt(const BaseCar& hunter, const BaseCar& prey)
{
    return hunter.cachedPlayerCar && prey.object().Get<CarHealth>();
}

static bool HasArrived(const BaseCar& car)
{
    return car.cachedRacerCar && RaceGameCtx::IsCarFinished(*car.cachedRacerCar);
}

// The road ends a good kilometre behind the finish. Who has arrived rolls on, and stands before he could see that.
static float GetRollOutSpeed(const BaseCar& car)
{
    constexpr float decel = 3, sight = 250;                    // m/s², metres
    const IBaseTrack* track = CurrentTrack();
    const TrackItem* last = track && track->length() ? track->GetLastTrackItem() : nullptr;
    if (!last)
        return CarUtils::NoSpeedLimit;
    const float room = last->distanceFromStart + last->length - sight - car.positionOnTrack->distanceFromStart;
    return std::sqrt(2 * decel * std::max(room, 0.0f));
}

float GetQueueSpeed(const BaseCar& car)
{
    constexpr float sight = 120, room = 2, sideRoom = 0.1f;    // metres
    constexpr float calm = 5, hasty = 12, lookAhead = 0.5f;    // m/s², seconds
    const bool hasArrived = HasArrived(car);                   // then he keeps his lane
    const float decel = car.cachedRivalCar && !hasArrived ? Lerp(calm, hasty, car.cachedRivalCar->haste) : calm;
    const float slowest = hasArrived ? 0 : 4;                  // m/s, or he could not steer round somebody who stands
    const PositionOnTrack& own = *car.positionOnTrack;
    float allowed = hasArrived ? GetRollOutSpeed(car) : CarUtils::NoSpeedLimit;
    for (int i = 0, count = RaceGameCtx::allCarsCount(); i < count; ++i)
    {
        const BaseCar* other = RaceGameCtx::GetBaseCar(i);
        if (!other || other == &car || !other->positionOnTrack->valid)
            continue;
        const PositionOnTrack& place = *other->positionOnTrack;
        const float ahead = place.pos2dZ - own.pos2dZ;
        if (ahead < 0 || ahead > sight)
            continue;
        const float across = place.pos2dX - own.pos2dX + (place.speed2dX - own.speed2dX) * lookAhead;
        if (std::abs(across) > car.widthHalf() + other->widthHalf() + sideRoom)
            continue;
        const bool isPastFinish = !hasArrived && HasArrived(*other);
        if (isPastFinish || IsHunt(car, *other) || IsHunt(*other, car))
            continue;
        const float closing = own.speed2dZ - place.speed2dZ;
        const float gap = ahead - car.lengthFront() - other->lengthRear() - room - std::max(closing, 0.0f) * lookAhead;
        allowed = std::min(allowed, std::max(place.speed2dZ, slowest) + std::sqrt(2 * decel * std::max(gap, 0.0f)));
    }
    return allowed;
}
