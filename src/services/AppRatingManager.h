#pragma once
// Asks the player for his stars after good moments, until he has given some. The group `appRating` of the tuning says after which.
#include "engine/Object.h"
#include "services/AppRatingData.h"
#include <functional>

struct StageCompletedEvent;

class AppRatingManager : public Component
{
public:
    static constexpr int MinRatingWhenAppRated = 4;    // from so many stars on, he is led to the store's own review

    static bool IsNeedToRate();

    void SetAppRating(int stars, const std::string& userResponse, bool sendToServer);
    void SubmitAppRating(int stars, std::function<void()> onFinished);                 // ignored while another one runs

    // Spare: spare/Services.cpp
    const AppRatingData& ratingData() const { return m_ratingData; }
    void ClearRating();                                // here and on the server, as if he had never been asked

private:
    void Start() override;
    void Load();
    Task LoadFromServer();
    void TakeIfRated(const AppRatingData& other);
    void Send(const std::string& binaryData, std::function<void()> onEnd = {}) const;
    Task Submit(int stars, std::function<void()> onFinished);

    // The triggers
    void CheckTriggerActivation() { SetTriggerActivation(m_ratingData.rating == 0); }
    void SetTriggerActivation(bool on);
    Task WatchDays();
    void OnStageCompleted(const StageCompletedEvent& race);

    AppRatingData m_ratingData;
    Task m_loading, m_submission, m_daysTrigger;
    bool m_triggersActivated = false;
    int m_winsCount = 0;                               // since the last question, or the last race that he left
    Subscriptions m_triggers;
    Subscription m_profileReplaced;
};
