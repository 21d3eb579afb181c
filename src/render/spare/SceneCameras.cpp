/*
 * Shakes its object without pause, with a separate strength for sideways and up.
 */
#include "render/spare/SceneCameras.h"
#include "engine/Template.h"
#include "engine/Time.h"

DESCRIBE(ConstantShakeCamera, FIELD(shakeStrengthX), FIELD(shakeStrengthY), FIELD(shakeRandomness));
TEMPLATE_COMPONENT(ConstantShakeCamera);

void ConstantShakeCamera::LateUpdate()
{
    const Vector3 before = transform().position();
    m_shake.Apply(transform(), 1, shakeRandomness, Time::Delta());
    // The shift made at strength 1 is turned into the object's own axes, scaled there, and loses
    // its part along the view.
    const Vector3 shift = glm::inverse(transform().rotation()) * (transform().position() - before);
    transform().SetPosition(before + transform().rotation() * (shift * Vector3(shakeStrengthX, shakeStrengthY, 0)));
}
