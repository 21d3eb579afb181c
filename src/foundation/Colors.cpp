#include "foundation/Colors.h"
#include "engine/Describe.h"

DESCRIBE(HSBColor, FIELD(h), FIELD(s), FIELD(b), FIELD(a));
DESCRIBE(XmlColor, PROPERTY("r", r, SetR), PROPERTY("g", g, SetG), PROPERTY("b", b, SetB), PROPERTY("a", a, SetA));

HSBColor HSBColor::FromColor(const Color& color)
{
    const auto [r, g, b, a] = color;
    const float max = std::max({r, g, b});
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
    if (hue > 360)
        return {0, 0, 0, a};
    // Each channel is full for a third of the circle around its own hue and gone for the third opposite.
    const auto channel = [&](float center)
    {
        const float away = std::abs(DeltaAngle(center, hue)) / 60;
        return Clamp01(b - b * s * Clamp01(away - 1));
    };
    return {channel(0), channel(120), channel(240), a};
}

HSBColor HSBColor::Lerp(const HSBColor& from, const HSBColor& to, float t)
{
    HSBColor result;
    if (from.b == 0 || to.b == 0)                  // black has no hue of its own
    {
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
    return Square(h - other.h) + Square(s - other.s) + Square(b - other.b) + Square(a - other.a) < 1e-10f;
}

std::string HSBColor::ToString() const
{
    return fmt::format("H:{} S:{} B:{} A:{}", h, s, b, a);
}

std::string ToHexString(const Color& color, bool withGrid)
{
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
