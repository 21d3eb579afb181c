#pragma once
// Services that are placed in a scene instead of being made at start-up.
#include "engine/Scene.h"

// Its object survives scene loads.
class KeepAlive : public Component
{
    void Awake() override { KeepAcrossLoads(object()); }
};

// Copies a list of templates below itself when it wakes.
class ObjectLoader : public Component
{
public:
    std::vector<std::shared_ptr<const SceneObject>> prefabs;

private:
    void Awake() override;
};
