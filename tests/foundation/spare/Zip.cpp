/*
 * Checks packed texts and bytes, which are gzip data behind a four-byte size, and exact reads from
 * a stream. Damaged input gives an empty result when unzipping, but an exception when reading.
 */
#include "foundation/spare/Zip.h"
#include <doctest/doctest.h>
#include <sstream>

TEST_CASE("zipped texts come back, and those of other writers are read")
{
    for (const std::string& text : {std::string(), std::string("a"), std::string("ab"), std::string("Трасса"), std::string(99999, 'x')})
        CHECK(Unzip(Zip(text)) == text);
    // A fixed text pins the format: if Zip and Unzip changed together, the round trips above would
    // still pass.
    CHECK(Unzip("BQAAAB+LCAAAAAAAAgPLSM3JyQcAhqYQNgUAAAA=") == "hello");
    CHECK_FALSE(Unzip("no Base64!"));
    CHECK_FALSE(Unzip("AAA="));
}

TEST_CASE("the size before zipped bytes is only a claim")
{
    const std::vector<uint8_t> bytes{1, 2, 3, 4, 5};
    std::vector<uint8_t> packed = Zip(bytes);
    // The size comes first with its lowest byte in front, then the two bytes that open gzip data.
    CHECK(std::vector(packed.begin(), packed.begin() + 6) == std::vector<uint8_t>{5, 0, 0, 0, 0x1F, 0x8B});
    CHECK(Unzip(packed, 5) == bytes);
    // The second argument limits the size, and a claim of 5 is above 4.
    CHECK_FALSE(Unzip(packed, 4));
    // A claim that is too small cuts the result, and one that is too large fills it up with zeros.
    packed[0] = 2;
    CHECK(Unzip(packed) == std::vector<uint8_t>{1, 2});
    packed[0] = 6;
    CHECK(Unzip(packed) == std::vector<uint8_t>{1, 2, 3, 4, 5, 0});
    // The highest byte now claims about 4 GB, which is refused even without a limit from the
    // caller.
    packed[3] = 0xFF;
    CHECK_FALSE(Unzip(packed));
    // The size is modest again, but the first gzip byte is destroyed.
    packed[3] = packed[4] = 0;
    CHECK_FALSE(Unzip(packed));
}

TEST_CASE("a stream gives all the bytes that are asked for, or an error")
{
    std::istringstream stream(std::string(5000, 'a') + std::string(9000, 'b'));
    CHECK(ForcedReadBytes(&stream, 5000) == std::vector<uint8_t>(5000, 'a'));
    // The first read took its 5000, so 9000 are left; a short read throws and does not return a
    // part.
    CHECK_THROWS_WITH(ForcedReadBytes(&stream, 10000), "Not enough data in stream to read. Required 10000, available 9000");
    CHECK(ForcedReadBytes(nullptr, 0).empty());
    CHECK_THROWS_WITH(ForcedReadBytes(nullptr, 3), "Null stream to read 3 bytes from");
}
