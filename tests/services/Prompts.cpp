// What comes unasked: the question for stars, and what is new.
#include "app/ServerLink.h"
#include "data/GameVersion.h"
#include "data/tuning/GlobalParams.h"
#include "economy/EconomyEvents.h"
#include "flow/ContextOwner.h"
#include "guidance/Guidance.h"
#include "persistence/GeneralSaveData.h"
#include "persistence/PersistenceEvents.h"
#include "race/RaceEvents.h"
#include "raceui/RaceFlow.h"
#include "raceui/RaceStates.h"
#include "server/GameServer.h"
#include "services/AppRatingManager.h"
#include "services/Observed.h"
#include "services/Services.h"
#include "services/Statistics.h"
#include "services/UserProfileSaveData.h"
#include "store/screens/OfferScreens.h"

namespace
{
struct Rater : Observed
{
    // Interruptions are switched on, since these tests are about what comes unasked. The policy
    // dialog is answered first, and the wait that follows also shows that no question comes
    // without a cause.
    Rater() : Observed({.autopilot = true, .interruptions = true})
    {
        REQUIRE(Comes("UIModalUserPolicyContext"));
        Press("ageNo");
        REQUIRE_FALSE(IsAsked());                      // meanwhile his rating is loaded
    }

    static AppRatingManager& rating() { return Service<AppRatingManager>(); }
    // Raises only the event of a finished stage, without a race, so many wins can follow each
    // other in one frame.
    static void Win(int stageId) { GlobalEventSystem<StageCompletedEvent>::Raise({stageId, StageResultType::Win}); }
    static void WinChosenStage() { Win(GlobalParams::instance().appRating.unlockStageId); }
    bool IsAsked() { return Comes("UIAppRatingContext"); }

    // Returns as soon as the screen is open and leaves it open. A false answer takes the full
    // eight seconds of play, which tests with many silent cases pay each time.
    bool Comes(const char* screen)                     // the shop's banners come unasked as well, and are waved away
    {
        return RunUntil([screen]
        {
            if (IsOpen("UISpecialOfferBannerContext"))
                ContextOwner::current()->Hide<UISpecialOfferBannerContext>();
            return IsOpen(screen);
        }, 8);
    }

    std::string OnServer()                             // the stars, and what he wrote
    {
        Run(0.5f);
        std::string stored;
        Service<ServerLink>().ownServer()->WithDatabase([&](Sql& sql)
        {
            // Joins both columns into one text: two stars without words read "2", three stars with
            // words "3More roads". Without a row the text stays empty, which differs from the "0"
            // of a 'not now'.
            if (const auto row = sql.Row("SELECT stars || response FROM ratings"))
                stored = row->Text(0);
        });
        return stored;
    }
};
}

TEST_CASE_FIXTURE(Rater, "the question for stars returns after a 'not now', and never once they are given")
{
    SUBCASE("mouse") { device = MenuDevice::Mouse; }
    SUBCASE("keys") { device = MenuDevice::Keys; }
    SUBCASE("gamepad") { device = MenuDevice::Gamepad; }
    WinChosenStage();
    // Two wins before the question and one while it is open must not queue a second one, which the
    // check after "cancel" would find.
    WinChosenStage();
    REQUIRE(IsAsked());
    WinChosenStage();
    // There is nothing to submit until a star has been chosen.
    CHECK_FALSE(Shown("submit"));
    Run(0.1f);
    CHECK(Focus::Get()->name == "cancel");             // not a star, which he might give by accident
    Use("cancel");
    CHECK(OnServer() == "0");
    CHECK_FALSE(IsAsked());
    WinChosenStage();
    REQUIRE(IsAsked());
    Use("star2");
    Use("submit");
    Use("ok");                                         // "Write to us"
    Use("cancel");
    CHECK(OnServer() == "2");
    // Few stars must not lead to the store's review.
    CHECK(Told("rating").empty());

    Restart();
    Run(3);
    WinChosenStage();
    CHECK_FALSE(IsAsked());
    CHECK(errors == 0);
}

TEST_CASE_FIXTURE(Rater, "who gave few stars may write to us")
{
    WinChosenStage();
    REQUIRE(IsAsked());
    // In order: choose the stars, send them, accept the offer to write, and enter the text field.
    for (const char* control : {"star3", "submit", "ok", "words"})
        Use(control);
    Write("More roads");
    Use("submit");
    CHECK(OnServer() == "3More roads");
}

TEST_CASE_FIXTURE(Rater, "four stars lead to the store's review, also after a submission that a new profile has cut short")
{
    int finished = 0;
    rating().SubmitAppRating(5, [&] { ++finished; });
    // A profile from the server arrives while the five stars are under way. That submission never
    // calls back, and it must not block the next one.
    GlobalEventSystem<PlayerDataHasAppliedFromServerEvent>::Raise({});
    Run(1);
    // Reads only analytics lines, but the read position is shared by all services, so earlier
    // "rating" lines are passed over too.
    Told();
    rating().SubmitAppRating(4, [&] { ++finished; });
    // Comes while the four stars are still being sent and is ignored: one callback in all, and the
    // server keeps 4.
    rating().SubmitAppRating(1, [&] { ++finished; });
    Run(1);
    CHECK(finished == 1);
    CHECK(Told("rating") == Lines{"asked the player"});
    CHECK(OnServer() == "4");
}

TEST_CASE_FIXTURE(Rater, "stars count wherever they are kept")
{
    // The two cases put the five stars on one side and a 'not now' on the other. After a restart
    // the given stars must win, whichever side holds them.
    SUBCASE("only on the server")
    {
        rating().SetAppRating(5, {}, true);
        Record<AppRatingSaveData>().Set(0, {});
    }
    SUBCASE("only here, and the server knows of a 'not now'")
    {
        rating().SetAppRating(0, {}, true);
        rating().SetAppRating(5, {}, false);
    }
    Run(1);
    Restart();
    Run(3);
    WinChosenStage();
    CHECK_FALSE(IsAsked());

    // Clearing makes the next chosen win ask again, so the silence above was due to the stars.
    rating().ClearRating();
    Run(1);
    WinChosenStage();
    CHECK(IsAsked());
}

TEST_CASE_FIXTURE(Rater, "which moments bring the question")
{
    // One letter per race: w is a win, l a loss, and any other letter, such as x, a race that was
    // left.
    const auto race = [](std::string_view results)
    {
        using enum StageResultType;
        for (const char result : results)
            GlobalEventSystem<StageCompletedEvent>::Raise({500001, result == 'w' ? StageResultType::Win : result == 'l' ? Lose : Left});
    };
    // Back to the default settings, on which the rows below are built; the REQUIRE guards the
    // count of three.
    GlobalParams::current.appRating = {};
    rating().SetAppRating(5, {}, true);
    rating().ClearRating();                            // so that it listens for these moments
    Run(1);
    const auto& when = GlobalParams::instance().appRating;
    REQUIRE(when.anyWinsCount == 3);
    // The rows share one count of wins. "wwxww" reaches two, is reset by x and reaches two again,
    // so nothing is asked. "lw" adds the third win, as the loss resets nothing. After the chosen
    // stage "ww" stays silent; had that stage counted, this would have been the third win.
    const struct { const char* name; std::function<void()> act; bool asks; } moments[] = {
        {"a race that is left begins the count anew", [&] { race("wwxww"); }, false},
        {"a loss does not", [&] { race("lw"); }, true},
        {"the chosen stage", [&] { WinChosenStage(); }, true},
        {"which has not counted", [&] { race("ww"); }, false},
        {"a free race", [] { GlobalEventSystem<FreeRaceEndedEvent>::Raise({"coast", 0, true}); }, true},
        {"the second car", [] { GlobalEventSystem<CarPurchasedChangeEvent>::Raise({bandit, true, 2}); }, false},
        {"the third", [] { GlobalEventSystem<CarPurchasedChangeEvent>::Raise({vanta, true, 3}); }, true},
        {"some days", [&] { Later(when.daysLeft * 24 * 3600 + 100); }, true},
    };
    for (const auto& moment : moments)
    {
        INFO(std::string(moment.name));
        moment.act();
        // Stops at the first wrong row, because the later ones depend on the count it leaves.
        REQUIRE(IsAsked() == moment.asks);
        if (moment.asks)
            Use("cancel");
    }

    // Set to the current launch number, so the question has to come without any event being
    // raised.
    GlobalParams::current.appRating.appEveryLaunch = Statistics::saves().launches;     // this one
    rating().SetAppRating(5, {}, true);
    rating().ClearRating();
    CHECK(IsAsked());
}

TEST_CASE_FIXTURE(Rater, "who always says \"not now\" is asked a few times in his first two months, and not at each success")
{
    int asked = 0;
    for (int evening = 0; evening < 60; ++evening)
    {
        Run(3);                                        // until his rating is loaded
        for (int race = 5 * evening; race < 5 * evening + 5; ++race)   // and a free race, and a new car
            Win(500001 + race % 10 + 100 * (race / 10));
        GlobalEventSystem<FreeRaceEndedEvent>::Raise({"coast", 0, true});
        // The number of cars grows by one every five evenings, from 3 to 14.
        GlobalEventSystem<CarPurchasedChangeEvent>::Raise({vanta, true, 3 + evening / 5});
        if (IsAsked())
        {
            ++asked;
            Use("cancel");
        }
        // Each restart moves the clock on by a day, so the sixty rounds cover two months.
        Restart(24 * 3600);
    }
    CHECK(asked >= 2);
    CHECK(asked <= 5);
}

TEST_CASE_FIXTURE(Rater, "no prompt comes in a race")
{
    StartStage();
    // Both prompts get their cause during the race, and both must wait until it is over.
    WinChosenStage();
    Record<UserProfileSaveData>().SetGameUpdatedState(true);
    GameNotifyManager::Add<GameEvent_WhatsNew>();
    CHECK_FALSE(RunUntil([] { return GameNotifyManager::IsBusy(); }, 15));
    // Makes sure the race was still on, or the silence would prove nothing.
    REQUIRE(States::IsCurrent<RacePlayState>());
    LeaveRace();
    REQUIRE(Comes("UIWhatsNewContext"));
    Use("go");
    CHECK(IsAsked());                                  // the one after the other
}

TEST_CASE_FIXTURE(Rater, "what is new is told once after an update, and not to a new player")
{
    CHECK_FALSE(Comes("UIWhatsNewContext"));
    // One below the running version, so the next launch looks like the first after an update.
    Record<UserProfileSaveData>().SetGameVersion(GameVersion::versionAsLinearNumber() - 1);
    Restart();
    GlobalEventSystem<PlayerDataHasAppliedFromServerEvent>::Raise({});
    REQUIRE(Comes("UIWhatsNewContext"));
    Use("go");
    // Checked twice, in the same launch and after another restart, as the news must not return in
    // either.
    CHECK_FALSE(Comes("UIWhatsNewContext"));
    Restart();
    CHECK_FALSE(Comes("UIWhatsNewContext"));
}
