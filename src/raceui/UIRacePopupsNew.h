#pragma once
// What is called out during a race: who has dropped out, the finish, the defeat.
#include "core/Events.h"
#include "engine/ui/Image.h"
#include "engine/ui/Text.h"

// Slides in, blinks, and slides out again.
class SlidingMessage : public Component
{
public:
    void PlaySequence(std::string_view text);          // from its beginning, also when it is still there
    void Kill();

private:
    Task Run();

    Ref<SceneObject> m_mainTransform{this, "mainTransform"};
    Ref<CanvasGroup> m_alphaFader{this, "alphaFader"};
    Ref<Text> m_messageText{this, "messageText"};
    Task m_running;
};

// Springs up and stays, restless, until the race is left.
class RaceBanner : public Component
{
public:
    float bgFadeTime = 0.3f;                           // seconds
    float jitterStrength = 5;                          // units; 0: it jumps now and then instead

    void PlaySequence(std::string_view text);
    void Kill();

private:
    Task Appear();
    Task Jitter();
    Task Jump();
    Task Highlight();

    Ref<CanvasGroup> m_doubleBg{this, "doubleBg"};
    Ref<SceneObject> m_mainContents{this, "mainContents"};
    Ref<Image> m_highlight{this, "highlight"};
    Ref<Text> m_messageText{this, "messageText"};
    std::vector<Task> m_running;
};

class UIRacePopupsNew : public Component
{
public:
    void ShowFinishMessage();
    void ShowFailedMessage();
    void DeactivateFinishPopups();

    void Awake() override;

private:
    void OnRaceEnded();
    void OnDroppedOut(const RacerCarDroppedOutEvent& event);
    void OnViolatorDroppedOut(CarDroppedOutType how);

    Ref<RaceBanner> m_finishMessage{this, "finishMessage"}, m_failedMessage{this, "failedMessage"};
    Ref<SlidingMessage> m_rivalDroppedOut{this, "rivalDroppedOut"};
    Subscription m_droppedOut, m_violatorDroppedOut, m_raceEnded;
};
