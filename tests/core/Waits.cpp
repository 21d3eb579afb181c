/*
 * Steps a period gate by hand and checks when it opens.
 */
#include "core/Waits.h"
#include <doctest/doctest.h>

TEST_CASE("a period gate opens at once, then drops what is over")
{
    RareUpdate gate(1);
    std::string open;
    for (int i = 0; i < 7; ++i)
        open += gate.IsReady(0.4f) ? '1' : '0';
    // It opens again at 1.2 seconds, and the extra 0.2 is not carried over.
    CHECK(open == "1001001");
    gate.SetNeverReady();
    CHECK_FALSE(gate.IsReady(1e9f));
    gate.Reset(0);
    CHECK(gate.IsReady(0));
}
