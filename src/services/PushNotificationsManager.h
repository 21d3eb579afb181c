#pragma once
// Reminds the player who has gone elsewhere of what becomes ready. When the game loses the focus or quits, each note schedules
// its notifications anew; when he is back, all are cancelled. It also subscribes to the topics of the server's own pushes.
#include "engine/Object.h"
#include <functional>

class EmptyPushNote                                    // the base of all notes; they stand in app/PushNotes.cpp
{
public:
    virtual ~EmptyPushNote() = default;
    virtual void SetEnabled(bool on) {}
    virtual void UpdateState() {}                      // schedules what is pending now
};

using PushNotes = std::vector<std::unique_ptr<EmptyPushNote>>;

class PushNotificationsManager : public Component
{
public:
    static constexpr const char* SUBSCRIBE_GENERAL = "general";

    PushNotes (*makeNotes)() = nullptr;                // in the order in which they schedule

    void InitAfterTutorials();                         // until then it neither schedules nor cancels
    void SetFocus(bool focus);
    void UpdateSheduledNotes();                        // at most once in a frame

    // A later one with the same id takes the place of the earlier.
    static void SendNotification(int id, const std::string& title, const std::string& body, int64_t seconds);
    static void CancelAllNotifications();

    static void Subscribe(const std::string& topic, bool addLanguagePrefix);
    static void Unsubscribe(const std::string& topic, bool addLanguagePrefix);
    static std::string AddLanguagePrefix(const std::string& topic);

    // Spare: spare/Services.cpp
    static void DismissNotification(int id);

private:
    void Initialize();
    void OnApplicationFocus(bool focused) override { SetFocus(focused); }
    void OnApplicationQuit() override { UpdateSheduledNotes(); }

    bool m_initialized = false, m_hasFocus = true;
    int m_lastUpdateFrame = -1;
    std::shared_ptr<PushNotes> m_customNotes;
    Subscription m_tutorialsCompleted, m_storeReady;
};
