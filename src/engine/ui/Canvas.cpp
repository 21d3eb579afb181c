/*
 * Draws the canvases and decides how much of the window must be drawn again. CollectCanvases fits
 * each canvas in the order of Canvas::All, and a CanvasPainter walks its objects and adds the kept
 * vertices of their graphics to one shared painter. That painter is flushed when the next canvas
 * has another target, and once more at the end. For the window, FlushIfNew compares the new
 * drawing with the one shown last and may draw only the rectangle that differs, or nothing. The
 * painter, the last drawing and the copy of the screen are static, so they are shared by all
 * canvases.
 */
#include "engine/Lifecycle.h"
#include "engine/Time.h"
#include "engine/device/Window.h"
#include "engine/render/TextureChanges.h"
#include "engine/ui/DrawnPose.h"
#include "engine/ui/Mask.h"
#include "engine/ui/StillCanvases.h"
#include "engine/ui/text/GlyphAtlas.h"

namespace
{
std::vector<Canvas*>& LiveCanvases()
{
    static auto& canvases = *new std::vector<Canvas*>;       // never destroyed: static objects may outlive it
    return canvases;
}

Vector2 SizeOf(const RenderTexture* target)
{
    return target ? Vector2(target->width(), target->height()) : WindowSize();
}

// From the unit cube in which a camera sees the world to pixels.
Matrix4 ViewportMatrix(Vector2 size)
{
    // The range -1 to 1 becomes 0 to size: with a width of 800, -1 falls on 0, 0 on 400 and 1 on
    // 800.
    return Pose({size / 2.0f, 0}, {}, {size / 2.0f, 1});
}

Rect BoundsOf(std::span<const UiVertex> vertices)
{
    if (vertices.empty())
        return {};
    Vector2 low = vertices[0].position, high = low;
    for (const UiVertex& vertex : vertices)
    {
        low = glm::min(low, vertex.position);
        high = glm::max(high, vertex.position);
    }
    return {low.x, low.y, high.x - low.x, high.y - low.y};
}

Rect WholeScreen()
{
    return {0, 0, WindowSize().x, WindowSize().y};
}

struct Change
{
    Rect place;                                              // whole pixels; empty: nothing has changed
    bool isSlight = false;                                   // a shade only
};

// Neither their vertices, nor what they draw with
bool AreAlike(const Drawing& a, const Drawing& b)
{
    const auto isSameBatch = [](const UiBatch& v, const UiBatch& w)
    {
        // One custom batch is thus enough to make two drawings unlike, and the whole screen is
        // drawn again each time.
        return v.shading != UiShading::Custom &&             // a material may move by itself
               std::tie(v.texture, v.shading, v.clip, v.mask, v.maskRect, v.firstIndex, v.indexCount) ==
               std::tie(w.texture, w.shading, w.clip, w.mask, w.maskRect, w.firstIndex, w.indexCount);
    };
    // Of the vertices only the number counts here. Compare looks at their values, and needs equal
    // indices to find the same triangle in both drawings.
    return a.vertices.size() == b.vertices.size() && a.indices == b.indices && std::ranges::equal(a.batches, b.batches, isSameBatch);
}

bool IsSlight(const UiVertex& v, const UiVertex& w)
{
    constexpr int slight = 16;                               // of 255
    const int changes[] = {v.color.r - w.color.r, v.color.g - w.color.g, v.color.b - w.color.b, v.color.a - w.color.a};
    // Alpha going from 200 to 184 is slight, to 183 it is not. A vertex that moves never is.
    return v.position == w.position && v.uv == w.uv && std::ranges::all_of(changes, [](int change) { return std::abs(change) <= slight; });
}

Change Compare(const Drawing& a, const Drawing& b)
{
    if (!AreAlike(a, b))
        return {WholeScreen()};
    const auto isSame = [](const UiVertex& v, const UiVertex& w) { return v.position == w.position && v.uv == w.uv && v.color == w.color; };
    if (std::ranges::equal(a.vertices, b.vertices, isSame))
        return {};
    bool isSlight = true;
    std::vector<UiVertex> corners;                           // of the triangles that have changed, before and after
    for (size_t first = 0; first < a.indices.size(); first += 3)
    {
        const auto triangle = std::span(a.indices).subspan(first, 3);
        // One changed corner is enough to take in all three, as its colour runs across the whole
        // triangle.
        if (std::ranges::all_of(triangle, [&](uint32_t i) { return isSame(a.vertices[i], b.vertices[i]); }))
            continue;
        for (const uint32_t i : triangle)
        {
            isSlight = isSlight && IsSlight(a.vertices[i], b.vertices[i]);
            // The old place counts as well as the new one: what moves from x 10 to 30 must also
            // vanish from 10.
            corners.insert(corners.end(), {a.vertices[i], b.vertices[i]});
        }
    }
    const Rect exact = BoundsOf(corners);
    // Rounded outwards, so that no pixel touched in part is left out: 10.3 to 20.2 becomes 10 to
    // 21.
    const Vector2 low = glm::floor(Vector2(exact.x, exact.y)), high = glm::ceil(Vector2(exact.XMax(), exact.YMax()));
    return {Overlap(WholeScreen(), {low.x, low.y, high.x - low.x, high.y - low.y}), isSlight};
}

// The upright rectangle around one that may be turned.
Rect BoundsInPixels(const Matrix4& toPixels, const Rect& rect)
{
    Painter place;
    place.SetPlace(toPixels);
    // All four corners are needed, since after a turn any of them may be the outermost.
    const UiVertex corners[] = {{place.ToPixels({rect.x, rect.y})}, {place.ToPixels({rect.x, rect.YMax()})},
                                {place.ToPixels({rect.XMax(), rect.YMax()})}, {place.ToPixels({rect.XMax(), rect.y})}};
    return BoundsOf(corners);
}
}

void Graphic::SetColor(Color color)
{
    if (color == m_color)
        return;
    m_color = color;
    Changed();
}

// Canvas

void Canvas::OnEnable()
{
    LiveCanvases().push_back(this);
    Fit();
}

// The list holds bare pointers, and All hands them out unchecked, so a canvas must leave it before
// it is gone.
void Canvas::OnDisable()
{
    std::erase(LiveCanvases(), this);
}

std::vector<Canvas*> Canvas::All()
{
    // Sorting a copy leaves the list itself in the order of enabling, which the stable sort keeps
    // among equals.
    std::vector<Canvas*> canvases = LiveCanvases();
    const Camera* camera = Camera::Main();
    const auto place = [&](const Canvas* canvas)
    {
        const bool seen = canvas->inWorld && camera;
        const float distance = seen ? Distance(canvas->transform().position(), camera->transform().position()) : 0;
        // Since false sorts before true, canvases in the world come first and lie under those on
        // the screen. Then the lower order goes first, then the farther one: distances 30 and 5
        // give -30 and -5, so the one at 30 is drawn first and the near one covers it.
        return std::tuple(!canvas->inWorld, canvas->order, -distance);
    };
    std::ranges::stable_sort(canvases, {}, place);
    return canvases;
}

void Canvas::Fit()
{
    const Vector2 window = SizeOf(target.get());
    // A canvas in the world keeps its own size, and a window without area would have no logarithm
    // below.
    if (inWorld || window.x <= 0 || window.y <= 0)
        return;
    const Vector2 scale = window / referenceSize;
    // Blending the logarithms weighs twice as large and half as large alike. With a referenceSize
    // of 800 by 600, a window of 1600 by 600 and match 0.5, the scales 2 and 1 give 2^0.5, about
    // 1.41 pixels per unit, and the canvas becomes about 1131 by 424 units.
    m_pixelsPerUnit = std::exp2(Lerp(std::log2(scale.x), std::log2(scale.y), match));
    m_center = window / 2.0f;
    const Vector2 size = window / m_pixelsPerUnit;
    RectTransform& rect = RectOf(*this);
    if (rect.sizeDelta() != size)
        rect.SetSizeDelta(size);
}

Matrix4 Canvas::WorldToPixels() const
{
    if (inWorld)
    {
        const Camera* camera = Camera::Main();
        // Without a camera there is no view to speak of, and CanvasPainter::Draw leaves the canvas
        // out.
        return camera ? ViewportMatrix(SizeOf(target.get())) * camera->ProjectionMatrix() * camera->ViewMatrix() : Matrix4();
    }
    const RectTransform* rect = Get<RectTransform>();
    const Vector2 middle = rect ? rect->rect().Center() : Vector2();
    // Puts the middle of the canvas at m_center, so Fit must have run before. With 2 pixels per
    // unit and m_center.x at 400, a point 50 units right of the middle falls on x 500.
    const Matrix4 fromCanvas = Pose({m_center - middle * m_pixelsPerUnit, 0}, {}, {m_pixelsPerUnit, m_pixelsPerUnit, 1});
    // The canvas's own transform is undone first, so it does not matter where in the world a
    // screen canvas stands.
    return fromCanvas * InverseOf(transform().ToWorld());
}

Vector2 Canvas::ToPixels(Vector3 world) const
{
    const Vector4 place = WorldToPixels() * Vector4(world, 1);
    return Vector2(place) / place.w;
}

Vector3 Canvas::FromPixels(Vector2 pixels) const
{
    // Where the line of sight through the pixel meets the canvas's plane.
    const Matrix4 toCanvas = InverseOf(WorldToPixels() * transform().ToWorld());
    // Two points on the line of sight, at either end of the depth range, in the canvas's own
    // space, where its plane is z = 0.
    const Vector4 near = toCanvas * Vector4(pixels, -1, 1), far = toCanvas * Vector4(pixels, 1, 1);
    const Vector3 a = Vector3(near) / near.w, b = Vector3(far) / far.w;
    // With a.z = 3 and b.z = -1 the plane lies 3/4 of the way from a to b. A line that keeps its z
    // would divide by zero, so a itself is taken.
    const Vector3 place = a.z == b.z ? a : a + (b - a) * (a.z / (a.z - b.z));
    return transform().PointToWorld({place.x, place.y, 0});
}

// Drawing

class CanvasPainter
{
public:
    // The matrix is read once, here, so the canvas must be fitted before its painter is made.
    explicit CanvasPainter(Canvas& canvas) : m_canvas(canvas), m_worldToPixels(canvas.WorldToPixels()) {}

    void Draw()
    {
        const Vector2 size = SizeOf(m_canvas.target.get());
        if (m_canvas.inWorld && IsBehindCamera())
            return;
        m_painter.PushClip({0, 0, size.x, size.y});
        DrawObject(m_canvas.object(), m_worldToPixels, 1, 1);
        m_painter.PopClip();
    }

    static void Flush(RenderTexture* target)
    {
        // Against an empty drawing, the next FlushIfNew finds anything at all to be a change of
        // the whole screen.
        m_onScreen.Clear();                                  // it may show something else by now
        m_copy = nullptr;
        m_painter.Flush(target);
    }

    static bool FlushIfNew(void (*drawBehind)())
    {
        constexpr double longestWait = 0.12;                 // seconds: a pulse is as smooth with fewer steps
        m_painter.FinishTextures();
        Drawing drawing = m_painter.Take();
        // A texture can change while every vertex stays the same, so the comparison counts only if
        // textureChanges has not moved since the last drawing.
        const Change change = m_drawnTextures == textureChanges ? Compare(drawing, m_onScreen) : Change{WholeScreen()};
        // A slight change that has to wait is not stored in m_onScreen, so the next comparison is
        // still with what the player sees and the differences add up. A fade by 3 each frame is
        // drawn at the sixth, when 18 exceeds the limit of 16, or sooner if the wait is over.
        const bool isNew = change.place.width > 0 && change.place.height > 0 &&
                           (!change.isSlight || Time::UnscaledNow() > m_drawnAt + longestWait);
        if (isNew)
        {
            if (drawBehind)
                drawBehind();
            DrawPart(drawing, drawBehind ? WholeScreen() : change.place);
            // The old drawing comes back in exchange, and its memory goes to the painter below. If
            // nothing was drawn, the new one goes there and m_onScreen stays.
            std::swap(drawing, m_onScreen);
            m_drawnTextures = textureChanges;
            m_drawnAt = Time::UnscaledNow();
        }
        m_painter.Reuse(std::move(drawing));
        return isNew;
    }

private:
    // The rest of the screen comes from a copy: what was drawn there is lost once it is shown.
    static void DrawPart(const Drawing& drawing, Rect part)
    {
        const Rect screen = WholeScreen();
        if (part.width * part.height > 0.5f * screen.width * screen.height)
            m_copy = nullptr;
        else if (m_copy)
            m_copy->Show();
        else
        {
            // A new copy holds nothing yet, so this time the whole screen is drawn and then
            // copied. The next small change can start from it.
            m_copy = std::make_unique<ScreenImage>(int(screen.width), int(screen.height), 0, 1);
            part = screen;
        }
        // Clips are narrowed in a copy only: the drawing itself becomes m_onScreen, and with other
        // clips AreAlike would fail at the next comparison.
        std::vector<UiBatch> batches = drawing.batches;
        for (UiBatch& batch : batches)
            batch.clip = Overlap(batch.clip, part);
        DrawUi(drawing.vertices, drawing.indices, batches);
        // Only the part just drawn has to be brought up to date in the copy.
        if (m_copy)
            m_copy->CopyScreen(part);
    }

    struct Parts                                             // what matters here of an object's components
    {
        Graphic* graphic = nullptr;
        const CanvasGroup* group = nullptr;
        const RectMask* clip = nullptr;
        const TextureMask* mask = nullptr;
        const UIMaskEffect* ownMask = nullptr;
        const Canvas* canvas = nullptr;
        const DrawnPose* pose = nullptr;
    };

    static Parts PartsOf(const SceneObject& object)
    {
        Parts parts;
        for (Component* component : object.components())
        {
            // A component that is off counts as absent. Nearly all objects here have a
            // RectTransform, which is passed over before the row of casts.
            if (!component->isActiveAndEnabled() || typeid(*component) == typeid(RectTransform))
                continue;
            if (auto* graphic = dynamic_cast<Graphic*>(component))
                parts.graphic = graphic;
            else if (auto* group = dynamic_cast<CanvasGroup*>(component))
                parts.group = group;
            else if (auto* clip = dynamic_cast<RectMask*>(component))
                parts.clip = clip;
            else if (auto* mask = dynamic_cast<TextureMask*>(component))
                parts.mask = mask;
            else if (auto* own = dynamic_cast<UIMaskEffect*>(component))
                parts.ownMask = own->maskTexture && own->maskRectTransform ? own : nullptr;
            else if (auto* canvas = dynamic_cast<Canvas*>(component))
                parts.canvas = canvas;
            else if (auto* pose = dynamic_cast<DrawnPose*>(component))
                parts.pose = pose;
        }
        return parts;
    }

    Matrix4 WithPose(const Matrix4& worldToPixels, const DrawnPose& pose) const
    {
        if (pose.shift == Vector2() && pose.scale == 1)
            return worldToPixels;
        const Vector2 middle = BoundsInPixels(worldToPixels * pose.transform().ToWorld(), RectOf(pose.object()).rect()).Center();
        // The second term keeps the middle in place while scaling: with the middle at x 100 and
        // scale 0.5, 50 + 100 * 0.5 is 100 again. The shift is given in canvas units, hence the
        // factor.
        const Vector2 shift = pose.shift * m_canvas.PixelsPerUnit() + middle * (1 - pose.scale);
        return Pose({shift, 0}, {}, {pose.scale, pose.scale, 1}) * worldToPixels;
    }

    void DrawObject(SceneObject& object, Matrix4 worldToPixels, float groupAlpha, float poseAlpha)
    {
        if (!object.activeInHierarchy())
            return;
        const Parts parts = PartsOf(object);
        if (parts.canvas && parts.canvas != &m_canvas)       // it draws itself
            return;
        // The two alphas are kept apart because ignoresParents drops only that of the groups.
        // Under a group of 0.5, a group of 0.8 gives 0.4, or 0.8 if it ignores its parents; a
        // parent's pose still fades it.
        if (parts.group)
            groupAlpha = parts.group->alpha * (parts.group->ignoresParents ? 1 : groupAlpha);
        if (parts.pose)
        {
            poseAlpha *= parts.pose->alpha;
            worldToPixels = WithPose(worldToPixels, *parts.pose);
        }
        // Comes after the pose, which moves and scales this object along with its children.
        const Matrix4 toPixels = worldToPixels * object.transform().ToWorld();
        // This mask holds for the object's own graphic alone and is popped before the children.
        // PartsOf keeps it only if both its texture and its area are set.
        if (parts.ownMask)
        {
            const RectTransform& area = *parts.ownMask->maskRectTransform;
            m_painter.PushMask(*parts.ownMask->maskTexture, BoundsInPixels(worldToPixels * area.transform().ToWorld(), area.rect()));
        }
        if (const float opacity = groupAlpha * poseAlpha; parts.graphic && opacity > 0)
            DrawGraphic(*parts.graphic, toPixels, opacity);
        if (parts.ownMask)
            m_painter.PopMask();
        // From here on clip and mask hold for the children, not for the graphic drawn above. They
        // are popped in reverse order.
        if (parts.clip)
            m_painter.PushClip(BoundsInPixels(toPixels, parts.clip->ClipRect()));
        if (parts.mask && parts.mask->texture)
            m_painter.PushMask(*parts.mask->texture, BoundsInPixels(toPixels, RectOf(object).rect()));
        for (SceneObject* child : object.children())
            DrawObject(*child, worldToPixels, groupAlpha, poseAlpha);
        if (parts.mask && parts.mask->texture)
            m_painter.PopMask();
        if (parts.clip)
            m_painter.PopClip();
    }

    void DrawGraphic(Graphic& graphic, const Matrix4& toPixels, float opacity)
    {
        Graphic::Drawn& drawn = graphic.m_drawn;
        const Rect rect = graphic.rectTransform().rect();
        // The kept vertices are in pixels, with the opacity worked in, and refer to the glyph
        // atlas of that time; if any of these differs, they are of no use.
        const bool isSame = graphic.m_isDrawn && drawn.toPixels == toPixels && drawn.rect == rect && drawn.opacity == opacity &&
                            drawn.glyphs == GlyphAtlas::Get().texture().get();
        // While isResizing is set, the graphic is drawn once more even if nothing moves, so that
        // Draw also sees the scale at rest.
        if (!isSame || drawn.isResizing || graphic.HasChanged())
            DrawAnew(graphic, toPixels, rect, opacity);
        // Comes after DrawAnew, which brings the bounds up to date.
        if (!m_painter.IsClippedAway(drawn.bounds))
            m_painter.Add(drawn);
    }

    static void DrawAnew(Graphic& graphic, const Matrix4& toPixels, const Rect& rect, float opacity)
    {
        // A painter of its own, since the shared one is already holding what other graphics have
        // added.
        static Painter painter;
        Graphic::Drawn& drawn = graphic.m_drawn;
        drawn.toPixels = toPixels;
        drawn.rect = rect;
        drawn.opacity = opacity;
        drawn.glyphs = GlyphAtlas::Get().texture().get();
        graphic.m_isDrawn = true;                            // Draw may call Changed to be drawn again
        // Lends the memory of the old vertices to the painter; Take brings the new ones back
        // below.
        painter.Reuse(std::move(static_cast<Drawing&>(drawn)));
        painter.SetPlace(toPixels, opacity);
        const float scale = painter.PixelsPerUnit();
        // Must be worked out before the old scale is overwritten. A scale of 0 means never drawn,
        // which is no resizing.
        drawn.isResizing = drawn.scale != 0 && std::abs(scale - drawn.scale) > 1e-5f * scale;      // signs on cars grow slowly
        drawn.scale = scale;
        try
        {
            graphic.Draw(painter);
        }
        catch (...)
        {
            // A failure stays with this graphic: what it had painted so far is taken, and the
            // others are still drawn.
            Lifecycle::LogFailure(graphic, "Draw");
        }
        static_cast<Drawing&>(drawn) = painter.Take();
        drawn.bounds = BoundsOf(drawn.vertices);
    }

    bool IsBehindCamera() const
    {
        // In a perspective view w is the distance in front of the camera. Near zero the division
        // by it runs away, and behind the camera the picture is mirrored, so a single such corner
        // leaves out the whole canvas.
        for (const Vector3& corner : RectOf(m_canvas).WorldCorners())
            if ((m_worldToPixels * Vector4(corner, 1)).w < 0.05f)
                return true;
        return !Camera::Main();
    }

    Canvas& m_canvas;
    Matrix4 m_worldToPixels;
    static inline Painter m_painter;
    static inline Drawing m_onScreen;                        // what FlushIfNew drew last
    static inline std::unique_ptr<ScreenImage>& m_copy = *new std::unique_ptr<ScreenImage>;    // of the screen, while little changes on it
    static inline uint32_t m_drawnTextures = 0;              // textureChanges at that time
    static inline double m_drawnAt = 0;
};

Rect RectMask::ClipRect() const
{
    const Rect rect = RectOf(object()).rect();
    // x and y move the near edges inwards, z and w the far ones: a rect of 100 by 50 at the origin
    // with padding (10, 5, 20, 5) becomes 70 by 40 at (10, 5).
    return {rect.x + padding.x, rect.y + padding.y, rect.width - padding.x - padding.z, rect.height - padding.y - padding.w};
}

// Canvases go to the card together: a new glyph would have to wait for whatever already draws with the atlas.
static std::shared_ptr<RenderTexture> CollectCanvases()      // what the last of them are still to be drawn into
{
    std::shared_ptr<RenderTexture> target;
    for (Canvas* canvas : Canvas::All())
    {
        // What has been gathered belongs to the previous target, which exchange returns while it
        // stores the new one. Canvases for window, A, A, window flush to the window, then to A,
        // and leave the last one to the caller.
        if (canvas->target != target)
            CanvasPainter::Flush(std::exchange(target, canvas->target).get());
        canvas->Fit();
        CanvasPainter(*canvas).Draw();
    }
    return target;
}

void RenderCanvases()
{
    CanvasPainter::Flush(CollectCanvases().get());
}

bool RenderCanvasesIfNew(void (*drawBehind)())
{
    const std::shared_ptr<RenderTexture> target = CollectCanvases();
    // Only a drawing for the window is compared with the last one; one for a texture is always
    // drawn and reported as new.
    if (!target)
        return CanvasPainter::FlushIfNew(drawBehind);
    if (drawBehind)
        drawBehind();
    CanvasPainter::Flush(target.get());
    return true;
}
