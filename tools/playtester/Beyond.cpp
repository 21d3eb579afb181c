/*
 * Plays the side modes hour by hour and spends the winnings between them. Play takes turns until
 * the diary's minutes fill the hour, then closes the hour and restarts the game. A turn shops
 * first, then repeats one kind of race. Each race method finds its own way to the start and leaves
 * the rest to Drive, which waits for the end, returns to the map and books the result under the
 * mode's name. A race method that cannot start returns false, and that ends the turn.
 */
#include "playtester/Beyond.h"
#include "campaign/Campaign.h"
#include "campaign/sidemodes/FreeRaceInfo.h"
#include "core/Service.h"
#include "data/records/SideModeRecords.h"
#include "driving/CarUtils.h"
#include "economy/Economy.h"
#include "economy/cars/CarDrawingsAndPartsUtils.h"
#include "economy/cars/CarServiceManager.h"
#include "economy/cars/PlayerCarsSaveData.h"
#include "economy/money/MoneyManager.h"
#include "economy/upgrades/UpgradePurchase.h"
#include "economy/upgrades/UpgradeService.h"
#include "engine/ui/controls/Touches.h"
#include "garage/Garage.h"
#include "garage/styling/CustomizationTrade.h"
#include "multiplayer/MultiplayerManager.h"
#include "persistence/Persistence.h"
#include "persistence/Protocol.h"
#include "playtester/Widgets.h"
#include "race/RaceSummary.h"
#include "race/modes/FreeRideRace.h"
#include "raceui/RaceStates.h"
#include "timedevents/TimedEventManager.h"

namespace
{
// A small thing is worth a half of what he has; for a car he would give all.
bool IsSmallChange(CostType type, int cost)
{
    // A price of 400 passes only if he could pay 800 in the same currency.
    return CustomizationTrade::CanAfford(type, cost) && CustomizationTrade::CanAfford(type, 2 * cost);
}

std::vector<int> CarsByRating()                        // his own, the best first
{
    std::vector<int> cars = CarServiceManager::GetOwnedCarIds();
    std::ranges::sort(cars, std::greater(), UpgradeService::GetBaseCarRating);
    return cars;
}

std::string NameOfCar(int carId) { return CarSelection::GetCarMeta(carId)->name; }

// A widget counts as pressable when ObstacleTo has nothing to name. What comes back belongs to the
// screen as it is now, so it should be used at once and fetched again after every move.
std::vector<SceneObject*> PressableWidgets(std::string_view name)
{
    std::vector<SceneObject*> widgets = FindWidgets(name);
    std::erase_if(widgets, [](SceneObject* widget) { return !ObstacleTo(*widget).empty(); });
    return widgets;
}
}

void Beyond::Play(int hours)
{
    constexpr double untilNextEvening = 22 * 3600;     // seconds
    size_t turn = 0;
    for (int hour = 1; hour <= hours; ++hour)
    {
        // The minutes run on from hour to hour and a turn is never cut short. If the first hour
        // ends at 75, the second still ends at 120 and has only 45 left. The turn number runs on
        // too, so that the later modes get their share even when an hour has room for few turns.
        while (m_diary.minutes() < float(60 * hour))
            TakeTurn(turn++);
        m_diary.EndHour();
        m_game.Restart(untilNextEvening);
    }
}

void Beyond::TakeTurn(size_t turn)
{
    // Five turns make a round of at most 4 + 3 + 1 + 4 + 1 = 13 races, with a visit to the shop
    // before each turn.
    const struct { int races; bool (Beyond::*race)(); } turns[] = {
        {4, &Beyond::RaceSpecially}, {3, &Beyond::RaceInLeague}, {1, &Beyond::RaceFreely}, {4, &Beyond::RaceInEvent}, {1, &Beyond::RideFreely},
    };
    const auto& [races, race] = turns[turn % std::size(turns)];
    Shop();
    for (int i = 0; i < races && (this->*race)(); ++i) {}
}

void Beyond::Drive(const char* mode)
{
    constexpr float longest = 900, longestRide = 480;  // seconds; a free ride ends when he has had enough
    int duels = 0, duelsWon = 0;
    Subscription duelEnds;
    // A ride has no finish to win, so its duels are counted instead. The handler writes to local
    // variables, which is why the subscription ends before this method does.
    if (FreeRideRace* ride = FreeRideRace::instance())
        duelEnds = ride->FreeRideDuelEndEvent.Subscribe([&](bool isWin)
        {
            ++duels;
            duelsWon += isWin;
        });
    const bool isRide = FreeRideRace::instance() != nullptr;
    m_diary.Earned("other");                           // on the way here
    const int64_t start = Time::UtcTicks();
    // The guide is asked first at every check, and while it has something to show the race does
    // not count as over, whatever the state. The time limit keeps a race that never ends from
    // holding up the whole run.
    m_game.RunUntil([this] { return !m_game.FollowGuide() && !States::IsCurrent<RacePlayState, RaceEndState>(); },
                    isRide ? longestRide : longest);
    duelEnds.End();
    if (isRide)
    {
        m_game.Type("escape");
        m_game.Press("exit");
    }
    // A tick is 100 ns, so 1,800,000,000 of them are 3 minutes. This is taken before the wait and
    // the way back to the map, which do not count as racing.
    const float minutes = float(Time::UtcTicks() - start) / (60 * 10'000'000.0f);
    m_game.RunUntil([] { return !States::IsCurrent<RacePlayState, RaceEndState>(); }, 30);
    // Without a summary the race counts as lost.
    const bool hasWon = RaceSummary::current && RaceSummary::current->isCompletionSuccessful;
    m_player.GoToMap();
    // A ride adds as many races as it had duels, which may be none, but its minutes count all the
    // same.
    m_diary.AddRaces(mode, isRide ? duels : 1, isRide ? duelsWon : hasWon, minutes);
    m_diary.Earned(mode);
}

// The side modes

// On the newest chapter's page, else further back.
bool Beyond::FindSpecialRace()
{
    m_player.GoToChapter();
    // Stops at the first page with a card that can be pressed, at the first chapter, or after ten
    // steps back.
    for (int pages = 0; pages < 10 && PressableWidgets("special").empty() && CanBePressed("previousChapter"); ++pages)
        m_player.Press("previousChapter");
    return !PressableWidgets("special").empty();
}

bool Beyond::RaceSpecially()
{
    if (!FindSpecialRace())
        return false;
    m_player.Start(RaceType::RandomRace, "UIRacePreviewPanelContext", [this]
    {
        // Searches again and does not rely on the check above: the cards must be those of the page
        // that is open at this moment.
        if (FindSpecialRace())
        {
            const std::vector<SceneObject*> cards = PressableWidgets("special");
            m_game.TryPress(*cards[size_t(m_random.Next(int(cards.size())))]);
        }
    });
    Drive("special races");
    return true;
}

bool Beyond::RaceFreely()
{
    std::vector<int> open;
    const std::vector<const FreeRaceInfo*> races = FreeRaceManager::GetFreeRaceInfos();
    // Keeps the place in the full list, because the buttons are numbered with the locked races
    // included. If only races 0 and 2 are open, the second choice must press freeRace2. At least
    // one race has to be open.
    for (int i = 0; i < int(races.size()); ++i)
        if (!races[size_t(i)]->IsLocked())
            open.push_back(i);
    const int chosen = open.at(size_t(m_random.Next(int(open.size()))));
    m_player.Start(RaceType::FreeRace, "UIRacePreviewPanelContext", [&]
    {
        m_player.GoToMap();
        m_player.Press("freeRaces");
        m_player.Press(fmt::format("freeRace{}", chosen));
    });
    Drive("free races");
    return true;
}

bool Beyond::RideFreely()
{
    m_player.Start(RaceType::FreeRide, "UIRacePreviewPanelContext", [this]
    {
        m_player.GoToMap();
        m_player.Press("freeRide");
        m_player.Press("road0");
    });
    Drive("free ride");
    return true;
}

// Takes the best rated car whose class the league allows, and touches nothing if that one is
// already chosen or none fits.
void Beyond::ChooseCarForLeague()
{
    const MpUserProfile& profile = Service<MultiplayerManager>().playerProfile();
    for (const int carId : CarsByRating())
        if (const int carClass = int(CarSelection::GetCarMeta(carId)->carClass); carClass <= profile.maxCarClass)
        {
            if (carId == profile.carId())
                return;
            m_player.Press("changeCar");
            // A car of another class may be on a tab that is not showing. Classes count from 1 and
            // tabs from 0, so class 3 is on tab2.
            if (!CanBePressed(fmt::format("car{}", carId)))
                m_player.Press(fmt::format("tab{}", carClass - 1));
            return m_player.Press(fmt::format("car{}", carId));
        }
}

bool Beyond::RaceInLeague()
{
    // Without a connection the league is skipped, and with it the rest of this turn.
    if (!Protocol::GetProtocol().IsOnline())
        return false;
    m_player.Start(RaceType::Multiplayer, "UIMultiplayerContext", [this]
    {
        m_player.GoToMap();
        m_player.Press("multiplayer");
        m_player.Pass(1);
        if (Driver::IsOpen("UIPlayerProfileContext"))  // it asks once who he is
            m_player.Press("close");
        if (CanBePressed("changeCar"))
            ChooseCarForLeague();
    });
    Drive("league");
    return true;
}

// To the event's map. False: it is over, or has not begun.
bool Beyond::GoToEvent()
{
    const auto isThere = [] { return Driver::IsOpen("UITimedEventContext") && CanBePressed("eventGarage"); };
    m_player.GoToMap();
    m_player.Press("timedEvent");
    if (CanBePressed("currentCard"))                   // the calendar
        m_player.Press("currentCard");
    m_player.Pass(1);
    if (CanBePressed("startEvent"))
        m_player.Press("startEvent");
    // Either the event's map appears or the "story" button does. The second means that the way did
    // not lead to the event, and the result is then false.
    m_player.GoOnUntil([&] { return isThere() || CanBePressed("story"); });
    return isThere();
}

// Raises the event car's rating part by part until it is enough or nothing more can be done. The
// last line decides, so a car that has improved but still falls short gives false.
bool Beyond::PrepareEventCar(int rating)
{
    const auto event = [] { return TimedEventManager::currentEventData(); };
    if (event()->GetCarRating() >= rating)
        return true;
    m_player.Press("eventGarage");
    m_player.Pass(1);
    while (event()->GetCarRating() < rating)
    {
        const int carId = event()->carId(), before = event()->GetCarRating();
        const std::span<const UpgradeName> kinds = TimedEventManager::GetCurrentlyAvailableUpgrades();
        std::vector<UpgradeName> parts(kinds.begin(), kinds.end());
        // A part has to pass both tests: the rules allow buying it, and its card can be pressed on
        // the screen as it stands.
        std::erase_if(parts, [=](UpgradeName kind)
        {
            return CheckBuyUpgrade(carId, kind) != UpgradeRefusal::None || !CanBePressed(fmt::format("card-{}", ToString(kind)));
        });
        if (parts.empty())
            break;
        const auto level = [=](UpgradeName kind) { return Service<UpgradeService>().GetInstalledUpgradeLevel(carId, kind); };
        // The part with the lowest level goes first, which keeps the car even; among equals the
        // first in the list wins. Levels 2, 1, 1 lead to the second part.
        m_player.Press(fmt::format("card-{}", ToString(std::ranges::min(parts, {}, level))));
        if (CanBePressed("stateBuy/buy"))
            m_player.Press("stateBuy/buy");
        m_player.Pass(2);
        // If the press has not raised the rating, another round would choose the same part again
        // and never end.
        if (event()->GetCarRating() == before)
            break;
    }
    return event()->GetCarRating() >= rating;
}

bool Beyond::RaceInEvent()
{
    const auto event = [] { return TimedEventManager::currentEventData(); };
    // Asked again after the way there, since the event may have ended in the meantime.
    if (!event() || !GoToEvent() || !event())
        return false;
    const TimedEventStage* next = event()->GetStage(event()->GetCurrentStageId());
    if (!next || !next->CanRace() || event()->resources.tickets < next->meta->raceCostTickets)
        return false;
    // A copy, so that the steps below do not depend on the event's data staying in place while the
    // car is being upgraded and the map opened anew.
    const TimedEventStageMeta stage = *next->meta;
    if (!PrepareEventCar(stage.carRatingMin))
        return false;
    m_player.Start(RaceType::TimedEvent, "UITimedEventRacePreviewContext", [&]
    {
        if (!GoToEvent())
            return;
        m_player.Press(fmt::format("day{}/openDay", stage.dayNumber));
        m_player.Press(fmt::format("stage{}", stage.number));
    });
    Drive("event");
    return true;
}

// Shopping

void Beyond::Shop()
{
    // Containers come first, so that what is in them can already be spent here.
    m_player.OpenContainers();
    m_diary.Earned("other");
    // Cars are bought as long as there is one to be had, before anything smaller takes the money.
    // Each of the other purchases happens at most once a visit.
    while (BuyCar()) {}
    for (const auto& buy : {&Beyond::BuyParts, &Beyond::BuyRoad, &Beyond::BuyKit, &Beyond::BuyPaint})
        (this->*buy)();
    if (const int best = CarsByRating().front(); Economy::lastSelectedCarId() != best)
        m_player.GoToCarInGarage(best);                // he drives what he has looked at last
}

bool Beyond::BuyCar()
{
    // Takes the first car in the garage's order that can be had for money or for drawings. It
    // returns after one purchase, because that changes what he can afford; Shop calls again until
    // the answer is false.
    for (const int carId : CarServiceManager::currentVisibleCarsIds())
        if (Career::CanBuyCar(carId) ||
            CarDrawingsAndPartsUtils::CheckCarForDrawings(carId) == CarForDrawingsRefusal::None)
        {
            m_player.GetCar(carId);
            m_diary.Bought(NameOfCar(carId));
            return true;
        }
    return false;
}

void Beyond::BuyParts()
{
    constexpr int allThereAre = 1000;                  // rating
    // Only the best rated car with a part to buy gets any in this visit; the others wait until it
    // has nothing left that he can buy.
    for (const int carId : CarsByRating())
        if (std::ranges::any_of(availableUpgradeNames, [=](UpgradeName kind) { return CheckBuyUpgrade(carId, kind) == UpgradeRefusal::None; }))
        {
            m_player.BuyParts(carId, allThereAre);
            m_diary.Bought("parts for " + NameOfCar(carId));
            return;
        }
}

void Beyond::BuyRoad()
{
    const auto buy = [this](const char* mode, const std::string& road)
    {
        m_player.GoToMap();
        m_player.Press(mode);
        m_player.Press(road);
        m_player.Press("ok");
        m_diary.Bought("a road");
    };
    // Free races come before rides, and the first locked one that is cheap enough ends the search,
    // so a visit buys one road at most.
    const std::vector<const FreeRaceInfo*> races = FreeRaceManager::GetFreeRaceInfos();
    for (size_t i = 0; i < races.size(); ++i)
        if (races[i]->IsLocked() && IsSmallChange(races[i]->raceMeta.costType, races[i]->raceMeta.costValue))
            return buy("freeRaces", fmt::format("freeRace{}", i));
    const std::vector<FreeRideInfo>& rides = FreeRideManager::GetFreeRideInfos();
    for (size_t i = 0; i < rides.size(); ++i)
        if (FreeRideManager::IsLocked(rides[i].order) && IsSmallChange(rides[i].raceMeta->costType, rides[i].raceMeta->costValue))
            return buy("freeRide", fmt::format("road{}", i));
}

void Beyond::BuyKit()
{
    for (const int carId : CarsByRating())
    {
        const auto config = CarCustomization::GetConfig(carId);
        if (!config || !CustomizationScreens::IsCustomizationEnabledForCar(carId))
            continue;
        std::vector<const CarBodyKitItem*> kits = config->GetSortedBodyKits();
        // Taken out before counting, because the number in "kit{}" is the place among the kits
        // that remain. If the first of three is taken out, the second becomes kit0.
        std::erase_if(kits, [](const CarBodyKitItem* kit) { return kit->GetBlockType() == BlockType::Manual; });
        for (size_t i = 0; i < kits.size(); ++i)
            if (CustomizationTrade::StateOf(carId, *kits[i]) == CustomizationBuyButtonState::NotBought &&
                !CustomizationTrade::IsSoldInShop(*kits[i]) && IsSmallChange(CustomizationTrade::CostTypeOf(*kits[i]), kits[i]->cost))
            {
                m_player.GoToCarInGarage(carId);
                m_player.Press("customization");
                m_player.Press(fmt::format("kit{}", i));
                if (!CanBePressed("UICarCustomizationContext/buy"))    // the part that he has just tried on would have unlocked it
                    return;
                m_player.Press("UICarCustomizationContext/buy");
                m_player.Press("ok");
                m_diary.Bought(fmt::format("a kit for {}", NameOfCar(carId)));
                return;
            }
    }
}

void Beyond::BuyPaint()
{
    const std::vector<CarColorMetaVask>& paints = BaseModel::QueryAll<CarColorMetaVask>();
    // One paint is drawn for the whole visit and then offered to the cars, the best first. If it
    // suits none of them, nothing is bought.
    const CarColorMetaVask& paint = paints[size_t(m_random.Next(int(paints.size())))];
    for (const int carId : CarsByRating())
        if (Record<PlayerCarsSaveData>().GetCarPrefs(carId, true)->customColorId == -1 &&
            CarUtils::GetColorIdForSavedCar(carId) != paint.id() &&    // nobody buys what the car wears
            IsSmallChange(CostType::Soft, int(CarSelection::GetCarColorCostMultiplier(carId) * float(paint.coinsCost))))
        {
            m_player.GoToCarInGarage(carId);
            m_player.Press("paint");
            // The button's name has just the first six hex digits of the colour, so whatever
            // follows them is dropped.
            m_player.Press("color-" + ToHexString(paint.color, false).substr(0, 6));
            m_player.Press("UICarPaintPanelContext/buy");
            m_player.Press("ok");
            m_diary.Bought("paint for " + NameOfCar(carId));
            return;
        }
}
