/*
 * Joins numbered float channels, a position and a rotation into one recording. Channels lists them
 * all, so that the questions about emptiness and time treat them alike. Serialize and Deserialize
 * must keep the same order: count, then id and keys of each float channel, then position, then
 * rotation.
 */
#include "race/spare/ReplayStream.h"
#include <cfloat>

float ReplayStream::ReadFloat(int id, float time, float defaultValue) const
{
    // Looks before it reads, as at throws for an unknown id.
    return m_floatKeysMap.contains(id) ? m_floatKeysMap.at(id).ReadValue(time, defaultValue) : defaultValue;
}

std::vector<const IReplayStream*> ReplayStream::Channels() const
{
    std::vector<const IReplayStream*> channels{&m_vec3Keys, &m_quatKeys};
    for (const auto& [id, channel] : m_floatKeysMap)
        channels.push_back(&channel);
    return channels;
}

bool ReplayStream::IsEmpty() const
{
    return std::ranges::all_of(Channels(), &IReplayStream::IsEmpty);
}

void ReplayStream::GetTimeInterval(float& begin, float& end) const
{
    // With keys the interval starts inside out, so that the first channel's times replace both
    // ends and later ones can widen it.
    begin = IsEmpty() ? 0 : FLT_MAX;
    end = IsEmpty() ? 0 : -FLT_MAX;
    for (const IReplayStream* channel : Channels())
        channel->GetTimeInterval(begin, end);
}

void ReplayStream::Serialize(ByteWriter& writer) const
{
    writer.Write(int32_t(m_floatKeysMap.size()));
    for (const auto& [id, channel] : m_floatKeysMap)
    {
        writer.Write(int32_t(id));
        channel.Serialize(writer);
    }
    m_vec3Keys.Serialize(writer);
    m_quatKeys.Serialize(writer);
}

void ReplayStream::Deserialize(ByteReader& reader)
{
    m_floatKeysMap.clear();
    for (size_t left = reader.ReadCount(); left > 0; --left)
        m_floatKeysMap[reader.Read<int32_t>()].Deserialize(reader);
    m_vec3Keys.Deserialize(reader);
    m_quatKeys.Deserialize(reader);
}
