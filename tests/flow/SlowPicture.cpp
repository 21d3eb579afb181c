/*
 * Slows a race down by moving the clock 0.03 s before each step, and checks when the saved quality
 * level drops: not in a pause, by one in play, and not once a level has been set by hand.
 */
#include "app/SlowPictureHelp.h"
#include "flow/Game.h"
#include "raceui/RaceStates.h"
#include "render/QualityManager.h"

TEST_CASE("who sees a slow race gets the quality level below, unless he has chosen his own")
{
    Game game({.display = Display::EveryFrame, .width = 160, .height = 90, .autopilot = true, .stage = 500001, .seed = 7});
    const auto driveAt20Frames = [&game]
    {
        for (int i = 0; i < 200; ++i)
        {
            game.clocks.Advance(0.03);
            game.Step();
        }
    };
    const int detected = QualityManager::GetAutodetectedLevel();
    NewObject("help").Add<SlowPictureHelp>();
    REQUIRE(game.RunUntil<RacePlayState>(20));
    game.Run(7);
    CHECK(QualityManager::GetCurrentSavedLevel() == detected);
    game.Type("escape");
    REQUIRE(Driver::IsOpen("UIInGameMenuWindowContext"));
    driveAt20Frames();                                 // a pause is drawn as seldom as it likes
    CHECK(QualityManager::GetCurrentSavedLevel() == detected);
    game.Type("escape");
    game.Run(0.5f);
    driveAt20Frames();
    // A higher number is a lower quality, so the level below is detected + 1.
    CHECK(QualityManager::GetCurrentSavedLevel() == detected + 1);
    CHECK(QualityManager::IsCurrentLevelAutoDetected());

    // Goes back to the detected level, now as a choice, which the same slow drive may not change.
    QualityManager::SetQualitySettingsLevel(detected, true, false);
    driveAt20Frames();
    CHECK(QualityManager::GetCurrentSavedLevel() == detected);
}
