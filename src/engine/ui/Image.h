#pragma once
#include "engine/ui/Graphic.h"

enum class ImageKind : uint8_t { Simple, Sliced, Filled };
enum class FillMethod : uint8_t { Horizontal, Vertical, Radial };

class Image : public Graphic
{
public:
    std::shared_ptr<const Sprite> sprite;                     // null: a plain rectangle
    ImageKind kind = ImageKind::Simple;
    FillMethod fillMethod = FillMethod::Horizontal;
    float fillStart = 0;                                      // Radial: degrees clockwise from the top; else 0 or 1, the side
    float fillSpan = 360;                                     // Radial: degrees of a full one
    bool fillClockwise = true;
    bool keepsAspect = false;
    float corner = 0;                                         // cuts or rounds the corners of a plain rectangle, units
    bool cutCorners = true;                                   // at 45 degrees; else rounded
    Material* material = nullptr;

    float fillAmount() const { return m_fillAmount; }
    void SetFillAmount(float amount);

    void Draw(Painter& painter) override;
    Vector2 PreferredSize() const override;

private:
    float m_fillAmount = 1;
};
