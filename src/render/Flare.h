#pragma once
// The glow around a lamp. A file in content/Flares names a material and lists one or more glows, which become one mesh:
//
//     {"material": "Materials/Flare", "flares": [{"color": [1, 0.8, 0.5], "nearSize": 0.6, "farSize": 4}]}
#include "engine/Resources.h"
#include "engine/render/MeshRenderer.h"

struct SingleFlareData
{
    Color color;
    bool isHqFlare = false;                        // with rays
    float boundsSize = 3;                          // metres that it may reach, for culling
    float zOffset = -0.1f;                         // metres; below 0 it stands before its lamp
    float distance = 200;                          // metres from the camera at which it is far
    float nearBrightness = 1, farBrightness = 0;
    float nearSize = 0.1f, farSize = 5;            // metres from its middle to its edge
    Vector2 offset;                                // metres to the right of its object, and above
    float angle = 0;                               // degrees
    bool directional = false;                      // it shines only to where its object looks,
    float directionalFadeOffset = 0;               // from this cosine on
    bool anamorphic = false;                       // a flat streak
    bool xAxisSymmetry = false;                    // once more on the other side: a pair of lamps
};

struct CompoundFlareData
{
    std::shared_ptr<const Material> material;
    std::vector<SingleFlareData> flares;
};

struct FlareData
{
    std::shared_ptr<const Material> material;
    std::shared_ptr<const Mesh> mesh;

    explicit FlareData(const CompoundFlareData& recipe);
};
template<> std::shared_ptr<const FlareData> LoadResource<FlareData>(std::string_view path);

// Gets its renderer in its first frame, if it has a flare by then.
class Flare : public Component
{
public:
    void SetFlareData(std::shared_ptr<const FlareData> data);

    void Start() override;
    void OnEnable() override;
    void OnDisable() override;
    void OnDestroy() override;

private:
    DESCRIBED;
    std::shared_ptr<const FlareData> m_flareData;
    Ref<MeshRenderer> m_meshRenderer;
    bool m_isOff = false;
};
