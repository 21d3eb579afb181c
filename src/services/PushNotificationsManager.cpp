/*
 * Starts when the tutorials are complete and then follows the window's focus: losing it clears the
 * platform's schedule and lets the notes fill it again, gaining it only clears. Before Initialize,
 * SetFocus and UpdateSheduledNotes do nothing. The frame number in m_lastUpdateFrame keeps a loss
 * of focus and a quit in the same frame from scheduling twice.
 */
#include "services/PushNotificationsManager.h"
#include "core/Service.h"
#include "data/texts/LocDB.h"
#include "engine/DateTime.h"
#include "engine/Time.h"
#include "engine/device/Window.h"
#include "guidance/Guidance.h"
#include "guidance/GuidanceEvents.h"
#include "persistence/Career.h"
#include "persistence/LocalNotificationsSaveData.h"
#include "persistence/Persistence.h"
#include "persistence/UserSettings.h"
#include "services/PlatformServices.h"
#include "store/StoreEvents.h"

void PushNotificationsManager::InitAfterTutorials()
{
    if (TutorialHelper::IsFullyCompleted())
        Initialize();
    else
        m_tutorialsCompleted = GlobalEventSystem<TutorialFullyCompletedEvent>::Subscribe([this](auto&) { Initialize(); });
}

void PushNotificationsManager::Initialize()
{
    // A second call does nothing. The flag must be set before SetFocus below, which returns early
    // without it.
    if (std::exchange(m_initialized, true))
        return;
    // Needed before SetFocus, which goes through the notes at once if the window has no focus now.
    m_customNotes = std::make_shared<PushNotes>(makeNotes());
    SetFocus(WindowHasFocus());
    m_storeReady = GlobalEventSystem<PurchasesNowAvailable>::Subscribe([this](auto&)
    {
        if (!m_hasFocus)                               // only now can offers be foreseen
            UpdateSheduledNotes();
    });
    Record<LocalNotificationsSaveData>().NewSession();
    // Two topics: with the language id "en" they are "general" and "en_general".
    Subscribe(SUBSCRIBE_GENERAL, false);
    Subscribe(SUBSCRIBE_GENERAL, true);
}

void PushNotificationsManager::SetFocus(bool focus)
{
    if (!m_initialized)
        return;
    m_hasFocus = focus;
    if (!focus)
        return UpdateSheduledNotes();
    CancelAllNotifications();
    m_lastUpdateFrame = -1;                            // he may leave again within this frame
}

void PushNotificationsManager::UpdateSheduledNotes()
{
    // The exchange stores this frame's number and yields the previous one; if they are equal, the
    // notes have been scheduled in this frame already. The first test keeps a call before the
    // start from marking the frame.
    if (!m_initialized || std::exchange(m_lastUpdateFrame, Time::FrameCount()) == Time::FrameCount())
        return;
    // Comes before the test of the setting, so that with reminders off nothing stays pending.
    CancelAllNotifications();
    if (UserSettings::remindersOn && !Career::IsAway())                // there a host writes the words
        for (const auto& note : *m_customNotes)
            note->UpdateState();
}

// Notifications

void PushNotificationsManager::SendNotification(int id, const std::string& title, const std::string& body, int64_t seconds)
{
    constexpr int64_t longest = 10LL * 365 * 24 * 3600;                // a profile from outside may hold any timer
    // Clamped before the multiplication, which could overflow otherwise. A negative time becomes
    // 0, due now; the longest is 315,360,000 seconds.
    const int64_t ticks = std::clamp<int64_t>(seconds, 0, longest) * DateTime::TicksPerSecond;
    PlatformServices::Get().notifications->Schedule({id, title, body, Time::UtcTicks() + ticks});
}

void PushNotificationsManager::CancelAllNotifications()
{
    PlatformServices::Get().notifications->CancelAll();
}

// Topics

void PushNotificationsManager::Subscribe(const std::string& topic, bool addLanguagePrefix)
{
    PlatformServices::Get().topics->Subscribe(addLanguagePrefix ? AddLanguagePrefix(topic) : topic);
}

void PushNotificationsManager::Unsubscribe(const std::string& topic, bool addLanguagePrefix)
{
    PlatformServices::Get().topics->Unsubscribe(addLanguagePrefix ? AddLanguagePrefix(topic) : topic);
}

std::string PushNotificationsManager::AddLanguagePrefix(const std::string& topic)
{
    return LocDB::Instance().currentLanguageId + "_" + topic;
}
