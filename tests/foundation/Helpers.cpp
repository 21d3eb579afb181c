/*
 * Checks name lookups and picture paths, mostly through the log: a lookup that finds nothing logs
 * what it wanted, and Heard keeps the latest such line for the test to read.
 */
#include "engine/Scene.h"
#include "engine/ui/RectTransform.h"
#include "foundation/ObjectExtensions.h"
#include "foundation/ResourcesUtils.h"
#include "foundation/Texts.h"
#include <doctest/doctest.h>

namespace
{
struct Heard                               // the last line of the log
{
    std::string line;
    // The handler holds this, so a Heard must stay where it was built. The subscription stands
    // after line and is therefore destroyed before the string it writes to.
    Subscription subscription = Logged().Subscribe([this](LogLevel, std::string_view text) { line = text; });
};
}

TEST_CASE("a component that is missing is logged")
{
    Heard log;
    CHECK(GetExistingComponent<RectTransform>(NewObject("first"), "a/b") == nullptr);
    CHECK(log.line == "first: required component or child object not found: 'a/b'.RectTransform");
    UnloadAllScenes();
}

TEST_CASE("enumerations by name or number")
{
    CHECK(EnumUtils::GetEnum("Small", CarIconType::None) == CarIconType::Small);
    CHECK(EnumUtils::GetEnum("4", CarIconType::None) == CarIconType::Big);
    // A name that is not in the enumeration gives back the second argument.
    CHECK(EnumUtils::GetEnum("Tiny", CarIconType::Covers) == CarIconType::Covers);
}

TEST_CASE("pictures by what they show")
{
    Heard log;
    // Cuts out what follows the last space, so it works only for paths without spaces.
    const auto path = [&log] { return log.line.substr(log.line.rfind(' ') + 1); };
    ResourcesUtils::GetCarIcon(CarIconType::Drawings, 120, true);
    CHECK(path() == "UI/Cars/PoliceSmall/120");
    ResourcesUtils::GetTimedEventDayCover(7, 2);
    CHECK(path() == "UI/TimedEvent/event_7/te_event_7_day_2");
    static const SpriteRef sent = std::make_shared<Sprite>();
    // The hook is shared by the whole program and is cleared below, or later tests would get this
    // picture. The lambda can use sent without a capture because sent is static.
    ResourcesUtils::downloadedPicture = [](const std::string& name) { return name == "UI/Shop/Hard/3" ? sent : nullptr; };
    CHECK(ResourcesUtils::GetShopItemIcon(ShopItemIconType::Hard, 3) == sent);
    ResourcesUtils::downloadedPicture = nullptr;
}
