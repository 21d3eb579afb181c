#pragma once
#include <cstdint>

// Counts up whenever a texture is made or gets another picture: while it stays, whatever shows textures looks the same.
inline uint32_t textureChanges = 0;
