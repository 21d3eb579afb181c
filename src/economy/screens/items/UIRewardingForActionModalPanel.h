#pragma once
// Tells what the store pays for something done outside the game, like a visit to another game's page.
#include "data/records/EconomyRecords.h"
#include "flow/ContextOwner.h"
#include "flow/widgets/Badges.h"

class UIRewardingForActionModalPanel : public BaseContext
{
public:
    static void Show(ContextOwner& screens, std::string_view storeItemId, SpriteRef logo, SpriteRef background);   // if it exists
    void Set(const StoreItemMetaVask& item, SpriteRef logo, SpriteRef background);     // a null picture is left out

    ContextPreferredOrder preferredDisplayOrder() const override { return ContextPreferredOrder::ModalWindow; }

private:
    Ref<TextBadge> m_softTextBadge{this, "soft"}, m_hardTextBadge{this, "hard"};
    Ref<Image> m_logoImage{this, "logo"}, m_backgroundImage{this, "background"};
};
