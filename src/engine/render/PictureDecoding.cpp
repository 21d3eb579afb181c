// Pictures may come from anybody, so what a file can cost in memory and time is bounded.
//
// Both libraries leave by longjmp when a file is damaged. So the functions that call setjmp own nothing: what must be freed
// belongs to their callers.
#include "engine/render/Texture.h"
#include <csetjmp>
#include <cstdio>
#include <cstring>
#include <jpeglib.h>
#include <png.h>

namespace
{
bool MakeRoom(Picture& picture, uint32_t width, uint32_t height, int largestSide)
{
    if (width < 1 || height < 1 || int64_t(std::max(width, height)) > largestSide)
        return false;
    picture = {int(width), int(height), std::vector<Color32>(size_t(width) * height)};
    return true;
}

unsigned char* RowFromTheTop(Picture& picture, int row)        // as files count them
{
    return reinterpret_cast<unsigned char*>(&picture.pixels[size_t(picture.height - 1 - row) * size_t(picture.width)]);
}

// PNG

void TakePngBytes(png_structp png, png_bytep to, size_t count)
{
    std::string_view& rest = *static_cast<std::string_view*>(png_get_io_ptr(png));
    if (count > rest.size())
        png_error(png, "cut off");
    std::memcpy(to, rest.data(), count);
    rest.remove_prefix(count);
}

bool ReadPngRows(png_structp png, png_infop info, int largestSide, Picture& picture)
{
    if (setjmp(png_jmpbuf(png)))
        return false;
    png_set_keep_unknown_chunks(png, PNG_HANDLE_CHUNK_NEVER, nullptr, -1);     // texts and profiles may unpack to any size
    png_read_info(png, info);
    if (!MakeRoom(picture, png_get_image_width(png, info), png_get_image_height(png, info), largestSide))
        return false;
    png_set_expand(png);
    png_set_scale_16(png);
    png_set_gray_to_rgb(png);
    png_set_add_alpha(png, 255, PNG_FILLER_AFTER);
    const int passes = png_set_interlace_handling(png);
    png_read_update_info(png, info);
    if (png_get_rowbytes(png, info) != size_t(picture.width) * sizeof(Color32))
        return false;
    for (int i = 0; i < passes * picture.height; ++i)
    {
        if (i + 1 == passes * picture.height)          // behind the last row, the library would unpack whatever else there is
        {
            constexpr size_t bytesOfPixel = 8, bytesOfEnd = 4096;
            std::string_view& rest = *static_cast<std::string_view*>(png_get_io_ptr(png));
            rest = rest.substr(0, size_t(picture.width) * bytesOfPixel + bytesOfEnd);
        }
        png_read_row(png, RowFromTheTop(picture, i % picture.height), nullptr);
    }
    return true;
}

bool ReadPng(std::string_view file, int largestSide, Picture& picture)
{
    png_structp png = png_create_read_struct(
        PNG_LIBPNG_VER_STRING, nullptr, [](png_structp failed, png_const_charp) { png_longjmp(failed, 1); },
        [](png_structp, png_const_charp) {});
    png_infop info = png_create_info_struct(png);
    png_set_read_fn(png, &file, TakePngBytes);
    const bool isRead = info && ReadPngRows(png, info, largestSide, picture);
    png_destroy_read_struct(&png, &info, nullptr);
    return isRead;
}

// JPEG

[[noreturn]] void GiveUpJpeg(j_common_ptr jpeg)
{
    std::longjmp(*static_cast<std::jmp_buf*>(jpeg->client_data), 1);
}

void OnJpegMessage(j_common_ptr jpeg, int level)
{
    if (level < 0)                             // a warning: it would make up the pixels that are missing
        GiveUpJpeg(jpeg);
}

void LimitJpegScans(j_common_ptr jpeg)
{
    constexpr int mostScans = 100;             // ten are usual; each takes a few bytes and goes over the whole picture
    if (reinterpret_cast<j_decompress_ptr>(jpeg)->input_scan_number > mostScans)
        GiveUpJpeg(jpeg);
}

bool ReadJpegRows(jpeg_decompress_struct& jpeg, jpeg_progress_mgr& progress, std::string_view file, int largestSide,
                  Picture& picture)
{
    if (setjmp(*static_cast<std::jmp_buf*>(jpeg.client_data)))
        return false;
    jpeg_create_decompress(&jpeg);
    jpeg.progress = &progress;
    jpeg_mem_src(&jpeg, reinterpret_cast<const unsigned char*>(file.data()), file.size());
    jpeg_read_header(&jpeg, TRUE);
    if (!MakeRoom(picture, jpeg.image_width, jpeg.image_height, largestSide))
        return false;
    jpeg.out_color_space = JCS_EXT_RGBA;
    jpeg_start_decompress(&jpeg);
    for (int y = 0; y < picture.height; ++y)
        if (JSAMPROW row = RowFromTheTop(picture, y); jpeg_read_scanlines(&jpeg, &row, 1) != 1)
            return false;
    return true;
}

bool ReadJpeg(std::string_view file, int largestSide, Picture& picture)
{
    std::jmp_buf onFailure;
    jpeg_error_mgr errors;
    jpeg_progress_mgr progress{.progress_monitor = LimitJpegScans};
    jpeg_decompress_struct jpeg{.err = jpeg_std_error(&errors), .client_data = &onFailure};
    errors.error_exit = GiveUpJpeg;
    errors.emit_message = OnJpegMessage;
    const bool isRead = ReadJpegRows(jpeg, progress, file, largestSide, picture);
    jpeg_destroy_decompress(&jpeg);
    return isRead;
}
}

std::optional<Picture> DecodePicture(std::string_view file, int largestSide)
{
    constexpr size_t mostBytes = 64 << 20;
    Picture picture;
    if (file.size() > mostBytes || !(file.starts_with("\x89PNG") ? ReadPng : ReadJpeg)(file, largestSide, picture))
        return std::nullopt;
    return picture;
}
