#pragma once
#include "economy/items/InventoryUtils.h"
#include "flow/kit/Cards.h"

class ContextOwner;

// What an ItemsViewer can hold: the card of an item, or one with a look of its own (RewardItemViews.h).
class IViewableItemCard : public Component
{
public:
    virtual void Release() { object().SetActive(false); }
    virtual bool IsFiltered(InventoryFilterType) const { return true; }        // true: it passes
    virtual void SetCountActive(bool) {}
    virtual void SetDropChance(int percent) {}
    virtual SceneObject* GetMainView() const = 0;      // its picture and its words, for whoever animates them
    virtual SceneObject* GetCaption() const { return nullptr; }
};

// One item. Styles: "itemCard" with name and description, "rewardCard" with its name, "itemTile" with neither.
// A card whose layout has a button uses the item when it is pressed.
class InventoryItemCard : public IViewableItemCard
{
public:
    bool hideCountLessThan2 = false;
    bool showContainerName = true;
    bool showsHeld = false;                            // the count is what the player has; otherwise it is what he gets

    static SpriteRef GetPicture(const InventoryItem& item);

    void Set(InventoryItemPtr item, ContextOwner* screens = nullptr);          // without screens a press does nothing
    void SetCount(int count);
    const InventoryItemPtr& inventoryItem() const { return m_item; }
    void OnClick();

    bool IsFiltered(InventoryFilterType filter) const override;
    void SetCountActive(bool active) override;
    void SetDropChance(int percent) override;
    SceneObject* GetMainView() const override { return &m_icon->object(); }

private:
    void UpdateState();
    std::string CountText() const;

    Ref<Image> m_icon{this, "itemIcon"}, m_iconBackground{this, "itemSheet"};
    Ref<Text> m_countText{this, "itemCount"}, m_name{this, "itemName?"}, m_description{this, "itemDescription?"};
    Ref<Text> m_dropChanceText{this, "itemChanceText?"};
    Ref<SceneObject> m_dropChance{this, "itemChance?"}, m_notifier{this, "itemNew?"}, m_collectedNotifier{this, "itemCollected?"};
    Ref<SceneObject> m_upgradeLevelBadge{this, "itemLevel?"};          // of a car part

    InventoryItemPtr m_item;
    ContextOwner* m_owner = nullptr;
    int m_count = 0;
    bool m_showCount = true;
};
