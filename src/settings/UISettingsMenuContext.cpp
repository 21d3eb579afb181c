// The menu of the settings, and its two small pages: languages and information.
#include "account/Account.h"
#include "account/SyncManager.h"
#include "campaign/screens/WorldMapRootState.h"
#include "core/Service.h"
#include "data/GameVersion.h"
#include "data/texts/LanguageWidgets.h"
#include "data/texts/LocDB.h"
#include "engine/Time.h"
#include "flow/ScreenSample.h"
#include "flow/UIModalWindowContext.h"
#include "persistence/Persistence.h"
#include "persistence/PersistenceEvents.h"
#include "race/Race.h"
#include "services/UserProfileSaveData.h"
#include "settings/BaseSettingsContext.h"
#include "settings/Settings.h"
#include "settings/SettingsWidgets.h"

// Languages

class UISettingsMenuLanguagesContext : public BaseSettingsContext
{
public:
    BackButtonDisplayMode backButtonDisplayMode() const override { return BackButtonDisplayMode::Show; }

private:
    void OnActivate() override { CreateLanguages(); }
    // The handlers hold this page and its rows, and CreateLanguages subscribes anew at each
    // opening, so the old ones must go here.
    void OnDeactivate() override { m_selections.clear(); }
    void CreateLanguages();

    Ref<LanguageToggle> m_languageTemplate{this, "language"};
    Ref<SceneObject> m_container{this, "languages"};
    Subscriptions m_selections;
};

void UISettingsMenuLanguagesContext::CreateLanguages()
{
    m_languageTemplate->object().SetActive(false);
    // Rows of an earlier opening go from the back until one child is left: of five, four are
    // destroyed. DestroyNow has to take the child out at once, since the loop counts the children
    // again each time.
    while (m_container->children().size() > 1)
        DestroyNow(*m_container->children().back());
    const LocDB& texts = LocDB::Instance();
    for (const LocDB::Language& language : LocDB::languages)
    {
        // A language without a table of texts gets no row.
        if (!texts.GetTable(language.id))
            continue;
        const bool isCurrent = language.id == texts.currentLanguageId;
        LanguageToggle& row = Instantiate(*m_languageTemplate);
        row.object().SetActive(true);
        row.object().name = language.id;
        row.Link(language.id, texts.currentLanguageId, m_container.get());
        row.object().GetInChildren<OptionToggleComponent>()->OnToggle(isCurrent);
        // Subscribed after the toggle got its first state, so that setting it cannot close the
        // page that is just being built.
        m_selections += row.SelectEvent.Subscribe([this](const std::string&) { Back(); });
        // What follows is only for the row of the current language: it gets the focus, and a press
        // on it closes the page too.
        if (!isCurrent)
            continue;
        Focus::Set(&row.object());
        m_selections += Focus::Acted().Subscribe([this, current = &row.object()](MenuAction action, const SceneObject* widget)
        {
            if (action == MenuAction::Pressed && widget == current)
                Back();                                // its toggle is on already, and tells nothing
        });
    }
}

// Information

// All that it has to tell stands on its buttons, which lead nowhere further.
class UISettingsMenuInformationContext : public BaseSettingsContext
{
    DESCRIBED;
    void OnAboutClick() {}
    void OnAgreementClick() {}
    void OnPrivacyPolicyClick() {}
    void OnServicesClick() {}
    void OnSupportClick() {}
    void OnDevelopersClick() {}
};

HANDLERS(UISettingsMenuInformationContext, HANDLER(OnAboutClick), HANDLER(OnAgreementClick), HANDLER(OnPrivacyPolicyClick),
         HANDLER(OnServicesClick), HANDLER(OnSupportClick), HANDLER(OnDevelopersClick));

// The menu

class UISettingsMenuContext : public BaseSettingsContext
{
public:
    BackButtonDisplayMode backButtonDisplayMode() const override { return BackButtonDisplayMode::Show; }

private:
    DESCRIBED;
    void OnActivate() override;
    void OnDeactivate() override
    {
        m_languageChanged.End();
        m_signedIn.End();
    }
    void ShowLanguage(const std::string& languageId);
    void ShowUserId();

    void OnSoundAndDisplayClick() { SettingsScreens::HideStackAndShowSoundAndDisplay(*owner); }
    // With false, going back from that page starts no countdown.
    void OnControlsClick() { SettingsScreens::HideStackAndShowControls(*owner, false); }
    void OnSyncClick() { ProfileSync::ShowSyncPage(*owner); }
    void OnBugreportClick() { UIBugReportContext::Show(owner, false, {}, BugReportingManager::Source::Common); }
    void OnInformationClick() { owner->HideStackAndPush<UISettingsMenuInformationContext>(); }
    void OnLanguageClick() { owner->Push<UISettingsMenuLanguagesContext>(); }
    // A copy counts only if one is on the server and automatic sync is on; with either missing,
    // the question and the reset go the way without a copy.
    void OnResetClick() { AskToReset(ProfileSync::HasCopyOnServer() && ProfileSync::currentSyncState() == SyncState::AutoSync); }
    void AskToReset(bool keepsCopy);
    Task CopyAndReset();

    Ref<Text> m_versionText{this, "version"}, m_userGuid{this, "userId"};
    Ref<SceneObject> m_syncButton{this, "sync"}, m_bugreportButton{this, "bugReport"}, m_consentButton{this, "consent"};
    Ref<LanguageInfo> m_currentLanguageInfo{this, "languagePage"};
    Subscription m_languageChanged, m_signedIn;
};

HANDLERS(UISettingsMenuContext, HANDLER(OnSoundAndDisplayClick), HANDLER(OnControlsClick), HANDLER(OnSyncClick),
         HANDLER(OnBugreportClick), HANDLER(OnInformationClick), HANDLER(OnLanguageClick), HANDLER(OnResetClick));

void SettingsScreens::HideStackAndShowMenu(ContextOwner& screens)
{
    screens.HideStackAndPush<UISettingsMenuContext>();
}

void UISettingsMenuContext::OnActivate()
{
    m_versionText->SetText(GameVersion::versionAsString());
    m_syncButton->SetActive(States::IsCurrent<WorldMapState>());
    m_bugreportButton->SetActive(BugReportingManager::IsEnabled());
    m_consentButton->SetActive(!RaceGameCtx::instance);                // its questions never come during a race
    m_languageChanged = LocDB::Instance().LanguageChangedEvent.Subscribe(Bind<&UISettingsMenuContext::ShowLanguage>(this));
    m_signedIn = GlobalEventSystem<SyncStateChanged>::Subscribe([this](auto&) { ShowUserId(); });      // he may become another player
    ShowLanguage(LocDB::Instance().currentLanguageId);
}

// The id is shown again as well, because the text that stands in for a missing id is itself
// translated.
void UISettingsMenuContext::ShowLanguage(const std::string& languageId)
{
    m_currentLanguageInfo->Set(languageId);
    ShowUserId();
}

void UISettingsMenuContext::ShowUserId()
{
    // No id and an empty id are treated alike.
    const std::string userId = Record<UserProfileSaveData>().svUserId.value_or("");
    m_userGuid->SetText(userId.empty() ? LocDB::Get("#settings_no_user") : userId);
}

void UISettingsMenuContext::AskToReset(bool keepsCopy)
{
    const char* message = keepsCopy ? "#really_reset" : "#really_reset_without_copy";
    // keepsCopy picks both the question and the action: with it the data is sent first, without it
    // a yes resets at once. It is captured by value, as the answer may come after this method has
    // returned.
    UIModalWindowContext::Show("#ui_reset", message, "#ui_yes", "#ui_no", [this, keepsCopy]
    {
        if (keepsCopy)
            CopyAndReset();
        else
            ResetAllController::ResetAll();
    }, {}, owner);
}

// The copy may lack what he has won since the last upload.
Task UISettingsMenuContext::CopyAndReset()
{
    constexpr double patience = 10;                    // seconds; in the pause of a race a request never times out
    UIModalWindowContext::ShowWorkingMessage(owner, "#sync_saving_message");
    // Three states: empty while waiting, true when copied, false when it failed. It is shared with
    // both callbacks because an answer may come after the wait is over and this coroutine has
    // ended; it then sets the flag and resets nothing.
    const auto isCopied = std::make_shared<std::optional<bool>>();
    Service<SyncManager>().SendLocalDataToServer([isCopied] { *isCopied = true; }, [isCopied] { *isCopied = false; });
    // Unscaled time, so the ten seconds pass also while the game's time stands still.
    const double end = Time::UnscaledNow() + patience;
    // The test asks whether there is an answer, not what it is, so a failure ends the wait just as
    // a success does.
    while (!*isCopied && Time::UnscaledNow() < end)
        co_await NextFrame();
    // value_or turns no answer in time into a failure. Only a confirmed copy leads to the reset
    // here; otherwise he is asked again with the other text, and a yes there resets without
    // another upload.
    if (isCopied->value_or(false))
        ResetAllController::ResetAll();
    else
        AskToReset(false);
}

SCREEN_SAMPLE(UISettingsMenuContext, OnTheMap)
{
    SettingsScreens::HideStackAndShowMenu(sample.Screens());
}

SCREEN_SAMPLE(UISettingsMenuLanguagesContext, Two)
{
    // The menu comes first, so that the languages lie over it as they do after a click.
    SettingsScreens::HideStackAndShowMenu(sample.Screens());
    sample.Screens().Push<UISettingsMenuLanguagesContext>();
}

SCREEN_SAMPLE(UISettingsMenuInformationContext, All)
{
    sample.Screens().HideStackAndPush<UISettingsMenuInformationContext>();
}
