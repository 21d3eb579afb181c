#pragma once
// The vinyls of one car, and the pictures that they are baked into. VinylWorker bakes.
#include "data/records/TypeID.h"
#include "data/records/VinylLayer.h"
#include <memory>
#include <optional>

class RenderTexture;

// A layer on a car. It is thrown along its forward axis, through a box that is `scale` wide and high and one metre deep.
// Write its fields as they are: it finds out by itself what has changed since it was last baked.
class LiveryLayer : public VinylLayer
{
public:
    enum DirtyMode { None = 0, RefID = 1, Colors = 2, Transformation = 4, Anything = 7 };

    explicit LiveryLayer(VinylLayer values = {}) : VinylLayer(std::move(values)) {}

    void SetDirty(DirtyMode mode) { m_forcedDirty |= mode; }
    bool IsDirty(DirtyMode mode = Anything) const;
    void ResetDirty();

    bool IsGroupEnabled(int group) const { return (uint32_t(groupMask) >> (group & 31) & 1) != 0; }
    bool IsOneColor() const { return colors.size() < 2; }

    Matrix4 GetFinalMatrix() const { return Pose(position, rotation * AngleAxis(angle, Forward), {scale, 1}); }

    // Spare: spare/Livery.cpp

    Matrix4 projectionMatrix() const { return Pose(position, rotation, {scale, 1}); }          // without the angle
    void SetProjectionMatrix(const Matrix4& matrix);
    std::shared_ptr<LiveryLayer> Copy() const { return std::make_shared<LiveryLayer>(VinylLayer(*this)); }
    void CopyFrom(const VinylLayer& source);           // all but its place, rotation and size

private:
    VinylLayer m_clean;
    int m_forcedDirty = Anything;
};

using LiveryLayers = std::vector<std::shared_ptr<LiveryLayer>>;        // the first lies lowest

LiveryLayers AsLiveryLayers(std::span<const VinylLayer> layers);       // only as many as a car can wear

enum class InvalidateState { None, Partial, Full };    // what has to be baked again: nothing, some parts, all

class Livery
{
public:
    // One for each wrap group, laid out as CarSkin::LiveryUvOf says, with colours multiplied by alpha. A car that never had a
    // layer has none, and its paint is cheaper to draw.
    std::vector<std::shared_ptr<RenderTexture>> textureArray;
    bool onlyRequestsMode = false;             // parts are still coming: baking now would be in vain

    const LiveryLayers& layers() const { return m_layers; }
    bool IsFull() const;
    void AddLayer(std::shared_ptr<LiveryLayer> layer);                 // throws when it is full, as the next does
    void AddLayers(const LiveryLayers& layers);
    void RemoveAllLayers();

    void Invalidate();
    void Invalidate(TypeID part);              // it has a new shape
    void Validate();
    InvalidateState invalidateState() const { return AllTextureIsCreated() ? m_state : InvalidateState::Full; }
    const std::vector<TypeID>& invalidatedPartTypes() const { return m_invalidatedPartTypes; }
    bool IsValidByModificationTime() const { return !m_isModified; }   // baked since the last change; new parts wait for it
    bool IsBaked() const { return invalidateState() == InvalidateState::None; }

    void CreateTextures();                     // clear ones, in place of any that it had
    bool AllTextureIsCreated() const;          // none was lost with the graphics

    // Spare

    int GetIndexOfLayer(const LiveryLayer* layer) const;               // -1: it is not here
    void InsertLayer(int index, std::shared_ptr<LiveryLayer> layer);   // as ReplaceLayer it throws when the index is out of range
    void ReplaceLayer(std::shared_ptr<LiveryLayer> layer, int index);
    void MoveLayer(int index, int newIndex);
    void RemoveLayer(const LiveryLayer* layer);

private:
    LiveryLayers m_layers;
    std::vector<TypeID> m_invalidatedPartTypes;
    InvalidateState m_state = InvalidateState::None;
    bool m_isModified = false;
};
