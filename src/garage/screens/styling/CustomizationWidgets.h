#pragma once
// What shows a kit, a part or a rim, and what the player can do with it.
#include "flow/kit/Kit.h"
#include "flow/widgets/Badges.h"
#include "garage/styling/CustomizationTrade.h"

std::string SlotTitle(BodyPartType slot);

// One serves for kits, parts and rims: its layout gives it its shape. The whole tile is the button.
class CustomizationTile : public Component
{
public:
    void Link(int carId, const CustomizationItem& item);
    void SetSelected(bool selected) { m_mark->SetActive(selected); }

private:
    Ref<Image> m_picture{this, "picture"};
    Ref<Text> m_name{this, "name"}, m_state{this, "state"};
    Ref<SceneObject> m_mark{this, "mark"}, m_lock{this, "lock"};
};

// The panel of the selected item: it buys it, installs it, or tells why it is locked.
class CustomizationBuyButton : public Component
{
public:
    Signal<> ItemUpdatedEvent;                         // the item was bought or installed

    void Link(int carId, const CustomizationItem& item);
    void ResetState();                                 // no item, no panel
    void Confirm();                                    // what its button does, if it has one

    std::optional<CustomizationBuyButtonState> state() const { return m_state; }

private:
    void ShowPrice();

    Ref<Image> m_picture{this, "picture"};
    Ref<Text> m_kind{this, "kind"}, m_name{this, "name"}, m_lockReason{this, "lockReason"};
    Ref<TextBadge> m_additionalParts{this, "additionalParts"};
    Ref<PriceButton> m_buy{this, "buy"};
    Ref<SceneObject> m_install{this, "install"}, m_installed{this, "installed"}, m_locked{this, "locked"};

    int m_carId = -1;
    CustomizationItem m_item;
    std::optional<CustomizationBuyButtonState> m_state;
};

// Asks the player, then buys. It leads to the shop when that sells the item, or when money is short.
void BuyCustomizationItem(int carId, const CustomizationItem& item, std::function<void()> onBought);
