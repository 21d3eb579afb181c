/*
 * Reads metas of cars, vinyls and categories from JSON through ReadMeta, which parses the text,
 * writes it, parses that again and calls PostLoad, and then asks the result for parts, paints,
 * prices, locks and packs of layers. The texts give their numbers as strings and name a __class.
 * Some of them name ids that do not exist, such as 98 and 99, to show what a lookup leaves out and
 * when it answers with nothing. Parts and wheels are compared by pointer with what GetBodyPart and
 * GetWheelPart return, so both the order and the identity of the items count.
 */
#include "data/spare/CarSharedMeta.h"
#include "foundation/RecordJson.h"
#include <doctest/doctest.h>

// Read as a set's file is, then written and read again, so that nothing is lost on either way.
template<class T>
static std::shared_ptr<T> ReadMeta(const char* text)
{
    const auto first = JSON::Parse<std::shared_ptr<BaseMeta>>(text).value();
    const auto meta = std::dynamic_pointer_cast<T>(JSON::Parse<std::shared_ptr<BaseMeta>>(JSON::Serialize(first)).value());
    // The cast gives null if the text led to an object of another type. REQUIRE then ends the test
    // before meta is used.
    REQUIRE(meta);
    // Called here on the second reading and not on the first, so that the values it works out are
    // not expected in the written JSON.
    meta->PostLoad();
    return meta;
}

TEST_CASE("a car knows the parts and wheels of each of its kits")
{
    // The car's list has a "null" between real parts. Kit 10 asks for part 99 and wheel 98, which
    // the car lacks, and kit 11 takes as its rear wheel 20, which is on the car but not in the
    // kit's own category.
    const auto car = ReadMeta<CarSharedMeta>(R"({"id":"7",
        "bodyParts":[{"id":"1", "partType":"Bonnet"}, "null", {"id":"2", "partType":"Bonnet"}, {"id":"3", "partType":"Roof"}],
        "wheelParts":[{"id":"20"}, {"id":"21"}],
        "bodyKits":[{"id":"10", "bodyParts":[{"id":"2"}, {"id":"99"}, {"id":"1"}], "defaultBodyParts":["1", "99"],
                     "wheelCategories":[{"categoryKey":"road", "wheelParts":[{"id":"21"}, {"id":"98"}, {"id":"20"}]}],
                     "defaultWheelParts":{"Front":"20", "Rear":"20"}},
                    {"id":"11", "wheelCategories":[{"wheelParts":[{"id":"21"}]}],
                     "defaultWheelParts":{"Front":"21", "Rear":"20"}}],
        "__class":"CarSharedMeta"})");
    // Twenty parts are added after PostLoad. The lists of the kits hold pointers to parts, so the
    // comparisons below fail if those pointers no longer agree with what GetBodyPart finds once
    // the car's own list has grown.
    for (int id = 100; id < 120; ++id)
    {
        BodyPartItem added;
        added.id = id;
        car->AddBodyPart(added);
    }
    CHECK(car->GetBodyPart(119)->id == 119);
    // The order is that of the kit, 2 before 1, and not that of the car's list; part 99 is dropped
    // without an error.
    CHECK(*car->GetBodyParts(10, BodyPartType::Bonnet) == std::vector{car->GetBodyPart(2), car->GetBodyPart(1)});
    // Part 3 is a roof of the car, but kit 10 does not offer it. The answer is then null, not an
    // empty list.
    CHECK(!car->GetBodyParts(10, BodyPartType::Roof));
    // Of the defaults 1 and 99 the first alone exists, so one slot is filled.
    CHECK(*car->GetDefaultBodyPartsByCategories(10) == CarSharedMeta::PartBySlot{{BodyPartType::Bonnet, car->GetBodyPart(1)}});
    // A kit that lists no body parts still has a map, an empty one, whereas a kit that does not
    // exist, such as 12 below, gives null.
    CHECK(car->GetBodyPartsByCategories(11)->empty());
    CHECK(!car->GetDefaultBodyPart(12, BodyPartType::Bonnet));
    CHECK(car->GetBodyKit(11)->carId == 7);
    CHECK(car->GetBodyPart(1)->ownerId == 7);
    CHECK(car->GetBodyPart(3)->ownerId == 0);          // in no kit

    const WheelPartItem *front = nullptr, *rear = nullptr;
    CHECK(car->TryGetDefaultWheelParts(10, front, rear));
    CHECK((front->id == 20 && rear == front));
    // A default wheel counts only if a category of the same kit has it: kit 11 lists 21 alone, so
    // its rear wheel 20 makes the call return false.
    CHECK(!car->TryGetDefaultWheelParts(11, front, rear));          // it does not offer its own rear wheel
    // The front wheel is filled in although the call failed, so callers have to look at the result
    // and not at the pointers.
    CHECK(front->id == 21);
    const auto& [category, wheels] = *car->GetWheelPartsByCategories(10)->begin();
    CHECK(category->categoryKey == "road");
    // Again in the order of the kit, with the unknown wheel 98 left out.
    CHECK(wheels == std::vector{car->GetWheelPart(21), car->GetWheelPart(20)});
    // The text gives no wheelSize, so this is a default.
    CHECK(car->wheelSize->max == 700);
}

TEST_CASE("each paint on a car finds its price in the list of its kind")
{
    // Every kind of paint has an item with id 4 at a price of its own, from 100 to 600, so the
    // cost that comes back tells which list was searched.
    const auto car = ReadMeta<CarSharedMeta>(R"({"cost":"10", "tier":"1", "sort":"5", "customPaint":{"cost":"9"},
        "bodyPaints":[{"id":"1"}, {"id":"4", "cost":"100"}], "wheelPaints":[{"id":"4", "cost":"200"}],
        "glassPaints":[{"id":"4", "cost":"300"}], "smokePaints":[{"id":"4", "cost":"400"}],
        "suspensionPaints":[{"id":"4", "cost":"500"}], "genericPaints":[{"id":"4", "cost":"600"}],
        "paintMaterialCostCoefficients":{"Metallic":"1.5", "Chrome":"2"},
        "paintCategoryCostCoefficients":{"Chassis":"1", "Bonnet":"0.5", "Suspension":"3"},
        "defaultVisual":{
            "bodyPaints":[{"id":"4", "__class":"BodyPaintHolder"},
                          {"id":"4", "hsb":{"h":"0.5"}, "__class":"BodyCustomPaintHolder"}],
            "rearWheelPaints":[{"id":"4", "__class":"WheelPaintHolder"}], "glassPaint":{"id":"4", "__class":"GlassPaintHolder"},
            "smokePaint":{"id":"4", "__class":"SmokePaintHolder"},
            "suspensionPaints":[{"id":"4", "__class":"SuspensionPaintHolder"}],
            "genericPaint":{"id":"4", "__class":"GenericPaintHolder"}},
        "__class":"SharedConfigs.CarSharedMeta"})");
    const VisualSettings& look = car->defaultVisual.value();
    const std::pair<PaintHolder, int> costs[] = {
        {look.bodyPaints.at(0), 100},   {look.rearWheelPaints.at(0), 200},  {look.glassPaint.value(), 300},
        {look.smokePaint.value(), 400}, {look.suspensionPaints.at(0), 500}, {look.genericPaint.value(), 600},
    };
    for (const auto& [holder, cost] : costs)
        CHECK(car->GetPaintItem(holder)->cost == cost);
    // The second body paint has id 4 too, but as a mixed colour it must not be taken for the item
    // with that id.
    CHECK(!car->GetPaintItem(look.bodyPaints.at(1)));
    // Unlike GetPaintItem, GetPaint has an answer for a mixed colour as well.
    CHECK(car->GetPaint(look.bodyPaints.at(1), car->bodyPaints)->currencyType == CurrencyType::Hard);
    CHECK(car->GetPaint(look.bodyPaints.at(0), car->bodyPaints)->cost == 100);

    // ReadMeta has already made the first call. A pass that added to earlier results instead of
    // starting anew would raise the figures checked next.
    car->PostLoad();                                   // a second time changes nothing
    CHECK(car->allPaintsPartMaxCoefficient == 3);
    CHECK(car->allPaintsMaxCoefficient == 13);
    // Roof is not among the coefficients in the text, and a part without one counts as 1, which
    // leaves a price as it is.
    CHECK(car->GetPaintCategoryCostCoefficient(BodyPartType::Roof) == 1);
    CHECK(car->GetPaintMaterialCostCoefficient(CarPaintType::Metallic) == 1.5f);
    // The price is 10, so 10 - 2 = 8; a discount taken as 3 would leave 7.
    CHECK(car->CalculateCost(0.25f) == 8);             // 2.5 off is 2 off

    CarSharedMeta better;
    better.tier = 2;
    // The tier is compared first: 1 against 2 puts the car behind, although it has a sort of 5 and
    // the other was given none.
    CHECK(car->CompareTo(better) == -1);
    better.tier = 1;
    // With equal tiers the rest decides, here in favour of the car.
    CHECK(car->CompareTo(better) == 1);
}

TEST_CASE("a level stands for a lock until another one is set")
{
    const auto vinyl = ReadMeta<VinylSharedMeta>(R"({"blockerLevel":"10", "__class":"VinylSharedMeta"})");
    CHECK(vinyl->GetBlockType() == BlockType::Level);
    vinyl->SetBlocker(Blocker{.blockType = BlockType::Rating, .data = "300"});
    // Writing goes through the same ReadMeta, so a lock set at run time has to survive two more
    // readings.
    CHECK(ReadMeta<VinylSharedMeta>(JSON::Serialize(vinyl).c_str())->blocker()->data == "300");
    // An empty argument takes the rating away and the level 10 shows again, so setting another
    // kind of lock must not erase blockerLevel.
    vinyl->SetBlocker({});
    CHECK(vinyl->blocker()->data == "10");
    // A lock of the kind Level is kept in blockerLevel itself, as text.
    vinyl->SetBlocker(Blocker{.blockType = BlockType::Level, .data = "12"});
    CHECK(vinyl->blockerLevel == "12");
}

TEST_CASE("more layers of vinyl are bought with coins first, then with gold")
{
    const auto layers = ReadMeta<VinylLayersCountSharedMeta>(R"({"layersCountPacks":{
        "0":{"layersCount":[{"count":"2"}, {"count":"2"}, {"count":"2"}]}, "1":{"layersCount":[{"count":"5"}]}},
        "__class":"VinylLayersCountSharedMeta"})");
    using Progress = VinylLayersCountSharedMeta::Progress;
    // Starting from 2 layers, packs are bought in order until the target is reached: for 7 that is
    // 2 + 2 + 2 + 2 = 8. Progress holds the index of the last item bought in each pack, so {0, 1}
    // goes on with item 0.2 and then 1.0, giving 2 + 2 + 5 = 9. If the packs run out, as for 50,
    // the result stays short at 7.
    const struct { Progress before; int target; const char* bought; int count; Progress after; } cases[] = {
        {{}, 7, "0.0 0.1 0.2 ", 8, {{0, 2}}},
        {{}, 4, "0.0 ", 4, {{0, 0}}},
        {{{0, 1}}, 7, "0.2 1.0 ", 9, {{0, 2}, {1, 0}}},
        {{{0, 2}}, 50, "1.0 ", 7, {{0, 2}, {1, 0}}},
        {{}, 2, "", 2, {}},
    };
    for (const auto& c : cases)
    {
        const auto required = layers->GetRequiredLayersAndProgress(2, c.before, c.target);
        std::string bought;
        // Each item is written as pack, dot, index and a space, which is why the expected strings
        // end in a space.
        for (const auto& [pack, items] : required.packs)
            for (const auto& [index, item] : items)
                bought += fmt::format("{}.{} ", pack, index);
        CHECK(bought == c.bought);
        CHECK(required.layersCount == c.count);
        CHECK(required.progress == c.after);
    }
}

TEST_CASE("categories of vinyls are known by the number in their key")
{
    const auto categories = ReadMeta<CustomizationCategoriesSharedMeta>(R"({"paintCategories":[{"key":"Smoke"}],
        "vinylCategories":[{"key":"12 flames"}, {"key":"12", "name":"stripes"}],
        "__class":"CustomizationCategoriesSharedMeta"})");
    // The first key merely begins with 12, yet the answer is the category whose key is 12 and
    // nothing more.
    CHECK(categories->GetVinylCategory(12)->name == "stripes");
    // A key without a number gives the id 0.
    CHECK(categories->GetPaintCategory("Smoke")->id() == 0);
    CHECK(!categories->GetCarPartCategory("Smoke"));
}
