/*
 * Passes the calls of Render.h on to the main renderer and the culling of track pieces; a hold
 * that matches the present state is ignored.
 */
#include "render/Render.h"
#include "render/MainRender.h"
#include "render/TrackRender.h"

void HoldScenePicture(bool hold)
{
    if (hold == MainRender::isPaused)
        return;
    if (hold)
        MainRender::Pause(false);
    else
        MainRender::Continue();
}

void StartCullingTrackPiece(SceneObject& piece)
{
    TrackItemRenderer::Init(piece);
}

void StopCullingTrackPiece(SceneObject& piece)
{
    TrackItemRenderer::Dispose(piece);
}
