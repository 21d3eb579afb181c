/*
 * Checks that the message offers neither a cross nor a cancel button, and that enter confirms it.
 */
#include "flow/Game.h"
#include "raceui/spare/RandomRaceResetMessage.h"

TEST_CASE_FIXTURE(Game, "the word about new random races has one button")
{
    bool confirmed = false;
    RandomRaceResetMessage::Show(nullptr, [&] { confirmed = true; });
    // The inner parentheses are needed, as doctest cannot take an || apart inside a check.
    CHECK_FALSE((Shown("cross") || Shown("cancel")));
    Type("enter");
    CHECK(confirmed);
}
