/*
 * Fills the widgets of a reward tile, a car card and a list row from ready texts, numbers and
 * sprites, and looks colours up by style name. The foot of a car card holds a note, a price or
 * nothing. Each public Show method settles note, price and dimming together, so they can follow
 * one another in any order and the last call wins.
 */
#include "flow/kit/Cards.h"
#include "data/texts/LocDB.h"
#include "engine/Template.h"
#include "engine/ui/layout/LayoutFile.h"
#include <fmt/format.h>

DESCRIBE(RarityFrame, STORED_AS("RarityFrame"));
TEMPLATE_COMPONENT(RarityFrame);
DESCRIBE(RewardTile, STORED_AS("RewardTile"));
TEMPLATE_COMPONENT(RewardTile);
DESCRIBE(CarCard, STORED_AS("CarCard"));
TEMPLATE_COMPONENT(CarCard);
DESCRIBE(ListRow, STORED_AS("ListRow"));
TEMPLATE_COMPONENT(ListRow);

void RarityFrame::SetRarity(int rarity)
{
    // A rarity out of range takes the nearest style: 7 gives "rarity5" and -1 gives "rarity0".
    const Color color = StyleColor(fmt::format("rarity{}", std::clamp(rarity, 0, 5)));
    m_wash->SetColor(color);
    m_strip->SetColor(color);
}

void RewardTile::Set(SpriteRef picture, std::string_view amount, int rarity)
{
    // Tested before the next line moves the sprite away, since picture can't be relied on after
    // that.
    m_picture->SetEnabled(picture != nullptr);
    m_picture->sprite = std::move(picture);
    m_band->SetEnabled(!amount.empty());
    m_amount->SetText(amount);
    // A tile without a RarityFrame on the same object simply ignores the rarity.
    if (RarityFrame* frame = Get<RarityFrame>())
        frame->SetRarity(rarity);
}

// Cars

void CarCard::Set(std::string_view name, std::string_view rating)
{
    m_name->SetText(name);
    // The smaller size covers the star alone. An empty rating drops the star too, so that it
    // doesn't stand there without a number.
    m_rating->SetText(rating.empty() ? "" : fmt::format("<size=80%><sprite name=\"star\"></size> {}", rating));
}

void CarCard::ShowPlain()
{
    m_note->object().SetActive(false);
    m_price->object().SetActive(false);
    SetDimmed(false);
}

void CarCard::ShowOwned()
{
    ShowNote("tick", LocDB::Get("#kit_owned"), "gain");
    SetDimmed(false);
}

void CarCard::ShowForSale(const ShownPrice& price)
{
    // Clears the note and the dimming that an earlier ShowOwned or ShowLocked may have left.
    ShowPlain();
    m_price->object().SetActive(true);
    m_price->SetPrice(price);
}

void CarCard::ShowLocked(std::string_view reason)
{
    ShowNote("lock", reason, "muted");
    SetDimmed(true);
}

void CarCard::ShowNote(const char* icon, std::string_view text, const char* color)
{
    m_price->object().SetActive(false);
    m_note->object().SetActive(true);
    m_note->SetText(fmt::format("<sprite name=\"{}\">  {}", icon, text));
    m_note->SetColor(StyleColor(color));
}

void CarCard::SetDimmed(bool dimmed)
{
    m_name->SetColor(StyleColor(dimmed ? "muted" : "text"));
    m_rating->SetColor(StyleColor(dimmed ? "muted" : "accent"));
    m_picture->topTint = m_picture->bottomTint = StyleColor(dimmed ? "lockedTint" : "text");
    if (Image* ground = Get<Image>())
        ground->topTint = StyleColor(dimmed ? "cardTint" : "text");
}

// Rows

void ListRow::Set(std::string_view name, std::string_view value)
{
    m_name->SetText(name);
    m_value->SetText(value);
    m_value->object().SetActive(!value.empty());
}

void ListRow::SetPlace(int place)
{
    m_place->SetText(std::to_string(place));
    // A place of 0 or less is still written, but its widget is hidden.
    m_place->object().SetActive(place > 0);
}

void ListRow::SetPicture(SpriteRef picture)
{
    m_picture->object().SetActive(picture != nullptr);
    m_picture->sprite = std::move(picture);
}

void ListRow::SetPortrait(SpriteRef portrait)
{
    // The sprite goes to m_face, but it is m_portrait that is shown or hidden.
    m_portrait->SetActive(portrait != nullptr);
    m_face->sprite = std::move(portrait);
}

void ListRow::SetMarked(bool marked)
{
    m_mark->SetActive(marked);
}
