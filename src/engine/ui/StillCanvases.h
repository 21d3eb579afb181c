#pragma once

// RenderCanvases for when nothing else on the screen has changed: a menu in which nothing moves is drawn only once. If little
// moves and nothing lies behind it, only that part is drawn. False when the screen shows just this already; else whatever lies
// behind the menu is drawn first.
bool RenderCanvasesIfNew(void (*drawBehind)() = nullptr);
