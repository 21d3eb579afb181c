#pragma once

// The order of everything that happens in a frame and in a physics step.
void SetGameLoop();

void LetMenusRest(bool rest);          // where nothing moves, nothing is drawn, and each frame takes as long as on a usual screen
void SetFramesDrawn(bool drawn);       // false: all else goes on; for tools that look at few of them
