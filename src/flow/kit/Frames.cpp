/*
 * Puts titles, focus labels and status messages around a screen's content or in its place. Keys
 * that a layout has set become texts in Awake; an empty key leaves the widget's text alone, so
 * code can write its own through Set or SetTitle. StatusPanel passes its three states through one
 * Show, and m_isOffline remembers which handlers its single button is to run.
 */
#include "flow/kit/Frames.h"
#include "engine/Template.h"
#include "engine/ui/layout/LayoutFile.h"
#include "flow/BaseContext.h"
#include "flow/UIUtils.h"

DESCRIBE(ScreenHeading, FIELD(caption), FIELD(title));
TEMPLATE_COMPONENT(ScreenHeading);
DESCRIBE(WindowFrame, FIELD(title));
TEMPLATE_COMPONENT(WindowFrame);
HANDLERS(WindowFrame, HANDLER(CloseWindow));
DESCRIBE(FocusName, FIELD(tag));
TEMPLATE_COMPONENT(FocusName);
DESCRIBE(StatusPanel, FIELD(emptyTitle), FIELD(emptyText), FIELD(emptyButton), FIELD(onEmptyButton), FIELD(onRetry));
TEMPLATE_COMPONENT(StatusPanel);
HANDLERS(StatusPanel, HANDLER(OnStatusButton));

static void ShowKeyIfAny(Text& text, std::string_view key)
{
    if (!key.empty())
        UIUtils::SetTextLocTag(text, key);
}

void ScreenHeading::Awake()
{
    ShowKeyIfAny(*m_caption, caption);
    ShowKeyIfAny(*m_title, title);
}

void ScreenHeading::Set(std::string_view captionText, std::string_view titleText)
{
    m_caption->SetText(captionText);
    m_title->SetText(titleText);
}

void WindowFrame::Awake()
{
    ShowKeyIfAny(*m_title, title);
}

void WindowFrame::CloseWindow()
{
    // Outside a BaseContext the cross does nothing.
    if (BaseContext* screen = object().GetInParents<BaseContext>())
        screen->Back();
}

void FocusName::OnFocus(bool focused)
{
    // The tag is read only here, at the first focus. Later changes of focus just show or hide the
    // same words.
    if (focused && !m_words)
    {
        m_words = NewWidget("focusName", object());
        UIUtils::SetTextLocTag(*m_words->GetInChildren<Text>(), tag);
    }
    if (m_words)
        m_words->SetActive(focused);
}

void StatusPanel::ShowEmpty()
{
    m_isOffline = false;
    Show("Icons/box", emptyTitle, emptyText, emptyButton);
}

void StatusPanel::ShowLoading()
{
    // m_isOffline can keep its old value, since it matters only to the button, which is hidden
    // while loading.
    Show(nullptr, "#ui_loading", "#ui_please_wait", {});
}

void StatusPanel::ShowOffline()
{
    m_isOffline = true;
    // Without a retry handler the button gets an empty text, and Show then hides it.
    Show("Icons/offline", "#kit_offline", "#kit_offline_advice", onRetry.empty() ? "" : "#ui_retry");
}

void StatusPanel::OnStatusButton()
{
    InvokeAll(m_isOffline ? onRetry : onEmptyButton, object());
}

void StatusPanel::Show(const char* icon, std::string_view title, std::string_view text, std::string_view button)
{
    object().SetActive(true);
    // No icon means loading, so the ring stands in for it.
    m_ring->SetActive(!icon);
    m_icon->object().SetActive(icon);
    if (icon)
        m_icon->sprite = LoadResource<Sprite>(icon);
    ShowKeyIfAny(*m_title, title);
    // Hidden when empty, because ShowKeyIfAny would leave the words of the state before.
    m_text->object().SetActive(!text.empty());
    ShowKeyIfAny(*m_text, text);
    m_button->object().SetActive(!button.empty());
    ShowKeyIfAny(*m_label, button);
}
