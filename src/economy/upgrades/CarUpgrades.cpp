/*
 * Works out the state of any level of a part from the one step kept for its kind, and moves that
 * step on. Lookups by kind start at GetUpgrade, which gives null for a kind without a step, and
 * each caller chooses its own default. Changes go through SetUpgradeState, which turns an
 * installed level into the next one unlocked; AddUpgrade instead stores a record as it stands, for
 * taking over an old list. Migrate and FixStates bring older profiles into this form with the same
 * two writes.
 */
#include "economy/upgrades/CarUpgrades.h"
#include "foundation/Lists.h"

DESCRIBE_ENUM(CarUpgradeState, Locked, Unlocked, InProcess, Processed, Installed, Collected);
DESCRIBE(CarServiceUpgradeInfo, FIELD(upgradeState), FIELD(carId), FIELD(upgradeName), FIELD(upgradeLevel), FIELD(setupTime));
DESCRIBE(CarUpgrades, FIELD(upgrades), FIELD(upgradesDictionary), FIELD(carId));

// The pointer leads into the map. It stays good when other kinds are added, but not once this kind
// is erased or the map is cleared or replaced.
const CarServiceUpgradeInfo* CarUpgrades::GetUpgrade(UpgradeName kind) const
{
    const auto found = upgradesDictionary.find(kind);
    return found == upgradesDictionary.end() ? nullptr : &found->second;
}

const CarServiceUpgradeInfo* CarUpgrades::GetUpgradeInProcess(UpgradeName kind) const
{
    const CarServiceUpgradeInfo* step = GetUpgrade(kind);
    return step && step->upgradeState == CarUpgradeState::InProcess ? step : nullptr;
}

CarServiceUpgradeInfo CarUpgrades::GetCurrentUpgrade(UpgradeName kind) const
{
    const CarServiceUpgradeInfo* step = GetUpgrade(kind);
    // The default is a copy that is not put into the map, so asking does not create a step.
    return step ? *step : CarServiceUpgradeInfo{CarUpgradeState::Unlocked, carId, kind, 1, -1};
}

// With a step at level 3 in process, level 2 is Installed, level 3 InProcess and level 4 Locked.
// Without a step, level 1 is open and the others are locked.
CarUpgradeState CarUpgrades::GetUpgradeState(UpgradeName kind, int level) const
{
    const CarServiceUpgradeInfo* step = GetUpgrade(kind);
    if (!step)
        return level == 1 ? CarUpgradeState::Unlocked : CarUpgradeState::Locked;
    if (level == step->upgradeLevel)
        return step->upgradeState;
    return level < step->upgradeLevel ? CarUpgradeState::Installed : CarUpgradeState::Locked;
}

int CarUpgrades::GetInstalledUpgradeLevel(UpgradeName kind) const
{
    const CarServiceUpgradeInfo step = GetCurrentUpgrade(kind);
    // A step that is not installed means that the level below it is: Unlocked at 3 gives 2, and
    // Installed at 5 gives 5. The max keeps a step at level 0 from giving -1.
    return step.upgradeState == CarUpgradeState::Installed ? step.upgradeLevel : std::max(step.upgradeLevel, 1) - 1;
}

bool CarUpgrades::HasUpgrade(UpgradeName kind, int level) const
{
    const CarServiceUpgradeInfo* step = GetUpgrade(kind);
    return step && step->upgradeLevel >= level;
}

std::vector<CarServiceUpgradeInfo> CarUpgrades::GetAllUpgrades(std::optional<CarUpgradeState> state, UpgradeName kind) const
{
    std::vector<CarServiceUpgradeInfo> steps;
    for (const auto& [name, step] : upgradesDictionary)
        if ((!state || step.upgradeState == *state) && (kind == UpgradeName::None || name == kind))
            steps.push_back(step);
    return steps;
}

int CarUpgrades::GetAllUpgradesCount(std::optional<CarUpgradeState> state, UpgradeName kind) const
{
    return int(GetAllUpgrades(state, kind).size());
}

bool CarUpgrades::HasAnyUpgradeInState(std::span<const CarUpgradeState> states) const
{
    return std::ranges::any_of(states, [this](CarUpgradeState state) { return GetAllUpgradesCount(state, UpgradeName::None) > 0; });
}

void CarUpgrades::SetUpgradeState(UpgradeName kind, int level, CarUpgradeState state, float setupTime)
{
    const CarServiceUpgradeInfo first{CarUpgradeState::Locked, carId, kind, level, setupTime};
    // An existing step is not replaced by emplace, so carId and setupTime from this call count
    // just when the kind had no step.
    CarServiceUpgradeInfo& step = upgradesDictionary.emplace(kind, first).first->second;
    // Installing level 2 leaves the step at 3, Unlocked. Installing level 5 has nothing to open
    // and stays at 5, Installed.
    const bool opensNext = state == CarUpgradeState::Installed && level < CarServiceUpgradeInfo::LEVEL_MAX;
    step.upgradeLevel = opensNext ? level + 1 : level;
    step.upgradeState = opensNext ? CarUpgradeState::Unlocked : state;
}

bool CarUpgrades::SetInstalledUpgradeLevel(UpgradeName kind, int level, bool useBest)
{
    const int before = GetInstalledUpgradeLevel(kind);
    // With useBest an equal or lower level is refused. Without it the level may also go down: from
    // 3 to 2 is written, yet the result is false because nothing rose.
    if (level > CarServiceUpgradeInfo::LEVEL_MAX || (useBest && before >= level))
        return false;
    SetUpgradeState(kind, level, CarUpgradeState::Installed);
    return level > before;
}

void CarUpgrades::SetupPresets(const UpgradePresetsData& presets, bool useBest)
{
    for (const UpgradeName kind : availableUpgradeNames)
        SetInstalledUpgradeLevel(kind, presets.GetValue(kind), useBest);
}

void CarUpgrades::Migrate()
{
    // The old list is read just while there are no steps, so it cannot overwrite newer progress.
    if (upgradesDictionary.empty())
        TakeOverList();
    // Writing inside the loop is possible because the kind is already in the map: nothing is
    // inserted, and the iterators stay valid.
    for (const auto& [kind, step] : upgradesDictionary)
        if (step.upgradeState == CarUpgradeState::Installed)
            SetUpgradeState(kind, step.upgradeLevel, CarUpgradeState::Installed);      // opens the level that is new above it
}

void CarUpgrades::TakeOverList()
{
    // Puts the records of each kind in rising order of level, which the walk below relies on.
    std::ranges::stable_sort(upgrades, {}, &CarServiceUpgradeInfo::upgradeLevel);
    for (const UpgradeName kind : availableUpgradeNames)
    {
        bool followsInstalled = false;
        for (const CarServiceUpgradeInfo& record : Filter(upgrades, [kind](const auto& each) { return each.upgradeName == kind; }))
        {
            // Each record overwrites the one before, so the last one added becomes the step. Level
            // 1 Installed, 2 InProcess and 3 Locked stop at level 2, the first one after an
            // installed level that is not installed itself.
            AddUpgrade(record);
            const bool isInstalled = record.upgradeState == CarUpgradeState::Installed;
            if (record.upgradeState == CarUpgradeState::Unlocked || (followsInstalled && !isInstalled))
                break;
            followsInstalled = isInstalled;
        }
    }
    upgrades.clear();
}

void CarUpgrades::FixStates()
{
    // A step Processed at level 3 becomes Unlocked at 4, as after a normal installation. The loop
    // rewrites kinds that are already there, so it may go on safely.
    for (const auto& [kind, step] : upgradesDictionary)
        if (step.upgradeState == CarUpgradeState::Locked || step.upgradeState == CarUpgradeState::Processed)
            SetUpgradeState(kind, step.upgradeLevel, CarUpgradeState::Installed);
}
