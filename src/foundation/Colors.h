#pragma once
#include "engine/Math.h"
#include <string>

// Hue, saturation, brightness and alpha, each 0 to 1: what a player mixes paint with.
struct HSBColor
{
    float h = 0, s = 0, b = 0, a = 1;

    HSBColor() = default;
    HSBColor(float hue, float saturation, float brightness, float alpha = 1) : h(hue), s(saturation), b(brightness), a(alpha) {}
    explicit HSBColor(const Color& color) : HSBColor(FromColor(color)) {}

    static HSBColor FromColor(const Color& color);
    Color ToColor() const;
    bool EqualsOpaque(const HSBColor& other) const { return h == other.h && s == other.s && b == other.b; }

    // Spare: spare/Colors.cpp
    static HSBColor Lerp(const HSBColor& a, const HSBColor& b, float t);   // the short way round the circle
    bool operator==(const HSBColor& other) const;                          // nearly equal
    std::string ToString() const;
};

// A colour in XML game data: four whole numbers from 0 to 255.
class XmlColor
{
public:
    XmlColor() = default;
    explicit XmlColor(const Color& color) : m_color(color) {}

    const Color& ToColor() const { return m_color; }
    int r() const { return int(m_color.r * 255); }
    int g() const { return int(m_color.g * 255); }
    int b() const { return int(m_color.b * 255); }
    int a() const { return int(m_color.a * 255); }
    void SetR(int value) { m_color.r = float(value) / 255; }
    void SetG(int value) { m_color.g = float(value) / 255; }
    void SetB(int value) { m_color.b = float(value) / 255; }
    void SetA(int value) { m_color.a = float(value) / 255; }

private:
    Color m_color{0, 0, 0, 1};
};

inline Color ChangeAlpha(const Color& color, float alpha) { return {color.r, color.g, color.b, alpha}; }
inline bool EqualsOpaque(const Color& a, const Color& b) { return a.r == b.r && a.g == b.g && a.b == b.b; }
std::string ToHexString(const Color& color, bool withGrid);                // RRGGBBAA, with "#" before it when asked

struct StringColorFormatter                                                // wraps text in a colour tag
{
    static std::string GetColored(std::string_view text, std::string_view color);   // color: hexadecimal digits, "#" or not
    static std::string GetColored(std::string_view text, const Color& color);
};
