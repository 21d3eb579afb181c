#pragma once
// Fuel on the screen: the wait for the next unit, the answer to a change, and the offer of a can from the inventory.
#include "economy/screens/items/InventoryItemCard.h"
#include <functional>

class ContextOwner;

// Counts down to the next unit while the tank is not full.
class FuelTimer : public Component
{
public:
    void OnEnable() override;
    void OnDisable() override;

private:
    void ShowCount();
    void ShowTimeLeft(int64_t seconds);

    Ref<Text> m_timerText{this, "detail"};
    Subscription m_countChanged, m_timeLeftChanged, m_subscribed;
};

// For the shop's page of fuel: the cans that the player holds already, while he has any. Style "fuelFromInventory".
class ShopFuelFromInventory : public Component
{
public:
    void Link(ContextOwner& owner);

    void OnDisable() override { m_inventoryChanged.End(); }

private:
    void ShowCans();

    Ref<InventoryItemCard> m_card{this, "fuelCard"};
    ContextOwner* m_owner = nullptr;
    Subscription m_inventoryChanged;
};

struct FuelScreens
{
    static void PlayFuelIncrementEffect(SceneObject& icon);
    static void PlayFuelDecrementEffect(SceneObject& icon);

    // Whether the player was asked: not with a full tank, nor without a can.
    static bool TryRestoreFuelFromInventoryWithSpendDialog(ContextOwner* owner, std::function<void()> onCancel,
                                                           bool showDialogIsFull);
};
