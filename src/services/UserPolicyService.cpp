/*
 * Gathers two answers, one on age kept in the settings store and one on consent kept by the
 * platform, and derives from them whether the analytics and crash services get a user identifier.
 * Asking starts at Init, at once or after a chain of events, and an Unknown answer queues the
 * form. An answer changed through its setter raises the signal first and then passes the
 * identifier on afresh.
 */
#include "services/UserPolicyService.h"
#include "campaign/CampaignEvents.h"
#include "core/Service.h"
#include "engine/Random.h"
#include "engine/stores/Preferences.h"
#include "guidance/Guidance.h"
#include "guidance/GuidanceEvents.h"
#include "race/RaceEvents.h"
#include "services/CrashReporting.h"
#include "services/PlatformServices.h"
#include "services/Services.h"
#include "services/analytics/RezoAnalytics.h"

// Drawn once for each installation, so it tells nothing about the machine.
static std::string DeviceUniqueIdentifier()
{
    constexpr std::string_view key = "deviceUniqueIdentifier";
    if (!SettingsStore().Has(key))
    {
        SettingsStore().SetText(key, RandomName());
        SettingsStore().Flush();
    }
    return SettingsStore().GetText(key);
}

static void StoreAgePolicyStatus(ConsentStatus status)
{
    SettingsStore().SetInt(UserPolicyService::KEY_AGE_POLICY_STATUS, int(status));
    SettingsStore().Flush();
}

ConsentStatus UserPolicyService::agePolicyStatus()
{
    const int stored = SettingsStore().GetInt(KEY_AGE_POLICY_STATUS);
    // A number outside 0 to Personalized, say -1, counts as Unknown, so the question is put again
    // instead of an invalid status being cast.
    return stored >= 0 && stored <= int(ConsentStatus::Personalized) ? ConsentStatus(stored) : ConsentStatus::Unknown;
}

bool UserPolicyService::IsRequestLocationInEeaOrUnknown()
{
    return PlatformServices::Get().consent->IsNeeded();
}

void UserPolicyService::InitAfterTutorials()
{
    if (TutorialHelper::IsFullyCompleted())
        Init();
    else
        m_waiting = GlobalEventSystem<TutorialFullyCompletedEvent>::Subscribe([this](auto&) { InitAfterNextRace(); });
}

// The lessons end with a new car and the beginning of the story, where no question belongs.
void UserPolicyService::InitAfterNextRace()
{
    m_waiting = GlobalEventSystem<RaceStartedEvent>::Subscribe([this](auto&)
    {
        // Subscribed only once a race has started, so entering the map before that race does not
        // bring up the form.
        m_waiting = GlobalEventSystem<EnterToWorldMapRootEvent>::Subscribe([this](auto&) { Init(); });
    });
}

void UserPolicyService::Init()
{
    // Otherwise later visits to the map would run this again.
    m_waiting.End();
    CheckStatus(agePolicyStatus());
    PlatformServices::Get().consent->Update([this](bool updated)
    {
        if (!updated)
            return;
        // Until this answer arrives only the age has been checked. An Unknown status matches the
        // initial one and raises nothing, yet the check below still queues the form.
        OnConsentStatusChanged(PlatformServices::Get().consent->Status());
        if (IsRequestLocationInEeaOrUnknown())
            CheckStatus(m_consentStatus);
    });
}

void UserPolicyService::CheckStatus(ConsentStatus status)
{
    if (status == ConsentStatus::Unknown)
        GameNotifyManager::Add<GameEvent_UserPolicy>();
}

void UserPolicyService::SetAgePolicyStatus(ConsentStatus status)
{
    if (status == agePolicyStatus())
        return;
    // Stored before the rest, because UpdateUserDataCollection reads the age back from the store.
    StoreAgePolicyStatus(status);
    ConsentStatusChangedEvent.Raise(status);
    UpdateUserDataCollection();
}

void UserPolicyService::SetConsentStatus(ConsentStatus status)
{
    PlatformServices::Get().consent->SetStatus(status);
    OnConsentStatusChanged(status);
}

void UserPolicyService::ResetStatus()
{
    StoreAgePolicyStatus(ConsentStatus::Unknown);
    SetConsentStatus(ConsentStatus::Unknown);
    CheckStatus(agePolicyStatus());
    GameNotifyManager::ForceUpdateEvents();
}

void UserPolicyService::OnConsentStatusChanged(ConsentStatus status)
{
    if (std::exchange(m_consentStatus, status) == status)
        return;
    ConsentStatusChangedEvent.Raise(status);
    UpdateUserDataCollection();
}

bool UserPolicyService::MayUsePersonalData() const
{
    // Where consent is not needed, a Personalized age answer is enough even if the other is
    // Unknown; elsewhere both must be Personalized.
    return agePolicyStatus() == ConsentStatus::Personalized &&
           (!IsRequestLocationInEeaOrUnknown() || m_consentStatus == ConsentStatus::Personalized);
}

void UserPolicyService::UpdateUserDataCollection() const
{
    const std::string userId = MayUsePersonalData() ? DeviceUniqueIdentifier() : "";
    RezoAnalytics::SetUserData(userId);
    CrashReporting::SetUserData(userId);
}

void UserPolicy::OpenForm()
{
    Service<UserPolicyService>().ResetStatus();
}

bool GameEvent_UserPolicy::IsNeedAddToQueue(const Queue& queue, Queue&) const
{
    // Init can add this event twice, for age and for consent, so it is refused while one is
    // current or another is queued.
    return !dynamic_cast<const GameEvent_UserPolicy*>(GameNotifyManager::currentEvent()) && NeedOnlyOneInstance(queue);
}

bool GameEvent_UserPolicy::StartShow(ContextOwner& screens)
{
    return SetTargetView(&UserPolicy::ShowDialog(screens));
}
