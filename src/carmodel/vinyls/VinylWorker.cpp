/*
 * Keeps the liveries of registered cars up to date by drawing their layers into one texture per
 * wrap group. Each Update finds the cars whose livery is out of date, merges the meshes that need
 * paint and calls Bake, which looks up the layers' pictures, requests them and draws only when
 * none is still loading. Until then the livery is not validated, so a later frame tries again. The
 * meshes, the livery's textures and the config's wrapGroups share one index, the group.
 */
#include "carmodel/vinyls/VinylWorker.h"
#include "carmodel/parts/CarModel.h"
#include "carmodel/vinyls/VinylSystemKernel.h"
#include "engine/render/Graphics.h"

std::vector<LayerBatch> BatchLayers(const LiveryLayers& layers, int group)
{
    std::vector<LayerBatch> batches;
    for (const std::shared_ptr<LiveryLayer>& layer : layers)
    {
        if (!layer->IsGroupEnabled(group))
            continue;
        const int slots = layer->isSymmetry ? 2 : 1;
        // Only the last batch is ever extended, which keeps the layers in their list order. A
        // symmetric layer, a plain one and another symmetric one need 2 + 1 + 2 = 5 slots, so the
        // third opens a new batch; so does a change between one colour and several.
        if (batches.empty() || batches.back().isOneColor != layer->IsOneColor() ||
            batches.back().slots + slots > VinylSystemConfig::MaxDrawCountPerBatch)
            batches.push_back({.isOneColor = layer->IsOneColor()});
        batches.back().layers.push_back(layer.get());
        batches.back().slots += slots;
    }
    return batches;
}

Matrix4 GetRenderMatrix(const LiveryLayer& layer, bool mirror, bool usesFlippedTexture)
{
    // With a flipped picture the flip follows from the mirroring alone, and the layer's own
    // horizontal flip is not consulted.
    const bool flipsAcross = usesFlippedTexture ? mirror : layer.isHorizontalFlip;
    const Matrix4 box = layer.GetFinalMatrix() * Pose({}, {}, {flipsAcross ? -1 : 1, layer.isVerticalFlip ? -1 : 1, 1});
    // For the mirrored copy a point is reflected first and then looked up in the original box: x =
    // -0.8 is treated as 0.8.
    return glm::inverse(box) * Pose({}, {}, {mirror ? -1 : 1, 1, 1});
}

namespace
{
// isExclusion decides what parts means: true merges everything but those, false merges only those.
// One mesh is added per wrap group, even if it is empty, so that the indices keep matching.
VinylWorker::GroupMeshes MergeWrapGroups(const CarModel& car, std::span<const TypeID> parts, bool isExclusion)
{
    VinylWorker::GroupMeshes meshes;
    for (const VinylWrapGroup& group : VinylSystemConfig::config().wrapGroups)
        meshes.push_back(car.GetMergedMesh(group.objectNames, parts, isExclusion));
    return meshes;
}

// A picture that somebody has put on in its place, such as the police's lettering, stays.
void GiveLiveryTextures(CarModel& car)
{
    // Copied before CreateTextures() replaces the array, because the loop must still recognise the
    // old livery textures on the car.
    const std::vector<std::shared_ptr<RenderTexture>> lost = car.livery.textureArray;
    car.livery.CreateTextures();
    for (size_t group = 0; group < car.livery.textureArray.size(); ++group)
        if (const auto worn = car.masterMaterials().TryGetTexture(group == 0 ? CarModelConfig::BodyName : CarModelConfig::GlassName);
            !worn || (group < lost.size() && worn == lost[group]))
            car.OverrideVinylWrapTexture(nullptr, group);
}
}

// Cars

void VinylWorker::Register(CarModel& car)
{
    if (std::ranges::count(m_cars, &car) == 0)
        m_cars.push_back(&car);
}

// m_cars holds plain pointers that Update follows each frame, so a car has to be unregistered
// before it is destroyed.
void VinylWorker::Unregister(CarModel& car)
{
    std::erase(m_cars, &car);
    if (m_editingCar == &car)
        m_editingCar = nullptr;
}

void VinylWorker::Update()
{
    textures.Update();
    for (CarModel* car : m_cars)
        Update(*car);
}

void VinylWorker::Update(CarModel& car)
{
    Livery& livery = car.livery;
    if (livery.IsValidByModificationTime() && livery.AllTextureIsCreated())
        return;
    // The second condition catches a car that has no textures yet but has been given its first
    // layers.
    if (!livery.AllTextureIsCreated() || (livery.textureArray.empty() && !livery.layers().empty()))
        GiveLiveryTextures(car);
    const bool isEdited = &car == m_editingCar;
    // Changed parts make the kept meshes obsolete; they are merged again below.
    if (isEdited && !livery.invalidatedPartTypes().empty())
        m_editingMeshes.clear();
    if (livery.IsBaked() || livery.textureArray.empty())
        return livery.Validate();

    // A lambda, so that the whole car is merged only in the cases that need it.
    const auto wholeCar = [&car] { return MergeWrapGroups(car, VinylSystemConfig::config().excludedPartTypes(), true); };
    if (isEdited && m_editingMeshes.empty())
        m_editingMeshes = wholeCar();
    // An edited car is always baked whole from its kept meshes. Otherwise a full invalidation
    // merges the whole car, and a partial one merges just the changed parts and leaves the paint
    // of the others in place.
    const bool isBaked = isEdited                                            ? Bake(m_editingMeshes, livery, ClearMode::Full)
                         : livery.invalidateState() == InvalidateState::Full ? Bake(wholeCar(), livery, ClearMode::Full)
                         : Bake(MergeWrapGroups(car, livery.invalidatedPartTypes(), false), livery, ClearMode::ByMesh);
    if (isBaked)
        livery.Validate();
}

// Baking

bool VinylWorker::Bake(const GroupMeshes& meshes, Livery& livery, ClearMode clearMode)
{
    LiveryLayers known;
    for (const std::shared_ptr<LiveryLayer>& layer : livery.layers())
    {
        // Has to come before the IsDirty test: it clears the mark on each layer whose picture is
        // known, and enters that picture in m_rawVinyls, where the later steps expect it.
        CheckoutLayerChanges(*layer);
        if (!layer->IsDirty())
            known.push_back(layer);
    }
    // The request stands first so that it is also made in onlyRequestsMode, which loads pictures
    // ahead but never draws.
    if (RequestTextures(known) || livery.onlyRequestsMode)
        return false;
    for (size_t group = 0; group < livery.textureArray.size(); ++group)
        BakeGroup(*meshes.at(group), BatchLayers(known, int(group)), *livery.textureArray[group], clearMode);
    return true;
}

// The layers are gathered on a sheet of their own, and then laid on a little larger than the panels: the paint reads across the
// edges of its panels, and would show a seam there.
void VinylWorker::BakeGroup(const Mesh& mesh, const std::vector<LayerBatch>& batches, RenderTexture& target, ClearMode clearMode)
{
    // Done before the early return, so that a group without any panels still ends up blank.
    if (clearMode == ClearMode::Full)
        target.Clear();
    if (mesh.positions.empty() || !target.handle())
        return;
    const VinylSystemConfig& config = VinylSystemConfig::config();
    const auto newSheet = [&] { return std::make_shared<RenderTexture>(target.width(), target.height(), TextureOptions(), 0); };
    const std::shared_ptr<RenderTexture> sheet = newSheet(), covered = newSheet();     // too large to stay in the pool during a race
    // With None the layers go on top of what the target already shows; the other modes do not
    // bring the old picture over.
    if (clearMode == ClearMode::None)
        CopyPicture(target, sheet.get());
    // Marks where the panels lie; the padding shader gets this as _Covered.
    DrawMesh(mesh, Material(config.workerClearShader), {}, *covered);
    for (const LayerBatch& batch : batches)
    {
        Material projection(config.workerProjectionShader);
        // The keyword picks the shader form for the number of slots and the kind of colouring:
        // three slots with several colours give 2 * (3 - 1) + 1, so PASS_5.
        projection.SetKeyword(fmt::format("PASS_{}", batch.passId()), true);
        ShaderValues block;
        int slot = 0;
        for (const LiveryLayer* layer : batch.layers)
        {
            FillPropertyBlock(block, slot++, *layer, false);
            if (layer->isSymmetry)
                FillPropertyBlock(block, slot++, *layer, true);
        }
        DrawMesh(mesh, projection, block, *sheet);
    }
    Material padding(config.workerPaddingShader);
    padding.SetTexture("_Covered", covered);
    CopyPicture(*sheet, &target, &padding);
}

// A layer whose picture nobody knows stays dirty, and is not drawn.
void VinylWorker::CheckoutLayerChanges(LiveryLayer& layer)
{
    if (layer.IsDirty(LiveryLayer::RefID))
    {
        const auto& lookUp = VinylSystemKernel::onTryGetRawLayerAction;
        const std::optional<RawVinyl> raw = lookUp ? lookUp(layer.rawId) : std::nullopt;
        if (!raw)
        {
            // With no colours left, the count differs from that of any defaults, so these are
            // taken once the picture is found.
            layer.colors.clear();
            return layer.SetDirty(LiveryLayer::RefID);
        }
        // The first description found for an id is kept; later lookups do not replace it.
        m_rawVinyls.try_emplace(layer.rawId, *raw);
        // Chosen colours survive a change to a picture with as many colours. Going from one colour
        // to three brings in the defaults.
        if (layer.colors.size() != raw->defaultColors.size())
            layer.colors = raw->defaultColors;
    }
    layer.ResetDirty();
}

bool VinylWorker::RequestTextures(const LiveryLayers& layers)
{
    bool isLoading = false;
    std::shared_ptr<const Texture> unused;
    for (const std::shared_ptr<LiveryLayer>& layer : layers)
    {
        const RawVinyl& raw = m_rawVinyls.at(layer->rawId);
        // The |= does not stop at the first picture still loading, so all are requested in the
        // same pass. An empty path yields Invalid and never holds up the bake.
        isLoading |= textures.TryGetTexture(raw.texturePath, unused) == TextureResult::Requested;
        if (layer->isSymmetry || layer->isHorizontalFlip)
            isLoading |= textures.TryGetTexture(raw.flippedTexturePath, unused) == TextureResult::Requested;
    }
    return isLoading;
}

void VinylWorker::FillPropertyBlock(ShaderValues& block, int slot, const LiveryLayer& layer, bool mirror)
{
    constexpr size_t mostColors = 3;
    constexpr std::byte clear[4] = {};
    const RawVinyl& raw = m_rawVinyls.at(layer.rawId);
    const bool usesFlipped = mirror && !raw.flippedTexturePath.empty();
    std::shared_ptr<const Texture> texture;
    textures.TryGetTexture(usesFlipped ? raw.flippedTexturePath : raw.texturePath, texture);
    const Matrix4 matrix = GetRenderMatrix(layer, mirror, usesFlipped);
    const bool isSeen = texture && std::isfinite(glm::determinant(matrix));    // a layer may have no size

    // The shader form draws all slots of its batch, so a slot without a usable picture or box
    // still gets a transparent pixel instead of being left unset.
    block.SetTexture(fmt::format("_Tex{}", slot), isSeen ? texture : std::make_shared<Texture>(1, 1, TextureOptions(), clear));
    block.SetMatrix(fmt::format("_Matrix{}", slot), isSeen ? matrix : Matrix4());
    block.SetFloat(fmt::format("_PassThrough{}", slot), layer.isPassThrough ? 1 : 0);
    block.SetFloat(fmt::format("_ClipMaskShift{}", slot), layer.clipMaskShift);
    // Further colours are ignored. The name holds the colour's index and then the slot: colour 2
    // of slot 1 is _Color21.
    for (size_t i = 0; i < std::min(layer.colors.size(), mostColors); ++i)
        block.SetColor(fmt::format("_Color{}{}", i, slot), layer.colors[i]);
}
