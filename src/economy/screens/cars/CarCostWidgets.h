#pragma once
// What a car costs and what it brings. Their styles are in Layouts/garage/Styles.json.
#include "flow/kit/Kit.h"
#include "flow/widgets/Badges.h"

class ContextOwner;
struct PlayerCarMetaVask;

class CarDrawingsPanel : public Component
{
public:
    void Link(ContextOwner* owner, int carId);         // without an owner it only shows
    void OnClick();

private:
    Ref<Text> m_countText{this, "drawingsCount"};
    Ref<ProgressBar> m_progress{this, "drawingsBar"};
    Ref<SceneObject> m_collectedNotifier{this, "drawingsCollected"};
    ContextOwner* m_owner = nullptr;                   // of the screen that it stands on
    int m_carId = -1;
};

// Money, drawings or an offer of the shop: whichever the car is had for.
class CarCostPanel : public Component
{
public:
    void Link(const PlayerCarMetaVask& car, bool fullAccessToSpecialOffer);    // true: the offer also beside a price

private:
    Ref<PriceButton> m_costForCashPanel{this, "costForCash"};
    Ref<CarDrawingsPanel> m_costForDrawingsPanel{this, "costForDrawings"};
    Ref<SceneObject> m_costSpecialOfferCard{this, "costSpecialOffer"};
};

class SaleOwnedCarButton : public Component
{
public:
    void Set(int carId);                               // it hides itself when that car cannot be sold
    void OnClick();

private:
    Ref<TextBadge> m_badgeSoft{this, "saleSoft"}, m_badgeHard{this, "saleHard"};
    int m_carId = -1;
};
