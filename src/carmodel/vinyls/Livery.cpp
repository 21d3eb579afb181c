/*
 * Holds a car's stack of layers and tracks what must be baked again. A layer compares itself with
 * the values of its last bake, while the livery keeps one state for the whole stack and a list of
 * changed parts. Changes raise that state, and Validate clears it once the baking is done.
 */
#include "carmodel/vinyls/Livery.h"
#include "carmodel/vinyls/VinylSystemConfig.h"
#include "engine/render/Graphics.h"

// A layer

bool LiveryLayer::IsDirty(DirtyMode mode) const
{
    VinylLayer placed = *this;                 // whatever differs besides picture and colours is its transformation
    placed.rawId = m_clean.rawId;
    placed.colors = m_clean.colors;
    const int changed = (rawId != m_clean.rawId ? RefID : None) | (colors != m_clean.colors ? Colors : None) |
                        (placed != m_clean ? Transformation : None);
    // A layer that was moved and recoloured has 4 | 2 = 6, so it is dirty for Colors but not for
    // RefID.
    return ((changed | m_forcedDirty) & mode) != 0;
}

void LiveryLayer::ResetDirty()
{
    // Takes just the VinylLayer part, the values that IsDirty compares with.
    m_clean = *this;
    m_forcedDirty = None;
}

// The stack

LiveryLayers AsLiveryLayers(std::span<const VinylLayer> layers)
{
    LiveryLayers copies;
    // With room for 10, a list of 12 loses its last two, which are the topmost.
    for (const VinylLayer& layer : layers.first(std::min(layers.size(), size_t(VinylSystemConfig::config().maxLayersCount))))
        copies.push_back(std::make_shared<LiveryLayer>(layer));
    return copies;
}

bool Livery::IsFull() const
{
    return int(m_layers.size()) >= VinylSystemConfig::config().maxLayersCount;
}

void Livery::AddLayer(std::shared_ptr<LiveryLayer> layer)
{
    if (IsFull())
        throw std::length_error("Can't add new layer. Livery layers count reached to maximum.");
    m_layers.push_back(std::move(layer));
    Invalidate();
}

void Livery::AddLayers(const LiveryLayers& layers)
{
    for (const std::shared_ptr<LiveryLayer>& layer : LiveryLayers(layers))     // they may be its own
        AddLayer(layer);
}

void Livery::RemoveAllLayers()
{
    // An empty stack leaves nothing to bake again, yet it still counts as modified below.
    if (!m_layers.empty())
        Invalidate();
    m_layers.clear();
    m_isModified = true;
}

// What is out of date

void Livery::Invalidate()
{
    m_state = InvalidateState::Full;
    m_isModified = true;
}

void Livery::Invalidate(TypeID part)
{
    // An excluded type is not listed, though the state still rises to Partial.
    if (std::ranges::count(VinylSystemConfig::config().excludedPartTypes(), part) == 0)
        m_invalidatedPartTypes.push_back(part);
    // The states are in rising order, so a pending full bake is not lowered to a partial one.
    m_state = std::max(m_state, InvalidateState::Partial);
    m_isModified = true;
}

void Livery::Validate()
{
    m_invalidatedPartTypes.clear();
    m_state = InvalidateState::None;
    m_isModified = false;
}

void Livery::CreateTextures()
{
    constexpr TextureOptions options{.filter = TextureFilter::Trilinear, .mipmaps = true};
    textureArray.clear();
    for (const VinylWrapGroup& group : VinylSystemConfig::config().wrapGroups)
        textureArray.push_back(std::make_shared<RenderTexture>(group.textureSize, group.textureSize, options, 0));
    // The new textures are empty, so everything has to be baked into them.
    Invalidate();
}

bool Livery::AllTextureIsCreated() const
{
    // A car without textures passes too, as there is none that could be lost. Without a graphics
    // backend handles are not asked for.
    return GetGraphicsBackend() == GraphicsBackend::None || std::ranges::all_of(textureArray, &RenderTexture::handle);
}
