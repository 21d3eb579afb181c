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
