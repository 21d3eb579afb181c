/*
 * Plays the opening of a container as a chain of tasks: the closed box shakes until BeginOpen,
 * bursts, and lets its items fly one by one into slots, which then grow into the middle. Link
 * comes first, as it clears the last run and sets type and colour. The step decides which calls
 * count: BeginOpen works while Waiting, ForceShowAll from the opening until the end. The natural
 * end and the skip both finish in Received, which raises ContainerOpenedEvent.
 */
#include "economy/screens/items/ContainerReceivingAnimator.h"
#include "audio/Audio.h"
#include "engine/Template.h"
#include "engine/Tween.h"
#include "engine/ui/layout/LayoutFile.h"
#include "engine/ui/layout/LayoutGroups.h"
#include <fmt/format.h>

DESCRIBE(ContainerImage, STORED_AS("ContainerImage"));
TEMPLATE_COMPONENT(ContainerImage);
DESCRIBE(InventoryItemReceivingAnimator, STORED_AS("InventoryItemReceivingAnimator"));
TEMPLATE_COMPONENT(InventoryItemReceivingAnimator);
DESCRIBE(ItemSlot, STORED_AS("ItemSlot"));
TEMPLATE_COMPONENT(ItemSlot);
DESCRIBE(ContainerReceivingAnimator, STORED_AS("ContainerReceivingAnimator"));
TEMPLATE_COMPONENT(ContainerReceivingAnimator);

namespace
{
// Units from the middle of the stage
constexpr Vector3 containerPlace{0, 30, 0}, shownCardPlace{0, 90, 0}, slotsPlace{0, -325, 0}, finalPlace{0, 0, 0};
constexpr float shownCardScale = 1.4f;

Color RarityColorOf(const InventoryItem& item)
{
    const int rarity = InventoryUtils::GetRarity(item.stringId);
    return StyleColor(rarity == 0 ? "text" : fmt::format("rarity{}", rarity));         // grey is no light
}

void PutAtRest(SceneObject& widget, Vector3 place, float scale = 1)
{
    // First of all, or a tween still running would move the widget away again from the place set
    // below.
    KillTweens(widget);
    widget.transform().SetLocalPosition(place);
    widget.transform().SetLocalRotation({});
    widget.transform().SetLocalScale({scale, scale, 1});
}
}

void ContainerImage::Set(DB::ContainerType type, bool isOpen)
{
    Get<Image>()->sprite = ResourcesUtils::GetInventoryItemIcon(InventoryIDs::GetContainerStringId(type) + (isOpen ? "_open" : ""));
}

// One card

Task InventoryItemReceivingAnimator::Animate(Vector3 from, Vector3 to, float scale)
{
    // Narrowing to no width looks like a turn about the upright axis, and the extra height brings
    // the card nearer. At a scale of 1.4 it goes from 1.4 by 1.4 to 0 by 1.54 and back.
    const Vector3 edgeOn(0, scale * 1.1f, 1), faceOn(scale, scale, 1);
    m_back->SetActive(true);
    PutAtRest(object(), from, 0.2f);
    TweenLocalPosition(*this, to, 0.35f).Ease(Ease::OutBack).Unscaled();
    co_await TweenScale(*this, faceOn, 0.35f).Ease(Ease::OutCubic).Unscaled();
    co_await TweenScale(*this, edgeOn, 0.14f).Ease(Ease::InQuad).Unscaled();
    // The back is taken away while the card has no width, so the swap is not seen. Listeners hear
    // of the turn at that same moment, before the face opens.
    m_back->SetActive(false);
    TurnedEvent.Raise();
    co_await TweenScale(*this, faceOn, 0.3f).Ease(Ease::OutBack).Unscaled();
}

void ItemSlot::AttachChild(SceneObject& child)
{
    child.SetParent(&object(), false);
    // After the change of parent, because the place is relative to the slot. It also stops what is
    // left of the flight.
    PutAtRest(child, {}, ATTACHED_SCALE);
    child.Find("itemDescription")->SetActive(false);       // too small to read until there is room
    child.SetActive(true);
    // ForceShowAll fills the slots that are still free, so a card that has landed is not made
    // twice.
    m_isFree = false;
}

// The opening

void ContainerReceivingAnimator::Link(DB::ContainerType containerType)
{
    Clear();
    m_type = containerType;
    m_color = RarityColorOf(InventoryItemContainer(InventoryIDs::GetContainerStringId(m_type)));
    m_step = ContainerReceivingStep::Waiting;
    m_closedContainer->Set(m_type);
    m_closedContainer->object().SetActive(true);
    m_light->Shine(m_color, 0.45f);
    PutAtRest(m_light->object(), finalPlace);
    Shake();
}

Task ContainerReceivingAnimator::Shake()
{
    const Vector3 hop(0, 28, 0), tilt(0, 0, 5);
    PutAtRest(m_closedContainer->object(), containerPlace, 0.5f);
    co_await TweenScale(*m_closedContainer, 1, 0.35f).Ease(Ease::OutBack).Unscaled();
    SoundFxManager::PlayUISoundLooped(SoundFxType::BoxShake);
    // Has no end of its own: StopContainer stops the task. The sign changes each round, so the box
    // tilts by 5 and then by -5.
    for (float side = 1;; side = -side)
    {
        co_await RealSeconds(0.6);
        TweenPunchPosition(*m_closedContainer, hop, 0.7f, 3).Unscaled();
        co_await TweenPunchRotation(*m_closedContainer, tilt * side, 0.9f, 8).Unscaled();
    }
}

void ContainerReceivingAnimator::BeginOpen(const GeneratedLoot& loot)
{
    // A second press finds another step and is ignored, so the loot is taken and the opening
    // announced once for each Link.
    if (m_step != ContainerReceivingStep::Waiting)
        return;
    // Must come before the step changes, because the looped sound is stopped only while the step
    // is still Waiting.
    StopContainer();
    m_step = ContainerReceivingStep::Opening;
    m_items = loot.GetItems();
    SoundFxManager::PlayUI(SoundFxType::ConteinerOpen);
    ContainerOpeningEvent.Raise();
    Open();
}

Task ContainerReceivingAnimator::Open()
{
    const Vector3 rattle(0, 0, 6), crouch(1.12f, 0.82f, 1);
    Image& picture = *m_closedContainer->Get<Image>();
    m_light->Shine(m_color, 1);
    TweenShakeRotation(picture, rattle, 0.5f, 16).Unscaled();
    // The shake above lasts just as long, so waiting for this one tween covers both.
    co_await TweenScale(picture, crouch, 0.5f).Ease(Ease::InQuad).Unscaled();

    m_step = ContainerReceivingStep::Opened;
    m_closedContainer->Set(m_type, true);
    m_light->Burst();
    m_flash->SetAlpha(0.7f);
    TweenAlpha(*m_flash, 0, 0.35f).Ease(Ease::OutQuad).Unscaled();
    co_await TweenScale(picture, 1.05f, 0.5f).Ease(Ease::OutElastic).Unscaled();

    m_step = ContainerReceivingStep::Receiving;
    // None of these three is waited for: the box fades and the light rises while the first card is
    // already on its way.
    TweenScale(picture, 1.2f, 0.4f).Ease(Ease::InQuad).Unscaled();
    TweenAlpha(picture, 0, 0.4f).Unscaled().OnEnd([&picture] { picture.object().SetActive(false); });
    TweenLocalPosition(*m_light, shownCardPlace, 0.35f).Ease(Ease::OutCubic).Unscaled();
    MakeSlots();
    for (size_t i = 0; i < m_items.size(); ++i)
        co_await Receive(i);
    // Without items the loop does nothing, and this shows the badge for an empty container.
    Received();
}

Task ContainerReceivingAnimator::Receive(size_t index)
{
    // Kept while the card is in the air and belongs to no slot, so that a skip or Clear can find
    // it and remove it.
    m_flyingCard = NewCard(index);
    auto& card = *m_flyingCard->Get<InventoryItemReceivingAnimator>();
    card.TurnedEvent.Add([this, index]
    {
        SoundFxManager::PlayUI(SoundFxType::DrawingOpen);
        m_light->Shine(RarityColorOf(*m_items[index]), 1);
        m_light->Burst();
    });
    co_await card.Animate(containerPlace, shownCardPlace, shownCardScale);
    co_await RealSeconds(InventoryUtils::GetRarity(m_items[index]->stringId) >= 3 ? 0.9 : 0.45);     // the rare ones are savoured

    TweenScale(card, ItemSlot::ATTACHED_SCALE, 0.35f).Ease(Ease::InOutCubic).Unscaled();
    // The card hangs from this object and the slot from the list, so their local places add up: a
    // slot at -200, 0 in a list at 0, -325 is reached at -200, -325. This needs the list at scale
    // 1, as Clear leaves it.
    const Vector3 slot = m_receivedItems->transform().localPosition() + m_slots[index]->transform().localPosition();
    co_await TweenLocalPosition(card, slot, 0.35f).Ease(Ease::InOutCubic).Unscaled();
    m_slots[index]->AttachChild(*m_flyingCard);
    m_flyingCard = nullptr;
}

void ContainerReceivingAnimator::ForceShowAll()
{
    if (m_step == ContainerReceivingStep::None || m_step == ContainerReceivingStep::Waiting)
        return;
    // Stops the running Open and Receive first, or they would go on filling slots beside the loop
    // below.
    StopContainer();
    if (m_flyingCard)
        DestroyNow(*m_flyingCard);
    // The skip may come before Open has made any slots. A repeated call is harmless to those that
    // exist, as only the lacking ones are added.
    MakeSlots();
    for (size_t i = 0; i < m_slots.size(); ++i)
        if (m_slots[i]->isFree())
            m_slots[i]->AttachChild(NewCard(i));
    m_light->Burst();
    Received();
}

void ContainerReceivingAnimator::MakeSlots()
{
    constexpr size_t mostInRow = 7;
    // Both divisions round up, which keeps the rows even: 8 items make 2 rows of 4, and 15 make 3
    // rows of 5. No items still give one row and one column, so nothing is divided by zero.
    const size_t rows = std::max<size_t>((m_items.size() + mostInRow - 1) / mostInRow, 1);
    m_receivedItems->Get<GridLayout>()->columns = int(std::max<size_t>((m_items.size() + rows - 1) / rows, 1));
    while (m_slots.size() < m_items.size())
        m_slots.emplace_back(Instantiate(*m_slotTemplate, m_receivedItems.get()).Get<ItemSlot>())->object().SetActive(true);
    // The places are needed at once: Receive reads where a slot lies, and Received how large the
    // list is.
    UpdateLayouts();
}

SceneObject& ContainerReceivingAnimator::NewCard(size_t index)
{
    SceneObject& card = Instantiate(*m_cardTemplate, &object());
    card.name = "loot";
    card.Get<InventoryItemCard>()->Set(m_items[index]);
    card.SetActive(true);
    return card;
}

// The cards move to the middle, as large as there is room for.
void ContainerReceivingAnimator::Received()
{
    constexpr Vector2 room{1760, 690};
    const Vector2 size = RectOf(*m_receivedItems).size() + Vector2(1, 1);      // an empty list has none
    // The cards sit in their slots at ATTACHED_SCALE, so the first limit lets them grow to 1.15 of
    // full size at most. The others fit the list into the room: one 2200 wide gets about 0.8,
    // unless its height asks for less.
    const float scale = std::min({1.15f / ItemSlot::ATTACHED_SCALE, room.x / size.x, room.y / size.y});
    m_step = ContainerReceivingStep::None;
    // Each slot holds a card by now on both ways here. Descriptions return only when the cards end
    // above 0.9 of full size.
    for (const Ref<ItemSlot>& slot : m_slots)
        slot->object().FindInChildren("itemDescription")->SetActive(scale * ItemSlot::ATTACHED_SCALE > 0.9f);
    // Hidden here as well as at the end of the fade, since a skip can come before that fade has
    // begun.
    m_closedContainer->object().SetActive(false);
    m_emptyBadge->SetActive(m_items.empty());
    m_light->Shine(m_color, 0.6f);
    // After a skip the light may still be rising to the shown card, and two tweens would pull at
    // its place.
    KillTweens(m_light->object());
    TweenLocalPosition(*m_light, finalPlace, 0.4f).Ease(Ease::OutCubic).Unscaled();
    TweenLocalPosition(*m_receivedItems, finalPlace, 0.4f).Ease(Ease::OutCubic).Unscaled();
    TweenScale(*m_receivedItems, scale, 0.4f).Ease(Ease::OutBack).Unscaled();
    SoundFxManager::PlayUI(SoundFxType::Whoosh);
    ContainerOpenedEvent.Raise();
}

void ContainerReceivingAnimator::StopContainer()
{
    StopTasks();
    if (m_step == ContainerReceivingStep::Waiting)
        SoundFxManager::StopUISoundLooped(SoundFxType::BoxShake);
    Image& picture = *m_closedContainer->Get<Image>();
    KillTweens(picture);
    // Open fades the picture out, and without this the next container would stay invisible.
    picture.SetAlpha(1);
    PutAtRest(picture.object(), containerPlace);
}

void ContainerReceivingAnimator::Clear()
{
    // Before the step is reset, for the same reason as in BeginOpen: a box that is still shaking
    // would keep its sound.
    StopContainer();
    m_step = ContainerReceivingStep::None;
    m_emptyBadge->SetActive(false);
    if (m_flyingCard)
        Destroy(*m_flyingCard);
    // The list is emptied in the same step, because MakeSlots goes by its size and would otherwise
    // count the old slots as ready for the new loot.
    for (const Ref<ItemSlot>& slot : std::exchange(m_slots, {}))
        if (slot)
        {
            // Hidden at once, so that the old cards are out of sight whenever the destruction
            // takes effect.
            slot->object().SetActive(false);
            Destroy(slot->object());
        }
    // Undoes the move and the growth from Received, so that the next cards fly to the right
    // places.
    PutAtRest(*m_receivedItems, slotsPlace);
}
