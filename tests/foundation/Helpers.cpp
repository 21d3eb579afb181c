#include "engine/Scene.h"
#include "engine/ui/RectTransform.h"
#include "foundation/Dictionaries.h"
#include "foundation/ObjectExtensions.h"
#include "foundation/ResourcesUtils.h"
#include "foundation/Texts.h"
#include <doctest/doctest.h>

namespace
{
struct Heard                               // the last line of the log
{
    std::string line;
    Subscription subscription = Logged().Subscribe([this](LogLevel, std::string_view text) { line = text; });
};
}

TEST_CASE("a service that exists once stays the first one")
{
    class Wallet : public Component {};
    Heard log;
    Wallet& first = NewObject("first").Add<Wallet>();
    Wallet& second = NewObject("second").Add<Wallet>();
    Ref<Wallet> instance = InitInstance(first, Ref<Wallet>());
    instance = InitInstance(second, instance);
    CHECK(instance == &first);
    CHECK(log.line.ends_with("this MB: second instance MB: first"));
    instance = ReleaseInstance(second, instance);
    CHECK(instance == &first);
    CHECK_FALSE(ReleaseInstance(first, instance));
    CHECK(GetExistingComponent<RectTransform>(first.object(), "a/b") == nullptr);
    CHECK(log.line == "first: required component or child object not found: 'a/b'.RectTransform");
    UnloadAllScenes();
}

TEST_CASE("children by name, paths and poses")
{
    SceneObject& car = NewObject("car");
    SceneObject& left = NewObject("wheel", &car);
    SceneObject& inner = NewObject("wheel", &left);
    SceneObject& right = NewObject("wheel", &car);
    CHECK(FindChildrenWithName(car, "wheel", true) == std::vector<SceneObject*>{&left, &inner, &right});
    CHECK(FindChildrenWithName(car, "wheel", false).size() == 2);
    CHECK(GetFullPath(inner) == "car/wheel/wheel");
    right.transform().SetPose({1, 2, 3}, Euler(0, 90, 0));
    const TransformMemento before(right.transform());
    AddChildResetPRS(inner, right, {0, 5, 0});
    CHECK(right.transform().localPosition() == Vector3(0, 5, 0));
    before.Restore(right.transform());
    CHECK(Distance(right.transform().position(), {1, 2, 3}) < 1e-5f);

    SafeAreaSupport& support = NewObject("panel").Add<SafeAreaSupport>();
    support.fixTop = true;
    support.Fit({100, 50, 1000, 1850}, {1200, 2000});
    CHECK(RectOf(support).anchorMax() == Vector2(0.5f, 0.95f));
    CHECK(RectOf(support).anchorMin() == Vector2(0.5f, 0));
    UnloadAllScenes();
}

TEST_CASE("texts")
{
    const struct { std::string input, pattern; bool matches; } cases[] = {
        {"xyz", "x?z", true}, {"xyz", "x*z", true},   {"xyz", "*z", true},  {"xyz", "xyz*w", false}, {"xyzw", "xyz*", true},
        {"xyz", "xyz*", false}, {"", "*", false},     {"", "", true},       {"aaab", "a*ab", true},  {"abcabd", "*abd", true},
    };
    for (const auto& c : cases)
    {
        INFO(c.input, " ", c.pattern);
        CHECK(Wildcard::IsMatch(c.input, c.pattern) == c.matches);
    }
    CHECK(EnumUtils::GetEnum("Small", CarIconType::None) == CarIconType::Small);
    CHECK(EnumUtils::GetEnum("4", CarIconType::None) == CarIconType::Big);
    CHECK(EnumUtils::GetEnum("Tiny", CarIconType::Covers) == CarIconType::Covers);
    CHECK(ToRoman(9) == "IX");
    CHECK(ToRoman(11).empty());
    CHECK(ColorFromJSON(ToJSON({1, 0, 0.5f, 1})) == Color{1, 0, 127 / 255.0f, 1});
    CHECK_THROWS(ColorFromJSON("{\"R\":\"1\"}"));
}

TEST_CASE("pictures by what they show")
{
    Heard log;
    const auto path = [&log] { return log.line.substr(log.line.rfind(' ') + 1); };
    ResourcesUtils::GetCarIcon(CarIconType::Drawings, 120, true);
    CHECK(path() == "UI/Cars/PoliceSmall/120");
    ResourcesUtils::GetTimedEventDayCover(7, 2);
    CHECK(path() == "UI/TimedEvent/event_7/te_event_7_day_2");
    static const SpriteRef sent = std::make_shared<Sprite>();
    ResourcesUtils::downloadedPicture = [](const std::string& name) { return name == "UI/Shop/Hard/3" ? sent : nullptr; };
    CHECK(ResourcesUtils::GetShopItemIcon(ShopItemIconType::Hard, 3) == sent);
    ResourcesUtils::downloadedPicture = nullptr;
}

TEST_CASE("lists that answer only for their type")
{
    const std::vector<int> numbers{3, 8, 9};
    const ListToDictionary<int> list(numbers);
    const IListToDictionary& any = list;
    CHECK(*any.Get<int>([](int n) { return n > 5; }) == 8);
    CHECK(any.QueryAll<float>() == nullptr);
    MultiKeyDictionary<int, int, char> map;
    map[1][2] = 'a';
    CHECK(map.ContainsKey(1, 2));
    CHECK_FALSE(map.ContainsKey(2, 1));
    CHECK(map.size() == 1);
}
