/*
 * Checks helpers that find, move and fit scene objects. Objects made without a parent stay in the
 * scene, so the tests that make them end with UnloadAllScenes, while others hang theirs under a
 * template root. Positions are worked out by hand from a parent that is turned and scaled, so a
 * helper that mixes up local and world space gives a wrong number.
 */
#include "engine/Scene.h"
#include "engine/ui/RectTransform.h"
#include "foundation/ObjectExtensions.h"
#include "foundation/TransformUtils.h"
#include "foundation/spare/SceneHelpers.h"
#include <doctest/doctest.h>

// Compares by distance, because a turn of 90 degrees leaves small remainders where exact zeros are
// expected.
static bool IsAbout(Vector3 a, Vector3 b)
{
    return glm::length(a - b) < 1e-4f;
}

TEST_CASE("a service that exists once stays the first one")
{
    class Wallet : public Component {};
    std::string line;
    const Subscription hears = Logged().Subscribe([&line](LogLevel, std::string_view text) { line = text; });
    Wallet& first = NewObject("first").Add<Wallet>();
    Wallet& second = NewObject("second").Add<Wallet>();
    // The helper returns the instance to keep, and the caller has to store it. The second call
    // gets the first wallet back and logs both objects.
    Ref<Wallet> instance = InitInstance(first, Ref<Wallet>());
    instance = InitInstance(second, instance);
    CHECK(instance == &first);
    CHECK(line.ends_with("this MB: second instance MB: first"));
    // Only the holder can give the place up: releasing the second changes nothing, releasing the
    // first leaves it empty.
    instance = ReleaseInstance(second, instance);
    CHECK(instance == &first);
    CHECK_FALSE(ReleaseInstance(first, instance));
    UnloadAllScenes();
}

TEST_CASE("children by name, paths and poses")
{
    SceneObject& car = NewObject("car");
    SceneObject& left = NewObject("wheel", &car);
    SceneObject& inner = NewObject("wheel", &left);
    SceneObject& right = NewObject("wheel", &car);
    // The search goes down before it goes on, so the inner wheel comes ahead of the right one.
    CHECK(FindChildrenWithName(car, "wheel", true) == std::vector<SceneObject*>{&left, &inner, &right});
    CHECK(FindChildrenWithName(car, "wheel", false).size() == 2);
    CHECK(GetFullPath(inner) == "car/wheel/wheel");
    right.transform().SetPose({1, 2, 3}, Euler(0, 90, 0));
    const TransformMemento before(right.transform());
    // Taken before the wheel gets a new parent, since AddChildResetPRS overwrites the pose that
    // Restore has to bring back.
    AddChildResetPRS(inner, right, {0, 5, 0});
    CHECK(right.transform().localPosition() == Vector3(0, 5, 0));
    before.Restore(right.transform());
    CHECK(Distance(right.transform().position(), {1, 2, 3}) < 1e-5f);
    UnloadAllScenes();
}

TEST_CASE("places from one transform to another")
{
    const Template root = NewTemplate("root");
    SceneObject& car = NewObject("car", root.get());
    Transform& wheel = NewObject("wheel", &car).transform();
    // The turn points the car's forward along world X and the scale doubles it. One step along
    // local Z therefore moves the wheel from x = 10 to 12.
    car.transform().SetLocalPose({10, 0, 0}, Euler(0, 90, 0));
    car.transform().SetLocalScale({2, 2, 2});
    ShiftLocalZ(wheel, 1);
    CHECK(IsAbout(wheel.position(), {12, 0, 0}));
    // The height is meant in world space, so local y becomes 4 / 2 = 2.
    SetY(wheel, 4);
    CHECK(IsAbout(wheel.localPosition(), {0, 2, 1}));
    // Forward of the wheel is two units along world X, added to its place (12, 4, 0).
    CHECK(IsAbout(LinearTransformUtils::LocalToLocalPoint(wheel, root->transform(), Forward), {14, 4, 0}));
    // A vector ignores position: world X is the wheel's forward, and the scale of 2 shrinks its
    // length to 0.5.
    CHECK(IsAbout(LinearTransformUtils::LocalToLocalVector(root->transform(), wheel, Right), {0, 0, 0.5f}));
    CHECK(IsAbout(MatrixExtenstions::ExtractRotation(wheel.ToWorld()) * Forward, Right));
    CHECK(IsAbout(MatrixExtenstions::ExtractScale(wheel.ToWorld()), {2, 2, 2}));
    // Height is left out, so the direction is plain Z. Its perpendicular of length 3 is (-3, 0,
    // 0).
    CHECK(IsAbout(LinearTransformUtils::PerpVectorXZ({}, {0, 5, 9}, 3), {-3, 0, 0}));
    CHECK(LinearTransformUtils::ToScaledNegSpace(5, 10, 1) == doctest::Approx(0.6 - 1.0 / 12));
    CHECK_THROWS(LinearTransformUtils::ToScaledNegSpace(10, 10, 1));
}

TEST_CASE("a widget takes the rectangle of another, or is scaled around it")
{
    const Template root = NewTemplate("root");
    RectTransform &button = RectOf(NewObject("button", root.get())), &frame = RectOf(NewObject("frame", root.get()));
    // The pivot is moved to a corner so that a copy which assumes equal pivots would land beside
    // the button.
    button.SetPivot({0, 1});
    button.SetOffsets({10, 20}, {190, 60});
    REQUIRE(LinearTransformUtils::ScaleRectBy(frame.object(), button.object(), 10, 5));
    // The button is 180 by 40. With 10 and 5 added on both sides it is 200 by 50, which makes 2
    // and 0.5 for a frame of 100 by 100.
    CHECK(IsAbout(frame.transform().localScale(), {2, 0.5f, 1}));
    REQUIRE(LinearTransformUtils::CopyRectTransformFrom(frame.object(), button.object(), true));
    CHECK(frame.WorldCorners() == button.WorldCorners());
    CHECK_FALSE(LinearTransformUtils::CopyRectTransformFrom(*root, button.object(), true));

    // The list starts with an empty reference, which the helpers must pass over; it does not count
    // as an inactive widget either.
    const std::vector<Ref<RectTransform>> widgets{nullptr, button, frame};
    CHECK_FALSE(GetFirstInactiveOrNull(widgets));
    SetAllObjectsActive(widgets, false);
    CHECK(GetFirstInactiveOrNull(widgets) == &button);
    SetAllParentsTo(widgets, &NewObject("shelf", root.get()));
    CHECK(root->Find("shelf/frame"));
}

TEST_CASE("a widget keeps out of the notches on the sides that are asked for")
{
    SafeAreaSupport& support = NewObject("panel").Add<SafeAreaSupport>();
    support.fixTop = true;
    // The safe area ends at 50 + 1850 = 1900 of 2000, so the top anchor goes to 0.95. The other
    // sides were not asked for: the 50 below and the margin at the left change nothing.
    support.Fit({100, 50, 1000, 1850}, {1200, 2000});
    CHECK(RectOf(support).anchorMax() == Vector2(0.5f, 0.95f));
    CHECK(RectOf(support).anchorMin() == Vector2(0.5f, 0));
    UnloadAllScenes();
}
