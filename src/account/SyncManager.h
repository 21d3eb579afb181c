#pragma once
// Keeps the profile and its copy on the server in step. After each sign-in the profile is uploaded whenever it has changed. Each tells
// when the player last played it on each of his computers, so it is known which of two has grown from the other, and that one stays.
// Only when he has played on both since they were the same, he has to choose: nothing is lost unseen.
//
// Where screens are given, they show that it works and how it went. With none, nothing is shown.
#include "account/Account.h"
#include "account/LastPlayedSaveData.h"
#include "account/ProfileSeal.h"
#include "account/ProgressEssence.h"
#include "engine/Object.h"
#include <functional>

enum class SocialNetworkType : int;
struct ServerAuthenticationResponse;
struct WebAnswer;

enum class SyncUserChoice : int { Cancel, Local, Server };
using OnSyncChoice = std::function<void(SyncUserChoice choice)>;

class SyncManager : public Component
{
public:
    using Action = std::function<void()>;

    ProfileSeal seal;                                  // on each copy

    SyncState currentSyncState() const { return m_state; }
    bool HasToUpload() const { return m_state == SyncState::AutoSync && m_copyOnServer && (m_dataIsDirty || m_isUploading); }
    bool hasCopyOnServer() const { return m_hasCopyOnServer; }
    void SetSyncState(SyncState state);
    void ForceUpdateStateEvent() { SetSyncState(m_state); }
    static constexpr const char* unlinked = "#sync_unlinked";          // another computer has his account, but no common key
    static constexpr const char* linksLost = "#sync_links_lost";       // the server has moved since, or was put back to before that
    std::string WhyNotCopied() const;                  // the key of a text: one of these, or why uploads fail; or empty
    void NoteRead();                                   // the player has seen the page that says so
    bool IsFBLogged() const;
    std::optional<ProgressEssence> GetLocalProgress() const;
    std::optional<ProgressEssence> GetConflictProgress() const;
    const char* GetConflictMessage() const;            // the key of a text: what he chooses between
    bool HasBegunAnew() const;                         // in a conflict with what he had before
    bool CanTakeServerProfile(ContextOwner& screens) const;            // else a dialog tells why not

    void OnLoginToServerSuccess(SocialNetworkType platform, const ServerAuthenticationResponse& answer);
    void OnLoginToServerFail(SocialNetworkType platform);

    void LookForNewerProfile();                        // of another computer, while this game runs

    // For a conflict, where he has a free moment. Asks him only if he must choose; `onSettled` hears which progress is in use.
    void SettleConflict(ContextOwner& screens, OnSyncChoice onSettled);
    SyncUserChoice SettleWithoutQuestion();            // unless he must choose: takes the newer progress
    bool MustChoose() const { return m_state == SyncState::Conflict && m_conflictSyncData && FindNewer(*m_conflictSyncData) == Newer::Both; }
    bool hasNewsOfNewerProfile() const { return m_hasTakenNewer; }
    bool TakeNewsOfNewerProfile() { return std::exchange(m_hasTakenNewer, false); }    // it came without a question

    void Synchronize(ContextOwner* screens);           // downloads, then uploads or lets the player choose
    void ForceSaveProgressToServer(ContextOwner* screens);

    // `onChosen` hears of a choice once it has been carried out or has failed; not of a cancelled one.
    void StartSyncProcess(ContextOwner* screens, bool forceResolve, OnSyncChoice onChosen = {}, bool cancelableByButtonOnly = false);
    void OnUserChoseConflictResolve(ContextOwner* screens, SyncUserChoice choice, OnSyncChoice onChosen, bool cancelableByButtonOnly = false);

    Task GetSaveDataFromServer(Action onSuccess, Action onFail);
    Task SendLocalDataToServer(Action onSuccess, Action onFail);

    static void ShowSyncOkMessage(ContextOwner* screens);
    static void ShowSyncErrorMessage(ContextOwner* screens, const std::string& why = "");              // the key of a text

private:
    struct SyncData                                    // a profile of the server
    {
        std::string jsonData;
        ProgressEssence progress;
        LastPlayedSaveData lastPlayed;
        int gameVersion = 0;
        bool isOfOtherCareer = false;                  // on this server, and this computer has none there yet
    };
    enum class Newer { Own, Servers, Both };           // Both: something would be lost with either

    std::optional<SyncData> CreateSyncData(const std::string& copy) const;             // nothing when there is none, or it isn't his
    Newer FindNewer(const SyncData& copy) const;
    void GoOnWithOwn(const std::optional<SyncData>& copy);
    void CheckLocalStateForConflictsAndSetState(const ServerAuthenticationResponse& answer);
    void ApplyDataToLocalAndSendResolveState(Action onSuccess, Action onFail);
    Task UploadWhenChanged();
    bool TakeAnswerToUpload(const WebAnswer& answer, const std::string& copy);
    void CountFailure(const WebAnswer& answer);
    void Awake() override;
    void Update() override;
    void OnApplicationFocus(bool hasFocus) override;

    SyncState m_state = SyncState::Offline;
    std::optional<SyncData> m_conflictSyncData;
    bool m_isLastServerUserStateIsConflicted = false;  // the next upload settles it
    std::optional<std::string> m_copyOnServer;         // its MD5; nothing: ask, before anything is uploaded
    bool m_hasCopyOnServer = false;                    // as far as is known, whatever its MD5
    std::string m_unknownCopy;                         // the last one without a good seal
    bool m_hasCopyChanged = false;                     // while this game ran
    bool m_hasTakenNewer = false;                      // and the player has not read it yet
    double m_lastPress = 0;                            // unscaled time
    bool m_isUploading = false;
    int m_failures = 0;                                // since the last upload that succeeded
    std::string m_lastFailure;                         // the key of a text

    // The uploads in the background
    std::optional<int> m_uploadPeriod;                 // seconds; what the server wished at the first sign-in
    bool m_dataIsDirty = false;
    bool m_hasEarned = false;                          // some of what is dirty would be missed
    Task m_uploads;
    Subscription m_recordSaved, m_earned, m_reset;
};
