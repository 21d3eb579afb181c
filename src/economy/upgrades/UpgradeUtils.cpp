/*
 * Builds the text keys of parts and finds the parts a car could get next for the soft money at
 * hand. The key functions mostly go through KeyWithWord, and those without Tag in their names hand
 * the key to LocDB. CollectNewUpgrades judges one car and CollectAllNewUpgrades adds up the
 * purchased ones, both against one list of known parts. NewUpgradesDetector owns that list and
 * raises its event when a later look has added to it.
 */
#include "economy/upgrades/UpgradeUtils.h"
#include "core/Service.h"
#include "data/texts/LocDB.h"
#include "economy/money/MoneyManager.h"
#include "economy/upgrades/UpgradeService.h"
#include "foundation/Texts.h"

// The hash is stored beside the values it comes from: a record filled field by field skips the
// constructor that works it out, and == compares nothing else.
DESCRIBE(HashedUpgrade, FIELD(hash), FIELD(carId), FIELD(upgradeType), FIELD(upgradeLevel));

// Names

static std::string KeyWithWord(UpgradeName kind, std::string_view before, std::string_view after)
{
    if (std::ranges::count(availableUpgradeNames, kind) == 0)
        return {};
    return fmt::format("{}{}{}", before, ToLower(ToString(kind)), after);
}

std::string UpgradeUtils::GetNameTag(UpgradeName kind, int level)
{
    return KeyWithWord(kind, "#upgrade_", fmt::format("_{}_name", level));
}

std::string UpgradeUtils::GetDescriptionTag(UpgradeName kind, int level)
{
    return KeyWithWord(kind, "#upgrade_", fmt::format("_{}_description", level));
}

std::string UpgradeUtils::GetUpgradeNameTag(UpgradeName kind)
{
    // Lower-casing a name adds no underscore, so the key of AntiRoll is spelled out.
    return kind == UpgradeName::AntiRoll ? "#anti_roll_name" : KeyWithWord(kind, "#", "_name");
}

std::string UpgradeUtils::GetName(UpgradeName kind, int level)
{
    return LocDB::Get(GetNameTag(kind, level));
}

std::string UpgradeUtils::GetDescription(UpgradeName kind, int level)
{
    return LocDB::Get(GetDescriptionTag(kind, level));
}

std::string UpgradeUtils::GetUpgradeName(UpgradeName kind)
{
    return LocDB::Get(GetUpgradeNameTag(kind));
}

const CarPresetsMetaVask* CarPresetsUtils::GetPresets(std::string_view presetName)
{
    const auto& presets = BaseModel::QueryAll<CarPresetsMetaVask>();
    const auto found = std::ranges::find(presets, presetName, &CarPresetsMetaVask::name);
    // The pointer leads into the collection QueryAll gave, so it is good only while that
    // collection stays as it is.
    return presetName.empty() || found == presets.end() ? nullptr : &*found;
}

// What is within reach

int UpgradeUtils::CollectNewUpgrades(int carId, std::vector<HashedUpgrade>* known, int maxUpgrades, int minUpgradesLevel)
{
    UpgradeService& upgrades = Service<UpgradeService>();
    int count = 0;
    for (const UpgradeName kind : availableUpgradeNames)
    {
        // Only the level after the installed one is a candidate: with 2 installed, that is 3. The
        // price is asked last, once the level is known to be within the limits.
        const int next = upgrades.GetInstalledUpgradeLevel(carId, kind) + 1;
        if (upgrades.HasUpgradeInProcess(carId, kind) || next > UpgradeService::MAX_UPGRADE_LEVEL || next < minUpgradesLevel ||
            MoneyManager::main().totalSoft() < upgrades.GetUpgradeCost(kind, next, carId))
            continue;
        // Car 12, kind 3 and level 4 make the hash 12034. No other part shares it while levels
        // stay below 10 and kinds below 100.
        if (const HashedUpgrade part(carId, kind, next); !known || std::ranges::count(*known, part) == 0)
        {
            ++count;
            if (known)
                known->push_back(part);
        }
        if (count >= maxUpgrades)
            break;
    }
    return count;
}

int UpgradeUtils::CollectAllNewUpgrades(std::vector<HashedUpgrade>* known, int minUpgradesLevel)
{
    const int mostForOneCar = minUpgradesLevel;
    int count = 0;
    Service<UpgradeService>().main.ForEachPurchasedCars([&](const PlayerCarMetaVask& car)
    {
        count += CollectNewUpgrades(car.id(), known, mostForOneCar, minUpgradesLevel);
    });
    return count;
}

NewUpgradesDetector::NewUpgradesDetector(float period, bool dontDetect1stLevelUpgrades)
    : m_rareUpdate(period), m_minUpgradesLevel(dontDetect1stLevelUpgrades ? 2 : 0)
{
}

void NewUpgradesDetector::Update(float delta)
{
    if (m_rareUpdate.IsReady(delta))
        CheckNewUpgrades();
}

void NewUpgradesDetector::CheckNewUpgrades()
{
    // Must be read before emplace(), after which the first look would pass for a later one.
    const bool isFirstLook = !m_checkedUpgrades;
    if (isFirstLook)
        m_checkedUpgrades.emplace();
    const int found = UpgradeUtils::CollectAllNewUpgrades(&*m_checkedUpgrades, m_minUpgradesLevel);
    // New parts are appended, so listeners find them in the last `found` entries.
    if (!isFirstLook && found > 0)
        NewUpgradesAvailableEvent.Raise(*m_checkedUpgrades, found);
}
