#pragma once
// Changing how one car looks without touching the others of its kind.
#include "engine/render/MeshRenderer.h"

// Writes a few shader values often. They go to the renderers, whose materials stay shared; while a value is the material's own,
// the renderer is drawn in one call with its like.
class MaterialSetter
{
public:
    MaterialSetter(SceneObject& root, std::vector<std::string> properties, bool includeChildren);

    // property: its place in the list of names
    void SetColor(int property, const Color& color) { SetVector(property, {color.r, color.g, color.b, color.a}); }
    void SetFloat(int property, float value);
    void SetVector(int property, Vector4 value);

private:
    struct Slot
    {
        Ref<MeshRenderer> renderer;
        int index = 0;
    };

    template<class Value>
    void Set(int property, Value value, void (ShaderValues::*set)(std::string_view, Value));

    std::vector<std::string> m_properties;
    std::vector<std::vector<Slot>> m_slots;    // for each property, where a material has it
};

enum class ShaderParameterTypes { Float, Color, Texture, Vector };

struct ShaderParameter
{
    std::string name;
    float fValue = 0;
    Color cValue{0, 0, 0, 1};
    std::shared_ptr<const Texture> tValue;
    Vector4 vValue;
    ShaderParameterTypes type;

    ShaderParameter(std::string name, float value) : name(std::move(name)), fValue(value), type(ShaderParameterTypes::Float) {}
    ShaderParameter(std::string name, Color value) : name(std::move(name)), cValue(value), type(ShaderParameterTypes::Color) {}
    ShaderParameter(std::string name, Vector4 value) : name(std::move(name)), vValue(value), type(ShaderParameterTypes::Vector) {}
    ShaderParameter(std::string name, std::shared_ptr<const Texture> value)
        : name(std::move(name)), tValue(std::move(value)), type(ShaderParameterTypes::Texture)
    {
    }

    void ApplyTo(ShaderValues& values) const;
};
