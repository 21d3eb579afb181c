#pragma once
// Small things that show a part: its picture, level, price and time. They show what they are given and decide nothing.
#include "flow/kit/PriceButton.h"
#include "flow/widgets/Badges.h"
#include "flow/widgets/Gauges.h"

enum class UpgradeName : int;

// On an image: the picture of a kind of part, over a glow in the colour of its level.
class UpgradeImage : public SpriteArrayComponent
{
public:
    Ref<Image> backgroundImage;                        // may be empty

    static SpriteRef PictureOf(UpgradeName kind);      // null for a kind without parts

    void Set(UpgradeName kind) { SetImage(PictureOf(kind)); }
    void Set(UpgradeName kind, int level);
    void SetBackground(int index);                     // the level less 1; any other number hides it
};

// What a part costs and how long it takes to fit. Style "upgradeOffer".
class UpgradeButton : public Component
{
public:
    void SetCost(const ShownPrice& price) { m_cost->SetPrice(price); }
    void SetTimer(float seconds);

    static void UpdateVIPBonusText(Text& text);        // "-25%", hidden for a player who is no VIP

private:
    Ref<PriceButton> m_cost{this, "buy"};
    Ref<Text> m_timer{this, "timer"}, m_vipBonus{this, "vipBonus"};
};

// A level as stars on its colour. Style "upgradeLevelBadge".
class UpgradeLevelBadge : public Component
{
public:
    void Set(int level);

private:
    Ref<StarsBar> m_stars{this, "stars"};
    Ref<Image> m_background{this, "levelColor"};
};
