/*
 * Describes the car parts and mechanics field by field and finds parts by kind and level.
 * UpgradeDataVask holds a list of references for each kind; Get turns one list into IUpgrade
 * pointers, and GetByLevel searches what Get returns. A part's level and price are in its
 * UpgradeMetaVask, so Get first makes sure that this record exists. UpgradePresetsData answers by
 * the same kinds, but with plain levels.
 */
#include "data/records/UpgradeRecords.h"
#include "engine/Log.h"

// None comes last, as 16, so an UpgradeName made with empty braces is Turbo and not None.
DESCRIBE_ENUM(UpgradeName, Turbo, Ecu, PistonBlock, Exhaust, Crankshaft, Clutch, Differential, Gearbox, Dampers,
              AntiRoll, Packers, Wheels, Frame, Hood, Spoiler, Bumper, None);

DESCRIBE(UpgradeMetaVask, BASE(DbItem), FIELD(name), FIELD(locName), FIELD(locDesc), FIELD(icon), FIELD(upgradeLevel),
         FIELD(creditsCost), FIELD(upgradeName), FIELD(rating), FIELD(setupTime));
DESCRIBE(IUpgrade, BASE(DbItem), FIELD(name), FIELD(baseRef));
DESCRIBE(EngineUpgradeMetaVask, BASE(IUpgrade), FIELD(torquePercent), FIELD(turboPercent),
         FIELD(revLimitPercent));
DESCRIBE(TransmissionUpgradeMetaVask, BASE(IUpgrade), FIELD(clutchMaxTorquePercent),
         FIELD(gearShiftDelayPercent), FIELD(diffLockPercent), FIELD(transmissionLossPercent),
         FIELD(diffLossPercent));
DESCRIBE(SuspensionUpgradeMetaVask, BASE(IUpgrade), FIELD(dampers), FIELD(antiroll), FIELD(frontDownforce),
         FIELD(rearDownforce));
DESCRIBE(WheelsUpgradeMetaVask, BASE(IUpgrade), FIELD(tyreWidthPercent), FIELD(tyreProfilePercent),
         FIELD(diskDiameterPercent), FIELD(pressurePercent), FIELD(spacersPercent), FIELD(frictionPercent));
DESCRIBE(UpgradeDataVask, BASE(DbItem), FIELD(name), FIELD(turbo), FIELD(ecu), FIELD(pistonBlock), FIELD(exhaust),
         FIELD(crankshaft), FIELD(clutch), FIELD(differential), FIELD(gearbox), FIELD(dampers), FIELD(antiRoll),
         FIELD(wheels));
DESCRIBE(UpgradePresetsData, FIELD(turbo), FIELD(ecu), FIELD(pistonBlock), FIELD(exhaust), FIELD(crankshaft),
         FIELD(clutch), FIELD(differential), FIELD(gearbox), FIELD(dampers), FIELD(antiRoll), FIELD(wheels));
DESCRIBE(CarPresetsMetaVask, BASE(DbItem), FIELD(name), FIELD(upgrades));
DESCRIBE(CarMechanicMetaVask, BASE(DbItem), FIELD(icon), FIELD(baseSort), FIELD(ownedSort), FIELD(nameLocId),
         FIELD(costType), FIELD(costValue), FIELD(isSpecialPack), FIELD(specialDiscount), FIELD(shopItemId));
// The pointer meta is not among the fields: an address means nothing once it is stored.
DESCRIBE(CarMechanicData, STORED_AS("DB.Meta.NonStatic.CarMechanicData"), FIELD(id), FIELD(isPurchased), FIELD(hasWorkedForFree),
         FIELD(carId), FIELD(upgradeName), FIELD(upgradeLevel));

int UpgradePresetsData::GetValue(UpgradeName upgradeName) const
{
    switch (upgradeName)
    {
    case UpgradeName::Turbo: return turbo;
    case UpgradeName::Ecu: return ecu;
    case UpgradeName::PistonBlock: return pistonBlock;
    case UpgradeName::Exhaust: return exhaust;
    case UpgradeName::Crankshaft: return crankshaft;
    case UpgradeName::Clutch: return clutch;
    case UpgradeName::Differential: return differential;
    case UpgradeName::Gearbox: return gearbox;
    case UpgradeName::Dampers: return dampers;
    case UpgradeName::AntiRoll: return antiRoll;
    case UpgradeName::Wheels: return wheels;
    // Packers, the body parts and None have no field here. Levels count from 1, so 0 lies below
    // the first. A new kind with parts needs a case both here and in UpgradeDataVask::Get.
    default: return 0;
    }
}

void CarMechanicData::Use(int car, UpgradeName part, int level)
{
    // There is no check for a job in hand: a second call replaces the first. Whether he is
    // purchased or has worked for free stays as it was.
    carId = car;
    upgradeName = part;
    upgradeLevel = level;
}

void CarMechanicData::Free()
{
    // These are the values of a new record. The part has to be None, as 0 would mean Turbo.
    Use(-1, UpgradeName::None, -1);
}

// A template because the lists hold different reference types; the result is the common base.
template<class Records>
static void CollectParts(const Records& references, std::vector<const IUpgrade*>& upgrades)
{
    for (const auto& reference : references)
    {
        const IUpgrade* upgrade = reference.Get();
        // upgradeLevel() and creditsCost() use this record without a check, so a part that lacks
        // it must not get out.
        if (upgrade && !upgrade->upgradeMeta())
        {
            LogOnce(LogLevel::Error, fmt::format("The car part {} is left out: there is no UpgradeMetaVask {}", upgrade->name, upgrade->baseRef));
            upgrade = nullptr;
        }
        // Null is added too, so positions match the references: three of them with the second
        // broken give part, null, part.
        upgrades.push_back(upgrade);
    }
}

std::vector<const IUpgrade*> UpgradeDataVask::Get(UpgradeName kind) const
{
    std::vector<const IUpgrade*> upgrades;
    switch (kind)
    {
    case UpgradeName::Turbo: CollectParts(turbo, upgrades); break;
    case UpgradeName::Ecu: CollectParts(ecu, upgrades); break;
    case UpgradeName::PistonBlock: CollectParts(pistonBlock, upgrades); break;
    case UpgradeName::Exhaust: CollectParts(exhaust, upgrades); break;
    case UpgradeName::Crankshaft: CollectParts(crankshaft, upgrades); break;
    case UpgradeName::Clutch: CollectParts(clutch, upgrades); break;
    case UpgradeName::Differential: CollectParts(differential, upgrades); break;
    case UpgradeName::Gearbox: CollectParts(gearbox, upgrades); break;
    case UpgradeName::Dampers: CollectParts(dampers, upgrades); break;
    case UpgradeName::AntiRoll: CollectParts(antiRoll, upgrades); break;
    case UpgradeName::Wheels: CollectParts(wheels, upgrades); break;
    // Kinds without parts give an empty list, not an error.
    default: break;
    }
    return upgrades;
}

const IUpgrade* UpgradeDataVask::GetByLevel(UpgradeName kind, int level) const
{
    // Each call builds the list of that kind anew. The null test must come first, since Get leaves
    // gaps as null.
    for (const IUpgrade* upgrade : Get(kind))
        if (upgrade && upgrade->upgradeLevel() == level)
            return upgrade;
    return nullptr;
}

const UpgradeDataVask& UpgradeData()
{
    // With several records the first is used; with none, at throws where [] would be undefined.
    return BaseModel::QueryAll<UpgradeDataVask>().at(0);
}
