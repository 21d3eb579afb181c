#include "data/spare/Paints.h"
#include <doctest/doctest.h>

TEST_CASE("a kit's own wheels, and the price of a paint")
{
    BodyKitItem kit;
    kit.wheelCategories = {{"street", {{.id = 5, .sort = 1}}}, {"track", {{.id = 5, .sort = 2}, {.id = 6, .sort = 3}}}};
    kit.defaultWheelParts = {{WheelAxles::Front, 5}, {WheelAxles::Rear, 9}};
    const BodyKitItem::WheelParts wheels = kit.GetDefaultWheelParts();
    REQUIRE(wheels.front);
    CHECK(wheels.front->sort == 2);                     // the later category wins
    CHECK(!wheels.rear);                                // the kit does not offer its own default

    PaintItem paint;
    paint.cost = 5;
    CHECK(paint.CalculateCost(0.5f, 1) == 2);
}

TEST_CASE("names and locks of a car's parts")
{
    CHECK(CarPartTypes::GetTypeName(CarPartTypes::spoiler) == "spoiler");
    CHECK(CarPartTypes::GetTypeName(TypeID("wing")).empty());

    const Blocker manual{.blockType = BlockType::Manual}, level{BlockType::Level, "#level", "12"};
    CHECK(!(manual == manual));                         // without key and data no two locks are the same
    CHECK(level == Blocker(level));
}
