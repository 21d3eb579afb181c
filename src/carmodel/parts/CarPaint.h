#pragma once
// How a chosen colour and a kind of paint become values for the shader.
#include "data/records/CustomisationRecords.h"

class ShaderValues;

using CarPaintColor = HSBColor;

struct CarPaint
{
    struct ColorModifier
    {
        Color addMinusColor{0.5f, 0.5f, 0.5f, 1};      // a channel of 0.5 changes nothing, 1 adds 1, 0 takes 1 away
        float hueShift = 0;
        float saturationMultiplier = 1, saturationBias = 0;
        float brightnessMultiplier = 1, brightnessBias = 0;
        float alphaMultiplier = 0, alphaBias = 1;      // on the mean of red, green and blue

        CarPaintColor ModifyColor(const CarPaintColor& color) const;
    };

    ColorModifier colorModifier, secondaryColorModifier;
    float roughness = 0, metalness = 0, clearcoat = 1;

    void ApplyTo(ShaderValues& values, const CarPaintColor& color, bool useAlphaInsteadOfClearcoat) const;
};

// A type that is not meant for the body, or for glass, writes nothing there.
struct CarPaintUtility
{
    CarPaint solidCarPaint, metallicCarPaint, candyCarPaint, pearlescentCarPaint, matteCarPaint, chromeCarPaint, satinCarPaint;
    CarPaint normalGlassTint, pearlescentGlassTint;

    void ApplyTo(ShaderValues& values, const CarPaintColor& color, CarPaintType type) const;
    void ApplyToGlass(ShaderValues& values, const CarPaintColor& color, CarPaintType type, bool useAlphaInsteadOfClearcoat) const;
};
