/*
 * Shows a text badge and, with a positive `autoHideTime`, fades it out after each new value.
 */
#include "flow/Badges.h"
#include "engine/Template.h"
#include "engine/Tween.h"

DESCRIBE(TextBadge, FIELD(autoHideTime));
TEMPLATE_COMPONENT(TextBadge);

Text* TextBadge::Value()
{
    if (!valueText)
        valueText = object().GetInChildren<Text>(true);
    return valueText.get();
}

void TextBadge::Set(std::string_view value)
{
    SetActive(true);
    if (Text* text = Value())
        text->SetText(value);
    if (autoHideTime <= 0)
        return;
    CanvasGroup* group = object().Get<CanvasGroup>();
    CanvasGroup& fading = group ? *group : object().Add<CanvasGroup>();
    // A fade left from the previous value would go on lowering alpha, so it ends before alpha
    // returns to 1.
    KillTweens(fading);
    fading.alpha = 1;
    TweenAlpha(fading, 0, autoHideTime);
}

void TextBadge::SetActive(bool active)
{
    (container ? *container : object()).SetActive(active);
}

void TextBadge::SetColor(Color color)
{
    if (Text* text = Value())
        text->SetColor(color);
}
