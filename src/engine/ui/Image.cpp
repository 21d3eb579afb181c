/*
 * Draws a rectangle, a picture or an icon into the widget's place. Draw works out the place,
 * fitted to the picture's shape if asked, and picks one of four ways by what the sprite holds and
 * by kind. Plain rectangles and pictures go out as a single quad where they can; rounded, tinted,
 * partly filled or turned ones become an outline that Filled cuts and FillOutline paints. Shown
 * greys the colours on all these ways.
 */
#include "engine/ui/Image.h"
#include "engine/ui/Outline.h"
#include "engine/ui/text/GlyphAtlas.h"

namespace
{
// The largest rectangle of the picture's shape, in the middle.
Rect WithAspect(const Rect& place, float aspect)             // width / height
{
    // A place of 200 x 100 gives 100 x 100 for aspect 1 and 200 x 50 for aspect 4. The aspect must
    // be above 0.
    const float width = std::min(place.width, place.height * aspect);
    const Vector2 center = place.Center(), size(width, width / aspect);
    return {center.x - size.x / 2, center.y - size.y / 2, size.x, size.y};
}

// The crop holds shares of the part: x and y are cut from its near sides, z and w from the far
// ones. A width of 100 with x 0.1 and z 0.2 keeps 70, beginning at 10.
Rect Cropped(const Rect& part, Vector4 crop)
{
    return {part.x + part.width * crop.x, part.y + part.height * crop.y, part.width * (1 - crop.x - crop.z),
            part.height * (1 - crop.y - crop.w)};
}
}

void Image::SetFillAmount(float amount)
{
    amount = Clamp01(amount);
    // Compared after clamping, so an animation that holds its value, or runs on beyond 1, causes
    // no new drawing.
    if (amount == m_fillAmount)
        return;
    m_fillAmount = amount;
    Changed();
}

Vector2 Image::PreferredSize() const
{
    return sprite ? Vector2(sprite->part.width, sprite->part.height) : Vector2();
}

Color Image::Shown(Color color) const
{
    // The weights add up to 1, so white stays white.
    const float light = 0.3f * color.r + 0.59f * color.g + 0.11f * color.b;
    return greyed ? Color{light, light, light, color.a} : color;
}

bool Image::IsBareQuad() const
{
    return corner <= 0 && kind != ImageKind::Filled && topTint == Color() && bottomTint == Color();
}

UiShading Image::Shading() const
{
    // A material wins over grey; the colour handed along with it is still greyed by Shown.
    return material ? UiShading::Custom : greyed ? UiShading::Grey : UiShading::Picture;
}

// The part of a shape that the fill amount shows.
std::vector<Vector2> Image::Filled(const std::vector<Vector2>& outline, const Rect& place) const
{
    // The exact comparisons hold because SetFillAmount clamps to 0 and 1.
    if (kind != ImageKind::Filled || m_fillAmount == 1)
        return outline;
    if (m_fillAmount == 0)
        return {};
    if (fillMethod == FillMethod::Radial)
        return CutSector(outline, place.Center(), fillStart, fillSpan * m_fillAmount);
    const bool fromEnd = fillStart != 0;                     // from the right or the top
    // With amount 0.25 and a width of 200 the cut lies at 50 from the left, or at 150 when filled
    // from the right. The sign points to the end where the filling starts.
    const float share = fromEnd ? 1 - m_fillAmount : m_fillAmount;
    const float sign = fromEnd ? 1.0f : -1.0f;
    const Vector2 point(place.x + place.width * share, place.y + place.height * share);
    return CutAtLine(outline, point, fillMethod == FillMethod::Horizontal ? Vector2(sign, 0) : Vector2(0, sign));
}

void Image::Draw(Painter& painter)
{
    m_drawnStyle = *this;
    Rect place = rectTransform().rect();
    if (place.width <= 0 || place.height <= 0)
        return;
    // The shape is that of the cropped part. A part without area is passed over, as it would lead
    // to a division by zero.
    if (const Rect part = sprite ? Cropped(sprite->part, crop) : Rect(); keepsAspect && part.width > 0 && part.height > 0)
        place = WithAspect(place, part.width / part.height);
    // Asked before the texture: sprites from LoadIcon have none and would be drawn as plain
    // rectangles.
    if (sprite && sprite->icon >= 0)
        DrawIcon(painter, place);
    else if (!sprite || !sprite->texture)
        DrawPlain(painter, painter.Snap(place));
    else if (kind == ImageKind::Sliced)
        DrawSliced(painter, painter.Snap(place));
    else
        DrawPicture(painter, painter.Snap(place));
}

void Image::DrawPlain(Painter& painter, const Rect& place)
{
    // Shadow and border follow this whole outline; the fill amount cuts only the inside.
    const Outline outline = RectOutline(place, corner, cutCorners);
    // Multiplied by the widget's own alpha, so the shadow fades along: 0.5 of 0.5 leaves 0.25.
    if (shadow > 0)
        DrawShadow(painter, outline, shadow, {shadowColor.r, shadowColor.g, shadowColor.b, shadowColor.a * color().a});
    if (material)
        FillOutline(painter, Filled(outline, place), Shown(color()),
                    {.place = place, .uv = {0, 0, 1, 1}, .shading = UiShading::Custom, .material = material});
    else if (IsBareQuad() && painter.IsUpright())
        painter.AddQuad(nullptr, place, {}, Shown(color())); // its edges lie on whole pixels
    else
        FillOutline(painter, Filled(outline, place), Shown(color()),
                    {.place = place, .topTint = Shown(topTint), .bottomTint = Shown(bottomTint)});
    if (border > 0)
        DrawBorder(painter, outline, border, Shown({borderColor.r, borderColor.g, borderColor.b, borderColor.a * color().a}));
}

void Image::DrawIcon(Painter& painter, const Rect& place)
{
    const Vector2 center = place.Center();
    // Icons are square, so the shorter side decides and the rest stays empty around the middle.
    const float size = std::min(place.width, place.height);
    DrawGlyph(painter, {uint32_t(sprite->icon), GlyphShape::Icon}, {center.x - size / 2, center.y - size / 2}, size,
              Shown(color()), 0, isResizing());
}

void Image::DrawPicture(Painter& painter, const Rect& place)
{
    const Texture& texture = *sprite->texture;
    const Rect part = Cropped(sprite->part, crop);
    // To cover the place, the source is cut to its shape instead of being stretched: a part of 100
    // x 100 in a place of 200 x 100 shows its middle 100 x 50.
    const Rect uv = UvOf(texture, covers ? WithAspect(part, place.width / place.height) : part);
    const OutlineTexture fill{&texture, place, uv, Shading(), material, topTint, bottomTint};
    if (material || !IsBareQuad() || !painter.IsUpright())
        FillOutline(painter, Filled(RectOutline(place, corner, cutCorners), place), Shown(color()), fill);
    else
        painter.AddQuad(&texture, place, fill.uv, Shown(color()), fill.shading);
}

// Nine pieces: corners keep their size, edges stretch in one direction.
void Image::DrawSliced(Painter& painter, const Rect& place)
{
    const Texture& texture = *sprite->texture;
    const Rect& part = sprite->part;
    const Vector4 b = sprite->border;
    // Borders of 20 and 20 in a width of 30 shrink by 0.75 to 15 each, so they meet and never
    // overlap. The inner max avoids a division by zero without borders.
    const float shrinkX = std::min(1.0f, place.width / std::max(1.0f, b.x + b.z));
    const float shrinkY = std::min(1.0f, place.height / std::max(1.0f, b.y + b.w));
    const float x[] = {place.x, place.x + b.x * shrinkX, place.XMax() - b.z * shrinkX, place.XMax()};
    const float y[] = {place.y, place.y + b.y * shrinkY, place.YMax() - b.w * shrinkY, place.YMax()};
    // The same edges in the sprite, not shrunk: a squeezed corner still shows its whole picture.
    const float u[] = {part.x, part.x + b.x, part.XMax() - b.z, part.XMax()};
    const float v[] = {part.y, part.y + b.y, part.YMax() - b.w, part.YMax()};
    for (int row = 0; row < 3; ++row)
        for (int column = 0; column < 3; ++column)
        {
            const Rect piece{x[column], y[row], x[column + 1] - x[column], y[row + 1] - y[row]};
            const Rect source{u[column], v[row], u[column + 1] - u[column], v[row + 1] - v[row]};
            // A middle squeezed to nothing or a border of 0 leaves pieces without area.
            if (piece.width > 0 && piece.height > 0)
                painter.AddQuad(&texture, piece, UvOf(texture, source), Shown(color()),
                                greyed ? UiShading::Grey : UiShading::Picture);
        }
}
