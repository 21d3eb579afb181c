/*
 * Sends samples through bytes into a second stream and reads them back by channel and time.
 */
#include "race/spare/ReplayStream.h"
#include <doctest/doctest.h>

TEST_CASE("numbered channels come back from their bytes")
{
    ReplayStream written, read;
    written.WriteFloat(7, 1, 10, 0.1f);
    written.WriteFloat(7, 3, 20, 0.1f);
    written.WriteVector3(4, {1, 2, 3}, 0.1f);
    ByteWriter writer;
    written.Serialize(writer);
    ByteReader reader(writer.bytes);
    read.Deserialize(reader);
    float begin = 0, end = 9;
    read.GetTimeInterval(begin, end);
    // Time 2 is halfway between 10 and 20, hence 15; channel 8 was not written and gives the
    // default; the vector's time 4 ends the interval.
    CHECK(std::tuple(read.ReadFloat(7, 2, 0), read.ReadFloat(8, 2, -1), begin, end) == std::tuple(15.0f, -1.0f, 1.0f, 4.0f));
}
