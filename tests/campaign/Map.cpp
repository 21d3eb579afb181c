// The world map and the chapters in the hands of a player, and the widgets that tell of stages.
#include "account/ProfileChecks.h"
#include "campaign/CampaignEvents.h"
#include "campaign/StageMetaWrapper.h"
#include "campaign/StageUtils.h"
#include "campaign/model/CampaignModel.h"
#include "campaign/screens/BadgeAnimations.h"
#include "campaign/screens/MapSamples.h"
#include "campaign/screens/RaceChainTemplate.h"
#include "campaign/screens/UIChapter.h"
#include "campaign/screens/WorldMapRootState.h"
#include "core/Service.h"
#include "data/texts/LocDB.h"
#include "data/tuning/GlobalParams.h"
#include "economy/money/MoneyManager.h"
#include "engine/Random.h"
#include "engine/ui/layout/LayoutFile.h"
#include "flow/Game.h"
#include "flow/spare/Panels.h"
#include "garage/GarageState.h"
#include "guidance/Guidance.h"
#include "persistence/PersistenceEvents.h"
#include "playtester/FullDisk.h"
#include "playtester/Widgets.h"
#include "raceui/RaceStates.h"
#include "support/Folder.h"
#include <deque>

namespace
{
// A Game with short questions about what is on the screen, and one gesture that each device makes
// in its own way.
struct Traveller : Game
{
    using Game::Game;

    // Set by a subcase before the first gesture; a test without such subcases keeps the keys.
    MenuDevice device = MenuDevice::Keys;

    static const StageMetaVask& Stage(int id) { return *StageUtils::GetStageMeta(id); }
    static const ChapterManager::Stages& firstChapter() { return ChapterManager::GetChainStageList(5000); }
    // Empty when nothing has the focus, so a comparison fails instead of reading through null.
    static std::string Focused() { return Focus::Get() ? Focus::Get()->name : ""; }
    static bool Says(std::string_view widget, std::string_view words) { return Words(widget).find(words) != std::string::npos; }
    // Shown is not enough, as a widget may be shown and yet lie outside the window.
    static bool IsInSight(std::string_view widget) { return Shown(widget) && IsInWindow(PixelsOf(*Shown(widget))); }

    // Puts a widget of this style on the current context's canvas. The style must carry a T,
    // because the result is dereferenced unchecked.
    template<class T>
    static T& Make(const char* style) { return *NewWidget(style, ContextOwner::current()->canvas->object()).Get<T>(); }

    // The name of the widget serves the mouse alone. Key and button act on whatever has the focus,
    // so with them a wrong focus leads the test astray and is found out. The pause afterwards
    // gives the screen time to change.
    void Act(const char* key, const char* button, const char* widget)
    {
        device == MenuDevice::Keys ? Type(key) : device == MenuDevice::Gamepad ? Pad(button) : Press(widget);
        Run(0.6f);
    }
};
}

TEST_CASE_FIXTURE(Traveller, "the way forward is always under the focus, also after a restart")
{
    SUBCASE("keys") { device = MenuDevice::Keys; }
    SUBCASE("gamepad") { device = MenuDevice::Gamepad; }
    SUBCASE("mouse") { device = MenuDevice::Mouse; }

    // From the map into the race. With keys this is Enter three times, which works only if the
    // focus is on the right widget each time.
    for (const char* widget : {"story", "stage500001", "start"})
        Act("enter", "buttonSouth", widget);
    DriveToEnd();
    Restart();
    REQUIRE(RunUntil<StoryState>(2));                  // after a win the chapter opens by itself
    Run(2);
    CHECK(Focused() == "stage500002");
    Act("escape", "buttonEast", "back");
    CHECK(Says("story", fmt::format("Texas, race 2 of {}", firstChapter().size())));
    Act("enter", "buttonSouth", "story");
    CHECK(Focused() == "stage500002");
    CHECK(Shown("stage500001/Completed"));

    // A locked stage can be pointed at but not started. With the mouse, the press on the brief
    // brings the focus back to the open stage; with the other devices it must not be there, which
    // is why two truths are compared.
    Press("stage500003", device);
    CHECK(IsOpen("UICampaignMapContext"));             // it is locked
    if (device == MenuDevice::Mouse)
        Press("stageBrief");                           // which tells of it, and then of the way forward again
    CHECK((Focused() == "stage500002") == (device == MenuDevice::Mouse));
    // One step for each name. The last one stands twice, since a step beyond the end has to leave
    // the same page in sight.
    for (const char* next : {"stage500101", "stage500201", "stage500301", "stage500401", "stage500501", "stage500601", "toGarage", "toGarage"})
    {
        Act("e", "rightShoulder", "nextChapter");
        CHECK(IsInSight(next));
    }
    CHECK_FALSE(Shown("stage500001"));                 // far pages rest
    Act("escape", "buttonEast", "back");
    CHECK(States::IsCurrent<WorldMapState>());
    CHECK_FALSE(Shown("back"));
    // Opened again, the story shows the page with the next race, not the one that was turned to
    // last.
    Act("enter", "buttonSouth", "story");
    CHECK(IsInSight("stage500002"));
    CHECK(errors == 0);
}

TEST_CASE_FIXTURE(Traveller, "the story's button leads into the story, whatever was raced before it was pointed at")
{
    // Leaves traces that could mislead the button: a race of another campaign as the last one, and
    // a wish for the chapter's animation.
    RaceContextData::RememberRace(Stage(900001), CampaignsIds::FREE, RaceType::FreeRace);
    CampaignsManager::forceAnimateCampaignRaceChainNextTime = true;
    Press("story");
    Run(1);
    CHECK(IsInSight("stage500001"));
    CHECK(errors == 0);
}

TEST_CASE_FIXTURE(Traveller, "a chapter that is claimed moves the marker, or turns the page")
{
    // Leaves the last stage of the first chapter, so that the single win below completes it.
    WinSampleStages(int(firstChapter().size()) - 1);
    bool isInStory = false;
    // Kept as a value, to be compared after the marker has moved.
    const Vector3 inTexas = Shown("playerPoint")->transform().position();
    SUBCASE("on the world") {}
    SUBCASE("on the chapter") { isInStory = true; }
    if (isInStory)
        Press("story");
    Run(0.5f);
    ChapterManager::CheatStageCompleteWithRewarding(CampaignsIds::STORY, *firstChapter().back());
    // Closes as many reward windows as come up one after another, with two seconds for the next to
    // appear.
    for (Run(2); IsOpen("UIRewardContext"); Run(2))
        Press("UIRewardContext/ok", device);
    // The extra brackets are needed because doctest takes the expression in CHECK apart, and
    // cannot do so with a bare condition or ||.
    CHECK((isInStory ? IsInSight("stage500101/Current") : Says("playerPoint", "Canada")));
    CHECK((isInStory || Distance(Shown("playerPoint")->transform().position(), inTexas) > 20));
    CHECK(Focused() == (isInStory ? "stage500101" : "story"));
    CHECK(errors == 0);
}

TEST_CASE_FIXTURE(Traveller, "the story opens from a race and from the garage, with its top bar and its way back")
{
    SUBCASE("race")
    {
        StartStage();
        DriveToEnd();
        GameNotifyManager::ClearAllEvents(typeid(GameEvent_ShowRaceChainWindow));      // or the map would lead to the chapter again
    }
    SUBCASE("garage") { Press("garage"); }
    // The second function has to run before the change and the first one after it, when the story
    // is already the current state. The string also shows that each ran once.
    std::string calls;
    WorldMapRootState::OpenStory([&] { calls += States::IsCurrent<StoryState>() ? "after" : "early"; }, [&] { calls += "before "; });
    Run(1);
    CHECK(calls == "before after");
    CHECK(Focused().starts_with("stage"));
    Press("back");
    // The way back is the map, even when the story was opened from the garage or a race. From
    // there escape asks about leaving, so nothing older is left beneath.
    CHECK(States::IsCurrent<WorldMapState>());
    Type("escape");
    CHECK(Says("title", "Leave the game"));
    CHECK(errors == 0);
}

TEST_CASE("who quits while nothing can be saved is told what he loses")
{
    const TemporaryFolder data;
    // Built by hand and not as a fixture, since it needs options: a folder of its own, and no
    // network.
    Traveller game({.data = data.path, .offline = true});
    // Earns ten coins, so that there is something to save, and then reads what the quit window
    // says. The first escape opens that window and the second closes it, so the words have to be
    // taken in between.
    const auto ask = [&game]
    {
        MoneyManager::main().AddSoft(10);
        game.Run(6);
        ProfileStore().FlushAndWait();
        while (game.Shown("ok"))                       // he has heard that nothing is saved
            game.Press("ok"), game.Run(0.5f);
        game.Type("escape");
        const std::string words = game.Words("UIQuitContext");
        game.Type("escape");
        return words;
    };
    CHECK(ask().find("will be lost") == std::string::npos);
    // Optional, so that the disk can be freed in the middle of the test.
    std::optional<FullDisk> disk(std::in_place);
    CHECK(ask().find("will be lost") != std::string::npos);

    // The window is opened while the disk is full and stays open as saving succeeds. It must take
    // back its warning by itself.
    game.Type("escape");
    disk.reset();
    REQUIRE(ProfileStore().FlushAndWait());
    game.Run(0.5f);
    CHECK(game.Shown("UIQuitContext/ok"));
    CHECK(game.Words("UIQuitContext").find("will be lost") == std::string::npos);
}

TEST_CASE_FIXTURE(Traveller, "a request during a change of state waits, and a try is dropped")
{
    int tries = 0;
    // Both requests are made while the story is still being entered. The guard is needed because
    // entering the garage raises the event too.
    const Subscription entered = States::EnterToNewStateEvent.Subscribe([&](BaseState&)
    {
        if (!States::IsCurrent<StoryState>())
            return;
        WorldMapRootState::TryOpenWorldMap([&] { ++tries; }, [&] { ++tries; });
        WorldMapRootState::OpenGarage();
    });
    WorldMapRootState::OpenStory();
    Run(0.2f);
    CHECK(States::IsCurrent<GarageState>());
    // Either of the two functions would count here, so the dropped try must call neither.
    CHECK(tries == 0);
    CHECK(errors == 0);
}

TEST_CASE_FIXTURE(Traveller, "no race's name covers another race")
{
    LocDB::Instance().SetLang("RU");                   // which has the longest
    for (const RaceChainMetaVask* chapter : ChapterManager::Story().GetChaptersChain())
    {
        CampaignsManager::OpenCampaignRaceChain(*ContextOwner::current(), ChapterManager::GetChainStageList(chapter->id()).front()->id(),
                                                CampaignsIds::STORY, false);
        Run(1);
        const std::vector<SceneObject*> names = FindWidgets("pointLabel");
        // Without this, a chapter with no labels would pass the loops below unseen.
        CHECK(names.size() >= 10);
        for (SceneObject* name : names)
            for (SceneObject* other : names)
            {
                // Measures a name against the whole point of a race, its own included, so a label
                // may not lie on its own point either. Edges that merely touch do not count as
                // meeting.
                const Rect words = PixelsOf(*name), race = PixelsOf(other->GetInParents<UIRacePoint>()->object());
                const bool meet = words.x < race.XMax() && race.x < words.XMax() && words.y < race.YMax() && race.y < words.YMax();
                CHECK_MESSAGE(!meet, fmt::format("{}: {} covers {}", chapter->name, NameOf(*name), NameOf(*other)));
            }
    }
    // The language belongs to a shared instance, so it is set back for what runs later.
    LocDB::Instance().SetLang("EN");
}

TEST_CASE_FIXTURE(Traveller, "another player's profile builds the map anew, once, when it is next shown")
{
    int entries = 0;
    const Subscription entered = GlobalEventSystem<EnterToWorldMapRootEvent>::Subscribe([&](auto&) { ++entries; });
    GlobalEventSystem<OtherUserProfileRecievedEvent>::Raise({});
    Run(0.2f);
    // The map is not built anew at the moment the profile arrives.
    CHECK(entries == 0);
    // Hides the map under an empty panel and uncovers it, twice. The first return builds it anew;
    // the second finds nothing to do, and the count stays at 1.
    for (int times = 0; times < 2; ++times)
    {
        ContextOwner::current()->HideStackAndPush<UIEmptyPanelContext>();
        Type("escape");
        Run(0.3f);
        CHECK(entries == 1);
        CHECK(IsOpen("UIMapContext"));
    }
    CHECK(errors == 0);
}

TEST_CASE_FIXTURE(Traveller, "a version that may not go on gets no further than to the map's door")
{
    int entries = 0;
    const Subscription entered = GlobalEventSystem<EnterToWorldMapRootEvent>::Subscribe([&](auto&) { ++entries; });
    GlobalParams::current.remoteControl.serverMaintenance = true;
    Service<ProfileChecks>().CheckClientForRemoteControl();
    // Asks for the map itself. The root state is entered, but its event must not be raised while
    // the dialog stands.
    WorldMapRootState::OpenSubState(WorldMapRootState::WorldMapSubState::None);
    Run(1);
    CHECK(entries == 0);                               // or adverts and waiting signs would come over the dialog
    CHECK(States::IsCurrent<WorldMapRootState>());
    CHECK(IsOpen("UIModalWindowContext"));
    // These parameters are static and would otherwise keep the maintenance on for later tests.
    GlobalParams::current.remoteControl = {};
}

TEST_CASE_FIXTURE(Traveller, "stages become points, and points spread over the line")
{
    std::vector<StageMetaVask> stages;
    for (const int bossId : {0, 0, 3, 3, 3, -1, 3, 4})
        stages.push_back({.bossId = bossId});
    // The pointers are taken in a second loop, once the vector is full, because it may move its
    // elements while it grows.
    UIChapter::Stages row;
    for (const StageMetaVask& stage : stages)
        row.push_back(&stage);
    std::vector<size_t> sizes;
    for (const UIChapter::Stages& point : UIChapter::GetChapterPoints(row))
        sizes.push_back(point.size());
    // Neighbours with the same boss share a point, here the three stages with 3. Those with 0 stay
    // single, and the 3 after the -1 begins a new point.
    CHECK(sizes == std::vector<size_t>{1, 1, 3, 1, 1, 1});

    // Four points on 12 places stand 4 apart, and the last is held at 11, the highest index. A
    // single point goes to the end.
    CHECK(UIChapter::SpreadOnLine(4, 12) == std::vector{0, 4, 8, 11});
    CHECK(UIChapter::SpreadOnLine(1, 12) == std::vector{11});
    CHECK(UIChapter::SpreadOnLine(0, 12).empty());
    CHECK(errors == 0);
    // More points than places: the surplus ones pile up on the last place, and that counts as one
    // error.
    CHECK(UIChapter::SpreadOnLine(5, 3) == std::vector{0, 1, 2, 2, 2});
    CHECK(errors == 1);
}

TEST_CASE_FIXTURE(Traveller, "a boss's point opens his first stage that is not won, else the last")
{
    WinSampleStages(3);
    Press("story");
    UIRacePoint& point = *Shown("stage500001")->Get<UIRacePoint>();
    // Three stages are won. Of 3, 4, 5 the point opens 4 and has one mark; of 1, 2 both are won,
    // so it opens the last; 5, 6 are still locked, and there too it opens the last.
    const struct { std::vector<int> orders; UIRacePoint::State state; int opens; size_t marks; } cases[] = {
        {{3, 4, 5}, UIRacePoint::State::Current, 4, 1},
        {{1, 2}, UIRacePoint::State::Completed, 2, 2},
        {{5, 6}, UIRacePoint::State::Locked, 6, 0},
    };
    // The table is read-only, so copies take the boss. A deque leaves its elements in place when
    // it grows at the end, which keeps the pointers in stages valid; a vector would not.
    std::deque<StageMetaVask> copies;
    for (const auto& c : cases)
    {
        UIChapter::Stages stages;
        for (const int order : c.orders)
        {
            stages.push_back(&copies.emplace_back(Stage(500000 + order)));
            copies.back().bossId = 1;
        }
        point.Link(*point.object().GetInParents<UIChapter>(), stages, false);
        point.object().name = "bossPoint";
        CHECK(point.state() == c.state);
        CHECK(point.stage().order == c.opens);
        CHECK(FindWidgets("bossPoint/checkmark").size() == c.marks);
        CHECK(Words("bossPoint") == "Finn");
    }
}

TEST_CASE("a chapter's line follows from its seed alone, and stays in its band")
{
    const MapLineShape shape{.steps = 3, .maxPoint = {80, 10}, .nextStepFactor = 0.5f, .brokenFactor = 1};
    // The line must draw from a generator of its own, so the state of the shared one is compared
    // before and after.
    const Random::State shared = Random::GetState();
    const std::vector<Vector2> line = shape.SmoothLine(7);
    // Three steps of halving give 2^3 = 8 pieces and so 9 points, spaced 80 / 8 = 10 apart in x.
    REQUIRE(line.size() == 9);
    for (size_t i = 0; i < line.size(); ++i)
        CHECK((line[i].x == float(i * 10) && line[i].y >= 0 && line[i].y <= 10));
    CHECK(line == shape.SmoothLine(7));
    CHECK(line != shape.SmoothLine(8));
    CHECK(Random::GetState() == shared);

    // With a factor of 1, every step of the broken line goes up or down by the full height of 10.
    const std::vector<Vector2> zigzag = shape.BrokenLine(7, 5);
    for (size_t i = 1; i < zigzag.size(); ++i)
        CHECK(std::abs(zigzag[i].y - zigzag[i - 1].y) == 10);
}

TEST_CASE_FIXTURE(Traveller, "a race's card shows its state, and hears only the race that it shows")
{
    WinSampleStages(1);
    RaceChainTemplate& card = Make<RaceChainTemplate>("raceCard");
    // With one win, the first stage is completed, the second new and the third locked. The flag
    // takes the press from a completed stage but leaves its badge, and does nothing to a new one.
    const struct { int stageId; bool lockIsCompleted; std::string_view badge; bool isPressable; } cases[] = {
        {500001, false, "completedBadge", true}, {500001, true, "completedBadge", false},
        {500002, true, "newBadge", true},        {500003, false, "lockBadge", false},
    };
    for (const auto& c : cases)
    {
        card.LinkToStageMeta(std::make_shared<StageMetaWrapper>(Stage(c.stageId)), c.lockIsCompleted);
        // One card is linked again and again, so the badge of the previous row has to disappear as
        // well.
        for (const auto& other : cases)
            CHECK(bool(Shown(other.badge)) == (other.badge == c.badge));
        CHECK(card.Get<Button>()->interactable() == c.isPressable);
    }

    // Holds the first race alive after the card has turned to another, so that it can still raise
    // its event.
    const std::shared_ptr<StageMetaWrapper> race = card.linkedStageMeta();
    race->timeLeft = 3725;
    race->RefreshEvent.Raise();
    // 3725 seconds are 1 hour, 2 minutes and 5 seconds.
    CHECK(Words("timeLeft") == "01:02:05");
    card.LinkToStageMeta(std::make_shared<StageMetaWrapper>(Stage(500002)), false);
    // This race still has its time left. A card that went on listening to it would show that time
    // now.
    race->RefreshEvent.Raise();
    CHECK_FALSE(Shown("timeLeft"));
    CHECK(errors == 0);
}

TEST_CASE_FIXTURE(Traveller, "a rating is compared as its view asks")
{
    using View = RatingComparasionViewType;
    auto& view = Make<CarAndStageRatingComparisionView>("ratingComparison");
    view.object().name = "comparison";
    // The same two ratings, 36 against 900, go through each type. Only the full view weighs them
    // and finds the race very hard; the static one says easy all the same.
    const struct { View type; bool showsStage; const char* difficulty; } cases[] = {
        {View::Full, true, "Very hard"}, {View::OnlyRating, false, ""}, {View::StaticEasy, false, "Easy"}, {View::None, false, ""}};
    for (const auto& c : cases)
    {
        view.Link(36, 900, c.type);
        CHECK(Says("comparison", "900") == c.showsStage);
        CHECK(Words("comparison/difficultyBadge") == c.difficulty);
    }
    // A pursuit is won in any car.
    CHECK(StageMetaWrapper(Stage(500009)).ratingComparasionViewType() == View::StaticNormal);
    CHECK(StageMetaWrapper(Stage(500011)).ratingComparasionViewType() == View::Full);
}

TEST_CASE_FIXTURE(Traveller, "the shows on badges end where they should, however they are cut short")
{
    BossAnimation& boss = Make<BossAnimation>("crossedBoss");
    // Skipped at an early and at a late moment, and the third time left to end by itself. The
    // cross must end opaque and the icon tinted in all three runs, though each starts from the end
    // of the one before.
    for (const float seconds : {0.3f, 0.9f, 1.5f})
    {
        boss.Animate(1, 5000);
        Run(seconds);
        if (seconds < 1.2f)
            boss.Skip(1);
        Run(0.1f);
        CHECK(Shown("bossCross")->Get<Image>()->color().a == 1);
        CHECK(Shown("bossIcon")->Get<Image>()->color().r == doctest::Approx(BossAnimation::CrossedBossColor.r));
    }

    ChevronAnimation& chevrons = Make<ChevronAnimation>("chevrons");
    chevrons.Animate(1, 0);
    // Waits until the chevrons are well on their way, so that the release comes in mid-movement.
    REQUIRE(RunUntil([&] { return RectOf(chevrons).anchoredPosition().y > 5; }, 2));
    chevrons.Release();
    // They must be back at 0 at once and stay there for four seconds, or the condition would come
    // true.
    CHECK_FALSE(RunUntil([&] { return RectOf(chevrons).anchoredPosition().y != 0; }, 4));

    RaceTypeBadgeAnimator& badge = Make<RaceTypeBadgeAnimator>("raceTypeBadge");
    badge.Animate();
    Run(2);
    // The badge first stands in its place, and a little later has moved to the left by its own
    // width.
    CHECK(RectOf(badge).anchoredPosition().x == doctest::Approx(0));
    Run(1.2f);
    CHECK(RectOf(badge).anchoredPosition().x == doctest::Approx(-RectOf(badge).size().x));
    CHECK(errors == 0);
}
