/*
 * One frame in two steps: the scene is drawn, then shown.
 */
#pragma once
#include "render/MainRender.h"

inline void DrawFrame()
{
    MainRender::DrawScene();
    MainRender::ShowScene();
}
