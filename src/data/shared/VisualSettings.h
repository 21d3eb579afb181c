/*
 * Holds a car's paints, body parts, rims, tires and body kit as plain data. Each kind of paint has
 * a base with what its two forms share, a listed form, and a mixed form made by the CustomPaint
 * template. Code that holds a base pointer asks isCustom() before it looks for an hsb.
 * VisualSettings owns its paints through unique_ptr, so it can be moved but not copied.
 */
#pragma once
// A car's look and its wheels, as shared configurations store them.
#include "data/records/CustomisationRecords.h"
#include <memory>

struct WheelPartItem : BasePartItem        // a rim
{
    std::string name, icon, prefab;
    AvailableWheelAxles axle = AvailableWheelAxles::All;
    int wheelRimId = 0;
};

struct WheelSize
{
    int min = 0, max = 0;
};

struct VisualSettings
{
    // A paint is one from the car's list of its kind, or a colour that the player has mixed.
    struct BasePaintHolder
    {
        int id = 0;                        // in that list
        int materialId = 0;                // index into CarPaintMaterials of its kind

        // Must stay virtual, because the paints are deleted through pointers to their base.
        virtual ~BasePaintHolder() = default;
        virtual bool isCustom() const { return false; }
    };

    // Adds the mixed colour to the base of a kind. Kind has to derive from BasePaintHolder, or the
    // override below doesn't compile. The id and materialId are inherited here too.
    template<class Kind>
    struct CustomPaint : Kind
    {
        HSBColor hsb;

        bool isCustom() const override { return true; }
    };

    // The part sits in the base, so that listed and mixed paints both say where they go.
    struct BaseBodyPaintHolder : BasePaintHolder { BodyPartType part{}; };
    struct BaseWheelPaintHolder : BasePaintHolder { WheelPaintPart part{}; };
    struct BaseSuspensionPaintHolder : BasePaintHolder { SuspensionPaintPart part{}; };
    struct BaseGlassPaintHolder : BasePaintHolder {};
    struct BaseSmokePaintHolder : BasePaintHolder {};
    struct BaseGenericPaintHolder : BasePaintHolder {};

    // Empty, yet needed: the listed form gets a type of its own, apart from the mixed one.
    struct BodyPaintHolder : BaseBodyPaintHolder {};
    struct WheelPaintHolder : BaseWheelPaintHolder {};
    struct SuspensionPaintHolder : BaseSuspensionPaintHolder {};
    struct GlassPaintHolder : BaseGlassPaintHolder {};
    struct SmokePaintHolder : BaseSmokePaintHolder {};
    struct GenericPaintHolder : BaseGenericPaintHolder {};

    using BodyCustomPaintHolder = CustomPaint<BaseBodyPaintHolder>;
    using WheelCustomPaintHolder = CustomPaint<BaseWheelPaintHolder>;
    using SuspensionCustomPaintHolder = CustomPaint<BaseSuspensionPaintHolder>;
    using GlassCustomPaintHolder = CustomPaint<BaseGlassPaintHolder>;
    using SmokeCustomPaintHolder = CustomPaint<BaseSmokePaintHolder>;
    using GenericCustomPaintHolder = CustomPaint<BaseGenericPaintHolder>;

    // Pointers rather than values, since a vector of bases would slice off the hsb of a mixed
    // paint.
    std::vector<std::unique_ptr<BaseBodyPaintHolder>> bodyPaints;
    std::vector<std::unique_ptr<BaseWheelPaintHolder>> frontWheelPaints, rearWheelPaints;
    std::vector<std::unique_ptr<BaseSuspensionPaintHolder>> suspensionPaints;
    // These three are single paints and stay null until one is set.
    std::unique_ptr<BaseGlassPaintHolder> glassPaint;
    std::unique_ptr<BaseSmokePaintHolder> smokePaint;
    std::unique_ptr<BaseGenericPaintHolder> genericPaint;
    // One tire id an axle key.
    std::map<WheelAxles, int> wheelTires;
    std::vector<BodyPartHolder> bodyParts;
    int frontRimPartId = 1, rearRimPartId = 1;
    int bodyKitId = 0;
    // Absent is a state of its own, distinct from an empty string.
    std::optional<std::string> workshopItemId;
};
