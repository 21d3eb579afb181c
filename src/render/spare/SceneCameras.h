#pragma once
// More names for the cameras of a race, and a shake for views without a CameraNitroZoom.
#include "render/CameraEffects.h"
#include "render/CockpitCamera.h"
#include "render/RearCamera.h"

using RezoCamera = Camera;
using REZORearCamera = RearCamera;
using REZOFollowCamera = FollowCamera;
using REZOCockpitCamera = CockpitCamera;
using REZOStaticCamera = StaticCamera;

class ConstantShakeCamera : public Component
{
public:
    float shakeStrengthX = 0.05f, shakeStrengthY = 0.05f;          // metres
    float shakeRandomness = 1;                                     // steps of the noise a second

    void LateUpdate() override;

private:
    Shake m_shake;
};
