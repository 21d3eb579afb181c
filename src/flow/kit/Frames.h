#pragma once
// What stands around a screen's content, or in its place. Their fields are keys of texts, for layouts.
#include "engine/ui/Image.h"
#include "engine/ui/controls/Button.h"
#include "engine/ui/text/Text.h"

// Where the player is: a small caption over the title, in the upper left corner.
class ScreenHeading : public Component
{
public:
    std::string caption, title;

    void Set(std::string_view captionText, std::string_view titleText);

    void Awake() override;

private:
    Ref<Text> m_caption{this, "headingCaption"}, m_title{this, "headingTitle"};
};

// A title and a cross over a column of whatever the layout adds. The cross does what "back" does.
class WindowFrame : public Component
{
public:
    std::string title;

    void SetTitle(std::string_view text) { m_title->SetText(text); }
    void CloseWindow();

    void Awake() override;

private:
    Ref<Text> m_title{this, "title"};
};

// Tells what an icon means: its words stand below it while it has the focus, by mouse or keys.
class FocusName : public Component, public IFocusable
{
public:
    std::string tag;

    void OnFocus(bool focused) override;

private:
    Ref<SceneObject> m_words;                          // made when first needed
};

// Says why there is nothing to see. Every list has one.
class StatusPanel : public Component
{
public:
    std::string emptyTitle = "#kit_empty", emptyText, emptyButton;     // no button without its text
    std::vector<LayoutHandler> onEmptyButton, onRetry;                 // nor "Try again" without its handler

    void ShowEmpty();
    void ShowLoading();
    void ShowOffline();
    void Hide() { object().SetActive(false); }

    void OnStatusButton();

private:
    void Show(const char* icon, std::string_view title, std::string_view text, std::string_view button);

    Ref<Image> m_icon{this, "statusIcon"};
    Ref<SceneObject> m_ring{this, "statusRing"};
    Ref<Text> m_title{this, "statusTitle"}, m_text{this, "statusText"}, m_label{this, "label"};
    Ref<Button> m_button{this, "statusButton"};
    bool m_isOffline = false;
};
