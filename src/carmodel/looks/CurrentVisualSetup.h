#pragma once
#include "data/records/BaseVisual.h"

struct CarVisualSettings;
struct VisualSettings;

struct WheelTiresInfo
{
    WheelAxles axles = WheelAxles::Front;
    int id = 0;

    bool operator==(const WheelTiresInfo&) const = default;
};

// What one car wears: the player's, or the one of a recorded run. It has one rim for all four wheels.
struct CurrentVisualSetup : BaseVisual
{
    std::vector<WheelTiresInfo> wheelTires;

    int GetTire(WheelAxles axle) const;                // -1: none
    void Load(const CarVisualSettings& source);        // the look that stands beside its set-up; the vinyls stay

    // Spare: spare/CarLooks.cpp
    void SetTire(WheelAxles axle, int tireId);         // -1 changes nothing, and an axle without a tyre gets none
    void UpdateAllTires(int tireId);
    bool SameTires(const CurrentVisualSetup& other) const;         // false without any
    void ResetParts(const CarVisualSettings& stock);   // the kit stays
    void Load(const VisualSettings& source);           // without its paints and its rear rim
};
