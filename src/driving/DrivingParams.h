#pragma once
// What designers tune about driving. The groups and fields are called as in the game's table of global parameters.

struct DrivingParams
{
    struct NitroParams
    {
        float nitroMax = 100;                          // above 0
        float spendSpeed = 20;                         // a second, above 0
        float recoverySpeed = 10;                      // a second
        float minimumRatioToActivate = 0.5f;           // of a full store
        float accelPerSec = 10;                        // m/s² that a second of steps adds up to
        float maxTorque = 1.5f, revLimiter = 1.05f, maxClutchTorque = 1.5f, frictionMultiplier = 1.1f;   // factors at full power
        float baseDriftRewardNitro = 10;               // for a second of drift
        float oppositeDriftK = 2;                      // in an oncoming lane
        int   maxComboCount = 5;
    } nitroParams;

    // A kind of risky driving near other cars.
    struct TrickInfo
    {
        float minTrickTimeSec = 0.5f;
        float baseRewardNitro = 0.3f;
        float comboRewardMult = 2, comboRewardMaxMult = 2;
        int   comboStepsMax = 3;                       // later ones of a chain pay as much as this one
    };

    struct TrickParams
    {
        float sideSensorWidth = 1.5f, sideSensorLength = 5;     // metres, as all sensors
        float fwdSensorWidth = 1.5f, fwdSensorLength = 2;
        float backSensorWidth = 1.5f, backSensorLength = 2;
        float minSpeedKPH = 80;
        float trickComboTime = 1;                      // seconds to the next one of a chain
        float oppositeTrickK = 2, withDriftTrickK = 2; // factors in an oncoming lane and in a drift
        TrickInfo trickSideClose, trickSlipStream;
    } tricks;

    struct TimeParams
    {
        float collisionNoTricksTime = 1;               // seconds without tricks and drifts after a collision
    } timeParams;

    struct ResetParams
    {
        float backTraverseDistance = 10;               // metres driven back along the road
        float forwardOffset = 10;                      // metres ahead where the car is put
        float standTimeSec = 2, standMaxSpeedKPH = 1;
        float upsideDownTimeSec = 5;
        float upsideDownShowButtonRatio = 0.4f;        // of that time, from which the reset button shows
        float upsideDownAbsoluteAngleForward = 70, upsideDownAbsoluteAngleSide = 70;    // degrees
        float upsideDownMaxAngularMagnitudeForResetTimer = 1;                           // rad/s
        float resetSpeedKPH = 60;
        float laneMaxDistance = 12, fallMaxDistance = 5;                                // metres; 0 switches the test off
        float arsyVersyMinSpeedKPH = 30, arsyVersyMinAngle = 135;                       // wrong way
        float speedThresholdTestHiKPH = 100, speedThresholdTestLoKPH = 40;              // sudden slowdown
        float speedThresholdExitTime = 2;
        float slowMoveTime = 2, slowMoveSpeedKPH = 20;
        float respawnSuggestionSec = 2;                // in which the player may choose the reset himself
    } resetParams;

    struct PoliceModeParams
    {
        float damageScaleEnter = 1, damageScaleStayContact = 0.05f;
        float damageStayContactTimeout = 0.1f;         // seconds between damages of a lasting contact
        float damageScaleNonPlayerContact = 0.1f;
        bool  useOnlyPlayerDamage = false;
    } policeModeParams;

    struct SteerNoiseParams
    {
        float minVelocity = 0, maxVelocity = 500;      // m/s of the hit
        float durationMax = 2, strengthMax = 5, roughnessMax = 2;
    } steerNoiseParams;

    struct CarParams
    {
        float standingStartRPMDownScale = 0.9f;
    } car;

    struct GeneralParams
    {
        float steerFactor = 1;                         // of the steering that is shown
    } general;

    struct CopsParams
    {
        float powerUpMaxTorque = 2.5f, powerUpMaxTorqueRPM = 2.5f, powerUpMaxClutchTorque = 2.5f, powerUpRevLimiter = 2.5f;
        float powerUpFrictionMultiplier = 1.2f;
        float pursuitActivateDistance = 80, pursuitDeactivateDistance = 150;    // metres
        bool  allowFirstRivalAttack = true;
    } copsParams;
};

inline DrivingParams& Params()
{
    static DrivingParams params;
    return params;
}
