// What is easily forgotten by who adds a record: nothing refers to it, but a player misses it. Each message says what to do.
#include "carmodel/looks/CarSharedConfig.h"
#include "data/records/CarRecords.h"
#include "data/records/EconomyRecords.h"
#include "data/records/RewardRecords.h"
#include "data/records/SideModeRecords.h"
#include "data/records/StageRecords.h"
#include "data/records/StoryRecords.h"
#include "data/records/TimedEventRecords.h"
#include "data/texts/LocDB.h"
#include "data/tuning/GlobalParams.h"
#include "economy/boosters/BoostersManager.h"
#include "economy/items/InventoryUtils.h"
#include "engine/Resources.h"
#include "engine/ui/Painter.h"
#include "foundation/DynamicTypes.h"
#include "foundation/Texts.h"
#include "render/QualityDatabase.h"
#include "server/league/League.h"
#include "store/Store.h"
#include <doctest/doctest.h>
#include <fmt/format.h>
#include <regex>

// Takes a path within content/ without its ending, which is .json here.
static bool HasFile(const std::string& path)
{
    return FindResource(path, {".json"}).has_value();
}

// Get() returns the first row that the condition accepts, or null, which becomes false here.
static bool IsItem(const std::string& stringId)
{
    return BaseModel::Get<InventoryMetaVask>([&stringId](const InventoryMetaVask& item) { return item.stringId == stringId; });
}

TEST_CASE("a car drives by its own figures, has a look and can be had")
{
    // Tests share the tables, and another one may have changed them, so they are loaded anew.
    // REQUIRE ends the test if that fails, since empty tables would pass the loops below
    // unnoticed.
    REQUIRE(LoadTables());
    for (const PlayerCarMetaVask& car : BaseModel::QueryAll<PlayerCarMetaVask>())
    {
        INFO(car.name);
        // Three files go by the prefabName: for Pico they are Cars/Pico, Cars/Physics/Pico and
        // DB/Cars/Configs/Pico.
        for (const char* folder : {"Cars/", "Cars/Physics/", "DB/Cars/Configs/"})
            CHECK_MESSAGE(HasFile(folder + car.prefabName), "it needs the file content/", folder, car.prefabName, ".json");
        // A car that is not visible needs no price; a visible one needs at least one way to get
        // it.
        const bool isForSale = car.creditsCost > 0 || car.goldCost > 0;
        CHECK_MESSAGE((!car.isVisible || isForSale || car.drawingsCount > 0),
                      "it needs a creditsCost, a goldCost or a drawingsCount");
        // The item carries the id of the car: the drawings of car 8 are car_drawing_8.
        const std::string drawing = fmt::format("car_drawing_{}", car.id());
        CHECK_MESSAGE((car.drawingsCount < 1 || IsItem(drawing)), "its drawings need a row ", drawing, " in InventoryMetaVask");
    }
}

// Writes what the tables hold now as "number name" and looks for each released pair in it. New
// entries are free to come, but a renumbered, renamed or missing one fails.
TEST_CASE("what players own keeps its number, by which their profiles know it")
{
    REQUIRE(LoadTables());
    // Reads through the result of GetById without a check, so the stage must exist.
    const auto roadOf = [](int stageId) { return BaseModel::GetById<StageMetaVask>(stageId)->levelResourcePath; };
    std::map<std::string, std::vector<std::string>> present;
    // The stage of a free race follows from its order: race 3 is driven on stage 900003. A free
    // ride names its stage itself.
    for (const FreeRaceMetaVask& race : BaseModel::QueryAll<FreeRaceMetaVask>())
        present["FREE_RACES in stages.py"].push_back(fmt::format("{} {}", race.order, roadOf(900000 + race.order)));
    for (const FreeRideMetaVask& ride : BaseModel::QueryAll<FreeRideMetaVask>())
        present["FREE_RIDES in stages.py"].push_back(fmt::format("{} {}", ride.id(), roadOf(ride.stageId)));
    for (const PlayerCarMetaVask& car : BaseModel::QueryAll<PlayerCarMetaVask>())
        present["PlayerCarMetaVask.json"].push_back(fmt::format("{} {}", car.id(), car.name));
    for (const WheelPartItem& rim : LoadResource<RimSharedConfig>("DB/Cars/Configs/RimSharedConfig")->wheelParts)
        present["RimSharedConfig.json"].push_back(fmt::format("{} {}", rim.id, rim.prefab));

    // A release adds its new ones.
    const std::map<std::string, std::vector<std::string>> released = {
        {"FREE_RACES in stages.py", {"1 Levels/TexasPlain", "2 Levels/CanadaForest", "3 Levels/ParisRiver", "4 Levels/NewYorkParkway",
                                     "5 Levels/RussiaVillages", "6 Levels/AustraliaCoast", "7 Levels/TexasOilfields"}},
        {"FREE_RIDES in stages.py", {"1 Levels/TexasHills", "2 Levels/CanadaLakes", "3 Levels/ParisVineyards", "4 Levels/NewYorkAvenues",
                                     "5 Levels/RussiaBirches", "6 Levels/AustraliaOutback", "7 Levels/TexasBadlands"}},
        {"PlayerCarMetaVask.json", {"3 Bandit", "4 Vanta", "5 Halcyon", "6 Sidewinder", "7 Aurora", "8 Bulwark", "9 Nightjar", "10 Monolith",
                                    "11 Lodestar", "12 Firecrest", "36 Pico", "37 Kestrel", "38 Wren", "39 Marmot", "51 Bandit X", "52 Halcyon X"}},
        {"RimSharedConfig.json", {"1 stock", "2 RimSteel", "3 RimFiveSpoke", "4 RimTenSpoke", "5 RimTriSpoke", "6 RimRally", "7 RimMesh",
                                  "8 RimSplit", "9 RimDeepDish", "10 RimTurbine", "11 RimAero"}},
    };
    for (const auto& [list, owned] : released)
        for (const std::string& one : owned)
            CHECK_MESSAGE(std::ranges::count(present[list], one) == 1, "players own ", one, ": in ", list, " a new one gets the next number");
}

// Compares the number of stages in each released chapter with a fixed one. It must be equal, as an
// added race shifts the places of wins just as a removed one does. A new chapter is checked from
// the moment it is added to the map.
TEST_CASE("a chapter keeps its number of races, since wins are kept by place")
{
    REQUIRE(LoadTables());
    // A release adds its new ones.
    const std::map<int, int> released = {{5000, 11}, {5001, 10}, {5002, 10}, {5003, 11}, {5004, 11}, {5005, 12}, {5006, 12}};
    for (const auto& [chapter, races] : released)
        CHECK_MESSAGE(std::ranges::count(BaseModel::QueryAll<StageMetaVask>(), chapter, &StageMetaVask::raceChainId) == races,
                      "players have won races of chapter ", chapter, ", and one more or less gives their wins to other races: "
                      "replace a race instead, or add a chapter at the end");
}

TEST_CASE("a car that players have all drawings of is still built from them")
{
    REQUIRE(LoadTables());
    // A release adds its new ones.
    const std::map<int, int> released = {{4, 18}, {6, 20}, {7, 20}, {8, 100}, {10, 30}};
    // For car 4 with 18 drawings, a drawingsCount of 15 would pass, as a finished set is still
    // enough. 19 would take the car away from its builders, and 0 would mean that it is not built
    // from drawings at all.
    for (const auto& [car, drawings] : released)
    {
        const int needed = BaseModel::GetById<PlayerCarMetaVask>(car)->drawingsCount;
        CHECK_MESSAGE((needed > 0 && needed <= drawings), "players have finished sets of ", drawings, " drawings of car ", car,
                      ", which must stay enough: its drawingsCount may fall, but neither rise nor become 0");
    }
}

TEST_CASE("a quality level has a name, and an id of its own, by which players' choices are kept")
{
    REQUIRE(LoadTables());
    const QualityDatabase& levels = *LoadResource<QualityDatabase>("QualityDatabase");
    for (int level = 0; level < levels.GetLevelsCount(); ++level)
    {
        // Goes from the position to the id and back. If two levels shared an id, FindLevel could
        // return just one of them, and the other would not find itself.
        CHECK_MESSAGE((levels.GetLevelId(level) >= 0 && levels.FindLevel(levels.GetLevelId(level)) == level),
                      "level ", level, " of QualityDatabase.json needs the next free id");
        // The text goes by the position of the level and not by its id, unlike the choice of the
        // player.
        CHECK_MESSAGE(LocDB::HasKey(fmt::format("#settings_quality_{}", level)), "it needs the text #settings_quality_", level);
    }
}

TEST_CASE("a container has a type and a colour of its own")
{
    REQUIRE(LoadTables());
    for (const ContainerMetaVask& container : BaseModel::QueryAll<ContainerMetaVask>())
    {
        INFO(container.stringId);
        // The number of the type is the ending of the id: a type with the value 4 belongs to
        // container_4.
        CHECK_MESSAGE(container.stringId == fmt::format("container_{}", int(container.type)),
                      "its type is the number in its id, or it opens as another one");
        // Only a container that is visible needs a rarity.
        CHECK_MESSAGE((!container.isVisible || InventoryUtils::GetRarity(container.stringId) > 0),
                      "without a rarity in InventoryMetaVask its frame is grey");
    }
}

TEST_CASE("the story points at buttons that there are")
{
    using enum GameStoryHintHighlightType;
    REQUIRE(LoadTables());
    // The three highlights named here belong to races without a button on the map, so a hint with
    // one of them would point at nothing.
    for (const GameStoryHintMeta& hint : BaseModel::QueryAll<GameStoryHintMeta>())
        CHECK_MESSAGE((hint.highlight != XRace && hint.highlight != MonoRace && hint.highlight != RandomRace),
                      hint.name, " points at special races, which have no button on the map");
}

// Looks from both sides: each booster must be offered by the type of at least one stage, and each
// booster item must lead to a booster that exists.
TEST_CASE("a booster is offered before some race, and can be had if it can be won")
{
    REQUIRE(LoadTables());
    // The offer is compared by address, so booster must be a reference to the row in the table; a
    // copy would be found in no offer.
    for (const BoosterMetaVask& booster : BaseModel::QueryAll<BoosterMetaVask>())
        CHECK_MESSAGE(BaseModel::Get<StageMetaVask>([&booster](const StageMetaVask& stage)
        {
            return booster.type == BoosterType::SlowDownRivals         // too strong for today's races
                   || std::ranges::count(BoostersManager::GetOffer(stage.stageType), &booster) > 0;
        }), "no race offers ", booster.name, ": name its type among the boosters in StageKinds.cpp");
    for (const InventoryMetaVask& item : BaseModel::QueryAll<InventoryMetaVask>())
        if (item.type == InventoryItemType::Booster && !InventoryUtils::IsBoosterRandomId(item.stringId))
            CHECK_MESSAGE(InventoryUtils::GetBoosterType(item.stringId) != BoosterType::None, "BoosterMetaVask has no ", item.stringId);
}

TEST_CASE("every rim has a form")
{
    // "stock" is the one rim that needs no file of its own.
    for (const WheelPartItem& rim : LoadResource<RimSharedConfig>("DB/Cars/Configs/RimSharedConfig")->wheelParts)
        CHECK_MESSAGE((rim.prefab == "stock" || HasFile("Cars/Rims/" + rim.prefab)),
                      "it needs the file content/Cars/Rims/", rim.prefab, ".json");
}

TEST_CASE("a car's parts have a form")
{
    REQUIRE(LoadTables());
    for (const std::string& path : ListResources("DB/Cars/Configs"))
        if (!path.ends_with("/RimSharedConfig"))
            for (const BodyPartItem& part : LoadResource<CarSharedConfig>(path)->bodyParts)
                CHECK_MESSAGE((part.prefab == "stock" || part.prefab == "empty" || HasFile("Cars/Kits/" + part.prefab)),
                              path, ".json, part ", part.id, ": it needs the file content/Cars/Kits/", part.prefab, ".json");
}

TEST_CASE("what the settings of races name is there")
{
    // Three kinds of names count, each with its own group. "Prefabs/Cars/Pico" gives Cars/Pico in
    // the first; another quoted path with at least one slash goes whole into the second; the value
    // of a key that ends in Marker goes into the third.
    static const std::regex named("\"(?:Prefabs/(Cars/\\w+)|(\\w+(?:/\\w+)+))\"|Marker\": *\"(\\w+)\"");
    for (const std::string& settings : ListResources("Settings"))
    {
        const std::string text = ReadResource(settings, {".json"}).value();
        for (std::sregex_iterator found(text.begin(), text.end(), named), end; found != end; ++found)
        {
            // A marker is looked up among the layouts of the race. Of the first two groups one has
            // not matched and is an empty string, so their sum is the one that has.
            const std::string path = (*found)[3].matched ? "Layouts/raceui/" + (*found)[3].str() : (*found)[1].str() + (*found)[2].str();
            // The settings name sounds as well as records, so either ending will do.
            CHECK_MESSAGE(FindResource(path, {".json", ".wav"}), settings, ".json names ", path, ", which is not in content/");
        }
    }
}

TEST_CASE("who wins a timed event gets its car, and who has it something else")
{
    REQUIRE(LoadTables());
    for (const TimedEventMetaVask& row : BaseModel::QueryAll<TimedEventMetaVask>())
    {
        const TimedEventMeta& event = row.eventData;
        INFO(row.name);
        REQUIRE(event.car);
        // The last day is read with back() below, which needs a list that is not empty.
        REQUIRE(!event.reward.empty());
        const std::string drawing = fmt::format("car_drawing_{}", event.car->id);
        // Adds up the drawings of this car in the reward of the last day. Drawings of other cars
        // count as 0.
        int won = 0;
        for (const RestCarDrawing& prize : event.reward.back().reward.carDrawings)
            won += prize.carStringId == drawing ? prize.count : 0;
        const PlayerCarMetaVask& car = *BaseModel::GetById<PlayerCarMetaVask>(event.car->id);
        const int needed = car.drawingsCount;
        // The set must be complete: with 30 needed, 29 won are not enough. A car that needs none
        // could not be won this way at all.
        CHECK_MESSAGE((needed > 0 && won >= needed), "the last day brings ", won, " drawings of its car, which needs ", needed,
                      ": run tools/tables/events.py");
        // The store sells by class and not by car, so the product for class 2 is
        // racing.car_class_2.
        const std::string product = fmt::format("racing.car_class_{}", int(car.carClass));
        CHECK_MESSAGE(BaseModel::Get<StoreItemMetaVask>([&product](const StoreItemMetaVask& item) { return item.storeItemId == product; }),
                      "who has not won its car cannot buy it: the store needs a row ", product);
        // secondReward is for those who have the car already, to whom its drawings would be of no
        // use.
        for (const TimedEventRewardDays& day : event.secondReward)
            CHECK_MESSAGE(std::ranges::count(day.reward.dropItems, drawing, &RestDropItem::stringId) == 0,
                          "who owns its car is paid in its drawings");
        CHECK_MESSAGE(BaseModel::GetById<RaceChainMetaVask>(event.campaignId), "its chain ", event.campaignId, " is missing: run tools/tables/stages.py");
    }
}

TEST_CASE("a chapter of the story has a backdrop, a boss and a reward")
{
    REQUIRE(LoadTables());
    // The table holds other chains too; the chapters of the story are those of campaign 5000.
    for (const RaceChainMetaVask& chapter : BaseModel::QueryAll<RaceChainMetaVask>())
        if (chapter.campaignId == 5000)
        {
            INFO(chapter.id());
            CHECK_MESSAGE((!chapter.mapFoneName.empty() && chapter.bossId > 0),
                          "its row in RaceChainMetaVask needs a mapFoneName and a bossId");
            CHECK_MESSAGE(BaseModel::GetById<ChapterRewardMeta>(chapter.id()), "it needs a row in ChapterRewardMeta");
            // The first chapter, 5000, has nothing before it. Chapter 5003 must wait for 5002 and
            // no other.
            CHECK_MESSAGE((chapter.id() == 5000 || chapter.unlock.chainId == chapter.id() - 1),
                          "its unlock must name the chapter before it by id: to players, an open chapter opens all with lower ids");
        }
}

TEST_CASE("offers wait for stages that there are")
{
    REQUIRE(LoadTables());
    for (const SpecialOfferMeta& offer : BaseModel::QueryAll<SpecialOfferMeta>())
        for (const auto& [type, value] : offer.openConditions)
            CHECK_MESSAGE((type != SpecialOfferStateConditionType::StageIdPassed || BaseModel::GetById<StageMetaVask>(int(value))),
                          offer.name, " waits for stage ", int(value), ", which StageMetaVask has not");
}

TEST_CASE("rims, car parts and modes wait for stages that there are")
{
    REQUIRE(LoadTables());
    // Finds a stage's number behind a name that begins with stageId or StageId, followed by " = "
    // as in C++ or ">" as in XML, and behind "StageId", "data": as in JSON. The group holds just
    // the digits.
    static const std::regex awaited(R"re((?:[sS]tageId\w*(?: = |>)|"StageId", "data": ")(\d+))re");
    const std::filesystem::path content = GetFolders().content;
    std::vector<std::filesystem::path> files{content / "DB/GlobalParams.xml"};
    // Some of these numbers are defaults in the C++ sources, so the test needs the source folder
    // next to content/.
    for (const auto& folder : {content / "DB/Cars/Configs", content / "../src/data/tuning"})
        for (const auto& file : std::filesystem::directory_iterator(folder))
            files.push_back(file);
    for (const std::filesystem::path& file : files)
    {
        const std::string text = ReadFile(file).value();
        for (std::sregex_iterator found(text.begin(), text.end(), awaited), end; found != end; ++found)
            CHECK_MESSAGE(BaseModel::GetById<StageMetaVask>(std::stoi((*found)[1])), file.filename().string(), " waits for stage ",
                          (*found)[1].str(), ", which StageMetaVask has not");
    }
}

TEST_CASE("an item of the store names nothing that its type does not give, and no other's product")
{
    REQUIRE(LoadTables());
    const std::vector<StoreItemMetaVask>& items = BaseModel::QueryAll<StoreItemMetaVask>();
    for (const StoreItemMetaVask& item : items)
    {
        using enum StoreItemType;
        INFO(item.storeItemId);
        // The three types that may bring a car or body kits; a container has a type of its own. An
        // item without them has carId -1, container 0 and no bodyKits.
        const bool isBundle = item.itemType == Special || item.itemType == CrossPromo || item.itemType == BodyKits;
        CHECK_MESSAGE((item.container == 0 || item.itemType == Containers), "only an item of type Containers brings a container");
        CHECK_MESSAGE((item.carId == -1 || isBundle), "only a bundle (Special, CrossPromo, BodyKits) brings a car");
        CHECK_MESSAGE((item.bodyKits.empty() || isBundle), "only a bundle (Special, CrossPromo, BodyKits) brings body kits");
        // The item finds itself as well, so 1 means that no other has its id.
        CHECK_MESSAGE(std::ranges::count(items, item.storeItemId, &StoreItemMetaVask::storeItemId) == 1,
                      "two items have this storeItemId");
    }
}

TEST_CASE("a language that has texts can be chosen")
{
    // The name of each folder is the id of a language, which has to stand in two lists of the code
    // and to have a name as a text.
    for (const auto& folder : std::filesystem::directory_iterator(GetFolders().content / "Texts"))
    {
        const std::string id = folder.path().filename();
        INFO(id);
        CHECK_MESSAGE(std::ranges::count(ReadLanguageTables(), id, &LanguageTable::languageId) == 1,
                      "builtInLanguages in LocDB.cpp lacks it");
        CHECK_MESSAGE(std::ranges::count(LocDB::languages, id, &LocDB::Language::id) == 1, "LocDB::languages lacks it");
        // The key is in small letters: the folder EN needs #ui_en.
        CHECK_MESSAGE(LocDB::HasKey("#ui_" + ToLower(id)), "it needs its name, #ui_", ToLower(id),
                      ", in each language's data.json");
    }
    // The other direction: a flag is needed by each language on offer, whether it has a folder of
    // texts or not.
    for (const LocDB::Language& language : LocDB::languages)           // who wants one without texts sees it in the settings
        CHECK_MESSAGE(FindResource(fmt::format("UI/Languages/Flags/{}", language.id), {".png"}),
                      language.id, " needs a flag in content/UI/Languages/Flags");
}

TEST_CASE("what chance picks from a list stands in it")
{
    // Looks for each resource of a folder in the plain text of its list. The quotes around the
    // path matter: without them Music/a would be found within Music/ab.
    const auto check = [](const char* folder, const char* begin, const char* list)
    {
        const std::string names = ReadResource(list, {".json"}).value();
        for (const std::string& path : ListResources(folder))
            if (path.starts_with(begin))
                CHECK_MESSAGE(names.find('"' + path + '"') != names.npos,
                              path, " is never played: name it in content/", list, ".json");
    };
    // Other cutscenes are not drawn by chance from this list, so the beginning narrows them down.
    check("Cutscenes", "Cutscenes/Race", "Settings/Cutscenes");
    check("Music", "Music/", "Sounds/Playlists");

    const GlobalParams& tuning = GlobalParams::instance();
    const auto isTip = [](const auto& text) { return text.first.starts_with("#ui_hint_"); };
    // Counted in the English table. With 40 tips hintsMaxCount has to be 41.
    const auto tips = std::ranges::count_if(LocDB::Instance().GetTable("EN")->texts, isTip);
    CHECK_MESSAGE(tuning.general.hintsMaxCount == tips + 1,
                  "hintsMaxCount in GlobalParams.xml must be one more than there are tips, #ui_hint_001 and on");
    CHECK_MESSAGE(tuning.multiplayer.numberOfPredefinedAvatars == std::ssize(ListResources("UI/Multiplayer/Avatars")),
                  "numberOfPredefinedAvatars in GlobalParams.xml must count the pictures in content/UI/Multiplayer/Avatars");
}

TEST_CASE("a sub-league has a name, pictures and a reward at the season's end; its computer drivers differ, and have paint")
{
    REQUIRE(LoadTables());
    const LeagueRules league = LeagueRules::Load().value();
    // A reference into league, which must therefore outlive it. Only the first league of the
    // season is examined.
    const std::vector<RestMpSubLeagueConfig>& subLeagues = league.season.leagueConfigs.front().subLeagueConfigs;
    // A reward is found by the id of the sub-league, but texts and pictures by its position from
    // 0, as in #mp_league_0. Moving a sub-league within the list therefore gives it the name and
    // pictures of another.
    for (size_t i = 0; i < subLeagues.size(); ++i)
    {
        const std::string& id = subLeagues[i].subLeagueId;
        CHECK_MESSAGE(std::ranges::count(league.consolationRewards, id, &RestMpConsolationRewardConfig::subLeagueId) == 1,
                      "consolationRewards in content/Settings/Leagues.json needs a row for sub-league ", id);
        for (const char* key : {"#mp_league_", "#mp_league_description_"})
            CHECK_MESSAGE(LocDB::HasKey(key + std::to_string(i)), "it needs the text ", key, i);
        for (const char* folder : {"Leagues", "LeaguesBig", "LeaguesBackgrounds"})
            CHECK_MESSAGE(FindResource(fmt::format("UI/Multiplayer/{}/{}", folder, i), {".svg", ".png"}),
                          "it needs the picture content/UI/Multiplayer/", folder, "/", i, ".svg");
    }
    // Counting the driver's own name gives 1, so anything more is a namesake. The paint is an id
    // that has to be in CarColorMetaVask.
    for (const ComputerDriver& driver : league.computers.drivers)
    {
        CHECK_MESSAGE(std::ranges::count(league.computers.drivers, driver.name, &ComputerDriver::name) == 1,
                      "two drivers are called ", driver.name);
        CHECK_MESSAGE(BaseModel::GetById<CarColorMetaVask>(driver.colorId),
                      driver.name, " wants paint ", driver.colorId, ", which there is not");
    }
}

TEST_CASE("a VIP level has a name, and a gift words for its days")
{
    REQUIRE(LoadTables());
    // The key comes from GelLocIDForVIPLevel and not from a pattern, so a new level needs a change
    // in the code and not in the texts alone.
    for (const VIPLevelsMetaVask& level : BaseModel::QueryAll<VIPLevelsMetaVask>())
        CHECK_MESSAGE(LocDB::HasKey(VIPService::GelLocIDForVIPLevel(level.id())),
                      "VIPService::GelLocIDForVIPLevel lacks level ", level.id(),
                      ", which also needs a picture in content/UI/VIP and a colour in Layouts/store/Styles.json");
    for (const VIPDeliveryMetaVask& gift : BaseModel::QueryAll<VIPDeliveryMetaVask>())
        CHECK_MESSAGE((gift.durationDays == 0 || LocDB::HasKey(fmt::format("#vipYouGotFor{}Days", gift.durationDays))),
                      "it needs the text #vipYouGotFor", gift.durationDays, "Days");
}

TEST_CASE("a reminder of the table replaces no other")
{
    REQUIRE(LoadTables());
    // A reminder is known by its id, so a row below 1000 could take the place of one that the game
    // sets itself.
    for (const PushNoteMetaVask& note : BaseModel::QueryAll<PushNoteMetaVask>())
        CHECK_MESSAGE(note.id() >= 1000, "PushNoteMetaVask ", note.id(), ": lower ids than 1000 are those of other reminders");
}

TEST_CASE("the traffic of a place finds its roads")
{
    const std::vector<std::string> levels = ListResources("Levels");
    const std::string text = ReadResource("Settings/LocalTraffic", {".json"}).value();
    // Picks the places out of the plain text of the settings, so the key must be spelled and
    // quoted just so.
    static const std::regex place("\"place\": *\"(\\w+)\"");
    for (std::sregex_iterator found(text.begin(), text.end(), place), end; found != end; ++found)
    {
        const std::string beginning = "Levels/" + (*found)[1].str();
        // A place is the beginning of a road's name, and one road is enough: Texas would fit
        // Levels/TexasPlain and Levels/TexasHills alike.
        CHECK_MESSAGE(std::ranges::any_of(levels, [&beginning](const std::string& level) { return level.starts_with(beginning); }),
                      "LocalTraffic.json: no road of content/ begins with ", beginning);
    }
}

TEST_CASE("the pictures within texts are there")
{
    // The quotes around the name are optional, and the group takes the name without them. A
    // picture that is missing is reported with its language, as a translation may name another one
    // than the English text does.
    static const std::regex sprite("<sprite name=\"?(\\w+)\"?>");
    for (const LanguageTable& language : ReadLanguageTables())
        for (const auto& [key, text] : language.texts)
            for (std::sregex_iterator found(text.begin(), text.end(), sprite), end; found != end; ++found)
                CHECK_MESSAGE(FindTextSprite((*found)[1].str()), language.languageId, " ", key, " shows ", (*found)[1].str(),
                              ", which is neither in content/Art/Items nor in content/Icons");
}

// Reads the rows of two tables out of their C++ sources and asks the type system whether the named
// field exists. The names there are plain strings, so the compiler would not notice when a field
// is renamed.
TEST_CASE("limits and references are about fields that there are")
{
    // A row must begin on a new line with four spaces and have the record and the field as its
    // first two strings, each followed by a comma and a space. A row written otherwise is not
    // examined.
    static const std::regex row("\\n    \\{\"(\\w+)\", \"(\\w*)\", ");
    for (const char* file : {"data/updates/ContentChecks.cpp", "data/References.cpp"})
    {
        const std::string text = ReadFile(GetFolders().content / "../src" / file).value();
        std::sregex_iterator found(text.begin(), text.end(), row), end;
        // If the layout of the source changes, the pattern finds nothing and the loop would pass
        // without a single check; this line makes that a failure.
        CHECK(found != end);
        for (; found != end; ++found)
        {
            const std::string record = (*found)[1], field = (*found)[2];
            // An empty field stands for the record as a whole, so it is enough that the type
            // exists. The two variables are there because FindField hands back more than is needed
            // here.
            const auto has = [&field](const Type* type)
            {
                uint32_t first = 0;
                void* none = nullptr;
                return field.empty() || FindField(*type, field, first, none);
            };
            // One name can give several types, and one of them with the field will do. An unknown
            // record gives none, so it fails as well.
            CHECK_MESSAGE(std::ranges::any_of(Utils::DynamicTypesManager::GetTypes(record), has),
                          file, " names ", record, ".", field, ", which there is not: has it another name by now?");
        }
    }
}
