// The small things that screens are made of.
#include "data/texts/LocDB.h"
#include "engine/ui/controls/Button.h"
#include "engine/ui/controls/Dropdown.h"
#include "flow/NavigationHistoryManager.h"
#include "flow/UIModalWindowContext.h"
#include "flow/UIUtils.h"
#include "flow/widgets/Badges.h"
#include "flow/widgets/Fades.h"
#include "flow/widgets/Panels.h"
#include "engine/ui/Player.h"
#include <doctest/doctest.h>

namespace
{
struct Toolkit : Player
{
    void Pass(float seconds) { Frames(int(seconds / 0.02f + 0.5f)); }
};
}

TEST_CASE_FIXTURE(Toolkit, "a pool uses its rows again before it makes new ones")
{
    SceneObject& list = Show(R"({"children": [{"name": "row", "Text": {}}, {"name": "heading", "Text": {}}]})");
    TemplatePool<Text> pool(*list.Find("row")->Get<Text>());
    CHECK_FALSE(list.Find("row"));
    Text &first = pool.Get(), &second = pool.Get();
    CHECK(&first != &second);
    pool.Release(*list.Find("heading")->Get<Text>());
    CHECK(list.Find("heading")->activeSelf());
    pool.Release(second);
    CHECK(&pool.Get() == &second);

    second.object().SetParent(&list);
    DestroyNow(first.object());
    pool.ReleaseAll();
    pool.Reserve(3);
    pool.Reserve(2);
    int count = 0;
    pool.Find([&](const Text& row) { return count += !row.object().activeSelf() && !row.object().parent(), false; });
    CHECK(count == 3);
}

TEST_CASE_FIXTURE(Toolkit, "a button fades in a pause, and cannot be pressed meanwhile")
{
    SceneObject& button = Show(R"({"style": "button", "UIFader": {}})");
    const Text& label = *button.GetInChildren<Text>();
    Time::SetTimeScale(0);
    UIFaderExt::SetVisibleWithFade(button, false, 0.2f);
    CHECK_FALSE(button.Get<Button>()->interactable());
    for (const float alpha : {1.0f, 0.75f, 0.5f, 0.25f, 0.0f, 0.0f})
    {
        CHECK(label.color().a == doctest::Approx(alpha));
        Frame(0.051);
    }
    UIFaderExt::SetVisibleWithFade(button, false, 1);
    UIFaderExt::SetVisibleWithFade(button, true, 0);   // ends the one before
    Pass(0.3f);
    CHECK(label.color().a == 1);
    CHECK(button.Get<Image>()->takesTouches);
    Time::SetTimeScale(1);
}

TEST_CASE_FIXTURE(Toolkit, "a reward counts up")
{
    Text &coins = *Show(R"({"Text": {}})").Get<Text>(), &bonus = *Show(R"({"Text": {}})").Get<Text>();
    int ends = 0;
    UIAnimationExt::CreateCountUpCoroutine(coins, coins, bonus, 500, 15, "+{0} %", [&] { ++ends; }, 1);
    CHECK(bonus.text() == "+15 %");
    Pass(0.5f);
    CHECK(std::stoi(coins.text()) == doctest::Approx(250).epsilon(0.05));
    Pass(0.6f);
    CHECK(coins.text() == "500");
    UIAnimationExt::CreateCountUpCoroutine(coins, coins, nullptr, 70, 0, "", [&] { ++ends; }, 0);
    CHECK(coins.text() == "70");
    CHECK(ends == 1);
}

TEST_CASE_FIXTURE(Toolkit, "badges and rows of pictures")
{
    SceneObject& hint = Show(R"({"Text": {}, "TextBadge": {"autoHideTime": 2}})");
    for (int i = 0; i < 2; ++i)
    {
        hint.Get<TextBadge>()->Set("Brake");
        Pass(1);
        CHECK(hint.Get<CanvasGroup>()->alpha == doctest::Approx(0.5).epsilon(0.05));
    }

    auto& keyed = *Show(R"({"Image": {}, "SpriteArrayComponent": {"sprites": ["Icons/coin", "Icons/star"]}})").Get<SpriteArrayComponent>();
    for (const int index : {-1, 1, 2})
    {
        keyed.SetImageByIndex(index);
        CHECK(keyed.image()->enabled() == (index == 1));
    }

    auto& icons = *Show(R"({"IconList": {"icons": ["a", "b"]}, "children": [{"name": "a", "Image": {}}, {"name": "b", "Image": {}}]})").Get<IconList>();
    icons.SetActiveIcon(1);
    CHECK((!icons.icons[0]->enabled() && icons.icons[1]->enabled()));
    icons.SetActiveIcon(-1);
    CHECK((!icons.icons[1]->enabled() && icons.activeIcon() == 1));

    SceneObject& row = Show(R"({"ImagesPool": {}, "children": [{"children": [{"Image": {}}]}]})");
    row.Get<ImagesPool>()->Set(keyed.sprites);
    CHECK(row.Get<ImagesPool>()->GetImage(1)->sprite == keyed.sprites[1]);
    row.Get<ImagesPool>()->Allocate(1);
    CHECK_FALSE(row.children().at(1)->activeSelf());
    CHECK(log == "");
    Show(R"({"ImagesPool": {}})").Get<ImagesPool>()->Set(keyed.sprites);
    CHECK(log == "Pool need minimum one image container!\n");
}

TEST_CASE_FIXTURE(Toolkit, "a screen fits narrow windows and notches")
{
    const struct { Vector2 window; float scale, left; } cases[] = {
        {{1440, 1080}, 0.75f, -152.1952f}, {{1680, 1080}, 0.875f, -76.0976f}, {{2160, 1080}, 1, 0},
    };
    SceneObject& window = Show(R"({"size": [1920, 1080], "children": [{"anchor": "fill", "HackAspectRatioScaler": {}}]})");
    SceneObject& screen = *window.children()[0];
    for (const auto& c : cases)
    {
        RectOf(window).SetSize(c.window);
        CHECK(screen.transform().localScale().x == doctest::Approx(c.scale));
        CHECK(RectOf(screen).offsetMin().x == doctest::Approx(c.left).epsilon(0.001));
    }

    SceneObject& safe = Show(R"({"anchor": "fill", "SafeAreaPanel": {}})");
    safe.Get<SafeAreaPanel>()->UpdateRectTransform({96, 0, 1824, 1026});
    CHECK(RectOf(safe).size().x == doctest::Approx(1824));
    CHECK(RectOf(safe).size().y == doctest::Approx(1026));
}

TEST_CASE_FIXTURE(Toolkit, "texts follow the language; a dropdown finds its option")
{
    Text& text = *Show(R"({"Text": {}})").Get<Text>();
    UIUtils::SetTextLocTag(text, "#ui_yes");
    LocDB::Instance().SetLang("RU");
    CHECK(text.text() == "Да");
    LocDB::Instance().SetLang("EN");

    Dropdown& dropdown = *Show(R"({"style": "dropdown"})").Get<Dropdown>();
    dropdown.SetOptions({"30", "60"});
    CHECK(UIUtils::SetDropdownValue(dropdown, 60) == 1);
    UIUtils::SetDropdownValue(dropdown, "144");
    CHECK(dropdown.value() == 0);
}

TEST_CASE_FIXTURE(Toolkit, "Enter answers a dialog, not the screen behind it")
{
    NewObject("navigation").Add<NavigationHistoryManager>();
    SceneObject& behind = Show(R"({"style": "button"})");
    std::string heard;
    const Subscription clicked = behind.Get<Button>()->clicked.Subscribe([&] { heard += "behind "; });
    Focus::Set(&behind);
    ContextOwner screens(canvas->object().Add<RootCanvas>());
    ContextOwner::SetCurrent(&screens);
    UIModalWindowContext::ShowFormat("", "#sale_owned_car_message", "#ui_yes", "#ui_no", "van", [&] { heard += "yes "; });
    CHECK(canvas->object().FindInChildren("message")->Get<Text>()->text().starts_with("Sell your van?"));
    Type("enter");
    Type("enter");
    CHECK(heard == "yes behind ");
    screens.ClearAll();
}
