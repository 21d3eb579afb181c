// Two computers become one player: this one shows a code for the other, and takes the one that the other shows.
#include "account/Account.h"
#include "account/LinkCode.h"
#include "account/SocialManager.h"
#include "account/SyncManager.h"
#include "core/Service.h"
#include "data/texts/FormatText.h"
#include "data/texts/LocDB.h"
#include "engine/Time.h"
#include "engine/ui/controls/Button.h"
#include "engine/ui/controls/Focus.h"
#include "engine/ui/controls/InputField.h"
#include "engine/ui/layout/Handlers.h"
#include "flow/GameUI.h"
#include "flow/ScreenSample.h"
#include "flow/UIModalWindowContext.h"
#include "flow/UIUtils.h"
#include "flow/widgets/Badges.h"
#include "persistence/Protocol.h"

DESCRIBE(LinkCode, FIELD(code), FIELD(secondsLeft), FIELD(isUsed));

class UILinkComputersContext : public BaseContext
{
public:
    void Show(const LinkCode& code);
    void ShowTrouble(const std::string& why);          // the key of a text: there is no code
    void ShowRefusal(const std::string& why);          // the same, of the code that he has typed
    void StopAsking() { m_asking.Stop(); }
    ContextPreferredOrder preferredDisplayOrder() const override { return ContextPreferredOrder::ModalWindow; }

private:
    DESCRIBED;
    void OnActivate() override;
    void OnDeactivate() override { StopAsking(); }
    void Update() override;
    bool HasTypedCode() const { return m_field->text().size() == LinkCode::digits; }
    Task KeepAsking();
    void AskForCode();
    void TakeCode(const LinkCode& code);
    void OnCodeTyped();
    void OnLinkClick();
    void EndSending(const std::string& trouble);
    void CloseAsLinked();

    Ref<Text> m_code{this, "code"}, m_codeNote{this, "codeNote"}, m_trouble{this, "trouble"};
    Ref<TextBadge> m_refusal{this, "refusal"};
    Ref<SceneObject> m_waiting{this, "waiting"};
    Ref<InputField> m_field{this, "otherCode"};
    Ref<Button> m_linkButton{this, "link"};
    std::string m_shownCode;                           // empty while there is none
    bool m_wantsNew = true, m_isWaiting = false;
    double m_codeEndsAt = 0;                           // unscaled time
    Task m_asking;
    std::optional<InterfaceLock> m_lock;
};

HANDLERS(UILinkComputersContext, HANDLER(OnCodeTyped), HANDLER(OnLinkClick));

void ProfileSync::LinkComputers(ContextOwner& screens)
{
    screens.Push<UILinkComputersContext>();
}

// The key of a text.
static std::string WhyNotLinked(const ServerError& error)
{
    if (error.Is(GameErrors::NOT_FOUND))
        return "#link_old_server";
    const std::string key = error.restError ? error.restError->LowerCaseKey() : "";
    return LocDB::HasKey(key) ? key : "#no_internet_connection";
}

void UILinkComputersContext::OnActivate()
{
    m_wantsNew = true;
    m_shownCode.clear();
    m_code->SetText("");
    m_codeNote->SetText("");
    m_trouble->SetText("");
    m_refusal->SetActive(false);
    m_waiting->SetActive(true);
    m_field->SetText("");
    m_asking = KeepAsking();
}

void UILinkComputersContext::Update()
{
    m_linkButton->SetInteractable(HasTypedCode());
    if (!m_shownCode.empty())
        m_codeNote->SetText(FormatText(LocDB::Get("#link_code_ends"),
                                       UIUtils::TimeToString(int64_t(std::max(m_codeEndsAt - Time::UnscaledNow(), 0.0)), false)));
}

// The code ends some time, and the other computer sends it sooner or later.
Task UILinkComputersContext::KeepAsking()
{
    m_isWaiting = false;
    while (true)
    {
        if (!m_isWaiting)
            AskForCode();
        co_await RealSeconds(3);
    }
}

void UILinkComputersContext::AskForCode()
{
    m_isWaiting = true;
    const auto ifStillAsking = [self = Ref<UILinkComputersContext>(this)](const std::function<void()>& act)
    {
        if (!self || !self->m_asking.IsRunning())
            return;
        self->m_isWaiting = false;
        act();
    };
    Protocol::GetProtocol().Ask<LinkCode>(Requests::LINK_SHOW_CODE, {FormField("isNew", m_wantsNew ? "True" : "False")},
        [=, this](const LinkCode& code) { ifStillAsking([&] { TakeCode(code); }); },
        [=, this](const ServerError& error) { ifStillAsking([&] { ShowTrouble(WhyNotLinked(error)); }); });
}

void UILinkComputersContext::TakeCode(const LinkCode& code)
{
    m_wantsNew = false;
    if (code.isUsed)
        CloseAsLinked();
    else
        Show(code);
}

void UILinkComputersContext::Show(const LinkCode& code)
{
    m_shownCode = code.code;
    m_waiting->SetActive(false);
    m_trouble->SetText("");
    m_code->SetText(code.code.substr(0, 4) + "  " + code.code.substr(4));          // as people read such numbers to each other
    m_codeEndsAt = Time::UnscaledNow() + code.secondsLeft;
}

void UILinkComputersContext::ShowTrouble(const std::string& why)
{
    m_shownCode.clear();
    m_waiting->SetActive(false);
    m_code->SetText("");
    m_codeNote->SetText("");
    m_trouble->SetText(LocDB::Get(why));
}

void UILinkComputersContext::ShowRefusal(const std::string& why)
{
    m_refusal->Set(LocDB::Get(why));
}

// Another press links them.
void UILinkComputersContext::OnCodeTyped()
{
    m_linkButton->SetInteractable(HasTypedCode());
    if (HasTypedCode())
        Focus::Set(&m_linkButton->object());
}

void UILinkComputersContext::OnLinkClick()
{
    if (m_field->text() == m_shownCode)                // the server would agree: that player is he
        return ShowRefusal("#link_typed_own_code");
    StopAsking();                                      // soon he is the player whose code it is, and would hear of that one
    m_refusal->SetActive(false);
    m_lock = GameUI::LockWithUI();
    const auto end = [self = Ref<UILinkComputersContext>(this)](const std::string& trouble)
    {
        if (self && self->owner)
            self->EndSending(trouble);
    };
    const auto signInAnew = [end](const ServerPostResponse&)           // so he hears who he is by now, and the profiles are compared
    {
        SocialManager& social = Service<SocialManager>();
        if (social.IsConnectingToSocial())             // it would call nobody back
            end("");
        else
            social.InitAuthenticateToSocialPlatform([end] { end(""); }, [end](const ServerError&) { end(""); });
    };
    Protocol::GetProtocol().Ask<ServerPostResponse>(Requests::LINK_SEND_CODE, {FormField("code", m_field->text())}, signInAnew,
                                                    [end](const ServerError& error) { end(WhyNotLinked(error)); });
}

void UILinkComputersContext::EndSending(const std::string& trouble)
{
    m_lock.reset();
    if (!trouble.empty())
    {
        m_asking = KeepAsking();
        return ShowRefusal(trouble);
    }
    SyncManager& sync = Service<SyncManager>();
    if (!sync.MustChoose())
    {
        if (sync.currentSyncState() == SyncState::Conflict)
            sync.SettleWithoutQuestion();
        return CloseAsLinked();
    }
    ContextOwner* const screens = owner;
    screens->Hide(*this);
    sync.StartSyncProcess(screens, true);
}

void UILinkComputersContext::CloseAsLinked()
{
    ContextOwner* const screens = owner;
    screens->Hide(*this);
    UIModalWindowContext::Show("#link_done_title", "#link_done_message", "#ui_ok", screens);
}

static UILinkComputersContext& LinkSample(ScreenSample& sample)
{
    auto& page = sample.Screens().Push<UILinkComputersContext>();
    page.StopAsking();
    return page;
}

SCREEN_SAMPLE(UILinkComputersContext, Code)
{
    LinkSample(sample).Show({.code = "48271936", .secondsLeft = 581});
}

SCREEN_SAMPLE(UILinkComputersContext, Waiting)
{
    LinkSample(sample);
}

SCREEN_SAMPLE(UILinkComputersContext, Offline)
{
    LinkSample(sample).ShowTrouble("#link_old_server");
}

SCREEN_SAMPLE(UILinkComputersContext, WrongCode)
{
    UILinkComputersContext& page = LinkSample(sample);
    page.Show({.code = "48271936", .secondsLeft = 581});
    page.ShowRefusal("#error_too_many_link_codes");
}
