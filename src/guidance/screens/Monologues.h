#pragma once
// Somebody of the story says one thing, and the player's answer closes it. MonologueManager (guidance/Guidance.h) opens it.
#include "data/records/StoryRecords.h"
#include "flow/ContextOwner.h"
#include "flow/widgets/Badges.h"
#include "guidance/screens/MonologueAnimators.h"

class MonologueMessagePanel : public Component         // the speaker on one side, and his words beside him
{
public:
    void SetData(SpriteRef avatar, const std::string& title, const std::string& message, const std::string& answer);
    void ShowParts(bool show);
    void PlaySequence();
    bool IsTapBarRising() const { return m_tapBox->IsPlaying(); }

private:
    Ref<MonologueCharacterAnimator> m_avatarParent{this, "avatarParent"};
    Ref<MonologueMessageAnimator> m_messageBox{this, "messageBox"};
    Ref<TapToContinueBarAnimator> m_tapBox{this, "answerRow"};
    Ref<Image> m_characterAvatar{this, "characterAvatar"};
    Ref<Text> m_titleText{this, "speaker"}, m_messageText{this, "speech"}, m_playerMessageText{this, "label"};
};

class UITutorMonologuePanelContext : public BaseContext
{
public:
    static constexpr int DEFAULT_CHARACTER_ID = 101;   // Gus again: for a line whose speaker this game does not know

    float fadeInDuration = 0.6f, fadeOutDuration = 0.05f;      // seconds

    void Setup(int id, std::function<void()> onClosed, const GameStoryDialogItem& line);   // the id of a story's line is -1

    ContextPreferredOrder preferredDisplayOrder() const override { return ContextPreferredOrder::AlwaysOnTop; }
    bool shieldsScreensBelow() const override { return true; }
    bool IsBlockingGoingBack(bool isPhysicalKey) override { return isPhysicalKey; }

private:
    DESCRIBED;
    void OnDeactivate() override;
    void OnTap();
    Task ComeIn();
    Task GoOut();

    Ref<CanvasGroup> m_group{this, "monologue"};
    Ref<MonologueMessagePanel> m_monologuePanelRight{this, "speakerRight"}, m_monologuePanelLeft{this, "speakerLeft"};
    Ref<CanvasGroup> m_panels{this, "speakers"};
    Ref<MonologueMessagePanel> m_monologuePanel;       // the one in use
    std::function<void()> m_onCloseAction;
    int m_showedMonlogueID = -1;
    Fresh<Task> m_animation;
};
