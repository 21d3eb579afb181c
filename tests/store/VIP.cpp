// VIP levels and the subscription: how they stack and end, and what they bring.
#include "data/tuning/GlobalParams.h"
#include "services/AdsManager.h"
#include "services/Statistics.h"
#include "store/Regular.h"
#include "store/StoreNotifications.h"

// Grants the levels of a case in order, then takes them off one by one and compares each with the
// expected turn. The level 0 at the end of a case is also what the next one starts from.
TEST_CASE_FIXTURE(Regular, "VIP levels stack")
{
    constexpr int forGood = 0;
    // Serves for the expected turns as well, where isGift isn't looked at.
    struct Grant { int level, days; bool isGift = false; };
    // In the second case both lots of level 2 join into 60 days and go before level 1, though they
    // were bought after it. In the third a lower gift gets no turn of its own: its 7 days are
    // added to the 3 of the level in force, which makes 10.
    const struct { const char* name; std::vector<Grant> grants, turns; } cases[] = {
        {"a higher level covers a lower one",  {{2, 10}, {3, 30}},                    {{3, 30}, {2, 10}}},
        {"a lower one that is bought waits",   {{3, 3}, {1, 7}, {2, 30}, {2, 30}},    {{3, 3}, {2, 60}, {1, 7}}},
        {"a lower gift lengthens",             {{3, 3}, {1, 7, true}},                {{3, 10}}},
        {"the same level adds up",             {{1, 30}, {1, 30}},                    {{1, 60}}},
        {"for good, and nothing more to add",  {{2, 5}, {2, forGood}, {2, 30}},       {{2, forGood}}},
        {"for good below a timed one",         {{3, 1}, {1, forGood}},                {{3, 1}, {1, forGood}}},
        {"a timed one over one for good",      {{1, forGood}, {2, 7}},                {{2, 7}, {1, forGood}}},
    };
    for (const auto& c : cases)
    {
        INFO(std::string(c.name));
        for (const Grant& grant : c.grants)
            VIPService::AddVIPLevel(grant.level, grant.days == forGood, grant.days * day, grant.isGift);
        for (const Grant& turn : c.turns)
        {
            CHECK(VIPService::currentVIPLevel() == turn.level);
            CHECK(VIPService::isCurrentVIPPermanent() == (turn.days == forGood));
            // A level for good has no time left to count: its days are 0, so the expected time is
            // 0 too.
            CHECK(VIPService::remainingVIPTime() == turn.days * day);
            VIPService::RemoveCurrentVIPLevel();
        }
        CHECK(VIPService::currentVIPLevel() == 0);
    }
}

// Follows one part under way through two purchases and a restart, so the effect of a level on a
// timer that already runs is seen, not only that on a new one.
TEST_CASE_FIXTURE(Regular, "VIP pays more, shortens the wait for a part under way, and lends a mechanic")
{
    UpgradeService& upgrades = Service<UpgradeService>();
    upgrades.SetUpgradeInProcess(pico, UpgradeName::Turbo, 5, 480);
    Pay("vip_bronze_30");
    CHECK(VIPService::GetCurrentCashWinBonus(1250) == 125);
    // A tenth of 25 is 2.5, of which 2 is paid: the bonus is a whole number of coins.
    CHECK(VIPService::GetCurrentCashWinBonus(25) == 2);
    // The part under way keeps one mechanic busy, so the first number stays one below the second.
    // The second grows with each level bought here.
    CHECK(Words("mechanicsButton") == "1/2");
    Pay("vip_gold");
    // Half of the 480 it began with. The tolerance is 2% of about 241, nearly 5, which leaves room
    // for the time that the purchases take.
    CHECK(upgrades.GetSetupTimer(pico, UpgradeName::Turbo) == doctest::Approx(240).epsilon(0.02));
    CHECK(Words("mechanicsButton") == "2/3");
    Restart();
    Run(1);
    // The restart must not shorten the timer again: halved twice, it would stand near 120.
    CHECK(Service<UpgradeService>().GetSetupTimer(pico, UpgradeName::Turbo) == doctest::Approx(240).epsilon(0.02));
}

TEST_CASE_FIXTURE(Regular, "a gift of VIP doesn't slow a subscriber's parts")
{
    Service<SalesService>().interrupts = true;
    PlatformServices::answers().allowance.reset();
    Pay("subscription_week");
    Run(2);
    // Makes sure that the gift has arrived, as otherwise the factor below would say nothing about
    // the two together.
    CHECK(VIPService::currentVIPLevel() == 1);
    // The subscriber's factor has to win over that of the VIP level which is now in force as well.
    CHECK(UpgradeService::currentTimerFactor() == doctest::Approx(0.1));
}

TEST_CASE_FIXTURE(Regular, "gifts of VIP: for the first purchase only, for a chapter, and none below a level for good")
{
    Service<SalesService>().interrupts = true;
    wallet().SetHard(10);
    // Coins are paid in gold, and that doesn't count as the first purchase, so no gift comes yet.
    Pay("soft_1");
    CHECK(VIPService::currentVIPLevel() == 0);
    Pay("hard_1");
    CHECK(Says("UIVIPGetWindowContext", "Bronze VIP for 3 days for your first purchase"));
    Use("ok");
    // The same pack again, to show that the gift is tied to the first purchase and not to the
    // item.
    Pay("hard_1");
    CHECK(!IsOpen("UIVIPGetWindowContext"));
    WinChapters(1);
    CHECK(Says("UIVIPGetWindowContext", "for finishing the chapter"));
    // Three days for the purchase and one for the chapter. Some seconds have passed, and the
    // division drops the fraction, so an hour is added first: a little under 4 days would
    // otherwise give 3.
    CHECK((VIPService::remainingVIPTime() + hour) / day == 4);
    Use("ok");
    // A level for good that stands above the gift. A lower gift would have nothing to lengthen
    // here, so the next finished chapter must not open the window.
    Pay("vip_silver");
    VIPService::OnChapterComplete(5001);
    CHECK(!IsOpen("UIVIPGetWindowContext"));
    CHECK(errors == 0);
}

// The purchase and the gift fall together and have to share one window. That is why the last check
// wants no second window after a single "ok".
TEST_CASE_FIXTURE(Regular, "a VIP who buys for the first time hears of what he has bought, and of the gift")
{
    Service<SalesService>().interrupts = true;
    for (const char* widget : {"vip", "golden", "buy30Days", "confirmPurchase", "ok"})
        Use(widget);
    CHECK(Words("whatGet") == "Gold VIP for 30 days");
    CHECK(Words("whatFor") == "+ Gold VIP for 3 days for your first purchase");
    // The 30 days he paid for and the 3 of the gift, both at the same level, add up.
    CHECK((VIPService::remainingVIPTime() + hour) / day == 33);
    Use("ok");
    CHECK(!IsOpen("UIVIPGetWindowContext"));
}

TEST_CASE_FIXTURE(Regular, "a gift for special races names their kind and number")
{
    Service<SalesService>().interrupts = true;
    // Writes the ten wins straight into the statistics, for this kind of race alone. A win in
    // another kind must therefore bring nothing, while the next one finds the number reached.
    Statistics::stageSaves().SetSpecial(RaceType::XRace, StageStatsType::WinsNoBoosters, 10);
    VIPService::OnSpecialRaceWin(RaceType::MonoRace);
    CHECK(VIPService::currentVIPLevel() == 0);
    VIPService::OnSpecialRaceWin(RaceType::XRace);
    Run(0.6f);
    CHECK(Says("UIVIPGetWindowContext", "Bronze VIP for a day for 10 X races won without boosters"));
    CHECK(errors == 0);
}

// Each day adds one character to each of four strings, so a position in a string is the number of
// the day and a failure shows all forty days at once. Both subcases must give the same strings,
// whether the days pass in a running game or between two starts.
TEST_CASE_FIXTURE(Regular, "forty days: offers come and go, VIP levels end in turn, and a subscriber is paid once a day")
{
    bool isLeftRunning = false;
    SUBCASE("the game is closed between the days") {}
    SUBCASE("the game is left running") { isLeftRunning = true; }
    ReachLevel(3);
    WinStages(5);
    Pay("subscription_month");
    Pay("vip_bronze_30");
    // Kept now, while he is subscribed, as the sums at the end are made after the subscription has
    // run out.
    const SubscriptionAdvantages daily = SubscriptionManager::advantages();
    const int coins = wallet().totalSoft(), gold = wallet().totalHard();

    std::string levels, rewards, offers, notices;
    for (int today = 0; today < 40; ++today)
    {
        if (today == 5)
            VIPService::AddVIPLevel(2, false, 7 * day, false);
        SpecialOffersManager::RefreshOffers();         // as each win does
        int paid = 0;
        bool hasEnded = false;
        // Windows can come one after another, so he looks three times and closes what he finds.
        // The payments are counted and not just noted: a second one on the same day would put a 2
        // into the string.
        for (int look = 0; look < 3; ++look)
        {
            Run(3.5f);
            paid += IsOpen("UISubscriptionRewardContext");
            hasEnded |= Says("message", "VIP has ended");
            if (Shown("ok"))
                Use("ok");
        }
        levels += std::to_string(VIPService::currentVIPLevel());
        rewards += std::to_string(paid);
        offers += IsOnOffer("offer_car_2") ? "x" : ".";
        notices += hasEnded ? "!" : ".";
        isLeftRunning ? Pass(day) : (Restart(day), Run(1));
    }
    // Five days of level 1, seven of level 2, then the other 25 of level 1: the 30 days he bought
    // stand still while the higher level runs. Nothing is left from day 37 on.
    CHECK(levels  == "1111122222221111111111111111111111111000");
    // Day 12 ends the higher level and day 37 the lower one, each told once, on the first day
    // without it.
    CHECK(notices == "............!........................!..");
    CHECK(rewards == "1111111111111111111111111111110000000000");
    CHECK(offers  == "x..x..x..x..x..x..x..x..x..x..x..x..x..x");
    // Thirty days' pay and no more, though the game goes on for ten days after that.
    CHECK(wallet().totalSoft() == coins + 30 * daily.soft);
    CHECK(wallet().totalHard() == gold + 30 * daily.hard);
    CHECK(!SubscriptionManager::IsSubscribed());
    CHECK(SubscriptionManager::IsExpired());
    CHECK(errors == 0);
}

TEST_CASE_FIXTURE(Regular, "days that a subscriber has missed")
{
    // Here daysPaid is what he gets on his return, in days' worth of gold. Sixty hours away make
    // 2, as the half day doesn't count, but forty days make only 1, and a plan that ran out
    // meanwhile pays nothing.
    const struct { const char* name; const char* plan; int64_t away; int daysPaid; } cases[] = {
        {"a restart on the same day",        "subscription_year", hour,                 0},
        {"two days and a half",              "subscription_year", 2 * day + 12 * hour,  2},
        {"longer than the timer runs",       "subscription_year", 40 * day,             1},
        {"it has ended meanwhile",           "subscription_week", 8 * day,              0},
    };
    for (const auto& c : cases)
    {
        INFO(std::string(c.name));
        // A new profile for each case, so that no plan is bought on top of an earlier one.
        StartAnew();
        Run(4);
        Pay(c.plan);
        Run(3);
        // Takes the pay of the first day before the gold is counted, so that the difference below
        // holds only what his return brings.
        Use("ok");
        const int gold = wallet().totalHard();
        Restart(double(c.away));
        Service<SubscriptionManager>().object().Send(&Component::OnApplicationFocus, true);    // before the store has answered
        Run(7);
        CHECK(wallet().totalHard() - gold == c.daysPaid * GlobalParams::instance().subscription.advantageHard);
    }
}

TEST_CASE_FIXTURE(Regular, "a subscription that the store never reports locks the map for a minute at most")
{
    // A pack of gold is no subscription and must be refused before anything is locked.
    CHECK(!SubscriptionManager::Subscribe(Product("hard_1")));
    CHECK(SubscriptionManager::Subscribe(Product("subscription_week")));
    Run(1);
    CHECK(GameUI::IsLocked());
    // One second of the minute is gone already, and the 62 allow a little more than the rest.
    CHECK(RunUntil([] { return !GameUI::IsLocked(); }, 62));
    CHECK(!SubscriptionManager::IsSubscribed());
    // A stored length of 0 must not be used: the getter falls back to a real day.
    SettingsStore().SetInt(SubscriptionManager::KEY_SECONDS_IN_ONE_DAY, 0);
    CHECK(SubscriptionManager::secondsInOneDay() == day);
}

TEST_CASE("a new player is offered the subscription once; he finds it again, takes it, and becomes a VIP, with one device and a restart")
{
    // Made by hand and not as a fixture, because the options differ: interruptions are on, and the
    // autopilot that Shopper asks for by default isn't requested.
    Regular game({.interruptions = true});
    SUBCASE("mouse") { game.device = MenuDevice::Mouse; }
    SUBCASE("keys") { game.device = MenuDevice::Keys; }
    SUBCASE("gamepad") { game.device = MenuDevice::Gamepad; }
    game.Use("ageYes");
    game.Run(10);
    game.Use("closeOffer");
    CHECK(Focus::Get() == Game::Shown("story"));
    game.Use("subscription");
    game.Run(5);                                       // for so long nothing closes it
    game.device == MenuDevice::Gamepad ? game.Pad("buttonEast") : game.Type("escape");
    game.Run(0.2f);
    CHECK(!Game::Shown("subscriptionCard"));
    // Closed by the device's own way back, the card must return the focus to the button that
    // opened it.
    CHECK(Focus::Get() == Game::Shown("subscription"));

    PlatformServices::answers().allowance.reset();     // what follows would take him weeks
    const int gold = game.wallet().totalHard();
    game.Use("subscription");
    game.Use("weekly");
    game.Use("confirmPurchase");
    game.Use("ok");
    CHECK(game.Says("whatFor", "first purchase"));
    game.Use("ok");
    game.Run(3);
    game.Use("UISubscriptionRewardContext/ok");
    CHECK(game.wallet().totalHard() == gold + 10);
    CHECK(Game::Words("mechanicsButton") == "3/3");
    CHECK(game.fuel().isFreeFuel());
    CHECK(!Game::Shown("fuel/plus"));
    CHECK(AdsManager::GetTimeToEnableAdsAutoShow() < 0);

    game.Use("vip");
    game.Use("golden");
    game.Use("buy30Days");
    game.Use("confirmPurchase");
    game.Use("ok");
    CHECK(game.Says("whatGet", "Gold VIP for 30 days"));
    game.Use("ok");
    game.Use("silver");
    game.Use("buyForGood");
    game.Use("confirmPurchase");
    game.Use("ok");
    // Silver for good is bought while gold still has its days, so it waits below gold instead of
    // replacing it.
    CHECK(game.Says("whatFor", "Silver VIP starts when"));
    game.Use("ok");
    game.Use("bronze");
    // With silver for good in hand, bronze could add nothing, so there is no price to press.
    CHECK(Game::Shown("alreadyHave"));
    game.GoBack();
    game.GoBack();
    game.Restart();
    game.Run(2);
    // Thirty days less the moments since the purchase are 29 days and some hours, and the text
    // drops the rest. The week below reads 6d 23h for the same reason.
    CHECK(game.Says("vip", "VIP 3 29d"));
    game.Use("subscription");
    CHECK(game.Says("remainingTime", "6d 23h"));
    game.Use("closeOffer");
    CHECK(game.errors == 0);
}
