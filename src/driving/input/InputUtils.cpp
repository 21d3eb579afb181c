/*
 * Tells whether some finger is in the given phase, on request only over a widget.
 */
#include "driving/input/InputUtils.h"
#include "engine/ui/controls/Touches.h"

bool InputUtils::IsTouch(FingerPhase phase, bool shouldCheckUi)
{
    return std::ranges::any_of(Input::Fingers(), [=](const Finger& finger)
    {
        return finger.phase == phase && (!shouldCheckUi || IsFingerOnWidget(finger.id));
    });
}
