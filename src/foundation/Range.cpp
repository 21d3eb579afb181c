/*
 * Inclusive ranges of whole and real numbers, with tests and random draws. Most operations first
 * call Normalize, which swaps ends that stand the wrong way round, so even a test may change the
 * range.
 */
#include "foundation/Range.h"
#include "engine/Describe.h"
#include <climits>

DESCRIBE(Range, FIELD(min), FIELD(max));
DESCRIBE(RangeF, FIELD(min), FIELD(max));

void Range::Normalize()
{
    if (min > max)
        std::swap(min, max);
}

bool Range::IsInRange(int value)
{
    Normalize();
    return min <= value && value <= max;
}

// What generators take for the end. The largest number of all is never drawn.
static int BehindRange(const Range& range)
{
    // Generators stop before their end, so 1 to 6 must be asked for as 1 to 7. At INT_MAX adding
    // one would overflow.
    return range.max < INT_MAX ? range.max + 1 : range.max;
}

int Range::GetRandom()
{
    Normalize();
    return Random::RangeInt(min, BehindRange(*this));
}

int Range::GetRandom(RandomSequence& random)
{
    Normalize();
    return random.Next(min, BehindRange(*this));
}

void RangeF::Normalize()
{
    if (min > max)
        std::swap(min, max);
}

bool RangeF::IsInRange(float value)
{
    Normalize();
    return min <= value && value <= max;
}

float RangeF::GetRandom()
{
    Normalize();
    return Random::RangeFloat(min, max);
}

float RangeF::GetRandom(RandomSequence& random)
{
    Normalize();
    return float(min + random.NextDouble() * (max - min));
}

void RangeF::Add(float value)
{
    min = std::min(min, value);
    max = std::max(max, value);
}

float RangeF::Lerp(float t)
{
    Normalize();
    return ::Lerp(min, max, t);
}

bool AreRangesOverlapping(Range a, Range b)
{
    // Both directions are needed: 1 to 10 has no end inside 3 to 5, yet it contains both ends of
    // it. Ranges that share just an end overlap too. The copies keep the callers' ranges as they
    // were.
    return a.IsInRange(b.min) || a.IsInRange(b.max) || b.IsInRange(a.min) || b.IsInRange(a.max);
}
