#pragma once
// Keeps the profile and its copy on the server in step. After each sign-in the two are compared: if this one is behind in
// nothing, it is uploaded from then on whenever it has changed; else the player has to choose one.
//
// Where screens are given, they show that it works and how it went. With none, nothing is shown.
#include "engine/Object.h"
#include "persistence/ProfileSync.h"
#include "persistence/screens/ProgressEssence.h"
#include <functional>

enum class SocialNetworkType : int;
struct ServerAuthenticationResponse;

enum class SyncUserChoice : int { Cancel, Local, Server };
using OnSyncChoice = std::function<void(SyncUserChoice choice)>;

class SyncManager : public Component
{
public:
    using Action = std::function<void()>;

    SyncState currentSyncState() const { return m_state; }
    void SetSyncState(SyncState state);
    void ForceUpdateStateEvent() { SetSyncState(m_state); }
    bool IsLoggedToPrivateServer() const { return m_state != SyncState::Offline; }
    bool IsFBLogged() const;
    std::optional<ProgressEssence> GetLocalProgress() const;
    std::optional<ProgressEssence> GetConflictProgress() const;

    void OnLoginToServerSuccess(SocialNetworkType platform, const ServerAuthenticationResponse& answer);
    void OnLoginToServerFail(SocialNetworkType platform);

    void Synchronize(ContextOwner* screens);           // downloads, then uploads or lets the player choose
    void ForceSaveProgressToServer(ContextOwner* screens);

    // `onChosen` hears of a choice once it has been carried out or has failed; not of a cancelled one.
    void StartSyncProcess(ContextOwner* screens, bool forceResolve, OnSyncChoice onChosen = {}, bool cancelableByButtonOnly = false);
    void OnUserChoseConflictResolve(ContextOwner* screens, SyncUserChoice choice, OnSyncChoice onChosen);

    void GetSaveDataFromServer(Action onSuccess, Action onFail);
    void SendLocalDataToServer(Action onSuccess, Action onFail);

    static void ShowSyncOkMessage(ContextOwner* screens);
    static void ShowSyncErrorMessage(ContextOwner* screens);

private:
    struct SyncData                                    // a profile of the server
    {
        std::string jsonData;
        ProgressEssence progress;
    };

    static std::optional<SyncData> CreateSyncData(const std::string& json);
    void CheckLocalStateForConflictsAndSetState(const ServerAuthenticationResponse& answer);
    void ApplyDataToLocalAndSendResolveState(Action onSuccess, Action onFail);
    Task UploadWhenChanged();
    void Awake() override;

    SyncState m_state = SyncState::Offline;
    std::optional<SyncData> m_conflictSyncData;
    bool m_isLastServerUserStateIsConflicted = false;  // the next upload settles it

    // The uploads in the background
    std::optional<int> m_uploadPeriod;                 // seconds; what the server wished at the first sign-in
    bool m_dataIsDirty = false;
    Task m_uploads;
    Subscription m_recordSaved;
};
