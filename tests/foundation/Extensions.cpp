#include "engine/ui/RectTransform.h"
#include "foundation/CloudBuildManifest.h"
#include "foundation/EngineExtensions.h"
#include "foundation/SafeCall.h"
#include "foundation/TransformUtils.h"
#include <doctest/doctest.h>
#include <functional>

static bool IsAbout(Vector3 a, Vector3 b)
{
    return glm::length(a - b) < 1e-4f;
}

TEST_CASE("a callback that fails is logged, one that is missing is not")
{
    std::vector<std::string> lines;
    const Subscription hears = Logged().Subscribe([&lines](LogLevel, std::string_view line) { lines.emplace_back(line); });
    const auto fail = [](const char* why) { throw std::runtime_error(why); };
    const std::function<void()> missing;
    SafeCall(missing);
    TryCatchCall(missing);
    SafeCall(fail, "flat tyre");
    TryCatchCall(fail, "no fuel");
    CHECK(lines == std::vector<std::string>{"Exception in callback: flat tyre", "std.runtime_error: no fuel"});
}

TEST_CASE("places from one transform to another")
{
    const Template root = NewTemplate("root");
    SceneObject& car = NewObject("car", root.get());
    Transform& wheel = NewObject("wheel", &car).transform();
    car.transform().SetLocalPose({10, 0, 0}, Euler(0, 90, 0));
    car.transform().SetLocalScale({2, 2, 2});
    ShiftLocalZ(wheel, 1);
    CHECK(IsAbout(wheel.position(), {12, 0, 0}));
    SetY(wheel, 4);
    CHECK(IsAbout(wheel.localPosition(), {0, 2, 1}));
    CHECK(IsAbout(LinearTransformUtils::LocalToLocalPoint(wheel, root->transform(), Forward), {14, 4, 0}));
    CHECK(IsAbout(LinearTransformUtils::LocalToLocalVector(root->transform(), wheel, Right), {0, 0, 0.5f}));
    CHECK(IsAbout(MatrixExtenstions::ExtractRotation(wheel.ToWorld()) * Forward, Right));
    CHECK(IsAbout(MatrixExtenstions::ExtractScale(wheel.ToWorld()), {2, 2, 2}));
    CHECK(IsAbout(LinearTransformUtils::PerpVectorXZ({}, {0, 5, 9}, 3), {-3, 0, 0}));
    CHECK(LinearTransformUtils::ToScaledNegSpace(5, 10, 1) == doctest::Approx(0.6 - 1.0 / 12));
    CHECK_THROWS(LinearTransformUtils::ToScaledNegSpace(10, 10, 1));
}

TEST_CASE("a widget takes the rectangle of another, or is scaled around it")
{
    const Template root = NewTemplate("root");
    RectTransform &button = RectOf(NewObject("button", root.get())), &frame = RectOf(NewObject("frame", root.get()));
    button.SetPivot({0, 1});
    button.SetOffsets({10, 20}, {190, 60});
    REQUIRE(LinearTransformUtils::ScaleRectBy(frame.object(), button.object(), 10, 5));
    CHECK(IsAbout(frame.transform().localScale(), {2, 0.5f, 1}));
    REQUIRE(LinearTransformUtils::CopyRectTransformFrom(frame.object(), button.object(), true));
    CHECK(frame.WorldCorners() == button.WorldCorners());
    CHECK_FALSE(LinearTransformUtils::CopyRectTransformFrom(*root, button.object(), true));

    const std::vector<Ref<RectTransform>> widgets{nullptr, button, frame};
    CHECK_FALSE(GetFirstInactiveOrNull(widgets));
    SetAllObjectsActive(widgets, false);
    CHECK(GetFirstInactiveOrNull(widgets) == &button);
    SetAllParentsTo(widgets, &NewObject("shelf", root.get()));
    CHECK(root->Find("shelf/frame"));
}

TEST_CASE("a moved curve is flat at its keys")
{
    const AnimationCurve moved = CurveExtensions::MoveValues(AnimationCurve::Linear(0, 0, 4, 32), 10);
    CHECK(moved.Evaluate(1) == doctest::Approx(15));
    CHECK(GetLastKeyTime(moved) == 4);
    CHECK_THROWS(GetLastKeyTime({}));
}

TEST_CASE("kinds of log lines go by severity, not by their numbers")
{
    CHECK(IsPassedThrough(LogType::Warning, LogType::Log));
    CHECK(IsPassedThrough(LogType::Assert, LogType::Error));
    CHECK_FALSE(IsPassedThrough(LogType::Log, LogType::Warning));
    CHECK_FALSE(IsPassedThrough(LogType::Error, LogType::Assert));
    CHECK_FALSE(IsPassedThrough(LogType::Exception, {}));
}

TEST_CASE("the manifest of a build")
{
    CHECK(CloudBuildManifest::Read(R"({"buildNumber": "41", "unknown": 1})").value().buildNumber == "41");
    CHECK_FALSE(CloudBuildManifest::Read("{"));
}
