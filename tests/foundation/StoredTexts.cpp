/*
 * Checks how described records turn into stored text and back. The types at the top are made known
 * by the DESCRIBE lines, which settle the stored class names and the order of members; the tests
 * then serialize, parse and compare mostly as text. Strict parsing reports a misfit as a
 * JsonError, which FailureOf turns into its message, while the skipping form drops the misfit and
 * logs a warning. The expected strings fix the format itself, so a change in spacing, member order
 * or number style shows up here.
 */
#include "engine/Log.h"
#include "engine/OrderedMap.h"
#include "foundation/DynamicTypes.h"
#include "foundation/RecordJson.h"
#include <doctest/doctest.h>

namespace Space
{
// It sits in a namespace so that the stored class name can be seen with it, as Space.Inner, and
// without it.
struct Inner { std::string name; };
}

namespace
{
// The values are single bits, so Red and Green together make 3, a number that has no name of its
// own.
enum class Tint { Red = 1, Green = 2, Blue = 4 };

struct Sample
{
    int count = 0;
    Space::Inner inner;
    std::vector<float> speeds;
    Tint tint = Tint::Red;
    DateTime when;
    // While it is empty the member is left out of the stored text altogether.
    std::optional<std::string> note;
};

// The virtual destructor makes the type polymorphic, which the dynamic_cast to Booster further
// down needs, and lets a derived object be deleted through an Item pointer.
struct Item
{
    virtual ~Item() = default;
    int id = 0;
};
struct Booster : Item { float power = 2; };
struct Chest : Item { std::vector<int> inside; };
// Has the same member as Item but does not derive from it, so a list of items must refuse it.
struct Unrelated { int id = 0; };

class Inventory
{
public:
    std::vector<std::shared_ptr<Item>> items;
    OrderedMap<std::string, int> counts;
    std::map<Tint, std::string> names;
    std::set<int> seen;
    int Level() const { return m_level; }
    // The cap shows whether a reader goes through the setter: a stored 99 must arrive as 10, which
    // a direct write to m_level would not give.
    void SetLevel(int level) { m_level = std::min(level, 10); }
    int hidden() const { return m_hidden; }

private:
    // Opens the private members to the description below, which names m_hidden from outside the
    // class.
    DESCRIBED;
    int m_level = 1, m_hidden = 7;
};

// The numbers start at 1, so a text that is read as 0 can be told from a member that was left
// alone.
struct Scalars
{
    bool yes = false;
    uint8_t small = 1;
    int whole = 1;
    int64_t wide = 1;
    uint64_t positive = 1;
    float real = 1;
    double precise = 1;
    Tint tint = Tint::Red;
    std::string text = "default";
    DateTime when{5};
    std::vector<std::string> list;
};

// An empty result means that the text was parsed. Exceptions other than JsonError pass through and
// fail the test.
template<class T>
std::string FailureOf(std::string_view text)
{
    try
    {
        JSON::Parse<T>(text);
        return "";
    }
    catch (const JsonError& error)
    {
        return error.what();
    }
}

// Puts one member's text into a fresh record and shows what became of it.
std::string Scalar(const std::string& name, const std::string& text)
{
    // The text is pasted in as it is, so a case has to bring its own JSON escapes, and a bare
    // quote in it would end the value early.
    const std::optional<Scalars> read = JSON::Parse<Scalars>("{\"" + name + "\":\"" + text + "\"}");
    // Writing the record out again lets members of different types be compared as text. "absent"
    // would mean that the member was not written.
    return JSON::TryParseNodeValue(JSON::Serialize(*read), name).value_or("absent");
}
}

DESCRIBE_ENUM(Tint, Red, Green, Blue);
DESCRIBE(Space::Inner, FIELD(name));
DESCRIBE(Sample, FIELD(count), FIELD(inner), FIELD(speeds), FIELD(tint), FIELD(when), FIELD(note));
DESCRIBE(Item, STORED_AS("Shop.Item"), FIELD(id));
// Members of the base are written after the type's own, so power comes before id in the expected
// text.
DESCRIBE(Booster, STORED_AS("Shop.Booster"), BASE(Item), FIELD(power));
DESCRIBE(Chest, STORED_AS("Shop.Chest"), BASE(Item), FIELD(inside));
DESCRIBE(Unrelated, STORED_AS("Other.Unrelated"), FIELD(id));
// The property is named first but written after the fields. m_hidden is taken from a text that has
// it, yet does not appear in the output.
DESCRIBE(Inventory, PROPERTY("level", Level, SetLevel), FIELD(items), FIELD(counts), FIELD(names), FIELD(seen),
         FIELD_ONLY_READ(m_hidden));
DESCRIBE(Scalars, FIELD(yes), FIELD(small), FIELD(whole), FIELD(wide), FIELD(positive), FIELD(real), FIELD(precise), FIELD(tint),
         FIELD(text), FIELD(when), FIELD(list));

TEST_CASE("a record in its stored form")
{
    Sample sample{.count = 3, .inner = {"a\"b"}, .speeds = {1.5f, 2}};
    // A tick is 100 nanoseconds, so 891999 of them are 0.0891999 seconds. The stored form cuts
    // this to .0891 and does not round it to .0892.
    sample.when.ticks = DateTime::From(2021, 3, 4, 5, 6, 7).ticks + 891'999;
    const std::string text = JSON::Serialize(sample);
    CHECK(text == R"({"count":"3", "inner":{"name":"a\"b", "__class":"Space.Inner"}, "speeds":[ "1.5", "2" ], "tint":"Red", )"
                  R"("when":"2021-03-04 05:06:07.0891", "__class":"Sample"})");
    // The texts are compared, not the records, because the ticks below the fourth decimal are lost
    // in the first writing.
    CHECK(JSON::Serialize(*JSON::Parse<Sample>(text)) == text);
    CHECK(JSON::Serialize(Space::Inner{}, true) == R"({"name":"", "__class":"Inner"})");
    CHECK(JSON::Serialize(Scalars{}).find("\"list\":[  ]") != text.npos);

    CHECK(JSON::Serialize(5) == "\"5\"");
    CHECK(JSON::Serialize(std::unique_ptr<Item>()) == "\"null\"");
    // A lone scalar can be written but not read back: the result is empty, and nothing is thrown.
    CHECK_FALSE(JSON::Parse<int>("\"5\""));
    CHECK_FALSE(JSON::Parse<Sample>(""));
}

TEST_CASE("objects keep their class, and no text can make another kind")
{
    Inventory inventory;
    auto booster = std::make_shared<Booster>();
    booster->id = 4;
    // The list mixes a derived object, an empty pointer and a plain Item. The empty one keeps its
    // place as "null", so positions survive the round trip.
    inventory.items = {booster, nullptr, std::make_shared<Item>()};
    // Added against the alphabet on purpose: the OrderedMap writes zebra first, as inserted, while
    // the set below turns 7, 3 into 3, 7.
    inventory.counts["zebra"] = 2;
    inventory.counts["ant"] = 1;
    inventory.names[Tint::Blue] = "\n\t";
    inventory.seen = {7, 3};
    inventory.SetLevel(5);
    const std::string text = JSON::Serialize(inventory);
    CHECK(text == R"({"items":[ {"power":"2", "id":"4", "__class":"Shop.Booster"}, "null", {"id":"0", "__class":"Shop.Item"} ], )"
                  R"("counts":{"zebra":"2", "ant":"1"}, "names":{"Blue":"\n\t"}, "seen":[ "3", "7" ], "level":"5", "__class":"Inventory"})");
    const Inventory read = *JSON::Parse<Inventory>(text);
    CHECK(JSON::Serialize(read) == text);
    // The static type is only Item, so it is the stored __class that brought the Booster back.
    CHECK(dynamic_cast<Booster*>(read.items.at(0).get()));
    CHECK(JSON::Parse<Inventory>(R"({"m_hidden":"9", "level":"99"})")->hidden() == 9);
    CHECK(JSON::Parse<Inventory>(R"({"level":"99"})")->Level() == 10);

    Inventory copy;
    CopyFields(&copy, &inventory, *TypeOf<Inventory>());
    CHECK(JSON::Serialize(copy) == text);
    // The pointers differ although the texts agree: CopyFields makes new items and does not share
    // the old ones.
    CHECK(copy.items[0] != inventory.items[0]);

    // An empty failure means that the text is accepted. Chest is found by its simple name even
    // behind a namespace that is gone, but a class that exists and does not fit is reported just
    // like one that does not exist.
    const struct { std::string name, text, failure; } cases[] = {
        {"short names will do", R"({"items":[ {"__class":"Chest"} ]})", ""},
        {"moved to another namespace", R"({"items":[ {"__class":"Old.Chest"} ]})", ""},
        {"a class that is no item", R"({"items":[ {"__class":"Other.Unrelated"} ]})",
         "Cannot find requested type to deserialize - Other.Unrelated"},
        {"a class that is gone", R"({"items":[ {"__class":"Gone"} ]})", "Cannot find requested type to deserialize - Gone"},
        {"a value of another class", R"({"__class":"Shop.Chest"})", "Cannot find requested type to deserialize - Shop.Chest"},
        {"a text for a list", R"({"items":"x"})", "Type mismatch - expected an array but found \"x\""},
        {"a list for a map", R"({"counts":[ "1" ]})", "Type mismatch - expected a class node but found "},
    };
    for (const auto& c : cases)
    {
        INFO(c.name);
        CHECK(FailureOf<Inventory>(c.text) == c.failure);
    }
}

TEST_CASE("scalars are read as they always were")
{
    // 300 wraps in eight bits to 300 - 256 = 44, and a whole number that has a fraction or is too
    // large becomes 0. A float keeps 7 significant digits and a double 15. In 03/04/2021 the month
    // comes first, and an offset is taken off: 05:06:07+03:00 becomes 02:06:07.
    const struct { std::string member, text, result; } cases[] = {
        {"yes", "tRUE", "True"},
        {"yes", " false ", "False"},
        {"yes", "0", "True"},
        {"small", "300", "44"},
        {"whole", "3.5", "0"},
        {"whole", " +12 ", "12"},
        {"whole", "99999999999", "0"},
        {"wide", "-9223372036854775808", "-9223372036854775808"},
        {"real", "0.1234567891", "0.1234568"},
        {"real", "12345678", "1.234568E+07"},
        {"real", "1234567", "1234567"},
        {"real", "0.00001", "1E-05"},
        {"real", "words", "0"},
        {"real", "-Infinity", "-Infinity"},
        {"precise", "0.1234567890123456", "0.123456789012346"},
        {"precise", "1e15", "1E+15"},
        {"tint", "Blue", "Blue"},
        {"tint", "7", "7"},
        {"tint", "Red, Green", "3"},
        {"text", "null", "null"},
        {"text", "", "default"},          // an empty text leaves no member behind
        {"text", "a\\u0416\\ud83d\\ude00\\/\\\\", "aЖ😀/\\"},
        {"when", "2021-03-04", "2021-03-04 00:00:00.0000"},
        {"when", "03/04/2021 05:06:07", "2021-03-04 05:06:07.0000"},
        {"when", "2021-03-04T05:06:07+03:00", "2021-03-04 02:06:07.0000"},
    };
    for (const auto& c : cases)
    {
        INFO(c.member);
        INFO(c.text);
        CHECK(Scalar(c.member, c.text) == c.result);
    }
    CHECK(FailureOf<Scalars>(R"({"tint":"Pink"})") == "Wrong enum value: 'Pink' is not defined in Tint enum");
    // Unlike the 32-bit member, which turns "3.5" into 0, the 64-bit one throws.
    CHECK(FailureOf<Scalars>(R"({"wide":"3.5"})") != "");
    CHECK(FailureOf<Scalars>(R"({"when":"yesterday"})") != "");
    CHECK(FailureOf<Scalars>(R"({"whole":{"a":"1"}})") == R"(Type mismatch - expected 'Int32' but found {"a":"1"})");
    // An empty text adds no element, so the list gets shorter, while "null" stays as an ordinary
    // string.
    CHECK(JSON::Parse<Scalars>(R"({"list":["a", "", "null"]})")->list == std::vector<std::string>{"a", "null"});
}

TEST_CASE("texts of other writers, and damaged ones")
{
    // A refused text counts as whole 0, which differs from the default 1 of a record that was read
    // without that member. The last case is 100000 open brackets: it must end in a refusal and not
    // in an exhausted stack.
    const struct { std::string name, text; bool good; int whole; } cases[] = {
        {"bare values", "{whole: 5, yes: true}", true, 5},
        {"line ends", "{\r\n\t\"whole\" :\n \"5\"\r\n}", true, 5},
        {"unknown members", R"({"new":{"a":[{"b":"1"}]}, "whole":"5"})", true, 5},
        {"an object without a name", R"({{"whole":"7"}, "whole":"5"})", true, 5},
        {"an open quote", R"({"whole":"5)", false, 0},
        {"one bracket too many", R"({"whole":"5"}})", false, 0},
        {"cut off", R"({"whole":"5", "list":[ "a")", false, 0},
        {"half a character code", R"({"text":"\u04"})", false, 0},
        {"endless depth", std::string(100'000, '['), false, 0},
    };
    for (const auto& c : cases)
    {
        INFO(c.name);
        const std::optional<Scalars> read = JSON::TryParse<Scalars>(c.text, false);
        CHECK(read.has_value() == c.good);
        CHECK((read ? read->whole : 0) == c.whole);
    }
    CHECK(FailureOf<Scalars>("{}}") == "JSON Parse: Too many closing brackets");
    CHECK(FailureOf<Scalars>("{\"a") == "JSON Parse: Quotation marks seems to be messed up.");
}

TEST_CASE("with errors skipped, only what does not fit is lost")
{
    int warnings = 0;
    const Subscription logged = Logged().Subscribe([&warnings](LogLevel, std::string_view text)
    {
        // The comparison adds 1 for a line with the mark and 0 for others, so unrelated log lines
        // do not disturb the count.
        warnings += text.find("JSON -> [silent] ") != text.npos;
    });
    // Four things do not fit: the class Gone, the text for inside, the list under b and the object
    // in seen. The chest itself survives with an empty list, since only the innermost misfit is
    // dropped.
    const auto read = JSON::ParseAndSkipErrors<Inventory>(
        R"({"items":[ {"id":"1"}, {"__class":"Gone"}, {"id":"3", "__class":"Shop.Chest", "inside":"x"} ],
            "counts":{"a":"1", "b":[ "2" ], "c":"3"}, "seen":[ "1", {}, "2" ]})");
    REQUIRE(read);
    CHECK(JSON::Serialize(*read) == R"({"items":[ {"id":"1", "__class":"Shop.Item"}, {"inside":[  ], "id":"3", "__class":"Shop.Chest"} ], )"
                                    R"("counts":{"a":"1", "c":"3"}, "names":{}, "seen":[ "1", "2" ], "level":"1", "__class":"Inventory"})");
    CHECK(warnings == 4);

    // NaN, an infinity and an enum number without a name add three warnings, making seven, and
    // leave the defaults. The strict form above accepts both -Infinity and the 7.
    const auto scalars = JSON::ParseAndSkipErrors<Scalars>(R"({"real":"NaN", "precise":"-Infinity", "tint":"7", "whole":"5"})");
    CHECK(JSON::Serialize(scalars.value()) == JSON::Serialize(Scalars{.whole = 5}));
    CHECK(warnings == 7);
}

TEST_CASE("an object that exists keeps what the text lacks, but nothing inside what the text has")
{
    Sample sample{.count = 3, .inner = {"old"}, .speeds = {1, 2, 3}, .note = "kept"};
    // The members missing here, count and note, keep their values. Those present start afresh:
    // speeds becomes {7} instead of growing, and the empty name replaces "old", although an empty
    // text is otherwise treated as no value.
    JSON::Parse(R"({"inner":{"name":""}, "speeds":[ "7" ], "__class":"Sample"})", sample);
    CHECK(sample.count == 3);
    CHECK(sample.note == "kept");
    CHECK(sample.inner.name == "");
    CHECK(sample.speeds == std::vector<float>{7});
    // With the last argument true the three misfits are passed over, and count, which comes after
    // them, is still read.
    JSON::Parse(R"({"inner":"x", "speeds":"x", "tint":"x", "count":"4"})", sample, true);
    CHECK(sample.count == 4);
    CHECK(sample.speeds == std::vector<float>{7});
    // An object that exists cannot change its type, so the class in the text has to match it. The
    // message gives the stored name and then the one in C++.
    CHECK_THROWS_WITH(JSON::Parse(R"({"__class":"Shop.Item"})", sample),
                      "Type mismatch - field with type Sample cannot be assigned from incoming type Shop.Item (Item)");
}

TEST_CASE("single members, and a form for people")
{
    const std::string text = R"({"e":{"id":"5"}, "d":"x", "n":[ "1", "2" ]})";
    CHECK(JSON::TryParseNodeObject<Item>(text, "e")->id == 5);
    CHECK(JSON::TryParseNodeObject<std::vector<int>>(text, "n")->size() == 2);
    // A member of the wrong kind and a missing one both give an empty result and no exception.
    CHECK_FALSE(JSON::TryParseNodeObject<Item>(text, "d"));
    CHECK_FALSE(JSON::TryParseNodeObject<Item>(text, "gone"));
    CHECK(JSON::TryParseNodeValue(text, "d") == "x");
    CHECK_FALSE(JSON::TryParseNodeValue("{\"", "d", false));
    CHECK(JSON::Format(R"({"a":"1", "b":[ "x" ]})") ==
          "{\n    \"a\":\"1\",\n    \"b\":\n    [\n        \"x\"\n    ]\n}\n");
    // The value holds an escaped quote, a comma and a bracket. Being inside a string, they must
    // not start new lines or change the indent.
    CHECK(JSON::Format(R"({"a":"\",{"})") == "{\n    \"a\":\"\\\",{\"\n}\n");
}

TEST_CASE("a text with too many values is refused, wherever they stand")
{
    const auto read = [](const std::string& text)
    {
        // Each inner list has 9 numbers, far below the 200 for one list, so only the total of 50
        // can refuse: three lists bring 27 numbers, six bring 54.
        return JSON::TryParseNodeObject<std::vector<std::vector<int>>>(text, "d", false, {.list = 200, .values = 50}).has_value();
    };
    const std::string lists = "[1,1,1,1,1,1,1,1,1]";
    CHECK(read(fmt::format(R"({{"d":[{0},{0},{0}]}})", lists)));
    CHECK_FALSE(read(fmt::format(R"({{"d":[{0},{0},{0},{0},{0},{0}]}})", lists)));
    // The long lists stand under a member that is not asked for, so values are counted for the
    // whole text and not just for the part that is returned.
    CHECK_FALSE(read(fmt::format(R"({{"d":[],"unread":[{0},{0},{0},{0},{0},{0}]}})", lists)));
}

TEST_CASE("types are found by their simple name")
{
    using Utils::DynamicTypesManager;
    CHECK(DynamicTypesManager::GetTypes("Booster") == std::vector{TypeOf<Booster>()});
    // Only the part after the last dot is a key here, so the stored name in full finds nothing.
    CHECK(DynamicTypesManager::GetTypes("Shop.Booster").empty());
    CHECK(DynamicTypesManager::GetFirstDerivedType<Item>("Booster") == TypeOf<Booster>());
    // A type does not count as derived from itself. For the same reason the next check gets two
    // types, Booster and Chest.
    CHECK_FALSE(DynamicTypesManager::GetFirstDerivedType<Item>("Item"));
    CHECK(DynamicTypesManager::GetInterfacedTypes(*TypeOf<Item>()).size() == 2);
}
