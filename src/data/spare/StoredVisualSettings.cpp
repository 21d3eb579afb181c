// A stored paint has a class for each category, and another one when its colour is mixed. Only the reader and the writer
// know these twelve; in the game each is a PaintHolder.
#include "data/spare/VisualSettings.h"
#include "engine/Describe.h"
#include "foundation/Lists.h"

namespace
{
// The category is part of the type and not a field, so it is known from the class that a paint was
// stored under. Part stays int for glass, smoke and generic paints.
template<PaintCategory Category, class Part = int>
struct StoredPaint
{
    struct Listed;
    struct Mixed;
    using Pointer = std::unique_ptr<StoredPaint>;

    int id = 0, materialId = 0;
    Part part{};

    // A Pointer deletes a Listed or a Mixed through this base, and Read needs a virtual member for
    // its dynamic_cast.
    virtual ~StoredPaint() = default;

    static std::optional<PaintHolder> Read(const Pointer& stored)
    {
        if (!stored)
            return std::nullopt;
        // The class alone tells a mixed colour from a listed one.
        const auto* mixed = dynamic_cast<const Mixed*>(stored.get());
        return PaintHolder{Category, int(stored->part), stored->materialId, stored->id,
                           mixed ? std::optional(mixed->hsb) : std::nullopt};
    }

    static std::vector<PaintHolder> Read(const std::vector<Pointer>& stored)
    {
        std::vector<PaintHolder> paints;
        // Empty entries are dropped, so the list can come back shorter than it was stored. Read
        // gives a value for the rest, which is why its result can be dereferenced.
        for (const Pointer& one : stored)
            if (one)
                paints.push_back(*Read(one));
        return paints;
    }

    // The paint's own category isn't looked at: it comes back with the category of the class it is
    // written through.
    static Pointer Write(const std::optional<PaintHolder>& paint)
    {
        if (!paint)
            return nullptr;
        Pointer stored = paint->hsb ? Pointer(new Mixed(*paint->hsb)) : Pointer(new Listed);
        stored->id = paint->id;
        stored->materialId = paint->materialId;
        stored->part = Part(paint->part);
        return stored;
    }

    static std::vector<Pointer> Write(const std::vector<PaintHolder>& paints)
    {
        return Map(paints, [](const PaintHolder& paint) { return Write(paint); });
    }
};

template<PaintCategory Category, class Part>
struct StoredPaint<Category, Part>::Listed : StoredPaint
{
};

template<PaintCategory Category, class Part>
struct StoredPaint<Category, Part>::Mixed : StoredPaint
{
    HSBColor hsb;

    explicit Mixed(HSBColor color = {}) : hsb(color) {}
};

using StoredBodyPaint = StoredPaint<PaintCategory::Body, BodyPartType>;
using StoredWheelPaint = StoredPaint<PaintCategory::Wheel, WheelPaintPart>;
using StoredSuspensionPaint = StoredPaint<PaintCategory::Suspension, SuspensionPaintPart>;
using StoredGlassPaint = StoredPaint<PaintCategory::Glass>;
using StoredSmokePaint = StoredPaint<PaintCategory::Smoke>;
using StoredGenericPaint = StoredPaint<PaintCategory::Generic>;

// What Write makes of the member: a vector of pointers for bodyPaints, a single pointer for
// glassPaint. It stands in decltype, so nothing is run.
template<class Stored, auto Member>
using StoredFormOf = decltype(Stored::Write(VisualSettings().*Member));

// Both functions get the member as a template argument and capture nothing, so they convert to
// plain function pointers.
template<class Stored, auto Member>
constexpr PropertyAccess paintsAccess{
    [](const void* look, void* context, void (*use)(void*, const void*))
    {
        // The stored form is a temporary: the pointer handed to use is good only during that call.
        const auto stored = Stored::Write(static_cast<const VisualSettings*>(look)->*Member);
        use(context, &stored);
    },
    [](void* look, void* context, void (*fill)(void*, void*))
    {
        // Starts empty and replaces the member as a whole, so what fill leaves untouched ends as
        // an empty list or no paint.
        StoredFormOf<Stored, Member> stored;
        fill(context, &stored);
        static_cast<VisualSettings*>(look)->*Member = Stored::Read(stored);
    },
};
}

// For Body this describes BaseBodyPaintHolder with the fields, and BodyPaintHolder and
// BodyCustomPaintHolder on top of it; only the last adds hsb.
#define DESCRIBE_PAINTS(Kind, ...)                                                                                            \
    DESCRIBE(Stored##Kind##Paint, STORED_AS("VisualSettings+Base" #Kind "PaintHolder"), FIELD(id), FIELD(materialId), __VA_ARGS__); \
    DESCRIBE(Stored##Kind##Paint::Listed, STORED_AS("VisualSettings+" #Kind "PaintHolder"), BASE(Stored##Kind##Paint));       \
    DESCRIBE(Stored##Kind##Paint::Mixed, STORED_AS("VisualSettings+" #Kind "CustomPaintHolder"), BASE(Stored##Kind##Paint),   \
             FIELD(hsb))

// The field has the member's name but the stored form's type, with paintsAccess converting between
// the two.
#define PAINTS(Kind, member)                                                                      \
    Field{.name = #member, .type = TypeOf<StoredFormOf<Stored##Kind##Paint, &Self::member>>(),    \
          .property = &paintsAccess<Stored##Kind##Paint, &Self::member>}

DESCRIBE_PAINTS(Body, FIELD(part));
DESCRIBE_PAINTS(Wheel, FIELD(part));
DESCRIBE_PAINTS(Suspension, FIELD(part));
// Without a part field, the part of these three isn't stored and is read back as 0.
DESCRIBE_PAINTS(Glass);
DESCRIBE_PAINTS(Smoke);
DESCRIBE_PAINTS(Generic);

DESCRIBE(WheelSize, FIELD(min), FIELD(max));
DESCRIBE(VisualSettings, PAINTS(Body, bodyPaints), PAINTS(Wheel, frontWheelPaints), PAINTS(Wheel, rearWheelPaints),
         PAINTS(Suspension, suspensionPaints), PAINTS(Glass, glassPaint), PAINTS(Smoke, smokePaint), PAINTS(Generic, genericPaint),
         FIELD(wheelTires), FIELD(bodyParts), FIELD(frontRimPartId), FIELD(rearRimPartId), FIELD(bodyKitId), FIELD(vinylLayers),
         FIELD(workshopItemId));

#undef PAINTS
#undef DESCRIBE_PAINTS
