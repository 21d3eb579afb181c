#include "foundation/Range.h"
#include "engine/Describe.h"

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

int Range::GetRandom()
{
    Normalize();
    return Random::RangeInt(min, max + 1);
}

int Range::GetRandom(RandomSequence& random)
{
    Normalize();
    return random.Next(min, max + 1);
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

std::string RangeF::ToString() const
{
    return fmt::format("[{} .. {}]", min, max);
}

bool AreRangesOverlapping(Range a, Range b)
{
    return a.IsInRange(b.min) || a.IsInRange(b.max) || b.IsInRange(a.min) || b.IsInRange(a.max);
}
