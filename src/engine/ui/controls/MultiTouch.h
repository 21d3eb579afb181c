#pragma once

// Off: while one finger is on the glass, a second presses nothing. Menus want that; a race steers with one and brakes with another.
void SetMultiTouchEnabled(bool enabled);
