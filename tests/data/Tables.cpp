/*
 * Checks the game's real tables, tries the table code on small texts, and at last plays the story
 * through to see whether prices and rewards fit together. The loaded tables and the resource
 * folders are shared, so tests that query tables load them first, and a test that replaces tables
 * or folders puts them back. In the last test a Player prepares a car for each stage, takes the
 * reward, and carries coins, parts, drawings and level on to the next.
 */
#include "data/TableChecker.h"
#include "data/References.h"
#include "data/records/EconomyRecords.h"
#include "data/records/StoryRecords.h"
#include "data/records/TimedEventRecords.h"
#include "data/records/UpgradeRecords.h"
#include "data/rules/StageRules.h"
#include "engine/Resources.h"
#include "support/Folder.h"
#include <doctest/doctest.h>

static std::string Lines(const std::vector<std::string>& lines)
{
    std::string text;
    for (const std::string& line : lines)
        text += "\n" + line;
    return text;
}

TEST_CASE("the game's tables are whole")
{
    REQUIRE(LoadTables());
    CHECK_MESSAGE(FindUnreadValues().empty(), Lines(FindUnreadValues()));
    CHECK_MESSAGE(FindWrongColors().empty(), Lines(FindWrongColors()));
    for (const BrokenReference& broken : FindBrokenReferences())
        FAIL_CHECK(broken.text);
    for (const ISchema* table : AllTables())
        CHECK_MESSAGE(table->Count() > 0, table->RecordType().name);
    const std::vector<InventoryMetaVask>& items = BaseModel::QueryAll<InventoryMetaVask>();
    for (const ContainerMetaVask& container : BaseModel::QueryAll<ContainerMetaVask>())
        CHECK_MESSAGE(std::ranges::count(items, container.stringId, &InventoryMetaVask::stringId) == 1,
                      container.stringId, " needs a row in InventoryMetaVask");
}

TEST_CASE("the tables that scripts write are as their scripts write them")
{
    // The scripts write in here, so the tables in content stay as they are for the comparison.
    const TemporaryFolder made;
    for (const auto& script : std::filesystem::directory_iterator(GetFolders().content / "../tools/tables"))
    {
        if (script.path().extension() != ".py" || script.path().stem() == "tables")            // that one helps the others
            continue;
        const std::string log = (made / "log").string();
        // -B keeps Python from leaving bytecode caches beside the scripts. Errors go into the same
        // log, which becomes the message when a script fails.
        const std::string command = fmt::format("python3 -B '{}' '{}' >'{}' 2>&1", script.path().string(), made.path.string(), log);
        REQUIRE_MESSAGE(std::system(command.c_str()) == 0, ReadFile(log).value_or(""));
    }
    for (const auto& table : std::filesystem::directory_iterator(GetFolders().content / "DB"))
    {
        const std::string name = table.path().filename();
        const std::string text = table.is_regular_file() ? ReadFile(table.path()).value() : "";
        const std::optional<std::string> written = ReadFile(made / name);
        // A table passes when a script wrote just this text, or when none wrote it and its
        // beginning does not claim so. A table whose script is gone still has that beginning, and
        // fails.
        const bool isAsWritten = text == written || (!written && !text.starts_with("// Written by"));
        CHECK_MESSAGE(isAsWritten, name, " is not what its script writes: change the script's lists, and run it");
    }
}

TEST_CASE("the pictures that tables name are there, wherever pictures of their kind have been made")
{
    REQUIRE(LoadTables());
    const MissingPictures missing = FindMissingPictures();
    CHECK_MESSAGE(missing.single.empty(), "Draw these in content/, as an .svg:", Lines(missing.single));
    if (!missing.wholeKinds.empty())
        MESSAGE("No pictures yet in:", Lines(missing.wholeKinds));

    // Now with six backdrops and no more: the kind exists, so one that is missing must be named on
    // its own.
    const TemporaryFolder content;
    const Folders before = GetFolders();
    REQUIRE(WriteFileWhole(content / "Art/Backdrops/canada.jpg", ""));
    for (const std::string name : {"texas", "newyork", "russia", "australia", "texas2"})
        REQUIRE(WriteFileWhole(content / ("Art/Backdrops/" + name + ".png"), ""));
    // The REQUIREs stand above this line, since a failing one would end the test with the folders
    // still changed.
    SetFolders({.content = content.path, .made = content.path});
    CHECK(std::ranges::count(FindMissingPictures().single, "Art/Backdrops/paris") == 1);
    SetFolders(before);
}

TEST_CASE("every stage can be driven")
{
    REQUIRE(LoadTables());
    for (const StageMetaVask& stage : BaseModel::QueryAll<StageMetaVask>())
    {
        INFO(ToString(stage));
        CHECK(stage.bossId != 0);                          // -1 is none: others ask for just that
        CHECK(stage.hardcodedCarId != 0);
        // Holds both ways: a free ride must have no track length, and other stages must have one.
        CHECK(GetTrackLength(stage).has_value() == (stage.stageType != StageType::FreeRide));
        const bool isPaidByEvent = stage.raceChainId / 1000 == 7;
        CHECK((stage.stageType == StageType::FreeRide || isPaidByEvent || BaseModel::GetById<StageDropMetaVask>(stage.id())));
        // Both ends of a car's range count: a stage of rating 300 is served by a car for 250 to
        // 300.
        CHECK((stage.rivalsData.empty() || BaseModel::Get<RivalCarMetaVask>([&stage](const RivalCarMetaVask& car)
        {
            return car.minRating <= stage.requiredRating && stage.requiredRating <= car.maxRating;
        })));
    }
}

TEST_CASE("a reference that leads nowhere is named")
{
    REQUIRE(LoadTables());
    std::string error;
    // An id, an id inside a list, and a text deep inside a reward. Places in lists count from 0:
    // rivals[1] is the second, while the first exists and must not be named.
    const struct { ISchema& table; const char* text; const char* broken; } cases[] = {
        {TableOf<SpecialOfferMeta>(), R"({"m_database":[{"m_id":1,"shopItemId":4711}]})",
         "SpecialOfferMeta[0].shopItemId: there is no StoreItemMetaVask 4711"},
        {TableOf<ForceRivalsBehaviourModelMeta>(), R"({"m_database":[{"m_id":1,"rivals":[{"recordId":1},{"recordId":99}]}]})",
         "ForceRivalsBehaviourModelMeta[0].rivals[1]: there is no RivalsBehaviourModelMeta 99"},
        {TableOf<PlayerLevelUpDropMetaVask>(), R"({"m_database":[{"m_id":2,"dropReward":{"dropItems":{"items":[{"stringId":"gold_bar"}]}}}]})",
         "PlayerLevelUpDropMetaVask[0].dropReward.dropItems.items[0].stringId: there is no InventoryMetaVask 'gold_bar'"},
    };
    for (const auto& c : cases)
    {
        REQUIRE(c.table.Overwrite(c.text, error));
        const std::vector<BrokenReference> broken = FindBrokenReferences();
        REQUIRE(broken.size() == 1);
        CHECK(broken[0].text == c.broken);
        // Puts the replaced table back; otherwise the next case would find two broken references
        // where it asks for one.
        LoadTables();
    }
}

TEST_CASE("a downloaded table takes the place of the built-in one as a whole or not at all")
{
    BaseSchema<NitroSetupMeta> table;
    std::string error;
    // Rows with the same id are both kept, and a lookup finds the first.
    REQUIRE(table.Overwrite(R"({"nextItemId":9,"m_database":[{"m_id":7,"name":"first"},{"m_id":7,"name":"second"}]})", error));
    CHECK(table.GetElementById(7)->name == "first");

    // This text breaks off in its second row. Neither its first row nor its nextItemId of 20 may
    // be taken over.
    CHECK(!table.Overwrite(R"({"nextItemId":20,"m_database":[{"m_id":8},{"m_id":)", error));
    CHECK(!error.empty());
    CHECK(table.Count() == 2);

    BaseSchema<NitroSetupMeta> more;
    REQUIRE(more.Overwrite(R"({"m_database":[{"m_id":7,"name":"third"}]})", error));
    table.Add(more);                       // from the next free id, which the damaged text did not change
    CHECK(ToString(*table.GetElementById(9)) == "#9: third");

    REQUIRE(table.Overwrite(R"({"m_database":[{"m_id":7}]})", error));
    CHECK(ToString(table.GetItems().at(0)) == "#7: ");     // nothing shines through of the row that stood there
}

TEST_CASE("a small text makes no table that fills the memory")
{
    std::string text = R"({"m_database":[0)", error;
    // Makes 200,001 rows out of about 400 kilobytes, so the table has to be refused for its length
    // and not for its size as text.
    for (int i = 0; i < 200'000; ++i)
        text += ",0";                                      // two bytes for a whole stage
    BaseSchema<StageMetaVask> stages;
    CHECK(!stages.Overwrite(text + "]}", error));
    CHECK(error == "its lists are too long");
}

namespace
{
// Buys what the next race asks for, in the car that will also be good for the races after it.
struct Player
{
    int coins = 5000;
    int experience = 0;
    int level = 1;
    std::map<int, std::map<UpgradeName, int>> cars{{36, {}}};  // levels of their parts, by car
    std::map<int, int> drawings;                               // by car

    struct Plan
    {
        int cost = 0;
        std::map<UpgradeName, int> parts;
    };

    static int PartPrice(const PlayerCarMetaVask& car, const UpgradeMetaVask& part)
    {
        // Drops the fraction, then rounds up to a multiple of 50: 130 at a multiplier of 1.5 is
        // 195, and (195 + 49) / 50 * 50 gives 200. A price of exactly 150 stays 150.
        return (int(car.upgradePriceMultiplier * float(part.creditsCost)) + 49) / 50 * 50;
    }

    // Only plans, and buys nothing. The cost is what is still to be paid, so an owned car counts
    // as 0 and keeps its parts. Empty when the rating is out of reach with no further part to buy.
    std::optional<Plan> Reach(const PlayerCarMetaVask& car, int rating) const
    {
        const auto owned = cars.find(car.id());
        Plan plan{owned == cars.end() ? car.creditsCost : 0, owned == cars.end() ? std::map<UpgradeName, int>() : owned->second};
        const std::vector<UpgradeMetaVask>& allParts = BaseModel::QueryAll<UpgradeMetaVask>();
        int reached = car.baseRating;
        // Levels add up: a part at level 3 gives the ratings of its levels 1, 2 and 3. A part that
        // is not listed yet is entered at level 0.
        for (const UpgradeMetaVask& part : allParts)
            reached += part.upgradeLevel <= plan.parts[part.upgradeName] ? part.rating : 0;
        while (reached < rating)
        {
            const UpgradeMetaVask* best = nullptr;
            // Takes, among the next levels of the parts, the one with the least cost per point of
            // rating. Multiplying crosswise avoids a division: 300 coins for 10 points against 200
            // for 5 compares 300 * 5 with 200 * 10, and the first wins. Going step by step need
            // not give the cheapest total.
            for (const UpgradeMetaVask& part : allParts)
                if (part.upgradeLevel == plan.parts[part.upgradeName] + 1 &&
                    (!best || part.creditsCost * best->rating < best->creditsCost * part.rating))
                    best = &part;
            if (!best)
                return {};
            plan.cost += PartPrice(car, *best);
            plan.parts[best->upgradeName]++;
            reached += best->rating;
        }
        return plan;
    }

    // The car that is driven, or 0 when the money does not reach.
    int Prepare(int rating, int ratingLater)
    {
        // leastLater starts one above never, so a car that cannot reach the later rating may still
        // be chosen when nothing better can be paid.
        constexpr int never = 1 << 30;
        int chosen = 0, leastLater = never + 1;
        Plan best;
        for (const PlayerCarMetaVask& car : BaseModel::QueryAll<PlayerCarMetaVask>())
        {
            const bool isOffered = car.IsAvailableByExpLevel(level) && !car.IsHardCashOnly() && car.drawingsCount <= drawings[car.id()];
            const auto now = isOffered ? Reach(car, rating) : std::nullopt;
            const auto plan = Reach(car, ratingLater);
            const int later = plan ? plan->cost : never;
            // The cost now only has to fit the purse; the cost up to the later rating decides.
            // With 5000 coins, a car for 1000 now and 9000 later loses to one for 4000 now and
            // 6000 later.
            if (now && now->cost <= coins && later < leastLater)
            {
                chosen = car.id();
                leastLater = later;
                best = *now;
            }
        }
        // Nothing is paid when no car was found, so the caller may add coins and try again.
        if (chosen)
        {
            coins -= best.cost;
            cars[chosen] = best.parts;
        }
        return chosen;
    }

    void Take(const DropReward& reward)
    {
        coins += reward.dropCoins.amount;
        // The number after the last underscore is the car's id: car_drawing_36 counts for car 36.
        // Other items are ignored.
        for (const DropItem& item : reward.dropItems.items)
            if (item.stringId.starts_with("car_drawing_"))
                drawings[std::stoi(item.stringId.substr(item.stringId.rfind('_') + 1))] += item.count;
        experience += reward.dropExperience.amount;
        // One reward may lift the player by several levels. requiredExp is held against the
        // experience gathered since the start, which is not used up by a level.
        while (const PlayerLevelMetaVask* next = BaseModel::GetById<PlayerLevelMetaVask>(level + 1))
        {
            if (next->requiredExp > experience)
                break;
            // The level goes up first, so reaching level 2 pays the row with id 2. Only the coins
            // of that reward are counted.
            coins += BaseModel::GetById<PlayerLevelUpDropMetaVask>(++level)->dropReward.dropCoins.amount;
        }
    }
};
}

TEST_CASE("a player keeps up with the story by spending what it earns")
{
    REQUIRE(LoadTables());
    std::vector<const StageMetaVask*> story;
    // Ids are the chain times 100 plus the order, from 500001 on. The first gap ends a chain.
    for (const int chain : {5000, 5001, 5002, 5003, 5004, 5005, 5006})
        for (int order = 1; const StageMetaVask* stage = BaseModel::GetById<StageMetaVask>(chain * 100 + order); ++order)
            story.push_back(stage);
    REQUIRE(story.size() >= 70);

    Player player;
    std::string course;
    int lastCoins = 0, replays = 0;
    for (size_t i = 0; i < story.size(); ++i)
    {
        const StageMetaVask& stage = *story[i];
        INFO(stage.id());
        CHECK(stage.requiredRating >= story[i ? i - 1 : 0]->requiredRating);

        const int coins = player.coins;
        // Looks eight stages ahead, or at the last stage when fewer are left.
        const int ratingLater = story[std::min(i + 8, story.size() - 1)]->requiredRating;
        int car = player.Prepare(stage.requiredRating, ratingLater);
        // Each try adds three tenths of the last stage's coins, 300 for 1000, but no experience or
        // drawings. Before the first stage lastCoins is 0, so there the tries bring nothing.
        for (int again = 0; !car && again < 3; ++again, ++replays)         // drives the last race again, for less money
        {
            player.coins += lastCoins * 3 / 10;
            car = player.Prepare(stage.requiredRating, ratingLater);
        }
        REQUIRE_MESSAGE(car, "by stage ", stage.id(), " nobody can pay for a car of rating ", stage.requiredRating,
                        " that is on sale at level ", player.level, course);
        course += fmt::format("\nstage {}: rating {}, car {}, coins {} -> {}, level {}", stage.id(), stage.requiredRating, car, coins,
                              player.coins, player.level);

        const DropReward& reward = BaseModel::GetById<StageDropMetaVask>(stage.id())->reward;
        lastCoins = reward.dropCoins.amount;
        player.Take(reward);
        // The chapter's reward follows its last stage, which is the one before another chain
        // begins or the story ends.
        if (i + 1 == story.size() || story[i + 1]->raceChainId != stage.raceChainId)
            player.Take(BaseModel::GetById<ChapterRewardMeta>(stage.raceChainId)->dropReward);
    }
    INFO(course);
    // Replays are counted over the whole story, and the cars include the one owned at the start.
    CHECK(replays <= 6);
    CHECK(player.cars.size() >= 4);
}
