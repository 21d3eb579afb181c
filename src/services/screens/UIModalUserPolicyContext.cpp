// The dialog that asks for the player's age and consent, and the switch for the settings that brings it back.
#include "core/Service.h"
#include "data/tuning/GlobalParams.h"
#include "engine/Template.h"
#include "engine/device/Device.h"
#include "flow/ContextOwner.h"
#include "flow/ScreenSample.h"
#include "flow/kit/Kit.h"
#include "services/Services.h"
#include "services/UserPolicyService.h"

// Asks for the age first and, where UserPolicyService calls for it, for consent afterwards.
// m_userDataStatus carries the first answer into the second step, where it can overrule what the
// player says. Elsewhere the dialog stores the age answer and closes without touching the consent
// status.
class UIModalUserPolicyContext : public BaseContext
{
public:
    enum class PolicyType : int { AgePolicy, PrivacyPolicy };

    // Must be called after Push, because the window does not choose a panel by itself.
    void ShowPolicy(PolicyType type)
    {
        m_agePolicyPanel->SetActive(type == PolicyType::AgePolicy);
        m_privacyPolicyPanel->SetActive(type == PolicyType::PrivacyPolicy);
        // An empty address, or one that does not begin this way, hides the link, so OnPolicyLink
        // has nothing to open by mistake.
        m_policyLink->SetActive(policyUrl().starts_with("https://"));
        Focus::Set(type == PolicyType::PrivacyPolicy ? m_privacyPolicyPanel.get() : nullptr);      // on "no": a double press consents to nothing
    }

    ContextPreferredOrder preferredDisplayOrder() const override { return ContextPreferredOrder::ModalWindow; }
    // The dialog cannot be left without an answer.
    bool IsBlockingGoingBack(bool) override { return true; }

private:
    DESCRIBED;
    static const std::string& policyUrl() { return GlobalParams::instance().general.privacyPolicyUrl; }
    static ConsentStatus StatusOf(bool accepts) { return accepts ? ConsentStatus::Personalized : ConsentStatus::NonPersonalized; }

    void OnAgeAnswer(bool isOldEnough)
    {
        m_userDataStatus = StatusOf(isOldEnough);
        // Stored before the second question appears, so the age answer does not depend on how that
        // one ends.
        Service<UserPolicyService>().SetAgePolicyStatus(m_userDataStatus);
        if (UserPolicyService::IsRequestLocationInEeaOrUnknown())
            ShowPolicy(PolicyType::PrivacyPolicy);
        else
            owner->Hide(*this);
    }

    void OnPrivacyAnswer(bool accepts)
    {
        // Too young and then yes stays NonPersonalized; old enough and then yes gives
        // Personalized, and no gives NonPersonalized. If the privacy panel is opened directly, the
        // status is still Unknown and the second answer alone decides.
        if (m_userDataStatus != ConsentStatus::NonPersonalized)        // whatever a child says, it means no
            m_userDataStatus = StatusOf(accepts);
        Service<UserPolicyService>().SetConsentStatus(m_userDataStatus);
        owner->Hide(*this);
    }

    void OnPolicyLink() { OpenLink(policyUrl()); }

    Ref<SceneObject> m_agePolicyPanel{this, "agePanel"}, m_privacyPolicyPanel{this, "privacyPanel"}, m_policyLink{this, "policyLink"};
    ConsentStatus m_userDataStatus = ConsentStatus::Unknown;           // by the answers so far
};

HANDLERS(UIModalUserPolicyContext, HANDLER(OnAgeAnswer), HANDLER(OnPrivacyAnswer), HANDLER(OnPolicyLink));

// Begins with the age question each time, whatever was answered before, and returns the dialog so
// that the caller can follow it.
BaseContext& UserPolicy::ShowDialog(ContextOwner& screens)
{
    auto& dialog = screens.Push<UIModalUserPolicyContext>();
    dialog.ShowPolicy(UIModalUserPolicyContext::PolicyType::AgePolicy);
    return dialog;
}

// Style "usePersonalData". It looks like a toggle, but only the dialog changes it.
class UsePersonalDataButton : public Component
{
public:
    // The checkmark is left as it is here; it moves when ConsentStatusChangedEvent comes.
    void OnClick() { UserPolicy::OpenForm(); }

    void OnEnable() override
    {
        // The event's own status is ignored and MayUsePersonalData asked anew. The call to Show
        // below catches up with changes made while the button was disabled and not subscribed.
        m_changed = Service<UserPolicyService>().ConsentStatusChangedEvent.Subscribe([this](ConsentStatus) { Show(); });
        Show();
    }
    void OnDisable() override { m_changed.End(); }

private:
    void Show() { m_checkmark->SetActive(Service<UserPolicyService>().MayUsePersonalData()); }

    Ref<SceneObject> m_checkmark{this, "checkmark"};
    Subscription m_changed;
};

DESCRIBE(UsePersonalDataButton, STORED_AS("UsePersonalDataButton"));
TEMPLATE_COMPONENT(UsePersonalDataButton);
HANDLERS(UsePersonalDataButton, HANDLER(OnClick));

SCREEN_SAMPLE(UIModalUserPolicyContext, Age)
{
    UserPolicy::ShowDialog(sample.Screens());
    sample.hasWayBack = false;                         // only through the second question
}

SCREEN_SAMPLE(UIModalUserPolicyContext, Privacy)
{
    // Skips the age question, so the answer given here is the one that is stored.
    sample.Screens().Push<UIModalUserPolicyContext>().ShowPolicy(UIModalUserPolicyContext::PolicyType::PrivacyPolicy);
}
