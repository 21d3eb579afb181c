/*
 * Takes a TemplatePool of Text rows through handing out, taking back, reserving and its own end.
 * Rows are told apart by address, and a Ref that turns false shows that a row is gone.
 */
#include "engine/ui/Player.h"
#include "engine/ui/text/Text.h"
#include "flow/spare/TemplatePool.h"
#include <doctest/doctest.h>

TEST_CASE_FIXTURE(Player, "a pool uses its rows again before it makes new ones")
{
    SceneObject& list = Show(R"({"children": [{"name": "row", "Text": {}}, {"name": "heading", "Text": {}}]})");
    TemplatePool<Text> pool(*list.Find("row")->Get<Text>());
    CHECK_FALSE(list.Find("row"));
    Text &first = pool.Get(), &second = pool.Get();
    CHECK(&first != &second);
    // The heading never came from this pool, so releasing it must leave it active.
    pool.Release(*list.Find("heading")->Get<Text>());
    CHECK(list.Find("heading")->activeSelf());
    pool.Release(second);
    CHECK(&pool.Get() == &second);

    // One row is moved and one destroyed while both are out; ReleaseAll has to cope with either.
    second.object().SetParent(&list);
    DestroyNow(first.object());
    pool.ReleaseAll();
    pool.Reserve(3);
    pool.Reserve(2);
    int count = 0;
    // The comma makes the callback return false, so Find goes on through all the rows while count
    // is kept.
    pool.Find([&](const Text& row) { return count += !row.object().activeSelf() && !row.object().parent(), false; });
    CHECK(count == 3);
}

TEST_CASE_FIXTURE(Player, "the rows of a pool go with it")
{
    std::optional<TemplatePool<Text>> pool(std::in_place, *Show(R"({"Text": {}})").Get<Text>());
    const Ref<Text> row = pool->Get();
    pool->DisableAllAndMarkAsReusable();
    pool.reset();
    FreeDestroyed();
    CHECK_FALSE(row);
}
