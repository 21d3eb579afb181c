#pragma once
// Changes the livery of one car at a time, and one layer of it at a time. The car shows each change within a frame.
//
//     editor.StartEditLivery(&model);
//     editor.StartEditLayer(editor.CreateNewLayer(flames));
//     editor.SetScreenSpacePositionToEditingLayer(camera, pointer);
//     editor.CompleteEditLivery();
//
// What needs an open livery or a selected layer, and has none, logs that and answers with nothing. Screen points are pixels from
// the lower left of what the camera draws to.
#include "carmodel/vinyls/Livery.h"

class Camera;
class CarModel;
class VinylWorker;

class VinylWrapEditor
{
public:
    using Layer = std::shared_ptr<LiveryLayer>;

    explicit VinylWrapEditor(VinylWorker& worker) : m_worker(worker) {}        // of VinylSystemKernel

    bool isLiveryEditing() const;              // it ends with its car
    bool isLayerEditing() const { return editingLayer() != nullptr; }
    Layer editingLayer() const { return isLiveryEditing() ? m_editingLayer : nullptr; }
    int indexOfEditingLayer() const;           // -1: none

    void StartEditLivery(CarModel* car);       // throws unless the worker knows it
    void CompleteEditLivery();
    void StartEditLayer(Layer layer);
    void CompleteEditLayer() { m_editingLayer = nullptr; }
    void Invalidate();

    // The stack. It shares the layers with the caller. Adding to a full one throws, and so does an index out of range.

    Layer CreateNewLayer(int rawId);
    void AddLayers(const LiveryLayers& layers);
    void RemoveLayer(const Layer& layer);
    void RemoveAllLayers();
    void ReplaceAllLayers(LiveryLayers layers);
    void ReplaceLayer(Layer layer, int index);
    void MoveLayer(const Layer& layer, int newIndex);
    void MoveLayer(int index, int newIndex);
    const LiveryLayers* GetVinylLayers() const;
    Layer GetLayer(int index) const;
    bool IsMaxCountLayers() const;

    // Any layer

    void SetRawId(LiveryLayer& layer, int rawId);                      // it shows with the next bake
    bool SetScreenSpacePositionToLayer(const Camera& camera, Vector2 point, LiveryLayer& layer);      // false: beside the car
    void SetRotationToLayer(Quaternion inWorld, LiveryLayer& layer);
    Vector3 GetWorldSpacePosition(const LiveryLayer& layer) const;
    Vector2 GetScreenSpacePosition(const Camera& camera, const LiveryLayer& layer) const;
    Quaternion GetWorldSpaceRotation(const LiveryLayer& layer) const;
    Layer GetLayerByScreenSpacePosition(const Camera& camera, Vector2 point) const;                   // the topmost there

    // The selected layer

    void ReplaceEditingLayer(Layer layer);
    Layer DuplicateEditingLayer();             // the copy lies right above it
    void SetFlipToEditingLayer(bool horizontal, bool isFlip);
    void SetSymmetryToEditingLayer(bool isSymmetry);
    void SetPassThroughToEditingLayer(bool isPassThrough);
    void SetColorToEditingLayer(const Color& color, int colorIndex);
    void SetColorsToEditingLayer(std::vector<Color> colors);
    void SetRawIdToEditingLayer(int rawId);
    void SetScreenSpacePositionToEditingLayer(const Camera& camera, Vector2 point, bool* shouldBeRemoved = nullptr);
    void SetRotationToEditingLayer(Quaternion inWorld);
    void RotateEditingLayer(float degrees);
    Vector2 ScaleEditingLayer(Vector2 scale, float minSize, float maxSize, bool additiveMode);        // returns its new size
    Vector2 ScaleEditingLayer(float scale, float minSize, float maxSize, bool additiveMode);
    Vector3 GetWorldSpacePositionOfEditingLayer() const;
    Vector2 GetScreenSpacePositionOfEditingLayer(const Camera& camera) const;
    Quaternion GetWorldSpaceRotationOfEditingLayer() const;

    // These three are silent when none is selected.
    void SetEditingLayerScale(float scale);
    void SetGroupMaskToEditingLayer(int groupIndex, bool enabled);
    void SetGroupMaskToEditingLayer(int groupMask);

    static Quaternion GetRotation(const Matrix4& matrix) { return LookRotation(Vector3(matrix[2]), Vector3(matrix[1])); }
    static Vector3 GetPosition(const Matrix4& matrix) { return Vector3(matrix[3]); }
    static Vector3 GetScale(const Matrix4& matrix);

private:
    // Null, and logged, when there is none.
    Livery* OpenLivery() const;
    LiveryLayer* Selected() const;
    LiveryLayer* SelectedToChange();           // the livery will be baked again

    const Matrix4& LiveryToWorld() const;

    VinylWorker& m_worker;
    Layer m_editingLayer;
};
