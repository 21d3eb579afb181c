#pragma once
#include "data/LocDB.h"
#include "engine/Object.h"

class Text;

// Shows the text of a key on the Text beside it, in whatever language the player changes to.
class LocalizedText : public Component
{
public:
    std::string Tag;                                   // the key

    void SetTag(std::string_view key);
    void ForceReload();

private:
    void Awake() override;

    Subscription m_languageChanged;
};
