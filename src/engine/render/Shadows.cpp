#include "engine/render/Shadows.h"
#include "engine/render/DrawList.h"

namespace
{
constexpr int mapSize = 1024;                      // pixels; on a processor 5,000 triangles in it cost under 2 ms
constexpr float reach = 120;                       // metres towards the sun and away from it

struct ShadowMap
{
    unsigned texture = 0, frame = 0, session = 0;
    Matrix4 fromWorld;
    float strength = 0;
};
ShadowMap map;

void MakeMap()
{
    glGenTextures(1, &map.texture);
    Graphics::BindTexture(ShadowUnit, map.texture);
    glTexImage2D(GL_TEXTURE_2D, 0, GL_DEPTH_COMPONENT16, mapSize, mapSize, 0, GL_DEPTH_COMPONENT, GL_UNSIGNED_SHORT, nullptr);
    glTexParameteri(GL_TEXTURE_2D, GL_TEXTURE_MIN_FILTER, GL_LINEAR);
    glTexParameteri(GL_TEXTURE_2D, GL_TEXTURE_MAG_FILTER, GL_LINEAR);
    glTexParameteri(GL_TEXTURE_2D, GL_TEXTURE_WRAP_S, GL_CLAMP_TO_EDGE);
    glTexParameteri(GL_TEXTURE_2D, GL_TEXTURE_WRAP_T, GL_CLAMP_TO_EDGE);
    glTexParameteri(GL_TEXTURE_2D, GL_TEXTURE_COMPARE_MODE, GL_COMPARE_REF_TO_TEXTURE);
    glTexParameteri(GL_TEXTURE_2D, GL_TEXTURE_COMPARE_FUNC, GL_LEQUAL);
    glGenFramebuffers(1, &map.frame);
    glBindFramebuffer(GL_FRAMEBUFFER, map.frame);
    glFramebufferTexture2D(GL_FRAMEBUFFER, GL_DEPTH_ATTACHMENT, GL_TEXTURE_2D, map.texture, 0);
    const GLenum none = GL_NONE;
    glDrawBuffers(1, &none);
    map.session = Graphics::Session();
}

// Moves in whole pixels of the map, or edges would crawl while the camera drives.
Vector3 MiddleOf(const Camera& camera, Quaternion fromSun, float size)
{
    const Vector3 forward = camera.transform().forward();
    const Vector3 wanted = camera.transform().position() + Normalize(Vector3(forward.x, 0, forward.z)) * size * 0.42f;
    const float pixel = size / mapSize;
    Vector3 seen = Inverse(fromSun) * wanted;
    seen.x = std::round(seen.x / pixel) * pixel;
    seen.y = std::round(seen.y / pixel) * pixel;
    return fromSun * seen;
}
}

void DrawShadows(const Camera& camera)
{
    const SceneLight& light = Light();
    map.strength = light.shadowLayers && Graphics::Session() ? light.shadowStrength : 0;
    SetGlobalKeyword("SHADOWS", map.strength > 0);
    if (map.strength <= 0)
        return;
    if (map.session != Graphics::Session())
        MakeMap();

    const float half = light.shadowSize / 2;
    const Quaternion fromSun = LookRotation(light.sunDirection);
    const Vector3 middle = MiddleOf(camera, fromSun, light.shadowSize);
    Matrix4 flip;
    flip[2][2] = -1;
    View view{.view = flip * InverseOf(Pose(middle, fromSun)), .position = middle, .forward = fromSun * Forward};
    view.projection[0][0] = view.projection[1][1] = 1 / half;
    view.projection[2][2] = -1 / reach;
    view.layers = light.shadowLayers;
    view.shadowCasters = true;
    static const std::string shader = "Shadow";
    view.shader = &shader;

    FrameValues frame;
    frame.viewProjection = view.projection * view.view;
    const Matrix4 toMap = Pose({0.5f, 0.5f, 0.5f}, {}, {0.5f, 0.5f, 0.5f});
    map.fromWorld = toMap * frame.viewProjection;

    static DrawList& list = *new DrawList;
    list.Collect(view);
    glBindFramebuffer(GL_FRAMEBUFFER, map.frame);
    glViewport(0, 0, mapSize, mapSize);
    Graphics::Set({});
    glClear(GL_DEPTH_BUFFER_BIT);
    Graphics::SetFrame(frame);
    list.DrawOpaque();
    Graphics::BindTexture(ShadowUnit, map.texture);
    glBindFramebuffer(GL_FRAMEBUFFER, 0);
}

Matrix4 ShadowMatrix()
{
    return map.fromWorld;
}

float ShadowStrength()
{
    return map.strength;
}
