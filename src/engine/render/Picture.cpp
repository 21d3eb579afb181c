/*
 * Turns a picture into the bytes of a PNG or JPEG file in memory: the rows are put in top-down
 * order first, and the library hands its output to Collect() piece by piece.
 */
#include "engine/render/Texture.h"

#define STB_IMAGE_WRITE_IMPLEMENTATION
#define STB_IMAGE_WRITE_STATIC
#define STBI_WRITE_NO_STDIO
#pragma GCC diagnostic push
#pragma GCC diagnostic ignored "-Wunused-function"
#include <stb/stb_image_write.h>
#pragma GCC diagnostic pop

namespace
{
void Collect(void* text, void* bytes, int size)
{
    static_cast<std::string*>(text)->append(static_cast<const char*>(bytes), size_t(size));
}

std::vector<Color32> FromTheTop(const Picture& picture)
{
    std::vector<Color32> rows;
    rows.reserve(picture.pixels.size());
    // Pictures keep their lowest row first, while files begin with the top one: of three rows, 2
    // comes first, then 1, then 0.
    for (int y = picture.height - 1; y >= 0; --y)
    {
        const auto row = picture.pixels.begin() + ptrdiff_t(y) * picture.width;
        rows.insert(rows.end(), row, row + picture.width);
    }
    return rows;
}
}

std::string EncodePng(const Picture& picture)
{
    std::string file;
    stbi_write_png_to_func(Collect, &file, picture.width, picture.height, 4, FromTheTop(picture).data(), picture.width * 4);
    return file;
}

std::string EncodeJpeg(const Picture& picture)
{
    constexpr int quality = 85;                  // of 100
    std::string file;
    stbi_write_jpg_to_func(Collect, &file, picture.width, picture.height, 4, FromTheTop(picture).data(), quality);
    return file;
}
