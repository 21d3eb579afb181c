// Bytes from outside: an example for each reader, and those that once broke one. tools/fuzz looks for more.
#include "engine/Resources.h"
#include "fuzz/Readers.h"
#include <doctest/doctest.h>

TEST_CASE("a reader stands whatever comes from outside")
{
    for (const OutsideReader& reader : OutsideReaders())
    {
        int files = 0;
        for (const auto& file : std::filesystem::directory_iterator(std::filesystem::path("tests/outside") / reader.name))
        {
            CAPTURE(file.path());
            reader.read(ReadFile(file.path()).value());
            ++files;
        }
        CHECK_MESSAGE(files > 0, reader.name);
    }
}
