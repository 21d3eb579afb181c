/*
 * Writes a picture, its options, a material and a mesh into a temporary folder and loads them back
 * by name through LoadResource. The material leads to the texture, which leads to its options, so
 * one load follows the whole chain. Damaged mesh data goes straight to DecodeMesh.
 */
#include "support/Folder.h"
#include "engine/render/Screen.h"
#include "engine/render/Assets.h"

namespace
{
struct MadeFolder                                  // takes the place of what tools/ made
{
    // The members are set up before this body runs, so before holds the old folders; the
    // destructor puts them back while the temporary folder still exists.
    MadeFolder() { SetFolders({before.content, files.path, before.data}); }
    ~MadeFolder() { SetFolders(before); }

    TemporaryFolder files;
    Folders before = GetFolders();
};
}

TEST_CASE("materials, textures and meshes come from files")
{
    OpenTestScreen();
    const MadeFolder folder;
    WriteFileWhole(folder.files / "Test/Road.png", EncodePng({2, 1, {{10, 20, 30}, {40, 50, 60}}}));
    WriteFileWhole(folder.files / "Test/Road.texture.json", R"({"wrap": "Repeat", "mipmaps": false})");
    WriteFileWhole(folder.files / "Test/Road.json", R"({"shader": "Sprite", "queue": "Transparent", "keywords": ["WET"],
        "textures": {"_MainTex": "Test/Road"}, "colors": {"_Color": {"r": 0.5, "g": 0, "b": 0, "a": 1}}, "floats": {"_Gloss": 2}})");
    const auto material = LoadResource<Material>("Test/Road");
    REQUIRE(material);
    CHECK(material->renderQueue == 3000);
    CHECK(material->keywords().contains("WET"));
    CHECK(material->GetColor("_Color").r == 0.5f);
    CHECK(material->GetFloat("_Gloss") == 2);
    const auto texture = material->GetTexture("_MainTex");
    REQUIRE(texture);
    // Both ways must give the same object, not a second copy of the picture.
    CHECK(texture == LoadResource<Texture>("Test/Road"));
    CHECK(texture->options().wrap == TextureWrap::Repeat);
    CHECK(!LoadResource<Texture>("Test/Nothing"));
    // A name that climbs out of the folder gives nothing.
    CHECK(!LoadResource<Texture>("../Test/Road"));

    const std::string whole = EncodeMesh(*Shapes::Box());
    WriteFileWhole(folder.files / "Test/Box.mesh", whole);
    CHECK(LoadResource<Mesh>("Test/Box")->TriangleCount() == 12);
    std::string wrong = whole;
    wrong[wrong.size() - 1] = 1;                   // a vertex far beyond the last one
    // Cut short, one byte too long, a bad index and no data at all: each must give null.
    for (const std::string& damaged : {whole.substr(0, 100), whole + "x", wrong, std::string()})
        CHECK(!DecodeMesh(damaged));
}
