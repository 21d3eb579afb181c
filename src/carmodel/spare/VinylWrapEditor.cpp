/*
 * Edits the layer stack of the car that the worker has open, with one layer selected at a time.
 * The worker knows whether a livery is open; the editor holds just the selected layer, which
 * counts for nothing once the livery is closed. Setters for the selection mark the livery for
 * baking and write the layer's fields. Screen points become sight lines, carried into the axes of
 * the wrap mesh to place a layer, or into those of a layer's box to pick one. StartEditLivery
 * comes first, then StartEditLayer for whatever works on the selection.
 */
#include "carmodel/spare/VinylWrapEditor.h"
#include "carmodel/parts/CarModel.h"
#include "carmodel/vinyls/VinylWorker.h"
#include "engine/Log.h"
#include "engine/device/Window.h"
#include "engine/physics/Physics.h"
#include "engine/render/Camera.h"

namespace
{
// Stands for no answer. A real rotation has length 1, so a caller can tell this from an unturned
// layer.
constexpr Quaternion noLayerRotation{0, 0, 0, 0};

// From the eye to 100 m behind a point of the screen. Shares of its length stay the same in whatever axes it is seen.
struct SightLine
{
    // The way keeps its length, as hits are measured in shares of it.
    Vector3 from, way;

    SightLine In(const Matrix4& axes) const
    {
        const Matrix4 back = glm::inverse(axes);
        // The start moves as a point and the way as a direction, without the offset of the axes.
        // The way is not normalised again, so a share of 0.3 marks the same spot before and after.
        return {TransformPoint(back, from), TransformDirection(back, way)};
    }
};

Vector2 PixelsOf(const Camera& camera)
{
    // Without a target of its own the camera draws to the window.
    return camera.target ? Vector2(camera.target->width(), camera.target->height()) : WindowSize();
}

SightLine SightThrough(const Camera& camera, Vector2 point)
{
    constexpr float reach = 100;               // metres
    // Dividing by the size turns pixels into shares of the view: 960, 540 of 1920 x 1080 is 0.5,
    // 0.5.
    const Vector3 near = camera.ViewportToWorld({point / PixelsOf(camera), camera.nearPlane});
    const Vector3 far = camera.ViewportToWorld({point / PixelsOf(camera), reach});
    // Points off the middle lie farther away at the same depth, so the length is set anew to 100
    // m.
    return {near, Normalize(far - near) * reach};
}

std::optional<Vector3> FirstPointOn(const Mesh& mesh, const SightLine& sight)
{
    float nearest = INFINITY;                  // as a share of the line
    for (const std::vector<uint32_t>& corners : mesh.subMeshes)
        for (size_t i = 0; i + 2 < corners.size(); i += 3)
        {
            // With the eye moved to the origin, the tests below need just the direction of the
            // line.
            const Vector3 a = mesh.positions[corners[i]] - sight.from, b = mesh.positions[corners[i + 1]] - sight.from,
                          c = mesh.positions[corners[i + 2]] - sight.from;
            // The sign of each product tells on which side of an edge the line passes. Three equal
            // signs mean inside, whichever way the triangle is wound, so back faces count too; a
            // zero lies on the edge.
            const Vector3 sides(Dot(Cross(a, b), sight.way), Dot(Cross(b, c), sight.way), Dot(Cross(c, a), sight.way));
            const bool passesInside = std::min({sides.x, sides.y, sides.z}) >= 0 || std::max({sides.x, sides.y, sides.z}) <= 0;
            const Vector3 normal = Cross(b - a, c - a);
            // A plane 5 m ahead on the 100 m line gives 0.05, and one behind the eye gives a
            // negative share. A triangle parallel to the line divides by zero, and the infinity or
            // NaN that results never becomes the nearest.
            if (const float share = Dot(normal, a) / Dot(normal, sight.way); passesInside && share >= 0)
                nearest = std::min(nearest, share);
        }
    // Without a hit the share is still infinite, so it fails here like a hit beyond the end of the
    // line.
    return nearest <= 1 ? std::optional(sight.from + sight.way * nearest) : std::nullopt;
}

bool PassesUnitBox(const SightLine& sight)
{
    // Shares of the line at which it crosses the two faces of the box on each axis. From z = -2
    // with a way of 10 along z these are 0.15 and 0.25.
    const Vector3 low = (Vector3(-0.5f) - sight.from) / sight.way, high = (Vector3(0.5f) - sight.from) / sight.way;
    const Vector3 enters = glm::min(low, high), leaves = glm::max(low, high);
    // The line is inside once it has entered on all three axes and before it leaves on the first.
    // The zero rejects a box behind the eye and accepts one around it.
    return std::max({enters.x, enters.y, enters.z, 0.0f}) <= std::min({leaves.x, leaves.y, leaves.z});
}
}

// Opening and closing

bool VinylWrapEditor::isLiveryEditing() const
{
    // Asked of the worker each time, so the editor can't go on with a livery that the worker has
    // closed.
    return m_worker.editingCar() != nullptr;
}

int VinylWrapEditor::indexOfEditingLayer() const
{
    // A selected layer implies an open livery, so OpenLivery neither logs nor returns null here. A
    // selection outside the stack also gives -1.
    return isLayerEditing() ? OpenLivery()->GetIndexOfLayer(m_editingLayer.get()) : -1;
}

Livery* VinylWrapEditor::OpenLivery() const
{
    if (!isLiveryEditing())
        LogError("No editing livery. Call StartEditLivery before");
    return isLiveryEditing() ? &m_worker.editingCar()->livery : nullptr;
}

LiveryLayer* VinylWrapEditor::Selected() const
{
    if (!isLayerEditing())
        LogError("No editing layer. Call StartEditLayer before");
    return editingLayer().get();
}

LiveryLayer* VinylWrapEditor::SelectedToChange()
{
    // Marking before the caller writes is fine, since this just sets flags and bakes nothing yet.
    if (isLayerEditing())
        Invalidate();
    return Selected();
}

void VinylWrapEditor::StartEditLivery(CarModel* car)
{
    if (!car)
        return LogError("car model is null!");
    // The car before gets its last update and the selection is dropped. If the worker then refuses
    // the new car by throwing, no livery is open.
    CompleteEditLivery();
    m_worker.StartEditMode(*car);
}

void VinylWrapEditor::CompleteEditLivery()
{
    m_worker.CompleteEditMode();
    CompleteEditLayer();
}

void VinylWrapEditor::StartEditLayer(Layer layer)
{
    // A null layer leaves nothing selected.
    if (OpenLivery())
        m_editingLayer = std::move(layer);
}

void VinylWrapEditor::Invalidate()
{
    if (Livery* livery = OpenLivery())
        livery->Invalidate();
}

// The stack

VinylWrapEditor::Layer VinylWrapEditor::CreateNewLayer(int rawId)
{
    Livery* livery = OpenLivery();
    if (!livery)
        return nullptr;
    livery->AddLayer(std::make_shared<LiveryLayer>(VinylLayer{.rawId = rawId, .clipMaskShift = 0}));
    // AddLayer appends, so the new layer is the last and topmost. It is not selected by this.
    return livery->layers().back();
}

void VinylWrapEditor::AddLayers(const LiveryLayers& layers)
{
    if (Livery* livery = OpenLivery())
        livery->AddLayers(layers);
}

void VinylWrapEditor::RemoveLayer(const Layer& layer)
{
    const LiveryLayer* leaving = layer.get();  // the argument may be the stack's own entry
    // Deselected first, so that the selection does not outlive the layer's place in the stack.
    if (layer == m_editingLayer)
        CompleteEditLayer();
    if (Livery* livery = OpenLivery())
        livery->RemoveLayer(leaving);
}

void VinylWrapEditor::RemoveAllLayers()
{
    CompleteEditLayer();
    if (Livery* livery = OpenLivery())
        livery->RemoveAllLayers();
}

void VinylWrapEditor::ReplaceAllLayers(LiveryLayers layers)
{
    if (Livery* livery = OpenLivery())
    {
        // The list was taken by value, so clearing the stack can't empty it, even if the caller
        // passed the livery's own layers.
        livery->RemoveAllLayers();
        livery->AddLayers(layers);
    }
}

void VinylWrapEditor::ReplaceLayer(Layer layer, int index)
{
    if (Livery* livery = OpenLivery())
        livery->ReplaceLayer(std::move(layer), index);
}

void VinylWrapEditor::MoveLayer(const Layer& layer, int newIndex)
{
    // A layer that is not in the stack has index -1, which the other overload answers with an
    // exception.
    if (const Livery* livery = OpenLivery())
        MoveLayer(livery->GetIndexOfLayer(layer.get()), newIndex);
}

void VinylWrapEditor::MoveLayer(int index, int newIndex)
{
    Livery* livery = OpenLivery();
    if (!livery)
        return;
    // As size_t a negative index becomes huge, so one comparison covers both ends.
    // Livery::MoveLayer would return silently for the same indices.
    if (size_t(index) >= livery->layers().size())
        throw std::out_of_range("index is out of range.");
    if (size_t(newIndex) >= livery->layers().size())
        throw std::out_of_range("newIndex is out of range.");
    livery->MoveLayer(index, newIndex);
}

const LiveryLayers* VinylWrapEditor::GetVinylLayers() const
{
    const Livery* livery = OpenLivery();
    // This points at the livery's own list, so later changes to the stack show through it.
    return livery ? &livery->layers() : nullptr;
}

VinylWrapEditor::Layer VinylWrapEditor::GetLayer(int index) const
{
    const Livery* livery = OpenLivery();
    return livery ? livery->layers().at(size_t(index)) : nullptr;
}

bool VinylWrapEditor::IsMaxCountLayers() const
{
    const Livery* livery = OpenLivery();
    // Without a livery there is no room either, so a caller that asks first won't try to add.
    return !livery || livery->IsFull();
}

// Any layer

const Matrix4& VinylWrapEditor::LiveryToWorld() const
{
    // Callers must have made sure that a livery is open, as the car is not tested here. Layer
    // positions are in the axes of the wrap collider, or of the car when it has none.
    const CarModel& car = *m_worker.editingCar();
    return (car.vinylsWrapCollider() ? car.vinylsWrapCollider()->object() : car.object()).transform().ToWorld();
}

Vector3 VinylWrapEditor::GetScale(const Matrix4& matrix)
{
    // The columns are the scaled axes, so their lengths are the scale. A mirrored axis comes out
    // positive.
    return {glm::length(matrix[0]), glm::length(matrix[1]), glm::length(matrix[2])};
}

void VinylWrapEditor::SetRawId(LiveryLayer& layer, int rawId)
{
    if (OpenLivery())
        layer.rawId = rawId;
}

bool VinylWrapEditor::SetScreenSpacePositionToLayer(const Camera& camera, Vector2 point, LiveryLayer& layer)
{
    const MeshCollider* collider = OpenLivery() ? m_worker.editingCar()->vinylsWrapCollider() : nullptr;
    if (!collider || !collider->mesh)
        return false;
    // The line goes to the mesh rather than every triangle to the world, and the hit is then
    // already in the axes that layer positions use.
    const std::optional<Vector3> hit = FirstPointOn(*collider->mesh, SightThrough(camera, point).In(LiveryToWorld()));
    if (!hit)
        return false;
    layer.position = *hit;
    Invalidate();
    return true;
}

void VinylWrapEditor::SetRotationToLayer(Quaternion inWorld, LiveryLayer& layer)
{
    if (!OpenLivery())
        return;
    // World rotation is the livery's times the layer's, so the livery's is undone from the left.
    // With both turned 90 degrees about the same axis, the layer itself is left unturned.
    layer.rotation = Inverse(GetRotation(LiveryToWorld())) * inWorld;
    Invalidate();
}

Vector3 VinylWrapEditor::GetWorldSpacePosition(const LiveryLayer& layer) const
{
    return OpenLivery() ? TransformPoint(LiveryToWorld(), layer.position) : Vector3();
}

Vector2 VinylWrapEditor::GetScreenSpacePosition(const Camera& camera, const LiveryLayer& layer) const
{
    // The reverse of what SightThrough does: 0.5, 0.25 of 1920 x 1080 is 960, 270.
    return OpenLivery() ? Vector2(camera.WorldToViewport(GetWorldSpacePosition(layer))) * PixelsOf(camera) : Vector2();
}

Quaternion VinylWrapEditor::GetWorldSpaceRotation(const LiveryLayer& layer) const
{
    return OpenLivery() ? GetRotation(LiveryToWorld()) * layer.rotation : noLayerRotation;
}

VinylWrapEditor::Layer VinylWrapEditor::GetLayerByScreenSpacePosition(const Camera& camera, Vector2 point) const
{
    const Livery* livery = OpenLivery();
    if (!livery)
        return nullptr;
    const SightLine sight = SightThrough(camera, point).In(LiveryToWorld());
    // Runs from the last layer, which lies on top, to the first. In the axes of its matrix a layer
    // fills the unit box: with a width of 2, a point 0.9 m to the side lands at 0.45 and is
    // inside. The layer's angle plays no part.
    for (auto layer = livery->layers().rbegin(); layer != livery->layers().rend(); ++layer)
        if (PassesUnitBox(sight.In((*layer)->projectionMatrix())))
            return *layer;
    return nullptr;
}

// The selected layer

void VinylWrapEditor::ReplaceEditingLayer(Layer layer)
{
    if (!Selected())
        return;
    // The index is looked up while the old layer is still selected. If that layer is not in the
    // stack, this throws and the selection stays.
    ReplaceLayer(layer, indexOfEditingLayer());
    m_editingLayer = std::move(layer);
}

VinylWrapEditor::Layer VinylWrapEditor::DuplicateEditingLayer()
{
    const Layer copy = Selected() ? m_editingLayer->Copy() : nullptr;
    // One index higher is one layer further up: the copy of layer 2 becomes layer 3, and those
    // above move up. The original stays selected, and a full stack throws.
    if (copy)
        OpenLivery()->InsertLayer(indexOfEditingLayer() + 1, copy);
    return copy;
}

void VinylWrapEditor::SetFlipToEditingLayer(bool horizontal, bool isFlip)
{
    if (LiveryLayer* layer = SelectedToChange())
        (horizontal ? layer->isHorizontalFlip : layer->isVerticalFlip) = isFlip;
}

void VinylWrapEditor::SetSymmetryToEditingLayer(bool isSymmetry)
{
    if (LiveryLayer* layer = SelectedToChange())
        layer->isSymmetry = isSymmetry;
}

void VinylWrapEditor::SetPassThroughToEditingLayer(bool isPassThrough)
{
    if (LiveryLayer* layer = SelectedToChange())
        layer->isPassThrough = isPassThrough;
}

void VinylWrapEditor::SetColorToEditingLayer(const Color& color, int colorIndex)
{
    // A colour index out of range, negative ones included, changes no colour.
    if (LiveryLayer* layer = SelectedToChange(); layer && size_t(colorIndex) < layer->colors.size())
        layer->colors[size_t(colorIndex)] = color;
}

void VinylWrapEditor::SetColorsToEditingLayer(std::vector<Color> colors)
{
    if (LiveryLayer* layer = SelectedToChange())
        layer->colors = std::move(colors);
}

void VinylWrapEditor::SetRawIdToEditingLayer(int rawId)
{
    if (LiveryLayer* layer = SelectedToChange())
        layer->rawId = rawId;
}

void VinylWrapEditor::SetScreenSpacePositionToEditingLayer(const Camera& camera, Vector2 point, bool* shouldBeRemoved)
{
    LiveryLayer* layer = Selected();
    // Uses Selected because the call marks the livery itself, and just on a hit, so dragging
    // beside the car costs no bake. Nothing is removed here; the caller decides by the flag, which
    // is false when no layer is selected.
    const bool isBesideCar = layer && !SetScreenSpacePositionToLayer(camera, point, *layer);
    if (shouldBeRemoved)
        *shouldBeRemoved = isBesideCar;
}

void VinylWrapEditor::SetRotationToEditingLayer(Quaternion inWorld)
{
    if (LiveryLayer* layer = Selected())
        SetRotationToLayer(inWorld, *layer);
}

void VinylWrapEditor::RotateEditingLayer(float degrees)
{
    // Turns add up without being wrapped: 350 and 20 make 370.
    if (LiveryLayer* layer = SelectedToChange())
        layer->angle += degrees;
}

Vector2 VinylWrapEditor::ScaleEditingLayer(Vector2 scale, float minSize, float maxSize, bool additiveMode)
{
    LiveryLayer* layer = SelectedToChange();
    // From 2, a scale of 1.5 gives 3 when multiplied and 3.5 when added. Width and height are
    // clamped separately, so at a limit their proportion can change.
    return layer ? layer->scale = glm::clamp(additiveMode ? layer->scale + scale : layer->scale * scale, minSize, maxSize) : Vector2();
}

Vector2 VinylWrapEditor::ScaleEditingLayer(float scale, float minSize, float maxSize, bool additiveMode)
{
    return ScaleEditingLayer(Vector2(scale), minSize, maxSize, additiveMode);
}

Vector3 VinylWrapEditor::GetWorldSpacePositionOfEditingLayer() const
{
    return Selected() ? GetWorldSpacePosition(*m_editingLayer) : Vector3();
}

Vector2 VinylWrapEditor::GetScreenSpacePositionOfEditingLayer(const Camera& camera) const
{
    return Selected() ? GetScreenSpacePosition(camera, *m_editingLayer) : Vector2();
}

Quaternion VinylWrapEditor::GetWorldSpaceRotationOfEditingLayer() const
{
    return Selected() ? GetWorldSpaceRotation(*m_editingLayer) : noLayerRotation;
}

void VinylWrapEditor::SetEditingLayerScale(float scale)
{
    // Tested first because Selected would log when nothing is selected.
    if (isLayerEditing())
        SelectedToChange()->scale = Vector2(scale);
}

void VinylWrapEditor::SetGroupMaskToEditingLayer(int groupIndex, bool enabled)
{
    // Wraps at 32 as IsGroupEnabled does, so group 33 is bit 1. Group 2 is the value 4: it turns a
    // mask of 1 into 5, and switching it off gives 1 again.
    const int bit = int(1u << (groupIndex & 31));
    if (isLayerEditing())
        SetGroupMaskToEditingLayer(enabled ? m_editingLayer->groupMask | bit : m_editingLayer->groupMask & ~bit);
}

void VinylWrapEditor::SetGroupMaskToEditingLayer(int groupMask)
{
    if (isLayerEditing())
        SelectedToChange()->groupMask = groupMask;
}
