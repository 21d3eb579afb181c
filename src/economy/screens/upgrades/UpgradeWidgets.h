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

// The same picture, lit or dull.
class UpgradeTypeSpriteArray : public SpriteArrayComponent
{
public:
    Color activeColor{1, 0.92156863f, 0.015686275f, 1}, inactiveColor{0.5f, 0.5f, 0.5f, 1};

    void SetUpgradeTypeImage(UpgradeName kind, bool active = false);   // a kind without parts changes nothing
    void SetActiveState(bool active) { image()->SetColor(active ? activeColor : inactiveColor); }
};

using ActiveUpgradeTypeSpriteArray = UpgradeTypeSpriteArray;
using InactiveUpgradeTypeSpriteArray = UpgradeTypeSpriteArray;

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

// How many of the items that a part asks for are held. Its child "parts" is hidden when it asks for none.
class UpgradeCarPartsButton : public Component
{
public:
    void Set(int count, int maxCount, UpgradeName kind, int level, bool showGoldIcon);
    void SetVisible(bool visible) { m_body->SetActive(visible); }

private:
    Ref<SceneObject> m_body{this, "parts"}, m_goldIcon{this, "goldIcon?"};
    Ref<Text> m_count{this, "partsCount"};
    Ref<UpgradeImage> m_icon{this, "partsIcon?"};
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

// A level as a row of pictures.
class UpgradeLevelBar : public Component
{
public:
    SpriteRef inactiveUpgradeLevel, activeUpgradeLevel;
    std::vector<Ref<Image>> segments;

    void Init(int count, int active);                  // numbers that do not fit the segments change nothing
};

// Segments whose value never leaves the bar.
class UpgradeProgressBar : public DiscreteProgressBar
{
public:
    void Update() override { SetValue(std::clamp(value(), 0, int(foregroundBars.size()))); }
};

// A group of cards that plays the clip "Activate" beside it, at once and again after a while.
class HorizontalUpgradeGroupTemplate : public Component
{
public:
    void InitWithAnimation(float delay);               // seconds

private:
    Task ActivateTwice(float delay);
};
