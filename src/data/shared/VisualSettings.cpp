/*
 * Describes rims, wheel sizes, paints and the whole look to the engine, field by field. Each kind
 * of paint needs a description for its shared base and for both concrete classes, and one macro
 * writes all three. A new member of these types needs its FIELD here as well.
 */
#include "data/shared/VisualSettings.h"
#include "engine/Describe.h"

DESCRIBE(WheelPartItem, BASE(BasePartItem), FIELD(name), FIELD(icon), FIELD(prefab), FIELD(axle), FIELD(wheelRimId));
DESCRIBE(WheelSize, FIELD(min), FIELD(max));
DESCRIBE(VisualSettings::BasePaintHolder, STORED_AS("VisualSettings+BasePaintHolder"), FIELD(id), FIELD(materialId));

// The three classes of a kind of paint: what both have, one from the list, and a mixed one.
#define DESCRIBE_PAINTS(Kind, ...)                                                                                    \
    DESCRIBE(VisualSettings::Base##Kind##PaintHolder, STORED_AS("VisualSettings+Base" #Kind "PaintHolder"),           \
             BASE(VisualSettings::BasePaintHolder), __VA_ARGS__);                                                     \
    DESCRIBE(VisualSettings::Kind##PaintHolder, STORED_AS("VisualSettings+" #Kind "PaintHolder"),                     \
             BASE(VisualSettings::Base##Kind##PaintHolder));                                                          \
    DESCRIBE(VisualSettings::Kind##CustomPaintHolder, STORED_AS("VisualSettings+" #Kind "CustomPaintHolder"),         \
             BASE(VisualSettings::Base##Kind##PaintHolder), FIELD(hsb))

// Pastes the kind into BaseBodyPaintHolder, BodyPaintHolder and BodyCustomPaintHolder, so the
// types in the header must keep to this naming. The part is described on the base, and the hsb
// only on the mixed class.
DESCRIBE_PAINTS(Body, FIELD(part));
DESCRIBE_PAINTS(Wheel, FIELD(part));
DESCRIBE_PAINTS(Suspension, FIELD(part));
// This kind and the two below have no part, so the macro passes DESCRIBE an empty last argument.
DESCRIBE_PAINTS(Glass);
DESCRIBE_PAINTS(Smoke);
DESCRIBE_PAINTS(Generic);

DESCRIBE(VisualSettings, FIELD(bodyPaints), FIELD(frontWheelPaints), FIELD(rearWheelPaints), FIELD(suspensionPaints),
         FIELD(glassPaint), FIELD(smokePaint), FIELD(genericPaint), FIELD(wheelTires), FIELD(bodyParts), FIELD(frontRimPartId),
         FIELD(rearRimPartId), FIELD(bodyKitId), FIELD(workshopItemId));
