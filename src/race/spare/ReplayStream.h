/*
 * Holds the keys of a recorded drive and reads values back by time. Writers pass each value with
 * its epsilon to the channel it belongs to; readers get their default for a float id that was
 * never written.
 */
#pragma once
#include "race/ghosts/ReplayStreams.h"
#include <map>

// Numbered channels, a position and a rotation in one piece.
class ReplayStream : public IReplayStream
{
public:
    // The first write to an id creates its channel.
    void WriteFloat(int id, float time, float value, float epsilon) { m_floatKeysMap[id].WriteValue(time, value, epsilon); }
    void WriteVector3(float time, Vector3 value, float epsilon) { m_vec3Keys.WriteValue(time, value, epsilon); }
    void WriteQuaternion(float time, Quaternion value, float epsilon) { m_quatKeys.WriteValue(time, value, epsilon); }
    float ReadFloat(int id, float time, float defaultValue) const;
    Vector3 ReadVector3(float time, Vector3 defaultValue) const { return m_vec3Keys.ReadValue(time, defaultValue); }
    Quaternion ReadQuaternion(float time, Quaternion defaultValue) const { return m_quatKeys.ReadValue(time, defaultValue); }

    void Clear() override { Release(); }
    // Assigning a fresh stream drops the float channels with their ids, not only their keys. Clear
    // does the same, so neither keeps anything for reuse.
    void Release() override { *this = ReplayStream(); }
    bool IsEmpty() const override;
    void GetTimeInterval(float& begin, float& end) const override;     // its own alone; 0 and 0 without keys
    void Serialize(ByteWriter& writer) const override;
    void Deserialize(ByteReader& reader) override;

private:
    std::vector<const IReplayStream*> Channels() const;

    std::map<int, FloatReplayStream> m_floatKeysMap;
    Vector3ReplayStream m_vec3Keys;
    QuaternionReplayStream m_quatKeys;
};
