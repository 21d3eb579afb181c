/*
 * Keeps the Text on the same object in step with Tag, reloading it on waking, on a new key and on
 * each language change.
 */
#include "data/LocalizedText.h"
#include "engine/Template.h"
#include "engine/ui/Text.h"

DESCRIBE(LocalizedText, FIELD(Tag));
TEMPLATE_COMPONENT(LocalizedText);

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
    // Without a Text beside it the new Tag is kept and nothing is shown.
    if (Text* text = object().Get<Text>())
        text->SetText(LocDB::Get(Tag));
}
