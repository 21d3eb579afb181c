#pragma once
#include "data/texts/LocDB.h"
#include "engine/Object.h"

class Text;

// Shows the text of a key on the Text beside it, in whatever language the player changes to.
class LocalizedText : public Component
{
public:
    std::string Tag;                                   // the key

    void SetTag(std::string_view key);
    void ForceReload();

protected:
    virtual std::string Shown() const { return LocDB::Get(Tag); }

private:
    void Awake() override;

    Subscription m_languageChanged;
};

// For texts from a spreadsheet, where a line break is written as a backslash and an n.
class LocalizedRichText : public LocalizedText
{
public:
    bool parseCtrlCharacters = true;

private:
    std::string Shown() const override;
};
