#pragma once
// The eight wheel slots of a car, and what can be asked of one wheel.
#include "engine/Object.h"
#include "vehicle/RezoVectors.h"

class Car;

enum class SurfaceType { Asphalt, Grass, Sand, Earth, Snow, Ice };

struct WheelIndex   // left wheels are even, the first two steer
{
    enum : int { None = -1, FrontLeft, FrontRight, RearLeft, RearRight, Rear1Left, Rear1Right, Rear2Left, Rear2Right, Count };

    static constexpr bool IsLeft(int index) { return index % 2 == 0; }
    static constexpr bool IsFront(int index) { return index < 2; }
};

// A kind of ground, as the wheel on it reports it. Copies like a number.
class NativeMaterial
{
public:
    explicit NativeMaterial(const RezoMaterial* native = nullptr) : m_native(native) {}

    bool isValid() const { return m_native != nullptr; }
    SurfaceType surfaceType() const { return SurfaceType(RZ_MaterialGetType(m_native)); }
    float bumps() const { return RZ_MaterialGetBumpMax(m_native) - RZ_MaterialGetBumpMin(m_native); }      // metres

    // Spare
    float friction() const { return RZ_MaterialGetFrictionMultiplier(m_native); }
    float rollFriction() const { return RZ_MaterialGetWheelRollFric(m_native); }

private:
    const RezoMaterial* m_native;
};

struct WheelPatch      // where the tyre touches the ground, world
{
    Vector3 left, right, center, normal;
};

struct WheelDeform     // how the ground squashes the tyre, in the axes of the turning wheel
{
    Vector3 patchCenter, lateral, longitudinal;
    Vector3 groundNormal;
    float   groundDistance = 0;      // normal · point + distance = 0 on the ground
};

// Copies like a number and lives as long as its car. One without a car answers 0 to everything.
class Wheel
{
public:
    explicit Wheel(RezoWheel* native = nullptr) : m_native(native) {}

    bool isValid() const { return m_native != nullptr; }
    bool enabled() const { return RZ_WheelIsEnabled(m_native); }
    void SetEnabled(bool enabled) const { RZ_WheelSetEnable(m_native, enabled); }

    // The set-up: springCoef() and SetSpringCoef(value), and so on for each row of the table in rezo/Rezo.h.
#define WHEEL_SETTING(type, Name, name, initial)              \
    type name() const { return RZ_WheelGet##Name(m_native); } \
    void Set##Name(type value) const { RZ_WheelSet##Name(m_native, value); }
    RZ_WHEEL_PROPERTIES(WHEEL_SETTING)
#undef WHEEL_SETTING

    Vector3 topPos() const;                                                   // the wheel's centre at full bump, car's axes
    void SetTopPos(Vector3 position) const { RZ_WheelSetTopPos(m_native, ToRezo(position)); }
    float width() const { return RZ_WheelGetWidth(m_native); }                // metres

    // The last step
    float w() const { return RZ_WheelGetW(m_native); }                        // rad/s
    float w0() const { return RZ_WheelGetW0(m_native); }                      // rad/s if it rolled without slip
    float sa() const { return RZ_WheelGetSA(m_native); }                      // slip angle, degrees
    float sr() const { return RZ_WheelGetSR(m_native); }                      // slip ratio: -1 is locked
    float saVol() const { return RZ_WheelGetSAVol(m_native); }                // slip over that of best grip
    float srVol() const { return RZ_WheelGetSRVol(m_native); }
    Vector3 longForce() const;                                                // N, of the ground on the wheel, world
    Vector3 latForce() const;
    Vector3 vertForce() const;
    Vector3 smokeVelocity() const;                                            // of the tread over the ground, world
    float GetSkidVolume() const { return RZ_WheelGetSkidVolume(m_native); }   // 0 to 1
    bool  GetSmoke() const { return RZ_WheelGetSmoke(m_native); }

    // The ground under it; nothing while in the air
    bool HasPatch() const { return RZ_WheelHasPatch(m_native); }
    std::optional<WheelPatch> GetPatch() const;
    std::optional<WheelDeform> GetDeform() const;
    std::optional<int> GetUserData() const;                                   // number of the ground's surface template
    SurfaceType surfaceType() const { return SurfaceType(RZ_WheelGetSurfaceType(m_native)); }
    NativeMaterial patchMaterial() const { return NativeMaterial(RZ_WheelGetPatchMaterial(m_native)); }

    RezoWheel* GetNative() const { return m_native; }

    // Spare (spare/Wheel.cpp)
    std::optional<WheelPatch> GetMarkPatch() const { return GetPatch(); }     // tyres rub off where they touch, in all modes
    float bestSlipAngle() const;                                              // degrees
    float bestSlipRatio() const;
    float alignMom() const { return RZ_WheelGetAlignMom(m_native); }          // Nm

private:
    RezoWheel* m_native;
};

// On a wheel's object: tells the scripts below it whose wheel they serve. They find it with GetInParents.
class WheelAccessor : public Component
{
public:
    Ref<Car> car;
    int wheelIndex = WheelIndex::None;

    void Init(Car* owner, int index);
    Wheel wheel() const;                             // of no car while unbound

    // Spare (spare/Wheel.cpp)
    SceneObject* wheelObject() const;                // null while unbound
    bool isFront() const { return WheelIndex::IsFront(wheelIndex); }
    bool isLeft() const { return WheelIndex::IsLeft(wheelIndex); }
};
