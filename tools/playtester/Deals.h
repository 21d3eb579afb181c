#pragma once
// What a player pays for or claims besides his races, for Kills.cpp to cut off at any moment.
#include <cstdint>
#include <span>

class Driver;

struct Deal
{
    const char* name;
    void (*prepare)(Driver&);                          // from the map up to the last button
    void (*make)(Driver&);
    void (*comeBack)(Driver&);                         // what he does at the next start; null: he only looks at the map

    // What he gives, in money or in deeds that the server has counted, and what he has got for it. `got` rises by `goods` for each
    // `price` given. With a price of 0 it rises once in any case, and with goods of 0 by anything but nothing.
    int64_t (*given)();
    int64_t (*got)();
    int price, goods;
};

std::span<const Deal> AllDeals();

struct Tally
{
    int64_t given = 0, got = 0;
};

Tally Count(const Deal& deal);
bool Agrees(const Deal& deal, Tally before, Tally after);
