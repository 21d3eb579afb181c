#pragma once
// Values that move over time:
//
//     TweenAlpha(*m_badge, 0, 0.3f).Delay(2);
//     TweenScale(*m_star, {1, 1, 1}, 0.5f).Ease(Ease::OutBack).Unscaled().OnEnd([this] { ShowNextStar(); });
//     co_await TweenAnchoredX(*m_panel, 0, 0.2f).Ease(Ease::OutCubic);
//
// A tween starts from the value that it finds when its delay is over, and ends without a word when its target is gone.
// What moves, turns or scales an object belongs to the scene object, everything else to the component that has the value.
#include "engine/Object.h"

class CanvasGroup;
class Graphic;
class Image;
class RectTransform;

enum class Ease : uint8_t
{
    Linear,
    InSine, OutSine, InOutSine,
    InQuad, OutQuad, InOutQuad,
    InCubic, OutCubic, InOutCubic,
    InQuart, OutQuart, InOutQuart,
    InQuint, OutQuint, InOutQuint,
    InExpo, OutExpo, InOutExpo,
    InCirc, OutCirc, InOutCirc,
    InBack, OutBack, InOutBack,
    InElastic, OutElastic, InOutElastic,
    InBounce, OutBounce, InOutBounce,
};
float ApplyEase(Ease ease, float t);                         // 0 gives 0 and 1 gives 1; some go beyond in between

enum class LoopKind : uint8_t
{
    Restart,
    Yoyo,         // there and back again; each way is one loop
    Increment,    // each loop goes on from where the last one ended
};

// A handle. The tween runs on when it is dropped; a handle to one that has ended does nothing.
class Tween
{
public:
    Tween() = default;
    Tween(uint32_t slot, uint32_t turn) : m_slot(slot), m_turn(turn) {}

    Tween Ease(::Ease ease);                                 // linear unless set
    Tween Delay(float seconds);                              // before the first loop
    Tween Loops(int count, LoopKind kind = LoopKind::Restart);
    Tween ForEver(LoopKind kind = LoopKind::Restart) { return Loops(-1, kind); }
    Tween Unscaled();                                        // runs on in a pause
    Tween Relative();                                        // the end is given as a change from the start
    Tween BelongsTo(Object& owner);                          // ends with this one too: for handlers that outlive the target
    Tween OnLoop(Handler<> handler);                         // at the end of each loop
    Tween OnEnd(Handler<> handler);                          // when it has run to its end or was completed, not when killed

    bool IsRunning() const;
    void Kill();                                             // the value stays as it is
    void Complete();                                         // jumps to the end

    uint32_t Slot() const { return m_slot; }
    uint32_t Turn() const { return m_turn; }

private:
    uint32_t m_slot = 0;
    uint32_t m_turn = 0;                                     // slots are used again; 0 is no tween
};

// Tweens one after the other or side by side. Set its own loops, clock and handlers after its parts.
class TweenSequence : public Tween
{
public:
    TweenSequence();
    TweenSequence& Append(Tween tween);                      // after everything so far
    TweenSequence& Join(Tween tween);                        // together with the one before
    TweenSequence& Wait(float seconds);
};

void RunTweens();                                            // for the frame loop
void KillTweens(const Object& target);                       // of the target, and those that belong to it
void CompleteTweens(const Object& target);

// Where an object stands; a component stands for its object.
struct TweenedObject
{
    TweenedObject(SceneObject& o) : object(o) {}
    TweenedObject(const Component& component) : object(component.object()) {}
    SceneObject& object;
};

Tween TweenLocalPosition(TweenedObject target, Vector3 to, float seconds);
Tween TweenScale(TweenedObject target, Vector3 to, float seconds);
Tween TweenScale(TweenedObject target, float to, float seconds);
Tween TweenRotation(TweenedObject target, Vector3 to, float seconds);        // degrees, local, the short way
Tween TweenTurn(TweenedObject target, Vector3 by, float seconds);            // degrees, as far as you like

// There and back around the present value, ever weaker.
Tween TweenPunchPosition(TweenedObject target, Vector3 by, float seconds, int swings = 5);
Tween TweenPunchScale(TweenedObject target, Vector3 by, float seconds, int swings = 5);
Tween TweenPunchRotation(TweenedObject target, Vector3 by, float seconds, int swings = 5);
Tween TweenShakeRotation(TweenedObject target, Vector3 strength, float seconds, int swings = 20);

// Widgets: ui/WidgetTweens.cpp
Tween TweenAlpha(Graphic& target, float to, float seconds);
Tween TweenAlpha(CanvasGroup& target, float to, float seconds);
Tween TweenColor(Graphic& target, Color to, float seconds);
Tween TweenFill(Image& target, float to, float seconds);
Tween TweenAnchoredPosition(RectTransform& target, Vector2 to, float seconds);
Tween TweenAnchoredX(RectTransform& target, float to, float seconds);
Tween TweenAnchoredY(RectTransform& target, float to, float seconds);
Tween TweenWidth(RectTransform& target, float to, float seconds);

// Anything else: one to four floats behind two functions, which may capture two words each.
//
//     TweenValue(*this, [this] { return m_shownMoney; }, [this](float money) { ShowMoney(money); }, 5000, 0.5f);
struct TweenedValue
{
    alignas(void*) std::byte getData[2 * sizeof(void*)], setData[2 * sizeof(void*)];
    Vector4 (*get)(const void* data);
    void (*set)(const void* data, const Vector4& value);
};

enum class TweenPath : uint8_t { Straight, Angles, Punch, Shake };
Tween StartTween(Object& target, const TweenedValue& value, const Vector4& to, float seconds,
                 TweenPath path = TweenPath::Straight, int swings = 0);

inline Vector4 ToFloats(float v) { return {v, 0, 0, 0}; }
inline Vector4 ToFloats(Vector2 v) { return {v, 0, 0}; }
inline Vector4 ToFloats(Vector3 v) { return {v, 0}; }
inline Vector4 ToFloats(Color c) { return {c.r, c.g, c.b, c.a}; }

template<class T>
T FromFloats(const Vector4& v)
{
    if constexpr (std::is_same_v<T, float>)
        return v.x;
    else if constexpr (std::is_same_v<T, Color>)
        return {v.r, v.g, v.b, v.a};
    else
        return T(v);
}

template<class Get, class Set>
TweenedValue MakeTweenedValue(Get get, Set set)
{
    using T = std::decay_t<decltype(get())>;
    static_assert(sizeof(Get) <= sizeof TweenedValue::getData && std::is_trivially_copyable_v<Get>, "Capture at most two words");
    static_assert(sizeof(Set) <= sizeof TweenedValue::setData && std::is_trivially_copyable_v<Set>, "Capture at most two words");
    TweenedValue value;
    new (value.getData) Get(get);
    new (value.setData) Set(set);
    value.get = [](const void* data) { return ToFloats((*static_cast<const Get*>(data))()); };
    value.set = [](const void* data, const Vector4& floats) { (*static_cast<const Set*>(data))(FromFloats<T>(floats)); };
    return value;
}

template<class Get, class Set>
Tween TweenValue(Object& target, Get get, Set set, std::decay_t<std::invoke_result_t<Get>> to, float seconds)
{
    return StartTween(target, MakeTweenedValue(get, set), ToFloats(to), seconds);
}

// So that a task can wait for its end, however it ends.
struct TweenEnd : Wait
{
    explicit TweenEnd(Tween t) : tween(t) {}
    void await_suspend(TaskFrame task)
    {
        TaskScheduler::WaitUntil(task, [](void* self) { return !static_cast<TweenEnd*>(self)->tween.IsRunning(); }, this);
    }
    Tween tween;
};

inline TweenEnd operator co_await(Tween tween)
{
    return TweenEnd(tween);
}
