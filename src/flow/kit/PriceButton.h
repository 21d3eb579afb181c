#pragma once
#include "engine/ui/Image.h"
#include "engine/ui/layout/Binding.h"
#include "engine/ui/text/Text.h"
#include "foundation/ResourcesUtils.h"

struct ShownPrice
{
    SpriteRef icon;                                    // null: the text says it all, as with real money
    std::string text;
    bool affordable = true;
    bool isMoney = true;                               // what comes back by itself, like fuel, may be spent by quick presses

    static ShownPrice Coins(int amount, bool affordable = true);
    static ShownPrice Gold(int amount, bool affordable = true);
    static ShownPrice Fuel(int amount, bool affordable = true);
    static ShownPrice Advert();
};

// A word and its price; without a word the price stands in the middle. A price that the player cannot pay turns red
// and can still be pressed, so that he learns where to get what is missing.
class PriceButton : public Component
{
public:
    void SetPrice(const ShownPrice& price);
    void HidePrice();
    void SetLabel(std::string_view text);

    void Start() override { Arrange(); }               // the layout's word is there by now

private:
    void Arrange();

    Ref<Text> m_label{this, "label"}, m_amount{this, "priceAmount"};
    Ref<Image> m_well{this, "priceWell"}, m_icon{this, "priceIcon"};
};
