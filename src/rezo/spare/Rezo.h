// The calls of the car dynamics that the game does without.
#pragma once

#include "rezo/Rezo.h"

// ---- The whole simulation ----
void RZ_DestroyMaterial(RezoMaterial* material);            // wheels that still stand on it take plain asphalt
bool RZ_GetParamFloat(const RezoManager* manager, int id, float& value);      // false leaves value alone
bool RZ_IsDriftMode(const RezoManager* manager);
void RZ_SetDriftMode(RezoManager* manager, bool on);        // rear tyres let go more softly
int  RZ_GetJointIterationCount(const RezoManager* manager);
void RZ_SetJointIterationCount(RezoManager* manager, int count);
int  RZ_GetMaxNumberOfGears();                              // forward gears
int  RZ_GetMaxNumberOfTorqueCurveSamples();
int  RZ_GetMaxNumberOfClutchCurveSamples();

// ---- What a car was told ----
#define RZ_DECLARE_AXLE_GETTERS(Axle, index)                        \
    int   RZ_CarGet##Axle##TyreType(const RezoCar* car);            \
    float RZ_CarGet##Axle##TyreWidth(const RezoCar* car);           \
    float RZ_CarGet##Axle##TyreProfile(const RezoCar* car);         \
    float RZ_CarGet##Axle##StabSpringCoef(const RezoCar* car);      \
    int   RZ_CarGet##Axle##SuspensionType(const RezoCar* car);

RZ_AXLES(RZ_DECLARE_AXLE_GETTERS)
void  RZ_CarGetFrontSuspStabPar(const RezoCar* car, float& longitudinal, float& lateral);
void  RZ_CarGetRearSuspStabPar(const RezoCar* car, float& longitudinal, float& lateral);
int   RZ_CarGetIntegrationSteps(const RezoCar* car);
float RZ_CarGetGearRatio(const RezoCar* car, int index);    // 0 is reverse

// ---- Read-outs ----
int   RZ_CarIsRevCut(const RezoCar* car);
void  RZ_CarGetDynoGraphAtRPM(const RezoCar* car, float rpm, float& torque, float& wheelTorque, float& horsepower,
                              float& wheelHorsepower);
float RZ_WheelGetBestSlipAngle(const RezoWheel* wheel);     // degrees
float RZ_WheelGetBestSlipRatio(const RezoWheel* wheel);
bool  RZ_WheelGetMarkPatch(const RezoWheel* wheel, RZ_Vec3& left, RZ_Vec3& right, RZ_Vec3& center, RZ_Vec3& normal);  // where it rubs off
