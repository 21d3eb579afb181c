// Videos, the adverts that come unasked, and the player's consent.
#include "campaign/StageMetaWrapper.h"
#include "campaign/StageUtils.h"
#include "campaign/screens/WorldMapRootState.h"
#include "data/tuning/GlobalParams.h"
#include "economy/player/PlayerManager.h"
#include "economy/screens/upgrades/UpgradeSamples.h"
#include "economy/screens/upgrades/UpgradeSkipPanel.h"
#include "economy/upgrades/UpgradeService.h"
#include "engine/ui/layout/LayoutFile.h"
#include "flow/UIModalWindowContext.h"
#include "foundation/Numbers.h"
#include "guidance/Guidance.h"
#include "race/RaceSummary.h"
#include "raceui/RaceStates.h"
#include "services/AdsManager.h"
#include "services/Statistics.h"
#include "services/UserPolicyService.h"
#include "store/Shopper.h"

TEST_CASE("after which wins an interstitial is due")
{
    // a is the number of wins up to the first advert, b from there to the second, c between the
    // later ones. So 1, 2, 3 gives wins 1, 3, 6, 9 and 12. With c at -1 they go on after the
    // second, here at each win; with 0 they end there. A 0 in a keeps the series from starting.
    const struct { int a, b, c; const char* wins; } cases[] = {
        {1, 2, 3, "x.x..x..x..x"}, {2, 1, -1, ".xxxxxxxxxxx"}, {1, 1, 0, "xx.........."}, {0, 1, 1, "............"},
    };
    for (const auto& c : cases)
    {
        // The machine counts from one call to the next, so each row needs a new one.
        ConditionalAdsFSM machine;
        std::string wins;
        while (wins.size() < 12)
        {
            machine.ProcessRaceWin({.admobAthWin = c.a, .admobBthWin = c.b, .admobCthWin = c.c});
            wins += machine.IsDesiredToShowAd() ? 'x' : '.';
        }
        CHECK(wins == c.wins);
    }
}

TEST_CASE_FIXTURE(Shopper, "an interstitial waits for the map, and for its reasons to stay away")
{
    auto& ads = GlobalParams::current.ads;
    ads.interstitialEnabled = ads.admobResetOnRefuel = true;
    ads.admobAthWin = 1;
    bool comes = false, refuels = false;
    SUBCASE("too early in the story") {}
    SUBCASE("later")
    {
        // Adverts begin with the win of this stage. The subcase above leaves it out, and then none
        // comes although a win has made one due.
        Statistics::CommitRaceResult(ads.admobStageIdWithAds, StageResultType::Win);
        SUBCASE("it comes") { comes = true; }
        SUBCASE("after a refuel") { refuels = true; }
        SUBCASE("after a purchase for money")
        {
            GlobalEventSystem<PurchaseSuccessfulEvent>::Raise({{&Product("hard_1"), {}}});
            // 168 hours are one week. A purchase for money buys this rest from adverts, while the
            // one for gold below leaves them as they were.
            CHECK(AdsManager::GetTimeToEnableAdsAutoShow() == 168 * 3600);
        }
        SUBCASE("after one for gold")
        {
            GlobalEventSystem<PurchaseSuccessfulEvent>::Raise({{&Product("soft_1"), {}}});
            comes = true;
        }
    }
    // One unit is taken out first, so that SetFuelFull further down has something to fill and
    // counts as a refuel.
    fuel().ChangeFuel(-1);
    AdsManager::ProcessRaceWin();
    Run(1);
    // The win alone shows nothing, even after a second: the advert is kept until the map is
    // loaded.
    CHECK(!Shown("skipAdvert"));
    if (refuels)
        fuel().SetFuelFull();
    // The advert is used up by being shown, so the second visit has to be without one in all
    // cases. Where none is expected, both visits check that.
    for (const bool isFirstVisit : {true, false})
    {
        States::Change<WorldMapReloadState>();
        Run(2);
        REQUIRE((Shown("skipAdvert") != nullptr) == (comes && isFirstVisit));
        if (Shown("skipAdvert"))
            Type("escape");
    }
    Use("story");
    CHECK(errors == 0);
}

TEST_CASE_FIXTURE(Shopper, "an interstitial that is due comes after the rewards of a win, also when he is back from the garage")
{
    auto& ads = GlobalParams::current.ads;
    ads.interstitialEnabled = true;
    // With -1 no stage has to be won before adverts are allowed, so the win below is enough.
    ads.admobStageIdWithAds = -1;
    AdsManager::ProcessRaceWin();
    // Just enough experience for level 2, which puts a reward window on the map at its next
    // loading. The advert must wait behind it.
    Service<PlayerManager>().AddExperience(*PlayerManager::GetRequiredExperienceForLevel(2));
    States::Change<WorldMapReloadState>();
    Run(3);
    REQUIRE(IsOpen("UIRewardContext"));
    CHECK(!Shown("skipAdvert"));
    SUBCASE("at once") { Type("enter"); }
    // He leaves with the rewards still open. The advert may not follow him into the garage, but
    // must not be forgotten either: it is due when the map is back.
    SUBCASE("from the garage")
    {
        WorldMapRootState::OpenGarage();
        Run(2);
        CHECK(!Shown("skipAdvert"));
        WorldMapRootState::OpenWorldMap();
    }
    CHECK(RunUntil([] { return Shown("skipAdvert"); }, 3));
    CHECK(errors == 0);
}

TEST_CASE_FIXTURE(Shopper, "each request for a video has one result, and the interface is free by then")
{
    std::vector<CustomShowAdResult> results;
    // Checked inside the callback, because a caller may go straight on from there, as the first
    // request below does. Were the interface still locked then, he could press nothing.
    const auto note = [&results](CustomShowAdResult result)
    {
        CHECK(!GameUI::IsLocked());
        results.push_back(result);
    };

    // The second is asked for from the first one's callback, while it is still loading.
    AdsManager::ShowRewardedVideoAd([&](CustomShowAdResult result)
    {
        note(result);
        AdsManager::ShowRewardedVideoAd(note, true);
        CHECK(GameUI::IsLocked());
    }, true);
    WatchToTheEnd();
    REQUIRE(RunUntil([] { return Shown("skipAdvert"); }, 2));
    // By now the second video is on the screen, so the change hits the third request alone. Set
    // any earlier, it could make the second one fail instead of being skipped.
    PlatformServices::answers().adsLoad = false;
    Use("skipAdvert");
    AdsManager::ShowRewardedVideoAd(note, true);
    Run(2);
    // The whole list is compared, so a result that came twice, came late or got lost would show as
    // well as a wrong one.
    CHECK(results == std::vector{CustomShowAdResult::Shown, CustomShowAdResult::Skipped, CustomShowAdResult::Failed});
    CHECK(!GameUI::IsLocked());
}

TEST_CASE_FIXTURE(Shopper, "a video shortens the wait for a part")
{
    const int carId = UpgradeSamples::TuneStarter();
    UpgradeSamples::StartFitting(carId, UpgradeName::Exhaust, 610);
    const auto secondsLeft = [carId] { return UpgradeService::GetEstimateTime(*Service<UpgradeService>().GetNearestUpgradeInProcess(carId)); };
    const float before = secondsLeft();
    GlobalParams::current.ads.upgradeSkipTimeSec = 120;
    ContextOwner::current()->Push<UIUpgradeSkipModal>().Link(carId, UpgradeName::Exhaust, 5);
    Press("skipWithAd");
    WatchToTheEnd();
    // From 610 seconds this leaves 485. The tolerance is relative: 0.01 of that allows almost five
    // seconds either way.
    CHECK(secondsLeft() == doctest::Approx(before - 120 - 5).epsilon(0.01));
}

struct Doubler : Shopper                               // is offered 1500 coins and 3 gold once more
{
    void WinSpecialRace()
    {
        CampaignsManager::CreateRaceMetaWrapper(CampaignsIds::RANDOM, *StageUtils::GetStageMeta(300001))->Select();
        Use("start");
        // However the drive goes, the summary written by hand after it settles the result: first
        // place, 1500 coins and 3 gold. It has to be in place before the result state is reached,
        // which reads it.
        DriveToEnd();
        *RaceSummary::current = {.isCompletionSuccessful = true, .finishRank = 1, .totalCoinsReward = 1500, .goldReward = 3};
        REQUIRE(RunUntil<RaceResultState>(30));
        Use("skip");
        REQUIRE(Says("doubled", FormatCash(3000)));
        // Emptied after the race has paid, so that whatever is in the purse later came from the
        // video. That is why CheckDoubled expects 1500 there but 3000 on the screen.
        wallet().SetSoft(0);
        wallet().SetHard(0);
    }

    void CheckDoubled()
    {
        CHECK(wallet().totalSoft() == 1500);
        CHECK(wallet().totalHard() == 3);
        CHECK(Words("totalCoins") == FormatCash(3000));
        CHECK(!Shown("doubleReward"));
        CHECK(errors == 0);
    }
};

TEST_CASE_FIXTURE(Doubler, "a video doubles what a special race has paid, once")
{
    WinSpecialRace();
    SUBCASE("watched, at the second try")
    {
        // The first video is broken off. It pays nothing, and it must not use up the offer, since
        // the second try needs the same button.
        Use("doubleReward");
        Use("skipAdvert");
        CHECK(wallet().totalSoft() == 0);
        Press("doubleReward");
        WatchToTheEnd();
        Run(5);
        CheckDoubled();
    }
    SUBCASE("let pass, but not behind a window")
    {
        // The offer's time stands still under a window: a full showing time passes here and the
        // button is still there. Only the same time again, with nothing in front, takes it away.
        UIModalWindowContext::Show("#ui_warning", "#shop_delivery_refused", "#ui_ok");
        Run(GlobalParams::instance().rewardTimerParams.showTimeInSeconds);
        Use("ok");
        CHECK(Shown("doubleReward"));
        Run(GlobalParams::instance().rewardTimerParams.showTimeInSeconds);
        CHECK(!Shown("doubleReward"));
    }
}

TEST_CASE("the player is asked for his age and consent until he has answered, and again from the settings")
{
    // Analytics know the user only if no question was answered with no. A null in privacy means
    // that the second question is not put at all, and consent then stays Unknown.
    const struct { const char *age, *privacy; ConsentStatus consent; const char* analytics; } cases[] = {
        {"ageYes", "privacyYes", ConsentStatus::Personalized,    "user known"},
        {"ageYes", "privacyNo",  ConsentStatus::NonPersonalized, "user unknown"},
        {"ageNo",  "privacyYes", ConsentStatus::NonPersonalized, "user unknown"},
        {"ageYes", nullptr,      ConsentStatus::Unknown,         "user known"},        // outside Europe
    };
    Game game({.interruptions = true});
    const auto goToEurope = [](bool isThere = true) { PlatformServices::answers().consentNeeded = isThere; };
    goToEurope();
    // Waits out the rating window first, then gives the form up to three seconds. A false answer
    // therefore stands for about four and a half seconds of silence, not for one look.
    const auto isAsked = [&game]
    {
        if (game.Run(1.5f); game.IsOpen("UIAppRatingContext"))         // every fourth start asks for stars
            game.Press("cancel");
        return game.RunUntil([] { return Game::IsOpen("UIModalUserPolicyContext"); }, 3);
    };
    REQUIRE(isAsked());
    // Escape must not get him past the question: the next press still finds the age buttons.
    game.Type("escape");
    game.Press("ageYes", MenuDevice::Keys);
    game.Restart();                                    // half answered
    // The platform's answer is given anew after each Restart, before the form has to decide
    // whether the second question is needed.
    goToEurope();
    for (const auto& c : cases)
    {
        INFO(std::string(c.age), " ", std::string(c.privacy ? c.privacy : ""));
        REQUIRE(isAsked());
        // Unknown consent marks the row outside Europe. The place is changed while the form is
        // already open, before the age is answered, as that answer decides whether privacy
        // follows.
        const bool isInEurope = c.consent != ConsentStatus::Unknown;
        goToEurope(isInEurope);
        game.Press(c.age, MenuDevice::Gamepad);
        if (c.privacy)
            game.Press(c.privacy, MenuDevice::Gamepad);
        CHECK_FALSE(Game::IsOpen("UIModalUserPolicyContext"));
        CHECK(Service<UserPolicyService>().consentStatus() == c.consent);
        // The log keeps its earlier lines, so the last entry is looked up; 11 is the length of
        // "analytics: ", which leaves the text behind it.
        const std::string log = ReadFile(GetFolders().data / "platform/services.log").value();
        CHECK(log.substr(log.rfind("analytics: ") + 11).starts_with(c.analytics));
        // A switch built now shows what has been stored. It is destroyed again, or the next row
        // would find two of the same name.
        SceneObject& setting = NewWidget("usePersonalData", ContextOwner::current()->canvas->object(), "switch");
        CHECK(bool(Game::Shown("switch/checkmark")) == (c.analytics == std::string("user known")));
        DestroyNow(setting);
        if (isInEurope)
        {
            game.Restart();
            goToEurope();
        }
        CHECK(!isAsked());
        // Two calls in a row must leave one form. The next row answers once and then checks that
        // none is open.
        UserPolicy::OpenForm();
        UserPolicy::OpenForm();
    }
    REQUIRE(isAsked());
    game.Press("ageYes");
    NewWidget("usePersonalData", ContextOwner::current()->canvas->object(), "switch");
    CHECK(Game::Shown("switch/checkmark"));
    // The switch does not flip by itself: pressing it brings the form back, and the answers there
    // decide.
    game.Press("switch");
    CHECK(isAsked());
    CHECK(game.errors == 0);
}

TEST_CASE("a new player has his car and his first race in peace; back on the map he is asked one question")
{
    Game game({.interruptions = true, .guided = true});
    const auto isAsked = [] { return Game::IsOpen("UIModalUserPolicyContext"); };
    game.PlayTutorials(MenuDevice::Keys);
    game.Run(3);
    CHECK_FALSE(isAsked());
    game.StartStage(MenuDevice::Keys);
    game.DriveToEnd(MenuDevice::Keys);
    // Three things in this order: as long as nothing is asked he follows the guide, and only if it
    // has nothing for him and the results are up does Enter take him on. Once the question is
    // there no key is pressed, so it cannot be answered by accident.
    REQUIRE(game.RunUntil([&]
    {
        if (!isAsked() && !game.FollowGuide(MenuDevice::Keys) && States::IsCurrent<RaceResultState>())
            game.Type("enter");
        return isAsked();
    }, 60));
    // The question must have waited until he had left the results.
    CHECK_FALSE(States::IsCurrent<RaceResultState>());
    game.Run(10);                                      // he reads it, and nothing takes it away or covers it
    game.Press("ageYes", MenuDevice::Keys);
    CHECK_FALSE(isAsked());
    CHECK(game.errors == 0);
}
