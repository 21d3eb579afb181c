#pragma once
// The groups of GlobalParams that tune controls, nitro, tricks, police cars and the way back to the road.

enum class SteeringType : int;

struct DrivingTuning
{
    struct InputParams
    {
        // For buttons: change of steering in a physics step.
        float buttonsReturnSteeringSensitivityMultiplier = 2;
        float buttonsDefaultSteeringSensitivityPerFrame = 0.07f;
        float buttonsSteeringSensitivityPerFrameMin = 0.01f;
        float buttonsSteeringSensitivityPerFrameMax = 0.1f;
        float deviceTiltDefaultSteeringSensitivity = 1;
        float deviceTiltSteeringSensitivityMin = 0.1f;
        float deviceTiltSteeringSensitivityMax = 2;
        float gamepadDefaultSteeringSensitivity = 0.7f;
        float gamepadSteeringSensitivityMin = 0.2f;
        float gamepadSteeringSensitivityMax = 1.7f;
        float defaultSteeringLinearity = 1;
        float accelerationPerFrame = 0.05f;            // of pedals on the screen, in a physics step
        float brakePerFrame = 0.05f;

        float GetDefaultSteeringSensitivity(SteeringType steering) const;
        float GetSteeringSensitivityPerFrameMin(SteeringType steering) const;
        float GetSteeringSensitivityPerFrameMax(SteeringType steering) const;
        float ClampedSteeringSensitivity(float value, SteeringType steering) const;
    };

    struct TrickInfo
    {
        float minTrickTimeSec = 0.5f;
        float baseRewardNitro = 0.3f;
        float comboRewardMult = 2;
        float comboRewardMaxMult = 2;
        int comboStepsMax = 3;
    };

    struct TrickParams
    {
        float sideSensorWidth = 1.5f;                  // metres
        float sideSensorLength = 5;
        float fwdSensorWidth = 1.5f;
        float fwdSensorLength = 2;
        float backSensorWidth = 1.5f;
        float backSensorLength = 2;
        float minSpeedKPH = 80;
        float trickComboTime = 1;                      // seconds in which the next trick must follow
        float oppositeTrickK = 2;                      // in an oncoming lane
        float withDriftTrickK = 2;
        TrickInfo trickSideClose, trickSlipStream;
    };

    struct NitroParams
    {
        float recoverySpeed = 10;                      // a second
        float baseDriftRewardNitro = 10;               // for a second of drift
        float oppositeDriftK = 2;                      // in an oncoming lane
        float maxTorque = 0;                           // factors at full power, above 1 to be of use
        float revLimiter = 0;
        float maxClutchTorque = 0;
        float frictionMultiplier = 0;
        float spendSpeed = 0;                          // a second; must be above 0
        float nitroMax = 0;                            // must be above 0
        float minimumRatioToActivate = 0.5f;           // of a full store
        float accelPerSec = 10;                        // m/s² that a second of steps adds up to
        int maxComboCount = 5;
    };

    struct NitroZoomParams                             // for cameras outside and inside the car
    {
        float extCamZoomOutSmoothTime = 2;             // seconds
        float extCamZoomInSmoothTime = 0.5f;
        float extCamZoomMax = 2;
        float extCamShakeStrength = 1;
        float intCamZoomOutSmoothTime = 2;
        float intCamZoomInSmoothTime = 0.5f;
        float intCamZoomMax = 2;
        float intCamShakeStrength = 1;
    };

    struct CopsParams
    {
        float powerUpMaxTorque = 2.5f;                 // factors on the car that the police took
        float powerUpMaxTorqueRPM = 2.5f;
        float powerUpMaxClutchTorque = 2.5f;
        float powerUpRevLimiter = 2.5f;
        float powerUpFrictionMultiplier = 1.2f;
        float pursuitActivateDistance = 80;            // metres
        float pursuitDeactivateDistance = 150;
        float copBlinkersRadius = 100;
        bool allowFirstRivalAttack = true;
        int maxBehaviourType = 2;                      // 0 passive, 1 normal, 2 aggressive
    };

    struct ResetParams                                 // when a car is put back on the road; metres, degrees, seconds
    {
        float backTraverseDistance = 10;
        float forwardOffset = 10;
        float standTimeSec = 2;
        float upsideDownTimeSec = 5;
        float upsideDownShowButtonRatio = 0.4f;        // of that time
        float upsideDownAbsoluteAngleForward = 70;
        float upsideDownAbsoluteAngleSide = 70;
        float upsideDownMaxAngularMagnitudeForResetTimer = 1;                    // rad/s
        float standMaxSpeedKPH = 0;
        float resetSpeedKPH = 0;                       // the car goes on with it
        float laneMaxDistance = 0;                     // 0: however far from the lanes
        float fallMaxDistance = 0;                     // 0: however deep below the road
        float arsyVersyMinSpeedKPH = 30;               // the wrong way round
        float arsyVersyMinAngle = 135;
        float speedThresholdTestHiKPH = 100;           // below the next speed after this one: he may need help
        float speedThresholdTestLoKPH = 40;
        float speedThresholdTestTime = 0.3f;           // not read
        float speedThresholdExitTime = 2;
        float slowMoveTime = 2;
        float slowMoveSpeedKPH = 20;
        float respawnSuggestionSec = 2;                // the player may ask for it before it happens by itself
    };

    struct BoxColliderScalingParams                    // metres between which traffic cars shrink for collisions
    {
        float maxSizeThresholdDistanceBehind = 20;
        float minSizeThresholdDistanceBehind = 100;
        float maxSizeThresholdDistanceAhead = 20;
        float minSizeThresholdDistanceAhead = 100;
    };

    struct SteerNoiseParams                            // of a damaged car
    {
        float minVelocity = 0;
        float maxVelocity = 500;
        float durationMax = 2;                         // seconds
        float strengthMax = 5;
        float roughnessMax = 2;
    };

    InputParams input;
    TrickParams tricks;
    NitroParams nitroParams;
    NitroZoomParams nitroZoomParams;
    CopsParams copsParams;
    ResetParams resetParams;
    BoxColliderScalingParams boxScalingParams;
    SteerNoiseParams steerNoiseParams;
};
