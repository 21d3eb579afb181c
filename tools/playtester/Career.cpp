#include "playtester/Career.h"
#include "campaign/StageUtils.h"
#include "campaign/model/CampaignModel.h"
#include "campaign/screens/MapSamples.h"
#include "core/Service.h"
#include "economy/Economy.h"
#include "economy/cars/CarDrawingsAndPartsUtils.h"
#include "economy/cars/CarServiceManager.h"
#include "economy/cars/CarTrade.h"
#include "economy/fuel/FuelService.h"
#include "economy/items/Inventory.h"
#include "economy/upgrades/UpgradePurchase.h"
#include "economy/upgrades/UpgradeService.h"
#include "engine/Random.h"
#include "engine/stores/Preferences.h"
#include "engine/ui/controls/Touches.h"
#include "flow/BaseGameState.h"
#include "flow/LoadSceneState.h"
#include "garage/Garage.h"
#include "guidance/Guidance.h"
#include "guidance/GuidanceEvents.h"
#include "guidance/story/GameEvent_GameStoryHint.h"
#include "playtester/Widgets.h"
#include "race/RaceSummary.h"
#include "raceui/RaceStates.h"
#include "services/Statistics.h"
#include "store/Store.h"

namespace
{
constexpr int givesUpAfterTries = 20;                  // at one stage
constexpr int ratingHeCanLack = 15;                    // and still hope to win
constexpr int ratingForEachLoss = 3;                   // that he then wants more

UpgradeService& Workshop() { return Service<UpgradeService>(); }
FuelService& Tank() { return Service<FuelService>(); }
int RatingOf(int carId) { return Workshop().GetOveralCarRating(carId, true); }

// He stays with the car that has most to come, also while an older one is still a little better.
int FavouriteCar()
{
    return std::ranges::max(CarServiceManager::GetOwnedCarIds(), {}, UpgradeService::GetBaseCarRating);
}

// The best that he can have now, unless what he drives is far better with its parts and has more of them to come.
std::optional<int> CarWorthGetting(int ratingWanted)
{
    constexpr int soonMadeUp = 15;                     // rating; a car's first parts are cheap and quick
    std::optional<int> best;
    const int favourite = FavouriteCar();
    int ratingToBeat = UpgradeService::GetBaseCarRating(favourite);
    if (Workshop().GetMaxCarRating(favourite) > ratingWanted + soonMadeUp)
        ratingToBeat = std::max(ratingToBeat, RatingOf(favourite) - soonMadeUp);
    for (const int carId : CarServiceManager::currentVisibleCarsIds())
    {
        const bool isForGold = BaseModel::GetById<PlayerCarMetaVask>(carId)->IsHardCashOnly();
        const bool canHave = (!isForGold && Career::CanBuyCar(carId)) ||
                             CarDrawingsAndPartsUtils::CheckCarForDrawings(carId) == CarForDrawingsRefusal::None;
        if (canHave && UpgradeService::GetBaseCarRating(carId) > ratingToBeat)
        {
            best = carId;
            ratingToBeat = UpgradeService::GetBaseCarRating(carId);
        }
    }
    return best;
}

std::optional<UpgradeName> CheapestPart(int carId)
{
    std::optional<UpgradeName> cheapest;
    int least = INT_MAX;
    for (const UpgradeName kind : availableUpgradeNames)
    {
        if (CheckBuyUpgrade(carId, kind) != UpgradeRefusal::None)
            continue;
        const int cost = Workshop().GetUpgradeCost(kind, Workshop().GetInstalledUpgradeLevel(carId, kind) + 1, carId);
        if (cost < least)
        {
            cheapest = kind;
            least = cost;
        }
    }
    return cheapest;
}

std::optional<std::string> HeldContainer()
{
    for (const ContainerMetaVask& container : BaseModel::QueryAll<ContainerMetaVask>())
        if (container.isVisible && Service<Inventory>().GetCount(container.stringId) > 0)
            return container.stringId;
    return {};
}

int ChaptersDone()
{
    const CampaignModel& story = ChapterManager::Story();
    return int(std::ranges::count_if(story.GetChaptersChain(), [&](auto* chapter) { return story.IsChapterRewardClaimed(chapter->id()); }));
}
}

Career::Career(Driver& game, int seed) : m_game(game)
{
    Random::StartRun(seed);
    m_game.Later(seed % 3600);                         // each race seeds the generator anew, from the clock
}

void Career::Play(int chapters)
{
    const int allChapters = ChapterManager::Story().chaptersCount();
    m_report.chapters = chapters > 0 ? std::min(chapters, allChapters) : allChapters;
    const Subscription hints = GlobalEventSystem<GameNotifyEventCompletedEvent>::Subscribe([](const auto& event)
    {
        if (const auto* hint = dynamic_cast<const GameEvent_GameStoryHint*>(event.currentEvent))
            fmt::print("        hears {}\n", hint->hintMeta().name);
        else if (!dynamic_cast<const GameEvent_ShowRaceChainWindow*>(event.currentEvent))                  // it only leads back
            fmt::print("        sees {}\n", event.currentEvent->GetEventType());
    });
    const auto purchases = [] { return Statistics::saves().GetNumberOfPurchasesSuccessful() + GetRealMoneyPurchasesCount(); };
    const int purchasesBefore = purchases();
    std::map<int, int> tries;
    WinSampleStages(stagesWonBefore);
    for (GoToChapter(); ChaptersDone() < m_report.chapters; GoToChapter())
    {
        if (!ChapterManager::Story().GetFirstAvaliableStage())
            throw std::runtime_error("The story offers no stage, in " + Whereabouts());
        const StageMetaVask stage = *ChapterManager::Story().GetFirstAvaliableStage();     // a restart reads the tables anew
        int& triesHere = tries[stage.id()];
        if (triesHere == givesUpAfterTries)
            throw std::runtime_error(fmt::format("He gives up at stage {}", stage.id()));
        Prepare(stage, triesHere);
        m_report.mostTriesAtOneStage = std::max(m_report.mostTriesAtOneStage, ++triesHere);
        Race(stage);
    }
    if (purchases() > purchasesBefore)
        throw std::runtime_error("He has bought something in the shop");
}

CareerReport Career::report()
{
    m_report.chaptersDone = ChaptersDone();
    m_report.carsOwned = int(CarServiceManager::GetOwnedCarIds().size());
    m_report.errors = m_game.errors;
    return m_report;
}

// Finding the way

void Career::Pass(float seconds)
{
    m_game.Run(seconds);
    const auto isFree = [this]                         // he hears everybody out, and presses what he is shown
    {
        for (const BaseContext* screen : OpenScreens())
            m_report.screensSeen.emplace(ShortNameOf(typeid(*screen)));
        return !m_game.FollowGuide(device) && !InterfaceLock::IsLocked() && !LoadingScreen::isShown();
    };
    if (!m_game.RunUntil(isFree, 60))
        throw std::runtime_error("A lock or a guide stays, in " + Whereabouts());
}

void Career::Press(std::string_view widget)
{
    m_game.Press(widget, device);
    Pass(0.5f);
}

// Whatever is in the way, he leaves by the back key, which buys nothing. Where that does not help he follows the focus.
void Career::GoOnUntil(const std::function<bool()>& isThere)
{
    std::string refusedBack;                           // where the back key changed nothing
    for (int presses = 0; presses < 200; ++presses)
    {
        Pass(0.6f);
        if (onHisWay)
            onHisWay();
        if (States::IsCurrent<RacePlayState>())        // a lesson has brought him there
            Drive();
        else if (isThere() && (Pass(1.2f), isThere())) // news takes a moment to come
            return;
        else if (Driver::Shown("subscriptionCard"))    // it ignores the back key, and its cross comes late
            m_game.TryPress("closeOffer");
        else if (Driver::IsOpen("UIAppRatingContext") && CanBePressed("cancel"))       // so does this, and a star has the focus
            Press("cancel");
        else if (Driver::IsOpen("UITimedEventEndedOfferContext") && CanBePressed("closeButton"))       // it asks once more
        {
            Press("closeButton");
            Press("ok");
        }
        else if (States::IsCurrent<RaceResultState>() && CanBePressed("leave"))
            Press("leave");
        else if (Economy::ownedCarsCount() == 0 && CanBePressed("confirm"))    // the lesson on buying one
            Press("confirm");
        else if (const std::string place = Whereabouts(); place != refusedBack)
        {
            device == MenuDevice::Gamepad ? m_game.Pad("buttonEast") : m_game.Type("escape");
            refusedBack = place;
        }
        else
        {
            device == MenuDevice::Gamepad ? m_game.Pad("buttonSouth") : m_game.Type("enter");
            refusedBack.clear();
        }
    }
    throw std::runtime_error("He finds no way on from " + Whereabouts());
}

void Career::GoToMap()
{
    GoOnUntil([] { return Driver::IsOpen("WorldMapState") && CanBePressed("story"); });
}

void Career::GoToChapter()
{
    const auto isInChapter = [] { return Driver::IsOpen("UICampaignMapContext") && CanBePressed("nextChapter"); };
    const auto isThereOrNear = [&] { return isInChapter() || CanBePressed("story"); };
    for (GoOnUntil(isThereOrNear); !isInChapter(); GoOnUntil(isThereOrNear))
    {
        Press("story");
        Pass(1);
    }
}

void Career::GoToGarage()
{
    while (!Garage::IsOpen() || !CanBePressed("carList"))
    {
        GoOnUntil([] { return CanBePressed(Garage::IsOpen() ? "carList" : "garage") && !States::IsCurrent<RaceResultState>(); });
        if (!Garage::IsOpen())
            Press("garage");
        Pass(1);
    }
}

void Career::GoToCarInGarage(int carId)
{
    GoToGarage();
    for (int turns = 0; turns < 100 && !CarSelection::Get().IsCurrentCar(carId); ++turns)
        Press("nextCar");
}

// Between races

void Career::Prepare(const StageMetaVask& stage, int losses)
{
    OpenContainers();
    const int wanted = stage.requiredRating + ratingForEachLoss * losses;
    int races = 0;
    for (int errands = 0; errands < 100; ++errands)
    {
        if (const std::optional<int> carId = CarWorthGetting(wanted))
            GetCar(*carId);
        BuyParts(FavouriteCar(), wanted);

        // He stays for the first parts of a new car, which take a moment each, and else tries with what he has. Only a stage that has
        // beaten him twice makes him wait longer, or race the one before it again, for money and while the mechanics work.
        const int carId = FavouriteCar(), rating = RatingOf(carId);
        const bool isBeaten = losses >= 2 && rating < std::min(wanted - ratingHeCanLack, Workshop().GetMaxCarRating(carId));
        const float patience = isBeaten ? 30 : rating < stage.requiredRating ? 10 : 0;         // seconds
        const std::optional<CarServiceUpgradeInfo> part = Workshop().GetNearestUpgradeInProcess(carId);
        const StageMetaVask* before = StageUtils::GetStageMeta(stage.id() - 1);
        if (part && UpgradeService::GetEstimateTime(*part) <= patience)
        {
            Wait(UpgradeService::GetEstimateTime(*part), "a part");
            GoToGarage();                              // where it is fitted; after a race it would stay as it is
        }
        else if (isBeaten && before && races++ < 3)
            Race(StageMetaVask(*before));
        else if (Economy::lastSelectedCarId() != carId)        // he has raced in the league, which may ask for a smaller one
            return GoToCarInGarage(carId);
        else
            return;
    }
}

void Career::OpenContainers()
{
    for (std::optional<std::string> container; (container = HeldContainer());)
    {
        GoToMap();
        Press("containers");
        Press(*container + "/open");
        Press("buttons/open");
        m_game.RunUntil([] { return CanBePressed("close"); }, 15);
        Press("close");
    }
}

// The garage sells no car above his level; a race's card would.
bool Career::CanBuyCar(int carId)
{
    return CarTrade::CheckPurchase(carId) == CarPurchaseRefusal::None &&
           BaseModel::GetById<PlayerCarMetaVask>(carId)->IsAvailable(Economy::playerLevel());
}

void Career::GetCar(int carId)
{
    GoToCarInGarage(carId);
    if (CarDrawingsAndPartsUtils::IsForDrawings(carId))
        Press("drawings");
    else
    {
        Press("buy");
        Press("confirm");
    }
    GoToGarage();
    if (!CarServiceManager::IsCarOwned(carId))
        throw std::runtime_error(fmt::format("He did not get car {}, in {}", carId, Whereabouts()));
    fmt::print("        gets car {}\n", carId);
}

// Mechanics work while he races, so he keeps a little ahead of what is asked.
void Career::BuyParts(int carId, int ratingWanted)
{
    constexpr int ahead = 10;
    for (std::optional<UpgradeName> part; RatingOf(carId) < ratingWanted + ahead && (part = CheapestPart(carId));)
    {
        if (!CanBePressed("card-Turbo") || !CarSelection::Get().IsCurrentCar(carId))   // another car's may still be open
        {
            GoToCarInGarage(carId);
            Press("upgrades");
            GoOnUntil([] { return CanBePressed("card-Turbo") || !Garage::IsOpen(); });
            continue;
        }
        Press(fmt::format("card-{}", ToString(*part)));
        if (!Workshop().HasUpgradeInProcess(carId, *part) && CanBePressed("stateBuy/buy"))     // else the seller has just come in
            Press("stateBuy/buy");
    }
}

void Career::Wait(double seconds, std::string_view reason)
{
    fmt::print("        waits {:.0f} s for {}\n", seconds, reason);
    m_report.waitMinutes += float(seconds / 60);
    m_game.Later(seconds);
    Pass(1.5f);
}

// Races

// Advice may come up over the preview, and may even lead elsewhere.
void Career::Start(RaceType type, std::string_view screen, const std::function<void()>& choose)
{
    const auto lacksFuel = [type] { return !Tank().isFreeFuel() && Tank().currentFuel() < FuelService::GetFuelForRace(type); };
    while (lacksFuel() && Tank().CheckRestoreFuelFromInventory() != RefuelRefusal::None)
        Wait(double(Tank().remainingTimeToRestoreNextFuel()), "fuel");
    for (int attempts = 0; !States::IsCurrent<RacePlayState>(); ++attempts)
    {
        if (attempts == 10)
            throw std::runtime_error("The race does not start, in " + Whereabouts());
        if (!Driver::IsOpen(screen))
        {
            choose();
            Pass(1);
        }
        GoOnUntil([&] { return CanBePressed("start") || !Driver::IsOpen(screen); });
        if (!CanBePressed("start"))
            continue;
        const bool takesCan = lacksFuel();
        Press("start");
        if (takesCan)
            Press("ok");
        else
            m_game.RunUntil<RacePlayState>(15);
    }
}

bool Career::Race(const StageMetaVask& stage)
{
    Start(RaceType::Race, "UIRacePreviewPanelContext", [&]
    {
        GoToChapter();
        if (const std::string point = fmt::format("stage{}", stage.id()); CanBePressed(point))         // else news has just come
            Press(point);
    });
    const int carId = RaceGameCtx::playerCarId(), wins = m_report.wins;
    Drive();
    const bool hasWon = m_report.wins > wins;
    fmt::print("{} {:<11} {:<4}  car {:>2}, rating {:>3} of {:>3}, {:>7} coins, after {:.0f} min\n", stage.id(), ToString(stage.stageType),
               hasWon ? "won" : "lost", carId, RatingOf(carId), stage.requiredRating, Economy::totalSoft(), m_report.raceMinutes);
    std::fflush(stdout);
    return hasWon;
}

void Career::Drive()
{
    Pass(0);
    const int64_t start = Time::UtcTicks();
    m_game.DriveToEnd();
    ++m_report.races;
    m_report.wins += RaceSummary::current && RaceSummary::current->isCompletionSuccessful;
    m_report.raceMinutes += float(Time::UtcTicks() - start) / (60 * 10'000'000.0f);
}
