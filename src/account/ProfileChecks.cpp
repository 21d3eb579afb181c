/*
 * Decides from the profile's version, the game's version and four switches in the tuning whether
 * play may go on, and shows a dialog where it may not. CheckClientForRemoteControl keeps its
 * result in m_remoteControlState, which TryValidate reads later, so the check has to come first.
 * CanTakeOver puts the same rules to a profile that is still to be taken, and leaves the kept
 * result alone. When the server's profile replaces the one here, OnUpdateFromServer, subscribed in
 * Awake, writes into the incoming records what should outlive the exchange.
 */
#include "account/ProfileChecks.h"
#include "account/Account.h"
#include "core/Service.h"
#include "core/TimeTracker.h"
#include "data/GameVersion.h"
#include "data/texts/LocDB.h"
#include "data/tuning/GlobalParams.h"
#include "economy/items/InventorySaveData.h"
#include "engine/Log.h"
#include "engine/device/Device.h"
#include "flow/ScreenSample.h"
#include "flow/UIModalWindowContext.h"
#include "persistence/InputControlSaveData.h"
#include "persistence/LanguageSaveData.h"
#include "persistence/Persistence.h"
#include "persistence/PersistenceEvents.h"
#include "services/Constants.h"
#include "services/Statistics.h"
#include "services/UserProfileSaveData.h"
#include "store/SalesSaveData.h"
#include "store/SpecialOffers.h"

DESCRIBE_ENUM(RemoteControlState, OK, VersionBad, VersionDowngrade, NewVersion, ServerMaintenance);

namespace
{
// In the form that versionAsLinearNumber gives. Only a profile with exactly this number meets the
// VersionBad rule, and only in a game of another version.
constexpr int badProfileVersion = 1'062'001;

// OK has no switch and ends in the default, so it counts as switched off. TryValidate relies on
// that.
bool IsSwitchedOn(RemoteControlState state)
{
    const auto& switches = GlobalParams::instance().remoteControl;
    switch (state)
    {
    case RemoteControlState::VersionBad: return switches.versionBadControl;
    case RemoteControlState::VersionDowngrade: return switches.versionDowngradeControl;
    case RemoteControlState::NewVersion: return switches.newVersion;
    case RemoteControlState::ServerMaintenance: return switches.serverMaintenance;
    default: return false;
    }
}

RemoteControlState StateOfVersions(int profile, int game)
{
    // The order decides. The first two depend on their switch alone, so either hides the rules
    // below it. With profile 1'062'001 and game 1'062'000 both of the last two apply:
    // VersionDowngrade wins, and VersionBad comes out only while the downgrade switch is off.
    const std::pair<RemoteControlState, bool> rules[] = {              // the first that applies and is switched on
        {RemoteControlState::NewVersion, true},
        {RemoteControlState::ServerMaintenance, true},
        {RemoteControlState::VersionDowngrade, profile > game},
        {RemoteControlState::VersionBad, profile != game && profile == badProfileVersion},
    };
    for (const auto& [state, applies] : rules)
        if (applies && IsSwitchedOn(state))
            return state;
    return RemoteControlState::OK;
}

// The first button leads to the store, or quits where there is none or the state is maintenance.
// The second cancels if there is a way back, else quits beside a store button. With neither store
// nor way back its text is empty, and quitting is all that is left.
void ShowRefusal(ContextOwner& screens, RemoteControlState state, bool hasWayBack)
{
    const auto key = [&](const char* part) { return fmt::format("#remote_control_{}_{}", ToString(state), part); };
    const bool isAboutVersion = state != RemoteControlState::ServerMaintenance;
    const bool leadsToStore = isAboutVersion && Constants::HasStorePage();
    const UIModalWindowContext::Action quit = ResetAllController::QuitApplication, openStore = Constants::OpenStorePage;
    UIModalWindowContext& dialog = *UIModalWindowContext::Show(
        key("title"), key("message"), leadsToStore ? Constants::StoreName : "#ui_quit", hasWayBack ? "#ui_cancel" : leadsToStore ? "#ui_quit" : "",
        leadsToStore ? openStore : quit, hasWayBack ? nullptr : quit, &screens);
    // Without a way back, dismissing the dialog in another manner must not let the player past it.
    dialog.SetCancelableByButtonOnly(!hasWayBack);

    // A text for this platform goes before the general one. If neither exists the result is empty,
    // and the dialog goes without a description.
    const std::string forPlatform = key("description_") + PlatformName();
    const std::string description = LocDB::Get(LocDB::HasKey(forPlatform) ? forPlatform : key("description"), "");
    if (isAboutVersion && !description.empty())
        dialog.ShowDescription(description);
}
}

void ProfileChecks::Awake()
{
    m_profileComes = GlobalEventSystem<PlayerDataWillBeUpdatedFromServerEvent>::Subscribe([](auto& update) { OnUpdateFromServer(update); });
}

void ProfileChecks::CheckClientForRemoteControl()
{
    const auto& switches = GlobalParams::instance().remoteControl;
    LogInfo(fmt::format("[RemoteControl] CheckClientForRemoteControl : badControl: {}, downgradeControl: {}, newVersion: {}, serverMaintenance: {}",
                        switches.versionBadControl, switches.versionDowngradeControl, switches.newVersion, switches.serverMaintenance));
    UserProfileSaveData& user = Record<UserProfileSaveData>();
    const int profile = user.gameVersion, game = GameVersion::versionAsLinearNumber();
    LogInfo(fmt::format("[RemoteControl] {} ({}) Profile version: {} ({})", GameVersion::versionAsString(), game,
                        GameVersion::ConvertLinearToString(profile), profile));
    m_remoteControlState = StateOfVersions(profile, game);
    LogInfo("[RemoteControl] GameVersionCheck state: " + ToString(m_remoteControlState));
    // Has to stand before the return below, since the one state that passes true also returns
    // there. Each check passes its result anew, so a later one that finds no downgrade passes
    // false.
    Service<SaveDataProxy>().KeepAsStored(m_remoteControlState == RemoteControlState::VersionDowngrade);
    if (m_remoteControlState != RemoteControlState::OK)
        return;                                        // the version stays, so the next start checks again
    // Raised with the old number, before SetGameVersion replaces it in the record. It comes after
    // each check that passes, also when both versions are equal.
    GlobalEventSystem<ProfileGameVersionMismatch>::Raise({profile});
    user.SetGameVersion(game);
    if (profile == 0 && Statistics::saves().launches <= 1)
        user.SetGameUpdatedState(false);               // to a new player all is new
}

bool ProfileChecks::TryValidate(ContextOwner& screens) const
{
    // Asks the switch again instead of comparing with OK, so a state whose switch has been turned
    // off since the check no longer stops the player.
    if (!IsSwitchedOn(m_remoteControlState))
        return true;
    ShowRefusal(screens, m_remoteControlState, false);
    return false;
}

// The dialog gets a way back, because the profile in use can still go on when the other one is
// refused.
bool ProfileChecks::CanTakeOver(int profileVersion, ContextOwner& screens)
{
    const RemoteControlState state = StateOfVersions(profileVersion, GameVersion::versionAsLinearNumber());
    if (state != RemoteControlState::OK)
        ShowRefusal(screens, state, true);
    return state == RemoteControlState::OK;
}

// Where no ProfileChecks can be resolved, nothing is refused.
bool GameClientValidator::TryValidate(ContextOwner& screens)
{
    const ProfileChecks* checks = DependencyInjector::Resolve<ProfileChecks>();
    return !checks || checks->TryValidate(screens);
}

void ProfileChecks::OnUpdateFromServer(const PlayerDataWillBeUpdatedFromServerEvent& update)
{
    update.MigrateSaveData<UserProfileSaveData>([](auto& current, auto& incoming)
    {
        // The sign-in stays the one of this device, whatever the incoming profile says. Token,
        // user id and audience go together, as a token counts only for the server that gave it.
        incoming.SetUserProfile(current.svLoginToken.value_or(""), current.svUserId.value_or(""), current.svAudience);
    });
    update.MigrateSaveData<LanguageSaveData>([](auto& current, auto& incoming) { incoming.SetLanguage(current.GetLanguage()); });
    update.MigrateSaveData<UserProfileSaveData>([](auto& current, auto& incoming)
    {
        // An attachment that the incoming profile already has wins; the one from here only fills a
        // gap.
        if (!incoming.IsFBAttachedToProfile() && current.IsFBAttachedToProfile())
            incoming.SetFBFrom(current);
    });
    update.MigrateSaveData<InputControlSaveData>([](auto& current, auto& incoming)
    {
        // Steering settings belong to a device. Those made for another device name give way to the
        // ones here, each kind of steering by itself.
        for (const SteeringType steering : {SteeringType::Buttons, SteeringType::DeviceTilt})
            if (incoming.GetProfile(steering).deviceName != current.GetProfile(steering).deviceName)
                incoming.SetupProfile(current.GetProfile(steering), true);
    });
    // For a server's profile that brings no inventory: there is no incoming record to write to, so
    // the current one is emptied.
    update.OnNullServerData<InventorySaveData>([](auto& current)
    {
        current.Reset();
        current.Save();                                // or the items would be back at the next start
    });
    update.MigrateSaveData<TimeTrackerSaveData>([](auto& current, auto& incoming)
    {
        TimeTracker::TakeOver(incoming);               // and an offer that runs here goes on
        // Only timers that run here and are missing there are added, with the time left here. One
        // that the incoming profile has keeps its own time.
        for (const SpecialOffersManager::Group& group : SpecialOffersManager::actualGroups())
            for (const StoreItemMetaVask* item : group->storeItems)
                if (const std::string name = item->GetTimerName();
                    TimeTracker::DoesTimerExist(current, name) && !TimeTracker::DoesTimerExist(incoming, name))
                    TimeTracker::SetupTimer(incoming, name, TimeTracker::GetTimeLeft(current, name));
    });
    update.MigrateSaveData<IapStoreSaveData>([](auto& current, auto& incoming)         // what was paid for can be restored
    {
        // Offers already bought in the incoming profile stay as they are; only the others get the
        // mark.
        for (const std::string& offer : current.oneTimerOffersBought)
            if (!incoming.IsOneTimeOfferBought(offer))
                incoming.SetPossableTransaction(offer, true);
    });
}

// Calls ShowRefusal directly, so the dialog appears whatever the versions and switches say.
SCREEN_SAMPLE(UIModalWindowContext, OlderVersion)
{
    ShowRefusal(sample.Screens(), RemoteControlState::VersionDowngrade, false);
    sample.hasWayBack = false;
}
