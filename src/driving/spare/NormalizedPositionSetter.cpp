/*
 * Places an object between two local positions by a share: 0.25 puts it a quarter of the way from
 * minPosition to maxPosition.
 */
#include "driving/spare/NormalizedPositionSetter.h"
#include "engine/Template.h"

DESCRIBE(NormalizedPositionSetter, FIELD(minPosition), FIELD(maxPosition));
TEMPLATE_COMPONENT(NormalizedPositionSetter);

void NormalizedPositionSetter::SetNormalizedPosition(float position)
{
    transform().SetLocalPosition(Lerp(minPosition, maxPosition, position));
}
