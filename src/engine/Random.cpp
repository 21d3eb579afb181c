/*
 * The seeded generators here share one xorshift state of four words, filled from an int and
 * advanced by Draw. Random draws from global, while NewSeed uses seeds, so asking for a seed does
 * not shift the global sequence. RandomSequence carries its own state; names come from libsodium
 * and cannot be repeated by seeding.
 */
#include "engine/Random.h"
#include <fmt/format.h>
#include <sodium.h>
#include <vector>

namespace
{
Random::State SeededState(int seed)
{
    Random::State state;
    // A word of 0 is followed by 1, so no seed can give the all-zero state.
    uint32_t word = uint32_t(seed);
    for (uint32_t& part : state)
        part = word = 1812433253u * (word ^ (word >> 30)) + 1;
    return state;
}

uint32_t Draw(Random::State& s)   // xorshift, period 2^128 - 1
{
    uint32_t t = s[0] ^ (s[0] << 11);
    s = {s[1], s[2], s[3], s[3] ^ (s[3] >> 19) ^ t ^ (t >> 8)};
    return s[3];
}

int DrawInt(Random::State& state, int from, int to)
{
    // In 64 bits, since the span may exceed an int. An empty or reversed range draws nothing.
    const int64_t span = int64_t(to) - from;
    return span <= 0 ? from : int(from + int64_t(Draw(state) % uint64_t(span)));
}

Random::State global = SeededState(0), seeds = SeededState(1);
}

void Random::StartRun(int seed)
{
    global = SeededState(seed);
    seeds = SeededState(~seed);
}

int Random::NewSeed()
{
    return int(Draw(seeds));
}

void Random::Seed(int seed)
{
    global = SeededState(seed);
}

Random::State Random::GetState()
{
    return global;
}

void Random::SetState(const State& state)
{
    global = state == State{} ? SeededState(0) : state;   // all zeros would draw zeros for ever
}

int Random::RangeInt(int from, int to)
{
    return DrawInt(global, from, to);
}

float Random::RangeFloat(float from, float to)
{
    // 23 bits, which a float holds exactly; all ones give a share of 1.
    const float share = float(Draw(global) & 0x7FFFFF) / float(0x7FFFFF);
    return from + (to - from) * share;
}

RandomSequence::RandomSequence(int seed) : m_state(SeededState(seed)) {}

int RandomSequence::Next(int min, int max)
{
    return DrawInt(m_state, min, max);
}

double RandomSequence::NextDouble()
{
    // 27 high bits and 26 low ones, in two statements to fix the order of the draws.
    const uint64_t high = Draw(m_state) >> 5;
    const uint64_t low = Draw(m_state) >> 6;
    return double(high << 26 | low) / 9007199254740992.0;   // 53 bits
}

std::string RandomName(size_t bytes)
{
    std::vector<unsigned char> random(bytes);
    randombytes_buf(random.data(), random.size());
    return fmt::format("{:02x}", fmt::join(random, ""));
}

std::string RandomId()
{
    std::string id = RandomName();
    // Later positions count the dashes already inserted: 13 is 12 + 1.
    for (const size_t dash : {8, 13, 18, 23})
        id.insert(dash, 1, '-');
    return id;
}
