/*
 * Prices a waiting time in gold and serves the skip dialog for one part of one car. The provider
 * keeps just the car, kind and level, and asks UpgradeService anew on each call, so its answers
 * follow the delivery while the dialog is open. A skip by advert is passed straight to the
 * service, while one with gold is checked first.
 */
#include "economy/upgrades/SkipInfoProvider.h"
#include "core/Service.h"
#include "data/tuning/GlobalParams.h"
#include "economy/money/MoneyManager.h"
#include "economy/upgrades/UpgradeService.h"

int SkipFunction::CalculateSkipCost(float seconds, std::span<const SkipNode> nodes)
{
    // Finds the first node at or beyond the time, so nodes must be sorted by time. Between 60 s
    // for 10 gold and 120 s for 20, 90 s costs 15 and 91 s costs 16.
    for (size_t i = 1; seconds > 0 && i < nodes.size(); ++i)
        if (const SkipNode low = nodes[i - 1], high = nodes[i]; float(high.time) >= seconds)
        {
            // Two nodes at the same time would mean a division by zero.
            if (high.time <= low.time)
                return 0;
            return int(std::ceil((seconds - float(low.time)) * float(high.cost - low.cost) / float(high.time - low.time) + float(low.cost)));
        }
    return 0;
}

static float InUnit(float seconds, SkipTimerType type)
{
    return type == SkipTimerType::Minutes ? seconds / 60 : seconds;
}

float UpgradeSkipInfoProvider::GetSkipTime(SkipTimerType type) const
{
    return InUnit(Service<UpgradeService>().GetSetupTimer(m_carId, m_upgradeType), type);
}

int UpgradeSkipInfoProvider::CalculateSkipCost() const
{
    return Service<UpgradeService>().GetSkipCost(m_carId, m_upgradeType, m_upgradeLevel);
}

int UpgradeSkipInfoProvider::GetAdSkipTime(SkipTimerType type) const
{
    // The cast drops fractions: 90 seconds are shown as 1 minute.
    return int(InUnit(GlobalParams::instance().ads.upgradeSkipTimeSec, type));
}

void UpgradeSkipInfoProvider::ProcessAdShow()
{
    Service<UpgradeService>().SkipTimeForUpgradeWithAD(m_carId, m_upgradeType, m_upgradeLevel);
}

// The part may arrive while the dialog is open; then there is nothing left to pay for.
SkipRefusal UpgradeSkipInfoProvider::CheckSkipWithGold(int goldCost, const IGameMoney& wallet) const
{
    if (!Service<UpgradeService>().IsUpgradeState(m_carId, m_upgradeType, m_upgradeLevel, CarUpgradeState::InProcess))
        return SkipRefusal::NothingUnderWay;
    return wallet.totalHard() < goldCost ? SkipRefusal::NotEnoughGold : SkipRefusal::None;
}

bool UpgradeSkipInfoProvider::ProcessSkipWithGold(int goldCost, IGameMoney& wallet)
{
    // Checked again at the moment of paying, before any gold is taken, so a refusal leaves both
    // wallet and part untouched.
    if (CheckSkipWithGold(goldCost, wallet) != SkipRefusal::None)
        return false;
    wallet.SubHard(goldCost);
    Service<UpgradeService>().ForceDeliveryUpgrade(m_carId, m_upgradeType, m_upgradeLevel);
    return true;
}
