#pragma once
#include "carmodel/parts/MasterMaterials.h"

TypeID TypeOfSlot(BodyPartType slot);
std::optional<BodyPartType> SlotNamed(std::string_view name);

using PartTemplate = std::shared_ptr<const SceneObject>;

// What stands in one slot of a car or of a wheel. A new instance waits unseen beside the old one, so that all parts that were
// asked for together can change in the same frame.
class ICarPart
{
public:
    std::string assetName;
    bool useModelRoot = false;
    MasterMaterials materials;

    explicit ICarPart(const MasterMaterials* parentMaterials) : materials(parentMaterials) {}
    ICarPart(const ICarPart&) = delete;
    virtual ~ICarPart() = default;

    virtual void Instantiate(PartTemplate reference) = 0;      // null: it will show nothing
    virtual void Complete() = 0;                               // the new instance takes the place of the old
    virtual void Reload() {}                                   // its places on the skeleton have changed
    virtual void Update() {}
    virtual void Dispose() = 0;                                // takes it off the car
    virtual std::vector<MeshRenderer*> renderers() const { return {}; }
};

using CarPartMap = std::map<TypeID, std::unique_ptr<ICarPart>>;
