// The page of the settings that tells whether the player is signed in, and lets him sign in and save to the server by hand.
#include "account/SocialManager.h"
#include "account/SyncManager.h"
#include "core/Service.h"
#include "data/texts/LocDB.h"
#include "data/tuning/GlobalParams.h"
#include "engine/device/Device.h"
#include "engine/ui/layout/Handlers.h"
#include "engine/ui/layout/LayoutFile.h"
#include "flow/GameUI.h"
#include "flow/ScreenSample.h"
#include "flow/UIModalWindowContext.h"
#include "flow/kit/Kit.h"
#include "persistence/Persistence.h"
#include "persistence/PersistenceEvents.h"
#include "services/UserProfileSaveData.h"

// Shows how the player stands with the server and starts sign-in, social sign-in and saving by
// hand. UpdateContent gathers the state of several services into one Status, and Show turns that
// Status into icon, texts and buttons, so the samples at the end can draw states that are made up.
// It draws once on activation and again at each SyncStateChanged until deactivation. The answers
// to a sign-in may come after the page has closed, so their callbacks hold a Ref and test it
// before they touch the page.
class UISettingsMenuSyncContext : public BaseContext
{
public:
    // The defaults describe a player who is offline on a shared server, so a caller names just the
    // fields that differ.
    struct Status
    {
        bool isOnline = false, isSigningIn = false, isShared = true;   // the server
        SyncState state = SyncState::Offline;
        std::optional<std::string> socialName;         // of the account that is attached
        std::string trouble;                           // the key of a text: why he is offline, not signed in or not copied
    };

    void Show(const Status& status);
    void OnPlatformAuthClick();
    ContextPreferredOrder preferredDisplayOrder() const override { return ContextPreferredOrder::ModalWindow; }

private:
    DESCRIBED;
    void OnActivate() override;
    void OnDeactivate() override;
    void UpdateContent();
    void OnFacebookAuthClick();
    void OnAnotherComputerClick() { ProfileSync::LinkComputers(*owner); }
    void OnSynchronizeClick() { Service<SyncManager>().Synchronize(owner); }
    void TellSignInFailed(const ServerError& error);

    Ref<Image> m_serviceIcon{this, "serviceIcon"};
    Ref<Text> m_status{this, "status"}, m_advice{this, "advice"}, m_fbName{this, "socialName"};
    Ref<SceneObject> m_account{this, "account"};
    Ref<Button> m_anotherComputerButton{this, "anotherComputer"};
    Ref<Button> m_platformButton{this, "signIn"}, m_fbButton{this, "socialSignIn"}, m_syncButton{this, "synchronize"};
    // Held while the platform sign-in runs; both of its outcomes release it.
    std::optional<InterfaceLock> m_lock;
    Subscription m_stateChanged;
};

HANDLERS(UISettingsMenuSyncContext, HANDLER(OnPlatformAuthClick), HANDLER(OnFacebookAuthClick), HANDLER(OnAnotherComputerClick),
         HANDLER(OnSynchronizeClick));

void ProfileSync::ShowSyncPage(ContextOwner& screens)
{
    screens.Push<UISettingsMenuSyncContext>();
}

void ProfileSync::SignIn(ContextOwner& screens)
{
    // The page is pushed in any case. Sign-in starts by itself only when the server answers and
    // nobody is signed in; otherwise the page just shows the state, with the reason if there is
    // one.
    auto& page = screens.Push<UISettingsMenuSyncContext>();
    if (Protocol::GetProtocol().IsOnline() && currentSyncState() == SyncState::Offline)
        page.OnPlatformAuthClick();
}

void UISettingsMenuSyncContext::OnActivate()
{
    // Draws what is already true, for the event tells only of later changes.
    UpdateContent();
    m_stateChanged = GlobalEventSystem<SyncStateChanged>::Subscribe([this](auto&) { UpdateContent(); });
}

void UISettingsMenuSyncContext::OnDeactivate()
{
    // The handler holds a bare `this`, so it must not outlast the page.
    m_stateChanged.End();
    Service<SyncManager>().NoteRead();
}

void UISettingsMenuSyncContext::UpdateContent()
{
    const SyncManager& sync = Service<SyncManager>();
    const SocialManager& social = Service<SocialManager>();
    Protocol& server = Protocol::GetProtocol();
    const std::string& name = Record<UserProfileSaveData>().fbName;
    // Compared with the default of a fresh record, not with an empty string, so the check still
    // holds if that default changes. An attached account without a name gets a general one.
    const bool hasName = name != UserProfileSaveData().fbName;
    // A conflict in which the player has nothing to choose is shown as ordinary syncing, so that
    // he is not warned of a decision that nobody asks of him.
    const bool isSettledSoon = sync.currentSyncState() == SyncState::Conflict && !sync.MustChoose();
    // One trouble is shown, and the most basic wins: with no connection its reason hides a failed
    // sign-in, and a failed sign-in hides a failed copy.
    Show({server.IsOnline(), social.IsConnectingToSocial(), !server.isOwnServer, isSettledSoon ? SyncState::AutoSync : sync.currentSyncState(),
          sync.IsFBLogged() ? std::optional(hasName ? name : LocDB::Get("#sync_social_player")) : std::nullopt,
          !server.IsOnline() ? server.whyOffline() : sync.currentSyncState() == SyncState::Offline ? social.whySignInFailed
                                                                                                   : sync.WhyNotCopied()});
}

// Whatever a caller passes stays until the next UpdateContent, which draws the real state over it.
void UISettingsMenuSyncContext::Show(const Status& status)
{
    const bool isSignedIn = status.state != SyncState::Offline;
    // Two troubles have a look of their own and are known by their text key. They count only once
    // the player is online, signed in and out of conflict, because those cases are tested first
    // below.
    const bool isUnlinked = status.trouble == SyncManager::unlinked, hasLostLinks = status.trouble == SyncManager::linksLost;
    const bool isNotCopied = status.state == SyncState::AutoSync && !status.trouble.empty() && !isUnlinked && !hasLostLinks;
    struct Look { const char *icon, *color; std::string status; const char* advice; };
    // The first match wins, so the order is the order of importance. A conflict that also has a
    // trouble shows as a conflict, and the tick is left for when nothing above applies.
    const Look look = !status.isOnline ? Look{"Icons/offline", "muted", status.trouble, "#sync_offline_advice"}
                    : !isSignedIn ? Look{"Icons/person", "muted", status.trouble.empty() ? "#ui_need_authorization_to_server" : status.trouble,
                                         "#sync_sign_in_advice"}
                    : status.state == SyncState::Conflict ? Look{"Icons/warning", "warning", "#sync_conflict", "#sync_conflict_advice"}
                    : isUnlinked ? Look{"Icons/warning", "warning", SyncManager::unlinked, "#sync_unlinked_advice"}
                    : hasLostLinks ? Look{"Icons/warning", "warning", SyncManager::linksLost, "#sync_links_lost_advice"}
                    : isNotCopied ? Look{"Icons/warning", "warning", "#sync_not_copied", "#sync_sign_in_advice"}
                    : Look{"Icons/tick", "gain", "#sync_signed_in", status.isShared ? "#sync_signed_in_advice" : "#sync_own_server_advice"};
    m_serviceIcon->sprite = LoadResource<Sprite>(look.icon);
    m_serviceIcon->SetColor(StyleColor(look.color));
    m_status->SetText(LocDB::Get(look.status));
    // "Not copied" alone does not say why, so the reason goes before the advice. In the other
    // looks the trouble is either the status line itself or not shown.
    m_advice->SetText((isNotCopied ? LocDB::Get(status.trouble) + ' ' : "") + LocDB::Get(look.advice));

    m_account->SetActive(status.socialName.has_value());
    m_fbName->SetText(status.socialName.value_or(""));
    // The account and the button that attaches one take turns: exactly one of them is visible.
    m_fbButton->object().SetActive(!status.socialName);
    // Asked of the Protocol and not of the Status, so a made-up Status does not change it.
    m_fbButton->SetInteractable(Protocol::GetProtocol().HasServer());

    m_anotherComputerButton->object().SetActive(status.isShared);
    // During a conflict the button stays visible but cannot be pressed.
    m_anotherComputerButton->SetInteractable(status.isOnline && status.state == SyncState::AutoSync);

    // One of the two buttons is shown. Without a connection that is the one for saving, and it is
    // disabled if nobody is signed in.
    const bool offersSignIn = status.isOnline && !isSignedIn;
    m_platformButton->object().SetActive(offersSignIn);
    m_platformButton->SetInteractable(!status.isSigningIn);
    m_syncButton->object().SetActive(!offersSignIn);
    m_syncButton->SetInteractable(isSignedIn);
}

void UISettingsMenuSyncContext::OnPlatformAuthClick()
{
    if (Service<SocialManager>().IsConnectingToSocial())               // it would never call back, and the lock would stay
        return;
    // Taken before the request: if an answer came at once, a lock taken after it would stay.
    m_lock = GameUI::LockWithUI();
    // Serves both outcomes; success passes an empty error.
    const auto end = [self = Ref<UISettingsMenuSyncContext>(this)](const std::optional<ServerError>& error)
    {
        if (!self)
            return;
        // Released before the window opens, so that the player can answer it.
        self->m_lock.reset();
        if (error && self->owner)
            self->TellSignInFailed(*error);
    };
    Service<SocialManager>().InitAuthenticateToSocialPlatform([end] { end({}); }, end);
}

void UISettingsMenuSyncContext::TellSignInFailed(const ServerError& error)
{
    if (error.restError)                               // the server's own reason
        return GameErrors::ShowWindow(owner, error, "Sign-in");
    const char *title = "#ui_sync_android_gpg_title", *message = "#error_enable_play_games";
    const std::string link = GlobalParams::instance().general.googlePlayGamesUrlAndroid;
    // With any other link, an empty one too, the window has just an OK button.
    if (link.starts_with("https://"))                  // it may come from the server
        UIModalWindowContext::Show(title, message, "#ui_sync_android_gpg_button", "#ui_cancel", [link] { OpenLink(link); }, {}, owner);
    else
        UIModalWindowContext::Show(title, message, "#ui_ok", owner);
}

void UISettingsMenuSyncContext::OnFacebookAuthClick()
{
    UIModalWindowContext::ShowWorkingMessage(owner, "#sync_signing_in_message");
    const Ref<UISettingsMenuSyncContext> self(this);
    // After a success the sync starts even if the page is gone, then without an owner for its
    // windows. A failure names the server's reason if there is one and the page is still there,
    // else it gives the general message.
    Service<SocialManager>().LoginToFacebookPlatform(
        [self](const ServerAuthenticationResponse&) { Service<SyncManager>().StartSyncProcess(self ? self->owner : nullptr, false); },
        [self](const ServerError& error)
        {
            if (self && self->owner && error.restError)
                GameErrors::ShowWindow(self->owner, error, "Social sign-in");
            else
                SyncManager::ShowSyncErrorMessage(self ? self->owner : nullptr);
        });
}

SCREEN_SAMPLE(UISettingsMenuSyncContext, SignedIn)
{
    // No Status is passed, so this one shows what the services report at the time.
    ProfileSync::ShowSyncPage(sample.Screens());
}

SCREEN_SAMPLE(UISettingsMenuSyncContext, SignedOut)
{
    // The state stays Offline and the trouble empty, which gives the general request to sign in
    // and the sign-in button.
    sample.Screens().Push<UISettingsMenuSyncContext>().Show({.isOnline = true});
}

SCREEN_SAMPLE(UISettingsMenuSyncContext, Conflict)
{
    sample.Screens().Push<UISettingsMenuSyncContext>().Show({.isOnline = true, .state = SyncState::Conflict, .socialName = "Alex Turner"});
}

SCREEN_SAMPLE(UISettingsMenuSyncContext, NotCopied)
{
    // This trouble goes into the advice, after the "not copied" status.
    const UISettingsMenuSyncContext::Status refused{.isOnline = true, .state = SyncState::AutoSync, .trouble = "#sync_refused"};
    sample.Screens().Push<UISettingsMenuSyncContext>().Show(refused);
}

SCREEN_SAMPLE(UISettingsMenuSyncContext, Unlinked)
{
    const UISettingsMenuSyncContext::Status unlinked{.isOnline = true, .state = SyncState::AutoSync, .trouble = SyncManager::unlinked};
    sample.Screens().Push<UISettingsMenuSyncContext>().Show(unlinked);
}

SCREEN_SAMPLE(UISettingsMenuSyncContext, LinksLost)
{
    const UISettingsMenuSyncContext::Status moved{.isOnline = true, .state = SyncState::AutoSync, .trouble = SyncManager::linksLost};
    sample.Screens().Push<UISettingsMenuSyncContext>().Show(moved);
}

SCREEN_SAMPLE(UISettingsMenuSyncContext, Offline)
{
    // `isOnline` stays false, so the trouble itself becomes the status line.
    sample.Screens().Push<UISettingsMenuSyncContext>().Show({.trouble = "#server_not_trusted"});       // the longest
}
