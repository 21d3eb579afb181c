#include "render/MainRender.h"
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
    std::shared_ptr<ScreenImage> image;
    Ref<Camera> paused;
    Ref<Camera> photographer;                      // the scene camera, while a screenshot borrows it
    bool isFrozen = false;                         // the image shows the paused scene
    bool dontDrawPausedImage = false;
    Subscription beforeCull, beforeRender, afterRender;
};
State& state = *new State;                         // never destroyed: it holds a texture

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
    if (std::exchange(state.settings, settings) != settings)
        state.image = nullptr;
}

// Makes the image anew when the window or the settings have changed.
void FitImage()
{
    const MainRenderSettings& settings = state.settings;
    const bool isAskedFor = MainRender::isPaused || MainRender::imageReaders > 0;
    if (!isAskedFor && settings.resolutionScale == 100 && settings.antiAliasing == AntiAliasing::None)
    {
        state.image = nullptr;
        return;
    }
    const auto scaled = [&](float pixels) { return std::clamp(int(pixels) * settings.resolutionScale / 100, 1, 8192); };
    const int width = scaled(WindowSize().x), height = scaled(WindowSize().y);
    if (state.image && state.image->handle() && state.image->width() == width && state.image->height() == height)
        return;
    state.image = nullptr;                         // first, or both would be on the card
    state.image = std::make_shared<ScreenImage>(width, height, int(settings.depthMode), int(settings.antiAliasing));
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
    return state.photographer ? state.photographer->target.get() : state.image.get();
}

void MainRender::Pause(bool dontDrawPausedImage)
{
    if (!sceneCamera())
        return;
    isPaused = true;
    state.paused = sceneCamera();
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
            if (state.photographer)
                state.photographer->target = nullptr;
            state.photographer = nullptr;
        }
    } const borrowed;
    state.photographer = camera;
    camera->target = target;
    camera->Render();
}

void MainRender::DrawFrame()
{
    if (isPaused && !state.paused)
        Continue();
    BeginCameras();
    if (!sceneCamera() || state.dontDrawPausedImage)
        return;
    FitImage();
    const std::shared_ptr<ScreenImage> image = state.image;        // a handler may change the quality
    if (!isPaused || !std::exchange(state.isFrozen, true))
        RenderScreenCameras(image.get());
    if (image)
        image->Show();
    onSceneShown.Raise();
}
