/*
 * Builds textures, materials and meshes from resource files, and converts meshes to and from a
 * binary form. Each LoadResource gives LoadOnce a loader that returns null when the main file
 * cannot be read or decoded. Materials pass through MaterialFile on the way, while meshes go
 * through DecodeMesh. EncodeMesh and DecodeMesh walk the same lists in the same order, so a change
 * to one needs the same change in the other.
 */
#include "engine/render/Assets.h"
#include "engine/Log.h"
#include "engine/PlainJson.h"
#include "engine/Template.h"
#include <span>

namespace
{
// Holds what a material's JSON says until the loader below copies it into a Material through its
// setters.
struct MaterialFile
{
    std::string shader = "Lit";
    RenderQueue queue = RenderQueue::Geometry;
    std::vector<std::string> tags, keywords;
    std::map<std::string, std::shared_ptr<const Texture>> textures;
    std::map<std::string, Color> colors;
    std::map<std::string, float> floats;
    std::map<std::string, Vector4> vectors;
};
}

DESCRIBE_ENUM(RenderQueue, Background, Geometry, AlphaTest, Decal, Transparent, Overlay);
DESCRIBE_ENUM(TextureFormat, Rgba8, R8, Rgb565, Rgba16F, R11G11B10F);
DESCRIBE_ENUM(TextureFilter, Point, Bilinear, Trilinear);
DESCRIBE_ENUM(TextureWrap, Repeat, Clamp, Mirror);
// The member names given here are the keys in the JSON files, so renaming a member also changes
// the file format.
DESCRIBE(TextureOptions, FIELD(filter), FIELD(wrap), FIELD(mipmaps));
DESCRIBE(MaterialFile, FIELD(shader), FIELD(queue), FIELD(tags), FIELD(keywords), FIELD(textures), FIELD(colors), FIELD(floats), FIELD(vectors));

template<>
std::shared_ptr<const Texture> LoadResource<Texture>(std::string_view path)
{
    return LoadOnce<Texture>(path, [](std::string_view name) -> std::shared_ptr<const Texture>
    {
        const std::optional<std::string> file = ReadResource(name, {".png", ".jpg"});
        if (!file)
            return nullptr;
        const std::optional<Picture> picture = DecodePicture(*file);
        if (!picture)
        {
            LogError(fmt::format("{} is no PNG or JPEG of at most 4096 x 4096 pixels", name));
            return nullptr;
        }
        // These are the settings of a texture without a file of its own for them. ReadAsset's
        // result is ignored because that file is optional.
        TextureOptions options{.filter = TextureFilter::Trilinear, .mipmaps = true};
        ReadAsset(std::string(name) + ".texture", &options, *TypeOf<TextureOptions>());
        // The span only borrows the pixels; picture itself ends when this loader returns.
        return std::make_shared<Texture>(picture->width, picture->height, options, std::as_bytes(std::span(picture->pixels)));
    });
}

template<>
std::shared_ptr<const Material> LoadResource<Material>(std::string_view path)
{
    return LoadOnce<Material>(path, [](std::string_view name) -> std::shared_ptr<const Material>
    {
        MaterialFile file;
        if (!ReadAsset(name, &file, *TypeOf<MaterialFile>()))
            return nullptr;
        auto material = std::make_shared<Material>(file.shader, file.queue);
        // "Materials/Road" becomes "Road". Without a slash rfind gives npos, and npos + 1 wraps to
        // 0, which keeps the whole name.
        material->name = name.substr(name.rfind('/') + 1);
        material->tags = file.tags;
        for (const std::string& keyword : file.keywords)
            material->SetKeyword(keyword, true);
        for (const auto& [property, texture] : file.textures)
            material->SetTexture(property, texture);
        for (const auto& [property, color] : file.colors)
            material->SetColor(property, color);
        for (const auto& [property, number] : file.floats)
            material->SetFloat(property, number);
        for (const auto& [property, vector] : file.vectors)
            material->SetVector(property, vector);
        return material;
    });
}

template<>
std::shared_ptr<const Mesh> LoadResource<Mesh>(std::string_view path)
{
    return LoadOnce<Mesh>(path, [](std::string_view name) -> std::shared_ptr<const Mesh>
    {
        const std::optional<std::string> file = ReadResource(name, {".mesh"});
        if (!file)
            return nullptr;
        const std::shared_ptr<Mesh> mesh = DecodeMesh(*file);
        if (mesh)
            mesh->name = name;
        else
            LogError(fmt::format("{}.mesh is damaged; write it again with EncodeMesh", name));
        return mesh;
    });
}

// Meshes: a mark, then every list as its length and its bytes.

namespace
{
// The number is written as it lies in memory, so on a little-endian machine the file begins with
// these four letters in reading order.
constexpr uint32_t meshMark = 0x31534D52;          // "RMS1"

// The length counts elements, not bytes: three elements of 12 bytes take 4 + 36 = 40 bytes. The
// elements are copied as they lie in memory, so T must be trivially copyable, and changing its
// layout changes the format.
template<class T>
void WriteList(std::string& out, const std::vector<T>& list)
{
    const uint32_t count = uint32_t(list.size());
    out.append(reinterpret_cast<const char*>(&count), sizeof count);
    out.append(reinterpret_cast<const char*>(list.data()), list.size() * sizeof(T));
}

// Takes values off the front of rest. Once good is false nothing sets it back, so DecodeMesh can
// read several lists and check once at the end.
struct Reader
{
    std::string_view rest;
    bool good = true;

    uint32_t Number()
    {
        uint32_t number = 0;
        // Returns 0 on failure, since the assigned false converts to that number.
        if (rest.size() < sizeof number)
            return good = false;
        std::memcpy(&number, rest.data(), sizeof number);
        rest.remove_prefix(sizeof number);
        return number;
    }

    template<class T>
    void List(std::vector<T>& list)
    {
        // Dividing avoids the overflow that count * sizeof(T) could have, and checking before
        // resize keeps a damaged length from asking for huge memory. With 20 bytes left and
        // elements of 12, a count of 2 fails because 20 / 12 is 1.
        const size_t count = Number();
        if (count > rest.size() / sizeof(T))
            good = false;
        if (!good || count == 0)
            return;
        list.resize(count);
        std::memcpy(static_cast<void*>(list.data()), rest.data(), count * sizeof(T));
        rest.remove_prefix(count * sizeof(T));
    }
};
}

std::string EncodeMesh(const Mesh& mesh)
{
    std::string out(reinterpret_cast<const char*>(&meshMark), sizeof meshMark);
    WriteList(out, mesh.positions);
    WriteList(out, mesh.normals);
    WriteList(out, mesh.tangents);
    WriteList(out, mesh.colors);
    // No number of uv lists is written, because the reader fills the ones a new Mesh already has.
    // The sub-meshes do vary in number, so their count comes first.
    for (const auto& uv : mesh.uvs)
        WriteList(out, uv);
    const uint32_t subMeshes = uint32_t(mesh.subMeshes.size());
    out.append(reinterpret_cast<const char*>(&subMeshes), sizeof subMeshes);
    for (const auto& indices : mesh.subMeshes)
        WriteList(out, indices);
    return out;
}

std::shared_ptr<Mesh> DecodeMesh(std::string_view file)
{
    Reader reader{file};
    if (reader.Number() != meshMark)
        return nullptr;
    auto mesh = std::make_shared<Mesh>();
    reader.List(mesh->positions);
    reader.List(mesh->normals);
    reader.List(mesh->tangents);
    reader.List(mesh->colors);
    for (auto& uv : mesh->uvs)
        reader.List(uv);
    const uint32_t subMeshes = reader.Number();
    // Every list takes at least its 4 length bytes, so even an absurd count ends once the file
    // runs out.
    for (uint32_t i = 0; i < subMeshes && reader.good; ++i)
        reader.List(mesh->subMeshes.emplace_back());
    // Bytes left over count as damage too. FindFault comes last, when all lists are filled and can
    // be judged together.
    if (!reader.good || !reader.rest.empty() || mesh->FindFault())
        return nullptr;
    mesh->Changed();
    return mesh;
}
