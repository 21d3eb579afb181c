#pragma once
// What is seen on the asphalt.
#include "core/Layers.h"
#include "engine/Object.h"
#include <array>

// Beside a camera: tells the road's shader how fast it flies forward, so that the asphalt streams.
class RoadBlur : public Component
{
public:
    void LateUpdate() override;

private:
    static constexpr size_t HistoryLength = 15;    // frames
    std::array<float, HistoryLength> m_history{};
    size_t m_historyLastIndex = 0;
};

// Keeps a card, the spot that a lamp throws, on the ground. It stays at the place beside the lamp where it was put.
class ProjectingLightQuad : public Component
{
public:
    Ref<SceneObject> lightQuad;
    int raycastMask = int(MaskOf(LayerRoad));
    float raycastMaxDistance = 20;                 // metres, from 10 m above the card
    bool projectOnlyOnStart = false;

    void Project();

    void Start() override;
    void Update() override { Project(); }

private:
    Vector3 m_offset;                              // from where the ray sets out to the lamp, in the lamp's axes
};
