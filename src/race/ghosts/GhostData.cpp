/*
 * Turns a recorded run into bytes and back, and keeps the best run of each track on disk.
 * SerializeToBytes writes the head, the facts, the car's look and then the streams;
 * CheckGhostHead, ReadGhostFacts and ReadGhostStreams take them in exactly that order, so both
 * sides must change together. Damage found at any depth is thrown as DamagedBytes and ends in
 * SerializeFromBytes, which returns nothing. Saving writes a file and a copy, and loading falls
 * back to the copy.
 */
#include "race/ghosts/GhostData.h"
#include "data/records/StageRecords.h"
#include "data/tuning/GlobalParams.h"
#include "engine/Log.h"
#include "engine/Resources.h"
#include "foundation/FileUtils.h"
#include "persistence/Career.h"
#include <fmt/format.h>

namespace
{
constexpr const char* ghostStreamNames[] = {"Position", "Rotation", "Steer", "RPM", "Velocity", "AngVelocity"};

template<class Ghost>
auto GetAllStreams(Ghost& ghost)                       // by ReplayStreamType, which counts from 1
{
    using Stream = std::conditional_t<std::is_const_v<Ghost>, const IReplayStream, IReplayStream>;
    // The place in this array plus one is the type byte in stored ghosts, so another order would
    // read old files into the wrong streams. The names above follow it too.
    return std::array<Stream*, 6>{&ghost.position, &ghost.rotation, &ghost.steer, &ghost.rpm, &ghost.velocity, &ghost.angVelocity};
}

// What is wrong with its first three fields; empty when it is the ghost that was asked for.
std::string CheckGhostHead(ByteReader& reader, int trackId, RaceType raceType)
{
    if (const int version = reader.Read<int32_t>(); version != GhostData::staticGhostVersion())
        return fmt::format("Invalid version:{} need:{}", version, GhostData::staticGhostVersion());
    if (std::string id(reader.ReadText(64)); id != GhostData::GetRecordId(raceType))
    {
        std::ranges::replace_if(id, [](unsigned char c) { return !std::isprint(c); }, '?');    // it goes into the log
        return fmt::format("Invalid scene:{} need:{}", id, GhostData::GetRecordId(raceType));
    }
    if (const int track = reader.Read<int32_t>(); track != trackId)
        return fmt::format("Invalid track:{} need:{}", track, trackId);
    return {};
}

void ReadGhostFacts(ByteReader& reader, GhostData& ghost)
{
    constexpr int lastVersionWithOlderHead = 1'060'001;
    for (int* number : {&ghost.gameVersion, &ghost.seed, &ghost.carId, &ghost.distance})
        *number = reader.Read<int32_t>();
    ghost.raceTime = reader.Read<double>();
    ghost.carColorId = reader.Read<int32_t>();
    // Such a version is refused only when both signs meet, a time under 3 seconds and a colour id
    // outside 1 to 100; either alone passes.
    if (ghost.gameVersion <= lastVersionWithOlderHead && ghost.raceTime < 3 && (ghost.carColorId < 1 || ghost.carColorId > 100))
        throw DamagedBytes("It has the header of an older game");
    // Written as a negated range so that NaN, for which both comparisons are false, is refused
    // too.
    if (!(ghost.raceTime >= 0 && ghost.raceTime < 1e7))
        throw DamagedBytes("It has a race time that no run can have");
    ghost.carVisualSetup = ByteArrayToObject(reader.ReadBlock());
}

void ReadGhostStreams(ByteReader& reader, GhostData& ghost)
{
    const auto streams = GetAllStreams(ghost);
    // No count of streams is stored; they run to the end of the bytes. Each has its own block and
    // its own reader, so a bad one cannot eat into the next.
    while (reader.left() > 0)
    {
        const size_t type = reader.Read<uint8_t>();
        if (type < 1 || type > streams.size())
            throw DamagedBytes(fmt::format("Wrong stream type {}", type));
        ByteReader record(reader.ReadBlock());
        streams[type - 1]->Deserialize(record);
        if (record.left() > 0)
            throw DamagedBytes(fmt::format("The stream {} is longer than its keys", ghostStreamNames[type - 1]));
    }
    std::string missing;
    for (size_t i = 0; i < streams.size(); ++i)
        if (streams[i]->IsEmpty())
            missing += fmt::format("{}, ", ghostStreamNames[i]);
    if (!missing.empty())
        throw DamagedBytes("Replay data is incomplete, missing streams: " + missing);
}

std::filesystem::path GhostFolderOf(RaceType raceType)
{
    const char* folder = raceType == RaceType::Multiplayer ? GhostData::MULTIPLAYER_PATH : GhostData::SINGLEPLAYER_PATH;
    return Career::Folder() / folder / ToString(raceType);
}

std::filesystem::path CopyOf(const std::filesystem::path& file)        // a best run can seldom be driven again
{
    return file.string() + ".good";
}

bool HasGhostFile(const std::filesystem::path& file)
{
    return FileUtils::Exist(file) || FileUtils::Exist(CopyOf(file));
}

std::optional<GhostData> ReadGhostFile(const std::filesystem::path& file, int trackId, RaceType raceType)
{
    if (!HasGhostFile(file))
        return {};
    // The copy is tried only after the file proves missing or unreadable. If it is good, the file
    // is written anew from it, and the ghost is returned whether or not that works.
    for (const std::filesystem::path& source : {file, CopyOf(file)})
    {
        const std::optional<std::string> bytes = ReadFile(source);
        std::optional<GhostData> ghost = bytes ? GhostData::SerializeFromBytes(*bytes, trackId, raceType) : std::nullopt;
        if (ghost && source != file)
            WriteFileWhole(file, *bytes);
        if (ghost)
            return ghost;
    }
    LogWarning("[Ghost] Error reading ghost: neither its file nor the copy can be read");
    return {};
}
}

void GhostData::UpdateTimeDistance(float distanceFromStart, float time)
{
    distance = int(distanceFromStart);
    raceTime = time;
}

bool GhostData::HasPlaybackData() const
{
    return std::ranges::none_of(GetAllStreams(*this), &IReplayStream::IsEmpty);
}

// It leaves the grid as fast as everybody, and the change grows over the first seconds.
void GhostData::Stretch(float factor)
{
    constexpr float grows = 10;                        // seconds
    // Grows as the square of time / 20 up to 10 s and as time - 5 after that; both give 5 at 10 s
    // with the same slope, so there is no jump.
    const auto changed = [](float time) { return time < grows ? Square(time) / (2 * grows) : time - grows / 2; };
    // Scaled so that the end lands on factor times the race time, which must be above zero. For
    // 105 s and a factor of 1.1: 0.1 * 105 / 100 = 0.105, so 105 s becomes 105 + 0.105 * 100 =
    // 115.5 s, while 2 s becomes only 2.021 s.
    const float slower = (factor - 1) * float(raceTime) / changed(float(raceTime));
    const auto newTime = [&](float time) { return time + slower * changed(time); };
    std::apply([&](auto&... streams) { (streams.Retime(newTime), ...); }, std::tie(position, rotation, steer, rpm, velocity, angVelocity));
    raceTime *= factor;
}

// Bytes

int GhostData::staticGhostVersion()
{
    // A forced version counts for writing and for checking, so ghosts stored under another number
    // are then refused.
    const int forced = GlobalParams::instance().general.overrideGhostVersion;
    return forced > 0 ? forced : GHOST_FILE_VERSION;
}

const char* GhostData::GetRecordId(RaceType raceType)
{
    // Every kind but multiplayer shares one id; only the folder keeps their files apart.
    return raceType == RaceType::Multiplayer ? GHOST_RECORD_MUTLIPLAYER_ID : GHOST_RECORD_FREERACE_ID;
}

std::string GhostData::SerializeToBytes(int trackId, RaceType raceType) const
{
    ByteWriter writer;
    writer.Write<int32_t>(staticGhostVersion());
    writer.WriteText(GetRecordId(raceType));
    for (const int32_t number : {trackId, gameVersion, seed, carId, distance})
        writer.Write(number);
    writer.Write(raceTime);
    writer.Write<int32_t>(carColorId);
    writer.WriteBlock(ObjectToByteArray(carVisualSetup));
    for (uint8_t type = 0; const IReplayStream* stream : GetAllStreams(*this))
    {
        // Counted before the skip, so an empty stream leaves a gap instead of renumbering those
        // after it.
        ++type;
        if (stream->IsEmpty())
            continue;
        ByteWriter record;
        stream->Serialize(record);
        writer.Write(type);
        writer.WriteBlock(record.bytes);
    }
    return std::move(writer.bytes);
}

std::optional<GhostData> GhostData::SerializeFromBytes(std::string_view bytes, int trackId, RaceType raceType)
{
    try
    {
        ByteReader reader(bytes);
        if (const std::string fault = CheckGhostHead(reader, trackId, raceType); !fault.empty())
        {
            LogWarning("[Ghost] " + fault);
            return {};
        }
        GhostData ghost;
        ReadGhostFacts(reader, ghost);
        ReadGhostStreams(reader, ghost);
        return ghost;
    }
    catch (const DamagedBytes& damage)
    {
        LogWarning(fmt::format("[Ghost] Error reading ghost: {}", damage.what()));
        return {};
    }
}

// Files

std::filesystem::path GhostData::GetBestGhostFilePath(int trackId, RaceType raceType)
{
    return GhostFolderOf(raceType) / fmt::format("{}{:02}.gst", GetRecordId(raceType), trackId);
}

bool GhostData::HasGhostDataFile(int trackId, RaceType raceType)
{
    return HasGhostFile(GetBestGhostFilePath(trackId, raceType));
}

std::optional<GhostData> GhostData::LoadFromFile(int trackId, RaceType raceType)
{
    return ReadGhostFile(GetBestGhostFilePath(trackId, raceType), trackId, raceType);
}

bool GhostData::SaveToFile(int trackId, RaceType raceType) const
{
    // A run lacking a stream would be refused when read, so it must not replace a good file.
    if (!HasPlaybackData())
        return false;
    std::error_code ignored;                           // without the folder the writing fails, and that is told
    std::filesystem::create_directories(GhostFolderOf(raceType), ignored);
    const std::filesystem::path file = GetBestGhostFilePath(trackId, raceType);
    const std::string bytes = SerializeToBytes(trackId, raceType);
    // The copy is touched only after the file itself was written, so a failure there leaves the
    // older copy.
    return WriteFileWhole(file, bytes) && WriteFileWhole(CopyOf(file), bytes);
}

void GhostData::MPClearAllLocalGhosts()
{
    // The copies lie in the same folder and go with it.
    if (std::error_code ignored; std::filesystem::exists(GhostFolderOf(RaceType::Multiplayer), ignored))
        FileUtils::DeleteDirectory(GhostFolderOf(RaceType::Multiplayer));
}
