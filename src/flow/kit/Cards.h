#pragma once
// What shows one thing: a reward, a car, a line of a list.
#include "flow/kit/PriceButton.h"

// The wash and the strip that tell how rare something is. Style "rarityCard", for any card that needs them.
class RarityFrame : public Component
{
public:
    void SetRarity(int rarity);                        // 0, common, to 5

private:
    Ref<Image> m_wash{this, "rarityWash"}, m_strip{this, "rarityStrip"};
};

class RewardTile : public Component
{
public:
    void Set(SpriteRef picture, std::string_view amount, int rarity = 0);      // amount: "×6", "1 800", or none

private:
    Ref<Image> m_picture{this, "tilePicture"}, m_band{this, "tileBand"};
    Ref<Text> m_amount{this, "tileAmount"};
};

// The whole card is the button, whatever its foot says.
class CarCard : public Component
{
public:
    void Set(std::string_view name, std::string_view rating);
    Image& picture() const { return *m_picture; }      // a grey car until it is given a sprite

    void ShowPlain();                                  // nothing in its foot
    void ShowOwned();
    void ShowForSale(const ShownPrice& price);
    void ShowLocked(std::string_view reason);

private:
    void ShowNote(const char* icon, std::string_view text, const char* color);
    void SetDimmed(bool dimmed);

    Ref<Text> m_name{this, "cardName"}, m_rating{this, "cardRating"}, m_note{this, "cardNote"};
    Ref<Image> m_picture{this, "cardPicture"};
    Ref<PriceButton> m_price{this, "cardPrice"};
};

// Place, picture, name and value; what is empty takes no room. The whole row is the button.
class ListRow : public Component
{
public:
    void Set(std::string_view name, std::string_view value = {});
    void SetPlace(int place);                          // 0: none
    void SetPicture(SpriteRef picture);                // an item
    void SetPortrait(SpriteRef portrait);              // the head of one from Art/Portraits
    void SetMarked(bool marked);                       // the player's own, or the chosen one

private:
    Ref<Text> m_place{this, "rowPlace"}, m_name{this, "rowName"}, m_value{this, "rowValue"};
    Ref<Image> m_picture{this, "rowPicture"}, m_face{this, "face"};
    Ref<SceneObject> m_portrait{this, "rowPortrait"}, m_mark{this, "rowMark"};
};
