// The window that asks for stars, the one in which the player can write to us, and the notification that brings the first.
#include "core/Service.h"
#include "data/texts/LocDB.h"
#include "engine/Tween.h"
#include "engine/ui/controls/InputField.h"
#include "flow/AppearDelay.h"
#include "flow/ScreenSample.h"
#include "flow/UIModalWindowContext.h"
#include "flow/kit/Kit.h"
#include "guidance/Guidance.h"
#include "services/AppRatingManager.h"

// Runs in two modes, kept in m_stateAlreadyRated. While it is false the stars can be changed and
// submitting sends them to AppRatingManager; once it is true SetStars does nothing, the cancel
// button is hidden, the report button appears and submitting just records the stars. Link sets
// mode and stars together, and the feedback window below builds on both.
class UIAppRatingContext : public BaseContext
{
public:
    virtual void Link(int stars, bool alreadyRated)
    {
        // The mode has to be set first, because ShowStars reads it to decide whether the cancel
        // button is shown.
        SetWindowState(alreadyRated);
        ShowStars(stars);
    }

    // The count starts at 1: a press on the fourth star passes 4 and punches child 3. With 0 there
    // would be no child to punch, so clearing the stars goes through Link instead.
    void SetStars(int count)
    {
        if (m_stateAlreadyRated)
            return;
        ShowStars(count);
        Focus::Set(&m_submitButton->object());
        TweenPunchScale(*m_stars->children().at(count - 1), {0.2f, 0.2f, 0}, 0.25f, 1).Unscaled();
    }

    virtual void OnSubmit()
    {
        AppRatingManager& rating = Service<AppRatingManager>();
        // The answer may come when the window is closed or destroyed. The callback therefore
        // carries a Ref and tests it before isActive(), which already needs the living object.
        if (!m_stateAlreadyRated)
            return rating.SubmitAppRating(m_starsCount, [this, self = Ref<BaseContext>(*this)] { if (self && isActive()) OnSubmitted(); });
        rating.SetAppRating(m_starsCount, {}, true);
        CloseWithThanks("#ui_app_rating_thanks_for_rating");
    }

    void OnCancel()
    {
        if (AppRatingManager::IsNeedToRate())          // who gives up writing keeps his stars
            Service<AppRatingManager>().SetAppRating(0, {}, true);
        owner->Hide(*this);
    }

    void OnReport()
    {
        // AskForWords still reads owner and m_starsCount after this, so the window must outlive
        // its own hiding.
        owner->Hide(*this);
        AskForWords();
    }

    ContextPreferredOrder preferredDisplayOrder() const override { return ContextPreferredOrder::ModalWindow; }
    // Back is refused whatever the argument, which leaves the buttons as the way out.
    bool IsBlockingGoingBack(bool) override { return true; }

protected:
    // Link is virtual, so in the feedback window this also empties the text field; AskForWords
    // then links again with the real stars.
    void OnActivate() override { Link(0, false); }

    void CloseWithThanks(const char* message)
    {
        owner->Hide(*this);
        UIModalWindowContext::Show("#ui_app_rating_thanks_title", message, "#ui_ok", owner);
    }

    int m_starsCount = 0;

private:
    void SetWindowState(bool alreadyRated)
    {
        m_stateAlreadyRated = alreadyRated;
        m_description->Set(LocDB::Get(alreadyRated ? "#ui_app_rating_description_bad_rated" : "#ui_app_rating_touch_to_rate"));
        m_submitButton->Set(LocDB::Get(alreadyRated ? "#ui_ok" : "#ui_submit"));
        m_reportButton->SetActive(alreadyRated);
    }

    void ShowStars(int count)
    {
        m_starsCount = count;
        // With a count of 2, children 0 and 1 show their "full" part and the others hide it.
        for (int i = 0; SceneObject* star : m_stars->children())
            star->Find("full")->SetActive(i++ < count);
        // Without stars there is nothing to submit, so that button goes and the other one offers
        // to put the matter off rather than to cancel.
        m_submitButton->SetActive(count > 0);
        m_cancelButton->Set(LocDB::Get(count > 0 ? "#ui_cancel" : "#ui_not_now"));
        m_cancelButton->SetActive(!m_stateAlreadyRated);
    }

    void OnSubmitted()
    {
        // From MinRatingWhenAppRated upwards the player is thanked and left in peace. Below it the
        // same thanks come with a button that leads on to the feedback window.
        if (m_starsCount >= AppRatingManager::MinRatingWhenAppRated)
            return CloseWithThanks("#ui_app_rating_thanks_for_rating");
        owner->Hide(*this);
        UIModalWindowContext::Show("#ui_app_rating_thanks_title", "#ui_app_rating_thanks_for_rating", "#ui_feedback", "#ui_ok",
                                   [this] { AskForWords(); }, {}, owner);
    }

    // Defined after UIAppRatingFeedbackContext, since Push needs the complete type.
    void AskForWords();

    Ref<TextBadge> m_description{this, "description"}, m_cancelButton{this, "cancel"}, m_submitButton{this, "submit"};
    Ref<SceneObject> m_reportButton{this, "report"}, m_stars{this, "stars"};
    bool m_stateAlreadyRated = false;
};

// Starts with the stars given in the first window and stores them again together with the words.
// It replaces the whole of OnSubmit, so the base's sending and its choice by m_stateAlreadyRated
// play no part here.
class UIAppRatingFeedbackContext : public UIAppRatingContext
{
public:
    void Link(int stars, bool alreadyRated) override
    {
        UIAppRatingContext::Link(stars, alreadyRated);
        // Otherwise words left from an earlier showing could be stored with a new rating.
        m_inputField->SetText({});
    }

    void OnSubmit() override
    {
        Service<AppRatingManager>().SetAppRating(m_starsCount, m_inputField->text(), true);
        CloseWithThanks("#ui_app_rating_thanks_for_feedback");
    }

private:
    Ref<InputField> m_inputField{this, "words"};
};

HANDLERS(UIAppRatingContext, HANDLER(SetStars), HANDLER(OnSubmit), HANDLER(OnCancel), HANDLER(OnReport));

void UIAppRatingContext::AskForWords()
{
    // Passing false keeps the cancel button visible and lets the player still change his stars.
    owner->Push<UIAppRatingFeedbackContext>().Link(m_starsCount, false);
}

class GameEvent_AppRating : public GameNotifyEvent
{
    int GetPriority() const override { return EventPriority::AppRating; }

    bool IsNeedAddToQueue(const Queue& queue, Queue&) const override
    {
        // The event being shown is tested apart from the queue, so that a second request is
        // refused while the window is open as well as while one waits.
        return AppRatingManager::IsNeedToRate() && !dynamic_cast<GameEvent_AppRating*>(GameNotifyManager::currentEvent()) &&
               NeedOnlyOneInstance(queue);
    }

    bool IsCanShowNow(const Place& place) override { return m_delay.HasHeld(place.state == State::WorldMap && place.topContext); }

    bool StartShow(ContextOwner& screens) override     // his stars may have come from the server while it waited
    {
        // The order matters: when no rating is needed any more, && stops before Push, so no window
        // opens and the result is false.
        return AppRatingManager::IsNeedToRate() && SetTargetView(&screens.Push<UIAppRatingContext>());
    }

    AppearDelay m_delay;
};

void AppRatingScreens::Queue()
{
    GameNotifyManager::Add<GameEvent_AppRating>();
}

SCREEN_SAMPLE(UIAppRatingContext, Asking) { sample.Screens().Push<UIAppRatingContext>(); }
SCREEN_SAMPLE(UIAppRatingContext, FourStars) { sample.Screens().Push<UIAppRatingContext>().SetStars(4); }
SCREEN_SAMPLE(UIAppRatingContext, Rated) { sample.Screens().Push<UIAppRatingContext>().Link(2, true); }
SCREEN_SAMPLE(UIAppRatingFeedbackContext, Empty) { sample.Screens().Push<UIAppRatingFeedbackContext>().Link(2, false); }
