/*
 * Puts the controls on the screen where the profile says, and lets the player move and resize
 * copies of them. States are stored as shares of the workspace: a control converts them to its own
 * parent, while an editor item is a child of the workspace and uses them as they are. Drags reach
 * Move and Resize, which correct the result at once and mark the item. SaveFlexControl then writes
 * the marked items to the profile.
 */
#include "driving/input/FlexibleInputControl.h"
#include "driving/input/InputControlManager.h"
#include "driving/input/TouchZone.h"
#include "engine/Template.h"
#include "foundation/ObjectExtensions.h"

DESCRIBE_ENUM(FlexResizeType, None, UpLeft, UpRight, DownRight, DownLeft);
DESCRIBE(FlexibleInputControl, FIELD(flexTag), FIELD(minSizeRect));
DESCRIBE(FlexDragArea, STORED_AS("FlexDragArea"));
DESCRIBE(FlexResizeArea, FIELD(resizeType), FIELD(cornerImage));
DESCRIBE(FlexibleInputControlEditor, FIELD(unfocusedAlpha), FIELD(targetImage), FIELD(dragArea), FIELD(resizeAreas));
TEMPLATE_COMPONENT(FlexibleInputControl);
TEMPLATE_COMPONENT(FlexDragArea);
TEMPLATE_COMPONENT(FlexResizeArea);
TEMPLATE_COMPONENT(FlexibleInputControlEditor);

namespace
{
constexpr float reserve = 1;                           // units between an item and what it must not pass

RectTransform& ParentOf(const Component& widget)
{
    return RectOf(*widget.object().parent());
}

// The same point of the screen, as a share of another rectangle.
Vector2 InOther(Vector2 share, const RectTransform& from, const RectTransform& to)
{
    if (&from == &to)
        return share;
    // Goes from share to units, over the world to the units of the other rectangle, and back to a
    // share. With a common origin, 0.25 of a width of 200 starting at -100 is -50, and in one of
    // 400 starting at -200 that is 150 / 400 = 0.375. The target must not have a size of 0.
    const Rect a = from.rect(), b = to.rect();
    const Vector3 world = from.transform().PointToWorld({Vector2(a.x, a.y) + share * from.size(), 0});
    return (Vector2(to.transform().PointFromWorld(world)) - Vector2(b.x, b.y)) / to.size();
}
}

void FlexibleInputControl::ApplyState(const FlexControlStateData& state, const RectTransform& workspace)
{
    const RectTransform& parent = ParentOf(*this);
    RectTransform& rect = RectOf(object());
    rect.SetAnchors(InOther(state.anchorMin, workspace, parent), InOther(state.anchorMax, workspace, parent));
    rect.SetAnchoredPosition(Vector2(state.anchoredPosition));
    // Last, so that the zone is refreshed with the new place.
    if (TouchZone* zone = Get<TouchZone>())
        zone->Refresh();
}

// Corners

Vector2 FlexResizeHelper::GetNormal(FlexResizeType type)
{
    // Indexed by the enum's value, so the order must match that of FlexResizeType. Up is positive,
    // and None moves nothing.
    static constexpr Vector2 normals[] = {{0, 0}, {-1, 1}, {1, 1}, {1, -1}, {-1, -1}};
    return normals[int(type)];
}

Vector4 FlexResizeHelper::GetAnchorMultipliers(FlexResizeType type)
{
    const Vector2 normal = GetNormal(type);
    // The first two numbers are for the lower left anchor, the others for the upper right one.
    // UpLeft gives 1, 0, 0, 1: the left and upper edges move and the opposite corner stays.
    return {normal.x < 0, normal.y < 0, normal.x > 0, normal.y > 0};
}

void FlexResizeArea::SetupDefaults(Vector2 targetSize)
{
    const RectTransform& rect = RectOf(object());
    m_defaultTargetSize = targetSize;
    m_defaultSize = rect.sizeDelta();
    m_defaultOffset = rect.anchoredPosition();
}

void FlexResizeArea::UpdateTapZone(const RectTransform& target)
{
    const auto abs = [](Vector2 v) { return Vector2(std::abs(v.x), std::abs(v.y)); };
    // Worked out from the defaults each time, so repeated calls do not add up. If the item grows
    // from 100 to 200, an offset of 50 becomes 100 and a zone of 40 becomes 40 + 100 - 50 = 90.
    const Vector2 offset = m_defaultOffset * (target.size() / m_defaultTargetSize);
    RectTransform& rect = RectOf(object());
    rect.SetAnchoredPosition(offset);
    rect.SetSizeDelta(m_defaultSize + abs(offset) - abs(m_defaultOffset));
}

void FlexResizeArea::OnBeginDrag(const Touch&)
{
    if (cornerImage)
        cornerImage->transform().SetLocalScale({1.5f, 1.5f, 1});
}

void FlexResizeArea::OnEndDrag(const Touch& touch)
{
    if (cornerImage)
        cornerImage->transform().SetLocalScale({1, 1, 1});
    FlexDragArea::OnEndDrag(touch);
}

// An item

void FlexibleInputControlEditor::SetupDefaultsFromTemplate(const FlexibleInputControlEditor& itemTemplate)
{
    // Has to run before SetupUsingOriginal, which ends by fitting the tap zones and divides by the
    // size remembered here.
    for (const Ref<FlexResizeArea>& area : resizeAreas)
        area->SetupDefaults(RectOf(itemTemplate.object()).sizeDelta());
}

void FlexibleInputControlEditor::SetupUsingOriginal(const FlexibleInputControl& control, RectTransform& workspace)
{
    flexTag = control.flexTag;
    // The parent comes first: the anchors below are shares of it, and Workspace() finds the
    // workspace through it.
    object().SetParent(&workspace.object());
    const RectTransform& original = RectOf(control.object());
    const RectTransform& parent = ParentOf(control);
    RectTransform& rect = RectOf(object());
    rect.SetPivot(original.pivot());
    rect.SetAnchors(InOther(original.anchorMin(), parent, workspace), InOther(original.anchorMax(), parent, workspace));
    rect.SetSizeDelta(original.sizeDelta());
    rect.SetAnchoredPosition(original.anchoredPosition());
    if (const Image* image = control.object().GetInChildren<Image>(true); image && targetImage)
    {
        // Only the style part of the image is assigned. Colour and child objects are copied
        // separately, so the item looks like the control without being one.
        static_cast<ImageStyle&>(*targetImage) = *image;
        targetImage->SetColor(image->color());
        for (const SceneObject* part : image->object().children())
            Instantiate(*part, &targetImage->object());
    }
    // No side may get below 45: a minimum of 60 by 30 becomes 60 by 45.
    if (control.minSizeRect)
        m_minSize = {std::max(45.0f, control.minSizeRect->size().x), std::max(45.0f, control.minSizeRect->size().y)};

    // Ends the handlers of an earlier setup. Otherwise one drag would move the item twice.
    m_drags.clear();
    if (dragArea)
    {
        m_drags += dragArea->DragEvent.Subscribe([this](const Touch& touch) { Move(touch.In(Workspace()), touch.DeltaIn(Workspace())); });
        m_drags += dragArea->EndDragEvent.Subscribe(Bind<&FlexibleInputControlEditor::Unfocus>(this));
    }
    for (const Ref<FlexResizeArea>& area : resizeAreas)
    {
        // The corner is captured as a plain pointer, and the type is read from it at each drag.
        // The tap zones are fitted to the new size when the drag ends.
        m_drags += area->DragEvent.Subscribe([this, corner = area.get()](const Touch& touch)
        {
            Resize(corner->resizeType, touch.In(Workspace()), touch.DeltaIn(Workspace()));
        });
        m_drags += area->EndDragEvent.Subscribe([this]
        {
            Unfocus();
            UpdateResizeAreasTapZones();
        });
    }
    UpdateResizeAreasTapZones();
    Unfocus();
    object().SetActive(true);
}

void FlexibleInputControlEditor::ApplyState(const FlexControlStateData& state)
{
    RectTransform& rect = RectOf(object());
    rect.SetAnchors(state.anchorMin, state.anchorMax);
    rect.SetAnchoredPosition(Vector2(state.anchoredPosition));
    UpdateResizeAreasTapZones();
    // Marked to be saved but not as changed, so loading a state does not make the layout count as
    // the player's own.
    dirty = true;
}

void FlexibleInputControlEditor::UpdateResizeAreasTapZones()
{
    for (const Ref<FlexResizeArea>& area : resizeAreas)
        area->UpdateTapZone(RectOf(object()));
}

void FlexibleInputControlEditor::Focus()
{
    GetOrAddComponent<CanvasGroup>(object()).alpha = 1;
    object().SetSiblingIndex(int(object().parent()->children().size()) - 1);
}

void FlexibleInputControlEditor::Unfocus()
{
    GetOrAddComponent<CanvasGroup>(object()).alpha = unfocusedAlpha;
}

RectTransform& FlexibleInputControlEditor::Workspace() const
{
    return ParentOf(*this);
}

Rect FlexibleInputControlEditor::PlaceInWorkspace() const
{
    // The item's rectangle is relative to its pivot, so its position is added: -50 to 50 at 200
    // becomes 150 to 250. Scale and rotation are not considered.
    const Rect own = RectOf(object()).rect();
    const Vector3 place = object().transform().localPosition();
    return {own.x + place.x, own.y + place.y, own.width, own.height};
}

void FlexibleInputControlEditor::Move(Vector2 pointer, Vector2 delta)
{
    const Rect space = Workspace().rect();
    // Outside the workspace the movement is dropped, not saved up for later.
    if (!space.Contains(pointer))
        return Unfocus();
    Focus();
    changed = dirty = true;
    RectTransform& rect = RectOf(object());
    rect.SetAnchoredPosition(rect.anchoredPosition() + delta);

    // Measured after the move and then pushed back: a right edge at 510 in a space that ends at
    // 500 goes back by 11, to 499. An item larger than the space is lined up at the left and the
    // bottom, as those are tested last.
    const Rect place = PlaceInWorkspace();
    Vector2 back;
    if (place.XMax() > space.XMax())
        back.x = space.XMax() - place.XMax() - reserve;
    if (place.YMax() > space.YMax())
        back.y = space.YMax() - place.YMax() - reserve;
    if (place.x < space.x)
        back.x = space.x - place.x + reserve;
    if (place.y < space.y)
        back.y = space.y - place.y + reserve;
    rect.SetAnchoredPosition(rect.anchoredPosition() + back);
}

void FlexibleInputControlEditor::MoveAnchors(Vector4 change)
{
    RectTransform& rect = RectOf(object());
    rect.SetAnchors(rect.anchorMin() + Vector2(change.x, change.y), rect.anchorMax() + Vector2(change.z, change.w));
}

void FlexibleInputControlEditor::Resize(FlexResizeType type, Vector2 pointer, Vector2 delta)
{
    const Rect space = Workspace().rect();
    // Without a size of the workspace the movement could not be turned into a share below.
    if (type == FlexResizeType::None || space.width <= 0 || space.height <= 0)
        return UpdateResizeAreasTapZones();
    if (!space.Contains(pointer))
        return;
    changed = dirty = true;
    Focus();
    if (m_enlargeOnly)
    {
        // Nothing moves until the pointer is back where the corner of the smallest item is.
        const Vector2 outward = FlexResizeHelper::GetNormal(type) * (pointer - PlaceInWorkspace().Center()) - m_minSize / 2.0f;
        // Each direction is freed by itself, but the limit ends only when both are. For a smallest
        // width of 60, a pointer 25 to the right of the centre gives -5 and holds the width, and
        // one at 35 gives 5 and lets it grow.
        m_enlargeOnly = outward.x <= 0 || outward.y <= 0;
        delta *= Vector2(outward.x > 0, outward.y > 0);
    }
    // Anchors are shares, so 20 units in a space of 400 move an edge by 0.05.
    const Vector2 share = delta / Vector2(space.width, space.height);
    MoveAnchors(Vector4(share, share) * FlexResizeHelper::GetAnchorMultipliers(type));
    KeepLargeEnough(type);
    KeepInside();
}

void FlexibleInputControlEditor::KeepLargeEnough(FlexResizeType type)
{
    const Vector2 size = RectOf(object()).size(), space = Workspace().size();
    // A width of 40 with a minimum of 45 in a space of 400 lacks 46 - 40 = 6 units, a share of
    // 0.015. The dragged edge gives way by that much and the opposite one stays.
    const float x = size.x < m_minSize.x ? (m_minSize.x + reserve - size.x) / space.x : 0;
    const float y = size.y < m_minSize.y ? (m_minSize.y + reserve - size.y) / space.y : 0;
    if (x <= 0 && y <= 0)
        return;
    // From here on Resize holds back the drag until the pointer is outside the smallest size
    // again.
    m_enlargeOnly = true;
    MoveAnchors(Vector4(-x, -y, x, y) * FlexResizeHelper::GetAnchorMultipliers(type));
}

void FlexibleInputControlEditor::KeepInside()
{
    const Rect space = Workspace().rect(), place = PlaceInWorkspace();
    Vector4 back;
    if (place.XMax() > space.XMax())
        back.z = space.XMax() - place.XMax() - reserve;
    if (place.YMax() > space.YMax())
        back.w = space.YMax() - place.YMax() + reserve;
    if (place.x < space.x)
        back.x = space.x - place.x + reserve;
    if (place.y < space.y)
        back.y = space.y - place.y - reserve;
    MoveAnchors(back / Vector4(space.width, space.height, space.width, space.height));
}

// All of them

void FlexControlEditorList::LoadChanges(const InputControlProfile& profile)
{
    for (const Ref<FlexibleInputControlEditor>& item : m_controls)
        if (profile.HasFlexControlState(item->flexTag))
            item->ApplyState(profile.GetFlexControlState(item->flexTag));
}

bool FlexControlEditorList::HasChanges() const
{
    return std::ranges::any_of(m_controls, [](const auto& item) { return item->changed; });
}

bool FlexControlEditorList::IsDirty() const
{
    return std::ranges::any_of(m_controls, [](const auto& item) { return item->dirty; });
}

void FlexControlEditorList::MarkAllDirty()
{
    for (const Ref<FlexibleInputControlEditor>& item : m_controls)
        item->dirty = true;
}

void InputControlManager::SaveFlexControl(const FlexControlEditorList& controlList)
{
    // Without items there is nothing to store, and the profile is not set up again.
    if (controlList.controls().empty())
        return;
    InputControlProfile profile = GetCurrentProfile();
    // Items that are not marked keep the state that the profile already has for them.
    for (const Ref<FlexibleInputControlEditor>& item : controlList.controls())
        if (item->dirty)
            profile.SetFlexControlState(item->flexTag, RectOf(item->object()));
    // Goes by what the player has dragged, not by what is marked. Once set, it is not taken back
    // here.
    profile.isUsingCustomFlexControls |= controlList.HasChanges();
    SetupProfile(profile, true);
}
