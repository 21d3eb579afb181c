#pragma once
// What a player pays for or claims besides his races, for Kills.cpp to cut off at any moment.
#include <cstdint>
#include <span>

class Driver;

struct Goods
{
    int64_t coins = 0, gold = 0;
    int64_t things = 0;                                // items and cars, but drawings and what is built from them count as coins

    Goods& operator+=(const Goods& more) { return *this = {coins + more.coins, gold + more.gold, things + more.things}; }
    Goods operator-(const Goods& less) const { return {coins - less.coins, gold - less.gold, things - less.things}; }
    Goods operator*(int64_t times) const { return {coins * times, gold * times, things * times}; }
    bool operator==(const Goods&) const = default;
};

struct Deal
{
    const char* name;
    void (*prepare)(Driver&);                          // from the map up to the last button
    void (*make)(Driver&);
    void (*comeBack)(Driver&);                         // what he does at the next start; null: he only looks at the map

    // What he is due by now, less what he owes, by the books of the other side. Only its change counts, so it may begin anywhere:
    // a prize that waits for him stands there as a debt, which is gone once it is paid.
    Goods (*due)(Driver&);
};

std::span<const Deal> AllDeals();
Goods Belongings();

// However a deal is cut off, both rise by the same.
struct Tally
{
    Goods has, due;

    static Tally Of(const Deal& deal, Driver& game);
};
