#pragma once
// Further ways to show a part and its level.
#include "economy/screens/upgrades/UpgradeWidgets.h"
#include "flow/spare/Gauges.h"

// The same picture, lit or dull.
class UpgradeTypeSpriteArray : public SpriteArrayComponent
{
public:
    Color activeColor{1, 0.92156863f, 0.015686275f, 1}, inactiveColor{0.5f, 0.5f, 0.5f, 1};

    void SetUpgradeTypeImage(UpgradeName kind, bool active = false);   // a kind without parts changes nothing
    void SetActiveState(bool active) { image()->SetColor(active ? activeColor : inactiveColor); }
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
