#include "engine/render/Texture.h"

#define STB_IMAGE_IMPLEMENTATION
#define STB_IMAGE_STATIC
#define STBI_ONLY_PNG
#define STBI_ONLY_JPEG
#define STBI_NO_STDIO
#define STB_IMAGE_WRITE_IMPLEMENTATION
#define STB_IMAGE_WRITE_STATIC
#define STBI_WRITE_NO_STDIO
#pragma GCC diagnostic push
#pragma GCC diagnostic ignored "-Wunused-function"
#include <stb/stb_image.h>
#include <stb/stb_image_write.h>
#pragma GCC diagnostic pop

std::optional<Picture> DecodePicture(std::string_view file, int largestSide)
{
    const auto* bytes = reinterpret_cast<const stbi_uc*>(file.data());
    int width = 0, height = 0, channels = 0;
    if (file.size() > (64u << 20) || !stbi_info_from_memory(bytes, int(file.size()), &width, &height, &channels))
        return std::nullopt;
    if (width < 1 || height < 1 || width > largestSide || height > largestSide)
        return std::nullopt;
    stbi_uc* rows = stbi_load_from_memory(bytes, int(file.size()), &width, &height, &channels, 4);
    if (!rows)
        return std::nullopt;
    Picture picture{width, height, std::vector<Color32>(size_t(width) * size_t(height))};
    for (int y = 0; y < height; ++y)               // files begin with the top row
        std::memcpy(&picture.pixels[size_t(height - 1 - y) * size_t(width)], rows + size_t(y) * size_t(width) * 4, size_t(width) * 4);
    stbi_image_free(rows);
    return picture;
}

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

std::string EncodeJpeg(const Picture& picture, int quality)
{
    std::string file;
    stbi_write_jpg_to_func(Collect, &file, picture.width, picture.height, 4, FromTheTop(picture).data(), quality);
    return file;
}
