#pragma once
// All that the game knows of the player's season, and every request about it: Service<MultiplayerManager>(). One battle is
//
//     Enter, StartRace, co_await LoadGhosts(), MultiplayerMetaWrapper::Create()->Select(), the race, GetFinishRaceResults
//
// One of a request's two callbacks is called, in a later frame unless it says otherwise. Either may be empty.
#include "data/records/RewardRecords.h"
#include "data/tuning/MultiplayerTuning.h"
#include "multiplayer/MpUserProfile.h"
#include "multiplayer/RestMultiplayer.h"
#include "persistence/server/GameErrors.h"

class MultiplayerTime;
struct StageMetaVask;

enum class MpRewardType : int { None, Race, LeagueUp, Season };

struct MpFinishRaceResult                              // a race that is over, until the server has heard of it
{
    std::string raceId;
    int carId = 0, carClass = 0, carRating = 0;
    int score = 0;                                     // milliseconds
    bool leftFromRace = false;
    std::string ghost;
};

class MultiplayerManager : public Component
{
public:
    template<class T>
    using On = std::function<void(const T& answer)>;

    // As the server last told them
    std::optional<RestMpSeasonConfig> seasonConfig;
    std::optional<RestMpSeason> season;
    std::optional<RestMpStateResult> stateResult;
    std::optional<RestMpLobbyResult> lobbyResult;
    std::optional<RestMpLobbyProjection> projection;
    std::optional<RestMpSubLeagueConfig> leagueConfig, leagueNextConfig;       // the player's sub-league, and the one above it
    std::optional<RestMpStartBattleResult> startRaceInfo;                      // stays until the next start
    DropReward qualificationReward;
    std::optional<float> newBestTime;                  // seconds; set when the last race has beaten his best on its track
    bool inited = false;                               // from the end of the tutorial on

    MultiplayerManager();
    ~MultiplayerManager() override;

    static const MultiplayerTuning::MultiplayerParams& multiplayerParams();
    static int maxAvatarsCount() { return multiplayerParams().numberOfPredefinedAvatars; }
    MpUserProfile& playerProfile();
    const MultiplayerTime* time() const { return m_multiplayerTime.get(); }    // null until it is inited

    // The season, in MultiplayerManager.cpp

    void GetState(On<RestMpStateResult> onSuccess, OnServerError onFailed, bool force = false);    // at once from its cache
    void Enter(On<RestMpEnterResult> onSuccess, OnServerError onFailed) { Enter(onSuccess, onFailed, 0); }
    void ChangeProfile(const std::string& nickname, std::string picture, On<RestMpLobbyResult> onSuccess, OnServerError onFailed);
    void LoadRatingsCurrent(On<RestMpRatingsBaseResult> onSuccess, OnServerError onFailed);
    void LoadRatingsTop(On<RestMpRatingsBaseResult> onSuccess, OnServerError onFailed);
    void LoadSeasonsChronology(On<RestMpSeasonsChronologyResult> onSuccess, OnServerError onFailed);
    bool CheckPlayerProfile(const OnServerError& onFailed);            // whether he has a login token

    // SEASON_END asks the server, which agrees once: the caller then pays. SL_ENTER succeeds at once if such a reward is still
    // to be shown. All else calls nobody.
    void ConfirmRewardClaimed(RestMpRewardReason reason, On<RestMpRewardClaimedResult> onSuccess, OnServerError onFailed);

    bool isSeasonActive() const { return season && season->IsState(RestMpSeasonState::ON); }
    std::span<const RestMpSubLeagueConfig> leaguesMeta() const;
    std::span<const RestMpTopRewardConfig> topRewardsMeta() const;
    const RestMpSubLeagueConfig* GetSubLeagueConfig(int index) const;  // null for none
    const RestMpSubLeagueConfig* GetCurrentSubLeagueConfig() const;
    bool IsLastSubLeagueConfig(int index) const { return index + 1 == int(leaguesMeta().size()); }

    std::optional<DropReward> GetLastObtainedReward(MpRewardType type) const;  // paid, and not shown yet
    void MarkLastObtainedRewardAsViewed(MpRewardType type) { m_lastObtainedRewards.erase(type); }
    void UpdateInfo(const RestMpLobbyResult& lobby);                   // these two pay what the projection lists
    void UpdateLeagueInfo(const RestMpLobbyProjection& newProjection);

    // A battle, in MultiplayerBattle.cpp

    void StartRace(On<RestMpStartBattleResult> onSuccess, OnServerError onFailed);
    Task LoadGhosts();                                 // of all opponents at once; who has none afterwards does not drive
    Task LoadGhostCoroutine(std::shared_ptr<MpRacerInfo> opponent, int attempts, int trackId);
    void LoadGhostBytes(const std::string& ghostUrl, On<std::string> onSuccess, OnServerError onFailed);
    void FinishAndSaveRace(bool leftFromRace, float time, std::string ghost);  // seconds
    void GetFinishRaceResults(On<RestMpFinishBattleResult> onSuccess, OnServerError onFailed);     // may be tried again

    bool isQualification() const { return startRaceInfo && startRaceInfo->isQualiRun; }
    int lastRaceTrackId() const;
    const StageMetaVask* stageMeta() const;            // null for a track that this game does not have
    const std::vector<std::shared_ptr<MpRacerInfo>>& opponents() const { return m_opponents; }
    std::optional<DropReward> GetCurrentRaceReward() const;
    float GetCurrentTrackBestTime() const;             // seconds; -1: none
    int GetPlayerEnterDiffPosition(const MpPlayerInfoBase& player) const;

    std::vector<std::shared_ptr<MpRacerInfo>> GetRacers();             // the player, then his opponents
    MpRacers GetRacePlayersSortedByRating();
    MpRacers GetRacePlayersSortedByLastTime();         // and gives them their places
    const MpRacerInfo* FindPlayerInfo(const std::function<bool(const MpRacerInfo&)>& match);

private:
    void Start() override;
    void Update() override;
    void Init();

    void Enter(On<RestMpEnterResult> onSuccess, OnServerError onFailed, int profileTries);
    void CreateProfile(bool withSocialName, std::function<void()> then);
    void TakeProjection(const RestMpLobbyProjection& newProjection);
    void PayRewards(const RestMpLobbyProjection& listed);
    void FailSoon(OnServerError onFailed, ServerError error);
    void RememberPositions();
    const RestMpGhost* FormerBest() const;             // the player's own run on the battle's track; null for none
    void TakeResults(RestMpFinishBattleResult results, const On<RestMpFinishBattleResult>& onSuccess);
    void SettleLastRace(std::function<void()> then);

    std::shared_ptr<MpUserProfile> m_playerProfile;
    std::vector<std::shared_ptr<MpRacerInfo>> m_opponents;
    std::optional<MpFinishRaceResult> m_finishRaceResult;
    bool m_wasLastRaceLeft = false;                    // of the last one that the server has heard of
    std::map<std::string, int> m_playersEnterPositions;        // in the ratings when the last battle began, by player
    int m_playerEnterSubLeagueIndex = -1;
    std::map<MpRewardType, DropReward> m_lastObtainedRewards;
    std::unique_ptr<MultiplayerTime> m_multiplayerTime;
    Subscription m_tutorialCompleted, m_profileReceived, m_seasonEnded;
};
