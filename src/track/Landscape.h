#pragma once
#include "engine/Object.h"
#include "foundation/Range.h"

enum class HorizonShape : int { Mesas, Hills, Peaks };

struct HorizonLayer                            // what stands far away, one row before the other
{
    HorizonShape shape = HorizonShape::Hills;
    int count = 12;                            // around the whole horizon
    RangeF width{8, 20}, height{1, 3};         // degrees
    Color foot, top;                           // with the haze that lies before them
    Color snow{0, 0, 0, 0};                    // on peaks, where its alpha is 1
};

// What is too far away to come nearer. It covers what the sky would, so the world has no edge.
class Landscape : public Component
{
public:
    Color ground{0.6f, 0.5f, 0.36f};           // below the horizon, where the made ground ends
    std::vector<HorizonLayer> layers;          // the nearest one first
    int seed = 1;

    void OnEnable() override;
};
