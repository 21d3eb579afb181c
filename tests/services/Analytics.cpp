#include "services/Analytics.h"
#include "campaign/Campaign.h"
#include "data/tuning/GlobalParams.h"
#include "playtester/Career.h"
#include "race/RaceManager.h"
#include "raceui/RaceFlow.h"
#include "raceui/RaceStates.h"
#include "services/AdsManager.h"
#include "services/Observed.h"
#include "services/analytics/RezoAnalyticsIDs.h"
#include "store/Store.h"
#include "store/StoreEvents.h"
#include <cmath>

TEST_CASE("numbers as tiers")
{
    using T = TierUtils;
    // Tiers widen as the number grows: 23 falls in "22-23", 60 already in "50-99". The day tiers
    // include their upper end, so 700 is "651-700" and 701 is "701+", while the win ratio excludes
    // it, so 999 is "999+". A value that has no tier, such as -1 or NaN, gives an empty text.
    const std::pair<std::string, std::string> cases[] = {
        {T::ConvertCommon(0), "0-0"}, {T::ConvertCommon(23), "22-23"}, {T::ConvertCommon(60), "50-99"},
        {T::ConvertCommon(12'345), "10000-14999"}, {T::ConvertCommon(150'000), "100000+"}, {T::ConvertCommon(-1), ""},
        {T::ConvertDays(8), "8-9"}, {T::ConvertDays(45), "43-48"}, {T::ConvertDays(700), "651-700"}, {T::ConvertDays(701), "701+"},
        {T::ConvertSeconds(75), "74-75"}, {T::ConvertSeconds(179), "177-179"},
        {T::ConvertWinLossRatio(0.1f), "0.1-0.2"}, {T::ConvertWinLossRatio(5), "5-999"}, {T::ConvertWinLossRatio(999), "999+"},
        {T::ConvertWinLossRatio(std::nanf("")), ""},
        {T::ConvertDistance(3000), "1001-5000"}, {T::ConvertDistance(10.5f), ""}, {T::ConvertFloat01(0.15f), "0.11-0.2"},
        {T::ConvertMoney(25'000'000), "1E+07-2.5E+07"}, {T::ConvertMoney(6'000'000), "5000001-1E+07"},
    };
    for (const auto& [tier, expected] : cases)
        CHECK(tier == expected);
}

TEST_CASE_FIXTURE(Observed, "an event keeps its first ten parameters, and is dropped when the analytics are off")
{
    CHECK(Has(Names(), "Launch GameBuildInfo Quality_Settings"));
    AnalyticsParameters many{RezoAnalyticsIDs::chapter};               // no race yet, so it takes no place
    // Adds twelve letters, l down to a. Ten fit, so the event ends with c, and b and a are cut
    // off. Had the chapter taken a place, c would be missing too.
    for (char key = 'l'; key >= 'a'; --key)
        many.emplace_back(std::string(1, key), key == 'l');
    RezoAnalytics::LogEvent("Many", many);
    CHECK(Told() == Lines{"Many l=True k=False j=False i=False h=False g=False f=False e=False d=False c=False"});

    // With both switches off the event with parameters is dropped, but the one without any is
    // still told.
    GlobalParams::current.general.useAnalyticsEngine = GlobalParams::current.general.useAnalyticsFlurry = false;
    RezoAnalytics::LogEvent("Many", many);
    RezoAnalytics::LogEvent("Bare");
    CHECK(Names() == "Bare");
}

TEST_CASE_FIXTURE(Observed, "tries at one stage, from the first to the second win")
{
    using enum StageResultType;
    constexpr int id = 500002;
    RaceContextData::RememberRace(*BaseModel::GetById<StageMetaVask>(id), CampaignsIds::STORY, RaceType::Race);
    // The rows share one save and build on each other, so their order matters. The unique start
    // comes with the first try only, and the unique attempts go on up to and including the first
    // win. The ratio is told for wins and losses, but not for a race that was left.
    const struct { StageResultType result; std::string atStart, atEnd; } tries[] = {
        {Left, " Story_Stage_Unique_Start", " Story_Stage_Unique_Attempts"},
        {Lose, "", " Story_Stage_Unique_Attempts Story_Stage_Win_Lose_Ratio"},
        {Win,  "", " Story_Stage_Unique_Attempts Story_Stage_Unique_Won Story_Stage_Win_Lose_Ratio"},
        {Lose, "", " Story_Stage_Win_Lose_Ratio"},
        {Win,  "", " Story_Stage_Win_Lose_Ratio"},
    };
    Told();
    for (const auto& c : tries)
    {
        Statistics::stageSaves().AddOneTry(id);
        RezoAnalyticsEventHandler::OnRaceStart();
        CHECK(Names() == "Stage_Start Stage_Start_Add Boosters_Start" + c.atStart);
        Statistics::CommitRaceResult(id, c.result);
        // Drops whatever the commit has logged, so that Names below sees only what OnRaceEnd
        // tells.
        Told();
        RezoAnalyticsEventHandler::OnRaceEnd();
        CHECK(Names() == "Stage_End Stage_End_Add Boosters_End" + c.atEnd);
    }
}

TEST_CASE_FIXTURE(Observed, "a restart tells how long the race had lasted")
{
    StartStage();
    REQUIRE(RunUntil<RacePlayState>(20));
    // Past 7.5 seconds, rounding to the nearest second would give 8; the tier "7-7" below shows
    // that the fraction is cut off. The restart has to come before the eighth second.
    REQUIRE(RunUntil([] { return RaceGameCtx::instance->raceManager->raceTime() > 7.5f; }, 20));
    Told();
    RestartRace();
    const Lines events = Told();
    // Must stop the test on failure, as the indexes below rely on it. The first four events belong
    // to the race that was left, and the restart is told after them.
    REQUIRE(events.size() == 6);
    CHECK(events[0].ends_with("Result=Left"));
    CHECK(events[3] == "Story_Stage_Unique_Attempts 5000=1");
    CHECK(NameOf(events[4]) == "Stage_Restart");
    CHECK(events[4].substr(events[4].rfind(' ')) == " Time_Spent=7-7");
}

TEST_CASE_FIXTURE(Observed, "what the shop tells")
{
    using enum ShopEnteredReasonType;
    const auto buy = [](const char* product)
    {
        const StoreItemMetaVask& item = *PurchaseService::FindStoreItem(product);
        // The request is counted before the purchase, and shownGold equals the item's cost, so the
        // price shown and the price charged agree.
        Statistics::AddOneRequestedPurchase(item, None);
        ShopManager::Buy({.storeItem = &item, .shownGold = item.costValue}, {}, {}, false);
    };
    PlatformServices::answers().playAd = {};
    Run(2);
    // The rows run in order in one game. The same fuel is bought twice, first with an empty wallet
    // and then with 500, to get both the failure and the success. An empty name list means that
    // nothing at all may be told.
    const struct { std::function<void()> act; const char* names; } cases[] = {
        {[] { GlobalEventSystem<ShopEnteredEvent>::Raise({UpgradeSkipDelivery}); }, "Shop_Enter_Hard"},
        {[] { GlobalEventSystem<ShopEnteredEvent>::Raise({FuelNotEnough}); }, "Shop_Enter"},
        {[&] { wallet().SetHard(0), buy("racing.fuel_add"); },
         "WorldMap_Purchase_Request WorldMap_Purchase_Request_Add WorldMap_Purchase_Fail WorldMap_Purchase_Fail_Add"},
        {[&] { wallet().SetHard(500), buy("racing.fuel_add"); },
         "WorldMap_Purchase_Request WorldMap_Purchase_Request_Add Fuel_purchase WorldMap_Purchase_Success WorldMap_Purchase_Success_Add"},
        {[&] { buy("racing.ads_videoreward_1"); }, "Rewarded_Ad_Click Rewarded_Ad_Result Cash_Free_Ad"},
        {[] { RezoAnalyticsEventHandler::OnFuelBonus(CostType::Soft); }, ""},
        {[] { ShopManager::OnBoughtItem({PurchaseService::FindStoreItem("racing.vip_silver")}); }, "VIP_Silver"},
    };
    Told();
    for (const auto& c : cases)
    {
        c.act();
        Run(2);
        CHECK(Names() == c.names);
    }
    CHECK(Statistics::saves().hadVIPAccount);
}

TEST_CASE_FIXTURE(Observed, "a special offer is heard of when it is wanted and when it is bought")
{
    Run(1);
    wallet().SetHard(500);
    const StoreItemMetaVask& pitStop = *PurchaseService::FindStoreItem("racing.offer_pit_stop");
    // Six visits at most; if the offer has not come up by then, the loop just ends and the Use of
    // its price has nothing to press.
    for (int visits = 0; visits < 6 && !Shown(pitStop.storeItemId); ++visits)          // it takes turns
    {
        UIShopContext::Show(StoreItemType::Special, ShopEnteredReasonType::None);
        Run(0.6f);
    }
    Told();
    Use(pitStop.storeItemId + "/itemPrice");
    Use("ok");
    std::string states;
    for (const std::string& event : Told())
        if (Has(event, "Special_Offer_"))
            states += event.substr(event.rfind(' '));
    CHECK(states == " Purchase_State=Request Purchase_State=Success");
}

TEST_CASE("the log tells the story of a career")
{
    Observed game({.autopilot = true, .guided = true});
    Career career(game, 7);
    career.Play(1);
    const Observed::Lines events = game.Told();
    const auto count = [&](std::string_view name) { return std::ranges::count(events, name, Observed::NameOf); };

    auto next = events.begin();
    for (const char* name : {"Launch", "Tutorial_Start", "Tutorial_Steer_Type", "Stage_End", "Unlock_Car", "Tutorial_Finish",
                             "Story_Stage_Unique_Start", "Story_Stage_Unique_Won", "Car_Upgrade"})
    {
        // Looks for the names in this order but lets other events lie between them. The search
        // resumes at the event just found, not after it, so neighbouring names in the list must
        // differ.
        next = std::ranges::find(next, events.end(), name, Observed::NameOf);
        REQUIRE_MESSAGE(next != events.end(), std::string(name));
    }
    CHECK(count("Launch") == 1);
    CHECK(count("Stage_Start") == Statistics::saves().totalRacesPlayed);
    CHECK(count("Stage_End") == count("Stage_Start"));
    for (const StageMetaVask* stage : ChapterManager::GetChainStageList(CampaignsIds::STORY))
        CHECK(std::ranges::count(events, "Story_Stage_Unique_Won 5000=" + std::to_string(stage->order)) == 1);
    for (const std::string& event : events)
        CHECK_MESSAGE(std::ranges::count(event, '=') <= 10, event);
    CHECK(game.errors == 0);
}

TEST_CASE_FIXTURE(Observed, "the log of the services does not grow without end")
{
    // Writes over three million characters, more than the two files may hold together, so the
    // oldest lines must go. file_size throws for a missing file, which means the old log has to
    // exist as well.
    for (int i = 0; i < 3000; ++i)
        RezoAnalytics::LogEvent("Long", {{"text", std::string(1000, 'x')}});
    CHECK(file_size(GetFolders().data / "platform/services.log") < 1'100'000);
    CHECK(file_size(GetFolders().data / "platform/services.old.log") < 1'100'000);
}

TEST_CASE_FIXTURE(Observed, "the inventory reports what comes after the first container")
{
    Told();
    // Neither this booster nor the first container is reported. The second container is, and so is
    // the same booster when it comes after it.
    Give("booster_rpm", 1);
    Give("container_12", 1);
    CHECK(Names() == "");
    Give("container_12", 1);
    Give("booster_rpm", 1);
    CHECK(Names() == "Container_used Inventory_got");
}
