#pragma once
#include "engine/ui/Painter.h"
#include "engine/ui/RectTransform.h"

// A widget that draws something. Objects are drawn depth first, later siblings in front.
// Object inactive, widget disabled and alpha 0 are three different things: only the first takes it out of layouts,
// the second draws nothing, and the third still takes touches.
//
// Draw is called only when something has changed: place, size, colour, opacity, or whatever the widget itself reports.
class Graphic : public Component
{
public:
    bool takesTouches = true;

    Color color() const { return m_color; }
    void SetColor(Color color);
    void SetAlpha(float alpha) { SetColor({m_color.r, m_color.g, m_color.b, alpha}); }
    RectTransform& rectTransform() const { return RectOf(object()); }

    virtual void Draw(Painter& painter) = 0;
    virtual Vector2 PreferredSize() const { return {}; }      // for layouts and size fitters

protected:
    void Changed() { m_isDrawn = false; }                     // call it when what Draw shows has changed,
    virtual bool HasChanged() { return false; }               // or compare here, once a frame
    bool isResizing() const { return m_drawn.isResizing; } // glyphs of a new size are costly: stretch them until it rests

private:
    friend class CanvasPainter;
    struct Drawn : Drawing                                    // and what it depends on
    {
        Matrix4 toPixels;
        Rect rect;
        float opacity = 0;
        float scale = 0;                                      // pixels per unit
        bool isResizing = false;
        const Texture* glyphs = nullptr;                      // the atlas of that time
        Rect bounds;                                          // pixels
    };

    Color m_color;
    Fresh<Drawn> m_drawn;
    Fresh<bool> m_isDrawn;
};

// The root of a screen. Widgets measure in units of the reference size, whatever the window's size.
class Canvas final : public Component
{
public:
    Vector2 referenceSize{1920, 1080};
    float match = 0.5f;                                       // 0: units follow the window's width, 1: its height
    bool inWorld = false;                                     // hangs in the scene, one unit is one metre
    int order = 0;                                            // later ones in front
    std::shared_ptr<RenderTexture> target;                    // null: the screen

    float PixelsPerUnit() const { return m_pixelsPerUnit; }
    Vector2 ToPixels(Vector3 world) const;                    // from the lower left of the window
    Vector3 FromPixels(Vector2 pixels) const;                 // on the canvas's plane
    void Fit();                                               // to the window's present size; happens each frame by itself

    static std::vector<Canvas*> All();                        // in drawing order: those in the world first

    void OnEnable() override;
    void OnDisable() override;

private:
    friend class CanvasPainter;
    Matrix4 WorldToPixels() const;

    float m_pixelsPerUnit = 1;
    Vector2 m_center;                                         // pixels, of its rectangle
};

// Opacity and touches of a whole subtree.
class CanvasGroup final : public Component
{
public:
    float alpha = 1;
    bool interactable = true, blocksTouches = true, ignoresParents = false;
};

void RenderCanvases();                                        // for the frame loop
