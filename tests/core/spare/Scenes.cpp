/*
 * Checks that a loader fills its object from templates and that a kept object survives a scene
 * change.
 */
#include "core/spare/SceneServices.h"
#include <doctest/doctest.h>

TEST_CASE("services that a scene brings")
{
    Template prefab = NewTemplate("service");
    prefab->transform().SetLocalPosition({1, 2, 3});
    SceneObject& loader = NewObject("loader");
    // Inactive until its list is set, so the loader does not start without it.
    loader.SetActive(false);
    loader.Add<ObjectLoader>().prefabs = {nullptr, std::shared_ptr<const SceneObject>(std::move(prefab))};
    loader.SetActive(true);
    // The null entry is skipped.
    REQUIRE(loader.children().size() == 1);
    CHECK(loader.children()[0]->transform().localPosition() == Vector3());

    const Ref<SceneObject> kept = NewObject("kept").Add<KeepAlive>().object();
    LoadScene("none");
    CHECK(kept);
    UnloadAllScenes();
}
