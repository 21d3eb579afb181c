#pragma once
#include "engine/render/Texture.h"
#include <map>
#include <set>
#include <variant>

class Program;   // a compiled shader, engine/render/Shader.h

// Values for shaders by their names: of one material, of one renderer, or of everybody.
class ShaderValues
{
public:
    using Value = std::variant<float, Vector4, Matrix4, std::vector<Vector4>, std::shared_ptr<const Texture>>;

    void SetFloat(std::string_view name, float value) { Set(name, value); }
    void SetColor(std::string_view name, const Color& c) { Set(name, Vector4(c.r, c.g, c.b, c.a)); }
    void SetVector(std::string_view name, Vector4 value) { Set(name, value); }
    void SetMatrix(std::string_view name, const Matrix4& value) { Set(name, value); }
    void SetVectors(std::string_view name, std::vector<Vector4> values) { Set(name, std::move(values)); }
    void SetTexture(std::string_view name, std::shared_ptr<const Texture> texture) { Set(name, std::move(texture)); }

    float GetFloat(std::string_view name) const;
    Color GetColor(std::string_view name) const;
    Vector4 GetVector(std::string_view name) const;
    std::shared_ptr<const Texture> GetTexture(std::string_view name) const;
    const Value* Find(std::string_view name) const;
    void Remove(std::string_view name);
    void Clear();

    const Value* Find(int name) const;             // by the number that PropertyNumber gives
    bool IsEmpty() const { return m_values.empty(); }
    bool HasOnly(int name) const { return m_values.size() == 1 && m_values[0].first == name; }
    uint32_t version() const { return m_version; }           // equal ones have the same values

private:
    friend class Program;
    void Set(std::string_view name, Value value);
    std::vector<std::pair<int, Value>> m_values;   // sorted by the name's number
    uint32_t m_version = 0;
};

int PropertyNumber(std::string_view name);         // the same for the whole run

enum class RenderQueue : int { Background = 1000, Geometry = 2000, AlphaTest = 2450, Decal = 2600, Transparent = 3000, Overlay = 4000 };

// A shader with its values. Shaders stand in content/Shaders/<name>.glsl, one file with both stages; Common.glsl there
// says what they get. "_Color" tints without a cost of its own; a texture "_MainTex" also sets the keyword HAS_MainTex.
class Material : public Object, public ShaderValues
{
public:
    explicit Material(std::string shader, RenderQueue queue = RenderQueue::Geometry) : m_shader(std::move(shader)), renderQueue(int(queue)) {}

    const std::string& shader() const { return m_shader; }
    void SetShader(std::string shader);
    bool HasProperty(std::string_view name) const;          // whether the shader uses that value

    void SetKeyword(std::string_view keyword, bool on);     // a variant of the shader, made on first use
    const std::set<std::string, std::less<>>& keywords() const { return m_keywords; }

private:
    friend class Program;
    std::string m_shader;
    std::set<std::string, std::less<>> m_keywords;
    struct Variant                                 // the program found last, and for what
    {
        Program* program = nullptr;
        int replacement = 0;                       // number of that shader's name
        uint32_t values = 0, textures = 0, keywords = 0, globals = 0;
    };
    mutable Variant m_variants[2];                 // its own shader, and a replacement
    uint32_t m_keywordVersion = 0;

public:
    int renderQueue;              // smaller ones first; from 2500 on sorted far to near
    std::string name;             // of its file, or what its maker calls it
    std::vector<std::string> tags;                          // what replacement shaders go by

    bool HasTag(std::string_view tag) const { return tag.empty() || std::ranges::find(tags, tag) != tags.end(); }
};

template<> std::shared_ptr<const Material> LoadResource<Material>(std::string_view path);   // engine/render/Assets.h

ShaderValues& ShaderGlobals();    // shared by all shaders
void SetGlobalKeyword(std::string_view keyword, bool on);
