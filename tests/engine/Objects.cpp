/*
 * Each test builds objects in the active scene, drives them and compares what came out, either as
 * a string of letters or in the objects themselves. Reporter components append to the shared
 * string, and Happened hands it over and empties it, so a check covers what took place since the
 * last one. Frame moves the fake clock by 0.02 and runs one turn of the loop. The fixture unloads
 * all scenes and gives back the clocks after each test, so that no object or report carries over.
 */
#include "engine/Loop.h"
#include "engine/Scene.h"
#include "engine/Time.h"
#include <doctest/doctest.h>

namespace
{
std::string happened;   // what the components below report, in order

std::string Happened()
{
    return std::exchange(happened, {});
}

struct ISpawned
{
    virtual ~ISpawned() = default;
    virtual void OnSpawn(int place) = 0;
};

// Writes one letter per callback with its name after it: A for Awake, E enable, S start, U update,
// D disable, X destroy. OnSpawn writes the number alone.
class Reporter : public Component, public ISpawned
{
public:
    std::string name;
    bool destroysItself = false, throws = false;

    void Awake() override { happened += "A" + name; }
    void OnEnable() override { happened += "E" + name; }
    void Start() override { happened += "S" + name; }
    void Update() override
    {
        happened += "U" + name;
        if (throws)
            throw std::runtime_error("expected");
        if (!destroysItself)
            return;
        DestroyNow(object());
        happened += "+" + name;             // its memory must still be good
    }
    void OnDisable() override { happened += "D" + name; }
    void OnDestroy() override { happened += "X" + name; }
    void OnSpawn(int place) override { happened += std::to_string(place); }
};

// The first four fields must be redirected in a copy; outside must keep its target, and Fresh
// fields start anew with the value given here.
class CarPart : public Component
{
public:
    Ref<SceneObject> wheel;
    Ref<ISpawned> interface;
    std::vector<Ref<CarPart>> others;
    std::map<int, Ref<SceneObject>> byNumber;
    Ref<SceneObject> outside;
    Fresh<bool> done;
    Fresh<int> chosen = -1;
    Fresh<std::unique_ptr<int>> owned;
};

Reporter& Report(SceneObject& object, const std::string& name)
{
    // Asleep while the component is added, so that Awake and OnEnable run after the name is set
    // and report it.
    object.SetActive(false);
    Reporter& reporter = object.Add<Reporter>();
    reporter.name = name;
    object.SetActive(true);
    return reporter;
}

struct ObjectsFixture
{
    FakeClocks clocks;
    ObjectsFixture() { Time::UseClocks(&clocks); }
    ~ObjectsFixture()
    {
        // Dying components still write to the string, so it is emptied last.
        UnloadAllScenes();
        Time::UseClocks(nullptr);
        Happened();
    }
    std::string Frame()
    {
        clocks.Advance(0.02);
        RunFrame();
        return Happened();
    }
};
}

TEST_CASE_FIXTURE(ObjectsFixture, "components wake, start, sleep and die in order")
{
    SceneObject& car = NewObject("car");
    SceneObject& wheel = NewObject("wheel", &car);
    Report(car, "c");
    Report(wheel, "w");
    CHECK(Happened() == "AcEcAwEw");
    CHECK(Frame() == "ScSwUcUw");
    car.SetActive(false);
    CHECK(Frame() == "DcDw");
    car.SetActive(true);
    CHECK(Frame() == "EcEwUcUw");
    Destroy(car);
    // Destroy waits for the end of the frame: both objects update once more, then the whole
    // subtree is disabled before any of it is destroyed.
    CHECK(Frame() == "UcUwDcDwXcXw");
    CHECK(Frame() == "");
}

TEST_CASE_FIXTURE(ObjectsFixture, "an inactive object wakes when it is first shown")
{
    SceneObject& panel = NewObject("panel");
    panel.SetActive(false);
    panel.Add<Reporter>().name = "p";
    CHECK(Frame() == "");
    panel.SetActive(true);
    CHECK(Happened() == "ApEp");
}

TEST_CASE_FIXTURE(ObjectsFixture, "a component may destroy its own object or throw")
{
    Report(NewObject("a"), "a").destroysItself = true;
    Report(NewObject("b"), "b").throws = true;
    Report(NewObject("c"), "c");
    Happened();
    // All starts come first. The first object dies inside its own update, hence DaXa before the +,
    // and the exception from b stops neither c nor b's update in the next frame.
    CHECK(Frame() == "SaSbScUaDaXa+aUbUc");
    CHECK(Frame() == "UbUc");
}

TEST_CASE_FIXTURE(ObjectsFixture, "references inside a copied subtree point into the copy")
{
    SceneObject& other = NewObject("other");
    SceneObject& car = NewObject("car");
    SceneObject& wheel = NewObject("wheel", &car);
    CarPart& part = car.Add<CarPart>();
    CarPart& second = wheel.Add<CarPart>();
    part.wheel = wheel;
    part.interface = wheel.Add<Reporter>();
    part.others = {&second, &part};
    part.byNumber[7] = wheel;
    part.outside = other;
    part.done = true;
    part.chosen = 3;
    part.owned = std::make_unique<int>(1);

    CarPart& copy = Instantiate(part);
    CHECK(copy.object().name == "car(Clone)");
    SceneObject* copiedWheel = copy.object().Find("wheel");
    REQUIRE(copiedWheel);
    CHECK(copiedWheel != &wheel);
    CHECK(copy.wheel.get() == copiedWheel);
    CHECK(copy.interface.get() == copiedWheel->Get<ISpawned>());
    CHECK(copy.others[0].get() == copiedWheel->Get<CarPart>());
    CHECK(copy.others[1].get() == &copy);
    CHECK(copy.byNumber[7].get() == copiedWheel);
    CHECK(copy.outside.get() == &other);
    CHECK_FALSE(copy.done);
    CHECK(copy.chosen == -1);
    CHECK_FALSE(copy.owned);

    DestroyNow(car);
    CHECK_FALSE(part.wheel);                // reads as null everywhere, while the memory is still there
    CHECK(part.wheel.HasReference());
    CHECK(copy.wheel);
    CHECK_THROWS(part.wheel->SetActive(true));
}

TEST_CASE_FIXTURE(ObjectsFixture, "a component that cannot be copied says so and leaves nothing behind")
{
    class Owner : public Component
    {
        // Not wrapped in Fresh, so copying the component has no way to deal with it.
        std::unique_ptr<int> m_thing;
    };
    SceneObject& object = NewObject("thing");
    object.Add<Owner>();
    const size_t before = ActiveScene().roots().size();
    CHECK_THROWS(Instantiate(object));
    CHECK(ActiveScene().roots().size() == before);
}

TEST_CASE_FIXTURE(ObjectsFixture, "messages reach every component with the interface")
{
    SceneObject& car = NewObject("car");
    car.Add<Reporter>();
    car.Add<CarPart>();
    car.Add<Reporter>();
    Happened();
    car.Send(&ISpawned::OnSpawn, 3);
    CHECK(Happened() == "33");
}

TEST_CASE_FIXTURE(ObjectsFixture, "poses follow the parent")
{
    SceneObject& car = NewObject("car");
    SceneObject& wheel = NewObject("wheel", &car);
    wheel.transform().SetLocalPosition({1, 0, 0});
    // The turn takes the local (1, 0, 0) to (0, 0, -1), which added to (10, 0, 0) gives the
    // position checked.
    car.transform().SetLocalPose({10, 0, 0}, Euler(0, 90, 0));
    CHECK(Distance(wheel.transform().position(), {10, 0, -1}) < 1e-5f);      // to the right of a car that looks right
    // Without a second argument the world pose is kept and the local one worked out anew; false
    // further down keeps the local pose, so a wheel at zero lands on the car.
    wheel.SetParent(nullptr);
    CHECK(Distance(wheel.transform().localPosition(), {10, 0, -1}) < 1e-5f);
    wheel.transform().SetPosition({});
    wheel.SetParent(&car, false);
    CHECK(Distance(wheel.transform().position(), {10, 0, 0}) < 1e-5f);
    CHECK_THROWS(car.SetParent(&wheel));
}

TEST_CASE_FIXTURE(ObjectsFixture, "a scene load takes everything but what is kept")
{
    RegisterScene("Next", [] { NewObject("road"); });
    SceneObject& kept = NewObject("kept");
    KeepAcrossLoads(kept);
    NewObject("old");
    // Just a request: the old scene stands until the next frame, and a name that is not registered
    // sets failed and leaves the scene as it is.
    const auto load = LoadScene("Next");
    CHECK_FALSE(load->done);
    CHECK(FindObject("old"));
    Frame();
    CHECK(load->done);
    CHECK_FALSE(FindObject("old"));
    CHECK(FindObject("road"));
    CHECK(FindObject("kept") == &kept);
    const auto missing = LoadScene("Nowhere");
    Frame();
    CHECK(missing->failed);
    CHECK(FindObject("road"));
}

TEST_CASE_FIXTURE(ObjectsFixture, "the loop runs components in the order of its list")
{
    class Physics : public Component { void Update() override { happened += "P"; } };
    class Input : public Component { void Update() override { happened += "I"; } };
    class Rest : public Component { void Update() override { happened += "R"; } };
    SceneObject& object = NewObject("all");
    object.Add<Rest>();
    object.Add<Physics>();
    object.Add<Input>();
    // OtherUpdates takes the components the list does not name, here Rest. The components were
    // added in the order R, P, I, so IPR can come from the list alone.
    SetLoop({}, {UpdatesOf<Input>("input"), UpdatesOf<Physics>("physics"), OtherUpdates(), {"destruction", FreeDestroyed}});
    CHECK(Frame() == "IPR");
    SetLoop({}, {});                       // back to the standard one
    CHECK(Frame() == "RPI");
}
