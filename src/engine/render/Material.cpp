/*
 * Keeps shader values under names and marks their changes with version numbers. A name first
 * becomes a number that stays the same for the run; the values lie in a list sorted by that
 * number, where the getters look them up. Set, Remove and Clear take a fresh version, and a
 * material does the same for its shader and keywords, so comparing a remembered version is enough
 * to notice a change.
 */
#include "engine/render/Material.h"
#include "engine/render/Shader.h"

namespace
{
struct NameHash : std::hash<std::string_view>
{
    using is_transparent = void;
};

// One counter serves all value sets and materials, so two sets with the same version are copies or
// both still at 0.
uint32_t NextVersion()
{
    static uint32_t last = 0;
    return ++last;
}
}

int PropertyNumber(std::string_view name)
{
    static auto& numbers = *new std::unordered_map<std::string, int, NameHash, std::equal_to<>>;
    const auto known = numbers.find(name);
    if (known != numbers.end())
        return known->second;
    // The size is read before the entry exists, so the first name gets 1, the second 2. Merely
    // asking for an unknown name registers it too.
    return numbers.emplace(name, int(numbers.size()) + 1).first->second;
}

const ShaderValues::Value* ShaderValues::Find(int name) const
{
    for (const auto& [number, value] : m_values)   // few: quicker than any search
        if (number == name)
            return &value;
    return nullptr;
}

const ShaderValues::Value* ShaderValues::Find(std::string_view name) const
{
    return Find(PropertyNumber(name));
}

void ShaderValues::Set(std::string_view name, Value value)
{
    const int number = PropertyNumber(name);
    m_version = NextVersion();
    // Finds the first number that is not smaller. Among 2, 5 and 9, a 5 is replaced, while a 6
    // goes in before the 9; such an insertion can invalidate pointers that Find gave out earlier.
    const auto place = std::lower_bound(m_values.begin(), m_values.end(), number, [](const auto& entry, int n) { return entry.first < n; });
    if (place != m_values.end() && place->first == number)
        place->second = std::move(value);
    else
        m_values.emplace(place, number, std::move(value));
}

void ShaderValues::Remove(std::string_view name)
{
    std::erase_if(m_values, [number = PropertyNumber(name)](const auto& entry) { return entry.first == number; });
    m_version = NextVersion();
}

void ShaderValues::Clear()
{
    m_values.clear();
    m_version = NextVersion();
}

float ShaderValues::GetFloat(std::string_view name) const
{
    // A missing name and a value of another type both end as 0, since get_if gives null for the
    // wrong type.
    const Value* value = Find(name);
    const float* number = value ? std::get_if<float>(value) : nullptr;
    return number ? *number : 0;
}

Vector4 ShaderValues::GetVector(std::string_view name) const
{
    const Value* value = Find(name);
    const Vector4* vector = value ? std::get_if<Vector4>(value) : nullptr;
    return vector ? *vector : Vector4{};
}

Color ShaderValues::GetColor(std::string_view name) const
{
    const Vector4 v = GetVector(name);
    return {v.x, v.y, v.z, v.w};
}

std::shared_ptr<const Texture> ShaderValues::GetTexture(std::string_view name) const
{
    const Value* value = Find(name);
    const auto* texture = value ? std::get_if<std::shared_ptr<const Texture>>(value) : nullptr;
    return texture ? *texture : nullptr;
}

ShaderValues& ShaderGlobals()
{
    static auto& values = *new ShaderValues;       // never destroyed: it may hold textures
    return values;
}

void Material::SetShader(std::string shader)
{
    m_shader = std::move(shader);
    m_keywordVersion = NextVersion();
}

bool Material::HasProperty(std::string_view name) const
{
    return ShaderMentions(m_shader, name);
}

void Material::SetKeyword(std::string_view keyword, bool on)
{
    // Returns before the version moves, so setting a keyword again does not look like a change.
    if (on == m_keywords.contains(keyword))
        return;
    if (on)
        m_keywords.emplace(keyword);
    else
        m_keywords.erase(m_keywords.find(keyword));
    m_keywordVersion = NextVersion();
}
