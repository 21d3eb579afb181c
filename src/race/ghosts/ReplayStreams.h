#pragma once
// One channel of a recorded run: keys in the order of time. A steady value costs two keys, however long it lasts.
//
//     rpm.WriteValue(raceTime, car.rpm(), 100);          // at each step; a change of less than 100 makes no key
//     car.SetRpm(rpm.ReadValue(raceTime, 0));
#include "engine/Math.h"
#include "race/ghosts/Bytes.h"
#include <functional>
#include <vector>

// How the way from a key to the next one is read. The numbers are stored.
enum class InterpType : uint8_t
{
    None,                                              // no way begins here
    Const, Linear,                                     // both straight
    Parab, Cubic,                                      // through one or two earlier keys as well, and only roughly: see Between
    Temp,                                              // the last key, which new samples still move on
};

class IReplayStream
{
public:
    virtual ~IReplayStream() = default;
    virtual void Clear() = 0;
    virtual void Release() = 0;                        // its memory too
    virtual bool IsEmpty() const = 0;
    virtual void GetTimeInterval(float& begin, float& end) const = 0;  // widens the caller's
    virtual void Serialize(ByteWriter& writer) const = 0;
    virtual void Deserialize(ByteReader& reader) = 0;  // throws DamagedBytes for keys that no run can have
};

template<class T, bool IsAngle = false>                // angles are degrees, and are read the short way round
class BaseReplayStream : public IReplayStream
{
public:
    static constexpr float TIME_EPSILON = 0.001f;      // seconds between two keys at least

    struct KeyFrame
    {
        float time = 0;                                // seconds
        T value{};
        InterpType type = InterpType::None;

        bool operator==(const KeyFrame&) const = default;
    };

    const std::vector<KeyFrame>& keys() const { return m_data; }
    void WriteValue(float time, T value, float epsilon);
    T ReadValue(float time, T defaultValue) const;     // before the first key and after the last, their values
    bool HasDataFor(float time) const { return !IsEmpty() && m_data.front().time < time && time < m_data.back().time; }
    void Thin(float interval);                         // keeps a key in each so many seconds, with straight ways between them
    void Retime(const std::function<float(float)>& newTime);   // of each key, in seconds

    void Clear() override { m_data.clear(); }
    void Release() override { m_data = std::vector<KeyFrame>(); }
    bool IsEmpty() const override { return m_data.empty(); }
    void GetTimeInterval(float& begin, float& end) const override;
    void Serialize(ByteWriter& writer) const override;
    void Deserialize(ByteReader& reader) override;

    // Spare
    void CopyFrom(const BaseReplayStream* other) { m_data = other ? other->m_data : std::vector<KeyFrame>(); }

private:
    InterpType GetInterpType(float time, T value, size_t last, InterpType minType, float epsilon) const;

    template<bool AsAngle>
    T Through(size_t last, size_t count, float time) const;    // the curve through so many keys, up to that one

    std::vector<KeyFrame> m_data;
};

using FloatReplayStream = BaseReplayStream<float>;
using FloatAngleReplayStream = BaseReplayStream<float, true>;
using Vector2ReplayStream = BaseReplayStream<Vector2>;
using Vector3ReplayStream = BaseReplayStream<Vector3>;
using Vector3AngleReplayStream = BaseReplayStream<Vector3, true>;
using QuaternionReplayStream = BaseReplayStream<Quaternion>;

float QuatDiffSqrMagnitude(Quaternion a, Quaternion b);        // q and -q are far apart
