#pragma once
#include "engine/render/Texture.h"

// Other sizes of pictures that lie on the CPU.
struct TextureHelper
{
    static void ResizeByHeightAndApply(Picture& picture, int newHeight);               // keeps its shape; bilinear

    // Spare
    static Picture EnlargedToNextPowerOfTwo(const Picture& original, bool center);     // the new pixels are clear
};
