/*
 * Plays the first chapter to its end through a callback that Career calls along the way. At each
 * new place the callback restarts the game and compares stages, cars and money with what they
 * were, so progress that isn't saved shows up where it was lost.
 */
#include "flow/Game.h"
#include "campaign/model/CampaignModel.h"
#include "core/Service.h"
#include "economy/Economy.h"
#include "economy/player/PlayerManager.h"
#include "playtester/Career.h"
#include "playtester/Widgets.h"

TEST_CASE("the first chapter is won by keys alone and by gamepad alone, with a restart wherever something new comes up")
{
    MenuDevice device = MenuDevice::Keys;
    SUBCASE("keys") {}
    SUBCASE("gamepad") { device = MenuDevice::Gamepad; }

    Game game;
    Career career(game, 7);
    career.device = device;
    const auto progress = [] { return std::pair(ChapterManager::Story().CalcCampaignProgress().completed, Economy::ownedCarsCount()); };
    const auto money = [] { return std::pair(Economy::totalSoft(), Economy::totalHard()); };
    std::set<std::string> places;
    career.onHisWay = [&]
    {
        // Wins are rounded down to fives, 13 to 10, so a screen is tried again as the game goes
        // on, but not after each race.
        const std::string place = fmt::format("{}, after {} wins", Whereabouts(), progress().first / 5 * 5);
        if (!places.insert(place).second)
            return;
        CAPTURE(place);
        const auto progressBefore = progress();
        const auto moneyBefore = money();
        game.Restart();
        CHECK(progress() == progressBefore);
        if (!game.IsOpen("UIRewardContext"))           // one that was waiting its turn pays as it opens
            CHECK(money() == moneyBefore);
    };
    career.Play(1);

    // Guards the test itself: without visits the callback would have checked nothing.
    CHECK(places.size() > 10);
    CHECK(ChapterManager::Story().GetFirstAvaliableStage()->id() == 500101);
    CHECK(game.errors == 0);
}
