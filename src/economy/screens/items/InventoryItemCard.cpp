/*
 * Turns one inventory item into a picture, texts, badges and a count. Set stores the item, fills
 * what follows from its kind and ends in SetCount; UpdateState then redoes what depends on the
 * count or on what the player owns, so SetCount alone can refresh a card. SetCountActive has the
 * last word on whether the count is seen. A press goes on to ItemScreens::Activate, provided the
 * card was given an owner.
 */
#include "economy/screens/items/InventoryItemCard.h"
#include "data/texts/LocDB.h"
#include "economy/Economy.h"
#include "economy/cars/CarDrawingsAndPartsUtils.h"
#include "economy/cars/CarServiceManager.h"
#include "economy/screens/upgrades/UpgradeWidgets.h"
#include "engine/Log.h"
#include "engine/Template.h"
#include "engine/ui/layout/Handlers.h"
#include "engine/ui/layout/LayoutFile.h"
#include "foundation/Colors.h"
#include "foundation/Numbers.h"
#include <fmt/format.h>

DESCRIBE(InventoryItemCard, FIELD(hideCountLessThan2), FIELD(showContainerName), FIELD(showsHeld));
TEMPLATE_COMPONENT(InventoryItemCard);
HANDLERS(InventoryItemCard, HANDLER(OnClick));

// Money and boosters have their names only in the inventory table; a booster's own one is its strength, "x2".
static std::string TitleOfItem(const InventoryItem& item)
{
    const std::string own = item.GetName();
    const InventoryMetaVask* row = InventoryUtils::FindItem(item.stringId);
    if (!row || (!own.empty() && item.type != InventoryItemType::Booster))
        return own;
    // A booster whose own name is "x2" gets the table's name, a space and "x2"; money, whose own
    // name is empty, gets the table's name alone.
    return LocDB::Get(row->name) + (own.empty() ? "" : " " + own);
}

static std::string DescriptionOfItem(const InventoryItem& item)
{
    switch (item.type)
    {
    case InventoryItemType::Soft: return LocDB::Get("#item_soft_description");
    case InventoryItemType::Hard: return LocDB::Get("#item_hard_description");
    case InventoryItemType::CarPart: return LocDB::Get("#ui_car_parts_description");
    default: return item.GetDescription();
    }
}

SpriteRef InventoryItemCard::GetPicture(const InventoryItem& item)
{
    // A drawing shows its car; when there is no such picture, it falls through to the icon of the
    // item.
    if (const auto* drawing = dynamic_cast<const InventoryItemCarDrawing*>(&item))
        if (const SpriteRef car = ResourcesUtils::GetCarIcon(CarIconType::Drawings, drawing->carId))
            return car;
    return ResourcesUtils::GetInventoryItemIcon(item.GetIcon());
}

void InventoryItemCard::Set(InventoryItemPtr item, ContextOwner* screens)
{
    // A null item changes nothing: the card keeps the item, owner and texts it had.
    if (!item)
        return;
    if (item->type < InventoryItemType::Soft || item->type > InventoryItemType::Container)
        LogError(fmt::format("[Inventory] Invalid inventory item: {} with type: {}", item->stringId, ToString(item->type)));
    m_item = std::move(item);
    m_owner = screens;
    // Cards are reused, so a count hidden for the previous item is allowed again.
    m_showCount = true;

    // The car of a drawing stands on a sheet, inside its edges.
    const bool isDrawing = m_item->type == InventoryItemType::CarDrawing;
    const float inset = isDrawing ? 0.12f : 0;
    m_iconBackground->SetColor(StyleColor(isDrawing ? "text" : "clear"));
    m_iconBackground->sprite = isDrawing ? ResourcesUtils::GetDrawingsBackground() : nullptr;
    // With an inset of 0.12 the anchors run from 0.12 to 0.88, which leaves the picture 76% of
    // each side. Other items get 0 to 1, and that also undoes the inset on a card that held a
    // drawing before.
    m_icon->rectTransform().SetAnchors({inset, inset}, {1 - inset, 1 - inset});
    m_icon->sprite = GetPicture(*m_item);
    if (RarityFrame* frame = Get<RarityFrame>())
        frame->SetRarity(InventoryUtils::GetRarity(m_item->stringId));
    m_name->SetText(m_item->type != InventoryItemType::Container || showContainerName ? TitleOfItem(*m_item) : "");
    m_description->SetText(DescriptionOfItem(*m_item));
    if (m_notifier)
        m_notifier->SetActive(!m_item->seen);
    // From here on the shown number is m_count, so a later SetCount changes the card and leaves
    // the item itself as it is.
    SetCount(m_item->count);
}

void InventoryItemCard::SetCount(int count)
{
    m_count = count;
    UpdateState();
}

void InventoryItemCard::SetCountActive(bool active)
{
    m_showCount = active;
    // With hideCountLessThan2 a count of 1 is hidden and 2 is shown; without it even 0 is shown. A
    // caller's false hides it in both cases.
    m_countText->object().SetActive(m_showCount && (m_count > 1 || !hideCountLessThan2));
}

void InventoryItemCard::SetDropChance(int percent)
{
    if (m_dropChance)
        m_dropChance->SetActive(percent > 0);          // what comes with another prize has none of its own
    m_dropChanceText->SetText(fmt::format("{}%", percent));
}

bool InventoryItemCard::IsFiltered(InventoryFilterType filter) const
{
    // The count is tested first, so a card that was never set, with its count still 0, passes no
    // filter.
    return m_count > 0 && InventoryUtils::IsFiltered(m_item.get(), filter);
}

void InventoryItemCard::OnClick()
{
    if (const InventoryItemPtr item = m_item; item && m_owner)         // the card may show another one afterwards
        ItemScreens::Activate(*m_owner, *item);
}

void InventoryItemCard::UpdateState()
{
    // There may be no item yet: the cast of a null pointer gives null, so the badges go and the
    // count text becomes empty.
    const auto* drawing = dynamic_cast<const InventoryItemCarDrawing*>(m_item.get());
    if (m_collectedNotifier)
        m_collectedNotifier->SetActive(drawing && CarDrawingsAndPartsUtils::IsCollected(drawing->carId));
    // Each Set and SetCount hides the chance again, so SetDropChance has to come after them.
    if (m_dropChance)
        m_dropChance->SetActive(false);
    const auto* part = dynamic_cast<const InventoryItemCarPart*>(m_item.get());
    if (m_upgradeLevelBadge)
        m_upgradeLevelBadge->SetActive(part);
    if (m_upgradeLevelBadge && part)
        m_upgradeLevelBadge->Get<UpgradeLevelBadge>()->Set(part->upgradeLevel);
    m_countText->SetText(m_item ? CountText() : "");
    SetCountActive(m_showCount);
}

std::string InventoryItemCard::CountText() const
{
    if (const auto* drawing = dynamic_cast<const InventoryItemCarDrawing*>(m_item.get()))
    {
        const std::string won = StringColorFormatter::GetColored(fmt::format("+{}", m_count), StyleColor("gain"));
        const CarDrawingsInfo held = CarDrawingsAndPartsUtils::GetDrawingsInfo(drawing->carId);
        if (held.current == 0 || CarServiceManager::IsCarOwned(drawing->carId))        // an event's winner has it, and no drawing is left
            return won;
        // With 3 won and 12 of 40 held this reads "+3 12/40", or "12/40" alone when showsHeld is
        // set.
        return (showsHeld ? "" : won + " ") + fmt::format("{}/{}", held.current, held.max);
    }
    // Money reads as a bare amount, anything else as a multiple such as "×3".
    const bool isMoney = m_item->type == InventoryItemType::Soft || m_item->type == InventoryItemType::Hard;
    return (isMoney ? "" : "×") + FormatCash(m_count);
}
