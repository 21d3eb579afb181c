// A server may answer whatever can be read: any number, name or state, texts and lists as long as they may be. Who meets such
// answers in the league and in events, and presses whatever there is, must find his way home, with all that he had.
#include "campaign/screens/MapSamples.h"
#include "economy/Visitor.h"
#include "flow/GameUI.h"
#include "foundation/RecordJson.h"
#include "playtester/Widgets.h"
#include "race/Race.h"
#include "race/RaceManager.h"
#include <cstdlib>
#include <random>
#include <set>

namespace
{
// Changes answers in place and keeps a log of it for the message of a failed check. All its
// choices come from one generator, so that a seed can be tried again.
struct WildWords
{
    using Json = Visitor::Json;

    std::mt19937 chance;
    std::string changes;

    // Numbers, texts and flags keep their type and change only in value. A filled list grows, and
    // whatever remains, such as an object or an empty list, becomes null.
    Json Other(const Json& value)
    {
        static const Json numbers[] = {0, -1, 1, 7, 1000, 2147483647, -2147483648, 9223372036854775807, 1e30, 1e308};
        static const Json texts[] = {"", "0", "-1", "NaN", "null", "800001", "{0}<b>", "../x", "ON", "ENDED", "STARTED", "COMPLETED", "DAY",
                                     "EVENT", "SL_ENTER", "car_drawing_6", "container_12", std::string(19'990, 'W')};
        if (value.is_array() && !value.empty())
        {
            Json longer = value;
            // Adds 0 to 39 copies of one element, so a list of 3 may come out with 42.
            longer.insert(longer.end(), chance() % 40, value[chance() % value.size()]);
            return longer;
        }
        return value.is_number() ? numbers[chance() % std::size(numbers)] : value.is_string() ? texts[chance() % std::size(texts)] :
               value.is_boolean() ? Json(!value.get<bool>()) : Json();
    }

    // Goes down first and changes its own level afterwards, so one answer can be spoiled at
    // several depths. A level changes at most one direct child, in one case of three.
    void Spoil(Json& part, const std::string& path)
    {
        for (auto& [key, child] : part.items())
            if (child.is_structured() && !child.empty())
                Spoil(child, path + "/" + key);
        if (part.empty() || chance() % 3 > 0)
            return;
        const auto child = std::next(part.begin(), ptrdiff_t(chance() % part.size()));
        *child = Other(*child);
        // Only objects have keys to ask for; an iterator of a list would throw. The value is cut
        // to 60 characters, since some texts have 19990.
        changes += fmt::format("{}/{} = {:.60}\n", path, part.is_object() ? child.key() : "", child->dump());
    }

    void Garble(std::string& answer)
    {
        Json words = Json::parse(answer, nullptr, false);
        // The answer with the login token is spared, for without a login the player would meet
        // none of the others.
        if (!words.is_object() || !words.contains("d") || !words["d"].is_structured() || words["d"].contains("svLoginToken"))
            return;
        changes += "--\n";
        Spoil(words["d"], "");
        answer = words.dump();
    }
};

struct Wanderer : Visitor
{
    // Apart from the server's generator, so that the number of answers does not shift the choice
    // of presses.
    std::mt19937 chance;

    void PressAnything()
    {
        // A lock that outlasts this wait fails the test here, where the place is still known, as
        // no press could get past it.
        REQUIRE_MESSAGE(RunUntil([] { return !GameUI::IsLocked(); }, 100), "a lock stays in ", Whereabouts());
        // With nothing to press, and in one case of four besides, he tries to go back. The test
        // for an empty list comes first, as it also guards the remainder below.
        const std::vector<SceneObject*> controls = PressableControls();
        if (controls.empty() || chance() % 4 == 0)
            Type("escape");
        else
            TryPress(*controls[chance() % controls.size()]);
        Run(0.8f);
        // Half the time a race is ended at once, so that the few steps are not all spent in
        // driving.
        if (RaceGameCtx::instance && chance() % 2)
            RaceGameCtx::instance->raceManager->EndRace();
    }

    void GoHome()
    {
        // The way home is found by the same random presses, not by a known path. It ends as soon
        // as the door can be pressed, and 300 vain tries count as being stuck.
        for (int tries = 0; tries < 300 && !CanBePressed("multiplayer"); ++tries)
            PressAnything();
        REQUIRE_MESSAGE(CanBePressed("multiplayer"), "no way home from ", Whereabouts());
    }
};
}

TEST_CASE("whatever a server answers in the league and in events, the player comes home with all he had")
{
    const char* visits = std::getenv("VISITS");        // for a longer look, as in WildTables.cpp
    for (uint32_t seed = 1; seed <= uint32_t(visits ? std::atoi(visits) : 6); ++seed)
    {
        WildWords server{.chance = std::mt19937(seed)};
        Wanderer player;
        player.chance.seed(seed);
        WinSampleStages(45);
        Customer::Give("car_drawing_6", 3);
        // Restarted before the count, so that the figures to compare with are those that come back
        // from the save.
        player.Restart();
        player.Run(1);
        const std::map<std::string, int64_t> before = Wealth();
        player.network.forge = [&server](std::string& answer) { server.Garble(answer); };
        // Each door comes twice, so that the second visit also meets what the first one left
        // behind.
        for (const char* door : {"multiplayer", "timedEvent", "multiplayer", "timedEvent"})
        {
            // The message is put together only when a check fails, and so holds all changes up to
            // that moment.
            INFO("seed ", seed, "\n", server.changes);
            player.GoHome();
            player.TryPress(door);
            player.Run(1);
            for (int i = 0; i < 12; ++i)
                player.PressAnything();
        }
        INFO("seed ", seed, "\n", server.changes);
        player.GoHome();
        // The lies end before the restart, so that what is counted afterwards comes from the save
        // and from true answers.
        player.network.forge = {};
        player.Restart();
        player.Run(1);
        size_t bytes = 0;                              // of what would come along to other servers
        // The cast to void gives the address of the whole object, which is what the type found by
        // typeid describes. The league's and the event's records are left out; in the others,
        // eight texts of 19990 letters would already pass the limit.
        for (const auto& [name, record] : Service<SaveDataProxy>().saveDataManager->GetSaveData())
            if (name != "SaveData.MultiplayerSaveData" && name != "SaveData.TimedEventSaveData")
                bytes += JSON::Write(dynamic_cast<const void*>(record.get()), *FindType(typeid(*record))).size();
        CHECK(bytes < 150'000);
        const std::map<std::string, int64_t> after = Wealth();
        // Random presses may spend these, so they may shrink. Every other figure must be at least
        // what it was, and a name that has vanished makes at() throw.
        const std::set<std::string> hisToSpend = {"coins", "gold", "fuel", "offers", "booster_rpm", "container_12"};
        for (const auto& [name, figure] : before)
        {
            INFO(name);
            CHECK((after.at(name) >= figure || hisToSpend.contains(name)));
        }
    }
}
