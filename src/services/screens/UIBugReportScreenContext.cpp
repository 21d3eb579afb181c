// The form in which the player says what went wrong.
#include "core/Service.h"
#include "data/texts/LocDB.h"
#include "engine/Tween.h"
#include "engine/ui/Painter.h"
#include "engine/ui/controls/InputField.h"
#include "engine/ui/layout/LayoutFile.h"
#include "flow/ContextOwner.h"
#include "flow/GameUI.h"
#include "flow/ScreenSample.h"
#include "flow/kit/Kit.h"
#include "services/BugReports.h"
#include <fmt/format.h>

// Has two faces, the form and the outcome, and ShowOutcome shows one of them at a time. OnSubmit
// checks the fields and sends, OnEndSending fills in the outcome, and OnOutcomeRead closes the
// window or leads back to the form. However the window is closed, OnDeactivate clears the prepared
// report and passes m_wasSent to the caller.
class UIBugReportScreenContext : public BaseContext
{
public:
    // Set by the caller after Push. OnDeactivate takes it out before calling it, so it hears one
    // answer for each time it is set.
    std::function<void(bool)> onEndAction;             // hears whether the report was sent

    void OnSubmit()
    {
        // The first field that fails ends the attempt, so the player sees one hint at a time, the
        // summary's before the address's.
        if (!BugReports::IsSummaryValid(m_summary->text()))
            return Ping(*m_summary, "#bug_report_needs_summary");
        if (!BugReports::IsEmailValid(m_email->text()))
            return Ping(*m_email, "#bug_report_needs_email");
        // Removes the hint of an earlier refused attempt.
        m_hint->SetText({});
        // Sending may outlast the window. The Ref lets the callback notice that and drop the
        // answer instead of touching a destroyed screen.
        const Ref<UIBugReportScreenContext> self = *this;
        const auto working = std::make_shared<InterfaceLock>(GameUI::LockWithUI());    // for as long as the callback is held
        Service<BugReports>().SendReport(m_summary->text(), m_email->text(), m_description->text(), [self, working](bool sent)
        {
            if (self)
                self->OnEndSending(sent);
        });
    }

    void OnCancel() { owner->Hide(*this); }
    // After a failure the form returns with everything the player typed, since fields are cleared
    // in OnActivate and not here. He can submit again at once.
    void OnOutcomeRead() { m_wasSent ? owner->Hide(*this) : ShowOutcome(false); }

    // Not in the game's one dialog: that may lie below with the error that is reported, and still wait for its answer.
    void OnEndSending(bool sent)
    {
        // Kept for later: OnOutcomeRead chooses by it between closing and trying again, and
        // OnDeactivate hands it to the caller.
        m_wasSent = sent;
        m_outcome->Get<WindowFrame>()->SetTitle(sent ? IdText() : LocDB::Get("#something_went_wrong_title"));
        m_outcomeMessage->SetText(LocDB::Get(sent ? "#vipThanks" : "#bug_report_failed"));
        // After a failure there is no saved report to point to, so the text set below stays
        // hidden.
        m_outcomePlace->object().SetActive(sent);
        m_outcomePlace->SetText(FormatText(LocDB::Get("#bug_report_saved"), Service<BugReports>().lastSent.string()));
        ShowOutcome(true);
    }

    ContextPreferredOrder preferredDisplayOrder() const override { return ContextPreferredOrder::ModalWindow; }

private:
    static std::string IdText() { return fmt::format("ID: {}", Service<BugReports>().reportId); }

    void OnActivate() override
    {
        m_summary->SetText({});
        m_description->SetText({});                    // the address stays as he last typed it
        m_hint->SetText({});
        m_reportId->SetText(IdText());
        // Without this, cancelling after an earlier successful showing would tell the caller that
        // a report was sent.
        m_wasSent = false;
        ShowOutcome(false);
        // There may be no prepared report, as when a sample pushes the screen directly. The
        // preview is then hidden and its old sprite left alone.
        const UserReport* report = Service<BugReports>().prepared();
        m_screenShotPreview->object().SetActive(report != nullptr);
        if (!report)
            return;
        const Picture& picture = report->screenshot;
        // The pixels are handed over as raw bytes, and the sprite covers the whole texture: a
        // picture of 1280 by 720 gets the part {0, 0, 1280, 720}.
        const auto texture = std::make_shared<Texture>(picture.width, picture.height, TextureOptions(), std::as_bytes(std::span(picture.pixels)));
        m_screenShotPreview->sprite =
            std::make_shared<Sprite>(Sprite{.texture = texture, .part = {0, 0, float(picture.width), float(picture.height)}});
    }

    void OnDeactivate() override
    {
        // Lets go of the screenshot's texture, which would otherwise be held until the next report
        // replaces it.
        m_screenShotPreview->sprite = nullptr;
        // Resolve with a null check, because the window may be closed when the service is already
        // gone.
        if (BugReports* reports = DependencyInjector::Resolve<BugReports>())
            reports->ClearReport();
        // The member is emptied before the call, so a callback that opens the form again can set a
        // new one without it being lost or called twice.
        if (const auto tell = std::exchange(onEndAction, {}))
            tell(m_wasSent);
    }

    void Ping(InputField& field, const char* hint)
    {
        constexpr float pingTime = 0.3f;               // seconds
        Image& ground = *field.Get<Image>();
        // A ping still running from the last press would go on writing its own colour over the new
        // one.
        KillTweens(ground);
        ground.SetColor(StyleColor("loss"));
        TweenColor(ground, StyleColor("well"), pingTime).Unscaled();
        m_hint->SetText(LocDB::Get(hint));
        Focus::Set(&field.object());
    }

    void ShowOutcome(bool shown)
    {
        m_form->SetActive(!shown);
        m_outcome->SetActive(shown);
        // The focused control may lie in the half that was just hidden.
        Focus::Set(nullptr);
    }

    Ref<SceneObject> m_form{this, "window"}, m_outcome{this, "outcome"};
    Ref<Text> m_outcomeMessage{this, "outcomeMessage"}, m_outcomePlace{this, "outcomePlace"};
    Ref<InputField> m_summary{this, "summary"}, m_email{this, "email"}, m_description{this, "details"};
    Ref<Text> m_reportId{this, "reportId"}, m_hint{this, "hint"};
    Ref<Image> m_screenShotPreview{this, "screenshot"};
    bool m_wasSent = false;
};

HANDLERS(UIBugReportScreenContext, HANDLER(OnSubmit), HANDLER(OnCancel), HANDLER(OnOutcomeRead));

// Runs over several frames, so the callback is taken by value and lives in the coroutine itself.
static Task ShowBugReportForm(BugReports& reports, ContextOwner* screens, bool needScreenshot, std::function<void(bool)> onEnd,
                              BugReportingManager::Source source)
{
    co_await NextFrame();
    // One report is made at a time; a request that comes during the making of another ends here.
    if (reports.IsCreatingReport())
        co_return;
    reports.CreateUserReport(needScreenshot, source);
    while (reports.IsCreatingReport())
        co_await NextFrame();
    // After the waiting, screens may point to an owner that no longer exists. It is therefore
    // compared with the current one before anything is called on it.
    if (screens && screens == ContextOwner::current()) // else they have gone with their state
        screens->Push<UIBugReportScreenContext>().onEndAction = std::move(onEnd);
    else if (onEnd)
        onEnd(false);
}

// The result says whether reporting is enabled, not whether a report was sent; that comes later
// through onEnd. When reporting is disabled, onEnd hears false before this returns.
bool UIBugReportContext::Show(ContextOwner* screens, bool needScreenshot, std::function<void(bool)> onEnd, BugReportingManager::Source source)
{
    if (BugReportingManager::IsEnabled())
        ShowBugReportForm(Service<BugReports>(), screens, needScreenshot, std::move(onEnd), source);
    else if (onEnd)
        onEnd(false);
    return BugReportingManager::IsEnabled();
}

SCREEN_SAMPLE(UIBugReportScreenContext, Empty)
{
    UIBugReportContext::Show(&sample.Screens(), false, {}, BugReportingManager::Source::Common);
}

// Fills in the number and the place by hand and goes straight to the outcome, so nothing is sent.
SCREEN_SAMPLE(UIBugReportScreenContext, Saved)
{
    Service<BugReports>().reportId = 48211;
    Service<BugReports>().lastSent = "~/.local/share/racing/reports/2021-03-04-48211";
    sample.Screens().Push<UIBugReportScreenContext>().OnEndSending(true);
}

SCREEN_SAMPLE(UIBugReportScreenContext, Failed)
{
    sample.Screens().Push<UIBugReportScreenContext>().OnEndSending(false);
}
