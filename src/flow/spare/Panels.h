#pragma once
// What frames a screen where there are notches or narrow windows, and panels that take turns.
#include "engine/Tween.h"
#include "engine/ui/Graphic.h"
#include "flow/ContextOwner.h"

class UIEmptyPanelContext : public BaseContext
{
};

// Fills its parent, but for the notches of the screen.
class SafeAreaPanel : public Component
{
public:
    void UpdateRectTransform();
    void UpdateRectTransform(const Rect& area);        // pixels
    static Rect GetSafeArea();

    void Awake() override { UpdateRectTransform(); }
};

class ReferenceCanvasScaler : public Component
{
public:
    Ref<Canvas> canvas;                                // beside it

    void Start() override { canvas = Get<Canvas>(); }
};

// Marks the one canvas whose units are pixels.
class NonScalingCanvas : public Component
{
public:
    static inline Ref<NonScalingCanvas> instance;

    void Awake() override { instance = this; }
};

// For a screen that is laid out for 16:9 and fills its parent: in a narrower window it shrinks to fit.
class HackAspectRatioScaler : public Component
{
public:
    static constexpr float FOUR_BY_THREE_ASPECT_VALUE = 4.0f / 3, SIXTEEN_BY_NINE_ASPECT_VALUE = 16.0f / 9;
    Vector2 lowerLeftOffset{-152.1952f, 128.6252f}, upperRightOffset{168.8048f, -128.6248f};   // units, at 4:3

    void OnEnable() override { UpdateRect(); }
    void OnRectChanged() override { UpdateRect(); }

private:
    void UpdateRect();

    bool m_inUpdateRect = false;                       // it changes the size that it watches
};

// Fades its panels in and out one after the other, also in a pause. One whose children are all hidden is left out.
class AnimatedPanelSwitcher : public Component
{
public:
    std::vector<Ref<SceneObject>> panels;
    LoopKind loopType = LoopKind::Restart;
    float delayTime = 0.2f;                            // seconds in which the screen can fill the panels
    float duration = 3;                                // seconds; a panel is held for half of it
    float fadeTime = 1;                                // seconds

    void Animate();                                    // from the first panel
    void SwitchToNext(int index = -1);                 // -1: the next one

    void OnEnable() override;
    void OnDisable() override;

private:
    Task Activate();
    void StopFading();

    std::vector<Ref<SceneObject>> m_activePanels;
    Fresh<Tween> m_sequence;
    int m_activeIndex = 0;
};
