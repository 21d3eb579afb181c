#pragma once

// The game takes the whole screen, in the mode that comes nearest to these pixels and Hz. Nothing without a display.
void SetScreenResolution(int width, int height, int refreshRate);
