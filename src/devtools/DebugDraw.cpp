/*
 * Collects lines, quads and texts during a frame and shows them until the next LateUpdate. The
 * static calls fill m_items; LateUpdate swaps it into m_shown and gives the texts to label
 * widgets, while Draw paints the rest. Places stay in pixels until ToUnits converts them for
 * display.
 */
#include "devtools/DebugDraw.h"
#include "engine/Scene.h"
#include "engine/device/Window.h"
#include "engine/ui/layout/LayoutFile.h"
#include "engine/ui/text/Text.h"

void PaintQuad(Painter& painter, const std::array<Vector2, 4>& corners, Color first, Color second)
{
    const UiVertex vertices[] = {{corners[0], {}, first}, {corners[1], {}, first}, {corners[2], {}, second}, {corners[3], {}, second}};
    // Both triangles share the diagonal from corner 0 to 2, so the corners must go round the
    // outline.
    constexpr uint32_t indices[] = {0, 1, 2, 0, 2, 3};
    painter.AddTriangles(nullptr, vertices, indices);
}

DebugDraw& DebugDraw::GetInstance()
{
    if (!g_DebugDraw)
    {
        SceneObject& canvas = NewObject("__DebugDraw");
        canvas.Add<Canvas>().order = 1900;
        g_DebugDraw = NewWidget("debugDraw", canvas).Add<DebugDraw>();
        g_DebugDraw->takesTouches = false;
    }
    return *g_DebugDraw;
}

void DebugDraw::DrawLine(Vector2 start, Vector2 end, Color color, float thickness)
{
    GetInstance().m_items.push_back({PType::Line, ConvertToScreen(start), ConvertToScreen(end), color, thickness});
}

void DebugDraw::DrawQuad(Vector2 leftTop, Vector2 rightBottom, Color color)
{
    GetInstance().m_items.push_back({PType::Quad, ConvertToScreen(leftTop), ConvertToScreen(rightBottom), color});
}

void DebugDraw::DrawText(Vector2 position, std::string text, Color color, bool shadow)
{
    GetInstance().m_items.push_back({PType::Text, ConvertToScreen(position), {}, color, 0, std::move(text), shadow});
}

// From the top left with y down to the middle with y up. In a window of 1000 by 500 at 2 pixels
// per unit, (0, 0) becomes (-250, 125).
Vector2 DebugDraw::ToUnits(Vector2 pixels) const
{
    return (pixels - WindowSize() / 2.0f) * Vector2(1, -1) / object().GetInParents<Canvas>()->PixelsPerUnit();
}

void DebugDraw::LateUpdate()
{
    // With m_shown still filled it goes on once more, to clear the last picture.
    if (m_items.empty() && m_shown.empty())
        return;
    m_shown.swap(m_items);
    m_items.clear();
    Changed();

    size_t labels = 0;
    for (const Primitive& item : m_shown)
    {
        // One pixel right and down, and before the text itself, which takes the next label.
        if (item.type == PType::Text && item.shadow)
            ShowLabel(labels++, item.p1 + 1.0f, item.text, {0, 0, 0, 1});
        if (item.type == PType::Text)
            ShowLabel(labels++, item.p1, item.text, item.color);
    }
    // Labels are kept for reuse; those beyond this frame's count are hidden.
    for (size_t i = 0; i < m_labels.size(); ++i)
        m_labels[i]->object().SetActive(i < labels);
}

void DebugDraw::ShowLabel(size_t index, Vector2 pixels, const std::string& text, Color color)
{
    if (index == m_labels.size())
        m_labels.emplace_back(NewWidget("debugDrawLabel", object()).Get<Text>());
    Text& label = *m_labels[index];
    label.SetText(text);
    label.SetColor(color);
    label.rectTransform().SetAnchoredPosition(ToUnits(pixels));
}

void DebugDraw::Draw(Painter& painter)
{
    for (const auto& [type, from, to, color, width, text, shadow] : m_shown)
    {
        if (type == PType::Quad)
            PaintQuad(painter, {ToUnits(from), ToUnits({to.x, from.y}), ToUnits(to), ToUnits({from.x, to.y})}, color, color);
        // A line without length has no direction, and normalize would divide by zero.
        if (type != PType::Line || from == to)
            continue;
        // From (0, 0) to (10, 0) with width 2, aside is (0, 2): below, as y points down.
        const Vector2 way = glm::normalize(to - from), aside = Vector2(-way.y, way.x) * width;
        PaintQuad(painter, {ToUnits(from), ToUnits(to), ToUnits(to + aside), ToUnits(from + aside)}, color, color);
    }
}
