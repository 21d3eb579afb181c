/*
 * Finds, replaces and compares the paints of a car's look, and copies its paints, parts and tyres.
 * Paints with several parts lie in lists that are searched by part; the setters replace the entry
 * of the same part, which keeps one paint for each. Wheel paints are split over two lists, and the
 * part decides which one is meant. To compare looks, each paint is matched with its counterpart in
 * the other look and judged by colour and, except for smoke, by material. Pointers and references
 * that the getters return lead into the look itself, so they hold only until its paints are
 * changed.
 */
#include "data/spare/VisualSettings.h"
#include "data/spare/CarSharedMeta.h"
#include "foundation/Lists.h"
#include <stdexcept>

namespace
{
const PaintHolder* PaintOfPart(const std::vector<PaintHolder>& paints, int part)
{
    const auto found = std::ranges::find(paints, part, &PaintHolder::part);
    return found == paints.end() ? nullptr : &*found;
}

// A replaced paint keeps its place in the list, and a new part goes to the end.
void PutPaint(std::vector<PaintHolder>& paints, const PaintHolder& paint)
{
    if (const auto found = std::ranges::find(paints, paint.part, &PaintHolder::part); found != paints.end())
        *found = paint;
    else
        paints.push_back(paint);
}

// Any other number counts as a rear part.
bool IsOfFrontWheel(int part)
{
    return WheelPaintPart(part) == WheelPaintPart::SpokeFront || WheelPaintPart(part) == WheelPaintPart::RimFront;
}

// A missing counterpart is unlike any paint. Smoke is compared by colour alone: with the same id,
// materials 0 and 1 are alike.
bool LooksAlike(const PaintHolder& paint, const PaintHolder* other)
{
    const bool countsMaterial = paint.category != PaintCategory::Smoke;
    return other && (!countsMaterial || paint.materialId == other->materialId) && !IsDifferentPaints(paint, *other);
}

// What the look has on the piece that the paint is meant for.
const PaintHolder* CounterpartIn(const VisualSettings& look, const PaintHolder& paint)
{
    switch (paint.category)
    {
    case PaintCategory::Body: return PaintOfPart(look.bodyPaints, paint.part);
    case PaintCategory::Wheel: return look.GetWheelPaint(WheelPaintPart(paint.part));
    case PaintCategory::Suspension: return PaintOfPart(look.suspensionPaints, paint.part);
    case PaintCategory::Glass: return look.glassPaint ? &*look.glassPaint : nullptr;
    case PaintCategory::Smoke: return look.smokePaint ? &*look.smokePaint : nullptr;
    case PaintCategory::Generic: return look.genericPaint ? &*look.genericPaint : nullptr;
    }
    return nullptr;
}
}

// One paint

std::span<const CarPaintType> PaintHolder::materials() const
{
    // Indexed by category, so the order must be that of PaintCategory: Glass is 3 and finds the
    // fourth list.
    const std::span<const CarPaintType> lists[] = {CarPaintMaterials::Body,  CarPaintMaterials::Wheel, CarPaintMaterials::Suspension,
                                                   CarPaintMaterials::Glass, CarPaintMaterials::Smoke, CarPaintMaterials::Generic};
    return lists[int(category)];
}

CarPaintType PaintHolder::material() const
{
    // The index can come from a stored look, so it is checked on each use. Whatever asks for the
    // material, such as its name or its cost, throws as well.
    if (!IsValidIndex(materials(), materialId))
        throw std::out_of_range("There is no paint material " + std::to_string(materialId));
    return materials()[size_t(materialId)];
}

float PaintHolder::GetCategoryCostCoefficient(const CarSharedMeta& car) const
{
    // Only a body paint's part is a BodyPartType. A suspension's part is numbered differently, so
    // all of them share the one coefficient of BodyPartType::Suspension; other categories cost the
    // plain price.
    if (category == PaintCategory::Body)
        return car.GetPaintCategoryCostCoefficient(BodyPartType(part));
    return category == PaintCategory::Suspension ? car.GetPaintCategoryCostCoefficient(BodyPartType::Suspension) : 1;
}

float PaintHolder::GetMaterialCostCoefficient(const CarSharedMeta& car) const
{
    return car.GetPaintMaterialCostCoefficient(material());
}

bool PaintHolder::Equals(const PaintHolder& other) const
{
    // Stricter than LooksAlike: the category counts, and so does the material of smoke. Suspension
    // paints of parts 0 and 1 are equal when the rest agrees.
    return category == other.category && materialId == other.materialId && !IsDifferentPaints(*this, other) &&
           (part == other.part || category == PaintCategory::Suspension);
}

bool IsDifferentPaints(const PaintHolder& a, const PaintHolder& b)
{
    // A mixed colour differs from a listed one even if both look the same. Past this check both
    // have an hsb or neither has, so both can be dereferenced; the id of mixed colours is ignored.
    if (a.isCustom() != b.isCustom())
        return true;
    return a.isCustom() ? !a.hsb->EqualsOpaque(*b.hsb) : a.id != b.id;
}

// Parts

void VisualSettings::SetParts(const VisualSettings& other)
{
    BaseVisual::SetParts(other);
    rearRimPartId = other.rearRimPartId;
}

void VisualSettings::CopyBodyPartsFrom(const VisualSettings& other)
{
    SetParts(other);
    bodyKitId = other.bodyKitId;
}

bool VisualSettings::SameParts(const VisualSettings& other) const
{
    return BaseVisual::SameParts(other) && rearRimPartId == other.rearRimPartId;
}

// Paints

const PaintHolder* VisualSettings::GetBodyPaint(BodyPartType part) const
{
    return PaintOfPart(bodyPaints, int(part));
}

const PaintHolder* VisualSettings::GetWheelPaint(WheelPaintPart part) const
{
    return PaintOfPart(IsOfFrontWheel(int(part)) ? frontWheelPaints : rearWheelPaints, int(part));
}

// Not const, because a bare part gets an entry with id 1 and material 0. That may move the list,
// so a reference from an earlier call may no longer hold after asking for another bare part.
const PaintHolder& VisualSettings::GetSuspensionPaint(SuspensionPaintPart part)
{
    if (const PaintHolder* paint = PaintOfPart(suspensionPaints, int(part)))
        return *paint;
    return suspensionPaints.emplace_back(PaintHolder{.category = PaintCategory::Suspension, .part = int(part), .id = 1});
}

// The category isn't checked here. It should be Body, since comparisons choose the list by
// category and would look elsewhere for its counterpart.
void VisualSettings::SetBodyPaint(const PaintHolder& paint)
{
    PutPaint(bodyPaints, paint);
}

void VisualSettings::SetWheelPaint(const PaintHolder& paint)
{
    PutPaint(IsOfFrontWheel(paint.part) ? frontWheelPaints : rearWheelPaints, paint);
}

void VisualSettings::SetSuspensionPaint(const PaintHolder& paint)
{
    PutPaint(suspensionPaints, paint);
}

// Does nothing when the part is bare.
void VisualSettings::RemoveBodyPaint(BodyPartType part)
{
    std::erase_if(bodyPaints, [part](const PaintHolder& paint) { return paint.part == int(part); });
}

// The index is a place in bodyPaints and not a BodyPartType; the paints behind it move down by
// one.
void VisualSettings::RemoveBodyPaintAt(int index)
{
    if (!IsValidIndex(bodyPaints, index))
        throw std::out_of_range("There is no body paint " + std::to_string(index));
    bodyPaints.erase(bodyPaints.begin() + index);
}

// Returns paints of this look only: one that just the other look has isn't reported, so swapping
// the two can change the result. The order is body, rear wheels, front wheels, glass, smoke,
// suspension. The generic paint is left out from the start.
std::vector<PaintHolder> VisualSettings::GetDifferentPaints(const VisualSettings& other) const
{
    std::vector<PaintHolder> paints = bodyPaints;
    paints.insert(paints.end(), rearWheelPaints.begin(), rearWheelPaints.end());
    paints.insert(paints.end(), frontWheelPaints.begin(), frontWheelPaints.end());
    for (const std::optional<PaintHolder>& paint : {glassPaint, smokePaint})
        if (paint)
            paints.push_back(*paint);
    paints.insert(paints.end(), suspensionPaints.begin(), suspensionPaints.end());
    return Filter(paints, [&](const PaintHolder& paint) { return !LooksAlike(paint, CounterpartIn(other, paint)); });
}

bool VisualSettings::GetIsDifferentPaint(const PaintHolder& paint) const
{
    // The mixed colour is tested first, so it counts as different even when this look already has
    // it, and even in the generic category.
    return paint.isCustom() || (paint.category != PaintCategory::Generic && !LooksAlike(paint, CounterpartIn(*this, paint)));
}

// Tyres

int VisualSettings::GetTire(WheelAxles axle) const
{
    return wheelTires.contains(axle) ? wheelTires.at(axle) : -1;
}

void VisualSettings::SetTire(WheelAxles axle, int tireId)
{
    // GetTire gives -1 for an axle without a tyre, so passing its result on keeps the tyre that is
    // there. No tyre can be removed this way.
    if (tireId != -1)
        wheelTires[axle] = tireId;
}

void VisualSettings::UpdateAllTires(int tireId)
{
    SetTire(WheelAxles::Front, tireId);
    SetTire(WheelAxles::Rear, tireId);
}

// Copies

VisualSettings VisualSettings::Copy() const
{
    VisualSettings copy = *this;
    copy.workshopItemId.reset();
    return copy;
}

// Paints that the other look lacks are lost here too.
void VisualSettings::CopyPaintsFrom(const VisualSettings& other)
{
    bodyPaints = other.bodyPaints;
    frontWheelPaints = other.frontWheelPaints;
    rearWheelPaints = other.rearWheelPaints;
    suspensionPaints = other.suspensionPaints;
    glassPaint = other.glassPaint;
    smokePaint = other.smokePaint;
    genericPaint = other.genericPaint;
}

// The workshop's item stays as it was, like the tyres.
void VisualSettings::CopySlotSettingsFrom(const VisualSettings& other)
{
    CopyPaintsFrom(other);
    CopyBodyPartsFrom(other);
    vinylLayers = other.vinylLayers;
}
