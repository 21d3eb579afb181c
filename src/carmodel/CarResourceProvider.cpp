/*
 * Builds what the cars of one kind share (meshes, materials and the pictures of their skin) and
 * keeps it in one static map under the kind's name. Prepare makes the meshes and starts a job that
 * paints the skin; Get takes the job's pictures, turns them into textures and hands out the
 * finished set. A car with vinyls borrows the set of the car it is like and replaces just the
 * material by a copy with its livery baked in. The map has no lock, so calls belong on one thread;
 * the painting job touches nothing but the skin it holds.
 */
#include "carmodel/CarResourceProvider.h"
#include "carmodel/CarDriver.h"
#include "carmodel/CarSkin.h"
#include "carmodel/parts/CarModelConfig.h"
#include "carmodel/vinyls/VinylSystemKernel.h"
#include "engine/render/Graphics.h"

namespace
{
// `painting` is set from the moment KindOf starts the job until Get takes its result, so it also
// tells that the textures are still to come. The materials are held here a second time because
// `resources` has them as const.
struct CarKind
{
    CarResources resources;
    std::shared_ptr<Material> material, partsMaterial, lampMaterial;
    Job<CarSkinPictures> painting;
};

// The shader lets it fade towards its edges.
std::shared_ptr<const Mesh> BuildShadow(const CarShape& shape)
{
    constexpr float margin = 0.35f;            // metres around the body
    constexpr float lift = 0.015f;             // the road's triangles stray that far from its plane
    const std::shared_ptr<Mesh> plane = Shapes::Plane(shape.width + 2 * margin, shape.Front() - shape.Rear() + 2 * margin);
    // The overhangs differ, so the shadow is moved to the middle of the body. With the default
    // measures it runs from -2.025 to 2.095, and z moves by 0.035.
    for (Vector3& corner : plane->positions)
        corner += Vector3(0, lift, (shape.Front() + shape.Rear()) / 2);
    plane->Changed();
    return plane;
}

// A square for each lamp; LampGlow.glsl turns it to the camera.
std::shared_ptr<const Mesh> BuildLampGlow(const CarShape& shape)
{
    auto mesh = std::make_shared<Mesh>();
    mesh->subMeshes.resize(1);
    for (const bool isStopLamp : {true, false})
        for (const float side : {-1.0f, 1.0f})
        {
            const uint32_t first = uint32_t(mesh->positions.size());
            for (const Vector2& corner : {Vector2(-1, -1), {-1, 1}, {1, 1}, {1, -1}})
            {
                // All four corners of a square get the same position; the uv, from -1 to 1, tells
                // them apart.
                mesh->positions.push_back(LampPlace(shape, isStopLamp ? shape.tail : shape.nose) * Vector3(side, 1, 1));
                mesh->normals.push_back(isStopLamp ? -Forward : Forward);
                mesh->colors.push_back(isStopLamp ? Color32(255, 34, 20, 255) : Color32(255, 238, 205, 0));
                mesh->uvs[0].push_back(corner);
            }
            mesh->subMeshes[0].insert(mesh->subMeshes[0].end(), {first, first + 1, first + 2, first, first + 2, first + 3});
        }
    mesh->Changed();
    return mesh;
}

// Inserting into a std::map leaves references to its other entries valid. GetDressed needs that:
// it holds one kind while Get may add another.
std::map<std::string, CarKind>& CarKinds()
{
    static auto& kinds = *new std::map<std::string, CarKind>;      // never destroyed: they hold textures
    return kinds;
}

CarKind& KindOf(const std::string& name, const CarShape& shape)
{
    CarKind& kind = CarKinds()[name];
    // operator[] has just added an empty kind when there is no material yet.
    if (!kind.material)
    {
        const CarFaces body = BuildCarBody(shape, CarDetail::Near);
        const auto skin = std::make_shared<const CarSkin>(shape, body);
        const auto driven = [&](CarFaces faces, CarDetail detail)
        {
            // `faces` is a copy, so the driver gets into neither the skin's body nor the `faces`
            // that are kept for cars of parts.
            faces.Append(BuildDriver(shape, detail), {});
            return skin->MakeMesh(faces);
        };
        kind.material = std::make_shared<Material>("Paint");
        kind.material->SetFloat("_Intensity", 0);
        kind.material->name = "fixed_body";
        kind.partsMaterial = std::make_shared<Material>("Paint");
        kind.partsMaterial->SetKeyword("PAINT_TYPES", true);
        kind.partsMaterial->name = "car_body";
        kind.lampMaterial = std::make_shared<Material>("CarLamps", RenderQueue::Transparent);
        kind.lampMaterial->name = "car_lamps";
        kind.resources = {driven(body, CarDetail::Near), driven(BuildCarBody(shape, CarDetail::Far), CarDetail::Far),
                          skin->MakeMesh(BuildCarBody(shape, CarDetail::Tiny)),
                          skin->MakeMesh(BuildWheel(shape, CarDetail::Near)), BuildLampGlow(shape), BuildShadow(shape), skin,
                          kind.material, std::make_shared<const CarFaces>(body), kind.partsMaterial, kind.lampMaterial};
    }
    const std::shared_ptr<const Texture> painted = kind.material->GetTexture("_MainTex");
    // Paints when there is no texture yet or its handle is gone, but not while a job is under way.
    // The job shares ownership of the skin, so MakeRoom may erase the kind meanwhile.
    if (GetGraphicsBackend() != GraphicsBackend::None && !kind.painting && !(painted && painted->handle()))
        kind.painting = RunJob([skin = kind.resources.skin] { return skin->Paint(); });
    return kind;
}

std::shared_ptr<const Texture> ToTexture(const Picture& picture, TextureFilter filter = TextureFilter::Trilinear)
{
    const TextureOptions options{.filter = filter, .mipmaps = true};
    return std::make_shared<Texture>(picture.width, picture.height, options, std::as_bytes(std::span(picture.pixels)));
}
}

static std::shared_ptr<const Texture> BakeVinyls(const CarShape& shape, std::shared_ptr<const Mesh> body)
{
    Livery livery;
    livery.AddLayers(AsLiveryLayers(shape.vinylLayers));
    livery.CreateTextures();
    const LoadingPartsAtOnce atOnce;
    VinylSystemKernel::Initialize().worker.Bake({std::move(body)}, livery, VinylWorker::ClearMode::Full);
    return livery.textureArray.front();
}

// All that the car has which it is like, but for the vinyls on its material.
static const CarResources& GetDressed(const std::string& name, const CarShape& shape)
{
    CarKind& kind = CarKinds()[name];
    const std::shared_ptr<const Texture> baked = kind.material ? kind.material->GetTexture("_LiveryTexture") : nullptr;
    // Baked anew when the texture's handle is gone. Without graphics there is no handle to ask
    // for, and having the texture is enough.
    if (!baked || (GetGraphicsBackend() != GraphicsBackend::None && !baked->handle()))
    {
        // Get comes first: it fills in the skin's textures, which the copied material then has as
        // well. `like` must name a car that can be loaded.
        kind.resources = CarResourceProvider::Get(shape.like, *LoadCarShape(shape.like));
        // A copy, or the livery would appear on the car that this one is like.
        kind.material = std::make_shared<Material>(*kind.resources.material);
        kind.material->SetTexture("_LiveryTexture", BakeVinyls(shape, kind.resources.body));
        kind.material->SetKeyword("LIVERY", true);
        kind.resources.material = kind.material;
    }
    return kind.resources;
}

AnyJob CarResourceProvider::Prepare(const std::string& name, const CarShape& shape)
{
    // Registers the car that it is like and not `name` itself, so IsReady(name) stays false until
    // Get has baked the vinyls.
    if (!shape.vinylLayers.empty())
        return Prepare(shape.like, *LoadCarShape(shape.like));
    return KindOf(name, shape).painting;
}

bool CarResourceProvider::IsReady(const std::string& name)
{
    const auto found = CarKinds().find(name);
    return found != CarKinds().end() && !found->second.painting;
}

const CarResources& CarResourceProvider::Get(const std::string& name, const CarShape& shape)
{
    if (!shape.vinylLayers.empty())
        return GetDressed(name, shape);
    CarKind& kind = KindOf(name, shape);
    // Takes the job out of the kind, so the textures are made once and the pictures are freed at
    // the end of this block.
    if (const Job<CarSkinPictures> painting = std::exchange(kind.painting, {}))
    {
        kind.material->SetTexture("_MainTex", ToTexture(painting.Result().colors));
        // Nobody sees where gloss and glow come from the next smaller picture, so two are not blended.
        kind.material->SetTexture("_Finish", ToTexture(painting.Result().finish, TextureFilter::Bilinear));
        for (const char* texture : {"_MainTex", "_Finish"})
            kind.partsMaterial->SetTexture(texture, kind.material->GetTexture(texture));
        // There are pixels for lamps just when the shape is drivable.
        if (const Picture& lamps = painting.Result().lamps; !lamps.pixels.empty())
            kind.lampMaterial->SetTexture("_MainTex", ToTexture(lamps));
    }
    return kind.resources;
}

void CarResourceProvider::MakeRoom(const std::set<std::string>& needed)
{
    constexpr int fewKinds = 8;                // like the rivals of the last race, who often come again
    const auto isIdle = [&](const auto& kind) { return !needed.contains(kind.first); };
    std::erase_if(CarKinds(), [&](const auto& kind) { return isIdle(kind) && kind.second.material->GetTexture("_LiveryTexture"); });
    // Beyond the limit all idle kinds go, not just the surplus: eight stay, but of nine none does.
    if (std::ranges::count_if(CarKinds(), isIdle) > fewKinds)
        std::erase_if(CarKinds(), isIdle);
}
