// The manager's half that takes one battle from its start to its results.
#include "campaign/StageMetaWrapper.h"
#include "core/Service.h"
#include "economy/RewardManager.h"
#include "engine/Time.h"
#include "garage/Garage.h"
#include "multiplayer/MultiplayerManager.h"
#include "multiplayer/MultiplayerTime.h"
#include "persistence/Persistence.h"
#include "persistence/Protocol.h"
#include "race/modes/MultiplayerRace.h"
#include "raceui/RaceFlow.h"

static constexpr int mostOpponents = 8;                // whatever a server says

static ServerError EmptyGhostError()
{
    return RestError{1, GameErrors::GHOST_EMPTY, "", "Invalid ghost or empty!"}.GetException();
}

// The start

void MultiplayerManager::StartRace(On<RestMpStartBattleResult> onSuccess, OnServerError onFailed)
{
    if (!CheckPlayerProfile(onFailed))
        return;
    newBestTime.reset();
    m_opponents.clear();
    m_lastObtainedRewards.clear();

    const MpUserProfile& player = playerProfile();
    const WebForm form = {FormField("carId", player.carId()), FormField("carClass", player.maxCarClass),
                          FormField("carRating", player.GetCarRating()), FormField("ghostVersion", GhostData::staticGhostVersion())};
    const On<RestMpStartBattleResult> take = [this, onSuccess](const RestMpStartBattleResult& answer)
    {
        LogInfo("[MP] " + answer.ToString());
        m_finishRaceResult.reset();                    // the server has closed that battle by now
        MultiplayerSaveData::Get().SetUnpaidRace(answer.raceId);
        Service<SaveDataProxy>().WriteSoon();          // nothing is written in the race
        m_opponents.clear();
        for (const RestMpStartBattlePlayer& opponent : answer.opponents.value_or(std::vector<RestMpStartBattlePlayer>()))
            if (int(m_opponents.size()) < std::min(multiplayerParams().maxOpponentsCount, mostOpponents))
                m_opponents.emplace_back(std::make_shared<MpRacerInfo>(opponent.playerInfo, opponent.ghost))->isPlayer = false;
        if (onSuccess)
            onSuccess(answer);
    };
    Protocol::GetProtocol().Send(Requests::MP_BATTLE_START, form,
        [this, take, onFailed](const WebAnswer& answer)
        {
            RememberPositions();
            startRaceInfo = GameErrors::ReadResult<RestMpStartBattleResult>(answer.body);
            GameErrors::HandleServerRestError(answer.body, take, onFailed);
        },
        [onFailed](const WebAnswer& failure)
        {
            if (onFailed)
                onFailed(GameErrors::HandleSystemError(failure));
        });
}

void MultiplayerManager::RememberPositions()
{
    m_playersEnterPositions.clear();
    m_playerEnterSubLeagueIndex = -1;
    if (!lobbyResult)
        return;
    for (const auto* list : {&lobbyResult->leaders, &lobbyResult->nearPlayers})
        for (const RestMpPlayerInfo& entry : *list)
            if (!entry.playerId.empty() && m_playersEnterPositions.emplace(entry.playerId, entry.playerPosition).second &&
                entry.isPlayer && projection)
                m_playerEnterSubLeagueIndex = projection->playerSubLeagueIndex;
}

int MultiplayerManager::GetPlayerEnterDiffPosition(const MpPlayerInfoBase& player) const
{
    const auto before = m_playersEnterPositions.find(player.playerId);
    return before == m_playersEnterPositions.end() ? 0 : int(int64_t(player.playerPosition) - before->second);
}

int MultiplayerManager::lastRaceTrackId() const
{
    constexpr int firstTrack = 800001;
    return startRaceInfo ? startRaceInfo->trackId() : lobbyResult ? lobbyResult->trackId() : firstTrack;
}

const StageMetaVask* MultiplayerManager::stageMeta() const
{
    const StageMetaVask* stage = BaseModel::GetById<StageMetaVask>(lastRaceTrackId());
    if (stage && stage->stageType == StageType::Multiplayer)
        return stage;
    LogWarning("[MP] Unknown lastRaceTrackId! Return null stageMeta!");
    return nullptr;
}

// The opponents' ghosts

Task MultiplayerManager::LoadGhosts()
{
    std::vector<Task> downloads;
    for (const std::shared_ptr<MpRacerInfo>& opponent : m_opponents)
        downloads.push_back(LoadGhostCoroutine(opponent, multiplayerParams().loadGhostAttemps, lastRaceTrackId()));
    for (const Task download : downloads)
        co_await download;
}

// What could not be fetched is asked for again; what came and cannot be read is not.
Task MultiplayerManager::LoadGhostCoroutine(std::shared_ptr<MpRacerInfo> opponent, int attempts, int trackId)
{
    struct Download
    {
        bool hasEnded = false;
        std::optional<std::string> bytes;
    };
    constexpr double longestWait = 35;                 // seconds for all attempts; the player looks at a locked lobby meanwhile
    const double end = Time::RealTime() + longestWait;
    opponent->ghostData = nullptr;
    for (int attempt = 0; attempt < std::max(attempts, 1) && Time::RealTime() < end; ++attempt)
    {
        const auto download = std::make_shared<Download>();
        LoadGhostBytes(opponent->restGhost.ghostUrl, [download](const std::string& bytes) { *download = {true, bytes}; },
                       [download](const ServerError&) { download->hasEnded = true; });
        while (!download->hasEnded && Time::RealTime() < end)
            co_await RealSeconds(0.2);
        if (!download->bytes)
            continue;
        if (std::optional<GhostData> ghost = GhostData::SerializeFromBytes(*download->bytes, trackId, RaceType::Multiplayer))
            opponent->ghostData = std::make_shared<GhostData>(std::move(*ghost));
        else
            LogError(fmt::format("[MP] Cannot serialize (from bytes) ghost for: {:.64} by ghostUrl: {:.80}",
                                 opponent->restGhost.player, opponent->restGhost.ghostUrl));
        break;
    }
}

void MultiplayerManager::LoadGhostBytes(const std::string& ghostUrl, On<std::string> onSuccess, OnServerError onFailed)
{
    if (ghostUrl.empty())
        return FailSoon(onFailed, {"[MP] ghostUrl is null or empty"});
    Protocol::GetProtocol().MP_LoadGhost(ghostUrl,
        [onSuccess](const WebAnswer& file) { if (onSuccess) onSuccess(file.body); },
        [onFailed](const WebAnswer& failure) { if (onFailed) onFailed({GameErrors::ForLog(failure)}); });
}

// The racers

std::vector<std::shared_ptr<MpRacerInfo>> MultiplayerManager::GetRacers()
{
    playerProfile();
    std::vector<std::shared_ptr<MpRacerInfo>> racers = m_opponents;
    racers.insert(racers.begin(), m_playerProfile);
    return racers;
}

MpRacers MultiplayerManager::GetRacePlayersSortedByRating()
{
    MpRacers sorted;
    for (const std::shared_ptr<MpRacerInfo>& racer : GetRacers())
        sorted.push_back(racer.get());
    std::ranges::stable_sort(sorted, std::greater(), &MpRacerInfo::playerRating);
    return sorted;
}

MpRacers MultiplayerManager::GetRacePlayersSortedByLastTime()
{
    std::vector<std::shared_ptr<MpRacerInfo>> racers = GetRacers();
    std::ranges::stable_sort(racers, {}, &MpRacerInfo::GetCurrentRaceLastTime);
    MpRacers sorted;
    for (const std::shared_ptr<MpRacerInfo>& racer : racers)
    {
        sorted.push_back(racer.get());
        racer->SetRacePosition(int(sorted.size()));
    }
    return sorted;
}

const MpRacerInfo* MultiplayerManager::FindPlayerInfo(const std::function<bool(const MpRacerInfo&)>& match)
{
    for (const std::shared_ptr<MpRacerInfo>& racer : GetRacers())
        if (match(*racer))
            return racer.get();
    return nullptr;
}

// The end

void MultiplayerManager::FinishAndSaveRace(bool leftFromRace, float time, std::string ghost)
{
    if (!startRaceInfo)
        return;
    const int score = int(time * 1000);
    if (const RestMpGhost* best = FormerBest(); best && !leftFromRace && score < best->score)
        newBestTime = time;
    const MpUserProfile& player = playerProfile();
    m_finishRaceResult = {startRaceInfo->raceId, player.carId(), player.maxCarClass, player.GetCarRating(), score, leftFromRace,
                          std::move(ghost)};
}

static WebForm FormOf(const MpFinishRaceResult& race, bool withRun)
{
    WebForm form = {FormField("carId", race.carId), FormField("carClass", race.carClass), FormField("raceId", race.raceId)};
    if (withRun)
        form.insert(form.end(), {FormField("score", race.score), FormFile("ghost", race.ghost)});
    form.insert(form.end(), {FormField("carStringId", race.carId), FormField("carRating", race.carRating)});
    return form;
}

void MultiplayerManager::GetFinishRaceResults(On<RestMpFinishBattleResult> onSuccess, OnServerError onFailed)
{
    if (MultiplayerRace* race = MultiplayerRace::instance())
        race->HandOverIfDue();
    if (!CheckPlayerProfile(onFailed))
        return;
    if (!m_finishRaceResult)
    {
        LogError("[MP] OnFinishRace s_finishRaceResult is null!");
        return FailSoon(onFailed, RestError{0, MultiplayerErrors::UNKNOWN_RACE}.GetException());
    }

    // A run without its ghost proves nothing, so it is given up and the player is told.
    const MpFinishRaceResult& race = *m_finishRaceResult;
    const bool isGhostLost = !race.leftFromRace && std::ssize(race.ghost) <= multiplayerParams().emptyGhostBytesLength;
    const bool cancels = race.leftFromRace || isGhostLost;
    const On<RestMpFinishBattleResult> take = [=, this, raceId = race.raceId](const RestMpFinishBattleResult& results)
    {
        if (!m_finishRaceResult || m_finishRaceResult->raceId != raceId)       // asked for twice, and paid with the first answer
            return FailSoon(onFailed, RestError{0, MultiplayerErrors::UNKNOWN_RACE}.GetException());
        if (isGhostLost)
            m_finishRaceResult.reset();
        if (isGhostLost || (results.ghostData && results.ghostData->ghostUrl.find("no_ghost") != std::string::npos))
            return FailSoon(onFailed, EmptyGhostError());
        TakeResults(results, onSuccess);
    };
    Protocol::GetProtocol().Ask(cancels ? Requests::MP_BATTLE_CANCEL : Requests::MP_BATTLE_FINISH, FormOf(race, !cancels), take, onFailed);
}

void MultiplayerManager::TakeResults(RestMpFinishBattleResult results, const On<RestMpFinishBattleResult>& onSuccess)
{
    m_wasLastRaceLeft = std::exchange(m_finishRaceResult, {})->leftFromRace;
    MultiplayerSaveData::Get().SetUnpaidRace("");
    if (time() && time()->hasSeasonEnded())
        m_playersEnterPositions.clear();               // in the new one everybody stands elsewhere
    for (int position = 0; RestMpFinishBattlePlayerInfo& racer : *results.raceResults)
        racer.racePosition = ++position;
    UpdateLeagueInfo(*results.projection);
    if (isQualification() && !m_wasLastRaceLeft)
        RewardManager::AddReward(qualificationReward);
    if (onSuccess)
        onSuccess(results);
}

// The game may have ended, or given up, after the server had ended the battle and before its answer was paid. Whoever finishes it once
// more gets that answer again. One that is still open refuses such a finish without a run: he may be driving it on another computer.
void MultiplayerManager::SettleLastRace(std::function<void()> then)
{
    const std::string raceId = MultiplayerSaveData::Get().unpaidRace;
    if (raceId.empty())
        return then();
    const On<RestMpFinishBattleResult> take = [=, this](const RestMpFinishBattleResult& results)
    {
        if (MultiplayerSaveData::Get().unpaidRace == raceId)           // else a second visit has paid it
        {
            MultiplayerSaveData::Get().SetUnpaidRace("");
            m_finishRaceResult.reset();
            PayRewards(*results.projection);
            if (results.raceResults->size() == 1 && results.raceResults->front().score > 0)
                RewardManager::AddReward(qualificationReward);
        }
        then();
    };
    constexpr int anyScore = 1;
    const MpUserProfile& player = playerProfile();
    const MpFinishRaceResult race{raceId, player.carId(), player.maxCarClass, player.GetCarRating(), anyScore};
    Protocol::GetProtocol().Ask(Requests::MP_BATTLE_FINISH, FormOf(race, true), take, [then](auto&) { then(); });
}

std::optional<DropReward> MultiplayerManager::GetCurrentRaceReward() const
{
    if (m_finishRaceResult ? m_finishRaceResult->leftFromRace : m_wasLastRaceLeft)
        return {};
    return isQualification() ? qualificationReward : GetLastObtainedReward(MpRewardType::Race);
}

float MultiplayerManager::GetCurrentTrackBestTime() const
{
    const RestMpGhost* best = FormerBest();
    return newBestTime.value_or(best ? float(best->score) / 1000 : -1);
}

// The track may have turned between the lobby and the start.
const RestMpGhost* MultiplayerManager::FormerBest() const
{
    const bool isTrackOfLobby = lobbyResult && lobbyResult->trackId() == lastRaceTrackId();
    return isTrackOfLobby && lobbyResult->bestGhostOnThisMap ? &*lobbyResult->bestGhostOnThisMap : nullptr;
}

// For the race

std::vector<std::shared_ptr<MpRacerInfo>> MultiplayerBattle::GetRacers()
{
    auto* manager = DependencyInjector::Resolve<MultiplayerManager>();
    return manager ? manager->GetRacers() : std::vector<std::shared_ptr<MpRacerInfo>>();
}

int MultiplayerBattle::gridSize()
{
    const MultiplayerManager& manager = Service<MultiplayerManager>();
    const int opponents = manager.seasonConfig ? manager.seasonConfig->maxOppCountPerRace
                                               : manager.multiplayerParams().maxOpponentsCount;
    return std::max(std::min(opponents, mostOpponents), int(manager.opponents().size())) + 1;
}

MpRacers MultiplayerBattle::GetRacePlayersSortedByLastTime()
{
    return Service<MultiplayerManager>().GetRacePlayersSortedByLastTime();
}

void MultiplayerBattle::FinishAndSaveRace(bool leftFromRace, float time, std::string ghost)
{
    if (auto* manager = DependencyInjector::Resolve<MultiplayerManager>())             // not while the game ends
        manager->FinishAndSaveRace(leftFromRace, time, std::move(ghost));
}

std::shared_ptr<StageMetaWrapper> MultiplayerMetaWrapper::Create()
{
    MultiplayerManager& manager = Service<MultiplayerManager>();
    const StageMetaVask* stage = manager.stageMeta();
    if (!stage)
        return nullptr;
    const auto race = std::make_shared<StageMetaWrapper>(*stage, RaceType::Multiplayer);
    race->maxCarClass = CarClass(manager.playerProfile().maxCarClass);
    return race;
}

void MultiplayerMetaWrapper::StartRace(StageMetaWrapper& race)
{
    const MpUserProfile& player = Service<MultiplayerManager>().playerProfile();
    RaceContextData::RememberRace(race.shared_from_this(), CampaignsIds::MULTIPLAYER);
    CarSelection::SetRaceSelectedCarId(player.carId(), !player.HasChosenCar());
    race.OnStartRace(player.carId());
    LoadChosenRace();
}
