#pragma once
// What the dialog that shortens a wait asks of whatever is waited for.
#include "data/tuning/ServicesTuning.h"
#include <span>

class IGameMoney;
enum class UpgradeName : int;
enum class SkipTimerType : int { Seconds, Minutes };

using SkipNode = ServicesTuning::SkipNode;

struct SkipFunction
{
    // Gold, on straight lines between the nodes and rounded up. Nothing for no time, and beyond the last node.
    static int CalculateSkipCost(float seconds, std::span<const SkipNode> nodes);
};

class ISkipInfoProvider
{
public:
    virtual ~ISkipInfoProvider() = default;

    virtual float GetSkipTime(SkipTimerType type) const = 0;           // left to wait; below 0 when nothing is under way
    virtual int CalculateSkipCost() const = 0;
    virtual int GetAdSkipTime(SkipTimerType type) const = 0;           // that one advert takes off
    virtual void ProcessAdShow() = 0;
    virtual bool ProcessSkipWithGold(int goldCost, IGameMoney& wallet) = 0;    // false: nothing has changed
    virtual const char* SkipWithAdCaptionLocKey() const = 0;
    virtual const char* SkipWithAdDescriptionLocKey() const = 0;
};

enum class SkipRefusal { None, NothingUnderWay, NotEnoughGold };

class UpgradeSkipInfoProvider : public ISkipInfoProvider
{
public:
    UpgradeSkipInfoProvider(int carId, UpgradeName kind, int level) : m_carId(carId), m_upgradeType(kind), m_upgradeLevel(level) {}

    SkipRefusal CheckSkipWithGold(int goldCost, const IGameMoney& wallet) const;

    float GetSkipTime(SkipTimerType type) const override;
    int CalculateSkipCost() const override;
    int GetAdSkipTime(SkipTimerType type) const override;
    void ProcessAdShow() override;
    bool ProcessSkipWithGold(int goldCost, IGameMoney& wallet) override;
    const char* SkipWithAdCaptionLocKey() const override { return "#ui_upgrades_process_skip_with_ad"; }
    const char* SkipWithAdDescriptionLocKey() const override { return "#ui_upgrades_process_skip_with_ad_desc"; }

private:
    int m_carId;
    UpgradeName m_upgradeType;
    int m_upgradeLevel;
};
