/*
 * Converts colours between channels and hue, saturation and brightness, and writes them as
 * hexadecimal text and colour tags. Hue is stored as a fraction of the circle, but both
 * conversions calculate in degrees.
 */
#include "foundation/Colors.h"
#include "engine/Describe.h"

DESCRIBE(HSBColor, FIELD(h), FIELD(s), FIELD(b), FIELD(a));
DESCRIBE(XmlColor, PROPERTY("r", r, SetR), PROPERTY("g", g, SetG), PROPERTY("b", b, SetB), PROPERTY("a", a, SetA));

HSBColor HSBColor::FromColor(const Color& color)
{
    const auto [r, g, b, a] = color;
    const float max = std::max({r, g, b});
    // Black has no hue or saturation; leaving here also keeps max from being a zero divisor below.
    if (max <= 0)
        return {0, 0, 0, a};
    const float difference = max - std::min({r, g, b});
    float hue = 0;                                 // degrees
    if (difference > 0)
    {
        if (g == max)
            hue = (b - r) / difference * 60 + 120;
        else if (b == max)
            hue = (r - g) / difference * 60 + 240;
        else
            hue = (g - b) / difference * 60;
        // Red 1, green 0, blue 0.5 gives -30 degrees, which becomes 330 and is returned as about
        // 0.917.
        if (hue < 0)
            hue += 360;
    }
    return {hue * 0.0027777778f, difference / max, max, a};
}

Color HSBColor::ToColor() const
{
    if (s == 0)
        return {Clamp01(b), Clamp01(b), Clamp01(b), a};
    const float hue = h * 360;
    // A hue of exactly 1 still passes and is red, like 0.
    if (hue > 360)
        return {0, 0, 0, a};
    // Each channel is full for a third of the circle around its own hue and gone for the third opposite.
    const auto channel = [&](float center)
    {
        // At hue 60, red and green are both one step away and stay at b, while blue is three steps
        // away and falls to b - b * s: yellow.
        const float away = std::abs(DeltaAngle(center, hue)) / 60;
        return Clamp01(b - b * s * Clamp01(away - 1));
    };
    return {channel(0), channel(120), channel(240), a};
}

std::string ToHexString(const Color& color, bool withGrid)
{
    // Rounds to the nearest step: 0.5 gives 127.5, then 128, written as 80.
    const auto channel = [](float value) { return unsigned(std::lround(Clamp01(value) * 255)); };
    return fmt::format("{}{:02X}{:02X}{:02X}{:02X}", withGrid ? "#" : "", channel(color.r), channel(color.g), channel(color.b), channel(color.a));
}

std::string StringColorFormatter::GetColored(std::string_view text, std::string_view color)
{
    const bool hasGrid = color.find('#') != color.npos;
    return fmt::format("<color={}{}>{}</color>", hasGrid ? "" : "#", color, text);
}

std::string StringColorFormatter::GetColored(std::string_view text, const Color& color)
{
    return GetColored(text, ToHexString(color, true));
}
