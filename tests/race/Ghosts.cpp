// Recorded runs: how samples become keys, and what a reader does with bytes that it cannot trust.
#include "data/records/StageRecords.h"
#include "engine/Log.h"
#include "engine/Random.h"
#include "race/ghosts/GhostData.h"
#include <doctest/doctest.h>

namespace
{
// A small ghost with known values, its bytes, and the lines logged while it is read. Tests damage
// single fields with With() and look at what Read() makes of them.
struct GhostBytes
{
    GhostBytes()
    {
        ghost.carId = 37;
        ghost.carColorId = 4;
        ghost.gameVersion = 1'066'001;
        ghost.seed = 900001;
        ghost.carVisualSetup = {.bodyKitId = 2, .bodyParts = {{1, 11}, {9, 14}}, .wheelTires = {{0, 3}, {1, 5}}, .hasUsualVinyls = false};
        // The distance comes back as 1234, its fraction cut off. The time of 61.5 can be held
        // exactly, so the tests may compare it with ==.
        ghost.UpdateTimeDistance(1234.9f, 61.5f);
        // Four samples, from 0 to 0.3. The bound lies between two steps, so rounding in the sum
        // cannot add or lose one.
        for (float time = 0; time < 0.35f; time += 0.1f)
        {
            ghost.position.WriteValue(time, {1, 2, time * 30}, 0.1f);
            ghost.rotation.WriteValue(time, Euler(0, time * 90, 0), 0.02f);
            ghost.steer.WriteValue(time, 0.5f, 0.1f);
            ghost.rpm.WriteValue(time, 4000, 100);
            ghost.velocity.WriteValue(time, {0, 0, 30}, 0.5f);
            ghost.angVelocity.WriteValue(time, {}, 0.5f);
        }
    }

    std::string Bytes() const { return ghost.SerializeToBytes(3, RaceType::FreeRace); }
    // Expects the track and race type that Bytes() writes, so a refusal comes from the damage and
    // not from the header.
    static std::optional<GhostData> Read(std::string_view bytes) { return GhostData::SerializeFromBytes(bytes, 3, RaceType::FreeRace); }

    // Overwrites as many bytes as the argument's type has and leaves the length as it was. The
    // type therefore matters: a plain 9 would cover four bytes where uint8_t(9) covers one.
    template<class Number>
    std::string With(size_t at, Number number) const
    {
        return Bytes().replace(at, sizeof number, reinterpret_cast<const char*>(&number), sizeof number);
    }

    GhostData ghost;
    std::vector<std::string> log;
    // Declared after the log, so it is destroyed first and no line can arrive in a vector that is
    // gone.
    Subscription logged = Logged().Subscribe([this](LogLevel, std::string_view line) { log.emplace_back(line); });
};
}

TEST_CASE("a steady value costs two keys, and the first sample outside ends its segment")
{
    using Keys = std::vector<FloatReplayStream::KeyFrame>;
    using enum InterpType;
    FloatReplayStream stream;
    // Eleven equal samples leave two keys. The last one is marked Temp and moves along for as long
    // as the samples stay within the tolerance.
    for (int time = 0; time <= 10; ++time)
        stream.WriteValue(float(time), 1, 0.1f);
    // Half a thousandth after the last sample, so it is dropped although its value lies far
    // outside the tolerance.
    stream.WriteValue(10.0005f, 9, 0.1f);              // too soon
    CHECK(stream.keys() == Keys{{0, 1, Const}, {10, 1, Temp}});

    stream.WriteValue(11, 6, 0.1f);
    // The sample outside fixes the moving key, whose Temp becomes Const, and opens a key of its
    // own.
    CHECK(stream.keys() == Keys{{0, 1, Const}, {10, 1, Const}, {11, 6, None}});
    // Before the first key and after the last their values hold. 10.5 is half way from 1 to 6,
    // hence 3.5. 10.9995 is so close to the key at 11 that it gets exactly 6, where blending would
    // give 5.9975.
    for (const auto& [time, value] : {std::pair(-1.0f, 1.0f), {10.5f, 3.5f}, {10.9995f, 6.0f}, {12.0f, 6.0f}})
        CHECK(stream.ReadValue(time, -1) == value);
    // ReadValue still answers here, but the time of the last key no longer counts as covered.
    CHECK_FALSE(stream.HasDataFor(11));

    QuaternionReplayStream rotation;
    rotation.WriteValue(0, Euler(0, 30, 0), 0.02f);
    rotation.WriteValue(1, -Euler(0, 30, 0), 0.02f);
    CHECK(rotation.keys().back().type == None);        // the same turn, but another sample

    FloatAngleReplayStream heading;
    heading.WriteValue(0, 350, 1);
    heading.WriteValue(1, 10, 1);
    // The short way from 350 to 10 is 20 degrees through north, and a quarter of it is 5. Blending
    // the bare numbers would give 265.
    CHECK(heading.ReadValue(0.25f, 0) == doctest::Approx(355));
}

TEST_CASE("a segment is read as its first key says")
{
    using enum InterpType;
    // The keys are at 0, 1 and 2 with the values 0, 1 and 4, and -1 is the fallback for a segment
    // that cannot be read. At 1.5 Linear gives (1 + 4) / 2 = 2.5. Parab works there, but not in
    // the first segment, which has no key before it.
    const struct { InterpType first, middle; float time, value; } cases[] = {
        {Const, Linear, 1.5f, 2.5f}, {Const, Parab, 1.5f, 2.125f}, {Const, Cubic, 1.5f, -1}, {Parab, Const, 0.5f, -1}, {None, Const, 0.5f, -1},
    };
    for (const auto& c : cases)
    {
        ByteWriter keys;
        // The stream's own format: the number of keys, then time, value and type of each.
        keys.Write(3);
        for (float time = 0; const InterpType type : {c.first, c.middle, None})
        {
            keys.Write(time);
            // The time is raised only after its square is taken, so the value belongs to the time
            // just written.
            keys.Write(Square(time++));
            keys.Write(type);
        }
        ByteReader reader(keys.bytes);
        FloatReplayStream stream;
        stream.Deserialize(reader);
        CHECK(stream.ReadValue(c.time, -1) == doctest::Approx(c.value));
    }
}

TEST_CASE("a run with ten poses a second keeps to its line in a hard corner")
{
    constexpr float speed = 40, radius = 100;          // m/s, metres: 1.6 g
    const auto place = [](float time) { return radius * Vector3(std::cos(time * speed / radius), 0, std::sin(time * speed / radius)); };
    Vector3ReplayStream way;
    for (float time = 0; time < 10; time += 0.02f)
        way.WriteValue(time, place(time), 0.1f);
    way.Thin(0.1f);
    // Ten seconds at fifty samples a second go in, and after thinning to 0.1 s about a hundred
    // keys are left.
    CHECK(way.keys().size() < 102);
    float farthest = 0;
    // Steps of half a sample, so places between the samples are measured too. It stops at 9.9,
    // short of the end of the recording.
    for (float time = 0; time < 9.9f; time += 0.01f)
        farthest = std::max(farthest, glm::distance(way.ReadValue(time, {}), place(time)));
    CHECK(farthest < 0.05f);
}

TEST_CASE_FIXTURE(GhostBytes, "a ghost comes back from its bytes")
{
    // The header is the version 8 in four bytes, the length 7 and the seven letters, then the
    // track 12 in four: 4 + 1 + 7 + 4 = 16. The length is given because a view made from the bare
    // literal would end at the first zero.
    CHECK(ghost.SerializeToBytes(12, RaceType::Multiplayer).starts_with(std::string_view("\x08\0\0\0\x07MPGhost\x0C\0\0\0", 16)));
    CHECK(GhostData::GetBestGhostFilePath(5, RaceType::FreeRace).string().ends_with("/Ghosts/Singleplayer/FreeRace/FreeRace05.gst"));
    // Once with a full look and once with an empty one, whose lists have no entries to read.
    for (const GhostLook& look : {GhostLook(ghost.carVisualSetup), GhostLook()})
    {
        ghost.carVisualSetup = look;
        const std::optional<GhostData> read = Read(Bytes());
        REQUIRE(read);
        CHECK(std::tuple(read->carId, read->carColorId, read->seed, read->distance, read->raceTime) == std::tuple(37, 4, 900001, 1234, 61.5));
        CHECK(read->carVisualSetup == look);
        CHECK(read->position.keys() == ghost.position.keys());
        CHECK(read->rotation.keys() == ghost.rotation.keys());
        CHECK(read->rpm.keys() == ghost.rpm.keys());
    }
}

TEST_CASE_FIXTURE(GhostBytes, "a ghost that is wrong is refused with one line")
{
    // These offsets hold for a ghost of FreeRace alone: its header takes 4 + 1 + 8 + 4 = 17 bytes,
    // and a name of another length would shift all that follows. The four bytes before the look
    // hold its size.
    constexpr size_t time = 33, look = 49;
    // A stream begins with one byte for its type, four for its length and four for the number of
    // its keys, which makes the 9. A key starts with its time, and its value follows four bytes
    // later.
    const size_t streams = look + ObjectToByteArray(ghost.carVisualSetup).size(), firstKey = streams + 9;
    GhostData withoutVelocity = ghost;
    withoutVelocity.velocity.Clear();
    // Each row spoils one thing and names a part of the line that must be logged. With(firstKey,
    // 5.0f), for instance, puts the first key at 5 while the next stays at 0.1, so the times "do
    // not rise".
    const struct { std::string bytes; const char* line; } cases[] = {
        {With(0, 9),                                        "Invalid version:9 need:8"},
        {ghost.SerializeToBytes(3, RaceType::Multiplayer),  "Invalid scene:MPGhost need:FreeRace"},
        {ghost.SerializeToBytes(4, RaceType::FreeRace),     "Invalid track:4 need:3"},
        {withoutVelocity.SerializeToBytes(3, RaceType::FreeRace), "Replay data is incomplete, missing streams: Velocity, "},
        {With(time, double(NAN)),                           "race time"},
        {With(look - 4, -1),                                "Negative count"},
        {With(Bytes().find("CurrentVisualSetup"), 'X'),     "unknown class"},
        {With(streams, uint8_t(9)),                         "Wrong stream type 9"},
        {With(streams + 1, 1'000'000),                      "Not enough data in stream to read. Required 1000000"},
        {With(streams + 5, INT_MAX),                        "Not enough data"},
        {With(streams + 5, 1),                              "longer than its keys"},
        {With(firstKey, 5.0f),                              "do not rise"},
        {With(firstKey + 4, NAN),                           "no run can have"},
        {With(firstKey + 4, INFINITY),                      "no run can have"},
    };
    for (const auto& c : cases)
    {
        INFO(c.line);
        log.clear();
        CHECK_FALSE(Read(c.bytes));
        // One line and no more: the reader has to stop at the first thing wrong, without further
        // errors that follow from it.
        REQUIRE(log.size() == 1);
        CHECK(log[0].find(c.line) != std::string::npos);
    }
}

TEST_CASE_FIXTURE(GhostBytes, "no damage to a ghost's bytes gets past its reader")
{
    const std::string bytes = Bytes();
    // A cut is noticed wherever it falls, be it in the header, the look or a stream, and with no
    // bytes at all.
    for (size_t length = 0; length < bytes.size(); length += 7)
        CHECK_FALSE(Read(bytes.substr(0, length)));

    // The seed is fixed, so a failure comes back at the next run.
    RandomSequence random(7);
    for (int i = 0; i < 1000; ++i)
    {
        const std::optional<GhostData> read = Read(With(size_t(random.Next(int(bytes.size()))), uint8_t(random.Next(256))));
        // A changed byte can still make a proper ghost, say with another colour, so being read is
        // no failure. What counts is that the values are finite: a NaN or an infinity in either
        // part would carry through the sum.
        if (read)
            CHECK(std::isfinite(Length(read->position.ReadValue(0.15f, {})) + read->rotation.ReadValue(0.15f, {}).w));
    }
}
