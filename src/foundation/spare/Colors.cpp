/*
 * Blends and compares colours given as hue, saturation, brightness and alpha.
 */
#include "foundation/Colors.h"

HSBColor HSBColor::Lerp(const HSBColor& from, const HSBColor& to, float t)
{
    HSBColor result;
    if (from.b == 0 || to.b == 0)                  // black has no hue of its own
    {
        // Fading from black thus shows the other colour's hue from the start, and only brightness
        // and alpha change.
        const HSBColor& colored = from.b == 0 ? to : from;
        result.h = colored.h;
        result.s = colored.s;
    }
    else
    {
        if (from.s == 0)                           // neither has grey
            result.h = to.h;
        else if (to.s == 0)
            result.h = from.h;
        else
            result.h = Repeat(LerpAngle(from.h * 360, to.h * 360, t), 360) / 360;
        result.s = ::Lerp(from.s, to.s, t);
    }
    result.b = ::Lerp(from.b, to.b, t);
    result.a = ::Lerp(from.a, to.a, t);
    return result;
}

bool HSBColor::operator==(const HSBColor& other) const
{
    // Equal means closer than 0.00001 over all four parts together.
    return Square(h - other.h) + Square(s - other.s) + Square(b - other.b) + Square(a - other.a) < 1e-10f;
}
