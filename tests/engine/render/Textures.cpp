/*
 * Tests pictures on their way through PNG and JPEG, and textures on their way through the graphics
 * card. The file tests encode a picture, harm its bytes and expect either nothing or a whole
 * picture from DecodePicture, whose second argument limits the size it takes. The texture tests
 * open the test screen before they make a texture.
 */
#include "engine/render/Screen.h"
#include "engine/Random.h"
#include "foundation/CryptUtils.h"

TEST_CASE("pictures survive PNG, and damaged or huge ones are refused")
{
    // Two pixels have an alpha of their own, 10 and 0, so the comparison also notices a coder that
    // drops alpha or clears the colour of transparent pixels.
    Picture picture{3, 2, {{1, 2, 3}, {4, 5, 6}, {7, 8, 9, 10}, {11, 12, 13}, {14, 15, 16}, {17, 18, 19, 0}}};
    const std::string file = EncodePng(picture);
    const auto read = DecodePicture(file);
    REQUIRE(read);
    CHECK(read->width == 3);
    CHECK(read->pixels == picture.pixels);
    CHECK(!DecodePicture(file, 2));
    CHECK(!DecodePicture(std::string_view(file).substr(0, file.size() / 2)));
    CHECK(!DecodePicture("not a picture"));
    CHECK(DecodePicture(EncodeJpeg(picture))->height == 2);
}

TEST_CASE("a small PNG with endless pixels behind its last row is refused, not unpacked")
{
    constexpr int side = 256;
    std::string file = EncodePng({side, 40'000, std::vector<Color32>(size_t(side) * 40'000)});
    const auto write = [&file](size_t place, uint32_t number)
    {
        for (const int shift : {24, 16, 8, 0})
            file[place++] = char(number >> shift);
    };
    constexpr size_t head = 12, height = 20, sumOfHead = 29;           // places in the file
    // The header now claims 256 rows while the packed data still has 40,000. Its checksum covers
    // the 17 bytes from 12 to 28 and must be made anew, or the file would be refused for the wrong
    // checksum and the extra rows never be tried.
    write(height, side);
    write(sumOfHead, CryptUtils::CalcCRC32(std::string_view(file).substr(head, sumOfHead - head)));
    CHECK(!DecodePicture(file));
}

TEST_CASE("a JPEG comes out upright; damaged files are refused or give a whole picture")
{
    Picture picture{32, 32, std::vector<Color32>(32 * 32, Color32(200, 0, 0))};
    std::fill_n(picture.pixels.begin(), 32 * 16, Color32(0, 0, 200));
    const std::string jpeg = EncodeJpeg(picture);
    const auto read = DecodePicture(jpeg);
    REQUIRE(read);
    CHECK(read->pixels.front().b > 190);
    CHECK(read->pixels.back().r > 190);
    CHECK(read->pixels.back().a == 255);
    CHECK(!DecodePicture(jpeg, 31));
    CHECK(!DecodePicture(jpeg.substr(0, jpeg.size() - 20)));
    CHECK(!DecodePicture(""));

    RandomSequence random(1);
    for (const std::string& whole : {jpeg, EncodePng(picture)})
        for (int i = 0; i < 1000; ++i)
        {
            std::string file = whole;
            file[size_t(random.Next(int(file.size())))] = char(random.Next(256));
            if (const auto damaged = DecodePicture(file, 64))
                CHECK(damaged->pixels.size() == size_t(damaged->width * damaged->height));
        }
}

TEST_CASE("a texture copies to a target upright, and can show something else")
{
    OpenTestScreen();
    std::vector<Color32> pixels(16, Color32(0, 0, 200));
    Texture texture(4, 4, {.filter = TextureFilter::Point}, std::as_bytes(std::span(pixels)));
    // Row 2 of 4 would land in row 1 if the copy were upside down, so the test looks at both:
    // element 9 must have the new colour and element 5 the old one.
    const Color32 one = pixels[2 * 4 + 1] = {250, 100, 0};
    texture.Replace(std::as_bytes(std::span(pixels)));
    for (const int samples : {1, 4})
    {
        RenderTexture copy(4, 4, {}, 24, samples);
        CopyPicture(texture, &copy);
        const std::vector<Color32> read = copy.Read();
        CHECK(read[2 * 4 + 1] == one);
        CHECK(read[1 * 4 + 1] == pixels[0]);
    }
}

TEST_CASE("temporary render textures are used again")
{
    OpenTestScreen();
    // Nobody holds the first texture after this statement, so its handle is free for the next
    // request of the same size; again is still held when second is asked for.
    const unsigned first = RenderTexture::Temporary(16, 16)->handle();
    const auto again = RenderTexture::Temporary(16, 16);
    const auto second = RenderTexture::Temporary(16, 16);
    CHECK(again->handle() == first);
    CHECK(second->handle() != first);
}
