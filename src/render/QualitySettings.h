#pragma once
// What one quality level asks of the picture: content/QualityDatabase.json. Each part of the picture reads its own record.

enum class AntiAliasing : int { None = 1, MSAA2X = 2, MSAA4X = 4, MSAA8X = 8 };    // samples a pixel
enum class DepthMode : int { None = 0, Depth = 16, DepthStencil = 24 };            // bits

struct MainRenderSettings
{
    int resolutionScale = 100;                     // percent of the window's width and height
    AntiAliasing antiAliasing = AntiAliasing::None;
    DepthMode depthMode = DepthMode::Depth;

    bool operator==(const MainRenderSettings&) const = default;
};

struct CarDynamicShadowSettings
{
    bool enabled = true;
    int textureSize = 256;                         // pixels across the map that all near cars share
};

struct SunLensFlareSettings
{
    bool enabled = true;
};

struct VignetteSettings
{
    bool enabled = true;
};

enum class ReflectionsUpdateMode : int { OnlyOnce, HalfUpdate, FullUpdate };

struct RealtimeReflectionsSettings
{
    int textureSize = 256;                         // 0: only the sky is mirrored
    ReflectionsUpdateMode updateMode = ReflectionsUpdateMode::FullUpdate;
    float farClipPlaneScale = 1;
};

struct ShadowmapSystemSettings
{
    bool enabled = true, useBlur = true;
    int depthMapSize = 1024;
    float depthBias = 0.0055f;
    int shadowMapSize = 512, globalShadowMapSize = 256;
    float bakingDistance = 400;                    // metres
};

struct CameraLayerCullDistancesSettings
{
    float farClipPlaneScale = 1;
};

struct ImposterSystemSettings
{
    bool enabled = true;
    float minViewDistance = 500;                   // metres
    float thresholdAngle = 5;                      // degrees
    int textureWidth = 512, textureHeight = 64;
};

struct QualitySettings
{
    int textureSize = 0;                           // how often textures are halved
    int vSyncCount = 0;                            // refreshes of the screen for a picture; 0: it does not wait
    float lodBias = 2;                             // 2: things and their details are seen twice as far as with 1
    int shaderQuality = 0;                         // 1: asphalt streams, shines and stays sharp far away; 2: sharper still
    MainRenderSettings mainRender;
    SunLensFlareSettings sunLensFlare;
    VignetteSettings vignette;
    RealtimeReflectionsSettings realtimeReflections;
    ShadowmapSystemSettings shadowmapBakery;
    CarDynamicShadowSettings carDynamicShadow;
    CameraLayerCullDistancesSettings cameraLayerCullingSettings;
    ImposterSystemSettings imposterSettings;
    bool nitroBlur = false;                        // of the picture's edges; only where the scene has an image
};
