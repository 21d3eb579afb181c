#pragma once
// Lines, rectangles and words over everything, for one frame: ask again in each Update. Places are pixels from the top left.
#include "engine/ui/Graphic.h"

class Text;

class DebugDraw : public Graphic
{
public:
    enum class PType { Line, Quad, Text };
    struct Primitive
    {
        PType type;
        Vector2 p1, p2;
        Color color;
        float width = 0;               // of a line, to the right of its way
        std::string text;
        bool shadow = false;
    };

    static DebugDraw& GetInstance();   // it goes with the scene
    static Vector2 ConvertToScreen(Vector2 point) { return glm::trunc(point); }

    static void DrawLine(Vector2 start, Vector2 end, Color color, float thickness);
    static void DrawQuad(Vector2 leftTop, Vector2 rightBottom, Color color);
    static void DrawText(Vector2 position, std::string text, Color color, bool shadow);

    void Draw(Painter& painter) override;

private:
    void LateUpdate() override;
    void ShowLabel(size_t index, Vector2 pixels, const std::string& text, Color color);
    Vector2 ToUnits(Vector2 pixels) const;

    static inline Ref<DebugDraw> g_DebugDraw;
    std::vector<Primitive> m_items, m_shown;
    std::vector<Ref<Text>> m_labels;
};

// Four corners in a row, the first two in one colour and the others in another.
void PaintQuad(Painter& painter, const std::array<Vector2, 4>& corners, Color first, Color second);
