#include "engine/Log.h"
#include "engine/ui/Icons.h"
#include "engine/ui/LateTexture.h"
#include "engine/ui/Painter.h"

namespace
{
// Half as wide and high. Colours count by their alpha; alpha is rounded up, so that a thin line keeps its colour.
Picture Halved(const Picture& picture)
{
    Picture half{(picture.width + 1) / 2, (picture.height + 1) / 2};
    half.pixels.reserve(size_t(half.width * half.height));
    for (int y = 0; y < picture.height; y += 2)
        for (int x = 0; x < picture.width; x += 2)
        {
            int red = 0, green = 0, blue = 0, alpha = 0;
            for (const int row : {y, std::min(y + 1, picture.height - 1)})
                for (const int column : {x, std::min(x + 1, picture.width - 1)})
                {
                    const Color32 pixel = picture.pixels[size_t(row * picture.width + column)];
                    red += pixel.r * pixel.a;
                    green += pixel.g * pixel.a;
                    blue += pixel.b * pixel.a;
                    alpha += pixel.a;
                }
            const int weight = std::max(alpha, 1);
            half.pixels.push_back({uint8_t(red / weight), uint8_t(green / weight), uint8_t(blue / weight), uint8_t((alpha + 3) / 4)});
        }
    return half;
}

// Transparent pixels take the colours around them. Files keep them black, which would blend into every edge of a
// picture that is drawn smaller than it is.
void SpreadColors(Picture& picture)
{
    if (picture.pixels.size() < 2 || std::ranges::find(picture.pixels, 0, &Color32::a) == picture.pixels.end())
        return;
    Picture half = Halved(picture);
    SpreadColors(half);
    for (int y = 0; y < picture.height; ++y)
        for (int x = 0; x < picture.width; ++x)
            if (Color32& pixel = picture.pixels[size_t(y * picture.width + x)]; pixel.a == 0)
            {
                pixel = half.pixels[size_t(y / 2 * half.width + x / 2)];
                pixel.a = 0;
            }
}

// As its head tells; empty for another kind of file, and for a size that no picture of ours has.
std::optional<std::pair<int, int>> SizeOfPng(std::string_view file)
{
    constexpr uint32_t largestSide = 4096;
    if (file.size() < 24 || !file.starts_with("\x89PNG"))
        return std::nullopt;
    const auto number = [&](size_t at) { return uint32_t(uint8_t(file[at])) << 24 | uint8_t(file[at + 1]) << 16 | uint8_t(file[at + 2]) << 8 | uint8_t(file[at + 3]); };
    const uint32_t width = number(16), height = number(20);
    if (std::min(width, height) < 1 || std::max(width, height) > largestSide)
        return std::nullopt;
    return std::pair(int(width), int(height));
}

Picture DecodeForSprite(const std::string& file, const std::string& path)
{
    std::optional<Picture> picture = DecodePicture(file);
    if (!picture)
        throw std::runtime_error(fmt::format("The picture {} is damaged", path));
    SpreadColors(*picture);
    return std::move(*picture);
}

std::shared_ptr<const Texture> TextureOfFile(std::string file, std::string path)
{
    constexpr int fewPixels = 128 * 128;               // are decoded sooner than a job is begun
    const TextureOptions options{.filter = TextureFilter::Trilinear, .mipmaps = true};   // most are shown smaller than they are
    const auto [width, height] = SizeOfPng(file).value_or(std::pair(0, 0));
    if (width * height <= fewPixels)
    {
        const Picture picture = DecodeForSprite(file, path);
        return std::make_shared<Texture>(picture.width, picture.height, options, std::as_bytes(std::span(picture.pixels)));
    }
    if (GetGraphicsBackend() == GraphicsBackend::None)
        return std::make_shared<Texture>(width, height, options);
    return std::make_shared<LateTexture>(width, height, options, [file = std::move(file), path] { return DecodeForSprite(file, path); });
}

std::shared_ptr<const Sprite> LoadPicture(std::string_view path)
try
{
    std::optional<std::string> file = ReadResource(path, {".png", ".jpg"});
    if (!file)
        return nullptr;
    const auto texture = TextureOfFile(std::move(*file), std::string(path));
    return std::make_shared<const Sprite>(Sprite{.name = std::string(path), .texture = texture, .part = Rect(0, 0, texture->width(), texture->height())});
}
catch (const std::runtime_error& error)
{
    LogError(error.what());
    return nullptr;
}
}

template<>
std::shared_ptr<const Sprite> LoadResource<Sprite>(std::string_view path)
{
    const auto picture = path.starts_with("Icons/") ? nullptr : LoadOnce<Sprite>(path, LoadPicture);
    const auto sprite = picture ? picture : LoadIcon(path);            // any picture may be given as lines
    if (!sprite)
        LogOnce(LogLevel::Error, fmt::format("There is no picture {:.80}", path));
    return sprite;
}

// An illustration in Art/Items comes before the icon of the same name.
std::shared_ptr<const Sprite> FindTextSprite(std::string_view name)
{
    // Texts are shaped often: the disk is asked once.
    static auto& sprites = *new std::map<std::string, std::shared_ptr<const Sprite>, std::less<>>;
    if (const auto found = sprites.find(name); found != sprites.end())
        return found->second;
    auto sprite = LoadOnce<Sprite>("Art/Items/" + std::string(name), LoadPicture);
    if (!sprite)
        sprite = LoadIcon("Icons/" + std::string(name));
    if (sprite)
        sprites.emplace(name, sprite);
    else
        LogOnce(LogLevel::Error, fmt::format("A text shows the sprite '{0:.40}', which does not exist: add content/Icons/{0:.40}.json", name));
    return sprite;
}
