#pragma once

// The order of everything that happens in a frame and in a physics step.
void SetGameLoop();

void LetScreenRest(bool rest);         // what stands still or is hidden is not drawn again, and frames come no faster for it
void SetFramesDrawn(bool drawn);       // false: all else goes on; for tools that look at few of them
