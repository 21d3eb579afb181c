#pragma once
// The show of an opening: the container waits and shakes, bursts, and its cards come out one by one, turn over and fly to their
// slots. It grants nothing: the loot is the player's before it begins.
#include "economy/items/ContainerUtils.h"
#include "economy/screens/items/InventoryItemCard.h"
#include "economy/screens/items/RewardLight.h"

enum class ContainerReceivingStep : int { None, Waiting, Opening, Opened, Receiving };

class ContainerImage : public Component                // beside an Image
{
public:
    void Set(DB::ContainerType type, bool isOpen = false);
};

// On a card with a "cardBack": it rises face down and turns over.
class InventoryItemReceivingAnimator : public Component
{
public:
    Signal<> TurnedEvent;                              // its face comes into sight

    Task Animate(Vector3 from, Vector3 to, float scale);

private:
    Ref<SceneObject> m_back{this, "cardBack"};
};

class ItemSlot : public Component                      // the place of one card
{
public:
    static constexpr float ATTACHED_SCALE = 0.76f;

    bool isFree() const { return m_isFree; }
    void AttachChild(SceneObject& child);

private:
    bool m_isFree = true;
};

class ContainerReceivingAnimator : public Component
{
public:
    Signal<> ContainerOpeningEvent, ContainerOpenedEvent;      // it begins; all cards lie in their slots

    void Link(DB::ContainerType containerType);
    void BeginOpen(const GeneratedLoot& loot);
    void ForceShowAll();                               // skips the rest
    ContainerReceivingStep step() const { return m_step; }

    void OnDisable() override { Clear(); }

private:
    Task Shake();
    Task Open();
    Task Receive(size_t index);
    void MakeSlots();
    SceneObject& NewCard(size_t index);
    void Received();
    void StopContainer();
    void Clear();

    Ref<ContainerImage> m_closedContainer{this, "container"};
    Ref<RewardLight> m_light{this, "light"};
    Ref<Image> m_flash{this, "flash"};
    Ref<SceneObject> m_cardTemplate{this, "cardTemplate"}, m_slotTemplate{this, "slotTemplate"};
    Ref<SceneObject> m_receivedItems{this, "received"}, m_emptyBadge{this, "empty"};

    DB::ContainerType m_type{};
    Color m_color;                                     // of the container's rarity
    ContainerReceivingStep m_step = ContainerReceivingStep::None;
    InventoryItems m_items;
    std::vector<Ref<ItemSlot>> m_slots;                // one for each item
    Ref<SceneObject> m_flyingCard;
};
