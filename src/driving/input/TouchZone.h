#pragma once
// Buttons for driving. Unlike those of a menu they can be held several at once, a finger can slide from one to the next,
// and each takes one finger. They stand below a TouchZonesController.
#include "engine/ui/Image.h"

class TouchZonesController;

class TouchZone : public Component
{
public:
    bool allowCaptureFinger = false;                   // keeps its finger while that is outside
    int sortOrder = 0;                                 // lower ones get a finger first

    Signal<> OnDownEvent, OnUpEvent, OnClickEvent;

    bool isPressed() const { return m_pressFinger >= 0; }
    int pressFinger() const { return m_pressFinger; }  // -1: none
    int captureFinger() const { return allowCaptureFinger ? m_pressFinger : -1; }

    void SetTouchable(bool touchable);                 // false also drops the press, without an event
    void Refresh();                                    // after its place or order has changed
    void Reset();
    void ProcessInput(int finger, bool pressed, Vector2 screenPos);

    void OnEnable() override { Reset(); }
    void OnDisable() override { Reset(); }
    void Start() override { Refresh(); }
    void OnDestroy() override;

private:
    bool Contains(Vector2 screenPos) const;

    Ref<TouchZonesController> m_controller;
    bool m_touchable = true;
    int m_pressFinger = -1;
};

class TouchZonesController : public Component
{
public:
    static constexpr int MAX_FINGERS = 3;

    void OnActivatedZone(TouchZone& zone);
    void RemoveZone(TouchZone& zone) { std::erase(m_zones, &zone); }

    void FixedUpdate() override;
    void Update() override;

private:
    void PollFingers();
    void UpdateFinger(int finger, bool pressed, Vector2 position);

    Fresh<std::vector<TouchZone*>> m_zones;            // by sortOrder
    Vector2 m_positions[MAX_FINGERS];                  // where each finger was last
    bool m_fixedUpdateCalled = false;                  // in this frame
};

// A button that shows whether it is pressed or can be.
class SimpleTouchJoystick : public Component
{
public:
    Ref<Image> targetImage;                            // empty: the one beside it
    std::shared_ptr<const Sprite> touchableSprite, touchedSprite;    // empty: it only changes its opacity

    bool isPressed() const { return isActiveAndEnabled() && m_touchZone && m_touchZone->isPressed(); }
    void SetTouchable(bool touchable);                 // only how it looks
    TouchZone& touchZone() const;

    void Awake() override;
    void OnEnable() override { ShowPress(); }
    void OnDisable() override { ShowPress(); }         // a press that a pause cuts off ends without an event

private:
    void ShowPress();
    void Show(const std::shared_ptr<const Sprite>& sprite, bool bright);

    Ref<TouchZone> m_touchZone;
    std::shared_ptr<const Sprite> m_offSprite;
    Color m_offColor, m_onColor;
    Subscription m_down, m_up;
};

// A part of the screen that can be held.
class EmptySimpleTouchJoystick : public Component
{
public:
    bool isPressed() const { return m_touchZone && m_touchZone->isPressed(); }
    void SetTouchable(bool touchable) { m_touchZone->SetTouchable(touchable); }

    void Awake() override;

private:
    Ref<TouchZone> m_touchZone;
};
