// A server's tuning may say anything that the checks of downloaded content let through. The game must still start, and a race too.
#include "data/tuning/GlobalParams.h"
#include "data/updates/ContentChecks.h"
#include "economy/Customer.h"
#include "engine/Describe.h"
#include "raceui/RaceStates.h"
#include <random>

namespace
{
void MakeWild(void* value, const Type& type, std::mt19937& chance)
{
    constexpr double others[] = {-1'000'000, -1000, -1, 0, 0.001, 1, 1000, 1'000'000, 1'000'000'000};
    const double other = others[chance() % std::size(others)];
    const bool isMeant = chance() % 25 == 0;
    if (type.kind == Kind::Record)
        for (const Field* field = type.fields; field < type.fields + type.count; ++field)
        {
            if (field->toBase)
                MakeWild(field->toBase(value), *field->type, chance);
            else if (!field->property)
                MakeWild(static_cast<char*>(value) + field->offset, *field->type, chance);
        }
    else if (isMeant && type.kind == Kind::Float)
        *static_cast<float*>(value) = float(other);
    else if (isMeant && type.kind == Kind::Int)
        *static_cast<int*>(value) = int(other);
    else if (isMeant && type.kind == Kind::Bool)
        *static_cast<bool*>(value) = !*static_cast<bool*>(value);
}

void MakeTuningWild(std::mt19937& chance)
{
    const GlobalParams before = GlobalParams::current;
    for (int tries = 0; tries < 1000; ++tries)
    {
        MakeWild(&GlobalParams::current, *TypeOf<GlobalParams>(), chance);
        GlobalParams::current.remoteControl = before.remoteControl;    // a server may be closed
        if (!FaultOf(GlobalParams::current))
            return;
        GlobalParams::current = before;
    }
    FAIL("no wild tuning passes the checks");
}
}

TEST_CASE("whatever a server's tuning says, the game starts, and races do")
{
    for (const uint32_t seed : {1, 2, 3, 4, 5, 6, 7, 8})
    {
        INFO("seed ", seed);
        std::mt19937 chance(seed);
        Customer player({.editTables = [&chance] { MakeTuningWild(chance); }});
        player.Run(3);
        for (int i = 0; i < 20 && !player.TryPress("story").empty(); ++i, player.Run(0.6f))
            if (!player.TryPress("ok").empty())
                player.Type("escape");
        CHECK(player.IsOpen("StoryState"));
        player.Run(1);
        player.ChooseStage();
        player.Run(1);
        player.TryPress("start");                      // by some tuning it costs more fuel than he has
        player.RunUntil<RacePlayState>(20);
        player.Run(10);
    }
}
