#pragma once
// One shadow map of near things. For the files of this folder.
#include "engine/render/OpenGl.h"

void DrawShadows(const Camera& camera);            // around what it sees; draws nothing unless the scene's light asks for it
void ForgetShadows();                              // the map is of the last frame: none fall until it is drawn again
void SetShadows(FrameValues& values);              // as the shaders need them
