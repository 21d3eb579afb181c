#include "engine/render/Shadows.h"
#include "engine/render/DrawList.h"

namespace
{
struct Shadows
{
    std::shared_ptr<RenderTexture> map;
    Matrix4 toMap;                                 // from the world, 0 to 1
    float depth = 1;                               // metres
    float strength = 0;                            // 0: there are none now
};
Shadows& shadows = *new Shadows;                   // never destroyed: it holds a texture
Shadows& otherShadows = *new Shadows;

void SwapShadows()
{
    std::swap(shadows, otherShadows);
    ShaderGlobals().SetTexture("_NearShadows", shadows.map);
}

Quaternion ShadowsFall(const SceneLight& light)
{
    const Vector3 way = Normalize(light.sunDirection);
    if (-way.y >= std::sin(light.lowestShadowSun * DegToRad))
        return LookRotation(way);
    return Euler(light.lowestShadowSun, std::atan2(way.x, way.z) * RadToDeg, 0);
}

// Moves in whole pixels of the map, or edges would crawl while the camera drives.
Vector3 MiddleOf(const Camera& camera, Quaternion fromSun, float size)
{
    const Vector3 forward = camera.transform().forward();
    const Vector3 wanted = camera.transform().position() + Normalize(Vector3(forward.x, 0, forward.z)) * size * 0.3f;
    const float pixel = size / float(shadows.map->width());
    Vector3 seen = Inverse(fromSun) * wanted;
    seen.x = std::round(seen.x / pixel) * pixel;
    seen.y = std::round(seen.y / pixel) * pixel;
    return fromSun * seen;
}

void Draw(const View& view)
{
    static const DrawState clearing;
    static DrawList& list = *new DrawList;
    list.Collect(view);
    FrameValues frame;
    frame.viewProjection = view.projection * view.view;
    frame.screen = Vector4(Graphics::SizeOf(shadows.map.get()), 0, 0);
    const DrawingInto drawing(shadows.map.get());
    Graphics::Set(clearing);
    Graphics::SetFrame(frame);
    glClearColor(0, 0, 0, 0);
    glClear(GL_COLOR_BUFFER_BIT | GL_DEPTH_BUFFER_BIT);
    glEnable(GL_SCISSOR_TEST);                     // the border stays empty: it stands for all that lies outside
    glScissor(1, 1, shadows.map->width() - 2, shadows.map->height() - 2);
    list.DrawOpaque();
    glDisable(GL_SCISSOR_TEST);
}
}

void DrawShadows(const Camera& camera)
{
    const SceneLight& light = Light();
    shadows.strength = light.shadowLayers && Graphics::Session() ? light.shadowStrength : 0;
    SetGlobalKeyword("SHADOWS", shadows.strength > 0);
    if (shadows.strength <= 0)
        return;
    const int mapSize = std::clamp(light.shadowPixels, 16, 2048);
    if (!shadows.map || !shadows.map->handle() || shadows.map->width() != mapSize)
    {
        // One sample a pixel: to resolve more, llvmpipe waits for all that it still has to paint.
        shadows.map = std::make_shared<RenderTexture>(mapSize, mapSize, TextureOptions{}, 16);
        ShaderGlobals().SetTexture("_NearShadows", shadows.map);
    }
    const Quaternion fromSun = ShadowsFall(light);
    const Vector3 middle = MiddleOf(camera, fromSun, light.shadowSize);
    Matrix4 flip;
    flip[2][2] = -1;
    View view{.view = flip * InverseOf(Pose(middle, fromSun)), .position = middle, .forward = fromSun * Forward};
    shadows.depth = light.shadowSize * 2;
    view.projection[0][0] = view.projection[1][1] = 2 / light.shadowSize;
    view.projection[2][2] = -2 / shadows.depth;
    view.layers = light.shadowLayers;
    view.drawn = Drawn::ShadowCasters;
    view.coarsest = true;
    static const std::string shader = "Shadow";
    view.shader = &shader;
    shadows.toMap = Pose({0.5f, 0.5f, 0.5f}, {}, {0.5f, 0.5f, 0.5f}) * view.projection * view.view;
    Draw(view);
}

ShadowsAround::ShadowsAround(const Camera& camera)
{
    SwapShadows();
    DrawShadows(camera);
}

ShadowsAround::~ShadowsAround()
{
    SwapShadows();
}

void ForgetShadows()
{
    shadows.strength = 0;
}

void SetShadows(FrameValues& values)
{
    values.shadowMatrix = shadows.toMap;
    constexpr float begin = 0.4f, full = 0.25f;    // metres: a car must not darken itself
    values.shadowRange = {shadows.depth / full, begin / shadows.depth, 0, 0};
    values.screen.w = shadows.strength;
}
