/*
 * Moves numbers of widgets along keyed tracks. Play picks a clip by name and shows its first
 * moment at once; from then on Update adds the frame's time to m_time, Show writes the tracks'
 * values into their targets through the table of properties, and CallEvents hands out the events
 * that the step passed over. The player counts as playing while m_playing, an index in clips, is
 * not negative. Handlers run after the frame's values are set, since they may start another clip
 * or destroy the player.
 */
#include "engine/ui/ClipPlayer.h"
#include "engine/Log.h"
#include "engine/Time.h"
#include "engine/ui/Image.h"

DESCRIBE(ClipKey, FIELD(time), FIELD(value), FIELD(ease));
DESCRIBE(ClipTrack, FIELD(target), FIELD(property), FIELD(keys));
DESCRIBE(ClipEvent, FIELD(time), FIELD(call));
DESCRIBE(Clip, FIELD(name), FIELD(length), FIELD(loop), FIELD(tracks), FIELD(events));
DESCRIBE(ClipPlayer, BASE(Component), FIELD(clips), FIELD(playOnEnable), FIELD(speed), FIELD(unscaled));

namespace
{
void SetScale(SceneObject& object, int axis, float value)
{
    Vector3 scale = object.transform().localScale();
    scale[axis] = value;
    object.transform().SetLocalScale(scale);
}

void SetPlace(SceneObject& object, int axis, float value)
{
    Vector2 position = RectOf(object).anchoredPosition();
    position[axis] = value;
    RectOf(object).SetAnchoredPosition(position);
}

void SetSize(SceneObject& object, int axis, float value)
{
    Vector2 size = RectOf(object).sizeDelta();
    size[axis] = value;
    RectOf(object).SetSizeDelta(size);
}

// A group fades its whole subtree, so it goes before the object's own graphic. With neither,
// nothing happens and nothing is logged.
void SetAlpha(SceneObject& object, float alpha)            // of the group, where there is one
{
    if (CanvasGroup* group = object.Get<CanvasGroup>())
        group->alpha = alpha;
    else if (Graphic* graphic = object.Get<Graphic>())
        graphic->SetAlpha(alpha);
}

void SetFill(SceneObject& object, float fill)
{
    if (Image* image = object.Get<Image>())
        image->SetFillAmount(fill);
}

constexpr struct { std::string_view name; void (*set)(SceneObject& object, float value); } properties[] = {
    {"x", [](SceneObject& object, float value) { SetPlace(object, 0, value); }},
    {"y", [](SceneObject& object, float value) { SetPlace(object, 1, value); }},
    {"scale", [](SceneObject& object, float value) { object.transform().SetLocalScale(Vector3(value)); }},
    {"scaleX", [](SceneObject& object, float value) { SetScale(object, 0, value); }},
    {"scaleY", [](SceneObject& object, float value) { SetScale(object, 1, value); }},
    {"rotation", [](SceneObject& object, float value) { object.transform().SetLocalRotation(Euler(0, 0, value)); }},
    {"width", [](SceneObject& object, float value) { SetSize(object, 0, value); }},
    {"height", [](SceneObject& object, float value) { SetSize(object, 1, value); }},
    {"alpha", SetAlpha},
    {"fill", SetFill},
    {"active", [](SceneObject& object, float value) { object.SetActive(value >= 0.5f); }},
};

// A given length wins. Otherwise the latest last key counts: tracks that end at 0.2 and 0.5 give
// 0.5. Events do not lengthen a clip.
float LengthOf(const Clip& clip)
{
    float length = clip.length;
    for (const ClipTrack& track : clip.tracks)
        if (clip.length <= 0 && !track.keys.empty())
            length = std::max(length, track.keys.back().time);
    return length;
}
}

float ClipTrack::ValueAt(float time) const
{
    // The first key later than the time, which needs keys sorted by time. Of two keys at the same
    // moment the second wins, and the division below never meets a zero gap. Keys (0, 0) and (0.2,
    // 1) give t = 0.5 at 0.1.
    const auto next = std::ranges::upper_bound(keys, time, {}, &ClipKey::time);
    if (next == keys.end())
        return keys.empty() ? 0 : keys.back().value;
    if (next == keys.begin())
        return next->value;
    const ClipKey& before = *std::prev(next);
    const float t = (time - before.time) / (next->time - before.time);
    return LerpUnclamped(before.value, next->value, ApplyEase(next->ease, t));
}

const Clip* ClipPlayer::Find(std::string_view name) const
{
    const auto found = std::ranges::find(clips, name, &Clip::name);
    if (found != clips.end())
        return &*found;
    LogOnce(LogLevel::Warning, fmt::format("The clip player of '{}' has no clip '{}'", object().name, name));
    return nullptr;
}

std::string_view ClipPlayer::Playing() const
{
    return IsPlaying() ? std::string_view(clips[size_t(m_playing)].name) : std::string_view();
}

void ClipPlayer::OnEnable()
{
    if (!playOnEnable.empty())
        Play(playOnEnable);
}

bool ClipPlayer::Play(std::string_view name)
{
    const Clip* clip = Find(name);
    // An unknown name leaves the clip that is playing alone.
    if (!clip)
        return false;
    m_playing = int(clip - clips.data());
    // With startAt 0.25 a clip of 0.4 s begins at 0.1, and its events before that are not called
    // in the first round.
    m_time = startAt * LengthOf(*clip);
    Show(*clip, m_time);
    return true;
}

void ClipPlayer::Stop()
{
    m_playing = -1;
}

void ClipPlayer::Sample(std::string_view name, float time)
{
    // Comes before the search, so even an unknown name ends what was playing.
    Stop();
    if (const Clip* clip = Find(name))
        Show(*clip, time);
}

void ClipPlayer::Show(const Clip& clip, float time)
{
    for (const ClipTrack& track : clip.tracks)
    {
        SceneObject* target = track.target.empty() ? &object() : object().Find(track.target);
        const auto property = std::ranges::find(properties, track.property, &std::remove_cvref_t<decltype(properties[0])>::name);
        if (target && property != std::end(properties))
            property->set(*target, track.ValueAt(time));
        else
            LogOnce(LogLevel::Warning, fmt::format("Clip '{}' of '{}' has no target '{}' with '{}'", clip.name, object().name, track.target, track.property));
    }
}

void ClipPlayer::CallEvents(const Clip& clip, float from, float to)
{
    // A copy, because a handler may change the clips or destroy the player while the loop runs.
    for (const ClipEvent& event : std::vector(clip.events))
    {
        // The end is exclusive, so an event exactly between two frames is called once, by the
        // later one.
        if (event.time < from || event.time >= to || BelongsToDestroyedObject(this))
            continue;
        if (happened.HasSubscribers())
            happened.Raise(event.call);
        else
            LayoutHandler{event.call}.Invoke(object());
    }
}

void ClipPlayer::Update()
{
    if (!IsPlaying())
        return;
    const int playing = m_playing;
    const Clip& clip = clips[size_t(playing)];
    const float length = LengthOf(clip), from = m_time;
    m_time += (unscaled ? Time::UnscaledDelta() : Time::Delta()) * speed;
    const bool isOver = m_time >= length;
    const float to = m_time;
    // A loop of 0.4 s at 0.35 that moves on by 0.1 reaches 0.45 and wraps to 0.05. Length 0 is
    // kept out, as fmod would give NaN.
    if (isOver && clip.loop && length > 0)
        m_time = std::fmod(m_time, length);
    Show(clip, isOver && !clip.loop ? length : m_time);
    // Before the events and ended, so that a handler can call Play without being stopped again
    // here.
    if (isOver && !clip.loop)
        Stop();
    // The huge end also catches events at or after the clip's length.
    CallEvents(clip, from, isOver && !clip.loop ? 1e30f : to);
    if (BelongsToDestroyedObject(this) || !isOver)
        return;
    // The events of the new round up to the wrapped time, 0 to 0.05 in the example above.
    if (clip.loop)
        CallEvents(clip, 0, m_time);
    else
        ended.Raise();
}
