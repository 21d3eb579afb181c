#pragma once
// Widgets with which a language is shown and chosen.
#include "core/OnlyDevBuildBase.h"
#include "engine/ui/controls/Toggle.h"
#include "engine/ui/layout/Binding.h"
#include "engine/ui/text/Text.h"

class LanguageInfo : public Component                  // its name and flag
{
public:
    void Set(std::string_view languageId);

    Ref<Image> flagImage{this, "flagImage"};
    Ref<Text> nameText{this, "nameText"}, nameText2{this, "nameText2?"};
};

// A row of the list of languages, beside a Toggle and perhaps a LanguageInfo.
class LanguageToggle : public Component
{
public:
    void Link(std::string_view languageId, std::string_view currentLanguageId, SceneObject* container);

    Signal<const std::string&> SelectEvent;            // the game speaks that language by then
    std::string langId;

private:
    void OnEnable() override;
    void OnDisable() override { m_changed = {}; }
    void OnToggled(bool on);

    Subscription m_changed;
};

// Steps through the languages on any screen, to see which texts don't fit.
class LanguageDebugPanel : public OnlyDevBuildBase
{
public:
    void NextLangButton();

    Ref<SceneObject> commonParent{this, "commonParent"};
    Ref<Text> currentLanguage{this, "currentLanguage"};

private:
    void OnEnable() override { ShowLanguage(); }
    void Update() override;
    void ShowLanguage();
};
