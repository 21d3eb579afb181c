/*
 * Resizes or pads pictures in CPU memory. Resizing goes over the new pixels, finds where the
 * middle of each falls in the old picture and blends the four pixels around that place. Padding
 * copies the rows unchanged into a larger picture.
 */
#include "engine/render/TextureHelper.h"
#include <bit>

static Color32 SampleBetweenPixels(const Picture& picture, Vector2 place)      // 0, 0 is the middle of the first pixel
{
    const auto at = [&](int x, int y)
    {
        const Color32 pixel = picture.pixels[size_t(std::min(y, picture.height - 1) * picture.width + std::min(x, picture.width - 1))];
        return Vector4(pixel.r, pixel.g, pixel.b, pixel.a);
    };
    // Places before the first pixel's middle, as enlarging gives, would make the shares negative.
    // At the far edges the min in at() repeats the last pixel instead.
    place = glm::max(place, 0.0f);
    const int x = int(place.x), y = int(place.y);
    const Vector2 share = place - Vector2(x, y);
    const Vector4 lower = glm::mix(at(x, y), at(x + 1, y), share.x), upper = glm::mix(at(x, y + 1), at(x + 1, y + 1), share.x);
    const Vector4 mixed = glm::mix(lower, upper, share.y) + 0.5f;
    return {uint8_t(mixed.r), uint8_t(mixed.g), uint8_t(mixed.b), uint8_t(mixed.a)};
}

void TextureHelper::ResizeByHeightAndApply(Picture& picture, int newHeight)
{
    if (picture.pixels.empty() || newHeight < 1)
        return;
    // 300 by 200 brought to height 50 gives width 75. A very narrow picture would round to 0, so
    // one column is kept.
    const int newWidth = std::max(1, int(std::lrint(float(newHeight) / float(picture.height) * float(picture.width))));
    const Vector2 step = Vector2(picture.width, picture.height) / Vector2(newWidth, newHeight);
    Picture resized{newWidth, newHeight, {}};
    resized.pixels.reserve(size_t(newWidth) * size_t(newHeight));
    // From 4 pixels to 2 the step is 2: new pixel 0 reads at 0.5 * 2 - 0.5 = 0.5, evenly between
    // old pixels 0 and 1.
    for (int y = 0; y < newHeight; ++y)
        for (int x = 0; x < newWidth; ++x)
            resized.pixels.push_back(SampleBetweenPixels(picture, (Vector2(x, y) + 0.5f) * step - 0.5f));
    picture = std::move(resized);
}

Picture TextureHelper::EnlargedToNextPowerOfTwo(const Picture& original, bool center)
{
    // Sides that are powers of two stay as they are. 300 by 200 becomes 512 by 256, and centred it
    // starts at 106, 28.
    Picture large{int(std::bit_ceil(unsigned(original.width))), int(std::bit_ceil(unsigned(original.height))), {}};
    large.pixels.assign(size_t(large.width) * size_t(large.height), {0, 0, 0, 0});
    const int left = center ? (large.width - original.width) / 2 : 0, bottom = center ? (large.height - original.height) / 2 : 0;
    for (int y = 0; y < original.height; ++y)
        std::copy_n(original.pixels.begin() + y * original.width, original.width,
                    large.pixels.begin() + (bottom + y) * large.width + left);
    return large;
}
