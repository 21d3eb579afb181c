#pragma once
#include "engine/Object.h"
#include "engine/Signal.h"
#include "foundation/Range.h"

class Camera;

enum class HorizonShape : int { Mesas, Hills, Peaks, Firs, Houses, Towers, Monoliths, Blocks, Skyscrapers };

struct HorizonLayer                            // what stands far away, one row before the other
{
    HorizonShape shape = HorizonShape::Hills;
    int count = 12;
    RangeF heading{-180, 180};                 // degrees, as all sizes here; a road sets off towards 0
    RangeF width{8, 20}, height{1, 3};
    Color foot, top;
    std::optional<Color> snow, windows;        // these are lit
    float haze = 0.4f;                         // 0 to 1; there is more of it at the foot
};

enum class CloudShape : int { Heaps, Veils };

struct CloudLayer
{
    CloudShape shape = CloudShape::Heaps;
    int count = 10;
    RangeF width{10, 20}, height{6, 20};       // degrees; the height is that above the horizon
    Color lit, shade;
};

// What is too far away to come nearer: land and clouds. It covers what the sky would, so the world has no edge.
class Landscape : public Component
{
public:
    Color ground{0.6f, 0.5f, 0.36f};           // below the horizon, where the made ground ends
    std::vector<HorizonLayer> layers;          // the nearest one first
    std::vector<CloudLayer> clouds;            // the furthest one first
    int seed = 1;
    Color color;                               // tints the land
    Color fogColor{1, 1, 1, 0};                // of the air before it, by its alpha in place of the sky's
    std::vector<std::string> tags{"MainCamera"};   // of the cameras that see it; one without a tag has this one or "Untagged"

    void OnEnable() override;
    void OnDisable() override;

private:
    bool Serves(const Camera& camera) const;

    Ref<SceneObject> m_shown;                  // goes with each camera that sees the sky
    Subscription m_beforeRender;
};
