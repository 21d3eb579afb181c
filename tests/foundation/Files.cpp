/*
 * Checks what is written to files and read back: records as XML and packed JSON, scrambled bytes,
 * checksums, folders and the paths of pictures. Most tests make a round trip and compare with the
 * start, and damaged input has to be refused. Those that touch the disk do so in a TemporaryFolder
 * of their own.
 */
#include "engine/Log.h"
#include "engine/Resources.h"
#include "foundation/CryptUtils.h"
#include "foundation/FileUtils.h"
#include "foundation/ResourcesUtils.h"
#include "foundation/XMLHelpers.h"
#include "foundation/spare/JSONUtils.h"
#include "support/Folder.h"
#include <doctest/doctest.h>

namespace
{
enum class MirrorType { None, Both };
struct LevelItem { std::string name; int prob = 0; };
struct PrefabData : LevelItem { float width = 1.5f; MirrorType mirror = MirrorType::None; };
// The defaults matter to the tests: a field that the XML leaves out keeps its own, and numbers is
// not empty, so a reader that adds to it without clearing it is found out.
struct LevelData
{
    int seed = 7;
    bool reversed = false;
    std::vector<PrefabData> prefabs;
    std::vector<int> numbers{1, 2};
    std::optional<DateTime> made;
};
}

DESCRIBE_ENUM(MirrorType, None, Both);
DESCRIBE(LevelItem, FIELD(name), FIELD(prob));
DESCRIBE(PrefabData, STORED_AS("Track.PrefabData"), BASE(LevelItem), FIELD(width), FIELD(mirror));
DESCRIBE(LevelData, FIELD(seed), FIELD(reversed), FIELD(prefabs), FIELD(numbers), FIELD(made));

TEST_CASE("records as XML")
{
    const TemporaryFolder folder;
    LevelData level{.seed = 5, .reversed = true, .prefabs = {{{"a < b", 3}, 0.1f, MirrorType::Both}, {}}, .numbers = {}};
    level.made = DateTime::From(2021, 3, 4, 5, 6, 7);
    // The name already has a dot, and .xml is still added at the end, not put in place of .v2.
    XMLHelpers::SaveXMLData(level, folder / "level.v2");
    const std::string text = ReadFile(folder / "level.v2.xml").value();
    // The fields of the base come before the record's own, and the element is called PrefabData
    // without the "Track." of its stored name.
    CHECK(text.find("\t<prefabs>\n\t\t<PrefabData>\n\t\t\t<name>a &lt; b</name>\n\t\t\t<prob>3</prob>\n\t\t\t<width>0.1</width>") != text.npos);
    // The records have no comparison of their own, so their JSON is compared.
    CHECK(ToPlainJson(XMLHelpers::LoadXMLData<LevelData>(text)) == ToPlainJson(level));

    // The unknown element is skipped with all it holds, so its seed does not reach the level. The
    // byte order mark and the spaces round true do no harm, and an element that is not an int is
    // left out of numbers.
    const LevelData read = XMLHelpers::LoadXMLData<LevelData>(
        "\xef\xbb\xbf<?xml version=\"1.0\"?><LevelData><new><seed>3</seed></new><reversed> true </reversed><numbers><int>4</int><text>5</text>"
        "</numbers></LevelData>");
    CHECK(read.seed == 7);
    CHECK(read.reversed);
    CHECK(read.numbers == std::vector{4});

    // Simple fields may be attributes as well, mixed with elements in one record. An unknown
    // attribute is skipped, and width, which is not given, stays 1.5.
    const LevelData brief = XMLHelpers::LoadXMLData<LevelData>(
        "<LevelData seed='4' new='1'><prefabs><PrefabData name='bend' mirror='Both'><prob>2</prob></PrefabData></prefabs></LevelData>");
    CHECK(ToPlainJson(brief) == ToPlainJson(LevelData{.seed = 4, .prefabs = {{{"bend", 2}, 1.5f, MirrorType::Both}}}));

    // In turn: nothing at all, an element left open, a wrong root, a bad number as element and as
    // attribute, a list as attribute, and an unknown enum name.
    const std::string bad[] = {"", "<LevelData>", "<Other/>", "<LevelData><seed>x</seed></LevelData>",
                               "<LevelData seed='x'/>", "<LevelData numbers='1'/>",
                               "<LevelData><prefabs><PrefabData><mirror>Half</mirror></PrefabData></prefabs></LevelData>"};
    for (const std::string& damaged : bad)
    {
        INFO(damaged);
        CHECK_THROWS_AS(XMLHelpers::LoadXMLData<LevelData>(damaged), XmlError);
    }
}

TEST_CASE("the scrambler of the content cache")
{
    // Worked out apart from this code. Files in players' caches depend on them.
    const std::string zeros(5, '\0');
    CHECK(CryptUtils::EncryptToBytes(zeros, 0) == "\x1a\x0c\x46\x6f\x5d");
    CHECK(CryptUtils::EncryptToBytes(zeros, INT32_MAX) == "\x1a\x0c\x4c\x6f\x5d");
    CHECK(CryptUtils::EncryptToBytes(zeros, 161803399) == "\xd7\x83\x08\xe4\x29");

    const std::string text = "any bytes \xff\x80";
    for (const int seed : {0, 1, 161803398, 161803399, INT32_MAX, INT32_MIN})
    {
        INFO(seed);
        const std::string scrambled = CryptUtils::EncryptToBytes(text, seed);
        CHECK(scrambled != text);
        CHECK(CryptUtils::DecryptToBytes(scrambled, seed) == text);
        // The wrong seed is 1, except when 1 is the right one; then it is 2.
        CHECK(CryptUtils::DecryptToBytes(scrambled, seed == 1 ? 2 : 1) != text);
    }
    // The sign of a seed does not matter. INT32_MIN has no positive twin in an int, so it counts
    // as INT32_MAX.
    CHECK(CryptUtils::EncryptToBytes(text, -5) == CryptUtils::EncryptToBytes(text, 5));
    CHECK(CryptUtils::EncryptToBytes(text, INT32_MIN) == CryptUtils::EncryptToBytes(text, INT32_MAX));
}

TEST_CASE("hashes and packing")
{
    const TemporaryFolder folder;
    // The well-known check value of CRC-32 for these nine digits; another polynomial or bit order
    // would not give it.
    CHECK(CryptUtils::CalcCRC32("123456789") == 0xcbf43926);
    CHECK(CryptUtils::CalcCRC32("") == 0);
    CHECK(CryptUtils::CalcMD5("abc") == "900150983cd24fb0d6963f7d28e17f72");
    const std::string text(200'000, 'a');
    WriteFileWhole(folder / "file", text);
    CHECK(CryptUtils::CalculateMD5(folder / "file") == CryptUtils::CalcMD5(text));
    CHECK_THROWS(CryptUtils::CalculateMD5(folder / "missing"));

    std::string mixed;
    for (int i = 0; i < 5000; ++i)
        mixed += char(i * i * 31 >> 3);
    // Nothing, a single byte, one long run and bytes with little repetition: the extremes for a
    // packer that lives on repeats.
    for (const std::string& bytes : {std::string(), std::string("a"), text, mixed})
        CHECK(LzfDecompress(LzfCompress(bytes)) == bytes);
    // The second argument limits the unpacked size: 200,000 bytes do not fit into 100,000, so
    // there is no result.
    CHECK_FALSE(LzfDecompress(LzfCompress(text), 100'000));
    CHECK_FALSE(LzfDecompress("\xff\xff\xff\xff"));

    JSONUtils::SaveObjectToFileWithCompressing(LevelData{.seed = 9}, folder / "packed");
    // Unpacked by hand, to show that the file is nothing but LZF around plain JSON.
    CHECK(JSONUtils::Deserialize<LevelData>(*LzfDecompress(*ReadFile(folder / "packed")))->seed == 9);
}

TEST_CASE("a folder is emptied but for one")
{
    const TemporaryFolder folder;
    // The folders old and Kept do not exist yet; saving has to make them.
    for (const char* name : {"a.txt", "old/b.txt", "Kept/c.txt"})
        FileUtils::SaveToFile(folder / name, "text");
    // The link leads into the folder that is kept. Clearing must remove the link itself and not
    // follow it, or c.txt would be lost.
    std::filesystem::create_directory_symlink(folder / "Kept", folder / "link");
    // The folder to keep is given in other case and with a slash at the end, and must still be
    // recognised.
    FileUtils::ClearDirectory(folder.path, folder / "KEPT/");
    CHECK(FileUtils::Exist(folder / "Kept/c.txt"));
    CHECK(std::distance(std::filesystem::directory_iterator(folder.path), {}) == 1);

    int errors = 0;
    const Subscription logged = Logged().Subscribe([&errors](LogLevel, std::string_view) { ++errors; });
    // A missing file reads as empty and can be deleted without a word. Clearing a missing folder
    // and saving over a folder do reach the log, with three lines between them.
    CHECK(FileUtils::LoadBytesFromFile(folder / "none") == "");
    FileUtils::Delete(folder / "none");
    CHECK(errors == 0);
    FileUtils::ClearDirectory(folder / "none");
    FileUtils::SaveToFile(folder / "Kept", "text");
    CHECK(errors == 3);
}

TEST_CASE("a download is shown in place of the game's own picture")
{
    // Each sprite is named after the path that was asked for, so the checks can read the path from
    // the name.
    ResourcesUtils::downloadedPicture = [](const std::string& path) { return SpriteRef(new Sprite{.name = path}); };
    CHECK(ResourcesUtils::GetCharacterSprite("gus")->name == "UI/Characters/gus");
    CHECK(ResourcesUtils::GetInventoryItemIcon("fuel")->name == "UI/Inventory/ui-inventory-fuel");
    // Now only the "unknown" icon has a picture, so any other item has to fall back to it.
    ResourcesUtils::downloadedPicture = [](const std::string& path)
    {
        return path == "UI/Inventory/ui-inventory-unknown" ? SpriteRef(new Sprite{.name = path}) : nullptr;
    };
    CHECK(ResourcesUtils::GetInventoryItemIcon("nothing")->name == "UI/Inventory/ui-inventory-unknown");
    // The hook is static and would otherwise answer in later tests too.
    ResourcesUtils::downloadedPicture = nullptr;
}
