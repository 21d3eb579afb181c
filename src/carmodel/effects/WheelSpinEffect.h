#pragma once
// For the wheels of cars with a fixed body.
#include "carmodel/CarMaterials.h"
#include "vehicle/WheelScripts.h"

// On a wheel: the faster it turns, the more a blurred "DiskCap" takes the place of its "DiskSpokes". The cap's picture has four
// quarters, each more blurred than the one before.
class WheelSpinEffect : public REZOWheelScript
{
public:
    struct Blur
    {
        int quarter = 0;                       // 0 to 2; it is blended with the next one
        float factor = 0, capAlpha = 0;
    };

    static Blur BlurAt(float degreesInAFrame); // at 30 frames a second

private:
    bool OnEnableHandler() override;
    void OnDisableHandler() override;
    void UpdateHandler(float dt) override;
    void ShowDisks(bool spokes, bool cap);

    Ref<MeshRenderer> m_diskSpokes, m_diskCap; // it can do without spokes of their own
    Fresh<std::optional<MaterialSetter>> m_materialSetter;
};
