#pragma once
// One shadow map of near things. For the files of this folder.
#include "engine/render/OpenGl.h"

void DrawShadows(const Camera& camera);            // around what it sees; draws nothing unless the scene's light asks for it
Matrix4 ShadowMatrix();                            // from the world to the map, 0 to 1
float ShadowStrength();                            // 0: there are none now
