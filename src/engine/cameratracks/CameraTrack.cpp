/*
 * Plays camera keys back as smooth shots. Play resets the clock, LateUpdate moves it on by the
 * game's delta, and SetTime clamps it and has Show sample the track and pose the camera. Reaching
 * the end, Stop and being disabled all lead through the same Stop, which raises its signal only if
 * the track was playing.
 */
#include "engine/cameratracks/CameraTrack.h"
#include "engine/AnimationCurve.h"
#include "engine/Template.h"
#include "engine/Time.h"
#include "engine/render/Camera.h"

DESCRIBE(CameraKey, FIELD(time), FIELD(position), FIELD(lookAt), FIELD(fieldOfView));
DESCRIBE_ENUM(TrackWrap, None, Hold, Loop);
DESCRIBE(CameraTrack, FIELD(keys), FIELD(wrap));
DESCRIBE(CameraTrackPlayer, FIELD(track), FIELD(camera), FIELD(target));
TEMPLATE_COMPONENT(CameraTrackPlayer);

// Through the neighbours of key i, as far as they belong to its shot.
template<class T>
static T SlopeAt(const std::vector<CameraKey>& keys, size_t i, T CameraKey::*value)
{
    // A neighbour at the same time lies across a cut and is left out, so the slope there comes
    // from one side only. A key alone in its shot gets zero.
    const size_t before = i > 0 && keys[i - 1].time < keys[i].time ? i - 1 : i;
    const size_t after = i + 1 < keys.size() && keys[i + 1].time > keys[i].time ? i + 1 : i;
    return before == after ? T{} : (keys[after].*value - keys[before].*value) / (keys[after].time - keys[before].time);
}

CameraKey CameraTrack::At(float time) const
{
    if (keys.empty())
        return {};
    // Finds the first key later than the time, so a cut shows its new shot at once: with keys at
    // 0, 2, 2, 5 and time 2 it goes from the third to the fourth. The length below is therefore
    // above zero.
    const auto next = std::ranges::upper_bound(keys, time, {}, &CameraKey::time);
    if (next == keys.begin())
        return keys.front();
    if (next == keys.end())
        return keys.back();
    const size_t to = size_t(next - keys.begin()), from = to - 1;
    const float length = keys[to].time - keys[from].time;
    const float t = (time - keys[from].time) / length;
    const auto between = [&](auto value)
    {
        // Slopes are per second, but t runs from 0 to 1 over the whole stretch, hence the factor.
        return Hermite(keys[from].*value, SlopeAt(keys, from, value) * length,
                       keys[to].*value, SlopeAt(keys, to, value) * length, t);
    };
    return {time, between(&CameraKey::position), between(&CameraKey::lookAt), between(&CameraKey::fieldOfView)};
}

bool CameraTrackPlayer::Play()
{
    if (!track || track->keys.empty())
        return false;
    m_time = 0;
    m_playing = true;
    m_done = false;
    Show();
    started.Raise();
    return true;
}

void CameraTrackPlayer::Stop()
{
    if (!m_playing)
        return;
    // Cleared before the signal, so that a handler can call Play again and have it last.
    m_playing = false;
    stopped.Raise();
}

bool CameraTrackPlayer::IsDone() const
{
    return m_done;
}

void CameraTrackPlayer::SetTime(float time)
{
    m_time = std::clamp(time, 0.0f, Duration());
    Show();
}

void CameraTrackPlayer::LateUpdate()
{
    if (!m_playing || !track)
        return;
    const float time = m_time + Time::Delta(), duration = Duration();
    if (track->wrap == TrackWrap::Loop && duration > 0)
        return SetTime(Repeat(time, duration));
    SetTime(time);
    if (time < duration)
        return;
    // Set before Stop, so that handlers of stopped can tell the end from an early stop.
    m_done = true;
    if (track->wrap != TrackWrap::Hold)
        Stop();
}

void CameraTrackPlayer::OnDisable()
{
    Stop();
}

void CameraTrackPlayer::Show()
{
    Camera* moved = camera ? camera.get() : Camera::Main();
    if (!moved || !track)
        return;
    const CameraKey key = track->At(m_time);
    const auto toWorld = [this](Vector3 point) { return target ? target->transform().PointToWorld(point) : point; };
    const Vector3 position = toWorld(key.position);
    moved->transform().SetPose(position, LookRotation(toWorld(key.lookAt) - position));
    moved->fieldOfView = key.fieldOfView;
}
