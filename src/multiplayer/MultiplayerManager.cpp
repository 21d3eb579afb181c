#include "multiplayer/MultiplayerManager.h"
#include "account/Account.h"
#include "campaign/screens/WorldMapRootState.h"
#include "core/Service.h"
#include "core/TimeSyncer.h"
#include "core/TimeTracker.h"
#include "data/texts/LocDB.h"
#include "economy/RewardManager.h"
#include "engine/Log.h"
#include "engine/Random.h"
#include "engine/Time.h"
#include "guidance/Guidance.h"
#include "guidance/GuidanceEvents.h"
#include "multiplayer/MultiplayerAvatars.h"
#include "multiplayer/MultiplayerEvents.h"
#include "multiplayer/MultiplayerTime.h"
#include "multiplayer/screens/MultiplayerState.h"
#include "persistence/Persistence.h"
#include "persistence/PersistenceEvents.h"
#include "persistence/Protocol.h"
#include "services/UserProfileSaveData.h"

MultiplayerManager::MultiplayerManager() = default;
MultiplayerManager::~MultiplayerManager() = default;

const MultiplayerTuning::MultiplayerParams& MultiplayerManager::multiplayerParams()
{
    return GlobalParams::instance().multiplayer;
}

MpUserProfile& MultiplayerManager::playerProfile()
{
    if (!m_playerProfile)
        (m_playerProfile = std::make_shared<MpUserProfile>())->Load();
    return *m_playerProfile;
}

// Its life

void MultiplayerManager::Start()
{
    if (TutorialHelper::IsFullyCompleted())
        return Init();
    const auto initIfCompleted = [this](const auto&)
    {
        if (TutorialHelper::IsFullyCompleted())
            Init();
    };
    m_tutorialCompleted = GlobalEventSystem<TutorialFullyCompletedEvent>::Subscribe([this](auto&) { Init(); });
    m_profileReceived = GlobalEventSystem<OtherUserProfileRecievedEvent>::Subscribe(initIfCompleted);
}

void MultiplayerManager::Init()
{
    constexpr float serverNeeds = 10;                  // seconds to open the next season
    if (std::exchange(inited, true))
        return;
    m_multiplayerTime = std::make_unique<MultiplayerTime>();
    m_seasonEnded = MultiplayerTime::SeasonTimeIsUpEvent.Subscribe([this]
    {
        CoroutineUtilities::CallAfterSecondsRealtime(*this, serverNeeds, [this] { GetState({}, {}, true); });
    });
}

void MultiplayerManager::Update()
{
    if (inited && States::IsCurrent<WorldMapState, MultiplayerState>())
        m_multiplayerTime->Update(Time::Delta());
}

// Requests

void MultiplayerManager::FailSoon(OnServerError onFailed, ServerError error)
{
    if (onFailed)
        CoroutineUtilities::CallOnNextFrame(*this, [onFailed, error] { onFailed(error); });
}

bool MultiplayerManager::CheckPlayerProfile(const OnServerError& onFailed)
{
    if (!ProfileSync::svLoginToken().empty())
        return true;
    const RestError error{0, GameErrors::TOKEN_NULL, "", "Token is null or empty!"};
    LogInfo("[MP] CheckPlayerProfile error: " + error.ToString());
    FailSoon(onFailed, error.GetException());
    return false;
}

void MultiplayerManager::GetState(On<RestMpStateResult> onSuccess, OnServerError onFailed, bool force)
{
    if (!inited || !CheckPlayerProfile(onFailed))
        return;
    const int keptFor = multiplayerParams().requestGetStateTimeoutSeconds;
    if (!force && keptFor > 0 && stateResult && Service<TimeTracker>().GetTimeLeft(TimerNames::MP_GET_STATE) > 0)
        return onSuccess ? onSuccess(*stateResult) : void();

    const On<RestMpStateResult> take = [this, keptFor, onSuccess](const RestMpStateResult& answer)
    {
        stateResult = answer;
        season = answer.season;
        if (keptFor > 0)
            Service<TimeTracker>().SetupTimer(TimerNames::MP_GET_STATE, keptFor);
        const bool isInLobby = States::IsCurrent<MultiplayerState>();  // its clock knows the track's time, and this answer does not
        m_multiplayerTime->Set(season->timeLeftSeconds, isInLobby ? int(m_multiplayerTime->trackTimeLeft()) : 0);
        if (onSuccess)
            onSuccess(answer);
    };
    Protocol::GetProtocol().Send(Requests::MP_STATE, {},
        [take, onFailed](const WebAnswer& answer)
        {
            GameErrors::HandleServerRestError(answer.body, take, onFailed);
            TimeSyncer::SyncTime(answer);
        },
        [onFailed](const WebAnswer& failure)
        {
            if (onFailed)
                onFailed(GameErrors::HandleSystemError(failure));
        });
}

void MultiplayerManager::Enter(On<RestMpEnterResult> onSuccess, OnServerError onFailed, int profileTries)
{
    constexpr int mostTries = 2;
    if (!CheckPlayerProfile(onFailed))
        return;
    Protocol::GetProtocol().Ask<RestMpEnterResult>(Requests::MP_ENTER, {}, [=, this](const RestMpEnterResult& answer)
    {
        if (answer.firstEntry || answer.lobby->iconUrl.empty())
        {
            if (profileTries == mostTries)
                return FailSoon(onFailed, RestError{0, MultiplayerErrors::NO_PROFILE}.GetException());
            return CreateProfile(profileTries == 0, [=, this] { Enter(onSuccess, onFailed, profileTries + 1); });
        }
        const std::optional<RestMpSeasonConfig>& config = answer.mpConfig->currentSeasonConfig;        // none between two seasons
        if (seasonConfig && (!config || seasonConfig->seasonId != config->seasonId))
            m_playersEnterPositions.clear();
        seasonConfig = config;
        season = answer.season;
        UpdateInfo(*answer.lobby);
        if (m_multiplayerTime && season)
            m_multiplayerTime->Set(season->timeLeftSeconds, answer.lobby->timeUntilMapChangeSec);
        SettleLastRace([onSuccess, answer]
        {
            if (onSuccess)
                onSuccess(answer);
        });
    }, onFailed);
}

// With one of the game's pictures, and his name on the social network if the league can use it. The server may still refuse that
// name, so a second try goes without it. The lobby then lets him change both.
void MultiplayerManager::CreateProfile(bool withSocialName, std::function<void()> then)
{
    MultiplayerSaveData::Get().SetFirsEntry(true);
    const std::string& socialName = Record<UserProfileSaveData>().fbName;
    const bool isUsable = withSocialName && socialName != UserProfileSaveData().fbName && MultiplayerUtils::IsValidName(socialName);
    const int avatar = RandomSequence().Next(std::max(maxAvatarsCount(), 1));
    const std::string newcomer = FormatText(LocDB::Get("#mp_newcomer"), RandomSequence().Next(1000, 10000));
    ChangeProfile(isUsable ? socialName : newcomer, MultiplayerAvatars::GetAvatarBytes(avatar), [then](auto&) { then(); },
                  [then](auto&) { then(); });
}

void MultiplayerManager::ChangeProfile(const std::string& nickname, std::string picture, On<RestMpLobbyResult> onSuccess,
                                       OnServerError onFailed)
{
    if (!CheckPlayerProfile(onFailed))
        return;
    WebForm form;
    if (!nickname.empty())
        form.push_back(FormField("name", nickname));
    if (!picture.empty())
        form.push_back(FormFile("fbIcon", std::move(picture)));
    Protocol::GetProtocol().Ask<RestMpLobbyResult>(Requests::MP_CHANGE_PROFILE, std::move(form), [this, onSuccess](const auto& lobby)
    {
        playerProfile().LoadFrom(lobby, true);
        if (onSuccess)
            onSuccess(lobby);
    }, onFailed);
}

void MultiplayerManager::ConfirmRewardClaimed(RestMpRewardReason reason, On<RestMpRewardClaimedResult> onSuccess,
                                              OnServerError onFailed)
{
    if (!CheckPlayerProfile(onFailed))
        return;
    const int season = MultiplayerSaveData::Get().claimedSeason;
    if (reason == RestMpRewardReason::SEASON_END)
        Protocol::GetProtocol().Ask(Requests::MP_REWARD_CLAIMED, season < 0 ? WebForm() : WebForm{FormField("seasonId", season)}, onSuccess,
                                    onFailed);
    else if (reason == RestMpRewardReason::SL_ENTER && m_lastObtainedRewards.erase(MpRewardType::LeagueUp) > 0 && onSuccess)
        onSuccess({});
}

void MultiplayerManager::LoadRatingsCurrent(On<RestMpRatingsBaseResult> onSuccess, OnServerError onFailed)
{
    const WebForm form = {FormField("playersBefore", multiplayerParams().ratingsCurrentPlayersCountBefore),
                          FormField("playersAfter", multiplayerParams().ratingsCurrentPlayersCountAfter)};
    if (CheckPlayerProfile(onFailed))
        Protocol::GetProtocol().Ask<RestMpRatingsCurrentResult>(Requests::MP_RATINGS_CURRENT, form, onSuccess, onFailed);
}

void MultiplayerManager::LoadRatingsTop(On<RestMpRatingsBaseResult> onSuccess, OnServerError onFailed)
{
    const WebForm form = {FormField("count", multiplayerParams().ratingsTopCount)};
    if (CheckPlayerProfile(onFailed))
        Protocol::GetProtocol().Ask<RestMpRatingsTopResult>(Requests::MP_RATINGS_TOP, form, onSuccess, onFailed);
}

void MultiplayerManager::LoadSeasonsChronology(On<RestMpSeasonsChronologyResult> onSuccess, OnServerError onFailed)
{
    if (!CheckPlayerProfile(onFailed))
        return;
    Protocol::GetProtocol().Ask<RestMpSeasonsChronologyResult>(Requests::MP_CHRONOLOGY, {}, [onSuccess](const auto& answer)
    {
        std::vector<RestMpSeasonHistory> seasons = answer.seasons.value();
        for (RestMpSeasonHistory& past : seasons)
            for (int position = 0; RestMpPlayerInfo& player : past.topPlayers)
                player.playerPosition = ++position;
        if (onSuccess)
            onSuccess({std::move(seasons)});
    }, onFailed);
}

// The league

std::span<const RestMpSubLeagueConfig> MultiplayerManager::leaguesMeta() const
{
    if (!seasonConfig || seasonConfig->leagueConfigs.empty())
        return {};
    return seasonConfig->leagueConfigs.front().subLeagueConfigs;
}

std::span<const RestMpTopRewardConfig> MultiplayerManager::topRewardsMeta() const
{
    return seasonConfig ? seasonConfig->seasonTopRewardConfigs : std::span<const RestMpTopRewardConfig>();
}

const RestMpSubLeagueConfig* MultiplayerManager::GetSubLeagueConfig(int index) const
{
    return index >= 0 && index < int(leaguesMeta().size()) ? &leaguesMeta()[size_t(index)] : nullptr;
}

const RestMpSubLeagueConfig* MultiplayerManager::GetCurrentSubLeagueConfig() const
{
    return projection ? GetSubLeagueConfig(projection->csSubLeagueIndex) : nullptr;
}

void MultiplayerManager::UpdateInfo(const RestMpLobbyResult& lobby)
{
    lobbyResult = lobby;
    if (lobby.projection)
        TakeProjection(*lobby.projection);
    playerProfile().LoadFrom(lobby, false);
    if (lobby.projection)
        PayRewards(*lobby.projection);
}

void MultiplayerManager::UpdateLeagueInfo(const RestMpLobbyProjection& newProjection)
{
    TakeProjection(newProjection);
    PayRewards(newProjection);
}

void MultiplayerManager::TakeProjection(const RestMpLobbyProjection& newProjection)
{
    if (!seasonConfig || seasonConfig->leagueConfigs.empty())
        return;
    const auto subLeague = [this](int index)
    {
        const RestMpSubLeagueConfig* config = GetSubLeagueConfig(index);
        return config ? std::optional(*config) : std::nullopt;
    };
    projection = newProjection;
    const int own = projection->playerSubLeagueIndex, next = projection->nextPlayerSubLeagueIndex;
    leagueConfig = subLeague(own);
    leagueNextConfig = subLeague(next > own ? next : -1);

    if (leagueConfig)
    {
        const RestReward money{leagueConfig->qualiReward.soft, leagueConfig->qualiReward.hard};
        qualificationReward = DropReward::Create(&money, true);
    }
    if (leagueConfig || leagueNextConfig)
        playerProfile().ratingNext = (leagueNextConfig ? leagueNextConfig : leagueConfig)->minRating;
    if (m_playerEnterSubLeagueIndex != -1 && m_playerEnterSubLeagueIndex != own)
        m_playersEnterPositions.clear();
}

void MultiplayerManager::PayRewards(const RestMpLobbyProjection& listed)
{
    if (const DropReward reward = listed.FindReward(RestMpRewardReason::SL_ENTER); !reward.IsEmpty())
    {
        RewardManager::AddReward(m_lastObtainedRewards[MpRewardType::LeagueUp] = reward);
        if (leagueConfig)
            GlobalEventSystem<MultiplayerLeagueUpEvent>::Raise({&*leagueConfig, &reward});
    }
    if (const DropReward reward = listed.FindReward(RestMpRewardReason::BATTLE); !reward.IsEmpty() && !isQualification())
        RewardManager::AddReward(m_lastObtainedRewards[MpRewardType::Race] = reward);
}

std::optional<DropReward> MultiplayerManager::GetLastObtainedReward(MpRewardType type) const
{
    const auto found = m_lastObtainedRewards.find(type);
    return found == m_lastObtainedRewards.end() ? std::nullopt : std::optional(found->second);
}
