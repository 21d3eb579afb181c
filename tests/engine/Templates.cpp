/*
 * Writes small JSON and text files into a temporary folder, makes it the resource folder, and
 * checks what loading makes of them. Content must exist before the first load: it sets the folders
 * and gathers the log in which complaints are looked for. The descriptions tie the keys in a file
 * to fields, and a registered component can be named in a template, which Instantiate then turns
 * into live objects.
 */
#include "engine/Log.h"
#include "engine/PlainJson.h"
#include "engine/Scene.h"
#include "engine/Template.h"
#include "support/Folder.h"
#include <doctest/doctest.h>

namespace
{
struct Tuning
{
    int laps = 3;
    std::vector<Vector3> places;
    std::set<std::string> tags;
    DateTime from;
};

class Lamp : public Component
{
public:
    float power = 1;
    Color color;
};

class Barrier : public Component
{
public:
    const std::vector<Ref<Lamp>>& lamps() const { return m_lamps; }
    const Tuning* tuning() const { return m_tuning.get(); }
    SceneObject* self() const { return m_self.get(); }

private:
    // Lets DESCRIBE, which stands outside the class, get at the private fields.
    DESCRIBED;
    std::vector<Ref<Lamp>> m_lamps;
    Ref<SceneObject> m_self;
    std::shared_ptr<const Tuning> m_tuning;
};

// A game whose built-in files are the given ones, and what it complained about.
struct Content
{
    Content(std::initializer_list<std::pair<const char*, const char*>> files)
    {
        for (const auto& [name, text] : files)
            WriteFileWhole(folder / name, text);
        SetFolders({folder.path, folder / "made", folder / "data"});
    }
    ~Content()
    {
        // The scenes are unloaded before the folders are put back; afterwards the members die in
        // reverse order, so the log's subscription ends before the string it writes to.
        UnloadAllScenes();
        SetFolders(before);
    }

    TemporaryFolder folder;
    Folders before = GetFolders();
    std::string log;
    Subscription logged = Logged().Subscribe([this](LogLevel, std::string_view text) { (log += text) += '\n'; });
};
}

DESCRIBE(Tuning, FIELD(laps), FIELD(places), FIELD(tags), FIELD(from));
DESCRIBE(Lamp, FIELD(power), FIELD(color));
DESCRIBE(Barrier, FIELD(m_lamps), FIELD(m_self), FIELD(m_tuning));
TEMPLATE_COMPONENT(Lamp);
TEMPLATE_COMPONENT(Barrier);

TEST_CASE("a resource is loaded once, by its path without ending")
{
    // A vector may be a list or an object whose missing parts are 0, the second "b" falls away in
    // the set, and a date without a time means midnight.
    const Content content{
        {"Settings/Tuning.json", R"({"laps": 5, "places": [[1, 2, 3], {"y": 4}], "tags": ["b", "a", "b"], "from": "2021-03-04"})"},
        {"Texts/Hello.txt", "hello"},
        {"made/Texts/Made.txt", "made"},
        {"Settings/Damaged.json", R"({"laps": 5)"},
    };
    auto tuning = LoadResource<Tuning>("Settings/Tuning");
    REQUIRE(tuning);
    CHECK(ToPlainJson(*tuning) == R"({"laps":5,"places":[{"x":1,"y":2,"z":3},{"x":0,"y":4,"z":0}],"tags":["a","b"],)"
                             R"("from":"2021-03-04 00:00:00.0000"})");
    CHECK(LoadResource<Tuning>("Settings/Tuning") == tuning);
    CHECK(LoadResource<TextAsset>("Settings/Tuning")->text.starts_with("{"));
    CHECK(LoadResource<TextAsset>("Texts/Hello")->text == "hello");
    CHECK(LoadResource<TextAsset>("Texts/Made")->text == "made");
    CHECK_FALSE(LoadResource<TextAsset>("Texts"));
    // From the "made" folder this path would lead to the existing Texts/Hello.txt, and it is still
    // refused.
    CHECK_FALSE(LoadResource<TextAsset>("../Texts/Hello"));

    // Nothing has complained yet, since a damaged file is noticed only when it is asked for.
    CHECK(content.log.find("Damaged") == std::string::npos);
    CHECK_FALSE(LoadResource<Tuning>("Settings/Damaged"));
    CHECK(content.log.find("Settings/Damaged.json") != std::string::npos);

    // A weak pointer watches without holding: while tuning is held the resource survives the
    // clearing, and once that is reset it goes.
    const std::weak_ptr<const Tuning> watched = tuning;
    ForgetUnusedResources();
    CHECK(LoadResource<Tuning>("Settings/Tuning") == tuning);
    tuning.reset();
    ForgetUnusedResources();
    CHECK(watched.expired());
}

TEST_CASE("a part made from another template keeps what its file leaves out")
{
    // References are paths from the object that holds them: "left/lamp" goes down two levels and
    // "" is the object itself.
    const Content content{
        {"Settings/Tuning.json", R"({"laps": 7})"},
        {"Props/Cone.json", R"({"tag": "cone", "components": [{"type": "Lamp", "power": 5}], "children": [{"name": "tip"}]})"},
        {"Props/Barrier.json", R"({
            "layer": 21, "position": [0, 0.5, 0], "rotation": [0, 90, 0],
            "components": [{"type": "Barrier", "m_lamps": ["left/lamp", "right"], "m_self": "", "m_tuning": "Settings/Tuning"}],
            "children": [
                {"name": "left", "children": [{"name": "lamp", "active": false, "components": [{"type": "Lamp", "color": {"g": 0.5}}]}]},
                {"name": "right", "template": "Props/Cone", "components": [{"type": "Lamp", "color": [1, 0, 0, 1]}]}
            ]
        })"},
    };
    const auto file = LoadResource<SceneObject>("Props/Barrier");
    REQUIRE(file);
    CHECK(LoadResource<SceneObject>("Props/Barrier") == file);
    CHECK(content.log == "");

    const SceneObject& object = Instantiate(*file);
    const Barrier& barrier = *object.Get<Barrier>();
    CHECK(object.name == "Barrier(Clone)");
    CHECK(object.layer() == 21);
    CHECK(Distance(object.transform().forward(), Right) < 0.001f);
    // The copy's reference leads to the copy, not to the template it was made from.
    CHECK(barrier.self() == &object);
    CHECK(barrier.tuning()->laps == 7);
    REQUIRE(barrier.lamps().size() == 2);
    CHECK(&barrier.lamps()[0]->object() == object.Find("left/lamp"));
    CHECK_FALSE(barrier.lamps()[0]->object().activeSelf());
    // The file gives only g, so the other three keep the 1 they have by default.
    CHECK(barrier.lamps()[0]->color == Color{1, 0.5f, 1, 1});

    const SceneObject* right = object.Find("right");
    CHECK(&barrier.lamps()[1]->object() == right);
    CHECK(right->tag == "cone");
    CHECK(right->components().size() == 1);          // the cone's own lamp, changed
    CHECK(right->Get<Lamp>()->power == 5);
    CHECK(right->Get<Lamp>()->color == Color{1, 0, 0, 1});
    CHECK(right->Find("tip"));
    CHECK(Instantiate(*LoadResource<SceneObject>("Props/Cone")).Get<Lamp>()->power == 5);
}

TEST_CASE("what is wrong in a template is named, and the rest works")
{
    // A fault in one part leaves the template loaded with a complaint, while text that does not
    // parse or is no object gives nothing. "Bad" is the name each case is saved under, so a child
    // made from it would contain itself without end.
    const struct { std::string name; const char* text; bool loads; const char* complaint; } cases[] = {
        {"only registered types", R"({"components": [{"type": "Tuning"}, {"type": "Lamp"}]})", true, "no component 'Tuning'"},
        {"a reference to nothing", R"({"components": [{"type": "Barrier", "m_lamps": ["gone"]}]})", true, "nothing is at 'gone'"},
        {"a part of itself", R"({"children": [{"template": "Bad"}, {}]})", true, "part of itself"},
        {"a missing part", R"({"children": [{"template": "Gone"}]})", true, "no template 'Gone'"},
        {"children that are none", R"({"children": [3, "x"], "components": 5})", true, "must be"},
        {"half a file", R"({"children": )", false, "damaged"},
        {"not an object", "[]", false, "damaged"},
    };
    for (const auto& c : cases)
    {
        INFO(c.name);
        // A new folder and an empty log for each case; the earlier "Bad" must not be found again
        // under the same name.
        const Content content{{"Bad.json", c.text}};
        CHECK(bool(LoadResource<SceneObject>("Bad")) == c.loads);
        CHECK(content.log.find(c.complaint) != std::string::npos);
    }
}
