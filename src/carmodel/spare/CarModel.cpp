// Questions about single parts, and their paints.
#include "carmodel/parts/CarModel.h"
#include "carmodel/parts/CarWheelParts.h"

namespace
{
// Null both for a part that is not there and for one that is no CarBodyPart, so callers need only
// one check.
CarBodyPart* BodyPartIn(const CarPartMap& parts, TypeID type)
{
    const auto found = parts.find(type);
    return found == parts.end() ? nullptr : dynamic_cast<CarBodyPart*>(found->second.get());
}

// Gives red, green and blue, where AsPaint hands over hue, saturation and brightness; the two are
// not interchangeable for a material.
MaterialVectorSetupData AsPlainColor(const CarPaintColor& color, int index)
{
    const Color rgb = color.ToColor();
    return {.value = {rgb.r, rgb.g, rgb.b, rgb.a}, .index = index};
}
}

// Questions

std::vector<TypeID> CarModel::GetPartTypes() const
{
    std::vector<TypeID> types;
    for (const auto& [type, part] : m_partMap)
        types.push_back(type);
    return types;
}

bool CarModel::BodyPartHasMaterial(TypeID type, TypeID material) const
{
    const CarBodyPart* part = BodyPartIn(m_partMap, type);
    return part && part->HasMaterial(material);
}

std::optional<Bounds> CarModel::TryGetPartBounds(TypeID type) const
{
    const ICarPart* part = GetPart(type);
    return part ? WorldBoundsOf(part->renderers()) : std::nullopt;
}

// Joins what is drawn under the skeleton with the lowest point of each wheel. While parts are
// loading, or when nothing is drawn there, the result is a default box.
Bounds CarModel::GetBoundingBox() const
{
    const SceneObject* skeleton = object().Find("Skeleton");
    std::optional<Bounds> box = skeleton ? WorldBoundsOf(skeleton->GetAllInChildren<MeshRenderer>()) : std::nullopt;
    if (!box || IsLoading())
        return {};
    // One radius below the axle, along the axle's own down: at a height of 0.35 with a radius of
    // 0.35 this adds a point at 0, so the box reaches down to where the tire stands.
    for (const std::unique_ptr<CarWheelModel>& wheel : m_wheels)
        box->Add(wheel->stubAxle.transform().PointToWorld(-Up * wheel->totalRadius()));
    return *box;
}

// Asks the receivers beside the renderers, not the blocks; a renderer without a receiver counts as
// not having the material.
bool IntermediateStatePart::HasMaterial(TypeID masterMaterial) const
{
    return std::ranges::any_of(renderers(), [&](const MeshRenderer* renderer)
    {
        const MaterialPropertyBlockRecivier* receiver = renderer->Get<MaterialPropertyBlockRecivier>();
        return receiver && receiver->masterMaterialType == masterMaterial;
    });
}

CarWheelBrakeCaliperPart* CarWheelModel::caliperPart() const
{
    // Looks by class and not by key, and takes the first caliper it meets.
    for (const auto& [type, part] : partMap)
        if (CarWheelBrakeCaliperPart* caliper = dynamic_cast<CarWheelBrakeCaliperPart*>(part.get()))
            return caliper;
    return nullptr;
}

// Paint

void CarModel::SetBodyPaint(const CarPaintColor& color, CarPaintType paintType, TypeID part)
{
    for (const TypeID material : CarModelConfig::PaintedNames)
        SetBodyPaint(color, paintType, part, material);
}

void CarModel::SetBodyPaint(const CarPaintColor& color, CarPaintType paintType, TypeID part, TypeID material)
{
    // Noted before the part is looked up, so the paint is kept even when that part is not on the
    // car.
    m_paints[part][material] = AsPaint(color, paintType);
    if (CarBodyPart* present = BodyPartIn(m_partMap, part))
        present->materials.Setup(material, m_paints[part][material]);
}

void CarModel::SetGenericPaintColor(const CarPaintColor& color)
{
    // Set at the root and on the parts too, because a part with a block of its own does not look
    // at its parent's and would keep the old colour.
    m_masterMaterials.Setup(CarModelConfig::GenericsName, AsPlainColor(color, 0));
    SetupBodyParts(CarModelConfig::GenericsName, AsPlainColor(color, 0));
}

void CarModel::SetWheelPaint(const CarPaintColor& color, CarPaintType paintType, TypeID material, CarWheelID wheels)
{
    // Reaches only the rims present now; unlike a body paint, nothing is noted for a later one.
    for (CarWheelModel* wheel : WheelsIn(wheels))
        if (CarWheelRimPart* rim = wheel->rimPart())
            rim->materials.Setup(material, AsPaint(color, paintType));
}

void CarModel::SetGlassPaint(const CarPaintColor& color, CarPaintType paintType)
{
    SetupBodyParts(CarModelConfig::GlassName, AsPaint(color, paintType));
}

void CarModel::SetSuspensionPaint(const CarPaintColor& color, int colorIndex, TypeID part)
{
    // Calipers stand in the part maps of the wheels and not in the model's, so each wheel is
    // asked. They take one colour, at index 0 whatever colorIndex says.
    if (part == TypeID("BrakeCaliper"))
    {
        for (const std::unique_ptr<CarWheelModel>& wheel : m_wheels)
            if (CarWheelBrakeCaliperPart* caliper = wheel->caliperPart())
                caliper->materials.Setup(part, AsPlainColor(color, 0));
        return;
    }
    // Here the part's name is also that of its material. The root is set even when the part is
    // absent, and a part that is present gets the value in its own block, which goes before the
    // root's.
    m_masterMaterials.Setup(part, AsPlainColor(color, colorIndex));
    if (CarBodyPart* present = BodyPartIn(m_partMap, part))
        present->materials.Setup(part, AsPlainColor(color, colorIndex));
}

void CarModel::SetupCustomMatrixData(const Matrix4& value, const std::string& property, TypeID material)
{
    for (CarBodyPart* part : BodyParts())
        part->materials.SetupCustomMatrix(material, property, value);
}

void MasterMaterials::SetupCustomMatrix(TypeID materialType, std::string_view property, const Matrix4& matrix)
{
    const MasterMaterialDefinition* master = CarModelConfig::config().FindMasterMaterial(materialType);
    if (!master)
        return;
    // Writes to this holder's own block and never to the parent's, so other parts keep their
    // values. The receivers are told afterwards, when the matrix is in place.
    OwnBlock(materialType, *master).SetMatrix(property, matrix);
    TellReceivers(materialType);
}
