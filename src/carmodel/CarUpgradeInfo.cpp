/*
 * Reads how a car drives from its JSON file, fits that to the car's shape, and works out what lies
 * between the weakest and the strongest state. Parse yields two CarDesc, FitToShape turns one into
 * a CarBaseDesc, and AtLevels starts from the weaker of two such ends and lets each fitted part
 * change it. Tyre sizes are in mm, the shape's in metres.
 */
#include "carmodel/CarUpgradeInfo.h"
#include "carmodel/CarShape.h"
#include "data/records/UpgradeRecords.h"
#include "engine/Log.h"
#include "engine/PlainJson.h"
#include "engine/Resources.h"

DESCRIBE(CarPhysics, FIELD(weakest), FIELD(strongest));

CarPhysics CarPhysics::Load(const std::string& name)
{
    const std::shared_ptr<const TextAsset> file = LoadResource<TextAsset>("Cars/Physics/" + name);
    // This text stays when there is no file, as Parse, which would replace it, is not called then.
    std::string error = "it is missing";
    if (const std::optional<CarPhysics> physics = file ? Parse(file->text, error) : std::nullopt)
        return *physics;
    LogError(fmt::format("The car {} drives like any other: content/Cars/Physics/{}.json cannot be read: {}", name, name, error));
    return {};
}

std::optional<CarPhysics> CarPhysics::Parse(std::string_view file, std::string& error)
{
    CarPhysics physics;
    if (!FromPlainJson(file, physics, &error))
        return std::nullopt;
    // The first reading left defaults in whatever `strongest` does not name. The copy replaces
    // them with the weakest car's values, but also what the file did name, so the file is read
    // again on top.
    physics.strongest = physics.weakest;
    FromPlainJson(file, physics);                      // absent keys keep their value
    return physics;
}

static constexpr float inch = 25.4f;           // mm

static float RadiusOf(const CarDesc::Tyre& tyre)       // mm
{
    return tyre.discDiam * inch / 2 + tyre.width * tyre.profile / 100;
}

// The reverse of RadiusOf, for a width other than 0. A radius of 340 on a 17 inch disc, 225 wide,
// gives (340 - 215.9) / 225 * 100, a profile of about 55.
static void SetRadius(CarDesc::Tyre& tyre, float radius)
{
    tyre.profile = (radius - tyre.discDiam * inch / 2) / tyre.width * 100;
}

CarBaseDesc FitToShape(CarDesc desc, const CarShape& shape)
{
    constexpr float fullBump = 0.09f;          // metres
    constexpr float leastClearance = 0.1f;     // metres, or the body scrapes over every crest
    for (CarDesc::Tyre* tyre : {&desc.frontTyre, &desc.rearTyre})
        SetRadius(*tyre, shape.wheelRadius * 1000);
    const float bottom = std::max(shape.clearance, leastClearance), roof = shape.roof;
    desc.weight.bounds.center = {0, (bottom + roof) / 2, (shape.Front() + shape.Rear()) / 2};
    desc.weight.bounds.extents = {shape.width / 2, (roof - bottom) / 2, (shape.Front() - shape.Rear()) / 2};
    // A tyre that is wider than the shape's gets spacers, so that it keeps clear of the wheel arch's inner side.
    const auto track = [&](const CarDesc::Tyre& tyre) { return shape.width - 2 * shape.wheelWidth + tyre.width / 1000 - 0.02f; };
    // With a body of 1.8, wheels of 0.22 and a tyre of 225 mm the track is 1.565; at 245 mm it is
    // 1.585. Each wheel moves out by 10 mm, which is what its tyre grows inward.
    return {desc, shape.wheelRadius + fullBump, track(desc.frontTyre), shape.wheelbase / 2, track(desc.rearTyre), shape.wheelbase / 2};
}

static constexpr UpgradeName genuineUpgradeNames[] = {
    UpgradeName::Turbo, UpgradeName::Ecu, UpgradeName::PistonBlock, UpgradeName::Exhaust, UpgradeName::Crankshaft, UpgradeName::Clutch,
    UpgradeName::Differential, UpgradeName::Gearbox, UpgradeName::Dampers, UpgradeName::AntiRoll, UpgradeName::Wheels, UpgradeName::Frame,
    UpgradeName::Hood, UpgradeName::Spoiler, UpgradeName::Bumper,
};

CarBaseDesc CarUpgradeInfo::AtLevels(const std::function<int(UpgradeName)>& levelOf) const
{
    constexpr int highest = 5;
    CarBaseDesc desc = minUpgrade;
    // Levels above the highest are cut to it, and a level for which there is no part changes
    // nothing.
    for (const UpgradeName kind : genuineUpgradeNames)
        if (const IUpgrade* part = UpgradeData().GetByLevel(kind, std::min(levelOf(kind), highest)))
            part->Apply(desc, minUpgrade, maxUpgrade);
    // Halfway between two tyres of one height lies a taller one, which would change the gears.
    SetRadius(desc.rezoDesc.frontTyre, RadiusOf(minUpgrade.rezoDesc.frontTyre));
    // Walls of 200 at 60% and 240 at 50% are both 120 mm high, but 220 at 55% is 121. This has to
    // follow the loop, since the profile depends on the final width and disc.
    SetRadius(desc.rezoDesc.rearTyre, RadiusOf(minUpgrade.rezoDesc.rearTyre));
    return desc;
}
