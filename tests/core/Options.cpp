/*
 * Feeds argument lists to ReadOptions and checks what comes out: the parsed values, the seed of a
 * run, whether the player's own profile is used, and the error text of a refused line. The
 * accepted cases unwrap the result with value(), which throws when there is none, so an unexpected
 * refusal fails the test. The last test compares the parser's source with the help text.
 */
#include "app/ProgramOptions.h"
#include "engine/Random.h"
#include "engine/Resources.h"
#include <doctest/doctest.h>
#include <regex>

TEST_CASE("chance is another at each start, unless the run is to repeat")
{
    const struct { std::vector<std::string> arguments; bool repeats; } cases[] = {
        {{}, false},
        {{"--stage", "500001"}, false},
        {{"--seed", "7"}, true},
        {{"--stage", "500001", "--headless"}, true},
    };
    for (const auto& c : cases)
    {
        CAPTURE(c.arguments.size());
        std::string error;
        const ProgramOptions options = ReadOptions(c.arguments, error).value();
        const auto draw = [&options]
        {
            Random::StartRun(options.SeedOfRun());
            return std::pair(Random::GetState(), Random::NewSeed());
        };
        // Each draw starts a run anew, so two draws agree just when SeedOfRun gives the same seed
        // twice.
        CHECK((draw() == draw()) == c.repeats);
    }
}

TEST_CASE("only the whole game plays on the player's own profile")
{
    const struct { std::vector<std::string> arguments; bool isForPlayer; } cases[] = {
        {{}, true}, {{"--seed", "7"}, true}, {{"--stage", "500001"}, false}, {{"--autopilot"}, false}, {{"--offscreen"}, false},
    };
    for (const auto& c : cases)
    {
        CAPTURE(c.arguments);
        std::string error;
        CHECK(ReadOptions(c.arguments, error).value().IsForPlayer() == c.isForPlayer);
    }
}

TEST_CASE("the command line")
{
    std::string error;
    const auto options = ReadOptions({"--stage", "500001", "--seed", "7", "--autopilot", "--offscreen", "--size", "800x600", "--picture",
                                      "12.5:a.png", "--picture", "3:b.png", "--seconds", "60"}, error);
    REQUIRE(options);
    CHECK(options->stage == 500001);
    CHECK(options->window.width == 800);
    CHECK(options->pictures.size() == 2);
    CHECK(options->pictures[0].time == 12.5f);
    CHECK(options->HasStepClock());

    const std::vector<std::string> wrong[] = {
        {"--stage"}, {"--stage", "seven"}, {"--size", "800"}, {"--size", "1x1"}, {"--picture", "3:"}, {"--seconds", "-1"}, {"-v"},
        {"--headless", "--picture", "3:a.png"},
    };
    for (const auto& arguments : wrong)
    {
        INFO(arguments.front());
        // Cleared so that each refused line has to bring its own message.
        error.clear();
        CHECK_FALSE(ReadOptions(arguments, error));
        CHECK_FALSE(error.empty());
    }
}

TEST_CASE("--help lists every option")
{
    const std::string source = ReadFile(GetFolders().content / "../src/app/ProgramOptions.cpp").value(), help = programHelp;
    // Finds entries such as {"--seed" in the source, so an option added there without a line in
    // the help fails here.
    static const std::regex option("\\{\"(--\\w+)\"");
    // The help option itself need not be listed.
    for (std::sregex_iterator found(source.begin(), source.end(), option), end; found != end; ++found)
        CHECK_MESSAGE((help.find((*found)[1]) != help.npos || (*found)[1] == "--help"), "programHelp lacks ", (*found)[1].str());
}
