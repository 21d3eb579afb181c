#include "carmodel/CarUpgradeInfo.h"
#include "carmodel/CarShape.h"
#include "data/records/UpgradeRecords.h"
#include "engine/Json.h"
#include "engine/Log.h"
#include "engine/Resources.h"

DESCRIBE(CarPhysics, FIELD(weakest), FIELD(strongest));

CarPhysics CarPhysics::Load(const std::string& name)
{
    CarPhysics physics;
    const std::shared_ptr<const TextAsset> file = LoadResource<TextAsset>("Cars/Physics/" + name);
    std::string error = "it is missing";
    if (!file || !FromJson(file->text, physics, &error))
    {
        LogError(fmt::format("The car {} drives like any other: content/Cars/Physics/{}.json cannot be read: {}", name, name,
                             error));
        return {};
    }
    physics.strongest = physics.weakest;
    FromJson(file->text, physics);             // absent keys keep their value
    return physics;
}

CarBaseDesc FitToShape(CarDesc desc, const CarShape& shape)
{
    constexpr float inch = 0.0254f, rimShare = 0.68f, fullBump = 0.09f;
    constexpr float leastClearance = 0.1f;     // metres, or the body scrapes over every crest
    for (CarDesc::Tyre* tyre : {&desc.frontTyre, &desc.rearTyre})
    {
        tyre->width = shape.wheelWidth * 1000;
        tyre->discDiam = 2 * shape.wheelRadius * rimShare / inch;
        tyre->profile = shape.wheelRadius * (1 - rimShare) / shape.wheelWidth * 100;
    }
    const float bottom = std::max(shape.clearance, leastClearance), roof = shape.roof;
    desc.weight.bounds.center = {0, (bottom + roof) / 2, (shape.Front() + shape.Rear()) / 2};
    desc.weight.bounds.extents = {shape.width / 2, (roof - bottom) / 2, (shape.Front() - shape.Rear()) / 2};
    const float track = shape.width - shape.wheelWidth - 0.02f;
    return {desc, shape.wheelRadius + fullBump, track, shape.wheelbase / 2, track, shape.wheelbase / 2};
}

CarBaseDesc CarUpgradeInfo::AtLevels(const std::function<int(UpgradeName)>& levelOf) const
{
    constexpr int highest = 5;
    CarBaseDesc desc = minUpgrade;
    for (int i = 0; i < int(UpgradeName::None); ++i)
    {
        const UpgradeName kind = UpgradeName(i);
        if (const IUpgrade* part = CarUpgrades().GetByLevel(kind, std::min(levelOf(kind), highest)))
            part->Apply(desc, minUpgrade, maxUpgrade);
    }
    return desc;
}

CarBaseDesc CarUpgradeInfo::AtLevel(int level) const
{
    return AtLevels([level](UpgradeName) { return level; });
}
