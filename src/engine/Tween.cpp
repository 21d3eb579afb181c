/*
 * Moves values over time. StartTween fills a State and hands out a Tween, a slot and a turn,
 * through which the caller sets delay, loops and handlers. RunTweens advances the running ones
 * once a frame: MoveTo works out the loop and the place in it, then either sets the value or, for
 * a sequence, lets MoveParts call MoveTo for its parts. Setters and handlers may kill tweens, even
 * the one being moved, so the code asks Find again after calling them.
 */
#include "engine/Tween.h"
#include "engine/Describe.h"
#include "engine/Log.h"
#include "engine/Time.h"
#include <deque>

namespace
{
struct Part                          // of a sequence
{
    Tween tween;
    float begin;                     // seconds from the start of a loop
    // Includes the part's delay and all its loops, as they were when it joined.
    float length;
    // Keeps a finished part from being set again, and its onEnd from being called again, until the
    // sequence goes back over it.
    bool ended = false;
};

struct State
{
    // Starts at 1, since a handle with turn 0 is no tween. Free raises it, which makes the old
    // handles invalid.
    uint32_t turn = 1;
    bool alive = false;
    bool isPart = false;             // a sequence moves it
    bool begun = false;              // the delay is over
    bool unscaled = false, relative = false;
    Ease ease = Ease::Linear;
    LoopKind loopKind = LoopKind::Restart;
    TweenPath path = TweenPath::Straight;
    int swings = 0;
    int loops = 1;                   // -1: for ever
    int loopsDone = 0;
    int madeIn = 0;                  // frame
    float delay = 0, length = 0;     // seconds; length of one loop
    double time = 0;                 // seconds since its start, the delay included
    Ref<Object> target, owner;
    TweenedValue value{};
    Vector4 from, to;
    Handler<> onLoop, onEnd;

    bool isSequence = false;
    std::vector<Part> parts;
    float lastBegin = 0;             // of the part that was added last
    // MoveParts compares the new time with this one to see which way it goes.
    float partsTime = 0;             // where in the loop its parts stand
};

struct Tweens
{
    std::deque<State> states;        // their places never move
    std::vector<uint32_t> freeSlots;
    std::vector<Tween> running;      // in the order in which they were made: the latest has the last word
};

// Never destroyed: static objects may hold tweens.
Tweens& tweens = *new Tweens;

// Null for an empty handle, for a tween that is over and for one whose slot has been given to
// another. The pointer itself stays readable after a Free, but then shows a blank or a new state.
State* Find(Tween tween)
{
    if (tween.Turn() == 0)
        return nullptr;
    State& state = tweens.states[tween.Slot()];
    return state.alive && state.turn == tween.Turn() ? &state : nullptr;
}

// Reuses a free slot or adds one, and puts the tween at the end of the running list. A negative
// length becomes 0. The slot is already blank, because Free has reset it.
Tween Make(float length)
{
    uint32_t slot;
    if (tweens.freeSlots.empty())
    {
        slot = uint32_t(tweens.states.size());
        tweens.states.emplace_back();
    }
    else
    {
        slot = tweens.freeSlots.back();
        tweens.freeSlots.pop_back();
    }
    State& state = tweens.states[slot];
    state.alive = true;
    state.length = std::max(length, 0.0f);
    state.madeIn = Time::FrameCount();
    tweens.running.emplace_back(slot, state.turn);
    return tweens.running.back();
}

// Ends a tween without calling its onEnd. The entry in the running list stays until RunTweens
// clears up, so a loop over that list is not disturbed.
void Free(Tween tween)
{
    State* state = Find(tween);
    if (!state)
        return;
    // Taken out first, because the reset below empties the state, and the parts still have to be
    // freed. Of the old state only the turn survives, one higher.
    const std::vector<Part> parts = std::move(state->parts);
    const uint32_t turn = state->turn;
    *state = State{.turn = turn + 1};
    tweens.freeSlots.push_back(tween.Slot());
    for (const Part& part : parts)
        Free(part.tween);
}

// By value: a handler may kill its own tween, and that resets the state in which the original is
// kept.
void Call(Handler<> handler)
{
    if (handler && !BelongsToDestroyedObject(handler.Target()))
        handler();
}

void Begin(State& state)
{
    state.begun = true;
    if (state.isSequence)
        return;
    // Read when the delay is over and not when the tween is made, so it starts from wherever the
    // value stands by then. All loops share this start.
    state.from = state.value.get(state.value.getData);
    // The target becomes the start plus the DeltaAngle between the two, so ValueAt can go there in
    // a straight line. Relative has no effect on this path.
    if (state.path == TweenPath::Angles)
        for (int i = 0; i < 3; ++i)
            state.to[i] = state.from[i] + DeltaAngle(state.from[i], state.to[i]);
    else if (state.relative)
        state.to += state.from;
}

// How far a punch or a shake has swung out, -1 to 1; each number of a shake moves by itself.
float Swing(const State& state, float t, int number)
{
    const float left = 1 - t;
    // Swings counts half waves. With 4 of them, at t = 0.125 the sine is at its peak of 1 and the
    // answer is 0.875.
    if (state.path == TweenPath::Punch)
        return std::sin(t * Pi * float(state.swings)) * left;
    // The second argument makes the numbers of one tween differ. Shakes made in the same frame
    // with the same swings move alike.
    return (SmoothNoise(t * float(state.swings), float(state.madeIn % 1000) + 17.3f * float(number)) * 2 - 1) * 2 * left;
}

Vector4 ValueAt(const State& state, int loop, float t)
{
    // Here the target is how far to swing, not where to go; at t = 1 the value is back exactly at
    // its start. Ease and loop kind play no part.
    if (state.path == TweenPath::Punch || state.path == TweenPath::Shake)
    {
        Vector4 value = state.from;
        for (int i = 0; i < 4 && t < 1; ++i)
            value[i] += state.to[i] * Swing(state, t, i);
        return value;
    }
    // Turned round before easing, so the way back retraces the way there.
    if (state.loopKind == LoopKind::Yoyo && loop % 2 == 1)
        t = 1 - t;
    const float eased = ApplyEase(state.ease, t);
    // Each loop goes on where the last one stopped: from 0 to 10, halfway through loop 2 (the
    // third), a linear tween is at 25.
    if (state.loopKind == LoopKind::Increment)
        return state.from + (state.to - state.from) * (float(loop) + eased);
    return eased == 1 ? state.to : state.from + (state.to - state.from) * eased;   // exactly there at the end
}

bool MoveTo(Tween tween, double time);

// Sequences are played forwards; one that yoyos or starts again takes its parts back in reverse order.
bool MoveParts(Tween sequence, float time)
{
    State& state = *Find(sequence);
    const bool back = time < std::exchange(state.partsTime, time);
    for (size_t n = 0; n < state.parts.size(); ++n)
    {
        // On the way back the earliest part comes last, so where several parts move the same
        // value, the start of the first one remains.
        Part& part = state.parts[back ? state.parts.size() - 1 - n : n];
        const State* moved = Find(part.tween);
        // Forwards, parts that have ended or have not been reached are left alone. Backwards, it
        // is those that never began and those that still lie wholly before the new time: a part
        // from 1 to 3 stays untouched at 3.5 and is moved at 2.5.
        if (!moved || (back ? !moved->begun || time > part.begin + part.length : part.ended || time < part.begin))
            continue;
        const bool ends = !back && time >= part.begin + part.length;
        part.ended = ends;
        const Handler<> onEnd = moved->onEnd;
        // Going back to 0, a part that begins at 1 is sent to -1, which MoveTo shows as its start
        // value.
        MoveTo(part.tween, ends ? part.length : std::min(time - part.begin, part.length));
        // The sequence is asked first: if it has been killed, its list of parts is gone and part
        // must not be read. A finished part is not freed, since a later loop may play it again.
        if (Find(sequence) && ends && Find(part.tween))
            Call(onEnd);
        if (!Find(sequence))
            return false;
    }
    return true;
}

// False when every target is gone.
bool HasTarget(const State& state)
{
    if (state.owner.IsGone() || state.target.IsGone())
        return false;
    const auto isAlive = [](const Part& part)
    {
        const State* moved = Find(part.tween);
        return moved && HasTarget(*moved);
    };
    // A sequence lives as long as one of its parts has a target; one without parts, which only
    // waits, lives on as well.
    return state.parts.empty() || std::ranges::any_of(state.parts, isAlive);
}

// Shows the tween as it is at that time. False when it has ended meanwhile, by a handler or with its target.
bool MoveTo(Tween tween, double time)
{
    State& state = *Find(tween);
    if (!HasTarget(state))
    {
        Free(tween);
        return false;
    }
    state.time = time;
    double t = time - state.delay;
    // Still in the delay: the time is noted, but the value is neither read nor set.
    if (t < 0 && !state.begun)
        return true;
    if (!state.begun)
        Begin(state);
    const bool isBefore = t < 0;                      // a sequence took it back
    t = std::max(t, 0.0);
    const bool ended = !isBefore && state.loops >= 0 && t >= double(state.length) * state.loops;
    // With length 2 and 3 loops, t = 5 is loop 2 at 1. At t = 6 it has ended and stays in loop 2
    // at 2, instead of showing the start of a loop 3. Without a length there is nothing to divide
    // by, so the loops counted so far are used.
    const int loop = ended ? state.loops - 1 : state.length > 0 ? int(t / state.length) : state.loopsDone;
    const float inLoop = ended ? state.length : float(t - double(loop) * state.length);
    if (state.isSequence)
    {
        const bool backwards = state.loopKind == LoopKind::Yoyo && loop % 2 == 1;
        // A frame that passes the end of a loop first brings the parts to that end, so that they
        // reach their last values and call onEnd. If the loop starts again, they are then taken
        // back to 0. From 1.9 to 0.1 in a loop of 2, the parts go to 2, to 0 and to 0.1.
        if (loop > state.loopsDone && !MoveParts(tween, backwards || state.loopKind != LoopKind::Yoyo ? state.length : 0))
            return false;
        if (loop > state.loopsDone && state.loopKind != LoopKind::Yoyo && !MoveParts(tween, 0))
            return false;
        if (!MoveParts(tween, backwards ? state.length - inLoop : inLoop))
            return false;
    }
    else
        state.value.set(state.value.setData, ValueAt(state, loop, state.length > 0 ? inLoop / state.length : isBefore ? 0 : 1));
    // An endless tween without length counts one loop each time it is moved.
    const int done = ended ? state.loops : isBefore ? 0 : state.length > 0 ? loop : state.loopsDone + 1;
    if (!Find(tween))
        return false;
    // Lowered when a sequence took the tween back, so that onLoop is called again on the next way
    // forward.
    state.loopsDone = std::min(state.loopsDone, done);
    // One call for each loop passed, the last one included, even if a single frame passed several.
    // Find comes first because the handler may kill the tween.
    while (Find(tween) && state.loopsDone < done)
    {
        ++state.loopsDone;
        Call(state.onLoop);
    }
    return Find(tween) != nullptr;
}

bool IsOver(const State& state)
{
    return state.loops >= 0 && state.time >= state.delay + double(state.length) * state.loops;
}

void End(Tween tween)
{
    // The tween is freed before the handler runs, so it no longer counts as running there. The
    // handler has to be copied out, as Free wipes it. The tween must be alive on entry.
    const Handler<> onEnd = Find(tween)->onEnd;
    Free(tween);
    Call(onEnd);
}

void Advance(Tween tween)
{
    State* state = Find(tween);
    if (!state || state->isPart)
        return;
    float step = state->unscaled ? Time::UnscaledDelta() : Time::Delta();
    // In the frame that made it, a tween without delay only shows its start.
    if (state->madeIn == Time::FrameCount())
        step = 0;
    else if (state->time == 0)
        step = std::min(step, 1 / 30.0f);   // the frame that built the screen took long, and its animation must still be seen
    if (MoveTo(tween, state->time + step) && IsOver(*state))
        End(tween);
}

// The tween is passed by value, because a handler may start others and so make the running list
// move in memory. An exception ends this tween alone; the rest of the frame goes on.
template<class Act>
void Guarded(Tween tween, Act act)
{
    try
    {
        act(tween);
    }
    catch (const std::exception& error)
    {
        LogError(std::string("Exception in tween: ") + error.what());
        Free(tween);
    }
}
}

void RunTweens()
{
    for (size_t i = 0, count = tweens.running.size(); i < count; ++i)   // who joins now begins in the next frame
        Guarded(tweens.running[i], Advance);
    // Cleared only after the loop, so the indices above stay right whatever the handlers kill.
    // Parts leave too, since from now on their sequence moves them.
    std::erase_if(tweens.running, [](Tween tween) { return !Find(tween) || Find(tween)->isPart; });
}

// Handles

Tween Tween::Ease(::Ease ease)
{
    // As with the other setters here, a handle whose tween is over is ignored.
    if (State* state = Find(*this))
        state->ease = ease;
    return *this;
}

Tween Tween::Delay(float seconds)
{
    if (State* state = Find(*this))
        state->delay = seconds;
    return *this;
}

Tween Tween::Loops(int count, LoopKind kind)
{
    if (State* state = Find(*this))
    {
        state->loops = count;
        state->loopKind = kind;
    }
    return *this;
}

Tween Tween::Unscaled()
{
    if (State* state = Find(*this))
        state->unscaled = true;
    return *this;
}

Tween Tween::Relative()
{
    if (State* state = Find(*this))
        state->relative = true;
    return *this;
}

Tween Tween::BelongsTo(Object& owner)
{
    if (State* state = Find(*this))
        state->owner = owner;
    return *this;
}

Tween Tween::OnLoop(Handler<> handler)
{
    if (State* state = Find(*this))
        state->onLoop = handler;
    return *this;
}

Tween Tween::OnEnd(Handler<> handler)
{
    if (State* state = Find(*this))
        state->onEnd = handler;
    return *this;
}

bool Tween::IsRunning() const
{
    return Find(*this) != nullptr;
}

void Tween::Kill()
{
    Free(*this);
}

void Tween::Complete()
{
    const State* state = Find(*this);
    if (!state)
        return;
    // An endless tween is given an end, that of its current loop; MoveTo and IsOver then treat it
    // like any other.
    const int loops = state->loops >= 0 ? state->loops : state->loopsDone + 1;
    Loops(loops, state->loopKind);
    Guarded(*this, [&](Tween tween)
    {
        // Runs through the handlers as usual: onLoop for each loop still open, then onEnd. A delay
        // not yet over is skipped.
        if (MoveTo(tween, state->delay + double(state->length) * loops))
            End(tween);
    });
}

TweenSequence::TweenSequence() : Tween(Make(0))
{
    Find(*this)->isSequence = true;
}

TweenSequence& TweenSequence::Append(Tween tween)
{
    // The part begins where the sequence ends so far, while Join alone begins together with the
    // part added last. Append A of 1 s, Join B of 2 s and Append C of 1 s put A and B at 0 and C
    // at 2, 3 s in all.
    if (State* state = Find(*this))
        state->lastBegin = state->length;
    return Join(tween);
}

TweenSequence& TweenSequence::Join(Tween tween)
{
    State* state = Find(*this);
    State* part = Find(tween);
    if (!state || !part)
        return *this;
    // An endless part has no length, so the sequence could not have one either.
    if (part->loops < 0)
        throw std::logic_error("A tween that goes on for ever cannot be part of a sequence");
    part->isPart = true;
    // Worked out once, here: a delay or loop count given to the part later does not change its
    // place or the length of the sequence.
    const float length = part->delay + part->length * float(part->loops);
    state->parts.push_back({tween, state->lastBegin, length});
    state->length = std::max(state->length, state->lastBegin + length);
    return *this;
}

TweenSequence& TweenSequence::Wait(float seconds)
{
    // Only a later Append begins after the pause; a Join still begins with the part added last.
    if (State* state = Find(*this))
        state->length += seconds;
    return *this;
}

template<class Act>
static void ForTweensOf(const Object& target, Act act)
{
    // The size is asked anew each time, because completing a tween may call handlers that start
    // others.
    for (size_t i = 0; i < tweens.running.size(); ++i)
    {
        const State* state = Find(tweens.running[i]);
        // Parts that have left the running list are reached through their sequence. That list is
        // copied, since act may end up freeing the sequence.
        if (state && (state->target == &target || state->owner == &target))
            act(tweens.running[i]);
        else if (state && state->isSequence)
            for (const Part& part : std::vector(state->parts))
                if (const State* moved = Find(part.tween); moved && (moved->target == &target || moved->owner == &target))
                    act(part.tween);
    }
}

void KillTweens(const Object& target)
{
    ForTweensOf(target, [](Tween tween) { tween.Kill(); });
}

void CompleteTweens(const Object& target)
{
    ForTweensOf(target, [](Tween tween) { tween.Complete(); });
}

// What can move

Tween StartTween(Object& target, const TweenedValue& value, const Vector4& to, float seconds, TweenPath path, int swings)
{
    const Tween tween = Make(seconds);
    State& state = *Find(tween);
    state.target = target;
    state.value = value;
    state.to = to;
    state.path = path;
    state.swings = swings;
    return tween;
}

static TweenedValue LocalPosition(SceneObject& object)
{
    // Keeps a bare pointer to the transform. StartTween sets the object as target as well, and
    // MoveTo asks whether that is gone before it reads or sets the value.
    return MakeTweenedValue([t = &object.transform()] { return t->localPosition(); },
                            [t = &object.transform()](Vector3 position) { t->SetLocalPosition(position); });
}

static TweenedValue LocalScale(SceneObject& object)
{
    return MakeTweenedValue([t = &object.transform()] { return t->localScale(); },
                            [t = &object.transform()](Vector3 scale) { t->SetLocalScale(scale); });
}

static TweenedValue LocalAngles(SceneObject& object)
{
    return MakeTweenedValue([t = &object.transform()] { return EulerAngles(t->localRotation()); },
                            [t = &object.transform()](Vector3 degrees) { t->SetLocalRotation(Euler(degrees)); });
}

Tween TweenLocalPosition(TweenedObject target, Vector3 to, float seconds)
{
    return StartTween(target.object, LocalPosition(target.object), ToFloats(to), seconds);
}

Tween TweenScale(TweenedObject target, Vector3 to, float seconds)
{
    return StartTween(target.object, LocalScale(target.object), ToFloats(to), seconds);
}

Tween TweenScale(TweenedObject target, float to, float seconds)
{
    return TweenScale(target, Vector3(to), seconds);
}

Tween TweenRotation(TweenedObject target, Vector3 to, float seconds)
{
    return StartTween(target.object, LocalAngles(target.object), ToFloats(to), seconds, TweenPath::Angles);
}

Tween TweenTurn(TweenedObject target, Vector3 by, float seconds)
{
    // The degrees are added to the start, so 720 about an axis is two full turns; TweenRotation
    // covers only the difference between two angles.
    return StartTween(target.object, LocalAngles(target.object), ToFloats(by), seconds).Relative();
}

Tween TweenPunchPosition(TweenedObject target, Vector3 by, float seconds, int swings)
{
    return StartTween(target.object, LocalPosition(target.object), ToFloats(by), seconds, TweenPath::Punch, swings);
}

Tween TweenPunchScale(TweenedObject target, Vector3 by, float seconds, int swings)
{
    return StartTween(target.object, LocalScale(target.object), ToFloats(by), seconds, TweenPath::Punch, swings);
}

Tween TweenPunchRotation(TweenedObject target, Vector3 by, float seconds, int swings)
{
    return StartTween(target.object, LocalAngles(target.object), ToFloats(by), seconds, TweenPath::Punch, swings);
}

Tween TweenShakeRotation(TweenedObject target, Vector3 strength, float seconds, int swings)
{
    return StartTween(target.object, LocalAngles(target.object), ToFloats(strength), seconds, TweenPath::Shake, swings);
}

// Eases: each family is written once, as the way in.

static float BounceOut(float t)
{
    // The pieces are parabolas that meet at 1, since 7.5625 is 2.75 squared: the first ends at
    // 7.5625 / 2.75² = 1, the second at 0.25 + 0.75. The last limit of 2 covers the rest of the
    // range.
    constexpr float strength = 7.5625f, width = 2.75f;
    const struct { float until, middle, height; } bounces[] = {
        {1 / width, 0, 0}, {2 / width, 1.5f / width, 0.75f}, {2.5f / width, 2.25f / width, 0.9375f}, {2, 2.625f / width, 0.984375f}};
    for (const auto& bounce : bounces)
        if (t < bounce.until)
            return strength * Square(t - bounce.middle) + bounce.height;
    return 1;
}

static float EaseIn(Ease family, float t)
{
    switch (family)
    {
    case Ease::InSine: return 1 - std::cos(t * Pi / 2);
    case Ease::InQuad: return t * t;
    case Ease::InCubic: return t * t * t;
    case Ease::InQuart: return t * t * t * t;
    case Ease::InQuint: return t * t * t * t * t;
    case Ease::InExpo: return std::pow(2.0f, 10 * (t - 1));
    case Ease::InCirc: return 1 - std::sqrt(1 - t * t);
    case Ease::InBack: return t * t * (2.70158f * t - 1.70158f);                                     // 10 % beyond
    case Ease::InElastic: return -std::pow(2.0f, 10 * (t - 1)) * std::sin((t - 1.075f) * 2 * Pi / 0.3f);
    case Ease::InBounce: return 1 - BounceOut(1 - t);
    default: return t;
    }
}

float ApplyEase(Ease ease, float t)
{
    // Both ends are answered here because not every family hits them: InExpo would give about
    // 0.001 at 0.
    if (t <= 0 || t >= 1 || ease == Ease::Linear)
        return Clamp01(t);
    // Relies on the order of the enum. If OutQuad is 5, index is 4, the family is 4 / 3 * 3 + 1 =
    // 4, InQuad, and 4 % 3 = 1 selects the way out: at t = 0.5 that is 1 - 0.25 = 0.75.
    const int index = int(ease) - 1;                  // each family stands as in, out, in and out
    const Ease family = Ease(index / 3 * 3 + 1);
    switch (index % 3)
    {
    case 0: return EaseIn(family, t);
    case 1: return 1 - EaseIn(family, 1 - t);
    // Two halves at double speed and half height, the second one mirrored: InOutQuad at 0.25 is
    // 0.5² / 2 = 0.125.
    default: return t < 0.5f ? EaseIn(family, 2 * t) / 2 : 1 - EaseIn(family, 2 - 2 * t) / 2;
    }
}

DESCRIBE_ENUM(Ease, Linear, InSine, OutSine, InOutSine, InQuad, OutQuad, InOutQuad, InCubic, OutCubic, InOutCubic, InQuart, OutQuart,
              InOutQuart, InQuint, OutQuint, InOutQuint, InExpo, OutExpo, InOutExpo, InCirc, OutCirc, InOutCirc, InBack, OutBack,
              InOutBack, InElastic, OutElastic, InOutElastic, InBounce, OutBounce, InOutBounce);
