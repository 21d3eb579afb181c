#pragma once
// One recorded run, and its bytes, which are the same in a file and on the way to the server (docs/races.md).
// It knows no scene and no car, so a server can read it too. GhostRecording.h fills it and drives a car by it.
#include "race/ghosts/GhostLook.h"
#include "race/ghosts/ReplayStreams.h"
#include <filesystem>
#include <optional>

enum class RaceType : int;

struct GhostData
{
    static constexpr int GHOST_FILE_VERSION = 8;
    static constexpr const char *GHOST_RECORD_FREERACE_ID = "FreeRace", *GHOST_RECORD_MUTLIPLAYER_ID = "MPGhost";
    static constexpr const char *SINGLEPLAYER_PATH = "Ghosts/Singleplayer", *MULTIPLAYER_PATH = "Ghosts/Multiplayer";

    enum class ReplayStreamType : uint8_t { Position = 1, Rotation, Steer, RPM, Velocity, AngVelocity };

    int carId = 0, carColorId = 0;
    GhostLook carVisualSetup;
    int gameVersion = 0;                               // in its linear form
    int seed = 0;                                      // of the road; on another one the run makes no sense
    int distance = 0;                                  // whole metres from the start
    double raceTime = 0;                               // seconds

    Vector3ReplayStream position;                      // metres, as if the world had never been shifted
    QuaternionReplayStream rotation;
    FloatReplayStream steer, rpm;                      // steer: share of the full lock
    Vector3ReplayStream velocity, angVelocity;         // m/s and rad/s

    void UpdateTimeDistance(float distanceFromStart, float time);
    Vector3 GetInitialPosition() const { return position.ReadValue(0, {}); }
    bool HasPlaybackData() const;                      // in all six streams; without that it is not worth storing
    void Stretch(float factor);                        // the same run, which takes so many times as long

    // Bytes. Those that are damaged, or of another track, kind of race or version, give nothing and one line in the log.
    static int staticGhostVersion();
    static const char* GetRecordId(RaceType raceType);
    std::string SerializeToBytes(int trackId, RaceType raceType) const;
    static std::optional<GhostData> SerializeFromBytes(std::string_view bytes, int trackId, RaceType raceType);

    // The best run on each track, in the folder of the player's career.
    static std::filesystem::path GetBestGhostFilePath(int trackId, RaceType raceType);
    static bool HasGhostDataFile(int trackId, RaceType raceType);
    static std::optional<GhostData> LoadFromFile(int trackId, RaceType raceType);
    bool SaveToFile(int trackId, RaceType raceType) const;             // false: the file before it stays
    static void MPClearAllLocalGhosts();
};
