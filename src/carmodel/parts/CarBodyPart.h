#pragma once
// Pieces of the body, and the places where they hang.
#include "carmodel/parts/CarPart.h"

class CarModel;

// On an object named "<type>_root": a part of that type hangs here. Parts may bring such places along.
class CarComponentRoot : public Component
{
public:
    TypeID typeID;
    bool exclude = false;                      // it belongs to a part that is being replaced
};

class CarSkeleton
{
public:
    const std::string name;                    // of the car
    SceneObject& root;

    CarSkeleton(SceneObject& model, std::string carName);

    static void MarkRoots(SceneObject& object);        // it and everything below it, by their names
    std::vector<TypeID> Update();              // returns the types whose roots have changed
    std::vector<Ref<SceneObject>> GetRoots(TypeID type) const;

private:
    std::map<TypeID, std::vector<Ref<SceneObject>>> m_rootMap;
};

// One copy of a template at each of some places, and two sets of them while a new template waits to be shown.
class IntermediateStatePart : public ICarPart
{
public:
    using ICarPart::ICarPart;

    void Instantiate(PartTemplate reference) override;
    void Complete() override;
    void Reload() override;
    void Dispose() override;
    std::vector<MeshRenderer*> renderers() const override;     // of the set that waits, if one does

    // Spare: spare/CarModel.cpp
    bool HasMaterial(TypeID masterMaterial) const;

protected:
    virtual std::vector<Ref<SceneObject>> GetRoots() const = 0;
    virtual void Prepare(SceneObject& object) = 0;     // a fresh copy, before it gets its materials
    virtual void Initialize(SceneObject&) {}           // after the model has heard of it
    virtual void OnInstanceChanged() = 0;

private:
    using BodyObjects = std::vector<Ref<SceneObject>>;

    void Build(BodyObjects& objects);
    static void CleanUp(BodyObjects& objects);

    PartTemplate m_reference;
    BodyObjects m_intermediateObjects, m_instanceObjects;
    bool m_intermediateState = false;
};

class CarBodyPart : public IntermediateStatePart
{
public:
    CarBodyPart(CarModel& model, TypeID type);

protected:
    CarModel& m_carModel;

private:
    std::vector<Ref<SceneObject>> GetRoots() const override;
    void Prepare(SceneObject& object) override;
    void OnInstanceChanged() override;

    TypeID m_typeID;
};
