#include "engine/Log.h"
#include "engine/ui/Icons.h"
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

std::shared_ptr<const Sprite> LoadPicture(std::string_view path)
{
    const auto file = ReadResource(path, {".png", ".jpg"});
    auto picture = file ? DecodePicture(*file) : std::nullopt;
    if (file && !picture)
        LogError(fmt::format("The picture {} is damaged", path));
    if (!picture)
        return nullptr;
    SpreadColors(*picture);
    const TextureOptions options{.filter = TextureFilter::Trilinear, .mipmaps = true};   // most are shown smaller than they are
    return std::make_shared<const Sprite>(Sprite{
        .name = std::string(path),
        .texture = std::make_shared<Texture>(picture->width, picture->height, options, std::as_bytes(std::span(picture->pixels))),
        .part = Rect(0, 0, picture->width, picture->height),
    });
}

std::map<std::string, std::shared_ptr<const Sprite>, std::less<>>& TextSprites()
{
    static auto& sprites = *new std::map<std::string, std::shared_ptr<const Sprite>, std::less<>>;
    return sprites;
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

void RegisterTextSprite(Sprite sprite)
{
    std::string name = sprite.name;
    TextSprites()[std::move(name)] = std::make_shared<const Sprite>(std::move(sprite));
}

// An illustration in Art/Items comes before the icon of the same name.
std::shared_ptr<const Sprite> FindTextSprite(std::string_view name)
{
    if (const auto found = TextSprites().find(name); found != TextSprites().end())
        return found->second;
    auto sprite = LoadOnce<Sprite>("Art/Items/" + std::string(name), LoadPicture);
    if (!sprite)
        sprite = LoadIcon("Icons/" + std::string(name));
    if (sprite)
        TextSprites().emplace(name, sprite);                 // texts are shaped often: ask the disk once
    else
        LogOnce(LogLevel::Error, fmt::format("A text shows the sprite '{0:.40}', which does not exist: add content/Icons/{0:.40}.json", name));
    return sprite;
}
