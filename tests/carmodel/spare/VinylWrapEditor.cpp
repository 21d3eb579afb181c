/*
 * Checks the vinyl editor as a user drives it, from a point on the screen to a layer on the car
 * and back. The order of calls matters: a livery is opened first, then a layer is created, and
 * only then started for editing. Changes reach the car when the kernel is updated. Misuse is
 * either logged, which the fixture collects, or thrown.
 */
#include "carmodel/WrapShop.h"
#include "carmodel/spare/VinylWrapEditor.h"
#include <doctest/doctest.h>

namespace
{
struct WrapEditing : WrapShop
{
    VinylWrapEditor editor{kernel.worker};
};
}

TEST_CASE_FIXTURE(WrapEditing, "the editor puts a layer where the pointer is, and finds it there again")
{
    const LoadingPartsAtOnce atOnce;
    // The car is moved and turned so that world and car coordinates differ; the layer's position
    // is checked in those of the car.
    car.transform().SetPose({3, 0, 1}, Euler(0, 90, 0));
    const Vector3 door = car.transform().PointToWorld({0, 0.55f, 0.2f}), way = -car.transform().right();
    const Vector2 middle(32.5f);
    LookAt(door, way);
    editor.StartEditLivery(&model);
    const VinylWrapEditor::Layer layer = editor.CreateNewLayer(Star);
    editor.StartEditLayer(layer);
    // Starts as true, so that the false expected below must have been written by the call.
    bool isBeside = true;
    editor.SetScreenSpacePositionToEditingLayer(camera, middle, &isBeside);
    editor.SetRotationToEditingLayer(camera.transform().rotation());
    editor.SetEditingLayerScale(0.3f);
    CHECK_FALSE(isBeside);
    CHECK(Distance(layer->position, {0.85f, 0.55f, 0.2f}) < 0.08f);
    CHECK(Distance(editor.GetScreenSpacePositionOfEditingLayer(camera), middle) < 0.1f);
    kernel.Update();
    editor.SetColorToEditingLayer(vinylBlue, 0);
    editor.SetColorToEditingLayer(vinylRed, 1);        // it has no second colour
    kernel.Update();
    CHECK(Seen(door, way) == "b");

    const VinylWrapEditor::Layer copy = editor.DuplicateEditingLayer();
    CHECK(editor.GetLayerByScreenSpacePosition(camera, middle) == copy);
    editor.MoveLayer(copy, 0);
    // The copy lay on top and was found first; moved to index 0 it lies beneath, and the original
    // is found.
    CHECK(editor.GetLayerByScreenSpacePosition(camera, middle) == layer);
    CHECK_FALSE(editor.GetLayerByScreenSpacePosition(camera, {2, 32}));
    editor.SetScreenSpacePositionToEditingLayer(camera, {32, 500}, &isBeside);
    CHECK(isBeside);
    // A pointer that misses the car leaves the layer where it was.
    CHECK(layer->position == copy->position);

    layer->scale = {1, 3};
    // Multiplying keeps the proportions: {1, 3} times 0.5 is {0.5, 1.5}. With true the amount is
    // added instead: 0.5 + 1 = 1.5, while 1.5 + 1 = 2.5 is cut to the limit of 2.
    CHECK(editor.ScaleEditingLayer(0.5f, 0.1f, 2, false) == Vector2(0.5f, 1.5f));
    CHECK(editor.ScaleEditingLayer(1, 0.1f, 2, true) == Vector2(1.5f, 2));
    editor.RemoveAllLayers();
    editor.CompleteEditLivery();
    CHECK(Seen(door, way) == "");
    CHECK(errors.empty());
}

TEST_CASE_FIXTURE(WrapEditing, "the editor refuses what cannot be done")
{
    CHECK_FALSE(editor.CreateNewLayer(Star));
    editor.StartEditLivery(nullptr);
    editor.StartEditLivery(&model);
    while (!editor.IsMaxCountLayers())
        editor.StartEditLayer(editor.CreateNewLayer(Star));
    CHECK_THROWS_WITH(editor.DuplicateEditingLayer(), "Can't add new layer. Livery layers count reached to maximum.");
    CHECK_THROWS_WITH(editor.MoveLayer(50, 0), "index is out of range.");
    CHECK_THROWS_WITH(editor.MoveLayer(0, -1), "newIndex is out of range.");
    // This is the layer being edited, the last of fifty, so editing ends with it. The two calls
    // that follow leave one message between them.
    editor.RemoveLayer(editor.GetLayer(49));
    editor.RotateEditingLayer(10);
    editor.SetEditingLayerScale(2);
    CHECK(errors == std::vector<std::string>{"No editing livery. Call StartEditLivery before", "car model is null!",
                                             "No editing layer. Call StartEditLayer before"});
    kernel.worker.Unregister(model);                   // as when its car goes
    CHECK_FALSE(editor.isLiveryEditing());
    CHECK_THROWS_WITH(editor.StartEditLivery(&model), "This car was not registered.");
}
