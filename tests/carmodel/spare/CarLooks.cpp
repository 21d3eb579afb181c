/*
 * Checks how a car's config is read from JSON and how ids in its kits are resolved to parts and
 * rims.
 */
#include "carmodel/looks/CarCustomization.h"
#include "data/spare/CarSharedMeta.h"
#include "foundation/RecordJson.h"
#include <doctest/doctest.h>

TEST_CASE("a shared configuration becomes a car's config")
{
    // Ids are strings here and numbers in the config. The manufacturers expected below can only
    // come from the icons. Kit 2 also lists part 6, which is not defined above, so a single
    // category is left, that of the roof.
    const auto meta = JSON::Parse<CarSharedMeta>(R"({
        "bodyParts":[{"id":"5", "partType":"Roof", "icon":"R-Corp"}],
        "bodyKits":[{"id":"2", "icon":"bodykit_mono", "bodyParts":[{"id":"5"}, {"id":"6"}], "defaultBodyParts":["5"]}],
        "defaultVisual":{"bodyKitId":"2", "bodyParts":[{"type":"Roof", "id":"5"}], "wheelTires":{"Rear":"3"}}})");
    CarSharedConfig config;
    config.Load(meta.value(), PlayerCarMetaVask());
    CHECK(config.GetBodyKitItem(2)->manufacturer == CustomizationManufacturers::Mono);
    CHECK(config.GetDefaultBodyPart(2, BodyPartType::Roof)->manufacturer == CustomizationManufacturers::RCorp);
    CHECK(config.GetBodyPartsByCategories(2).size() == 1);

    CurrentVisualSetup fresh;
    fresh.Load(config.defaultVisual);
    CHECK(fresh.bodyKitId == 2);
    CHECK(fresh.GetBodyPartId(BodyPartType::Roof) == 5);
    CHECK(fresh.GetTire(WheelAxles::Rear) == 3);
}

TEST_CASE("the rims that come with a kit, and those it offers")
{
    const int rim = CarCustomization::rimConfig()->wheelParts.at(0).id;
    CarSharedConfig config;
    CarBodyKitItem& kit = config.bodyKits.emplace_back();
    kit.id = 2;
    kit.defaultWheelParts = {{WheelAxles::Front, rim}};
    kit.wheelCategories = {{"all", {{rim}, {-5}}}};
    const WheelPartItem *front = nullptr, *rear = nullptr;
    // The kit names a front rim only, so the answer is false, yet the front pointer is filled in.
    // A caller must not take false to mean that neither was found.
    CHECK_FALSE(config.TryGetDefaultWheelParts(2, front, rear));
    CHECK(front->id == rim);
    // No rim has the id -5, so it is left out rather than returned as a null entry.
    CHECK(config.GetWheelPartsByCategories(2).at("all") == std::vector{front});
}
