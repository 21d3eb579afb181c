/*
 * Tests the developers' screen for starting a race: which file names it offers for a pattern, and
 * that its choice outlives a restart.
 */
#include "devtools/spare/DevScreens.h"
#include "flow/ContextOwner.h"
#include "flow/Game.h"
#include "support/Folder.h"
#include <doctest/doctest.h>
#include <fstream>

TEST_CASE("files of levels by pattern")
{
    const TemporaryFolder folder;
    for (const char* name : {"Stage 1-2.xml", "Stage 1-3.json", "Duel.xml", "notes"})
        std::ofstream(folder / name) << "x";
    // What the star stands for is kept and the rest of the pattern is cut off, so "*2.xml" leaves
    // "Stage 1-". A bar separates several patterns.
    const std::pair<const char*, std::set<std::string>> cases[] = {
        {"*.xml", {"Stage 1-2", "Duel"}}, {"*.xml|*.json", {"Stage 1-2", "Duel", "Stage 1-3"}}, {"*2.xml", {"Stage 1-"}},
        {"*", {"Stage 1-2.xml", "Stage 1-3.json", "Duel.xml", "notes"}},
    };
    for (const auto& [pattern, found] : cases)
    {
        CAPTURE(pattern);
        const std::vector<std::string> names = UICheatStartStagePanelContext::GetFileNames(folder.path, pattern);
        CHECK(std::set(names.begin(), names.end()) == found);
    }
}

TEST_CASE_FIXTURE(Game, "a developer's choice of race is kept")
{
    const auto open = [] { ContextOwner::current()->Push<UICheatStartStagePanelContext>(); };
    open();
    Shown("chain")->Get<Dropdown>()->SetValue(1);
    const std::string chain = Words("chain");
    // The choice is kept even when the screen is left by cancel.
    Press("cancel");
    Restart();
    open();
    CHECK(Words("chain") == chain);
    CHECK(errors == 0);
}
