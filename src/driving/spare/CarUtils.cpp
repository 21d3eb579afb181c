/*
 * Helpers around cars: predicting movement, handing a car to rival control, reading its
 * description, asking about ownership and handling its animator. Most are independent of each
 * other and keep no state here. Questions about ownership end at Economy, and rows of car data
 * come from BaseModel.
 */
#include "core/spare/TimeController.h"
#include "data/records/StageRecords.h"
#include "driving/CarUtils.h"
#include "economy/Economy.h"
#include "engine/ui/ClipPlayer.h"
#include "foundation/XMLHelpers.h"

DESCRIBE(BaseCar::BaseDesc, FIELD(rezoDesc), FIELD(baseY), FIELD(frontBaseWidth), FIELD(frontBaseZ), FIELD(rearBaseWidth), FIELD(rearBaseZ));

float CarUtils::CalcPrediction(const BaseCar& car, float time, Vector3& delta)
{
    // Constant acceleration is assumed: at 20 m/s with 2 m/s² along the front, 3 seconds give 60 +
    // 9 = 69 m. The caller gets the whole displacement in delta, and the part along the car's
    // front as the result.
    delta = car.state.velocity * time + car.state.accel * (0.5f * time * time);
    return Dot(car.state.front, delta);
}

static Task SetControlLater(TaskOwner&, Ref<BaseCar> car, float delay)
{
    co_await Seconds(delay);
    // The car may be gone by the end of the wait, so the Ref is tested again before use.
    if (car)
        CarUtils::SetControlAsRival(*car);
}

void CarUtils::SetControlAsRival(BaseCar& car, float delay)
{
    if (delay > 0)
        SetControlLater(TimeController::Tasks(), car, delay);
    else
        SetControlAsRival(car);
}

std::optional<BaseCar::BaseDesc> CarUtils::ParseCarBaseDesc(const BaseCar& car, std::string_view xml)
{
    // Empty text gives no description at all, which differs from damaged text, where an exception
    // leaves the function.
    if (xml.empty())
        return {};
    try
    {
        return XMLHelpers::LoadXMLData<BaseCar::BaseDesc>(xml);
    }
    catch (const XmlError&)                            // then it is the physics alone, or damaged
    {
        // The text is read a second time as a plain CarDesc, and the car supplies the base around
        // it. If this reading fails too, its exception goes to the caller.
        return car.GetBaseDesc(XMLHelpers::LoadXMLData<CarDesc>(xml));
    }
}

std::vector<const RivalCarMetaVask*> CarUtils::GetRivalCarMetaVasks(int rating)
{
    std::vector<const RivalCarMetaVask*> cars;
    // Both bounds are inclusive: a row from 3 to 5 accepts ratings 3 and 5. Ranges may overlap, so
    // several rows can fit, and the list is empty when none does.
    for (const RivalCarMetaVask& car : BaseModel::QueryAll<RivalCarMetaVask>())
        if (car.minRating <= rating && rating <= car.maxRating)
            cars.push_back(&car);
    return cars;
}

bool CarUtils::IsCarPurchased(int carId)
{
    return Economy::IsCarOwned(carId);
}

bool CarUtils::IsCarAvailable(int carId)
{
    const PlayerCarMetaVask* car = GetCarMetaVask(carId);
    // An unknown id, a hidden car and one that is not owned all give false.
    return car && car->isVisible && IsCarPurchased(carId);
}

const RivalCarMetaVask* CarUtils::GetRivalCarMetaVask(int carId)
{
    return BaseModel::GetById<RivalCarMetaVask>(carId);
}

bool CarUtils::IsAvailableForRaceChain(const RaceChainMetaVask* chain, int carId)
{
    const PlayerCarMetaVask* car = GetCarMetaVask(carId);
    return chain && car && chain->IsCarAvailable(car);
}

ClipPlayer* CarUtils::AddAnimator(const SceneObject* model, SceneObject& parent)
{
    // The copy is made only when the model itself carries a ClipPlayer; a null model or one
    // without it gives null and adds nothing to the parent.
    return model && model->Get<ClipPlayer>() ? AddCopy(*model, parent).Get<ClipPlayer>() : nullptr;
}

void CarUtils::DestroyAnimator(Ref<ClipPlayer>& animator)
{
    // The whole object made for the animator goes, not just its component, and the caller's Ref is
    // cleared so that a second call does nothing.
    if (animator)
        Destroy(animator->object());
    animator = nullptr;
}
