#pragma once
// Rim, tyre, brake disc and caliper. Rims and brakes are modelled for the left side, with the axle along x.
#include "carmodel/parts/CarWheelModel.h"

struct WheelDeform;

class CarWheelPart : public ICarPart
{
public:
    explicit CarWheelPart(CarWheelModel& wheel) : ICarPart(&wheel.materials), m_wheel(wheel) {}

    void Instantiate(PartTemplate reference) override { m_reference = std::move(reference); }
    void Complete() override;                  // only now it is built: it is small, and nothing else hangs on it
    void Dispose() override;
    std::vector<MeshRenderer*> renderers() const override;
    void SetupDimensions();

protected:
    virtual SceneObject& Carrier() const = 0;
    virtual void Place(SceneObject& instance) = 0;
    virtual void Fit(SceneObject& instance, const WheelDimensions& dimensions) = 0;

    CarWheelModel& m_wheel;

private:
    PartTemplate m_reference;
    Ref<SceneObject> m_instance;
};

// Where its "spokes" stand decides how far it lies from the brakes. Its "cap" is not shown: it is how it looks when it spins.
class CarWheelRimPart : public CarWheelPart
{
public:
    using CarWheelPart::CarWheelPart;

    float offset() const { return m_scaledOffset; }    // metres
    const MeshRenderer* cap() const { return m_cap.get(); }

private:
    SceneObject& Carrier() const override { return m_wheel.spacer; }
    void Place(SceneObject& instance) override;
    void Fit(SceneObject& instance, const WheelDimensions& dimensions) override;

    float m_offset = 0, m_scaledOffset = 0;
    Ref<MeshRenderer> m_cap;
};

class CarWheelTirePart : public CarWheelPart
{
public:
    float blendAmount = 1;                     // 0 to 1: how much of the squashing is shown

    using CarWheelPart::CarWheelPart;

    void SetupTireDeformation(const WheelDeform* deform);      // null: it is in the air
    void Update() override;

private:
    SceneObject& Carrier() const override { return m_wheel.spacer; }
    void Place(SceneObject& instance) override;
    void Fit(SceneObject& instance, const WheelDimensions& dimensions) override;

    Ref<MeshRenderer> m_renderer;
    std::shared_ptr<const Mesh> m_referenceMesh;
    std::array<Vector4, 6> m_parameters{};     // CarTrim.glsl says what they are
};

class CarWheelBrakeRotorPart : public CarWheelPart
{
public:
    using CarWheelPart::CarWheelPart;

private:
    SceneObject& Carrier() const override { return m_wheel.hub; }
    void Place(SceneObject& instance) override;
    void Fit(SceneObject& instance, const WheelDimensions& dimensions) override;
};

// It stands where the disc does, but does not turn with it.
class CarWheelBrakeCaliperPart : public CarWheelBrakeRotorPart
{
public:
    using CarWheelBrakeRotorPart::CarWheelBrakeRotorPart;

private:
    SceneObject& Carrier() const override { return m_wheel.stubAxle; }
};

// From a tyre of the default size: its bead follows the rim, its tread the tyre's own width and radius.
std::shared_ptr<Mesh> CreateFittedTireMesh(const Mesh& reference, const WheelDimensions& dimensions, bool isRightTire = false);
