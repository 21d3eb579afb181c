/*
 * Reads settings and results straight out of the manager, cars and wheels, and changes a few
 * manager values. Most calls are independent of each other and keep nothing of their own. A null
 * object gives zero or false from the getters and makes the setters do nothing, so callers need
 * not test first.
 */
#include "rezo/spare/Rezo.h"
#include "rezo/RezoCar.h"

// ---- The whole simulation ----

void RZ_DestroyMaterial(RezoMaterial* material)
{
    // Nothing is freed here: wheels may still hold the pointer, and RezoWheel::Ground() reads the
    // flag through it.
    if (material)
        material->alive = false;
}

bool RZ_GetParamFloat(const RezoManager* manager, int id, float& value)
{
    // Valid ids run from 0 to RZ_PARAM_FLOAT_COUNT - 1.
    if (!manager || id < 0 || id >= RZ_PARAM_FLOAT_COUNT)
        return false;
    value = manager->floats[id];
    return true;
}

bool RZ_IsDriftMode(const RezoManager* manager) { return manager && manager->driftMode; }

void RZ_SetDriftMode(RezoManager* manager, bool on)
{
    if (manager)
        manager->driftMode = on;
}

int RZ_GetJointIterationCount(const RezoManager* manager) { return manager ? manager->jointIterations : 0; }

void RZ_SetJointIterationCount(RezoManager* manager, int count)
{
    if (manager)
        manager->jointIterations = count;
}

int RZ_GetMaxNumberOfGears() { return maxGears; }
int RZ_GetMaxNumberOfTorqueCurveSamples() { return RezoEngine::maxSamples; }
int RZ_GetMaxNumberOfClutchCurveSamples() { return maxClutchSamples; }

// ---- What a car was told ----

#define RZ_DEFINE_AXLE_GETTERS(Axle, index) \
    int   RZ_CarGet##Axle##TyreType(const RezoCar* car) { return car ? car->axles[index].tyreType : 0; }                   \
    float RZ_CarGet##Axle##TyreWidth(const RezoCar* car) { return car ? car->axles[index].tyreWidth : 0; }                 \
    float RZ_CarGet##Axle##TyreProfile(const RezoCar* car) { return car ? car->axles[index].tyreProfile : 0; }             \
    float RZ_CarGet##Axle##StabSpringCoef(const RezoCar* car) { return car ? car->axles[index].stabilizer : 0; }           \
    int   RZ_CarGet##Axle##SuspensionType(const RezoCar* car) { return car ? car->axles[index].suspensionType : 0; }

// Writes five getters for each axle in the list. The header declares them from the same list, so a
// new getter has to go into both macros.
RZ_AXLES(RZ_DEFINE_AXLE_GETTERS)

static void GetStab(const RezoCar* car, int axle, float& longitudinal, float& lateral)
{
    // Axle 0 is the front one and 1 the rear one, as the two callers below pass it.
    longitudinal = car ? car->axles[axle].longStab : 0;
    lateral = car ? car->axles[axle].latStab : 0;
}

void RZ_CarGetFrontSuspStabPar(const RezoCar* car, float& longitudinal, float& lateral) { GetStab(car, 0, longitudinal, lateral); }
void RZ_CarGetRearSuspStabPar(const RezoCar* car, float& longitudinal, float& lateral) { GetStab(car, 1, longitudinal, lateral); }

int RZ_CarGetIntegrationSteps(const RezoCar* car) { return car ? car->integrationSteps : 0; }

float RZ_CarGetGearRatio(const RezoCar* car, int index)
{
    // The last index is maxGears itself, because reverse takes place 0 and the forward gears start
    // at 1.
    return car && index >= 0 && index <= maxGears ? car->gearRatios[index] : 0;
}

// ---- Read-outs ----

int  RZ_CarIsRevCut(const RezoCar* car) { return car && car->revCut; }

void RZ_CarGetDynoGraphAtRPM(const RezoCar* car, float rpm, float& torque, float& wheelTorque, float& horsepower,
                             float& wheelHorsepower)
{
    // The other three values follow from this torque, so without a car all four are 0.
    torque = car ? car->engine.FullTorque(rpm) : 0;
    wheelTorque = car ? torque * DrivelineEfficiency(*car) : 0;
    // Power is torque times angular speed: 300 N·m at 6000 rpm, about 628 rad/s, make about 188 kW
    // before the change to horsepower.
    horsepower = torque * rpm / rpmPerRadian / wattsPerHorsepower;
    wheelHorsepower = wheelTorque * rpm / rpmPerRadian / wattsPerHorsepower;
}

float RZ_WheelGetBestSlipAngle(const RezoWheel* wheel)
{
    // Two slots share an axle: 0 and 1 give axle 0, 2 and 3 give axle 1. The stored angle is in
    // radians.
    return wheel ? wheel->car->axles[wheel->slot / 2].bestSlipAngle / degree : 0;
}

float RZ_WheelGetBestSlipRatio(const RezoWheel* wheel)
{
    // One constant serves every wheel; the pointer is only tested for null.
    return wheel ? bestSlipRatio : 0;
}

bool RZ_WheelGetMarkPatch(const RezoWheel* wheel, RZ_Vec3& left, RZ_Vec3& right, RZ_Vec3& center, RZ_Vec3& normal)
{
    // The same patch as RZ_WheelGetPatch, with the same zeroed outputs when there is none.
    return RZ_WheelGetPatch(wheel, left, right, center, normal);
}
