#pragma once
#include "engine/ui/Graphic.h"

enum class ImageKind : uint8_t { Simple, Sliced, Filled };
enum class FillMethod : uint8_t { Horizontal, Vertical, Radial };

struct ImageStyle
{
    std::shared_ptr<const Sprite> sprite;                     // null: a plain rectangle
    ImageKind kind = ImageKind::Simple;
    bool keepsAspect = false;                                 // the whole picture fits in
    bool covers = false;                                      // it keeps its shape too, and loses what does not fit
    Vector4 crop;                                             // shares of the picture that are left out: left, bottom, right, top
    Color topTint, bottomTint;                                // multiply the colour, and blend into each other

    FillMethod fillMethod = FillMethod::Horizontal;
    float fillStart = 0;                                      // Radial: degrees clockwise from the top; else 0 or 1, the side
    float fillSpan = 360;                                     // Radial: degrees of a full one

    float corner = 0;                                         // cuts or rounds the corners, units
    bool cutCorners = true;                                   // at 45 degrees; else rounded
    float border = 0;                                         // width of a line along the inside of a plain rectangle, units
    Color borderColor;
    float shadow = 0;                                         // reaches that far around a plain rectangle, units
    Color shadowColor{0, 0, 0, 0.35f};

    bool greyed = false;                                      // without its colours: locked, sold out
    Material* material = nullptr;                             // draws the sprite in its own way

    bool operator==(const ImageStyle&) const = default;
};

class Image : public Graphic, public ImageStyle
{
public:
    float fillAmount() const { return m_fillAmount; }         // 0 to 1
    void SetFillAmount(float amount);

    void SetGreyed(bool on) { greyed = on; }

    void Draw(Painter& painter) override;
    Vector2 PreferredSize() const override;

protected:
    bool HasChanged() override { return m_drawnStyle != *this; }

private:
    Color Shown(Color color) const;
    bool IsBareQuad() const;
    UiShading Shading() const;
    std::vector<Vector2> Filled(const std::vector<Vector2>& outline, const Rect& place) const;
    void DrawPlain(Painter& painter, const Rect& place);
    void DrawIcon(Painter& painter, const Rect& place);
    void DrawSliced(Painter& painter, const Rect& place);
    void DrawPicture(Painter& painter, const Rect& place);

    float m_fillAmount = 1;
    ImageStyle m_drawnStyle;
};
