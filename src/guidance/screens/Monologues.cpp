/*
 * Shows one spoken line with its answer, and runs the caller's callback once the panel has gone.
 * Both ShowMonologue methods push the panel and hand it to Setup, which fills the left or right
 * side and starts ComeIn; a tap later starts GoOut, which hides the panel. OnDeactivate then marks
 * the line as viewed and calls back. ComeIn and GoOut share m_animation, so one of them running
 * keeps a tap from starting another.
 */
#include "guidance/screens/Monologues.h"
#include "core/Service.h"
#include "data/texts/LocDB.h"
#include "engine/Template.h"
#include "engine/ui/layout/Handlers.h"
#include "flow/ScreenSample.h"
#include "flow/UIUtils.h"
#include "foundation/SafeCall.h"
#include "guidance/Guidance.h"
#include "persistence/Persistence.h"

DESCRIBE(MonologueMessagePanel, STORED_AS("MonologueMessagePanel"));
TEMPLATE_COMPONENT(MonologueMessagePanel);
DESCRIBE(UITutorMonologuePanelContext, FIELD(fadeInDuration), FIELD(fadeOutDuration));
TEMPLATE_COMPONENT(UITutorMonologuePanelContext);
HANDLERS(UITutorMonologuePanelContext, HANDLER(OnTap));

static void CallAfterMonologue(const MonologueManager::Action& callback)
{
    TryCatchCall(callback);                            // the panel closes all the same
}

// One side

void MonologueMessagePanel::SetData(SpriteRef avatar, const std::string& title, const std::string& message, const std::string& answer)
{
    // A null sprite switches the picture off, and the texts are still set. It is tested before the
    // move empties it.
    m_characterAvatar->object().SetActive(avatar != nullptr);
    m_characterAvatar->sprite = std::move(avatar);
    m_titleText->SetText(title);
    m_messageText->SetText(message);
    m_playerMessageText->SetText(answer);
}

void MonologueMessagePanel::ShowParts(bool show)
{
    m_avatarParent->object().SetActive(show);
    m_messageBox->object().SetActive(show);
}

void MonologueMessagePanel::PlaySequence()
{
    m_tapBox->Play();
    m_avatarParent->Play();
    m_messageBox->Play();
}

// The screen

void UITutorMonologuePanelContext::Setup(int id, std::function<void()> onClosed, const GameStoryDialogItem& line)
{
    // Read again in OnDeactivate: an id of -1 leaves no viewed mark, so a story's line can be
    // shown any number of times.
    m_showedMonlogueID = id;
    m_onCloseAction = std::move(onClosed);
    const bool isLeft = line.orientation == MonologueCharacterOrientation::Left;
    m_monologuePanelLeft->object().SetActive(isLeft);
    m_monologuePanelRight->object().SetActive(!isLeft);
    m_monologuePanel = isLeft ? m_monologuePanelLeft : m_monologuePanelRight;

    std::string message = UIUtils::ConvertTagsToTextIcons(LocDB::Get(line.messageLocKey));
    if (!line.locMessageParams.empty())
        message = FormatTexts(message, line.locMessageParams);
    const auto* character = BaseModel::GetById<MonologueCharacterMetaVask>(line.characterId);
    // An unknown speaker falls back to the default character. If that row is missing too, the
    // panel shows no picture and an empty name, but still the message.
    if (!character)
        character = BaseModel::GetById<MonologueCharacterMetaVask>(DEFAULT_CHARACTER_ID);
    m_monologuePanel->SetData(character ? ResourcesUtils::GetCharacterSprite(character->avatar) : nullptr,
                              character ? LocDB::Get(character->name) : "", message,
                              LocDB::Get(line.answerLocKey.empty() ? "#story_continue" : line.answerLocKey));
    // Stopped before the new entrance starts, so that two tasks never drive the same group.
    m_animation.Stop();
    m_animation = ComeIn();
}

// Until the answer has risen nothing closes it: a press that was meant for the screen before would swallow the words.
Task UITutorMonologuePanelContext::ComeIn()
{
    const bool isAnimated = !TutorialHelper::IsSkipAnimations();
    KillTweens(*m_group);
    m_group->alpha = 0;
    // This is what keeps early taps out; the parts also stay hidden until the backdrop has faded
    // in. When animations are skipped, touches and parts are on from the start.
    m_panels->blocksTouches = !isAnimated;
    m_monologuePanel->ShowParts(!isAnimated);
    const Tween fade = TweenAlpha(*m_group, 1, fadeInDuration).Ease(Ease::OutExpo).Unscaled();
    if (!isAnimated)
        co_return;
    co_await fade;
    // The parts must be active before they play, because disabling an animator kills its sequence
    // and resets its pose.
    m_monologuePanel->ShowParts(true);
    m_monologuePanel->PlaySequence();
    // With the default timings the fade takes 0.6 s, then the bar waits 1.5 s and rises for 0.3 s,
    // so the panel takes a tap after about 2.4 s.
    co_await Until([this] { return !m_monologuePanel->IsTapBarRising(); });
    m_panels->blocksTouches = true;
}

void UITutorMonologuePanelContext::OnTap()
{
    // A second tap during the fade out is ignored, and so is one while ComeIn still waits.
    if (!m_animation.IsRunning())
        m_animation = GoOut();
}

Task UITutorMonologuePanelContext::GoOut()
{
    m_panels->blocksTouches = false;
    if (!TutorialHelper::IsSkipAnimations())
        co_await TweenAlpha(*m_group, 0, fadeOutDuration).Unscaled();
    owner->Hide(*this);
}

void UITutorMonologuePanelContext::OnDeactivate()
{
    if (m_showedMonlogueID >= 0)
        Record<ViewedMonologuesSaveData>().SetMonologueViewed(m_showedMonlogueID);
    // The exchange empties the member first, so the callback runs once and a later Setup finds
    // nothing left over.
    CallAfterMonologue(std::exchange(m_onCloseAction, {}));
}

// For the rest of the game

static UITutorMonologuePanelContext& PushMonologuePanel(ContextOwner& screens, MonologuePushMethodType method)
{
    using Panel = UITutorMonologuePanelContext;
    return method == MonologuePushMethodType::Push ? screens.Push<Panel>() : screens.HideStackAndPush<Panel>();
}

void MonologueManager::ShowMonologue(ContextOwner& screens, const GameStoryDialogItem& line, Action onClosed, MonologuePushMethodType method)
{
    PushMonologuePanel(screens, method).Setup(-1, std::move(onClosed), line);
}

// False means that the id is unknown or not of the tutorial type; then onClosed is not called and
// the caller must go on by himself. True means that it was dealt with, not that anything was
// shown.
bool MonologueManager::ShowMonologue(ContextOwner& screens, int id, Action onClosed, MonologuePushMethodType method, bool forceShow,
                                     MonologueCharacterOrientation side, const std::vector<std::string>& messageParams)
{
    const auto* row = BaseModel::GetById<MonologueMetaVask>(id);
    if (!row || row->type != MonologueType::Tutorial)
        return false;
    const bool isGuided = DependencyInjector::Resolve<GameStoryManager>() != nullptr;
    // forceShow passes over both tests. Without it the line needs a GameStoryManager and must not
    // have been viewed yet.
    if (!forceShow && (!isGuided || Record<ViewedMonologuesSaveData>().IsMonologueViewed(id)))
    {
        // Nothing opens here, so the callback runs before this method returns.
        CallAfterMonologue(onClosed);
        return true;
    }
    const GameStoryDialogItem line{.characterId = row->characterId, .orientation = side, .messageLocKey = row->message,
                                   .locMessageParams = messageParams};
    PushMonologuePanel(screens, method).Setup(id, std::move(onClosed), line);
    return true;
}

static void ShowSampleLine(ScreenSample& sample, std::string_view hintName)
{
    const auto* hint = BaseModel::Get<GameStoryHintMeta>([&](const GameStoryHintMeta& row) { return row.name == hintName; });
    MonologueManager::ShowMonologue(sample.Screens(), hint->dialog.at(0), {}, MonologuePushMethodType::Push);
}

SCREEN_SAMPLE(UITutorMonologuePanelContext, Friend)
{
    ShowSampleLine(sample, "TestCar");
}

SCREEN_SAMPLE(UITutorMonologuePanelContext, Rival)
{
    ShowSampleLine(sample, "Finn");
}
