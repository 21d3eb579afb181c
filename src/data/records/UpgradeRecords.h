#pragma once
// Eleven kinds of car parts, each in levels: prices, gains, and what they do to the car.
#include "data/records/CarRecords.h"

struct CarBaseDesc;
enum class CostType : int;

enum class UpgradeName : int
{
    Turbo, Ecu, PistonBlock, Exhaust, Crankshaft, Clutch, Differential, Gearbox, Dampers, AntiRoll, Packers, Wheels,
    Frame, Hood, Spoiler, Bumper, None,    // of these four and Packers no parts exist
};

struct UpgradeMetaVask : DbItem            // one level of one kind
{
    std::string name;
    std::string locName, locDesc;          // text keys
    std::string icon;
    int upgradeLevel = 0;                  // from 1
    int creditsCost = 0;
    UpgradeName upgradeName{};
    int rating = 0;                        // gained by the car
    int setupTime = 0;                     // seconds

    int actualSetupTime() const;           // seconds, with VIP and the like
};

template<class Number>
Number LerpPercentAdd(Number min, Number max, int percent)     // that share of the way; whole numbers are cut towards zero
{
    return (max - min) * Number(percent) / 100;
}

// What a level does to the car's physics, in per cent of the way from its weakest to its strongest form.
struct IUpgrade : DbItem
{
    std::string name;
    int baseRef = 0;                       // its UpgradeMetaVask

    virtual ~IUpgrade() = default;
    const UpgradeMetaVask* upgradeMeta() const { return BaseModel::GetById<UpgradeMetaVask>(baseRef); }
    int upgradeLevel() const { return upgradeMeta()->upgradeLevel; }      // UpgradeDataVask gives no part without that record
    int creditsCost() const { return upgradeMeta()->creditsCost; }

    // Adds to the target, which begins as the weakest form.
    virtual void Apply(CarBaseDesc& target, const CarBaseDesc& weakest, const CarBaseDesc& strongest) const = 0;
};

struct EngineUpgradeMetaVask : IUpgrade
{
    int torquePercent = 0, turboPercent = 0, revLimitPercent = 0;

    void Apply(CarBaseDesc& target, const CarBaseDesc& weakest, const CarBaseDesc& strongest) const override;
};

struct TransmissionUpgradeMetaVask : IUpgrade
{
    int clutchMaxTorquePercent = 0, gearShiftDelayPercent = 0, diffLockPercent = 0, transmissionLossPercent = 0, diffLossPercent = 0;

    void Apply(CarBaseDesc& target, const CarBaseDesc& weakest, const CarBaseDesc& strongest) const override;
};

struct SuspensionUpgradeMetaVask : IUpgrade
{
    int dampers = 0, antiroll = 0, frontDownforce = 0, rearDownforce = 0;

    void Apply(CarBaseDesc& target, const CarBaseDesc& weakest, const CarBaseDesc& strongest) const override;
};

struct WheelsUpgradeMetaVask : IUpgrade
{
    int tyreWidthPercent = 0, tyreProfilePercent = 0, diskDiameterPercent = 0, pressurePercent = 0, spacersPercent = 0, frictionPercent = 0;

    void Apply(CarBaseDesc& target, const CarBaseDesc& weakest, const CarBaseDesc& strongest) const override;
};

struct UpgradeDataVask : DbItem            // the only one lists all parts, each kind in order of level
{
    std::string name = "Upgrades data (Singleton!)";
    std::vector<EngineUpgradeMetaVaskTableRef> turbo, ecu, pistonBlock, exhaust, crankshaft;
    std::vector<TransmissionUpgradeMetaVaskTableRef> clutch, differential, gearbox;
    std::vector<SuspensionUpgradeMetaVaskTableRef> dampers, antiRoll;
    std::vector<WheelsUpgradeMetaVaskTableRef> wheels;

    std::vector<const IUpgrade*> Get(UpgradeName kind) const;             // null where a reference finds nothing
    const IUpgrade* GetByLevel(UpgradeName kind, int level) const;

    // Spare: spare/Records.cpp
    const IUpgrade* Get(UpgradeName kind, int id) const;
};

const UpgradeDataVask& UpgradeData();      // throws without its record

struct UpgradePresetsData                  // levels
{
    int turbo = 0, ecu = 0, pistonBlock = 0, exhaust = 0, crankshaft = 0, clutch = 0, differential = 0, gearbox = 0;
    int dampers = 0, antiRoll = 0, wheels = 0;

    int GetValue(UpgradeName upgradeName) const;
};

struct CarPresetsMetaVask : DbItem
{
    std::string name;
    UpgradePresetsData upgrades;
};

struct CarMechanicMetaVask : DbItem
{
    std::string icon;
    int baseSort = 0, ownedSort = 0;
    std::string nameLocId;
    CostType costType{};                   // RealMoney
    int costValue = 0;
    bool isSpecialPack = false;
    int specialDiscount = 0;               // per cent
    int shopItemId = 0;                    // StoreItemMetaVask

    const std::string& Label() const { return icon; }
};

struct CarMechanicData                     // a mechanic of the player's, and what he works on
{
    const CarMechanicMetaVask* meta = nullptr;
    int id = 0;
    bool isPurchased = false;
    bool hasWorkedForFree = false;         // so he stays, whatever he costs others by now
    int carId = -1;
    UpgradeName upgradeName = UpgradeName::None;
    int upgradeLevel = -1;

    void Use(int carId, UpgradeName upgradeName, int upgradeLevel);
    void Free();
    bool DoesMechanicHaveTimer() const;
    bool isFree() const;
};
