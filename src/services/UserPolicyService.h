#pragma once
// Two answers decide whether personal data may be used: is the player old enough, and does he agree.
// They belong to the device, not to the profile. A missing one is asked for on the map, once the lessons and a race are over.
#include "engine/Object.h"
#include "engine/device/Services.h"
#include "flow/GameNotifyEvent.h"

class UserPolicyService : public Component
{
public:
    static constexpr const char* KEY_AGE_POLICY_STATUS = "agePolicyState";

    Signal<ConsentStatus> ConsentStatusChangedEvent;   // with whichever answer has changed

    static ConsentStatus agePolicyStatus();
    ConsentStatus consentStatus() const { return m_consentStatus; }
    static bool IsRequestLocationInEeaOrUnknown();     // elsewhere only the age is asked
    bool MayUsePersonalData() const;                   // by both answers

    void InitAfterTutorials();
    void SetAgePolicyStatus(ConsentStatus status);
    void SetConsentStatus(ConsentStatus status);
    void ResetStatus();                                // and asks again

private:
    void InitAfterNextRace();
    void Init();
    static void CheckStatus(ConsentStatus status);
    void OnConsentStatusChanged(ConsentStatus status);
    void UpdateUserDataCollection() const;

    ConsentStatus m_consentStatus = ConsentStatus::Unknown;            // until the network has told what it keeps
    Subscription m_waiting;                            // for the end of the lessons, and then of a race
};

class GameEvent_UserPolicy : public GameNotifyEvent
{
public:
    int GetPriority() const override { return EventPriority::UserPolicy; }
    bool IsNeedAddToQueue(const Queue& queue, Queue& listToRemove) const override;
    bool IsCanShowNow(const Place&) override { return true; }
    bool StartShow(ContextOwner& screens) override;
};
