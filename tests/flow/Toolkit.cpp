// The small things that screens are made of.
#include "data/texts/LocDB.h"
#include "engine/ui/controls/Button.h"
#include "flow/NavigationHistoryManager.h"
#include "flow/UIModalWindowContext.h"
#include "flow/UIUtils.h"
#include "flow/widgets/Badges.h"
#include "engine/ui/Player.h"
#include <doctest/doctest.h>

namespace
{
struct Toolkit : Player
{
    // A frame lasts 0.02 s, so one second is 50 frames. The added 0.5 rounds to the nearest count,
    // as the division may fall just short of a whole number.
    void Pass(float seconds) { Frames(int(seconds / 0.02f + 0.5f)); }
};
}

TEST_CASE_FIXTURE(Toolkit, "badges and rows of pictures")
{
    SceneObject& hint = Show(R"({"Text": {}, "TextBadge": {"autoHideTime": 2}})");
    for (int i = 0; i < 2; ++i)
    {
        // Setting the text starts the two seconds anew. After one second it is half faded both
        // times; without the new start the second round would find it gone.
        hint.Get<TextBadge>()->Set("Brake");
        Pass(1);
        CHECK(hint.Get<CanvasGroup>()->alpha == doctest::Approx(0.5).epsilon(0.05));
    }

    auto& keyed = *Show(R"({"Image": {}, "SpriteArrayComponent": {"sprites": ["Icons/coin", "Icons/star"]}})").Get<SpriteArrayComponent>();
    // With two sprites, -1 and 2 lie outside the array and switch the image off, and 1 has to
    // switch it on again.
    for (const int index : {-1, 1, 2})
    {
        keyed.SetImageByIndex(index);
        CHECK(keyed.image()->enabled() == (index == 1));
    }

    SceneObject& row = Show(R"({"ImagesPool": {}, "children": [{"children": [{"Image": {}}]}]})");
    // The layout has one container, and the pool makes the second for the second sprite.
    row.Get<ImagesPool>()->Set(keyed.sprites);
    CHECK(row.Get<ImagesPool>()->GetImage(1)->sprite == keyed.sprites[1]);
    // A container that is not needed is hidden and kept, so child 1 still exists.
    row.Get<ImagesPool>()->Allocate(1);
    CHECK_FALSE(row.children().at(1)->activeSelf());
    CHECK(log == "");
    // Without a first container the pool has nothing to copy and says so in the log.
    Show(R"({"ImagesPool": {}})").Get<ImagesPool>()->Set(keyed.sprites);
    CHECK(log == "Pool need minimum one image container!\n");
}

TEST_CASE_FIXTURE(Toolkit, "texts follow the language")
{
    Text& text = *Show(R"({"Text": {}})").Get<Text>();
    // The text keeps its tag, so a change of language rewrites it without another call.
    UIUtils::SetTextLocTag(text, "#ui_yes");
    LocDB::Instance().SetLang("RU");
    CHECK(text.text() == "Да");
    // The language is shared by all tests, so it is put back.
    LocDB::Instance().SetLang("EN");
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
    UIModalWindowContext::ShowFormat("", "#sale_owned_car_message", "#ui_yes", "#ui_no", "van", [&] { heard += "yes "; })->SuggestOk();
    CHECK(canvas->object().FindInChildren("title")->Get<Text>()->text().starts_with("Sell your van"));     // without a title the question is it
    Type("enter");
    // The first Enter has closed the dialog, so this one reaches the focused button behind it.
    Type("enter");
    CHECK(heard == "yes behind ");

    UIModalWindowContext::Show("#ui_quit", {}, "#ui_yes", "#ui_no", [&] { heard += "yes "; }, [&] { heard += "no "; });
    Frame();
    Focus::Set(nullptr);                               // as a result does whose sums have been counted
    // Without SuggestOk and with no focus, Enter answers no, and still does not reach the button
    // behind.
    Type("enter");
    CHECK(heard == "yes behind no ");
    screens.ClearAll();
}
