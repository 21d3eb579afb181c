/*
 * Draws the scene straight to the screen or into an image, and leaves drawing out while a picture
 * that stands still can be shown again. The frame loop calls DrawScene and then ShowScene; the two
 * share the image and the frozen flag in one State. Signals of all cameras are narrowed to the
 * scene camera for effects, which draw into sceneTarget(). Changed quality settings drop the
 * image, and a screenshot borrows the scene camera for one extra render.
 */
#include "render/MainRender.h"
#include "engine/Time.h"
#include "engine/device/Window.h"
#include "engine/render/Graphics.h"
#include "render/QualityManager.h"

Signal<> MainRender::onSceneCameraPreCull, MainRender::onSceneCameraPreRender, MainRender::onSceneCameraPostRender;
Signal<> MainRender::onSceneShown;

namespace
{
struct State
{
    MainRenderSettings settings;
    std::shared_ptr<ScreenImage> image, toShow;    // the second only between drawing and showing
    // Once this camera is gone, DrawScene ends the pause.
    Ref<Camera> paused;
    Ref<Camera> photographer;                      // the scene camera, while a screenshot borrows it
    bool isFrozen = false;                         // the image shows the scene that stands still
    Matrix4 view;                                  // from where it was last seen
    bool dontDrawPausedImage = false;
    Subscription beforeCull, beforeRender, afterRender;
};
State& state = *new State;                         // never destroyed: it holds a texture

// The scene camera is looked up at each signal, not when subscribing, so a new main camera or a
// screenshot's camera counts at once.
Subscription PassOn(Signal<Camera&>& ofAnyCamera, Signal<>& ofSceneCamera)
{
    return ofAnyCamera.Subscribe([to = &ofSceneCamera](Camera& camera)
    {
        if (&camera == MainRender::sceneCamera())
            to->Raise();
    });
}

void ChangeSettings(const MainRenderSettings& settings)
{
    // Settings that are equal keep the image. Otherwise FitImage makes another in the next
    // DrawScene, while toShow keeps one already drawn alive until it is shown.
    if (std::exchange(state.settings, settings) != settings)
        state.image = nullptr;
}

bool IsDrawnIntoImage()
{
    const MainRenderSettings& settings = state.settings;
    return settings.resolutionScale != 100 || settings.antiAliasing != AntiAliasing::None || MainRender::imageReaders > 0;
}

// A camera that swings to rest goes on moving for minutes, by less than anybody sees.
bool HasMoved(const Matrix4& before, const Matrix4& now)
{
    // Applied to each number of the combined matrix, between one DrawScene and the next.
    constexpr float unseen = 1e-5f;
    for (int i = 0; i < 4; ++i)
        if (glm::any(glm::greaterThan(glm::abs(now[i] - before[i]), glm::vec4(unseen))))
            return true;
    return false;
}

// Makes the image anew when the window or the settings have changed.
void FitImage()
{
    const MainRenderSettings& settings = state.settings;
    // A moving scene that goes straight to the screen needs no image, so its memory is given back.
    if (!MainRender::StandsStill() && !IsDrawnIntoImage())
    {
        state.image = nullptr;
        return;
    }
    // Multiplied before dividing, to stay in whole numbers: 1080 at 75 percent gives 810. A window
    // of size 0 still gets one pixel.
    const auto scaled = [&](float pixels) { return std::clamp(int(pixels) * settings.resolutionScale / 100, 1, 8192); };
    const int width = scaled(WindowSize().x), height = scaled(WindowSize().y);
    if (state.image && state.image->handle() && state.image->width() == width && state.image->height() == height)
        return;
    state.image = nullptr;                         // first, or both would be on the card
    state.image = std::make_shared<ScreenImage>(width, height, int(settings.depthMode), int(settings.antiAliasing));
    // The new image is empty, so DrawScene must not take it for the frozen picture.
    state.isFrozen = false;
}
}

void MainRender::OnEnable()
{
    state.beforeCull = PassOn(Camera::beforeCull, onSceneCameraPreCull);
    state.beforeRender = PassOn(Camera::beforeRender, onSceneCameraPreRender);
    state.afterRender = PassOn(Camera::afterRender, onSceneCameraPostRender);
    m_quality = QualityManager::Subscribe([](const QualitySettings& quality) { ChangeSettings(quality.mainRender); }, true);
}

void MainRender::OnDisable()
{
    m_quality.End();
    // One assignment replaces image, settings, cameras and subscriptions. isPaused lives outside
    // State and is reset by itself; imageReaders is left to the effects that raised it.
    state = {};
    isPaused = false;
}

Camera* MainRender::sceneCamera()
{
    return state.photographer ? state.photographer.get() : Camera::Main();
}

std::shared_ptr<RenderTexture> MainRender::sceneImage()
{
    if (state.image)
        state.image->Resolve();
    return state.image;
}

RenderTexture* MainRender::sceneTarget()
{
    if (state.photographer)
        return state.photographer->target.get();
    // Having an image is not enough to go by: a scene that stands still has one even when it is
    // drawn to the screen and copied afterwards.
    return IsDrawnIntoImage() ? state.image.get() : nullptr;
}

void MainRender::Pause(bool dontDrawPausedImage)
{
    if (!sceneCamera())
        return;
    isPaused = true;
    state.paused = sceneCamera();
    // Has the next DrawScene draw once more, even if the scene stood still before, unless it is to
    // stay hidden.
    state.isFrozen = false;
    state.dontDrawPausedImage = dontDrawPausedImage;
}

void MainRender::Continue()
{
    isPaused = state.dontDrawPausedImage = false;
}

void MainRender::RenderScreenshot(const std::shared_ptr<RenderTexture>& target)
{
    Camera* camera = sceneCamera();
    if (!camera || !target)
        return;
    struct Borrowed                                // back to the screen also when a handler throws
    {
        ~Borrowed()
        {
            // A handler may have destroyed the camera during the render.
            if (state.photographer)
                state.photographer->target = nullptr;
            state.photographer = nullptr;
        }
    } const borrowed;
    // Set before rendering, so that sceneCamera() and sceneTarget() lead the effects to the
    // screenshot instead of the screen.
    state.photographer = camera;
    camera->target = target;
    camera->Render();
}

bool MainRender::StandsStill()
{
    return isPaused || Time::GetTimeScale() == 0;
}

bool MainRender::DrawScene()
{
    if (isPaused && !state.paused)
        Continue();
    BeginCameras();
    const Camera* camera = sceneCamera();
    if (!camera || state.dontDrawPausedImage)
        return false;
    // Must come before isFrozen is read below, since a new image clears it.
    FitImage();
    const Matrix4 view = camera->ProjectionMatrix() * camera->ViewMatrix();
    // The projection is part of the matrix, so zooming counts as moving. The exchange comes first
    // and keeps the view current during a pause too, though movement is then ignored.
    const bool looksElsewhere = HasMoved(std::exchange(state.view, view), view) && !isPaused;
    // When time stops, the first frame finds the flag false, sets it and draws; the second finds
    // it true and is left out. If just the time stands still, a camera that moves is still drawn.
    if (std::exchange(state.isFrozen, StandsStill()) && state.isFrozen && !looksElsewhere)
        return false;
    if (IsDrawnIntoImage())
    {
        state.toShow = state.image;                // a handler may change the quality
        RenderScreenCameras(state.toShow.get());
        return true;
    }
    RenderScreenCameras(nullptr);
    if (state.image)                               // it stands still from now on. Drawn into, it would need all shaders once more
        state.image->CopyScreen({0, 0, WindowSize().x, WindowSize().y});
    return true;
}

void MainRender::ShowScene()
{
    if (!sceneCamera() || state.dontDrawPausedImage)
        return;
    // Takes what was drawn in this frame, else the kept image. With neither, the scene is already
    // on the screen. Clearing toShow also lets go of an image that a quality change has replaced.
    const std::shared_ptr<ScreenImage> drawn = std::exchange(state.toShow, nullptr), image = drawn ? drawn : state.image;
    if (image)
        image->Show();
    onSceneShown.Raise();
}
