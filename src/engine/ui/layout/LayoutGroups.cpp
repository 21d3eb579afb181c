/*
 * Gives the children of rows, columns and grids their sizes and places, and fits objects to their
 * content. Enabled groups and fitters enter themselves in lists, which UpdateLayouts sorts by
 * depth and works through one axis at a time. For an axis LookAtSizes notes what the children
 * want, Measure sums it up for the group, and Arrange hands out the room through Place. Each group
 * remembers what it last saw, so one whose children, settings and size are unchanged is not
 * arranged again.
 */
#include "engine/ui/layout/LayoutGroups.h"
#include "engine/Describe.h"
#include "engine/ui/text/Text.h"

DESCRIBE_ENUM(LayoutAlign, Start, Middle, End);
DESCRIBE(LayoutElement, BASE(Component), FIELD(ignored), FIELD(min), FIELD(preferred), FIELD(flexible));
DESCRIBE(LayoutStyle, FIELD(padding), FIELD(spacing), FIELD(align), FIELD(alignAcross), FIELD(stretchAcross));
// Naming LayoutStyle as a base lets a layout file write padding, spacing and the alignments
// straight into the component.
DESCRIBE(HorizontalLayout, BASE(Component), BASE(LayoutStyle));
DESCRIBE(VerticalLayout, BASE(Component), BASE(LayoutStyle));
DESCRIBE(GridLayout, BASE(Component), BASE(LayoutStyle), FIELD(cellSize), FIELD(columns));
DESCRIBE(SizeFitter, BASE(Component), FIELD(width), FIELD(height));

namespace
{
template<class T>
struct Member
{
    // Not owned. OnDisable takes the entry out again through Leave.
    T* part;
    // The number of objects above this one, 0 for a root. SortByDepth counts it anew each time,
    // since an object may have got another parent.
    int depth = 0;
};

// Each T has a list of its own.
template<class T>
std::vector<Member<T>>& Members()
{
    static std::vector<Member<T>> members;
    return members;
}

// Parents first.
template<class T>
void SortByDepth()
{
    for (Member<T>& member : Members<T>())
    {
        member.depth = 0;
        for (const SceneObject* above = member.part->object().parent(); above; above = above->parent())
            ++member.depth;
    }
    // The order rarely changes, so it is checked before sorting. The stable sort keeps members of
    // equal depth in the order they had.
    if (!std::ranges::is_sorted(Members<T>(), {}, &Member<T>::depth))
        std::ranges::stable_sort(Members<T>(), {}, &Member<T>::depth);
}

template<class T>
void Leave(T* part)
{
    std::erase_if(Members<T>(), [part](const Member<T>& member) { return member.part == part; });
}

// The part of the spare room that goes in front: of 40, Start gives 0, Middle 20 and End 40.
float Offset(LayoutAlign align, float left)
{
    return align == LayoutAlign::Start ? 0 : align == LayoutAlign::Middle ? left / 2 : left;
}

// Looks the components up once and keeps the pointers. The component count is kept with them, so
// that LookAtChildren notices when they may be out of date.
LayoutItem MakeItem(SceneObject& child)
{
    return {.rect = RectOf(child), .element = child.Get<LayoutElement>(), .group = child.Get<LayoutGroup>(),
            .text = child.Get<Text>(), .componentCount = child.components().size()};
}

// The first source that applies wins: a preferred size that is not negative, an enabled group, a
// text, and last the size that the widget has now.
float WantedSize(const LayoutItem& item, int axis, bool keepsSize)
{
    if (item.element && item.element->preferred[axis] >= 0)
        return item.element->preferred[axis];
    if (item.group && item.group->isActiveAndEnabled())
        return item.group->PreferredSize()[axis];
    if (item.text)
        return std::ceil(item.text->PreferredSize()[axis]);
    // A flexible item counts as 0 here, because its present size is what it was given last time.
    // Taking that as its wish would keep it from getting smaller again.
    return keepsSize && item.flexible[axis] == 0 ? item.rect->size()[axis] : 0;
}
}

void LayoutGroup::OnEnable()
{
    Members<LayoutGroup>().push_back({this});
    // Makes the first update arrange both axes, whatever the sizes are.
    m_changed = {true, true};
}

void LayoutGroup::OnDisable()
{
    Leave(this);
}

int LayoutGroup::ItemCount() const
{
    return int(std::ranges::count(m_items, false, &LayoutItem::ignored));
}

float LayoutGroup::Room(int axis) const
{
    return RectOf(object()).size()[axis] - PaddingSum(axis);
}

// Brings m_items in line with the active children, reusing entries by position. A child that is
// new, moved to another position or has another number of components gets a fresh entry, and both
// axes are marked as changed.
void LayoutGroup::LookAtChildren()
{
    size_t count = 0;
    for (SceneObject* child : object().children())
    {
        if (!child->activeSelf())
            continue;
        if (count == m_items.size())
            m_items.emplace_back();
        LayoutItem& item = m_items[count++];
        if (!item.rect || &item.rect->object() != child || item.componentCount != child->components().size())
        {
            item = MakeItem(*child);
            m_changed = {true, true};
        }
        const bool ignored = item.element && item.element->ignored;
        if (ignored != std::exchange(item.ignored, ignored))
            m_changed = {true, true};
    }
    // Entries beyond the count belong to children that are gone or inactive now.
    if (count == m_items.size())
        return;
    m_items.resize(count);
    m_changed = {true, true};
}

// Notes what the children ask for, and whether that is news.
void LayoutGroup::LookAtSizes(int axis)
{
    for (LayoutItem& item : m_items)
    {
        if (item.ignored)
            continue;
        // Has to be stored before WantedSize is called, which reads it from the item.
        const float flexible = item.element ? item.element->flexible[axis] : 0;
        m_changed[size_t(axis)] |= flexible != std::exchange(item.flexible[axis], flexible);
        const float wanted = WantedSize(item, axis, LeavesSize(axis));
        // A negative minimum means none was set. The wanted size is used then, so such an item
        // never shrinks.
        const float min = item.element && item.element->min[axis] >= 0 ? item.element->min[axis] : wanted;
        const float preferred = std::max(wanted, min);
        m_changed[size_t(axis)] |= min != std::exchange(item.min[axis], min);
        m_changed[size_t(axis)] |= preferred != std::exchange(item.preferred[axis], preferred);
    }
    // An enclosing group asks for this sum when its own turn comes, so inner groups have to be
    // done first.
    m_preferred[axis] = Measure(axis) + PaddingSum(axis);
}

void LayoutGroup::ArrangeIfChanged(int axis)
{
    const Vector2 size = RectOf(object()).size();
    if (!m_changed[size_t(axis)] && size[axis] == m_arrangedSize[axis])
        return;
    // Cleared before Arrange, so a change that is noted while it runs is kept for the next update.
    m_changed[size_t(axis)] = false;
    m_arrangedSize[axis] = size[axis];
    Arrange(axis);
}

void LayoutGroup::Place(const LayoutItem& item, int axis, float from, float size) const
{
    RectTransform& rect = *item.rect;
    Vector2 min = rect.anchorMin(), max = rect.anchorMax(), delta = rect.sizeDelta(), position = rect.anchoredPosition();
    // Both anchors go to the left or the top edge of the group, so from counts rightwards or
    // downwards.
    min[axis] = max[axis] = axis == 0 ? 0 : 1;
    delta[axis] = size;
    // The position is that of the pivot. From 10 with size 100 and a pivot in the middle gives 60
    // across and -60 down, since y points up.
    position[axis] = axis == 0 ? from + rect.pivot().x * size : -from - (1 - rect.pivot().y) * size;
    if (min != rect.anchorMin() || max != rect.anchorMax())
        rect.SetAnchors(min, max);
    if (delta != rect.sizeDelta())
        rect.SetSizeDelta(delta);
    if (position != rect.anchoredPosition())
        rect.SetAnchoredPosition(position);
}

// Rows and columns

float LinearLayout::Measure(int axis) const
{
    float sum = 0, largest = 0;
    for (const LayoutItem& item : Items())
    {
        if (item.ignored)
            continue;
        sum += item.preferred[axis];
        largest = std::max(largest, item.preferred[axis]);
    }
    // Along its axis a group needs all items and the gaps between them: three of 100 with spacing
    // 10 make 320. Across it the largest item decides. The maximum keeps an empty group from
    // counting a gap of -1.
    return axis == m_axis ? sum + spacing[axis] * float(std::max(ItemCount() - 1, 0)) : largest;
}

void LinearLayout::Arrange(int axis)
{
    if (axis == m_axis)
        ArrangeAlong();
    else
        ArrangeAcross();
}

// Room that is left goes to the flexible ones; missing room is taken from those that can shrink.
void LinearLayout::ArrangeAlong()
{
    const int axis = m_axis;
    float left = Room(axis) - spacing[axis] * float(std::max(ItemCount() - 1, 0));
    float flexible = 0, shrinkable = 0;
    for (const LayoutItem& item : Items())
    {
        if (item.ignored)
            continue;
        left -= item.preferred[axis];
        flexible += item.flexible[axis];
        shrinkable += item.preferred[axis] - item.min[axis];
    }
    // With room 310, spacing 10 and two items of 100, 100 is left. Flexible values of 1 and 3 make
    // grow 25, and the sizes 125 and 175.
    const float grow = left > 0 && flexible > 0 ? left / flexible : 0;
    // The part of its spare size that each item gives up. Items of 150 with minimums 100 and 150
    // in a room of 260 lack 40 of a possible 50, so shrink is 0.8 and they get 110 and 150. The
    // limit of 1 keeps them at their minimum, even if they then reach beyond the group.
    const float shrink = left < 0 && shrinkable > 0 ? std::min(-left / shrinkable, 1.0f) : 0;
    // The alignment matters only when nothing grows, since growing uses up the spare room.
    float place = PaddingBefore(axis) + (grow > 0 ? 0 : Offset(align, std::max(left, 0.0f)));
    for (const LayoutItem& item : Items())
    {
        if (item.ignored)
            continue;
        const float size = item.preferred[axis] + grow * item.flexible[axis] - shrink * (item.preferred[axis] - item.min[axis]);
        Place(item, axis, place, size);
        place += size + spacing[axis];
    }
}

void LinearLayout::ArrangeAcross()
{
    const int axis = 1 - m_axis;
    const float room = Room(axis);
    for (const LayoutItem& item : Items())
    {
        // An item larger than the room makes the difference negative: 100 in a room of 80 starts
        // at -10 when in the middle, and so hangs over equally on both sides.
        const float size = stretchAcross ? room : item.preferred[axis];
        if (!item.ignored)
            Place(item, axis, PaddingBefore(axis) + Offset(alignAcross, room - size), size);
    }
}

// Grids

int GridLayout::Columns() const
{
    // The last cell needs no gap behind it, so one spacing is added to the room: 320 with cells of
    // 100 and spacing 10 gives 330 / 110 = 3. The lower bound of 1 avoids dividing by zero.
    const int fitting = int((Room(0) + spacing.x) / std::max(cellSize.x + spacing.x, 1.0f));
    return std::max(columns > 0 ? columns : fitting, 1);
}

float GridLayout::Length(int cells, int axis) const
{
    return cells > 0 ? float(cells) * (cellSize[axis] + spacing[axis]) - spacing[axis] : 0;
}

float GridLayout::Measure(int axis) const
{
    // Without a fixed number of columns the grid asks for one long row, as its final width is not
    // known yet.
    if (axis == 0)
        return Length(columns > 0 ? std::min(columns, ItemCount()) : ItemCount(), axis);
    // Rounded up to whole rows: 7 items in 3 columns need (7 + 2) / 3 = 3. Columns may depend on
    // the width, which is settled before heights are measured.
    return Length((ItemCount() + Columns() - 1) / Columns(), axis);
}

void GridLayout::Arrange(int axis)
{
    const int across = Columns();
    const float used = axis == 0 ? Length(std::min(across, ItemCount()), axis) : Measure(axis);
    const float start = PaddingBefore(axis) + Offset(align, std::max(Room(axis) - used, 0.0f));
    int index = 0;
    for (const LayoutItem& item : Items())
    {
        if (item.ignored)
            continue;
        // Fills row by row: with 3 columns the item with index 4 goes to column 1 of row 1.
        const int cell = axis == 0 ? index % across : index / across;
        Place(item, axis, start + float(cell) * (cellSize[axis] + spacing[axis]), cellSize[axis]);
        ++index;
    }
}

// These two are not part of LayoutStyle, so UpdateLayouts has to ask for them separately.
bool GridLayout::HasNewSettings()
{
    return cellSize != std::exchange(m_arrangedCell, cellSize) || columns != std::exchange(m_arrangedColumns, columns);
}

// Fitters

void SizeFitter::OnEnable()
{
    Members<SizeFitter>().push_back({this});
}

void SizeFitter::OnDisable()
{
    Leave(this);
}

void SizeFitter::Fit(int axis)
{
    if (!(axis == 0 ? width : height))
        return;
    RectTransform& rect = RectOf(object());
    const LayoutGroup* group = Get<LayoutGroup>();
    // A group on the same object decides before a text does; with neither there is nothing to fit
    // to.
    const Text* text = group ? nullptr : Get<Text>();
    if (!group && !text)
        return;
    Vector2 size = rect.size();
    const float wanted = group ? group->PreferredSize()[axis] : std::ceil(text->PreferredSize()[axis]);
    if (size[axis] == wanted)
        return;
    size[axis] = wanted;
    rect.SetSize(size);
}

// Widths first, since the height of a text depends on its width: what is needed is summed up from the innermost group
// outwards, and places are given from the outermost group inwards.
void UpdateLayouts()
{
    SortByDepth<LayoutGroup>();
    SortByDepth<SizeFitter>();
    const std::vector<Member<LayoutGroup>> groups = Members<LayoutGroup>();   // who hears of a new size may add or remove some
    const std::vector<Member<SizeFitter>> fitters = Members<SizeFitter>();
    for (const auto& [group, depth] : groups)
    {
        group->LookAtChildren();
        const LayoutStyle& style = *group;
        // A new setting such as the spacing changes no item, so it has to mark both axes itself.
        if (group->HasNewSettings() || style != group->m_arrangedStyle)
            group->m_changed = {true, true};
        group->m_arrangedStyle = style;
    }
    for (int axis = 0; axis < 2; ++axis)
    {
        for (size_t i = groups.size(); i-- > 0;)
            groups[i].part->LookAtSizes(axis);
        size_t next = 0;
        for (const auto& [fitter, depth] : fitters)
        {
            // Both lists are sorted by depth. Groups above the fitter come first, since they may
            // resize its object; a group on the same object has equal depth and waits, so it is
            // arranged within the fitted size.
            for (; next < groups.size() && groups[next].depth < depth; ++next)
                groups[next].part->ArrangeIfChanged(axis);
            fitter->Fit(axis);
        }
        for (; next < groups.size(); ++next)
            groups[next].part->ArrangeIfChanged(axis);
    }
}
