/*
 * Checks random helpers by what must hold whatever the dice say: the number of wins in a cycle,
 * the first element after a shuffle, and a trial whose result is certain.
 */
#include "engine/Log.h"
#include "foundation/spare/Chances.h"
#include <doctest/doctest.h>

TEST_CASE("every cycle of chances has its wins")
{
    ChanceGenerator chance;
    CHECK_THROWS(chance.Init(6, 5));
    chance.Init(2, 5);
    // Init is not called again, so the generator has to begin each new cycle of five by itself.
    for (int cycle = 0; cycle < 10; ++cycle)
    {
        int wins = 0;
        for (int i = 0; i < 5; ++i)
            wins += chance.TryChance();
        CHECK(wins == 2);
    }
}

TEST_CASE("what was last never comes first")
{
    std::vector<int> order{1, 2, 3};
    for (int i = 0; i < 50; ++i)
    {
        const int last = order.back();
        ShuffleContinues(order);
        CHECK(order.front() != last);
    }
}

TEST_CASE("a developer's trial wins where it says")
{
    std::string log;
    const Subscription logged = Logged().Subscribe([&](LogLevel, std::string_view line) { (log += line) += '\n'; });
    // Five wins in five attempts leave nothing to chance, so the logged row of ones is known
    // beforehand.
    TestChanceGenerator{.wins = 5, .attemps = 5}.Test();
    CHECK(log.find("ChanceGenerator: 5/5 : ") != log.npos);
    CHECK(log.find("Chances: 1 1 1 1 1 \n") != log.npos);
}
