/*
 * Draws things once, at a place nobody sees, so that their first real drawing finds everything
 * ready. PreloadObject walks the renderers below a root and draws each pair of material and mesh
 * layout once; PreloadScreen does the same for an interface shape, a copy of the screen and a
 * small camera. Both return at once unless Awake has set s_instance and there is a graphics
 * backend.
 */
#include "flow/widgets/TexturePreloader.h"
#include "engine/device/Window.h"
#include "engine/render/Camera.h"
#include "engine/render/Effects.h"
#include "engine/render/Graphics.h"
#include <set>

void TexturePreloader::Awake()
{
    s_instance = this;
}

// Smoke, sparks and skid marks have no triangles yet: one like those that will come.
static Mesh StandInFor(const MeshRenderer& renderer)
{
    const auto* particles = dynamic_cast<const ParticleSystem*>(&renderer);
    const bool isRibbon = dynamic_cast<const LineRenderer*>(&renderer);
    Mesh mesh;
    // All three corners keep the same default values, so the triangle covers no pixels. What
    // counts is which arrays are filled: ribbons and particles get a second set of coordinates in
    // place of normals, and ribbons and stretched particles also get tangents.
    mesh.subMeshes = {{0, 1, 2}};
    mesh.positions.resize(3);
    mesh.colors.resize(3);
    mesh.uvs[0].resize(3);
    if (particles || isRibbon)
        mesh.uvs[1].resize(3);
    else
        mesh.normals.resize(3);
    if (isRibbon || (particles && particles->stretch > 0))
        mesh.tangents.resize(3);
    mesh.Changed();
    return mesh;
}

// llvmpipe also compiles a shader for each kind of texture: the map of near shadows has two channels and odd sides.
static void ExpectShadows()
{
    // Three by three texels of two bytes each make 18 bytes.
    const std::vector<std::byte> none(18);
    ShaderGlobals().SetTexture("_NearShadows", std::make_shared<const Texture>(3, 3, TextureOptions{.format = TextureFormat::Rg8}, none));
    SetGlobalKeyword("SHADOWS", Light().shadowLayers != 0);
}

void TexturePreloader::PreloadObject(const SceneObject& root)
{
    if (!s_instance || GetGraphicsBackend() == GraphicsBackend::None)
        return;
    const Matrix4 outOfSight = Pose(Vector3(1e6f), {});
    ExpectShadows();                                   // the next frame sets them anew
    // The layout belongs to the key: a material met again on a mesh of another layout is drawn
    // again.
    std::set<std::tuple<const Material*, int>> drawn;
    for (const MeshRenderer* renderer : root.GetAllInChildren<MeshRenderer>(true))
    {
        if (!renderer->mesh || renderer->materials.empty())
            continue;
        const bool isEmpty = renderer->mesh->positions.empty();
        const Mesh standIn = isEmpty ? StandInFor(*renderer) : Mesh();
        const Mesh& mesh = isEmpty ? standIn : *renderer->mesh;
        // Parts beyond the last material use the last one: with two materials, part 3 takes index
        // 1. The check for an empty list above keeps size() - 1 from wrapping.
        for (size_t part = 0; part < mesh.subMeshes.size(); ++part)
            if (const auto& shared = renderer->materials[std::min(part, renderer->materials.size() - 1)];
                shared && drawn.emplace(shared.get(), mesh.Layout()).second)
            {
                Material material = *shared;
                DrawMesh(mesh, outOfSight, material, int(part));
            }
    }
}

void TexturePreloader::PreloadScreen()
{
    if (!s_instance || GetGraphicsBackend() == GraphicsBackend::None)
        return;
    const UiVertex corner;
    // Every index names the one corner, so the triangle has no area.
    const uint32_t triangle[] = {0, 0, 0};
    const UiBatch plain{.clip = {0, 0, 1, 1}, .indexCount = 3};
    DrawUi({&corner, 1}, triangle, {&plain, 1});
    const Vector2 size = WindowSize();
    ScreenImage paused(int(size.x), int(size.y), 0, 1);
    paused.CopyScreen({0, 0, size.x, size.y});
    paused.Show();
    Camera& mirror = NewObject("mirror").Add<Camera>();
    mirror.part = {0, 0, 0.1f, 0.1f};
    mirror.layers = 0;
    mirror.Render();
    DestroyNow(mirror.object());
}
