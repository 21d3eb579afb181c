#pragma once
// What the rest of the game may ask about races against other players (docs/multiplayer.md). Its own screens, and those of
// the race, go on to MultiplayerManager.h.
#include "engine/Object.h"
#include "foundation/ResourcesUtils.h"
#include <filesystem>
#include <functional>
#include <optional>

class RacerCar;
class StageMetaWrapper;
struct GhostData;

using OnAvatar = std::function<void(SpriteRef avatar)>;

// Anybody whom a list shows. The name is another player's own text: show it with `richText` off.
struct MpPlayerInfoBase
{
    std::string playerId, name;
    bool isPlayer = false;                             // the one at this screen
    int playerRating = 0;                              // points
    int playerPosition = 0;                            // in the ratings, 1 is best; -1: none
    int racePosition = 0;
    std::string carStringId;
    int carRating = 0;                                 // 0 or less: not known
    std::string iconUrl;

    virtual ~MpPlayerInfoBase() = default;

    int carId() const;                                 // 0 when it is no number
    std::string carName() const;
    std::string GetCarRatingString() const;            // "87", or an estimate: "87+"
    std::string GetShortName() const;
    std::string GetShortName(int maxLength) const;     // in 16-bit units; 0: all of it
    int positionDiff() const;                          // since the last battle began; below 0 he has risen

    // Copies of a record share its picture, so a record may go while its picture is on the way.
    SpriteRef avatarSprite() const { return m_avatar->sprite; }
    Signal<SpriteRef>& AvatarChangedEvent() const { return m_avatar->changed; }
    void LoadAvatar(OnAvatar onLoaded, Ref<SceneObject> spinner = {}) const;   // at once, or when it has come; null without one
    void SetAvatar(SpriteRef sprite) const { m_avatar->Set(std::move(sprite)); }

protected:
    struct Avatar
    {
        SpriteRef sprite;
        Signal<SpriteRef> changed;

        void Set(SpriteRef picture) { changed.Raise(sprite = std::move(picture)); }
    };
    std::shared_ptr<Avatar> m_avatar = std::make_shared<Avatar>();
};

struct RestMpGhost                                     // a run that the server keeps
{
    std::string player, raceId;
    int score = 0;                                     // milliseconds
    std::string ghostUrl, mapId, carStringId;
    int carRating = 0;
};

// One who takes part in a battle: the player, or the owner of a ghost.
struct MpRacerInfo : MpPlayerInfoBase
{
    RestMpGhost restGhost;                             // of an opponent
    int ratingNext = 0;                                // the points that he is heading for
    float lastTime = 0;                                // seconds, during the race and after it
    std::shared_ptr<const GhostData> ghostData;        // null until it is loaded, and when that has failed
    Ref<RacerCar> racerCar;                            // during the race

    MpRacerInfo() = default;
    explicit MpRacerInfo(const MpPlayerInfoBase& player, RestMpGhost ghost = {});

    void StartRace(RacerCar& car);
    void EndRace();
    virtual void SetCar(int newCarId) { carStringId = std::to_string(newCarId); }
    float GetCurrentRaceLastTime() const { return isPlayer ? lastTime : float(restGhost.score) / 1000; }
    void SetCurrentRaceInfo(int position, std::optional<float> time = {});
    void SetRacePosition(int position) { racePosition = position; }
};

using MpRacers = std::vector<const MpRacerInfo*>;      // good until the next battle is asked for

// What the race needs of the battle that it is part of. Without one, as from the command line, the player drives alone.
struct MultiplayerBattle
{
    static std::vector<std::shared_ptr<MpRacerInfo>> GetRacers();      // the player, then his opponents
    static int gridSize();
    static MpRacers GetRacePlayersSortedByLastTime();
    static void FinishAndSaveRace(bool leftFromRace, float time, std::string ghost);
};

// The battle's race, as StageMetaWrapper offers any other. Its Select starts it at once.
struct MultiplayerMetaWrapper
{
    static std::shared_ptr<StageMetaWrapper> Create();                 // on the last battle's track; null when that is unknown
    static void StartRace(StageMetaWrapper& race);
};

struct MultiplayerUtils
{
    static std::string FormatRunTime(float seconds);                   // of a run or a score, as players know it: since "GO!"

    static constexpr int DIV_COUNT = 3;                // seasons with pictures of their own

    static std::string GetLeagueName(int subLeagueIndex);
    static std::string GetLeagueDescription(int subLeagueIndex);
    static SpriteRef GetLeagueBigSprite(int subLeagueIndex) { return ResourcesUtils::GetMpLeagueBigIcon(subLeagueIndex); }
    static SpriteRef GetLeagueBackground(int subLeagueIndex) { return ResourcesUtils::GetLeagueBackground(subLeagueIndex); }
    static int SubLeagueIdToIndex(std::string_view subLeagueId);       // -1: there is none of that id

    static int CorrectSeasonCoverId(int seasonId) { return seasonId > DIV_COUNT ? (seasonId - 1) % DIV_COUNT + 1 : seasonId; }
    static SpriteRef GetSeasonCover(int seasonId) { return ResourcesUtils::GetMpSeasonCover(CorrectSeasonCoverId(seasonId)); }
    static SpriteRef GetSeasonBackground(int seasonId);

    static bool IsValidName(std::string_view nickname);                // the server goes by the same rule
    static bool CanBeShown(std::string_view nickname);                 // a part of it: the game has all these letters

    static void LoadFacebookAvatar(OnAvatar onLoaded, int size);       // pixels; in a later frame, and null without one

    // Spare: spare/Multiplayer.cpp
    static SpriteRef GetLeagueSprite(int subLeagueIndex) { return ResourcesUtils::GetMpLeagueIcon(subLeagueIndex); }

    // Files in the player's data folder
    static constexpr const char *GHOST_PATH = "Ghosts/Multiplayer", *GHOST_LAST_RACE = "MultiplayerLastRace.bytes";
    static constexpr const char* PREVIEWS_PATH = "UI/Multiplayer/Preview";
    static constexpr const char *SEASON_BACKGROUND_NAME = "seasonBackground.png", *SEASON_COVER_NAME = "seasonCover.png";
    static std::filesystem::path GetGhostFilePath(std::string_view fileName);
    static void SaveLastFinishGhost(std::string_view bytes);
    static std::string LoadLastFinishGhost();                          // empty without one
    static std::filesystem::path GetPersistentDirPath();
    static void CacheSeasonPreviewImages(int seasonId);
    static void CacheSeasonPreviewImages(SpriteRef background, SpriteRef cover);       // null leaves that file as it is
    static SpriteRef GetCachedSeasonBackground();                      // null without its file
    static SpriteRef GetCachedSeasonCover();
};
