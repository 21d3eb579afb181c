/*
 * Describes the driving settings by field name and picks the steering sensitivity that fits a way
 * of steering. The three getters choose between the values for gamepad, tilt and buttons, and
 * ClampedSteeringSensitivity combines two of them to keep a value within its limits. They read the
 * fields at each call, so changed settings count at once.
 */
#include "data/tuning/DrivingTuning.h"
#include "engine/Describe.h"
#include "persistence/InputControlSaveData.h"

DESCRIBE(DrivingTuning::InputParams, FIELD(buttonsReturnSteeringSensitivityMultiplier),
         FIELD(buttonsDefaultSteeringSensitivityPerFrame), FIELD(buttonsSteeringSensitivityPerFrameMin),
         FIELD(buttonsSteeringSensitivityPerFrameMax), FIELD(deviceTiltDefaultSteeringSensitivity),
         FIELD(deviceTiltSteeringSensitivityMin), FIELD(deviceTiltSteeringSensitivityMax),
         FIELD(gamepadDefaultSteeringSensitivity), FIELD(gamepadSteeringSensitivityMin), FIELD(gamepadSteeringSensitivityMax),
         FIELD(defaultSteeringLinearity), FIELD(accelerationPerFrame), FIELD(brakePerFrame));
// TrickParams holds this group twice, as trickSideClose and trickSlipStream, so each kind of trick
// has its own numbers.
DESCRIBE(DrivingTuning::TrickInfo, FIELD(minTrickTimeSec), FIELD(baseRewardNitro), FIELD(comboRewardMult),
         FIELD(comboRewardMaxMult), FIELD(comboStepsMax));
DESCRIBE(DrivingTuning::TrickParams, FIELD(sideSensorWidth), FIELD(sideSensorLength), FIELD(fwdSensorWidth),
         FIELD(fwdSensorLength), FIELD(backSensorWidth), FIELD(backSensorLength), FIELD(minSpeedKPH), FIELD(trickComboTime),
         FIELD(oppositeTrickK), FIELD(withDriftTrickK), FIELD(trickSideClose), FIELD(trickSlipStream));
// spendSpeed and nitroMax start at 0 but must be above it, so the data has to supply them. The
// torque, clutch, limiter and friction factors start at 0 as well.
DESCRIBE(DrivingTuning::NitroParams, FIELD(recoverySpeed), FIELD(baseDriftRewardNitro), FIELD(oppositeDriftK), FIELD(maxTorque),
         FIELD(revLimiter), FIELD(maxClutchTorque), FIELD(frictionMultiplier), FIELD(spendSpeed), FIELD(nitroMax),
         FIELD(minimumRatioToActivate), FIELD(accelPerSec), FIELD(maxComboCount));
DESCRIBE(DrivingTuning::NitroZoomParams, FIELD(extCamZoomOutSmoothTime), FIELD(extCamZoomInSmoothTime), FIELD(extCamZoomMax),
         FIELD(extCamShakeStrength), FIELD(intCamZoomOutSmoothTime), FIELD(intCamZoomInSmoothTime), FIELD(intCamZoomMax),
         FIELD(intCamShakeStrength));
// By default pursuit starts at 80 metres and ends at 150; keep the second above the first, or the
// two ranges overlap.
DESCRIBE(DrivingTuning::CopsParams, FIELD(powerUpMaxTorque), FIELD(powerUpMaxTorqueRPM), FIELD(powerUpMaxClutchTorque),
         FIELD(powerUpRevLimiter), FIELD(powerUpFrictionMultiplier), FIELD(pursuitActivateDistance),
         FIELD(pursuitDeactivateDistance), FIELD(copBlinkersRadius), FIELD(allowFirstRivalAttack), FIELD(maxBehaviourType));
// upsideDownShowButtonRatio is a share of upsideDownTimeSec: 0.4 of 5 seconds is 2 seconds.
DESCRIBE(DrivingTuning::ResetParams, FIELD(backTraverseDistance), FIELD(forwardOffset), FIELD(standTimeSec),
         FIELD(upsideDownTimeSec), FIELD(upsideDownShowButtonRatio), FIELD(upsideDownAbsoluteAngleForward),
         FIELD(upsideDownAbsoluteAngleSide), FIELD(upsideDownMaxAngularMagnitudeForResetTimer), FIELD(standMaxSpeedKPH),
         FIELD(resetSpeedKPH), FIELD(laneMaxDistance), FIELD(fallMaxDistance), FIELD(arsyVersyMinSpeedKPH),
         FIELD(arsyVersyMinAngle), FIELD(speedThresholdTestHiKPH), FIELD(speedThresholdTestLoKPH), FIELD(speedThresholdTestTime),
         FIELD(speedThresholdExitTime), FIELD(slowMoveTime), FIELD(slowMoveSpeedKPH), FIELD(respawnSuggestionSec));
// The default sizes change between 20 and 100 metres, behind and ahead alike.
DESCRIBE(DrivingTuning::BoxColliderScalingParams, FIELD(maxSizeThresholdDistanceBehind), FIELD(minSizeThresholdDistanceBehind),
         FIELD(maxSizeThresholdDistanceAhead), FIELD(minSizeThresholdDistanceAhead));
DESCRIBE(DrivingTuning::SteerNoiseParams, FIELD(minVelocity), FIELD(maxVelocity), FIELD(durationMax), FIELD(strengthMax),
         FIELD(roughnessMax));
DESCRIBE(DrivingTuning, FIELD(input), FIELD(tricks), FIELD(nitroParams), FIELD(nitroZoomParams), FIELD(copsParams),
         FIELD(resetParams), FIELD(boxScalingParams), FIELD(steerNoiseParams));

float DrivingTuning::InputParams::GetDefaultSteeringSensitivity(SteeringType steering) const
{
    switch (steering)
    {
    case SteeringType::Gamepad: return gamepadDefaultSteeringSensitivity;
    case SteeringType::DeviceTilt: return deviceTiltDefaultSteeringSensitivity;
    // Buttons also stand in for any other SteeringType. The getters for the limits do the same, so
    // default and limits come from the same group.
    default: return buttonsDefaultSteeringSensitivityPerFrame;
    }
}

float DrivingTuning::InputParams::GetSteeringSensitivityPerFrameMin(SteeringType steering) const
{
    switch (steering)
    {
    case SteeringType::Gamepad: return gamepadSteeringSensitivityMin;
    case SteeringType::DeviceTilt: return deviceTiltSteeringSensitivityMin;
    default: return buttonsSteeringSensitivityPerFrameMin;
    }
}

float DrivingTuning::InputParams::GetSteeringSensitivityPerFrameMax(SteeringType steering) const
{
    switch (steering)
    {
    case SteeringType::Gamepad: return gamepadSteeringSensitivityMax;
    case SteeringType::DeviceTilt: return deviceTiltSteeringSensitivityMax;
    default: return buttonsSteeringSensitivityPerFrameMax;
    }
}

// For buttons with the default limits, 0.5 becomes 0.1 and 0.001 becomes 0.01. The upper limit is
// applied last, so it wins if the data has the two the wrong way round; std::clamp would be
// undefined there.
float DrivingTuning::InputParams::ClampedSteeringSensitivity(float value, SteeringType steering) const
{
    return std::min(std::max(value, GetSteeringSensitivityPerFrameMin(steering)), GetSteeringSensitivityPerFrameMax(steering));
}
