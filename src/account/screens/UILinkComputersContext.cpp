// Two computers become one player: this one shows a code for the other, and takes the one that the other shows.
#include "account/Account.h"
#include "account/LinkCode.h"
#include "account/SocialManager.h"
#include "account/SyncManager.h"
#include "core/Service.h"
#include "data/texts/LocDB.h"
#include "engine/jobs/Jobs.h"
#include "engine/ui/controls/Button.h"
#include "engine/ui/controls/Focus.h"
#include "engine/ui/controls/InputField.h"
#include "engine/ui/layout/Handlers.h"
#include "flow/GameUI.h"
#include "flow/ScreenSample.h"
#include "flow/UIModalWindowContext.h"
#include "flow/widgets/Badges.h"
#include "foundation/CryptUtils.h"
#include "persistence/Protocol.h"
#include <sodium.h>

DESCRIBE(LinkCode, FIELD(closedKeys), FIELD(isUsed));

// Two exchanges share this page. KeepAsking offers this computer's own code to the server until an
// answer says that it was used; Link sends the code typed from the other computer. Only one runs
// at a time: OnLinkClick stops the asking, and EndSending takes it up again if the link was
// refused.
class UILinkComputersContext : public BaseContext
{
public:
    void Show(const std::string& digits);
    void ShowTrouble(const std::string& why);          // the key of a text: there is no code
    void ShowRefusal(const std::string& why);          // the same, of the code that he has typed
    void StopAsking() { m_asking.Stop(); }
    ContextPreferredOrder preferredDisplayOrder() const override { return ContextPreferredOrder::ModalWindow; }

private:
    DESCRIBED;
    void OnActivate() override;
    void OnDeactivate() override { StopAsking(); }
    void Update() override;
    // Only the length counts here; whether the code is right shows when the server answers.
    bool HasTypedCode() const { return m_field->text().size() == LinkCode::digits; }
    Task KeepAsking();
    void AskAbout(const Cipher& code);
    void OnCodeTyped();
    void OnLinkClick();
    Task Link(std::string digits);
    void EndSending(const std::string& trouble);
    void CloseAsLinked();

    Ref<Text> m_code{this, "code"}, m_codeNote{this, "codeNote"}, m_trouble{this, "trouble"};
    Ref<TextBadge> m_refusal{this, "refusal"};
    Ref<SceneObject> m_waiting{this, "waiting"};
    Ref<InputField> m_field{this, "otherCode"};
    Ref<Button> m_linkButton{this, "link"};
    std::string m_digits;                              // of this computer's code
    // A LINK_SHOW_CODE request is out and has not been answered.
    bool m_isWaiting = false;
    Task m_asking;
    // Held from the click until EndSending, so that nothing else is pressed meanwhile.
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
    // An error whose key has no text is told as a missing connection.
    const std::string key = error.restError ? error.restError->LowerCaseKey() : "";
    return LocDB::HasKey(key) ? key : "#no_internet_connection";
}

static Job<Cipher> CipherOf(const std::string& digits)
{
    // The digits are copied into the job, which may outlast the page that started it.
    return RunJob([digits] { return Cipher::ForDigits(digits); });
}

// The mark is good for one audience: another server, where he types the code by mistake, could sign in with it as him.
static WebForm FormOf(const Cipher& code)
{
    // The form holds no digits, only a mark made from them and this computer's keys, closed with
    // the same code. Whoever knows the digits can derive the same cipher and open the keys.
    return {FormField("mark", CryptUtils::ToHex(code.Mark(Protocol::GetProtocol().audience() + "/link"))),
            FormField("closedKeys", Service<SyncManager>().seal.CloseKeys(code))};
}

void UILinkComputersContext::OnActivate()
{
    m_digits.clear();
    // Each digit is drawn evenly from 0 to 9 and kept as a character, so leading zeros survive.
    // Each activation makes a new code.
    for (size_t i = 0; i < LinkCode::digits; ++i)
        m_digits += char('0' + randombytes_uniform(10));
    m_code->SetText("");
    m_codeNote->SetText("");
    m_trouble->SetText("");
    m_refusal->SetActive(false);
    m_waiting->SetActive(true);
    m_field->SetText("");
    // Comes last because it reads m_digits.
    m_asking = KeepAsking();
}

void UILinkComputersContext::Update()
{
    m_linkButton->SetInteractable(HasTypedCode());
}

// The other computer sends the code sooner or later.
Task UILinkComputersContext::KeepAsking()
{
    const Job<Cipher> cipher = CipherOf(m_digits);
    const Cipher code = co_await cipher;
    // An answer that arrives after the asking was stopped is dropped without clearing the flag.
    // Without this line a new round could wait for it for ever.
    m_isWaiting = false;
    while (true)
    {
        // Looks every 3 seconds, but never sends a second request over an open one. If an answer
        // takes 7 seconds, the looks at 3 and 6 pass and the next request leaves at 9.
        if (!m_isWaiting)
            AskAbout(code);
        co_await RealSeconds(3);
    }
}

void UILinkComputersContext::AskAbout(const Cipher& code)
{
    m_isWaiting = true;
    // Every answer goes through this check: if the page is gone or the asking has stopped, the
    // answer has no effect. So StopAsking also silences a request that is already under way.
    const auto ifStillAsking = [self = Ref<UILinkComputersContext>(this)](const std::function<void()>& act)
    {
        if (!self || !self->m_asking.IsRunning())
            return;
        self->m_isWaiting = false;
        act();
    };
    Protocol::GetProtocol().Ask<LinkCode>(Requests::LINK_SHOW_CODE, FormOf(code),
        [=, this](const LinkCode& answer)
        {
            // The page's members are touched only inside, after the check has found it alive.
            ifStillAsking([&]
            {
                // Not used yet: the code is shown, also after a trouble, which Show clears away.
                if (!answer.isUsed)
                    return Show(m_digits);
                Service<SyncManager>().seal.TakeKeys(code, answer.closedKeys);
                CloseAsLinked();
            });
        },
        [=, this](const ServerError& error) { ifStillAsking([&] { ShowTrouble(WhyNotLinked(error)); }); });
}

void UILinkComputersContext::Show(const std::string& digits)
{
    m_waiting->SetActive(false);
    m_trouble->SetText("");
    m_codeNote->SetText(LocDB::Get("#link_code_note"));
    // "4827193650118264" becomes "4827  1936  5011  8264". The last part takes whatever remains.
    // Fewer than 12 digits would make substr throw.
    m_code->SetText(fmt::format("{:.4}  {:.4}  {:.4}  {}", digits, digits.substr(4), digits.substr(8), digits.substr(12)));
}

void UILinkComputersContext::ShowTrouble(const std::string& why)
{
    // The code is hidden while the server cannot be asked about it, as the other computer could do
    // nothing with it. The next good answer brings it back through Show.
    m_waiting->SetActive(false);
    m_code->SetText("");
    m_codeNote->SetText("");
    m_trouble->SetText(LocDB::Get(why));
}

void UILinkComputersContext::ShowRefusal(const std::string& why)
{
    // Stands apart from m_trouble, so this computer's own code stays readable.
    m_refusal->Set(LocDB::Get(why));
}

// Another press links them.
void UILinkComputersContext::OnCodeTyped()
{
    // Not left to the next Update, since the focus goes to the button right away.
    m_linkButton->SetInteractable(HasTypedCode());
    if (HasTypedCode())
        Focus::Set(&m_linkButton->object());
}

void UILinkComputersContext::OnLinkClick()
{
    // Refused before anything is stopped or locked, so the asking simply goes on.
    if (m_field->text() == m_digits)
        return ShowRefusal("#link_typed_own_code");
    StopAsking();                                      // soon he is the player whose code it is, and would hear of that one
    m_refusal->SetActive(false);
    m_lock = GameUI::LockWithUI();
    Link(m_field->text());
}

Task UILinkComputersContext::Link(std::string digits)
{
    const Job<Cipher> cipher = CipherOf(digits);
    const Cipher code = co_await cipher;
    // Each path below has to end here, or the interface would stay locked while the page is open.
    // A page that is gone or has lost its owner is left alone.
    const auto end = [self = Ref<UILinkComputersContext>(this)](const std::string& trouble)
    {
        if (self && self->owner)
            self->EndSending(trouble);
    };
    // The link itself is made once the keys are taken. Whether the new sign-in then works or
    // fails, the end is the same, without a trouble; EndSending looks at the sync state for the
    // rest.
    const auto signInAnew = [end, code](const LinkCode& answer)        // so he hears who he is by now, and the profiles are compared
    {
        if (!Service<SyncManager>().seal.TakeKeys(code, answer.closedKeys))
            return end("#error_internal_error");
        SocialManager& social = Service<SocialManager>();
        if (social.IsConnectingToSocial())             // it would call nobody back
            end("");
        else
            social.InitAuthenticateToSocialPlatform([end] { end(""); }, [end](const ServerError&) { end(""); });
    };
    Protocol::GetProtocol().Ask<LinkCode>(Requests::LINK_SEND_CODE, FormOf(code), signInAnew,
                                          [end](const ServerError& error) { end(WhyNotLinked(error)); });
}

void UILinkComputersContext::EndSending(const std::string& trouble)
{
    m_lock.reset();
    if (!trouble.empty())
    {
        // OnLinkClick had stopped the asking. The digits are the old ones, so a code already read
        // out to the other computer still holds.
        m_asking = KeepAsking();
        return ShowRefusal(trouble);
    }
    SyncManager& sync = Service<SyncManager>();
    // With nothing to choose, a conflict that remains is settled silently, the local data is sent
    // and the page closes with its message. Otherwise the page makes way for the question.
    if (!sync.MustChoose())
    {
        if (sync.currentSyncState() == SyncState::Conflict)
            sync.SettleWithoutQuestion();
        sync.SendLocalDataToServer({}, {});            // he is about to turn to the other one
        return CloseAsLinked();
    }
    // Read before Hide, after which the page's own members should not be relied on.
    ContextOwner* const screens = owner;
    screens->Hide(*this);
    sync.StartSyncProcess(screens, true);
}

void UILinkComputersContext::CloseAsLinked()
{
    Service<SyncManager>().ForceUpdateStateEvent();    // the page below may have said that they are not
    ContextOwner* const screens = owner;
    screens->Hide(*this);
    // The look for newer progress waits until this window closes, which gives the other computer
    // time. SyncManager is held by a Ref, as it may be gone by then.
    if (UIModalWindowContext* window = UIModalWindowContext::Show("#link_done_title", "#link_done_message", "#ui_ok", screens))
        window->deactivateCallbackAction = [sync = Ref<SyncManager>(&Service<SyncManager>())]
        {
            if (sync)
                sync->LookForNewerProfile();           // by now the other one has sent its progress
        };
}

static UILinkComputersContext& LinkSample(ScreenSample& sample)
{
    auto& page = sample.Screens().Push<UILinkComputersContext>();
    // Pushing the page has started the asking; stopped, no answer can replace what the sample
    // shows. What OnActivate set up remains, which is all that the Waiting sample needs.
    page.StopAsking();
    return page;
}

SCREEN_SAMPLE(UILinkComputersContext, Code)
{
    LinkSample(sample).Show("4827193650118264");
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
    page.Show("4827193650118264");
    page.ShowRefusal("#error_wrong_link_code");
}
