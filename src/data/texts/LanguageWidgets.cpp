/*
 * Shows a language's name and flag, offers it as a row to choose, and steps through the languages
 * on a debug panel. A row is filled by Link; when its Toggle then goes on, the choice runs through
 * LocDB::SetLang, which loads, stores and announces the language, before SelectEvent is raised.
 */
#include "data/texts/LanguageWidgets.h"
#include "data/texts/LocDB.h"
#include "engine/Template.h"
#include "foundation/ObjectExtensions.h"
#include "foundation/ResourcesUtils.h"
#include "foundation/Texts.h"
#include "persistence/UserSettings.h"
#include <algorithm>

DESCRIBE(LanguageInfo, BASE(Component));
DESCRIBE(LanguageToggle, BASE(Component), FIELD(langId));
DESCRIBE(LanguageDebugPanel, BASE(Component));
TEMPLATE_COMPONENT(LanguageInfo);
TEMPLATE_COMPONENT(LanguageToggle);
TEMPLATE_COMPONENT(LanguageDebugPanel);
HANDLERS(LanguageDebugPanel, HANDLER(NextLangButton));

void LanguageInfo::Set(std::string_view languageId)
{
    // "DE" gives the key "#ui_de". The names are set before the flag is looked at, so a widget
    // without a flag image still gets them.
    const std::string key = "#ui_" + ToLower(languageId);
    nameText->SetText(LocDB::Get(key));
    nameText2->SetText(LocDB::Get(key));
    if (!flagImage)
        return;
    // The ids are compared exactly, so "EN" is found and "en" is not. Without a match the image is
    // hidden and its sprite stays as it was.
    const bool hasFlag = std::ranges::count(LocDB::languages, languageId, &LocDB::Language::id);
    flagImage->object().SetActive(hasFlag);
    if (hasFlag)
        flagImage->sprite = ResourcesUtils::GetLanguageFlag(std::string(languageId));
}

void LanguageToggle::Link(std::string_view languageId, std::string_view currentLanguageId, SceneObject* container)
{
    langId = languageId;
    if (container)
        AddChildResetPRS(*container, object(), {});
    if (Toggle* toggle = object().Get<Toggle>())
        toggle->SetOnQuietly(languageId == currentLanguageId);   // choosing it again would reset the player's unit of speed
    if (LanguageInfo* info = object().GetInChildren<LanguageInfo>(true))
        info->Set(languageId);
}

void LanguageToggle::OnEnable()
{
    // The subscription lasts until OnDisable empties m_changed, so a disabled row doesn't change
    // the language.
    if (Toggle* toggle = object().Get<Toggle>())
        m_changed = toggle->changed.Subscribe(Bind<&LanguageToggle::OnToggled>(this));
}

void LanguageToggle::OnToggled(bool on)
{
    // A toggle that goes off reports a change too, and that must not choose its language.
    if (!on)
        return;
    LocDB::Instance().SetLang(langId);
    SelectEvent.Raise(langId);
}

void LanguageDebugPanel::NextLangButton()
{
    LocDB::Instance().SetNextLang();
    ShowLanguage();
}

void LanguageDebugPanel::Update()
{
    // Goes on just when panel and setting differ, so the label isn't written again in each frame.
    if (commonParent->activeSelf() == UserSettings::showDebugLocalization)
        return;
    commonParent->SetActive(UserSettings::showDebugLocalization);
    ShowLanguage();
}

void LanguageDebugPanel::ShowLanguage()
{
    currentLanguage->SetText(LocDB::Instance().currentLanguageId);
}
