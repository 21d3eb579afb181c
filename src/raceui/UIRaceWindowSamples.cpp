// The race display in each kind of race, and with what few races have.
#include "data/records/StageRecords.h"
#include "driving/CarHealth.h"
#include "driving/CarResetToTrack.h"
#include "driving/Driving.h"
#include "driving/DrivingEvents.h"
#include "engine/Resources.h"
#include "foundation/ObjectExtensions.h"
#include "race/RaceEvents.h"
#include "race/RaceManager.h"
#include "raceui/CarMarkers.h"
#include "raceui/SampleRace.h"
#include "raceui/UIRacePopupsNew.h"
#include "raceui/UIRaceWindowContext.h"

// These samples differ in the kind of race and the number they pass on; the display follows from
// the kind, through ShowWhatRaceNeeds.
SCREEN_SAMPLE_TASK(UIRaceWindowContext, Race) { return DriveSampleRace(sample, StageType::Race, 2); }
SCREEN_SAMPLE_TASK(UIRaceWindowContext, Knockout) { return DriveSampleRace(sample, StageType::Knockout, 2); }
SCREEN_SAMPLE_TASK(UIRaceWindowContext, SoloRace) { return DriveSampleRace(sample, StageType::SoloRace, 2); }
SCREEN_SAMPLE_TASK(UIRaceWindowContext, Duel) { return DriveSampleRace(sample, StageType::Duel, 2); }
SCREEN_SAMPLE_TASK(UIRaceWindowContext, CleanRide) { return DriveSampleRace(sample, StageType::CleanRide, 2); }
SCREEN_SAMPLE_TASK(UIRaceWindowContext, Drift) { return DriveSampleRace(sample, StageType::Drift, 2); }
SCREEN_SAMPLE_TASK(UIRaceWindowContext, Points) { return DriveSampleRace(sample, StageType::Points, 2); }
SCREEN_SAMPLE_TASK(UIRaceWindowContext, Police) { return DriveSampleRace(sample, StageType::Police, 12); }
SCREEN_SAMPLE_TASK(UIRaceWindowContext, Elimination) { return DriveSampleRace(sample, StageType::Elimination, 12); }

// Gives the first rivals one uncommon badge each, with health to show on it. It stops at the
// shorter of the two lists, so fewer than four rivals leave some layouts out.
static void ShowRareBadges(const std::vector<Ref<RivalCar>>& rivals)
{
    const char* const layouts[] = {"CarHealthBar", "CarRivalHealthBar", "DuelCarMarker", "CarGhostWithNicknameMarker"};
    for (size_t i = 0; i < std::min(rivals.size(), std::size(layouts)); ++i)
    {
        BaseCar& car = *rivals[i]->baseCar;
        // The window has already put a marker on each rival, and it must go first or two badges
        // would hang over one car. The result is used unchecked, so a car without a marker must
        // not be passed in.
        car.object().GetInChildren<CarMarkerBase>()->DestroySelf();
        CarHealth& health = GetOrAddComponent<CarHealth>(car.object());
        health.Set(car, 100, 0);
        Instantiate(*LoadResource<SceneObject>(std::string("Layouts/raceui/") + layouts[i])).Get<CarMarkerBase>()->Attach(car);
        // Falls by 20 from car to car: 70, 50, 30 and 10, so the bars can be told apart.
        health.SetHealth(70 - 20 * int(i));
    }
}

// The other badges over cars, police nearby, the switch for easy drive, the offer of a way back to the road.
static void ShowRareThings(UIRaceWindowContext& window)
{
    const std::vector<Ref<RivalCar>>& rivals = RaceGameCtx::instance->carsManager->rivals;
    ShowRareBadges(rivals);
    // A rival's car plays the police. The component is switched off, as it is needed just as the
    // subject of the event below. At least one rival must exist, or at(0) throws.
    CopCar& cop = rivals.at(0)->object().Add<CopCar>();
    cop.SetEnabled(false);
    GlobalEventSystem<CopActivatedEvent>::Raise({true, &cop});
    // Switched on by hand, because a plain race may leave them hidden.
    for (const char* widget : {"easyDriveToggle", "cleanrideBooster"})
        window.object().FindInChildren(widget)->SetActive(true);
    GlobalEventSystem<CleanrideTouchesChangeEvent>::Raise({3});
    window.Get<UIRacePopupsNew>()->ShowViolatorDroppedOutMessage(CarDroppedOutType::Neutralized, StageType::Police);
    RaceGameCtx::SafeGetPlayerCar()->Get<CarResetToTrack>()->SetEnabled(false);    // it would take the offer back
    // Goes through the window's own subscription, so the button appears by the same path as in
    // play.
    GlobalEventSystem<SuggestRespawnToPlayerEvent>::Raise({true});
}

SCREEN_SAMPLE_TASK(UIRaceWindowContext, RareThings)
{
    // The window's instance and the rivals are used right after this, so the race has to be up and
    // running first.
    co_await DriveSampleRace(sample, StageType::Race, 2);
    ShowRareThings(*UIRaceWindowContext::instance);
    sample.settleSeconds = 0.5f;
}

SCREEN_SAMPLE_TASK(UIRaceWindowContext, Failed)
{
    co_await DriveSampleRace(sample, StageType::SoloRace, 2);
    // Calls the message directly: the race itself has not failed, so the rest of the display stays
    // as it is while driving.
    UIRaceWindowContext::instance->Get<UIRacePopupsNew>()->ShowFailedMessage();
}
