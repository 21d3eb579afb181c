/*
 * Finds once which materials of an object know the wanted shader properties, then writes values to
 * the renderers that hold them. A value equal to the material's own is removed from the renderer
 * instead of written. ShaderParameter carries one named value of a chosen type and writes it by
 * that type.
 */
#include "carmodel/CarMaterials.h"

// The search happens only here: materials given to a renderer later are not looked through.
MaterialSetter::MaterialSetter(SceneObject& root, std::vector<std::string> properties, bool includeChildren)
    : m_properties(std::move(properties))
{
    const std::vector<MeshRenderer*> renderers =
        includeChildren ? root.GetAllInChildren<MeshRenderer>(true) : root.GetAll<MeshRenderer>();
    for (const std::string& property : m_properties)
    {
        std::vector<Slot>& slots = m_slots.emplace_back();
        for (MeshRenderer* renderer : renderers)
            for (size_t i = 0; i < renderer->materials.size(); ++i)
                if (renderer->materials[i] && renderer->materials[i]->HasProperty(property))
                    slots.push_back({*renderer, int(i)});
    }
}

template<class Value>
void MaterialSetter::Set(int property, Value value, void (ShaderValues::*set)(std::string_view, Value))
{
    const std::string& name = m_properties.at(size_t(property));
    for (const auto& [renderer, index] : m_slots[size_t(property)])
    {
        // The renderer may have gone since the search.
        if (!renderer)
            continue;
        // Null when the material's value has another type, and then the value is simply written.
        const Value* shared = std::get_if<Value>(renderer->materials.at(size_t(index))->Find(name));
        if (shared && *shared == value)
            renderer->Properties(index).Remove(name);
        else
            (renderer->Properties(index).*set)(name, value);
    }
}

void MaterialSetter::SetFloat(int property, float value)
{
    Set(property, value, &ShaderValues::SetFloat);
}

void MaterialSetter::SetVector(int property, Vector4 value)
{
    Set(property, value, &ShaderValues::SetVector);
}

void ShaderParameter::ApplyTo(ShaderValues& values) const
{
    switch (type)
    {
    case ShaderParameterTypes::Float: return values.SetFloat(name, fValue);
    case ShaderParameterTypes::Color: return values.SetColor(name, cValue);
    case ShaderParameterTypes::Texture: return values.SetTexture(name, tValue);
    case ShaderParameterTypes::Vector: return values.SetVector(name, vValue);
    }
}
