#pragma once

// The order of everything that happens in a frame and in a physics step.
void SetGameLoop();
