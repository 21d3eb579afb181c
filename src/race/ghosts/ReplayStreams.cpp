/*
 * Reduces dense samples to few keys and rebuilds the values between them. While earlier keys
 * foretell the new samples closely enough, WriteValue only moves an open last key onward;
 * otherwise it closes that key and adds another. ReadValue finds the keys around a time and mixes
 * them by the kind stored in the earlier one. All of this rests on key times that strictly rise,
 * which WriteValue and Deserialize both enforce.
 */
#include "race/ghosts/ReplayStreams.h"
#include <cfloat>
#include <span>

// What differs between the kinds of values

float QuatDiffSqrMagnitude(Quaternion a, Quaternion b)
{
    return Square(a.x - b.x) + Square(a.y - b.y) + Square(a.z - b.z) + Square(a.w - b.w);
}

namespace
{
// The comparison is strict, so an epsilon of 0 makes every accepted sample a key. Quaternions are
// compared by their four numbers: 0.02 there is a turn of about 0.04 radians, a little over 2
// degrees.
template<class T>
bool IsWithin(T a, T b, float epsilon)
{
    if constexpr (std::is_same_v<T, float>)
        return std::abs(a - b) < epsilon;
    else if constexpr (std::is_same_v<T, Quaternion>)
        return QuatDiffSqrMagnitude(a, b) < Square(epsilon);
    else
        return Dot(a - b, a - b) < Square(epsilon);
}

template<bool AsAngle, class T>
T Between(T from, T to, float t)                       // never beyond either
{
    if constexpr (std::is_same_v<T, Quaternion>)
        return Slerp(from, to, t);
    else if constexpr (AsAngle && std::is_same_v<T, Vector3>)
        return {LerpAngle(from.x, to.x, t), LerpAngle(from.y, to.y, t), LerpAngle(from.z, to.z, t)};
    else if constexpr (AsAngle)
        return LerpAngle(from, to, t);
    else
        return Lerp(from, to, t);
}

template<class T>
auto NumbersOf(T& value)                               // in the stored order
{
    if constexpr (std::is_same_v<T, float>)
        return std::array{&value};
    else if constexpr (std::is_same_v<T, Vector2>)
        return std::array{&value.x, &value.y};
    else if constexpr (std::is_same_v<T, Vector3>)
        return std::array{&value.x, &value.y, &value.z};
    else
        return std::array{&value.x, &value.y, &value.z, &value.w};
}

// These numbers go into transforms and rigid bodies, and may come from another player.
float ReadSaneFloat(ByteReader& reader)
{
    constexpr float largest = 1e7f;
    const float number = reader.Read<float>();
    // Written as a negation so that NaN, which fails every comparison, is refused too.
    if (!(std::abs(number) <= largest))
        throw DamagedBytes("A key has a number that no run can have");
    return number;
}
}

// Keys

// Each key has its Lagrange weight. They are mixed in one after the other, which works for rotations too.
template<class T, bool IsAngle>
template<bool AsAngle>
T BaseReplayStream<T, IsAngle>::Through(size_t last, size_t count, float time) const
{
    const std::span<const KeyFrame> keys = std::span(m_data).subspan(last + 1 - count, count);
    // For keys at 0, 1 and 2 seconds read at 1.5, the weights are -0.125, 0.75 and 0.375. The last
    // key's share is 0.375, which leaves a rest of 0.625, so the middle key's is 0.75 / 0.625 =
    // 1.2, and Between stops at that key. A rest of zero gives no finite share, and 1 is taken
    // instead.
    std::array<float, 4> shares{};
    float rest = 1;                                    // the weight of a key and all before it
    for (size_t i = count - 1; i > 0; --i)
    {
        float weight = 1;
        for (const KeyFrame& other : keys)
            if (&other != &keys[i])
                weight *= (time - other.time) / (keys[i].time - other.time);
        shares[i] = std::isfinite(weight / rest) ? weight / rest : 1;
        rest -= weight;
    }
    T value = keys[0].value;
    for (size_t i = 1; i < count; ++i)
        value = Between<AsAngle>(value, keys[i].value, shares[i]);
    return value;
}

// The simplest kind from `minType` on that foretells the sample, or else the best below it that does.
template<class T, bool IsAngle>
InterpType BaseReplayStream<T, IsAngle>::GetInterpType(float time, T value, size_t last, InterpType minType, float epsilon) const
{
    // The number of a kind is also its number of keys, from 1 for Const to 4 for Cubic, so one
    // counter serves as both. A result below `minType` tells the caller that the open way cannot
    // go on.
    InterpType result = InterpType::None;
    for (size_t count = 1; count <= std::min<size_t>(last + 1, 4); ++count)
    {
        if (IsWithin(value, Through<false>(last, count, time), epsilon))
            result = InterpType(count);
        if (result >= minType)
            break;
    }
    return result;
}

template<class T, bool IsAngle>
void BaseReplayStream<T, IsAngle>::WriteValue(float time, T value, float epsilon)
{
    if (IsEmpty())
        return m_data.push_back({time, value});
    const size_t last = m_data.size() - 1;
    // Equal or falling times would break the search in ReadValue and the divisions in Through. An
    // open key with none before it has no way to extend, and last - 1 would wrap around.
    if (time <= m_data[last].time + TIME_EPSILON || (m_data[last].type == InterpType::Temp && last == 0))
        return;
    if (m_data[last].type == InterpType::Temp)
    {
        InterpType& open = m_data[last - 1].type;
        // Samples are judged from the keys before the open one, so a slow drift cannot creep past
        // epsilon step by step. With an epsilon of 100, the values 3000, 3050, 3040 leave two
        // keys, 3000 and 3040; a following 3200 fits neither and becomes a third. The kind may
        // rise on the way but never falls.
        if (const InterpType kind = GetInterpType(time, value, last - 1, open, epsilon); kind >= open)
        {
            open = kind;
            m_data[last] = {time, value, InterpType::Temp};
            return;
        }
    }
    const bool isSteady = IsWithin(value, m_data[last].value, epsilon);
    m_data[last].type = InterpType::Const;
    m_data.push_back({time, value, isSteady ? InterpType::Temp : InterpType::None});
}

template<class T, bool IsAngle>
T BaseReplayStream<T, IsAngle>::ReadValue(float time, T defaultValue) const
{
    if (IsEmpty())
        return defaultValue;
    if (!HasDataFor(time))
        return time <= m_data.front().time ? m_data.front().value : m_data.back().value;
    // HasDataFor is strict at both ends, so there is a key on either side and next - 1 is valid.
    const size_t next = size_t(std::ranges::lower_bound(m_data, time, {}, &KeyFrame::time) - m_data.begin());
    for (const KeyFrame& key : {m_data[next - 1], m_data[next]})
        if (std::abs(key.time - time) < TIME_EPSILON)
            return key.value;
    const InterpType kind = m_data[next - 1].type;
    // Const would count one key, but a way needs both its ends. A gap, a Temp or unknown kind, or
    // a curve that wants more earlier keys than exist gives the default.
    const size_t count = std::max<size_t>(size_t(kind), 2);
    if (kind == InterpType::None || kind > InterpType::Cubic || count > next + 1)
        return defaultValue;
    return Through<IsAngle>(next, count, time);
}

template<class T, bool IsAngle>
void BaseReplayStream<T, IsAngle>::Thin(float interval)
{
    std::vector<KeyFrame> kept;
    // With keys every 0.5 seconds and an interval of 1, those at 0, 1, 2 and so on stay, and the
    // last one in any case.
    for (size_t i = 0; i < m_data.size(); ++i)         // where keys are rare all stay, or a leap would become a long slide
        if (kept.empty() || i + 1 == m_data.size() || m_data[i + 1].time > kept.back().time + interval + TIME_EPSILON)
            kept.push_back({m_data[i].time, m_data[i].value, InterpType::Linear});
    m_data = std::move(kept);
}

template<class T, bool IsAngle>
void BaseReplayStream<T, IsAngle>::Retime(const std::function<float(float)>& newTime)
{
    // The new times must rise strictly too, or ReadValue can no longer search them.
    for (KeyFrame& key : m_data)
        key.time = newTime(key.time);
}

template<class T, bool IsAngle>
void BaseReplayStream<T, IsAngle>::GetTimeInterval(float& begin, float& end) const
{
    if (IsEmpty())
        return;
    begin = std::min(begin, m_data.front().time);
    end = std::max(end, m_data.back().time);
}

template<class T, bool IsAngle>
void BaseReplayStream<T, IsAngle>::Serialize(ByteWriter& writer) const
{
    writer.Write(int32_t(m_data.size()));
    // A copy, because NumbersOf chooses by the bare type and a const float would end up in its
    // four-number case.
    for (KeyFrame key : m_data)
    {
        writer.Write(key.time);
        for (const float* number : NumbersOf(key.value))
            writer.Write(*number);
        writer.Write(key.type);
    }
}

template<class T, bool IsAngle>
void BaseReplayStream<T, IsAngle>::Deserialize(ByteReader& reader)
{
    // The stored size has no padding, so it is not that of a KeyFrame: a float key takes 9 bytes.
    constexpr size_t keySize = sizeof(float) + sizeof(T) + sizeof(InterpType);
    const size_t count = reader.ReadCount();
    ByteReader stored(reader.Take(count * keySize));   // first: a count that lies must not take any memory
    m_data.assign(count, {});
    float before = -FLT_MAX;
    for (KeyFrame& key : m_data)
    {
        key.time = ReadSaneFloat(stored);
        // If this throws, the stream is left partly filled and its keys mean nothing.
        if (key.time <= std::exchange(before, key.time))
            throw DamagedBytes("The times of the keys do not rise");
        for (float* number : NumbersOf(key.value))
            *number = ReadSaneFloat(stored);
        key.type = stored.Read<InterpType>();
    }
}

// The templates are defined in this source file, so other files can link only the kinds listed
// here.
template class BaseReplayStream<float>;
template class BaseReplayStream<float, true>;
template class BaseReplayStream<Vector2>;
template class BaseReplayStream<Vector3>;
template class BaseReplayStream<Vector3, true>;
template class BaseReplayStream<Quaternion>;
