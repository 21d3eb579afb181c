#pragma once
// The picture of the scene behind the interface. It goes straight to the screen, unless the quality level wants it
// smaller or with smooth edges, or it stands still: then it goes into an image first.
#include "engine/Object.h"
#include "render/QualitySettings.h"

class Camera;
class RenderTexture;

class MainRender : public Component                // the component only follows the quality level
{
public:
    static inline bool isPaused = false;
    static inline int imageReaders = 0;            // effects that need the scene in an image, whatever the quality level
    static Signal<> onSceneCameraPreCull, onSceneCameraPreRender, onSceneCameraPostRender;
    static Signal<> onSceneShown;                  // it is on the screen, the interface not yet

    static Camera* sceneCamera();                  // the main camera; null without one
    static std::shared_ptr<RenderTexture> sceneImage();            // null while it goes straight to the screen; may cost a pass
    static RenderTexture* sceneTarget();           // what the scene camera draws into, to draw more; null: the screen

    // The scene is drawn once more and then stays, or is not shown at all. Its camera stays the main one,
    // and the pause ends with it at the latest.
    static void Pause(bool dontDrawPausedImage);
    static void Continue();
    static bool StandsStill();                     // so, or because the game's time does

    // For the frame loop. Between the two it can leave everything out, where the screen shows just this already.
    static bool DrawScene();                       // all cameras; false when the scene stands still: paused, or the game's time is
    static void ShowScene();

    void OnEnable() override;
    void OnDisable() override;

    // Spare (MainRender.cpp)
    static void RenderScreenshot(const std::shared_ptr<RenderTexture>& target);

private:
    Subscription m_quality;
};
