#pragma once
// Driving controls that the player has moved or made larger, and the editor in which he does so. A layout screen makes an
// editor item for each control and lets InputControlManager save them.
#include "engine/ui/Image.h"
#include "engine/ui/controls/Touches.h"
#include "persistence/InputControlSaveData.h"

class FlexibleInputControl : public Component
{
public:
    FlexibleInputControlTag flexTag{};
    Ref<RectTransform> minSizeRect;                    // as small as it may get; empty: any size

    // Places are relative to the workspace, whatever the control's own parent is.
    void ApplyState(const FlexControlStateData& state, const RectTransform& workspace);
};

enum class FlexResizeType : int { None, UpLeft, UpRight, DownRight, DownLeft };

struct FlexResizeHelper
{
    static Vector2 GetNormal(FlexResizeType type);     // out of the item
    static Vector4 GetAnchorMultipliers(FlexResizeType type);   // which of anchorMin.x, .y, anchorMax.x, .y a corner moves
};

class FlexDragArea : public Component, public IDraggable
{
public:
    Signal<const Touch&> DragEvent;
    Signal<> EndDragEvent;

    void OnDrag(const Touch& touch) override { DragEvent.Raise(touch); }
    void OnEndDrag(const Touch&) override { EndDragEvent.Raise(); }
};

// The handle at a corner of an item.
class FlexResizeArea : public FlexDragArea
{
public:
    FlexResizeType resizeType{};
    Ref<Image> cornerImage;                            // grows while it is dragged

    void SetupDefaults(Vector2 targetSize);
    void UpdateTapZone(const RectTransform& target);   // follows the corner and grows with the item

    void OnBeginDrag(const Touch& touch) override;
    void OnEndDrag(const Touch& touch) override;

private:
    Vector2 m_defaultSize, m_defaultOffset, m_defaultTargetSize{1, 1};
};

class FlexibleInputControlEditor : public Component
{
public:
    float unfocusedAlpha = 0.5f;
    Ref<Image> targetImage;
    Ref<FlexDragArea> dragArea;
    std::vector<Ref<FlexResizeArea>> resizeAreas;
    FlexibleInputControlTag flexTag{};
    bool changed = false;                              // by the player
    bool dirty = false;                                // to be saved

    void SetupDefaultsFromTemplate(const FlexibleInputControlEditor& itemTemplate);
    void SetupUsingOriginal(const FlexibleInputControl& control, RectTransform& workspace);
    void ApplyState(const FlexControlStateData& state);

    void Focus();
    void Unfocus();
    void UpdateResizeAreasTapZones();

    // The pointer and its movement, in the workspace's units.
    void Move(Vector2 pointer, Vector2 delta);
    void Resize(FlexResizeType type, Vector2 pointer, Vector2 delta);

    // Spare
    bool IsFocused() const;

private:
    RectTransform& Workspace() const;
    Rect PlaceInWorkspace() const;
    void KeepLargeEnough(FlexResizeType type);
    void KeepInside();
    void MoveAnchors(Vector4 change);                  // shares of the workspace, as in GetAnchorMultipliers

    Vector2 m_minSize{45, 45};
    bool m_enlargeOnly = false;                        // it has shrunk as far as it may
    Subscriptions m_drags;
};

class FlexControlEditorList
{
public:
    void Add(FlexibleInputControlEditor& item) { m_controls.emplace_back(item); }
    void Clear() { m_controls.clear(); }
    const std::vector<Ref<FlexibleInputControlEditor>>& controls() const { return m_controls; }

    void LoadChanges(const InputControlProfile& profile);
    bool HasChanges() const;
    bool IsDirty() const;
    void MarkAllDirty();

private:
    std::vector<Ref<FlexibleInputControlEditor>> m_controls;
};
