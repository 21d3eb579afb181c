#pragma once

// RenderCanvases for a screen that rests: a menu in which nothing moves is drawn only once. If little moves and nothing
// lies behind it, only that part is drawn. False when the screen shows just this already; else what lies behind comes first.
bool RenderCanvasesIfNew(void (*drawBehind)() = nullptr, bool isBehindNew = false);
