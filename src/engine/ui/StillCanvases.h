#pragma once

// RenderCanvases for when nothing else draws onto the screen: a menu in which nothing moves is drawn only once.
// False when the screen shows just this already.
bool RenderCanvasesIfNew();
