/*
 * Checks that changing materials through the accessor gives the renderer its own copies, skips an
 * empty slot and leaves the shared material untouched.
 */
#include "carmodel/spare/MaterialAccessor.h"
#include "engine/Scene.h"
#include <doctest/doctest.h>

TEST_CASE("a renderer's own materials leave those of its like alone")
{
    const auto plain = std::make_shared<const Material>("Plain"), paint = std::make_shared<const Material>("Paint");
    SceneObject& root = NewObject("car");
    MeshRenderer& lamps = NewObject("lamps", &root).Add<MeshRenderer>();
    lamps.materials = {plain, paint, nullptr};
    lamps.object().Add<MaterialAccessor>().ForEach([](Material& material) { material.SetFloat("_Gloss", 0.25f); });
    CHECK(lamps.materials[1]->GetFloat("_Gloss") == 0.25f);
    CHECK(paint->IsEmpty());
    // The accessor counts its own object's materials, not those of the lamps below it.
    CHECK(root.Add<MaterialAccessor>().Count() == 0);
    DestroyNow(root);
}
