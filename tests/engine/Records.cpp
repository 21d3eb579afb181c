/*
 * Checks that described types go to plain JSON and back without loss, and that reading passes over
 * what it cannot use. The DESCRIBE lines list the fields, and ToPlainJson, FromPlainJson and
 * CopyFields work from those lists, so a new field needs an entry there to be stored. Results are
 * compared as text, as the records have no comparison of their own. The last test stands apart: it
 * tries resource names that ResolvePath must accept or turn down.
 */
#include "engine/OrderedMap.h"
#include "engine/PlainJson.h"
#include "engine/Resources.h"
#include <doctest/doctest.h>

namespace
{
enum class StageKind { Race, Knockout = 5, Solo };
struct Saved { int version = 3; };
struct Point { float x = 0, y = 0; };
struct Car
{
    std::string name;
    bool owned = false;
    StageKind best = StageKind::Race;
    Point place;
    std::vector<int> upgrades;
    std::optional<Point> target;
};
struct Garage : Saved
{
    int money = 30000;
    double time = 0;
    std::vector<Car> cars;
    OrderedMap<std::string, int> counters;
    std::map<int, std::vector<std::vector<float>>> curves;
};
class Stage   // its id is worked out from two fields
{
public:
    int Id() const { return m_chain * 100 + m_order; }
    // Undoes Id: 500203 splits into chain 5002 and order 3.
    void SetId(int id) { m_chain = id / 100; m_order = id % 100; }

private:
    DESCRIBED;
    int m_chain = 5000, m_order = 1;
};
}

// Names are written, but numbers are read too: Solo follows Knockout = 5, so a 6 in the text means
// Solo.
DESCRIBE_ENUM(StageKind, Race, Knockout, Solo);
DESCRIBE(Saved, FIELD(version));
DESCRIBE(Point, FIELD(x), FIELD(y));
DESCRIBE(Car, FIELD(name), FIELD(owned), FIELD(best), FIELD(place), FIELD(upgrades), FIELD(target));
DESCRIBE(Garage, BASE(Saved), FIELD(money), FIELD(time), FIELD(cars), FIELD(counters), FIELD(curves));
DESCRIBE(Stage, PROPERTY("id", Id, SetId), FIELD(m_order));

TEST_CASE("a record survives the way through text")
{
    Garage garage;
    garage.version = 9;
    garage.time = 1.5;
    garage.cars = {{"the \"fast\" one\n", true, StageKind::Knockout, {1, 2.5f}, {1, 2}, Point{3, 4}}, {}};
    garage.counters["zebra"] = 1;
    garage.counters["ant"] = 2;
    garage.curves[-4] = {{1, 2}, {}, {3.5f}};
    const std::string text = ToPlainJson(garage);
    CHECK(text.find(R"("best":"Knockout")") != text.npos);
    CHECK(text.find(R"("zebra":1,"ant":2)") != text.npos);
    Garage read;
    REQUIRE(FromPlainJson(text, read));
    CHECK(ToPlainJson(read) == text);
    Garage copy;
    // Five cars in the way, to show that the copy replaces the list and does not add to it.
    copy.cars.resize(5);
    CopyFields(&copy, &garage, *TypeOf<Garage>());
    CHECK(ToPlainJson(copy) == text);
}

TEST_CASE("what a text lacks keeps its value, and what nobody knows is passed over")
{
    Garage garage;
    // Unknown names are skipped whatever they hold, null leaves money alone but still makes a
    // second car, and the quoted 7 is read as a number.
    CHECK(FromPlainJson(R"({"unknown":{"a":[1,{"b":2}]},"cars":[{"best":6,"new":[[]]},null],"money":null, "version":"7"})", garage));
    CHECK(garage.money == 30000);
    CHECK(garage.version == 7);
    CHECK(garage.cars.at(0).best == StageKind::Solo);
    CHECK(garage.cars.size() == 2);

    // A text cut short or empty fails; one of the wrong shape is read as far as it fits, and 1e99
    // is held at the largest int.
    const struct { const char* text; bool good; } cases[] = {
        {R"({"money":)", false},
        {R"({"money":1e99,"cars":7,"time":{}})", true},
        {R"([1,2])", true},
        {"", false},
    };
    for (const auto& c : cases)
    {
        INFO(c.text);
        CHECK(FromPlainJson(c.text, garage) == c.good);
    }
    CHECK(garage.money == INT32_MAX);

    std::vector<std::vector<int>> deep;
    CHECK(FromPlainJson(std::string(100'000, '[') + std::string(100'000, ']'), deep));   // skipped, not recursed into
}

TEST_CASE("a property is stored like a field")
{
    Stage stage;
    CHECK(ToPlainJson(stage) == R"({"id":500001,"m_order":1})");
    CHECK(FromPlainJson(R"({"id":"500203"})", stage));
    CHECK(stage.Id() == 500203);
}

TEST_CASE("no name leads out of the game's folders")
{
    // Two dots inside a longer name are allowed; as a whole step they are refused, with either
    // slash.
    const struct { const char* name; bool good; } cases[] = {
        {"Prefabs/UI/Menu", true},
        {"a..b/c", true},
        {"../../etc/passwd", false},
        {"a/../../b", false},
        {"/etc/passwd", false},
        {"file:///etc/passwd", false},
        {"C:/boot", false},
        {"a\\..\\b", false},
        {"a\nb", false},
        {"", false},
    };
    for (const auto& c : cases)
    {
        INFO(c.name);
        CHECK(ResolvePath("/game", c.name).has_value() == c.good);
    }
}
