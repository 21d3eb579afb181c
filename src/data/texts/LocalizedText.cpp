/*
 * Writes the text of Tag into the Text beside it when the component awakes, when the tag changes
 * and at each LanguageChangedEvent. All three go through ForceReload, which asks the virtual
 * Shown.
 */
#include "data/texts/LocalizedText.h"
#include "engine/Template.h"
#include "engine/ui/text/Text.h"

DESCRIBE(LocalizedText, FIELD(Tag));
DESCRIBE(LocalizedRichText, BASE(LocalizedText), FIELD(parseCtrlCharacters));
TEMPLATE_COMPONENT(LocalizedText);
TEMPLATE_COMPONENT(LocalizedRichText);

void LocalizedText::Awake()
{
    m_languageChanged = LocDB::Instance().LanguageChangedEvent.Subscribe([this](const std::string&) { ForceReload(); });
    ForceReload();
}

void LocalizedText::SetTag(std::string_view key)
{
    Tag = key;
    ForceReload();
}

void LocalizedText::ForceReload()
{
    if (Text* text = object().Get<Text>())
        text->SetText(Shown());
}

std::string LocalizedRichText::Shown() const
{
    std::string text = LocDB::Get(Tag);
    // The search goes on at the new line break, which can't match again.
    for (size_t at = text.find("\\n"); parseCtrlCharacters && at != text.npos; at = text.find("\\n", at))
        text.replace(at, 2, "\n");
    return text;
}
