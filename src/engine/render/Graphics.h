#pragma once
// What the picture as a whole needs: the light of the scene, drawing at once, and the frame itself.
#include "engine/render/Camera.h"
#include "engine/render/Mesh.h"

enum class FogMode : uint8_t { None, Linear, Exponential };

struct SceneLight
{
    Vector3 sunDirection{-0.4f, -0.7f, 0.5f};               // from the sun
    Color sun{1.2f, 1.04f, 0.8f};                           // above 1 where it should outshine the sky
    Color sky{0.42f, 0.49f, 0.6f}, ground{0.34f, 0.29f, 0.24f};   // light from above and below
    FogMode fogMode = FogMode::Linear;
    Color fog{0.86f, 0.85f, 0.83f};                         // best the colour of the horizon
    float fogStart = 100, fogEnd = 1000, fogDensity = 0.002f;
    Color skyTop{0.25f, 0.46f, 0.76f}, skyHorizon{0.86f, 0.85f, 0.83f};
    std::shared_ptr<const Texture> reflection;              // of the surroundings, see DrawSurroundings; null: the plain sky

    // Near things throw real shadows: the renderers of these layers, each in its coarsest level of detail.
    uint32_t shadowLayers = 0;                              // 0: none, and no cost
    float shadowSize = 45;                                  // metres before the main camera that one shadow map covers
    int shadowPixels = 512;                                 // across that map
    float shadowStrength = 0.65f;
    float lowestShadowSun = 0;                              // degrees; a lower sun throws its shadows as if it stood there

    std::shared_ptr<const Mesh> skyMesh;                    // null: a ball around the camera
    std::shared_ptr<const Material> skyMaterial;            // null: the shader "Sky"
};
SceneLight& Light();

// Paints what stands around a place as a panorama that shiny things mirror. Draws the scene four times: not for every frame.
void DrawSurroundings(RenderTexture& panorama, Vector3 place, uint32_t layers = 0xFFFFFFFF);

// Draw now, into the target or, when null, onto the screen.
void DrawMesh(const Mesh& mesh, const Matrix4& place, Material& material, int subMesh = 0, const Camera* camera = nullptr, RenderTexture* target = nullptr);
void DrawMesh(const Mesh& mesh, const Material& material, const ShaderValues& values, RenderTexture& target);   // values: for this draw only
void CopyPicture(const Texture& from, RenderTexture* to, Material* through = nullptr);                        // full screen

// The interface hands its picture over as triangles in pixels, from the lower left, in drawing order.
struct UiVertex
{
    Vector2 position;
    Vector2 uv;
    Color32 color;
};

enum class UiShading : uint8_t { Picture, Glyph, Grey, Custom };   // Glyph: the texture's red is coverage

struct UiBatch
{
    const Texture* texture = nullptr;                        // null: plain colour
    UiShading shading = UiShading::Picture;
    Material* material = nullptr;                            // for Custom
    Rect clip;                                               // pixels; nothing outside it is drawn
    const Texture* mask = nullptr;                           // its alpha multiplies, laid over maskRect
    Rect maskRect;
    uint32_t firstIndex = 0, indexCount = 0;
};
void DrawUi(std::span<const UiVertex> vertices, std::span<const uint32_t> indices, std::span<const UiBatch> batches, RenderTexture* target = nullptr);

// The frame

enum class GraphicsBackend : uint8_t { OpenGL, None };       // None: nothing is drawn, everything else works

struct FrameStatistics
{
    int draws = 0, triangles = 0, instances = 0, culled = 0;
};

void StartGraphics(GraphicsBackend backend);                 // the window's context is current by then
void StopGraphics();
GraphicsBackend GetGraphicsBackend();
bool IsLowestGraphicsTier();                                 // an old or a very small card, or none
void SetTextureLimit(int halvings);                          // textures with mipmaps leave out that many of their largest
void SetAnisotropy(int samples);                             // and stay sharp at flat angles, where the card can; 1: off
void ShiftDrawnWorld(Vector3 offset);                        // all objects have moved so: particles follow, and no camera speeds

void BeginCameras();                                         // a new frame, and the cameras that have a target
void RenderScreenCameras(RenderTexture* inPlaceOfScreen);    // near shadows, then the other cameras; null: onto the screen
void RenderCameras();                                        // both
const FrameStatistics& LastFrame();
Picture ReadScreen();                                        // waits for the picture

// Runs after each draw: a first one takes long where the driver compiles its shader. It may show an interface meanwhile, if that
// also covers the picture that is being drawn.
inline void (*afterDraw)() = nullptr;
