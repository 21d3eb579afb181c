// A server may write any number into its tables and tuning that their checks let through. Players early and late in the story
// look in there and do what one does; at home again each must have all that he had.
#include "campaign/Campaign.h"
#include "campaign/model/CampaignModel.h"
#include "campaign/screens/MapSamples.h"
#include "data/BuiltIn.h"
#include "data/tuning/GlobalParams.h"
#include "data/updates/ContentChecks.h"
#include "economy/RewardManager.h"
#include "economy/Visitor.h"
#include "economy/WildTuning.h"
#include "economy/items/ContainerUtils.h"
#include "economy/player/ExperienceSaveData.h"
#include "economy/upgrades/UpgradePurchase.h"
#include "engine/PlainJson.h"
#include "race/Race.h"
#include "race/RaceScores.h"
#include <cstdlib>
#include <random>

namespace
{
// Puts spoiled tables and tuning as files where the visited server's content is read from. Only
// what passes the same checks is written, so that the test is about numbers the game has agreed
// to.
struct WildServer
{
    std::mt19937 chance;
    std::string changes, tuning;

    // One field, in all rows that have it or in a single one. It is served if the checks let it pass.
    void SpoilTable(ISchema& table)
    {
        static const Visitor::Json others[] = {0, -1, 1, 2, 0.001, 7, 60, 1000, 1'000'000, 1'000'000'000, 2147483647, -2147483648, 1e30, "nan"};
        Visitor::Json rows;
        // The rows go through text into one JSON list, where a field can be changed by its path,
        // whatever the type of the table.
        for (int i = 0; i < table.Count(); ++i)
        {
            std::string row;
            WritePlainJson(row, table.At(i), table.RecordType());
            rows.push_back(Visitor::Json::parse(row));
        }
        std::vector<std::string> numbers;
        const Visitor::Json& sample = rows[chance() % rows.size()];
        // Flattened, {"a": [5, {"b": 7}]} has the paths "/a/0" and "/a/1/b", so numbers at any
        // depth can be picked.
        const Visitor::Json flat = sample.flatten();
        for (const auto& [path, value] : flat.items())
            if (value.is_number())
                numbers.push_back(path);
        if (numbers.empty())
            return;
        const Visitor::Json::json_pointer path(numbers[chance() % numbers.size()]);
        const Visitor::Json& other = others[chance() % std::size(others)];
        // The row count itself stands for all rows. Of 10 rows, 10 means each of them and 4 means
        // row 4 alone.
        const size_t only = chance() % 2 ? rows.size() : chance() % rows.size();
        // The path comes from a sample row, and others may lack it. Asking first keeps the
        // assignment from adding the field to them.
        for (size_t i = 0; i < rows.size(); ++i)
            if ((only == rows.size() || i == only) && rows[i].contains(path))
                rows[i][path] = other;
        const size_t one = chance() % rows.size(), another = chance() % rows.size();
        const bool tradesIds = chance() % 4 == 0 && rows[one].contains("m_id");        // a cheap thing under the id of a dear one
        if (tradesIds)
            std::swap(rows[one]["m_id"], rows[another]["m_id"]);
        const std::string text = Visitor::Json{{"m_database", rows}}.dump(), name(table.RecordType().name);
        std::string error;
        // The table in memory has to be overwritten before it can be checked as a whole, because a
        // fault may lie between rows. What fails either step is neither written nor logged.
        if (table.Overwrite(text, error) && !FaultOf(table))
        {
            REQUIRE(WriteFileWhole(Visitor::content() / "Database" / (name + ".json"), text));
            changes += fmt::format("{}{} = {}{}{}\n", name, path.to_string(), other.dump(), only < rows.size() ? fmt::format(" in row {}", only) : "",
                                   tradesIds ? fmt::format(", rows {} and {} trade ids", one, another) : "");
        }
        // Put back in both cases, so the running game keeps its own rows. Changes to one table do
        // not add up either: each turn starts from the built-in rows.
        ReadBuiltIn(table);
    }

    void Serve()
    {
        for (int i = 0; i < 12; ++i)
            SpoilTable(*AllTables()[chance() % AllTables().size()]);
        // A copy, so that this game's tuning stays as it is. The accepted changes gather in it,
        // and each next one is checked together with those before.
        GlobalParams params = GlobalParams::instance();
        for (int i = 0; i < 12; ++i)
            tuning += SpoilTuning(params, chance);
        changes += tuning;
        // Each accepted change is one line with its own group, and refused ones are empty, so a
        // common root is all that is needed.
        REQUIRE(WriteFileWhole(Visitor::content() / "Common/GlobalParams.xml", "<GlobalParams>" + tuning + "</GlobalParams>"));
    }
};

// Does what a player would do on the visited server, mostly by calling the game's own methods, so
// that many kinds of reward and price are met in a short time.
struct Tourist : Visitor
{
    void RideDuels()
    {
        // A win, a loss and another win, each with a difficulty drawn anew. No race is driven: the
        // reward follows the start at once. Where the tables allow no duel, the turn is skipped.
        for (const bool isWin : {true, false, true})
        {
            FreeRideManager::RandomizeDifficultyMeta();
            if (!FreeRideManager::IsDuelPossible())
                continue;
            FreeRideManager::StartDuel();
            FreeRideManager::GiveReward(isWin);
        }
    }

    // Pays a story race without driving it. The race and its reward have to be set before the
    // scores are added up, and with no stage available there is nothing to do.
    void Race(bool isWin)
    {
        const StageMetaVask* stage = ChapterManager::Story().GetFirstAvaliableStage();
        if (!stage)
            return;
        RaceContextData::RememberRace(*stage, CampaignsIds::STORY, RaceType::Race);
        RewardManager::SetRaceReward(*stage);
        RaceScores scores;
        scores.raceSummary = std::make_shared<RaceSummary>(RaceSummary{.isCompletionSuccessful = isWin, .timeSpent = 60, .finishRank = isWin ? 1 : 4});
        scores.stat = {.comboRewardStat = {{1, 3}, {2, 1}}, .driftSeconds = 4, .usedNitroPoints = 200};
        scores.AddDropBonusesAndUnlockStagesIfPossible();
    }

    // Buys the first part that nothing speaks against and stops there. With wild prices there may
    // be none, and then he buys nothing.
    void BuyPart()
    {
        const int car = CarServiceManager::GetBestOwnedCarId();
        for (const UpgradeName kind : availableUpgradeNames)
            if (CheckBuyUpgrade(car, kind) == UpgradeRefusal::None)
            {
                BuyUpgrade(car, kind);
                return;
            }
    }

    void RiseOneLevel()
    {
        PlayerManager& self = Service<PlayerManager>();
        // Wild tables may ask for less than he already has. With 500 required and 620 gained the
        // difference would be -120, and the limit makes it 0, so that no experience is taken away.
        self.AddExperience(std::max(0, int(self.GetRequiredExperience()) - self.GetCurrentExperience()));
        CloseRewards();
    }

    void GiveUpRace()
    {
        EnterPast("story");
        ChooseStage();
        Run(1);
        TryPress("start");
        // Tables may make the start impossible, for instance by its price. Then there is no race
        // to give up.
        if (!RunUntil<RacePlayState>(20))
            return;
        Run(5);
        Type("escape");
        TryPress("exit");
        Run(2);
    }

    // From the map. Whatever stands before the door, he clicks away.
    void EnterPast(const char* door)
    {
        // TryPress answers with an empty text when the press went through. Until the door gives
        // way he presses "ok", or escape where there is none, up to 20 times.
        for (int tries = 0; tries < 20 && !TryPress(door).empty(); ++tries, Run(0.6f))
            if (!TryPress("ok").empty())
                Type("escape");
        Run(1);
    }
};
}

TEST_CASE("whatever numbers a server's tables have, who looks in there comes home with all he had")
{
    const char* visits = std::getenv("VISITS");        // for a longer look: VISITS=300 build/release/tests_economy --test-case='whatever numbers*'
    for (uint32_t seed = 1; seed <= uint32_t(visits ? std::atoi(visits) : 6); ++seed)
    {
        WildServer server{.chance = std::mt19937(seed)};
        Tourist player;
        // Seed 1 has won 20 stages, seed 2 has 60 and seed 3 has 3, and so on in turn.
        WinSampleStages(std::array{3, 20, 60}[seed % 3]);
        MoneyManager::main().SetSoft(300'000);
        MoneyManager::main().SetHard(300);
        for (const char* item : {"booster_rpm", "car_drawing_6", "container_12"})
            Customer::Give(item, 3);
        player.Run(1);
        // Counted while the built-in tables still hold, as it is again at the end. Both counts go
        // by the same numbers.
        const std::map<std::string, int64_t> before = Wealth();
        player.Restart(0, [&] { server.Serve(); });
        INFO("seed ", seed, "\n", server.changes);
        player.Run(2);
        player.RideDuels();
        player.Race(false);
        player.Race(true);
        player.RiseOneLevel();
        player.BuyPart();
        ContainerUtils::Open("container_12", 1);
        player.GiveUpRace();
        // A day passes on the visited server, so that whatever runs by the clock comes due under
        // its numbers.
        player.Later(86400);
        player.Run(2);
        // Without the content the next start goes back to the built-in tables. It also leaves
        // nothing for the next seed to find.
        std::filesystem::remove_all(Visitor::content());
        player.Restart();
        player.Run(3);
        const std::map<std::string, int64_t> after = Wealth();
        for (const auto& [name, figure] : before)
        {
            INFO(name);
            // No exception is made for what was spent: a part was bought and a container opened
            // over there, and still no figure may be lower at home.
            CHECK(after.at(name) >= figure);
        }
    }
}
