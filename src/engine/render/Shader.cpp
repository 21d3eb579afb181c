#include "engine/render/Shader.h"
#include "engine/Log.h"
#include "engine/Resources.h"
#include <sstream>

namespace
{
struct ShaderSource
{
    std::string text;
    DrawState state;
    ShaderValues defaults;
};

struct Shaders
{
    std::unordered_map<std::string, ShaderSource> sources;
    std::unordered_map<std::string, Program> programs;   // by name and defines
    std::set<std::string, std::less<>> globalKeywords;
    uint32_t globalVersion = 0;
    int compiled = 0;
};

Shaders& shaders = *new Shaders;                   // never destroyed: materials of static objects point into it

// Drawn where a shader is missing or damaged: nobody overlooks it.
constexpr const char* missingShader = R"(
#ifdef VERTEX
void main() { gl_Position = viewProjection * vec4(ToWorld(position), 1.0); }
#else
out vec4 pixel;
void main() { pixel = vec4(1.0, 0.0, 1.0, 1.0); }
#endif
)";

bool IsWordPart(char c)
{
    return std::isalnum(static_cast<unsigned char>(c)) || c == '_';
}

bool HasWord(std::string_view text, std::string_view word)
{
    // Whole words only: _Color is not found in _ColorMask, and the search goes on one character
    // further.
    for (size_t at = text.find(word); at != text.npos; at = text.find(word, at + 1))
        if ((at == 0 || !IsWordPart(text[at - 1])) && (at + word.size() == text.size() || !IsWordPart(text[at + word.size()])))
            return true;
    return false;
}

template<class E>
void Choose(E& value, const std::string& word, std::initializer_list<std::pair<const char*, E>> choices, const std::string& shader)
{
    for (const auto& [name, choice] : choices)
        if (word == name)
        {
            value = choice;
            return;
        }
    LogWarning(fmt::format("Shader {}: '#pragma' does not know '{}'", shader, word));
}

void ReadPragma(std::istringstream line, ShaderSource& source, const std::string& shader)
{
    std::string what, value;
    line >> what >> value;
    if (what == "blend")
        Choose(source.state.blend, value, {{"off", Blend::Off}, {"alpha", Blend::Alpha}, {"add", Blend::Add},
                                           {"multiply", Blend::Multiply}, {"light", Blend::Light},
                                           {"premultiplied", Blend::Premultiplied}}, shader);
    else if (what == "cull")
        Choose(source.state.cull, value, {{"back", Cull::Back}, {"front", Cull::Front}, {"off", Cull::Off}}, shader);
    else if (what == "depth")
        Choose(source.state.depth, value, {{"write", DepthUse::Write}, {"read", DepthUse::Read}, {"off", DepthUse::Off}}, shader);
    else if (what == "offset")
        source.state.offset = std::strtof(value.c_str(), nullptr);
    else if (what == "default")
    {
        Vector4 numbers;
        int count = 0;
        while (count < 4 && line >> numbers[count])
            ++count;
        // A lone number is kept as a float, which Apply() spreads over a vector if the shader
        // declares one: 0.5 becomes 0.5 four times.
        if (count == 1)
            source.defaults.SetFloat(value, numbers.x);
        else
            source.defaults.SetVector(value, numbers);
    }
}

std::optional<std::string> ReadShaderFile(const std::string& name)
{
    const auto path = ResolvePath(GetFolders().content / "Shaders", name + ".glsl");
    return path ? ReadFile(*path, 1 << 20) : std::nullopt;
}

// Every shader has a second form, "<name>/Transp", that multiplies what it covers by _Transparency.
ShaderSource TransparentFormOf(ShaderSource source)
{
    // Premultiplied colours already contain their alpha, so all four channels must fade together;
    // otherwise just alpha is scaled.
    const char* faded = source.state.blend == Blend::Premultiplied ? "pixel" : "pixel.a";
    // The macro renames the shader's main() to DrawSolid(), and a new main() calls it and then
    // fades pixel, so the shader's output must have that name. The vertex stage stays as it is.
    // The #line keeps the line numbers in error messages those of the file.
    source.text = "#ifndef VERTEX\n#define main DrawSolid\n#endif\n#line 1\n" + source.text +
                  "\n#ifndef VERTEX\n#undef main\nuniform float _Transparency;\n"
                  "void main() { DrawSolid(); " + faded + " *= _Transparency; }\n#endif\n";
    source.defaults.SetFloat("_Transparency", 1);
    if (source.state.blend == Blend::Off)
        source.state.blend = Blend::Alpha;
    return source;
}

const ShaderSource& SourceOf(const std::string& name)
{
    const auto known = shaders.sources.find(name);
    if (known != shaders.sources.end())
        return known->second;
    if (constexpr std::string_view ending = "/Transp"; name.ends_with(ending))
        return shaders.sources.emplace(name, TransparentFormOf(SourceOf(name.substr(0, name.size() - ending.size())))).first->second;
    ShaderSource source;
    if (std::optional<std::string> text = ReadShaderFile(name))
        source.text = std::move(*text);
    else
    {
        // The magenta shader is stored under this name too, so the error is logged once and not at
        // each request, until ForgetShaderFiles().
        LogError(fmt::format("There is no shader content/Shaders/{}.glsl; what uses it is drawn in magenta", name));
        source.text = missingShader;
    }
    std::istringstream lines(source.text);
    for (std::string line; std::getline(lines, line);)
        if (line.starts_with("#pragma "))
            ReadPragma(std::istringstream(line.substr(8)), source, name);
    return shaders.sources.emplace(name, std::move(source)).first->second;
}

const std::string& CommonText()
{
    static const std::string text = ReadShaderFile("Common").value_or("");
    return text;
}

GLuint CompileStage(GLenum stage, const std::string& defines, const std::string& text, const std::string& name)
{
    const std::string whole = fmt::format("#version 300 es\n#define {}\n{}{}\n#line 1\n{}", stage == GL_VERTEX_SHADER ? "VERTEX" : "FRAGMENT",
                                          defines, CommonText(), text);
    const char* start = whole.c_str();
    const GLuint shader = glCreateShader(stage);
    glShaderSource(shader, 1, &start, nullptr);
    glCompileShader(shader);
    GLint good = 0;
    glGetShaderiv(shader, GL_COMPILE_STATUS, &good);
    if (good)
        return shader;
    char message[1024] = "";
    glGetShaderInfoLog(shader, sizeof message, nullptr, message);
    LogError(fmt::format("Shader {} ({} stage): {}", name, stage == GL_VERTEX_SHADER ? "vertex" : "fragment", message));
    glDeleteShader(shader);
    return 0;
}

GLuint Link(const std::string& defines, const std::string& text, const std::string& name)
{
    const GLuint vertex = CompileStage(GL_VERTEX_SHADER, defines, text, name);
    // After a failed vertex stage the other is not tried, so one mistake in the common text is not
    // reported twice.
    const GLuint fragment = vertex ? CompileStage(GL_FRAGMENT_SHADER, defines, text, name) : 0;
    GLuint program = 0;
    if (vertex && fragment)
    {
        program = glCreateProgram();
        glAttachShader(program, vertex);
        glAttachShader(program, fragment);
        glLinkProgram(program);
        GLint good = 0;
        glGetProgramiv(program, GL_LINK_STATUS, &good);
        if (!good)
        {
            char message[1024] = "";
            glGetProgramInfoLog(program, sizeof message, nullptr, message);
            LogError(fmt::format("Shader {}: {}", name, message));
            glDeleteProgram(program);
            program = 0;
        }
    }
    glDeleteShader(vertex);
    glDeleteShader(fragment);
    return program;
}

// The function in Common.glsl that a keyword changes; empty for the keywords of single shaders.
const std::string& FunctionChangedBy(const std::string& keyword)
{
    static std::map<std::string, std::string> functions;       // by keyword
    if (functions.empty())
    {
        std::istringstream lines(CommonText());
        for (std::string line; std::getline(lines, line);)
            if (constexpr std::string_view start = "#pragma changes "; line.starts_with(start))
            {
                std::istringstream words(line.substr(start.size()));
                std::string function, word;
                for (words >> function; words >> word;)
                    functions[word] = function;
            }
    }
    return functions[keyword];
}

bool HasKeyword(const std::string& text, const std::string& keyword)
{
    const std::string& function = FunctionChangedBy(keyword);
    // A shader that calls a common function depends on the keywords inside that function, even if
    // its own text does not name them.
    return HasWord(text, keyword) || (!function.empty() && HasWord(text, function));
}

// The keywords that this shader knows, so that others don't cause a variant of their own.
std::string DefinesFor(const Material& material, const ShaderSource& source, std::span<const std::string> textures)
{
    // A sorted set without duplicates: the same keywords give the same text in whatever order they
    // were switched on, and so the same program.
    std::set<std::string, std::less<>> words = material.keywords();
    words.insert(shaders.globalKeywords.begin(), shaders.globalKeywords.end());
    for (const std::string& texture : textures)
        if (material.GetTexture(texture))
            words.insert("HAS" + texture);         // HAS_MainTex
    std::string defines;
    for (const std::string& word : words)
        if (HasKeyword(source.text, word))
            defines += "#define " + word + " 1\n";
    return defines;
}

// The textures that a shader asks about with HAS_Name.
std::vector<std::string> OptionalTextures(std::string_view text)
{
    std::vector<std::string> names;
    for (size_t at = text.find("HAS_"); at != text.npos; at = text.find("HAS_", at + 1))
    {
        // Three characters on is the underscore, which belongs to the name: HAS_MainTex gives
        // _MainTex. A name found twice is listed twice, which the set in DefinesFor() evens out.
        size_t end = at + 3;
        while (end < text.size() && IsWordPart(text[end]))
            ++end;
        names.emplace_back(text.substr(at + 3, end - at - 3));
    }
    return names;
}
}

bool ShaderMentions(const std::string& shader, std::string_view word)
{
    return HasWord(SourceOf(shader).text, word);
}

int CompiledShaders()
{
    return shaders.compiled;
}

void SetGlobalKeyword(std::string_view keyword, bool on)
{
    // Needed for more than speed: a second XOR with the same hash would undo the first, and the
    // erase below needs an entry that exists.
    if (on == shaders.globalKeywords.contains(keyword))
        return;
    if (on)
        shaders.globalKeywords.emplace(keyword);
    else
        shaders.globalKeywords.erase(shaders.globalKeywords.find(keyword));
    // Switched back, it is the old number again: a keyword that is on for one pass does not make all materials look anew.
    shaders.globalVersion ^= uint32_t(std::hash<std::string_view>()(keyword));
}

Program& MakeProgram(const std::string& shader, const std::string& defines)
{
    const auto [place, isNew] = shaders.programs.try_emplace(shader + "\n" + defines);
    Program& program = place->second;              // stays where it is: materials point to it
    // Handles of an earlier session mean nothing in this one. The program is then filled anew in
    // the same place, so pointers to it hold.
    if (!isNew && program.m_session == Graphics::Session())
        return program;
    const ShaderSource& source = SourceOf(shader);
    program = Program();
    program.m_session = Graphics::Session();
    program.m_state = source.state;
    program.m_defaults = source.defaults;
    // Without a session nothing can be compiled; state and defaults are filled in, and the next
    // session's number makes this run again.
    if (!program.m_session)
        return program;
    ++shaders.compiled;
    program.m_handle = Link(defines, source.text, shader);
    // The magenta shader gets no defines, but the program keeps the blending and other state of
    // the shader that failed.
    if (!program.m_handle)
        program.m_handle = Link("", missingShader, "missing");
    program.ListUniforms();
    return program;
}

// Stands for the names that have a texture, not for which texture it is: names 3 and 5, met in
// this order, give 3 * 31 + 5 = 98, name 3 alone gives 3. Exchanging one texture for another
// leaves the sum as it was, and with it the variant.
uint32_t Program::TexturesIn(const ShaderValues& values)
{
    uint32_t sum = 0;
    for (const auto& [name, value] : values.m_values)
        if (const auto* texture = std::get_if<std::shared_ptr<const Texture>>(&value); texture && *texture)
            sum = sum * 31 + uint32_t(name);
    return sum;
}

Program& Program::For(const Material& material, const std::string* replacement)
{
    // Two answers are kept, so a pass that replaces the shader does not drive out that of the
    // material's own.
    Material::Variant& variant = material.m_variants[replacement ? 1 : 0];
    const int replacing = replacement ? PropertyNumber(*replacement) : 0;
    if (variant.program && variant.program->m_session == Graphics::Session() && variant.replacement == replacing &&
        variant.keywords == material.m_keywordVersion && variant.globals == shaders.globalVersion)
    {
        if (variant.values == material.version())
            return *variant.program;
        // Some value changed, but the defines depend on values just through the presence of
        // textures. Noting the version first lets the next call return above.
        variant.values = material.version();
        if (variant.textures == TexturesIn(material))
            return *variant.program;
    }
    const std::string& name = replacement ? *replacement : material.shader();
    const ShaderSource& source = SourceOf(name);
    const std::string defines = DefinesFor(material, source, OptionalTextures(source.text));
    variant = {&MakeProgram(name, defines), replacing, material.version(), TexturesIn(material), material.m_keywordVersion,
               shaders.globalVersion};
    return *variant.program;
}

void Program::ListUniforms()
{
    // The glUniform1i() below acts on the program in use.
    Graphics::UseProgram(m_handle);
    const GLuint frame = glGetUniformBlockIndex(m_handle, "Frame");
    if (frame != GL_INVALID_INDEX)
        glUniformBlockBinding(m_handle, frame, 0);
    GLint count = 0;
    glGetProgramiv(m_handle, GL_ACTIVE_UNIFORMS, &count);
    for (GLint i = 0; i < count; ++i)
    {
        char name[128];
        Uniform uniform{};
        glGetActiveUniform(m_handle, GLuint(i), sizeof name, nullptr, &uniform.count, &uniform.type, name);
        uniform.location = glGetUniformLocation(m_handle, name);
        if (uniform.location < 0)                  // stands in the block
            continue;
        // Arrays are reported as name[0]; cut, it is the plain name, and count holds the length.
        if (char* bracket = std::strchr(name, '['))
            *bracket = 0;
        uniform.name = PropertyNumber(name);
        if (uniform.type != GL_SAMPLER_2D)
            m_values.push_back(uniform);
        else
        {
            // Samplers get units 0, 1, 2 in the order they are found, for the life of the program;
            // Use() then just binds textures to those units.
            uniform.unit = int(m_textures.size());
            glUniform1i(uniform.location, uniform.unit);
            m_textures.push_back(uniform);
        }
    }
}

const ShaderValues::Value* Program::Find(int name, const ShaderValues& material, const ShaderValues* properties,
                                         const ShaderValues* shared) const
{
    // The first that has the name wins: this renderer's values, shared ones, the material's, the
    // global ones, and last the shader's own defaults.
    for (const ShaderValues* values : {properties, shared, &material, &std::as_const(ShaderGlobals()), &m_defaults})
        if (const auto* value = values ? values->Find(name) : nullptr)
            return value;
    return nullptr;
}

namespace
{
// Gives a view into the value, without a copy, so it must be used while the value lives. What is
// missing or no number becomes sixteen zeros, enough for a matrix.
Program::Numbers NumbersOf(const ShaderValues::Value* value)
{
    static const Matrix4 zero(0);
    if (!value)
        return {&zero[0][0], 16};
    if (const float* number = std::get_if<float>(value))
        return {number, 1};
    if (const Vector4* vector = std::get_if<Vector4>(value))
        return {&vector->x, 4};
    if (const Matrix4* matrix = std::get_if<Matrix4>(value))
        return {&(*matrix)[0][0], 16};
    if (const auto* list = std::get_if<std::vector<Vector4>>(value); list && !list->empty())
        return {&list->front().x, int(list->size()) * 4};
    return {&zero[0][0], 16};                      // a texture where the shader wants a number
}
}

void Program::Apply(const Uniform& uniform, Numbers numbers)
{
    Vector4 repeated;                              // one number stands for all of a vector
    if (numbers.count == 1)
    {
        repeated = Vector4(*numbers.first);
        numbers = {&repeated.x, 4};
    }
    // An array takes as many elements as both sides have: 8 vectors in the shader and a list of 3
    // give min(8, 12 / 4) = 3, and the rest keep what they had. A single vector for a matrix gives
    // 4 / 16 = 0, so nothing is set.
    const auto fits = [&](int size) { return std::min(uniform.count, numbers.count / size); };
    switch (uniform.type)
    {
    case GL_FLOAT: glUniform1f(uniform.location, *numbers.first); break;
    case GL_INT: glUniform1i(uniform.location, int(*numbers.first)); break;
    case GL_FLOAT_VEC2: glUniform2fv(uniform.location, 1, numbers.first); break;
    case GL_FLOAT_VEC3: glUniform3fv(uniform.location, 1, numbers.first); break;
    case GL_FLOAT_VEC4: glUniform4fv(uniform.location, fits(4), numbers.first); break;
    case GL_FLOAT_MAT4: glUniformMatrix4fv(uniform.location, fits(16), GL_FALSE, numbers.first); break;
    default: break;
    }
}

void Program::Use(const ShaderValues& material, const ShaderValues* properties, const ShaderValues* shared)
{
    Graphics::UseProgram(m_handle);
    for (const Uniform& uniform : m_textures)      // units are shared with other programs
    {
        const auto* value = Find(uniform.name, material, properties, shared);
        const auto* texture = value ? std::get_if<std::shared_ptr<const Texture>>(value) : nullptr;
        const unsigned handle = texture && *texture ? (*texture)->handle() : 0;
        Graphics::BindTexture(uniform.unit, handle ? handle : Graphics::WhiteTexture());
    }
    // OpenGL keeps uniforms within each program, so equal versions mean that they still stand.
    // Just versions are compared, so two different sets of values must not carry the same one. The
    // defaults are left out because they stay as MakeProgram() set them.
    const uint32_t versions[4] = {material.version(), properties ? properties->version() : 0, shared ? shared->version() : 0,
                                  ShaderGlobals().version()};
    if (std::equal(versions, versions + 4, m_versions) && m_used)
        return;
    std::copy(versions, versions + 4, m_versions);
    m_used = true;
    for (const Uniform& uniform : m_values)
        Apply(uniform, NumbersOf(Find(uniform.name, material, properties, shared)));
}

void Program::SetNow(std::string_view name, const Texture* texture)
{
    const int number = PropertyNumber(name);
    for (const Uniform& uniform : m_textures)
        if (uniform.name == number)
            Graphics::BindTexture(uniform.unit, texture && texture->handle() ? texture->handle() : Graphics::WhiteTexture());
}

void Program::SetNow(std::string_view name, const Vector4& value)
{
    const int number = PropertyNumber(name);
    for (const Uniform& uniform : m_values)
        if (uniform.name == number)
            Apply(uniform, {&value.x, 4});
    // The versions know nothing of this value, so the next Use() must write all of them again.
    m_used = false;
}

void ForgetShaderFiles()
{
    // Programs have copies of state and defaults, so they outlive this; a reference from
    // SourceOf() does not.
    shaders.sources.clear();
}
