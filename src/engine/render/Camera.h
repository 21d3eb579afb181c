#pragma once
#include "engine/Signal.h"
#include "engine/render/Material.h"
#include <functional>

enum class ClearMode : uint8_t { Sky, Color, Depth, Nothing };
enum class TransparencySortMode : uint8_t { Default, Perspective, Orthographic };   // Perspective: by distance, not by depth
enum class Drawn : uint8_t { All, ShadowCasters, ShadowReceivers };

// Sees the scene from its object's place, looking forward. Cameras draw in the order of their depth.
class Camera : public Component
{
public:
    float fieldOfView = 60;                                 // degrees, vertical
    float nearPlane = 0.3f, farPlane = 1000;
    float orthographicSize = 0;                             // half the height in metres; 0: perspective
    float depth = 0;
    ClearMode clearMode = ClearMode::Sky;
    Color clearColor{0, 0, 0, 1};
    uint32_t layers = 0xFFFFFFFF;
    std::array<float, 32> layerDistance{};                  // beyond it a layer is not drawn; 0: the far plane
    std::shared_ptr<RenderTexture> target;                  // null: the screen
    Rect part{0, 0, 1, 1};                                  // of the picture, which it draws over what earlier cameras drew there
    std::optional<Matrix4> projection;                      // in place of the one that the lens gives; it may mirror
    TransparencySortMode transparencySortMode = TransparencySortMode::Default;
    float detail = 0;                                       // in place of LodGroup::detail; 0: that one
    Ref<SceneObject> subject;                               // it sees only this object and those below it; null: all

    Vector2 PartSize() const;                               // pixels
    float Aspect() const;                                   // width / height of its part, unless set
    void SetAspect(float aspect) { m_aspect = aspect; }     // 0: by the target again
    Matrix4 ViewMatrix() const;                             // camera space looks along minus z
    Matrix4 ProjectionMatrix() const;
    Vector3 WorldToViewport(Vector3 world) const;           // 0..1 from the lower left; z: distance along the view
    Vector3 ViewportToWorld(Vector3 viewport) const;
    Vector3 velocity() const { return m_velocity; }

    void Render();                                          // now, also while disabled

    // Draws everything whose material has the tag with that shader: once, or from now on. Every material has the empty tag.
    void RenderWith(const std::string& shader, const std::string& tag, Drawn drawn = Drawn::All);
    void SetReplacementShader(std::string shader, std::string tag);        // no shader: each its own again

    static Camera* Main();                                  // the first enabled one that draws to the whole screen

    // After opaque things, before transparent ones. Here is the place to draw, not to change renderers or materials.
    std::vector<std::function<void(Camera&)>> afterOpaque;

    static Signal<Camera&> beforeCull, beforeRender, afterRender;   // for every camera

    void OnEnable() override;
    void OnDisable() override;

private:
    friend struct CameraOrder;
    friend void ShiftDrawnWorld(Vector3 offset);
    void MeasureVelocity();

    std::string m_replacementShader, m_replacementTag;
    float m_aspect = 0;
    Vector3 m_velocity, m_lastPosition;
    Fresh<bool> m_wasMeasured;
};
