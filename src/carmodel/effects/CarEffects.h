#pragma once
// What brings a car in a race to life: smoke, flames, flares and flashing lights. All three want a car that still sleeps and has
// its looks.
#include "vehicle/Surfaces.h"

struct CarShape;

struct WheelsParticlesData : REZOWheelsParticlesData
{
    SurfaceType surfaceType = SurfaceType::Asphalt;
};

// content/Prefabs/Cars/Effects/Resources.json
struct CarEffectResources
{
    std::shared_ptr<const SceneObject> exhaustFlame, exhaustSmoke, blobShadowPrefab;
    std::vector<WheelsParticlesData> wheelsParticlesData;          // for grounds that have none of their own

    static std::shared_ptr<const CarEffectResources> Load();       // null when the file is missing
    const std::vector<WheelsParticlesData>& GetWheelsParticlesData() const { return wheelsParticlesData; }
};

std::vector<Vector3> ExhaustsOf(const SceneObject& car, const CarShape& shape);    // where flames leave the pipes that are fitted
void AddRacerEffects(SceneObject& car, const CarShape& shape);     // the player and rivals
void AddPoliceEffects(SceneObject& car, const CarShape& shape);
void AddGhostEffects(SceneObject& car);

void SetCarsUnseen(bool unseen);               // those made from now on get no effects: for runs that nobody watches
bool AreCarsUnseen();
