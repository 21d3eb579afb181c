/*
 * Works out which cars a race admits and which one the player starts in. The race chain, with its
 * class limit adjusted for random races, gives the list; the car is then the fixed one, the last
 * chosen or the first owned, in that order. Without a chain the list stays empty.
 */
#include "raceui/preview/RaceCarChoice.h"
#include "campaign/StageMetaWrapper.h"
#include "campaign/sidemodes/TimedSpecialRaces.h"
#include "data/records/CarRecords.h"
#include "data/tuning/GlobalParams.h"
#include "driving/CarUtils.h"
#include "economy/cars/CarServiceManager.h"
#include "garage/Garage.h"

// A copy, since a random race takes the class limit of the story chapter for which it was drawn.
static std::optional<RaceChainMetaVask> ChainWithCarLimits(const StageMetaWrapper& race, int campaignId)
{
    const RaceChainMetaVask* chain = BaseModel::GetById<RaceChainMetaVask>(race.raceChainId());
    if (!chain)
        return {};
    RaceChainMetaVask limited = *chain;
    // If no chapter is found, the chain keeps its own limit.
    if (GlobalParams::instance().specialRacesParams.limitMaxCarClassAsInStory && CampaignsIds::IsRandomCampaign(campaignId))
        if (const auto* chapter = BaseModel::GetById<RaceChainMetaVask>(TimedSpecialRaces::FindStoryChapterId(race.id())))
            limited.maxCarClass = chapter->maxCarClass;
    return limited;
}

RaceCarChoice ChooseRaceCar(const StageMetaWrapper& race, int campaignId)
{
    RaceCarChoice choice;
    // Decided before the chain is looked up, so a fixed car holds even without one. A hardcoded
    // car neither lent nor owned leaves the choice open.
    if (race.lentCarId() != -1 || CarServiceManager::IsCarOwned(race.hardcodedCarId()))
        choice = {.carId = race.hardcodedCarId(), .isFixed = true};
    const std::optional<RaceChainMetaVask> chain = ChainWithCarLimits(race, campaignId);
    if (!chain)
        return choice;
    // A list of named cars replaces the general search altogether.
    choice.allowedCars = chain->onlyCarIds.empty() ? CarUtils::GetAvailableCars(race.GetMeta(), &*chain)
                                                   : CarUtils::GetCarsMetaVask(chain->onlyCarIds);
    if (choice.isFixed)
        return choice;

    const auto isOwned = [](const PlayerCarMetaVask* car) { return CarServiceManager::IsCarOwned(car->id()); };
    const auto last = std::ranges::find(choice.allowedCars, CarSelection::GetRaceSelectedCarId(), &PlayerCarMetaVask::id);
    // Say 9, 5 and 3 are allowed and 5 and 3 owned: a last choice of 3 is kept if the chain admits
    // it, while 9 falls back to 5, the first owned. So "best" rests on the order of the list.
    if (last != choice.allowedCars.end() && isOwned(*last) && chain->IsCarAvailable(*last))
        choice.carId = (*last)->id();
    else if (const auto best = std::ranges::find_if(choice.allowedCars, isOwned); best != choice.allowedCars.end())
        choice.carId = (*best)->id();
    return choice;
}
