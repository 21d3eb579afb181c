#pragma once
// A car's look and its wheels, as shared configurations store them.
#include "data/records/BaseVisual.h"
#include "data/spare/Paints.h"

struct CarSharedMeta;

struct WheelSize
{
    int min = 0, max = 0;
};

enum class PaintCategory : int { Body, Wheel, Suspension, Glass, Smoke, Generic };

// The paint of one piece of a car: one from the car's list of its category, or a colour that the player has mixed.
struct PaintHolder
{
    PaintCategory category = PaintCategory::Body;
    int part = 0;                          // a BodyPartType, WheelPaintPart or SuspensionPaintPart; 0 in the other categories
    int materialId = 0;                    // index into materials()
    int id = 0;                            // in the car's list
    std::optional<HSBColor> hsb;           // of a mixed colour

    bool isCustom() const { return hsb.has_value(); }
    std::span<const CarPaintType> materials() const;
    CarPaintType material() const;         // throws for an index outside the list
    std::string materialName() const { return CarPaintMaterials::GetName(material()); }

    float GetCategoryCostCoefficient(const CarSharedMeta& car) const;
    float GetMaterialCostCoefficient(const CarSharedMeta& car) const;
    bool Equals(const PaintHolder& other) const;                   // of a suspension's paints whatever their parts
};

bool IsDifferentPaints(const PaintHolder& a, const PaintHolder& b);        // by colour alone, and not by its alpha

struct VisualSettings : BaseVisual
{
    std::vector<PaintHolder> bodyPaints, frontWheelPaints, rearWheelPaints, suspensionPaints;      // one for each part
    std::optional<PaintHolder> glassPaint, smokePaint, genericPaint;
    std::map<WheelAxles, int> wheelTires;
    int rearRimPartId = 1;
    std::optional<std::string> workshopItemId;

    VisualSettings() { ResetVinyls(); }

    void SetParts(const VisualSettings& other);                    // these three know the rear rim as well
    void CopyBodyPartsFrom(const VisualSettings& other);
    bool SameParts(const VisualSettings& other) const;

    const PaintHolder* GetBodyPaint(BodyPartType part) const;
    const PaintHolder* GetWheelPaint(WheelPaintPart part) const;
    const PaintHolder& GetSuspensionPaint(SuspensionPaintPart part);       // a bare part is given the first paint
    void SetBodyPaint(const PaintHolder& paint);
    void SetWheelPaint(const PaintHolder& paint);
    void SetSuspensionPaint(const PaintHolder& paint);
    void RemoveBodyPaint(BodyPartType part);
    void RemoveBodyPaintAt(int index);

    int GetTire(WheelAxles axle) const;                            // -1: none
    void SetTire(WheelAxles axle, int tireId);                     // -1 changes nothing
    void UpdateAllTires(int tireId);
    bool SameTires(const VisualSettings& other) const { return wheelTires == other.wheelTires; }

    VisualSettings Copy() const;                                   // the look alone, without the workshop's item
    void CopyPaintsFrom(const VisualSettings& other);
    void CopySlotSettingsFrom(const VisualSettings& other);        // all but the tyres
    void ResetPaints(const VisualSettings& stock) { CopyPaintsFrom(stock); }
    void ResetParts(const VisualSettings& stock) { SetParts(stock); }

    // A paint differs when the other look has another colour or another material on its part. A generic one never does.
    std::vector<PaintHolder> GetDifferentPaints(const VisualSettings& other) const;
    bool GetIsDifferentPaint(const PaintHolder& paint) const;      // a mixed colour always does
};
