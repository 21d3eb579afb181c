// A server's tuning may say anything that the checks of downloaded content let through. The game must still start, and a race too.
#include "economy/WildTuning.h"
#include "data/tuning/GlobalParams.h"
#include "data/updates/ContentChecks.h"
#include "economy/Customer.h"
#include "engine/Describe.h"
#include "raceui/RaceStates.h"
#include <fmt/format.h>

// Finds its value through the type descriptions, in three steps from part to group to field, so a
// new field is covered without a change here.
std::string SpoilTuning(GlobalParams& params, std::mt19937& chance)
{
    constexpr double others[] = {-1'000'000, -1, 0, 0.001, 1, 2, 10, 60, 1000, 1'000'000, 1'000'000'000};
    const double other = others[chance() % std::size(others)];
    const Type& type = *TypeOf<GlobalParams>();
    const Field& part = type.fields[chance() % type.count];
    const Field& group = part.type->fields[chance() % part.type->count];
    const Field& field = group.type->fields[chance() % group.type->count];
    GlobalParams changed = params;
    // The part is a base of GlobalParams, so the pointer is first moved to that base, and the two
    // offsets count from there. It points into the copy, so a refusal leaves params untouched.
    void* value = static_cast<char*>(part.toBase(&changed)) + group.offset + field.offset;
    std::string written = fmt::format("{:.3f}", other);
    // A whole number loses its fraction, so 0.001 is stored and written as 0. For floats, three
    // decimals are just enough to keep 0.001.
    if (field.type->kind == Kind::Int)
        written = std::to_string(*static_cast<int*>(value) = int(other));
    else if (field.type->kind == Kind::Float)
        *static_cast<float*>(value) = float(other);
    else if (bool* is = static_cast<bool*>(value); field.type->kind == Kind::Bool && group.name != "remoteControl")    // a server may be closed
        written = (*is = !*is) ? "true" : "false";
    else
        return "";
    // The whole set is checked and not the one value, since a value may be wrong only beside
    // another.
    if (FaultOf(changed))
        return "";
    params = changed;
    return fmt::format("<{0}><{1}>{2}</{1}></{0}>\n", group.name, field.name, written);
}

TEST_CASE("whatever a server's tuning says, the game starts, and races do")
{
    for (const uint32_t seed : {1, 2, 3, 4, 5, 6, 7, 8})
    {
        INFO("seed ", seed);
        std::mt19937 chance(seed);
        // Up to 60 accepted changes gather in the tuning that the game starts with. The generator
        // is declared before the player, whose callback holds a reference to it.
        Customer player({.editTables = [&chance]
        {
            for (int i = 0; i < 60; ++i)
                SpoilTuning(GlobalParams::current, chance);
        }});
        player.Run(3);
        for (int i = 0; i < 20 && !player.TryPress("story").empty(); ++i, player.Run(0.6f))
            if (!player.TryPress("ok").empty())
                player.Type("escape");
        CHECK(player.IsOpen("StoryState"));
        player.Run(1);
        player.ChooseStage();
        player.Run(1);
        player.TryPress("start");                      // by some tuning it costs more fuel than he has
        // Not required to succeed, for the start may rightly be refused. The run after it must go
        // well in either case.
        player.RunUntil<RacePlayState>(20);
        player.Run(10);
    }
}
