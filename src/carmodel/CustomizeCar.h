#pragma once
// What makes a player's car his own.
#include "engine/Object.h"

struct CarColorMetaVask;
struct VisualFlashingLightData;
struct VisualVinylData;
struct WheelRimMeta;

class CustomizeCar : public Component
{
public:
    Ref<SceneObject> driverRoot;               // without one the driver sits at the car's origin

    void SetCarColor(const CarColorMetaVask* paint);               // null changes nothing
    void SetCarColor(const Color& color);
    void AttachDriver(SceneObject& driver);

    // A fixed body keeps the rims and the marks that were drawn for it.
    void SetWheelCaps(const WheelRimMeta&) {}
    void SetVinyl(const VisualVinylData&) {}
    void SetFlashingLight(const VisualFlashingLightData&) {}
};

// Gives the car in the garage the colour that a profile from the server has for it.
class CarSyncRepainter : public Component
{
public:
    void Start() override;

private:
    static void Repaint();

    Subscription m_profileApplied;
};
