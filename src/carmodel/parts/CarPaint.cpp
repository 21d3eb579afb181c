/*
 * Turns one chosen colour into the shader values of a paint or a glass tint. CarPaintUtility picks
 * a CarPaint by type, the paint sends the same colour through its two modifiers, and the results
 * go to the properties that CarModelConfig names. Nothing is kept between calls: a second paint
 * applied to the same values replaces what the first one wrote.
 */
#include "carmodel/parts/CarPaint.h"
#include "carmodel/parts/CarModelConfig.h"
#include "engine/Describe.h"
#include "engine/render/Material.h"

DESCRIBE(CarPaint::ColorModifier, FIELD(addMinusColor), FIELD(hueShift), FIELD(saturationMultiplier), FIELD(saturationBias),
         FIELD(brightnessMultiplier), FIELD(brightnessBias), FIELD(alphaMultiplier), FIELD(alphaBias));
DESCRIBE(CarPaint, FIELD(colorModifier), FIELD(secondaryColorModifier), FIELD(roughness), FIELD(metalness), FIELD(clearcoat));
DESCRIBE(CarPaintUtility, FIELD(solidCarPaint), FIELD(metallicCarPaint), FIELD(candyCarPaint), FIELD(pearlescentCarPaint),
         FIELD(matteCarPaint), FIELD(chromeCarPaint), FIELD(satinCarPaint), FIELD(normalGlassTint), FIELD(pearlescentGlassTint));

CarPaintColor CarPaint::ColorModifier::ModifyColor(const CarPaintColor& color) const
{
    const Color rgb = color.ToColor();
    // With addMinusColor at 0.75 a channel of 0.2 becomes 0.7, and one of 0.8 stops at 1.
    const auto shift = [](float value, float by) { return Clamp01(value + (2 * by - 1)); };
    const CarPaintColor shifted(Color{shift(rgb.r, addMinusColor.r), shift(rgb.g, addMinusColor.g), shift(rgb.b, addMinusColor.b), 1});
    const float hue = shifted.h != 0 ? shifted.h : color.h;            // a colour that became grey remembers what it was
    const float saturation = shifted.s != 0 ? shifted.s : color.s;
    // Hue goes round, so 0.9 shifted by 0.2 gives 0.1. Alpha is taken from the channels before the
    // shift: a mean of 0.4 with multiplier 0.5 and bias 0.2 gives 0.4.
    return {Repeat(hue + hueShift, 1), saturation * saturationMultiplier + saturationBias,
            shifted.b * brightnessMultiplier + brightnessBias, (rgb.r + rgb.g + rgb.b) * 0.3333f * alphaMultiplier + alphaBias};
}

void CarPaint::ApplyTo(ShaderValues& values, const CarPaintColor& color, bool useAlphaInsteadOfClearcoat) const
{
    const CarModelConfig& config = CarModelConfig::config();
    const Color primary = colorModifier.ModifyColor(color).ToColor();
    values.SetColor(config.materialColorProperty, primary);
    values.SetColor(config.materialSecondaryColorProperty, secondaryColorModifier.ModifyColor(color).ToColor());
    config.materialRoughnessProperty.Set(values, roughness);
    config.materialMetalnessProperty.Set(values, metalness);
    // Either the clearcoat counts and the paint is opaque, or the modified alpha counts and there
    // is no clearcoat.
    config.materialClearcoatProperty.Set(values, useAlphaInsteadOfClearcoat ? 0 : clearcoat);
    config.materialAlphaProperty.Set(values, useAlphaInsteadOfClearcoat ? primary.a : 1);
}

void CarPaintUtility::ApplyTo(ShaderValues& values, const CarPaintColor& color, CarPaintType type) const
{
    const CarPaint* paints[] = {&solidCarPaint, &metallicCarPaint, &candyCarPaint, &pearlescentCarPaint,
                                &matteCarPaint, &chromeCarPaint,   &satinCarPaint};
    // The enum's value is the index, so the table must keep the order of CarPaintType. A value
    // past its end writes nothing.
    if (size_t(type) < std::size(paints))
        paints[size_t(type)]->ApplyTo(values, color, false);
}

void CarPaintUtility::ApplyToGlass(ShaderValues& values, const CarPaintColor& color, CarPaintType type,
                                   bool useAlphaInsteadOfClearcoat) const
{
    if (type == CarPaintType::Normal || type == CarPaintType::Pearlescent)
        (type == CarPaintType::Normal ? normalGlassTint : pearlescentGlassTint).ApplyTo(values, color, useAlphaInsteadOfClearcoat);
}
