#pragma once
#include "engine/render/OpenGl.h"

// One compiled variant of a shader. A file in content/Shaders may begin with lines that say how it draws:
//     #pragma blend alpha          off, alpha, add, multiply, light, premultiplied
//     #pragma cull off             back, front, off
//     #pragma depth read           write, read, off
//     #pragma offset -2            below 0: pulled towards the camera, for what lies on a surface
//     #pragma default _Gloss 0.5   what a value is when nobody sets it; up to four numbers
class Program
{
public:
    // The variant that a material asks for; of another shader when a replacement is given.
    static Program& For(const Material& material, const std::string* replacement = nullptr);

    void Use(const ShaderValues& material, const ShaderValues* properties = nullptr, const ShaderValues* shared = nullptr);
    void SetNow(std::string_view name, const Texture* texture);      // until the next Use; null: white
    void SetNow(std::string_view name, const Vector4& value);
    const DrawState& state() const { return m_state; }

    struct Numbers
    {
        const float* first;
        int count;
    };

private:
    friend Program& MakeProgram(const std::string& shader, const std::string& defines);
    struct Uniform
    {
        int name;
        GLint location;
        GLenum type;
        GLsizei count;
        int unit = -1;                             // of a texture
    };

    const ShaderValues::Value* Find(int name, const ShaderValues& material, const ShaderValues* properties,
                                    const ShaderValues* shared) const;
    static void Apply(const Uniform& uniform, Numbers numbers);
    void ListUniforms();
    static uint32_t TexturesIn(const ShaderValues& values);   // a number for which ones are set

    unsigned m_handle = 0, m_session = 0;
    DrawState m_state;
    std::vector<Uniform> m_values, m_textures;
    ShaderValues m_defaults;
    uint32_t m_versions[4] = {};                   // of the values that it has now
    bool m_used = false;
};

bool ShaderMentions(const std::string& shader, std::string_view word);
int CompiledShaders();                             // variants, since the program began
