#include "account/SyncManager.h"
#include "account/ProfileChecks.h"
#include "account/SocialManager.h"
#include "account/screens/UISyncSelectProgressModalPanel.h"
#include "core/Service.h"
#include "data/GameVersion.h"
#include "data/texts/LocDB.h"
#include "engine/Log.h"
#include "engine/Time.h"
#include "engine/input/Input.h"
#include "engine/stores/Preferences.h"
#include "flow/UIModalWindowContext.h"
#include "foundation/CryptUtils.h"
#include "persistence/Career.h"
#include "persistence/Persistence.h"
#include "persistence/PersistenceEvents.h"
#include "race/Race.h"
#include "raceui/RaceStates.h"
#include "services/UserProfileSaveData.h"

namespace
{
constexpr int leastUploadPeriod = 10, afterRaceInterval = 10;          // seconds
constexpr double mostPause = 60;                       // between two presses of a player who is there, seconds

SaveDataManager& LoadedProfile()
{
    return *Service<SaveDataProxy>().saveDataManager;
}

LastPlayedSaveData& OwnTimes()
{
    return LoadedProfile().Get<LastPlayedSaveData>();
}

// A record that the profile lacks is as a new player has it.
template<class T>
T RecordIn(const SaveRecords& profile)
{
    const auto* record = profile.Find(TypeOf<T>()->name);
    return record ? static_cast<const T&>(**record) : T();
}

// The text of the profile, with another record in the place of the player's own.
std::string ProfileWithUser(const UserProfileSaveData& user)
{
    return LoadedProfile().GetCurrentJsonProfileWith(std::make_unique<UserProfileSaveData>(user));
}

// Tokens belong to this device. The server knows only their hashes, and another device must not get them.
std::string ProfileForServer()
{
    UserProfileSaveData user = LoadedProfile().Get<UserProfileSaveData>();
    user.svLoginToken.reset();
    user.fbLoggedUserToken.reset();
    user.isApart = Career::IsAway();
    return ProfileWithUser(user);
}

// Screens end with their state, which may be left while an answer is on its way.
ContextOwner* IfStillShown(ContextOwner* screens)
{
    return screens == ContextOwner::ofState() ? screens : nullptr;
}

void HideWorkingMessage(ContextOwner* screens)
{
    if (screens && screens->IsActive<UIModalWindowContext>())
        screens->Hide<UIModalWindowContext>();
}

// The key of a text for the player. What has no refusal in its body comes from a proxy, or something else in the server's place.
std::string WhyFailed(const WebAnswer& answer)
{
    const std::optional<RestError> refusal = GameErrors::ReadRefusal(answer.body);
    if (refusal && LocDB::HasKey(refusal->LowerCaseKey()))
        return refusal->LowerCaseKey();
    if (answer.status >= 500)
        return "#error_internal_error";
    return answer.status >= 400 ? "#sync_refused" : Protocol::GetProtocol().whyOffline();
}

void CallIfGiven(const SyncManager::Action& action)
{
    if (action)
        action();
}

PlayerDataWillBeUpdatedFromServerEvent::Records RecordsByType(const SaveRecords& records)
{
    PlayerDataWillBeUpdatedFromServerEvent::Records byType;
    for (const auto& [name, record] : records)
        byType[typeid(*record)] = record.get();
    return byType;
}
}

// For the rest of the game

SyncState ProfileSync::currentSyncState()
{
    const SyncManager* sync = DependencyInjector::Resolve<SyncManager>();
    return sync ? sync->currentSyncState() : SyncState::Offline;
}

bool ProfileSync::HasCopyOnServer()
{
    const SyncManager* sync = DependencyInjector::Resolve<SyncManager>();
    return sync && sync->hasCopyOnServer();
}

std::string ProfileSync::WhyNotCopied()
{
    const SyncManager* sync = DependencyInjector::Resolve<SyncManager>();
    return sync ? sync->WhyNotCopied() : "";
}

std::string ProfileSync::svLoginToken()
{
    return TokenFor(Protocol::GetProtocol().audience());
}

std::string ProfileSync::TokenFor(std::string_view audience)
{
    SaveDataProxy* saves = DependencyInjector::Resolve<SaveDataProxy>();
    const UserProfileSaveData* user = saves ? &saves->Get<UserProfileSaveData>() : nullptr;
    return user && user->svAudience == audience ? user->svLoginToken.value_or("") : "";
}

void ProfileSync::Request()
{
    if (SyncManager* sync = Protocol::GetProtocol().HasServer() ? DependencyInjector::Resolve<SyncManager>() : nullptr)
        sync->Synchronize(nullptr);
}

std::string ProfileSync::GetProfileForReport()
{
    UserProfileSaveData user = LoadedProfile().Get<UserProfileSaveData>();
    user.HideUserDataAndSetFBName(UserProfileSaveData().fbName);
    return ProfileWithUser(user);
}

std::string ProfileSync::GetProgressForReport()
{
    const std::optional<ProgressEssence> progress = Service<SyncManager>().GetLocalProgress();
    return progress ? progress->ToString() : "";
}

// The state

void SyncManager::Awake()
{
    m_recordSaved = LoadedProfile().SaveDataInvalidated.Subscribe([this] { m_dataIsDirty = true; });
    m_earned = SaveDataBase::DataInvalidatedEvent.Subscribe([this, pressBeforeStart = Input::LastPress()](const SaveDataBase& record)
    {
        const std::string_view name = FindType(typeid(record))->name;
        m_hasEarned |= SaveDataManager::WhatIfLost(name) != IfLost::Nothing;
        // Where nobody is, VIP ends and a subscriber gets his coins all the same.
        const bool hasPressed = Input::LastPress() != pressBeforeStart && Time::UnscaledNow() - Input::LastPress() < mostPause;
        if ((RaceGameCtx::instance || hasPressed) && SaveDataManager::TellsOfPlay(name))
            OwnTimes().NotePlay();
    });
    if (ProfileStore().WasRepaired())                // what is left has grown from none of the copies
        OwnTimes().Forget();
    m_reset = GlobalEventSystem<ResetAllEvent>::Subscribe([this](auto&)                    // the old progress stays in the cloud as it is
    {
        m_uploads.Stop();
        SetSyncState(SyncState::Offline);
    });
}

void SyncManager::SetSyncState(SyncState state)
{
    m_state = state;
    if (state == SyncState::AutoSync && !m_uploads.IsRunning())
        m_uploads = UploadWhenChanged();
    else if (state == SyncState::Conflict)
        m_uploads.Stop();
    GlobalEventSystem<SyncStateChanged>::Raise({state});
}

std::string SyncManager::WhyNotCopied() const
{
    if (m_failures > 1)                                // a lost connection may be back at once
        return m_lastFailure;
    const bool isUnlinked = !m_unknownCopy.empty() && !seal.IsOn(m_unknownCopy) && !Protocol::GetProtocol().isOwnServer;
    return isUnlinked ? unlinked : seal.HasLostLinks() ? linksLost : "";
}

void SyncManager::NoteRead()
{
    if (m_state != SyncState::AutoSync || WhyNotCopied() != linksLost)         // all else ends by itself
        return;
    seal.ForgetLostLinks();
    ForceUpdateStateEvent();
}

bool SyncManager::IsFBLogged() const
{
    return LoadedProfile().Get<UserProfileSaveData>().IsFBAttachedToProfile();
}

std::optional<ProgressEssence> SyncManager::GetLocalProgress() const
{
    return ProgressEssence::Extract(LoadedProfile().GetSaveData());
}

std::optional<ProgressEssence> SyncManager::GetConflictProgress() const
{
    return m_conflictSyncData ? std::optional(m_conflictSyncData->progress) : std::nullopt;
}

const char* SyncManager::GetConflictMessage() const
{
    return HasBegunAnew() ? "#sync_choose_after_reset" : m_hasCopyChanged ? "#sync_choose_changed" : "#sync_choose_message";
}

bool SyncManager::HasBegunAnew() const
{
    return m_conflictSyncData && OwnTimes().HasBegunAnewAfter(m_conflictSyncData->lastPlayed);
}

bool SyncManager::CanTakeServerProfile(ContextOwner& screens) const
{
    return !m_conflictSyncData || ProfileChecks::CanTakeOver(m_conflictSyncData->gameVersion, screens);
}

void SyncManager::OnLoginToServerSuccess(SocialNetworkType platform, const ServerAuthenticationResponse& answer)
{
    m_uploadPeriod = m_uploadPeriod.value_or(answer.desiredAutoSynchronizationPeriodInSec);
    seal.NoteSignIn(answer.identities);
    CheckLocalStateForConflictsAndSetState(answer);
    GlobalEventSystem<SyncWithPlatformResultEvent>::Raise({m_state, platform, true});
}

void SyncManager::OnLoginToServerFail(SocialNetworkType platform)
{
    ForceUpdateStateEvent();
    GlobalEventSystem<SyncWithPlatformResultEvent>::Raise({m_state, platform, false});
}

std::optional<SyncManager::SyncData> SyncManager::CreateSyncData(const std::string& copy) const
{
    const std::optional<std::string> json = seal.Open(copy);
    const std::optional<SaveRecords> records = json ? SaveDataManager::ReadWholeProfile(*json) : std::nullopt;
    const std::optional<ProgressEssence> progress = records ? ProgressEssence::Extract(*records) : std::nullopt;
    if (!progress)
        return std::nullopt;
    const UserProfileSaveData user = RecordIn<UserProfileSaveData>(*records);
    const LastPlayedSaveData lastPlayed = RecordIn<LastPlayedSaveData>(*records);
    const bool hasCareerHere = Career::HasBegun() || (Career::IsAway() && !lastPlayed.IsLaterThan(OwnTimes()));
    return SyncData{*json, *progress, lastPlayed, user.gameVersion, user.isApart && !hasCareerHere};
}

SyncManager::Newer SyncManager::FindNewer(const SyncData& copy) const
{
    using enum Newer;
    const bool isOfNewerGame = copy.gameVersion > GameVersion::versionAsLinearNumber() ||
                               Service<ProfileChecks>().remoteControlState() == RemoteControlState::VersionDowngrade;
    const Newer servers = isOfNewerGame ? Both : Servers;               // more might go than this game can see
    if (copy.isOfOtherCareer)
        return servers;                                // it takes the place of nothing
    const bool isOwnLater = OwnTimes().IsLaterThan(copy.lastPlayed), isCopyLater = copy.lastPlayed.IsLaterThan(OwnTimes());
    if (isOwnLater != isCopyLater)
        return isOwnLater ? Own : servers;             // the later one has grown from the other

    std::optional<ProgressEssence> own = GetLocalProgress();
    if (!own)
        return Both;
    if (!isOwnLater)                                   // VIP that has only run out brings nothing back
        std::tie(own->vipLevel, own->vipDays) = std::tie(copy.progress.vipLevel, copy.progress.vipDays);
    const bool hasOwnMore = own->HasMoreThan(copy.progress), hasCopyMore = copy.progress.HasMoreThan(*own);
    if (!isOwnLater)                                   // what differs has changed by itself
        return hasCopyMore && !hasOwnMore ? servers : Own;
    if (!hasOwnMore && !hasCopyMore)
        return servers;
    // Else one is new or was repaired; or the career came along from elsewhere, where a stranger may have given it all that it has more.
    const bool isPlayedOnBoth = OwnTimes().HasBeenSameAs(copy.lastPlayed);
    return isPlayedOnBoth || (hasOwnMore && (hasCopyMore || Career::HasBegun())) ? Both : hasOwnMore ? Own : servers;
}

void SyncManager::CheckLocalStateForConflictsAndSetState(const ServerAuthenticationResponse& answer)
{
    if (!answer.svUserState.empty() && !seal.IsOn(answer.svUserState))
    {
        LogWarning("[Sync] The server's copy was not made by a computer that this one knows, and counts as none");
        m_unknownCopy = answer.svUserState;
    }
    std::optional<SyncData> server = CreateSyncData(answer.svUserState), other = CreateSyncData(answer.conflictingUserState);
    m_isLastServerUserStateIsConflicted = answer.IsConflict();
    m_copyOnServer = CryptUtils::CalcMD5(answer.svUserState);
    m_hasCopyOnServer = server.has_value();
    m_dataIsDirty |= !server || OwnTimes().IsLaterThan(server->lastPlayed);
    const bool offersServer = server && FindNewer(*server) != Newer::Own, offersOther = other && FindNewer(*other) != Newer::Own;
    if (!offersServer && !offersOther)
        return GoOnWithOwn(server);

    m_conflictSyncData = offersServer && (!offersOther || server->progress > other->progress) ? server : other;        // of two the better
    m_hasCopyChanged |= m_state == SyncState::AutoSync;
    LogInfo(fmt::format("[Sync] Detected conflict states, local: {} server: {}", GetLocalProgress().value_or(ProgressEssence()).ToString(),
                        m_conflictSyncData->progress.ToString()));
    SetSyncState(SyncState::Conflict);
}

void SyncManager::GoOnWithOwn(const std::optional<SyncData>& copy)
{
    if (copy)
        OwnTimes().TakePlaceOf(copy->lastPlayed);
    if (m_isLastServerUserStateIsConflicted)
        SendLocalDataToServer([] { LogInfo("[Sync] Sending resolve Ok"); }, [] { LogWarning("[Sync] Sending resolve Error"); });
    LogInfo("[Sync] No state conflicts.");
    SetSyncState(SyncState::AutoSync);
}

// A conflict

void SyncManager::OnApplicationFocus(bool hasFocus)
{
    if (hasFocus)
        LookForNewerProfile();
}

void SyncManager::Update()
{
    const double lastPress = std::exchange(m_lastPress, Input::LastPress());
    if (m_lastPress - lastPress > mostPause)
        LookForNewerProfile();
}

// Whoever comes back to this game may have played on another computer. His own server knows no other.
void SyncManager::LookForNewerProfile()
{
    const auto isWaiting = [this] { return m_state == SyncState::AutoSync && !m_isUploading && !RaceGameCtx::instance; };
    if (!isWaiting() || Protocol::GetProtocol().isOwnServer)
        return;
    const auto onAnswer = [self = Ref<SyncManager>(this), isWaiting](const ServerAuthenticationResponse& answer)
    {
        if (self && isWaiting() && CryptUtils::CalcMD5(answer.svUserState) != self->m_copyOnServer)
            self->OnLoginToServerSuccess(Service<SocialManager>().currentSocialNetwork, answer);
    };
    Protocol::GetProtocol().Ask<ServerAuthenticationResponse>(Requests::SYNCHRONIZATION_DOWNLOAD, {}, onAnswer, [](const ServerError&) {});
}

void SyncManager::SettleConflict(ContextOwner& screens, OnSyncChoice onSettled)
{
    if (MustChoose())
        StartSyncProcess(&screens, true, std::move(onSettled), true);
    else
        onSettled(SettleWithoutQuestion());
}

// He may have played on since it came up, so it is looked at anew.
SyncUserChoice SyncManager::SettleWithoutQuestion()
{
    if (m_conflictSyncData && FindNewer(*m_conflictSyncData) == Newer::Servers)
    {
        m_hasTakenNewer = true;
        SetSyncState(SyncState::AutoSync);
        ApplyDataToLocalAndSendResolveState({}, {});
        return SyncUserChoice::Server;
    }
    m_dataIsDirty = true;
    GoOnWithOwn(m_conflictSyncData);
    return SyncUserChoice::Local;
}

// Up and down

// What is earned does not wait for the period to end, and nothing does while the server has no copy or the last upload failed.
Task SyncManager::UploadWhenChanged()
{
    const int period = std::max(m_uploadPeriod.value_or(0), leastUploadPeriod);
    while (true)
    {
        const double end = Time::UnscaledNow() + period;
        do
            co_await RealSeconds(leastUploadPeriod);
        while (!m_hasEarned && m_hasCopyOnServer && m_copyOnServer && Time::UnscaledNow() < end);
        while (States::IsCurrent<RacePlayState>() || Service<ProfileChecks>().remoteControlState() != RemoteControlState::OK)
            co_await RealSeconds(afterRaceInterval);
        if (m_dataIsDirty && m_copyOnServer)
            SendLocalDataToServer({}, [this] { if (m_hasCopyChanged) GetSaveDataFromServer({}, {}); });
        else if (m_dataIsDirty)
            GetSaveDataFromServer([this] { if (m_state == SyncState::AutoSync) SendLocalDataToServer({}, {}); }, {});
    }
}

// One after the other, since each names the copy that it replaces. If that is not the one on the server, the server refuses.
Task SyncManager::SendLocalDataToServer(Action onSuccess, Action onFail)
{
    if (ProfileSync::svLoginToken().empty())
    {
        LogWarning("[Sync] Cannot send Profile to server, svLoginToken is null");
        CallIfGiven(onFail);
        co_return;
    }
    if (Service<ProfileChecks>().remoteControlState() == RemoteControlState::VersionDowngrade)
    {
        m_lastFailure = "#remote_control_VersionDowngrade_message";    // the copy would lack what this game cannot read
        CallIfGiven(onFail);
        co_return;
    }
    const SyncState stateBefore = m_state;
    while (m_isUploading)
        co_await NextFrame();
    if (m_state == SyncState::Conflict && stateBefore != m_state)      // a copy from elsewhere has come up meanwhile
    {
        CallIfGiven(onFail);
        co_return;
    }
    m_isUploading = true;
    OwnTimes().NoteCopy();
    m_dataIsDirty = m_hasEarned = false;
    const bool resolves = m_isLastServerUserStateIsConflicted;
    const std::string replaced = m_copyOnServer.value_or(""), profile = seal.Put(ProfileForServer());

    // This device must never have less than the server has got from it, whatever happens next.
    const Task written = Service<SaveDataProxy>().AfterWriting([](bool) {});
    co_await written;

    const AwaitedAnswer answer;
    Protocol::GetProtocol().Send(resolves ? Requests::AUTHENTICATION_RESOLVE : Requests::SYNCHRONIZATION_UPLOAD,
                                 {FormField("userState", profile), FormField(Requests::FIELD_REPLACED_STATE, replaced)},
                                 answer.Receiver(), answer.Receiver());
    co_await answer.Arrival();
    m_isUploading = false;
    const bool isUploaded = TakeAnswerToUpload(*answer, profile);
    if (isUploaded && resolves)
        m_isLastServerUserStateIsConflicted = false;
    CallIfGiven(isUploaded ? onSuccess : onFail);
}

// True when the server now has that copy.
bool SyncManager::TakeAnswerToUpload(const WebAnswer& answer, const std::string& copy)
{
    if (!answer.Succeeded() || !GameErrors::ReadResult<ServerPostResponse>(answer.body))       // a login page has a good status too
    {
        LogWarning("[Sync] Error send data to Server: " + GameErrors::ForLog(answer));
        const std::optional<RestError> refusal = GameErrors::ReadRefusal(answer.body);
        m_hasCopyChanged = refusal && refusal->code == GameErrors::USER_STATE_CHANGED;
        m_dataIsDirty = true;
        m_copyOnServer.reset();                        // it may have arrived all the same
        CountFailure(answer);
        return false;
    }
    m_copyOnServer = CryptUtils::CalcMD5(copy);
    m_hasCopyOnServer = true;
    m_hasCopyChanged = false;
    m_lastFailure.clear();
    if (std::exchange(m_failures, 0) > 1)
        ForceUpdateStateEvent();
    LogInfo("[Sync] Success Send to Server");
    return true;
}

void SyncManager::CountFailure(const WebAnswer& answer)
{
    const bool isStateOfItsOwn = answer.status == 401 || answer.status == 409;         // signed out; in conflict
    const std::string shownBefore = WhyNotCopied();
    m_lastFailure = isStateOfItsOwn ? "" : WhyFailed(answer);
    m_failures += !isStateOfItsOwn;
    if (WhyNotCopied() != shownBefore)
        ForceUpdateStateEvent();
}

// Not during an upload: it would answer with the copy that is just being replaced, which counts as another computer's until then.
Task SyncManager::GetSaveDataFromServer(Action onSuccess, Action onFail)
{
    while (m_isUploading)
        co_await NextFrame();
    if (ProfileSync::svLoginToken().empty())
    {
        LogWarning("[Sync] Cannot get Profile from server, svLoginToken is null");
        CallIfGiven(onFail);
        co_return;
    }
    const WebCallback onAnswer = [self = Ref<SyncManager>(this), onSuccess, onFail](const WebAnswer& answer)
    {
        if (!self)
            return;
        const auto result = answer.Succeeded() ? GameErrors::ReadResult<ServerAuthenticationResponse>(answer.body) : std::nullopt;
        if (!result)
        {
            LogWarning("[Sync] Error get data from Server: " + GameErrors::ForLog(answer));
            self->CountFailure(answer);
            return CallIfGiven(onFail);
        }
        self->OnLoginToServerSuccess(Service<SocialManager>().currentSocialNetwork, *result);
        LogInfo("[Sync] Success Get from Server");
        CallIfGiven(onSuccess);
    };
    Protocol::GetProtocol().Send(Requests::SYNCHRONIZATION_DOWNLOAD, {}, onAnswer, onAnswer);
}

void SyncManager::ApplyDataToLocalAndSendResolveState(Action onSuccess, Action onFail)
{
    // Read afresh: those who hear of it change the records, and the player may choose it a second time.
    const std::optional<SaveRecords> incoming = m_conflictSyncData ? SaveDataManager::ReadWholeProfile(m_conflictSyncData->jsonData)
                                                                   : std::nullopt;
    if (!incoming)
        return CallIfGiven(onFail);
    if (m_conflictSyncData->isOfOtherCareer)
        Service<SaveDataProxy>().LeaveHome();          // first, since those who hear of it also save what is in use
    const LastPlayedSaveData givenUp = m_conflictSyncData->isOfOtherCareer ? LastPlayedSaveData() : OwnTimes();
    const auto inUse = RecordsByType(LoadedProfile().GetSaveData()), fromServer = RecordsByType(*incoming);
    GlobalEventSystem<PlayerDataWillBeUpdatedFromServerEvent>::Raise({inUse, fromServer});
    LoadedProfile().SetCurrentSavedData(*incoming);
    Service<ProfileChecks>().CheckClientForRemoteControl();
    GlobalEventSystem<PlayerDataHasAppliedFromServerEvent>::Raise({});
    OwnTimes().times = m_conflictSyncData->lastPlayed.times;            // what has changed with it was no play
    OwnTimes().NoteGivenUp(givenUp);
    LogInfo("[Sync] Local state successfuly replaced from server");
    LogInfo("[Sync] Success applied data from Server");
    SendLocalDataToServer(std::move(onSuccess), std::move(onFail));
    GlobalEventSystem<OtherUserProfileRecievedEvent>::Raise({});
}

// With the player

void SyncManager::Synchronize(ContextOwner* screens)
{
    UIModalWindowContext::ShowWorkingMessage(screens, "#sync_comparing_message");
    GetSaveDataFromServer(
        [this, screens]
        {
            if (m_state == SyncState::AutoSync)
                ForceSaveProgressToServer(IfStillShown(screens));
            else
                StartSyncProcess(IfStillShown(screens), true);
        },
        [this, screens] { ShowSyncErrorMessage(IfStillShown(screens), m_lastFailure); });
}

void SyncManager::ForceSaveProgressToServer(ContextOwner* screens)
{
    if (m_state == SyncState::AutoSync)
        OnUserChoseConflictResolve(screens, SyncUserChoice::Local, nullptr);
}

void SyncManager::StartSyncProcess(ContextOwner* screens, bool forceResolve, OnSyncChoice onChosen, bool cancelableByButtonOnly)
{
    if (m_state != SyncState::Conflict && !forceResolve)
        return ShowSyncOkMessage(screens);
    if (!screens)
        return;
    if (m_state == SyncState::Conflict && !MustChoose())
    {
        const SyncUserChoice settled = SettleWithoutQuestion();
        ShowSyncOkMessage(screens);
        if (onChosen)
            onChosen(settled);
        return;
    }
    HideWorkingMessage(screens);
    UISyncSelectProgressModalPanel::Show(*screens, GetLocalProgress(), GetConflictProgress(),
                                         [self = Ref<SyncManager>(this), screens, onChosen, cancelableByButtonOnly](SyncUserChoice choice)
    {
        if (self)
            self->OnUserChoseConflictResolve(screens, choice, onChosen, cancelableByButtonOnly);
    }).SetCancelableByButtonOnly(cancelableByButtonOnly);
}

void SyncManager::OnUserChoseConflictResolve(ContextOwner* screens, SyncUserChoice choice, OnSyncChoice onChosen, bool cancelableByButtonOnly)
{
    if (choice == SyncUserChoice::Cancel)
        return LogInfo("[Sync] User cancel resolve conflict");
    UIModalWindowContext::ShowWorkingMessage(screens, "#sync_saving_message");
    const auto end = [=, this](bool succeeded) -> Action
    {
        return [=, this]
        {
            if (succeeded)
            {
                SetSyncState(SyncState::AutoSync);
                ShowSyncOkMessage(IfStillShown(screens));
            }
            else
                ShowSyncErrorMessage(IfStillShown(screens), m_lastFailure);
            if (m_state == SyncState::Conflict && !MustChoose())       // the server's is here, only the upload has failed
                SettleWithoutQuestion();
            if (onChosen)
                onChosen(choice);
        };
    };
    // Another computer may have uploaded while he was choosing. Then he chooses again, between what there is now.
    const Action onFail = [=, this]
    {
        if (!m_hasCopyChanged)
            return end(false)();
        GetSaveDataFromServer(
            [=, this]
            {
                if (m_state == SyncState::Conflict)
                    StartSyncProcess(IfStillShown(screens), true, onChosen, cancelableByButtonOnly);
                else
                    end(true)();
            },
            end(false));
    };
    if (choice == SyncUserChoice::Server)
        return ApplyDataToLocalAndSendResolveState(end(true), onFail);
    if (m_state == SyncState::Conflict)
        OwnTimes().TakePlaceOf(m_conflictSyncData->lastPlayed);
    SendLocalDataToServer(end(true), onFail);
}

void SyncManager::ShowSyncOkMessage(ContextOwner* screens)
{
    if (screens)
        UIModalWindowContext::Show("#ui_sync_success_upload_title", "#ui_sync_success_download_message", "#ui_ok", screens);
}

void SyncManager::ShowSyncErrorMessage(ContextOwner* screens, const std::string& why)
{
    const std::string message = why.empty() ? "#something_went_wrong_message" : why;
    if (screens)
        UIModalWindowContext::Show("#something_went_wrong_title", message, "#ui_ok", screens)
            ->ShowBugReportingButton(BugReportingManager::Source::Sync);
}
